#pragma once

#include <functional>
#include <string>
#include <vector>

class QWidget;

namespace vexlor {

class TORVConfigElement;
struct DocumentHost;

// Formats lines by these choices and tells the user of errors.
using FormatLines =
    std::function<std::vector<std::string>(const std::vector<std::string>& lines, const TORVConfigElement& choices)>;

enum class FormatAnswer { Cancel, Keep, Go };
// Lets the user change the formatter's options and see what they do; they are changed for good only with Keep and Go.
FormatAnswer AskFormatterOptions(QWidget* owner, DocumentHost& host, TORVConfigElement& choices,
                                 const FormatLines& format);

}  // namespace vexlor
