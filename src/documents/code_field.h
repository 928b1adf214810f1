#pragma once

#include <string_view>

namespace vexlor {

class TEditor;
class TEditorProps;
class TORVConfigFile;

// An editor as a field of a dialog, looking like those of the documents and coloured for files of that extension.
TEditor* MakeCodeField(const TEditorProps& props, TORVConfigFile& environment, std::string_view extension);

}  // namespace vexlor
