#pragma once

#include <QObject>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

class TEditorProp;
class TFountain;
class TVXFountain;

// The editor settings that the whole program shares, and the owner of the file kinds' fountains, which come and go
// with plug-ins and parser macros.
class TEditorProps : public QObject {
 public:
  TEditorProps();

  TEditorProp& CoderProp;  // for the editors of documents
  TEditorProp& DefProp;    // for plain editors

  // The first fountain, in the order of their creation, that serves the extension (with its dot); else null.
  TFountain* FountainByExt(std::string_view ext) const;
  // Lists in CoderProp every extension that a fountain serves.
  void CollectFileExts();
};

// The fountains of all file kinds, sorted by caption.
std::vector<TVXFountain*> EnumerateFountains(const TEditorProps& props);
// Null when there is none of that name.
TVXFountain* FountainByCaption(const TEditorProps& props, std::string_view caption);

// Whether files of this kind can be formatted, and the formatter's options; false and empty for any other fountain.
bool GetArtisticStyleEnabled(const TFountain* fountain);
std::string GetArtisticStyleOptions(const TFountain* fountain);

}  // namespace vexlor
