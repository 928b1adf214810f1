/*
 * Decides whether the macros, variables and shell files of a project may be used, and remembers
 * the user's answer. Contents takes digests of all that matters; ProjectLoaded compares them with
 * the stored answer, and Ask puts the question when that answer doesn't cover them. What the user
 * saves here himself goes into the allowed digests through FileSaved and ProjectSaved, so that he
 * isn't asked about his own changes. Keep writes the answer under the project's path.
 */
#include "workbench/project_trust.h"

#include <QCryptographicHash>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "workbench/project.h"

namespace vexlor {

namespace {

// The answers by the project's path: "1" or "0", and the digests of what it was given for.
constexpr char answersSection[] = "ProjectMacros";

// By a method for which nobody can make a second file with the digest of an allowed one.
std::string Digest(std::string_view content) {
  const QByteArrayView bytes(content.data(), static_cast<qsizetype>(content.size()));
  return QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex().toStdString();
}

// The program's own bytes for "é" mean something else in its next run.
std::string DigestOfText(std::string_view text) {
  return Digest(ToUtf8(text));
}

// A file that can't be read still gets an entry, so it counts as something to allow, and its later
// appearance counts as a change.
std::string DigestOfFile(const std::string& file) {
  try {
    return Digest(ReadWholeFile(file));
  } catch (const EStreamError&) {
    return "-";
  }
}

// What doesn't stand in files of its own, among these.
constexpr char ofVariables[] = "", ofDiagram[] = "Diagram", ofShell[] = "Shell";

// The scripts that boxes of the diagram run at a double click, each by its digest: the same text divided in another way
// is something else.
std::string DiagramMacros(TORVConfigFile& project) {
  std::string macros;
  const TORVConfigElement* const sheets = project.GetElement("Diagram/Sheets");
  if (!sheets) return macros;
  for (const TORVConfigElement* sheet : sheets->Children())
    if (const TORVConfigElement* boxes = sheet->GetChildByCaption("Objects"))
      for (const TORVConfigElement* box : boxes->Children())
        if (const std::string code = box->ReadString("Macro.Code", ""); !code.empty()) macros += DigestOfText(code);
  return macros;
}

}  // namespace

// Sorted and without duplicates, so that neither moving a file in the tree nor a second node with
// it changes the digest made from the list.
std::vector<std::string> ProjectTrust::FilesThat(const std::function<bool(const TORVConfigElement& file)>& are) const {
  std::vector<std::string> files;
  project_.files.ForEach([&](const ProjectFiles::File& file) {
    if (are(file.element)) files.push_back(project_.files.FullName(file.element));
    return false;
  });
  std::ranges::sort(files);
  files.erase(std::unique(files.begin(), files.end()), files.end());
  return files;
}

// An empty result means that there is nothing to allow. Entries are made only for what exists;
// ProjectLoaded and Ask rely on that when they compare.
ProjectTrust::Digests ProjectTrust::Contents() const {
  Digests digests;
  for (const std::string& file : MacroFiles()) digests[file] = DigestOfFile(file);
  std::string variables;
  // Name and value are digested one by one: joined as plain text, "AB" with "C" would be the same
  // as "A" with "BC".
  for (const auto& [name, value] : project_.StoredVariables()) variables += DigestOfText(name) + DigestOfText(value);
  if (!variables.empty()) digests[ofVariables] = Digest(variables);
  if (const std::string macros = DiagramMacros(project_.Config()); !macros.empty()) digests[ofDiagram] = Digest(macros);
  std::string opened;
  for (const std::string& file : FilesThat(ProjectFile::OpensFromShell)) opened += DigestOfText(file);
  if (!opened.empty()) digests[ofShell] = Digest(opened);
  return digests;
}

// The text is the answer followed by the digests, such as "1 d1 d2". File names aren't stored. A
// project without a name has no key to store it under.
void ProjectTrust::Keep(bool answer, const Digests& digests) const {
  std::string text = answer ? "1" : "0";
  for (const auto& [file, digest] : digests) text += ' ' + digest;
  RegistryIniFile answers(RememberedKey());
  const std::string& project = project_.FileName();
  if (project.empty() || answers.ReadString(answersSection, project, "") == text) return;
  StoreRemembered([&] { answers.WriteString(answersSection, project, text); });
}

void ProjectTrust::ProjectLoaded() {
  const Digests now = Contents();
  const std::string answer = RegistryIniFile(RememberedKey()).ReadString(answersSection, project_.FileName(), "");
  // Each present digest must be among the stored ones, but not the other way round. After "1 d1
  // d2" a project that now has only d2 is still allowed, while one with d2 and d3 is asked about
  // again.
  const bool holds = !answer.empty() && std::ranges::all_of(now, [&](const auto& content) {
    return answer.find(' ' + content.second) != answer.npos;
  });
  given_ = now.empty() || (holds && answer[0] == '1');
  // A stored no holds for the same contents only; with new contents the question may come again.
  refused_ = !given_ && holds;
  known_ = now;
}

// While trust is given, only a known file with another digest leads to a new question. New files
// and the three entries that aren't files are taken over first, as they come from the project open
// here.
bool ProjectTrust::Ask(bool again) {
  Digests now = Contents();
  if (given_) {
    // What the user has added since is his own.
    known_.insert(now.begin(), now.end());
    // Reading through [] adds empty entries for what the project doesn't have. That is why
    // emptiness is tested below, and not just presence.
    for (const char* own : {ofVariables, ofDiagram, ofShell}) known_[own] = now[own];
    if (std::ranges::all_of(now, [this](const auto& content) { return known_[content.first] == content.second; }))
      return true;
  }
  given_ = false;
  if (IsUnattended() || (refused_ && !again)) return false;

  const std::string project = project_.FileName();
  std::string macros, variables, opened;
  // A name with line breaks in it would write into the question.
  const auto onOneLine = [](const std::string& name) { return FromUnicode(ToUnicode(name).simplified()); };
  for (const std::string& file : MacroFiles()) macros += "\n  " + onOneLine(ExtractFileName(file));
  if (now.contains(ofDiagram) && !now[ofDiagram].empty())
    macros += FromUnicode(u"\n  ダイアグラムのワンショットマクロ");
  for (const auto& [name, value] : project_.StoredVariables()) variables += "\n  " + onOneLine(name);
  for (const std::string& file : FilesThat(ProjectFile::OpensFromShell))
    opened += "\n  " + onOneLine(ExtractFileName(file));
  std::string question =
      FromUnicode(u"プロジェクト『") + onOneLine(project) + FromUnicode(u"』の次の内容を使用しますか？");
  if (!macros.empty())
    question += FromUnicode(u"\n\nマクロ (ファイルの変更やプログラムの実行を含め、あなたと同じ事ができます):") + macros;
  if (!variables.empty())
    question += FromUnicode(u"\n\n環境変数 (あなたのツールが実行するプログラムを変える事ができます):") + variables;
  if (!opened.empty())
    question += FromUnicode(u"\n\nシェルから開くファイル (ダブルクリックで他のプログラムが開きます):") + opened;
  const bool answer =
      ShowMessageBox(question, FromUnicode(u"プロジェクトマクロの実行"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                     MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
  // The answer belongs to the project named in the question, and must not be stored for its
  // successor.
  if (project != project_.FileName()) return false;  // another one was opened meanwhile
  // Contents makes no empty entries, so with these left in, the comparison below would fail and
  // the question would come back each time.
  std::erase_if(now, [](const auto& content) { return content.second.empty(); });
  if (answer && Contents() != now) return Ask(again);  // others have changed it while he was asked
  Keep(answer, now);
  given_ = answer;
  refused_ = !answer;
  known_ = now;
  // Options were applied without these variables as long as trust was missing, so they are applied
  // once more.
  if (answer && !variables.empty()) project_.ApplyProjectOptions();
  return answer;
}

// Only a file that was already allowed gets its new digest; without trust, saving allows nothing.
void ProjectTrust::FileSaved(const std::string& file) {
  const auto known = known_.find(file);
  if (!given_ || known == known_.end()) return;
  known->second = DigestOfFile(file);
  Keep(true, known_);
}

void ProjectTrust::ProjectSaved() {
  if (!given_) return;
  const Digests now = Contents();
  // insert leaves existing entries alone. A macro file that was changed outside keeps its old
  // digest here, so Ask still notices the change.
  known_.insert(now.begin(), now.end());
  for (const char* own : {ofVariables, ofDiagram, ofShell})
    if (const auto content = now.find(own); content != now.end()) known_[own] = content->second;
  // What has left the project is forgotten, so it would count as new if it came back after the
  // next loading.
  std::erase_if(known_, [&](const auto& content) { return !now.contains(content.first); });
  if (!known_.empty()) Keep(true, known_);
}

}  // namespace vexlor
