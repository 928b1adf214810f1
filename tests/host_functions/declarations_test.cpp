// Scripts know the functions from scripts/reserved.qzm, so each must stand there as it is.

#include "places.h"
#include "platform/read_file.h"
#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, StandInTheDeclarationsAsTheyAre) {
  std::map<std::string, std::string> declared;
  // Captures the name, the parameters and, if there is one, the result type.
  const QRegularExpression declaration(u"reserved (\\w+)\\((.*)\\)(?: as (\\w+))?;"_s), name(u"\\w+ as "_s);
  for (const QString& line :
       QString::fromStdString(ReadWholeFile(FromUtf8(SOURCE_FOLDER "/share/scripts/reserved.qzm"))).split(u'\n')) {
    const QRegularExpressionMatch found = declaration.match(line);
    if (!found.hasMatch()) continue;
    const QString result = found.captured(3).isEmpty() ? QString() : u" "_s + found.captured(3);
    // Parameter names are cut out, so "(a as X, b as Y) as Z" is kept as "(X, Y) Z".
    declared[found.captured(1).toStdString()] =
        (u"("_s + found.captured(2).remove(name) + u")"_s + result).toStdString();
  }
  for (const auto& [function, signature] : binding::Signatures())
    EXPECT_EQ(declared[function], signature()) << function;
  // The lookup above adds an empty entry for an undeclared function, which fails there. A
  // differing count therefore means a declaration without a function.
  EXPECT_EQ(declared.size(), binding::Signatures().size());
}

}  // namespace vexlor
