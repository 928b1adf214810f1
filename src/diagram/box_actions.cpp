/*
 * Runs the action of a diagram box and ties boxes to the comments that carry their IDs in the
 * sources. DoAction hands over IDs, and Run looks each one up in the active sheet and then runs a
 * macro, jumps into a document or follows an imitation to the next box. A jump turns the stored
 * path into an open document, searches its anchors for the ID and, if the path leads nowhere, lets
 * CorrectUnit offer another document. IDs and texts are copied out of the box first, because a
 * macro or a question may outlast it. Results go to showStatus_, failures through Fail.
 */
#include "diagram/box_actions.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/project_file.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "picking/todo_window.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

std::string Text(QStringView text) {
  return FromUnicode(text);
}

}  // namespace

// An empty text only beeps, so the status that the caller has just shown stays readable;
// JumpToUnit uses it that way.
void BoxActions::Fail(const std::string& text) {
  if (!text.empty()) showStatus_(text);
  QApplication::beep();
}

// A script may remove boxes, and may even open another project.
void BoxActions::DoAction(const std::vector<TChartObject*>& boxes) {
  // All IDs are taken before the first box runs, and no pointer from the list is used after that.
  // A box that is gone when its turn comes is simply not found by Run.
  std::vector<std::string> ids;
  for (const TChartObject* box : boxes) ids.push_back(box->GetUuid());
  for (const std::string& id : ids) Run(id);
}

void BoxActions::Run(const std::string& first) {
  // Holds the imitating boxes already passed. If A imitates B and B imitates A, the second insert
  // of A fails and ends the loop, which would otherwise never stop.
  std::set<std::string> visited;
  for (std::string id = first; !id.empty();) {
    // Asked for again at every step; without a sheet or a box of that ID the run ends silently.
    TChartSheet* sheet = sheet_();
    const TChartObject* box = sheet ? sheet->Objects().Find(id) : nullptr;
    if (!box) return;
    switch (box->GetType()) {
      case ChartAction::None:
        return showStatus_(Text(u"このオブジェクトに対して実行するアクションは、ありません."));
      case ChartAction::Macro:
        return RunMacro(*box);
      case ChartAction::UnitJump:
        return JumpToUnit(*box);
      case ChartAction::Imitate:
        if (!visited.insert(id).second)
          return Fail(
              Text(u"× チャートID {") + id +
              Text(u"} の模倣フェッチを実行しようとしましたが、 模倣先チャートID と チャートID が被っています."));
        // An empty result means that Imitate has already reported the failure, and it ends the
        // loop.
        id = Imitate(*box);
        break;
      default:
        return;
    }
  }
}

// Hands back the target's ID only if that box exists beside this one. A box that imitates itself
// is caught here; longer circles are left to the visited set in Run.
std::string BoxActions::Imitate(const TChartObject& box) {
  const std::string id = box.GetUuid(), target = ToChartId(box.GetImitateUuid());
  showStatus_(Text(u"模倣..."));
  const std::string failed = Text(u"× チャートID {") + id + Text(u"} の模倣フェッチを実行しようとしましたが、 ");
  if (target == id) {
    Fail(failed + Text(u"模倣先チャートID と チャートID が完全に被っています."));
  } else if (!box.Owner().Find(target)) {
    Fail(failed + Text(u"模倣先チャートID {") + target + Text(u"} が見つかりませんでした."));
  } else {
    showStatus_(Text(u"チャートID {") + id + Text(u"} を 模倣先チャートID {") + target +
                Text(u"} にフェッチしています..."));
    return target;
  }
  return {};
}

void BoxActions::RunMacro(const TChartObject& box) {
  // Copied, since the messages after the macro must not read a box that the macro may have
  // removed.
  const std::string id = box.GetUuid(), code = box.GetMacroCode();
  showStatus_(Text(u"ワンショットマクロ..."));
  // The project may come from anywhere, and a box doesn't show what it does.
  if (!workbench_.project.trust.Ask(true))
    return Fail(Text(u"× プロジェクトのマクロは、許可されていないため、実行しません."));
  workbench_.panels.SetFocusToMainWindow(true);
  MacroRunner* macros = workbench_.documents.macros;
  const bool done = macros && macros->ExecuteMacros(Text(u"ワンショットマクロ"), code);
  if (done)
    showStatus_(Text(u"チャートID {") + id + Text(u"} のワンショットマクロを実行しました."));
  else
    Fail(Text(u"× チャートID {") + id +
         Text(u"} のワンショットマクロを実行しようとしましたが、コンパイルエラーが発生しました."));
}

// Places in the sources

std::string BoxActions::StoredUnit(const std::string& path, bool absolute) const {
  // The counterpart is in JumpToUnit, which resolves a relative path against the same project
  // folder.
  return absolute ? path : RelativeToProject(path, workbench_.project.Folder());
}

void BoxActions::LinkToDocument(TChartObject& box, const TMDIChildWrapper& document) {
  const std::string path = GetDocumentFileName(document);
  const TORVConfigElement* file = workbench_.project.FindProjectFile(path);
  // Without a project file there is no folder to be relative to. The flag must be stored together
  // with a path of the matching form, because JumpToUnit reads the path by the flag.
  const bool absolute =
      document.IsScratch() || workbench_.project.FileName().empty() || ProjectFile::AbsolutePath(file);
  box.SetType(ChartAction::UnitJump);
  box.SetUnitJumpAbsolute(absolute);
  box.SetUnitJumpPath(StoredUnit(path, absolute));
}

void BoxActions::InsertChartId(TMDIChild& window, const std::string& text, bool aboveLine) {
  TEditor& editor = *window.ActiveEditor();
  // With the selection collapsed, the text is inserted rather than put in place of selected code.
  editor.SetSelLength(0);
  const LinePosition caret = editor.LineCol();
  const std::vector<CommentBracket> comments = CommentsOf(window.Document().GetFountain());
  const CommentPlace place = FindCommentPlace(window.Document().Lines().Snapshot(), comments, caret);
  aboveLine = aboveLine || !place.free;
  const auto lineAt = [&](int line) { return line < editor.Lines().GetCount() ? editor.Lines().Get(line) : ""; };
  const std::string line = lineAt(caret.line);
  // The caret may stand beyond the end of the line, where substr would throw.
  const std::size_t at = std::min<std::size_t>(caret.byte, line.size());
  // In "x = 1;" a caret at byte 6 has only blanks behind it, so last is true. At byte 2 there is
  // code on both sides and both are false. With aboveLine, first is true and last is false.
  const bool first = aboveLine || Trim(line.substr(0, at)).empty(), last = !aboveLine && Trim(line.substr(at)).empty();
  const bool ownLine = first || last;
  // A comment without a closing mark is preferred where no code follows it, one with a closing
  // mark between code. If the language has no such form, its first one is taken.
  auto comment = std::ranges::find_if(comments, [&](const auto& each) { return each.right.empty() == ownLine; });
  if (comment == comments.end()) comment = comments.begin();
  const std::string mark = comment->left + " " + text + (comment->right.empty() ? "" : " " + comment->right);
  if (last) return window.SetSelText(mark);
  // The closing mark keeps the rest of the line as code. Without one the comment has to go on a
  // line of its own, as below.
  if (!first && !comment->right.empty()) return window.SetSelText(mark + " ");
  // Above the code.
  const std::string below = lineAt(place.line);
  editor.SetRowCol(LineColToRowCol(editor, {place.line, 0}));
  // Repeats the indent of the line below: two tabs before the code give two tabs. In a blank line
  // nothing is found, and min takes the whole line.
  window.SetSelText(below.substr(0, std::min(below.find_first_not_of("\t "), below.size())) + mark + "\r\n");
}

std::string BoxActions::FindChartIdDocument(const std::string& id) {
  for (int i = 0; i < workbench_.tabs.Count(); ++i)
    if (TMDIChildWrapper& document = *workbench_.tabs.Document(i); !FindChartId(document, id).empty())
      return GetDocumentFileName(document);
  return {};
}

// Only the anchor's text is normalised, so the ID must come in the form that ToChartId gives.
// Anchor lines count from 0, hence the added 1.
std::vector<int> BoxActions::FindChartId(TMDIChildWrapper& document, const std::string& id) {
  auto& anchors = static_cast<TTodoAnchors&>(document.Anchors());
  anchors.EnsureCurrent();
  std::vector<int> lines;
  for (const auto& anchor : anchors.All())
    if (anchor->mark.kind == AnchorKind::Uuid && ToChartId(anchor->mark.text) == id)
      lines.push_back(anchor->mark.place.line + 1);
  return lines;
}

TMDIChildWrapper* BoxActions::OpenUnit(const std::string& path) {
  TAppTabControl& tabs = workbench_.tabs;
  if (TMDIChildWrapper* open = tabs.FindDocumentByName(path, false, true)) return open;
  if (!FileExists(path) || !workbench_.documents.files) return nullptr;
  // Alone it would be a tab whose text nobody sees.
  TMDIChildWrapper* document = workbench_.documents.files->TabOpenFile(path, !tabs.CurrentDocument());
  // With the active tab at 2, the new one goes to 3.
  if (document && DesktopOptions(workbench_.settings.Environment()).NewTabOpenPlace == 0)
    tabs.MoveTab(tabs.IndexOf(document), tabs.ActiveIndex() + 1, false);
  return document;
}

// Returns an empty path both when no open document carries the ID and when the user declines. The
// reason becomes the middle of the question's sentence.
std::string BoxActions::CorrectUnit(const std::string& id, const std::string& reason) {
  const std::string found = FindChartIdDocument(id);
  if (found.empty()) return {};
  const std::string question = Text(u"このオブジェクトの UUID {") + id + Text(u"} は、\n") + reason +
                               Text(u"UUID を判別できませんでした。\nリストを新たに検証した結果、ユニット \"") + found +
                               Text(u"\" 上で UUID を判別できました。\nユニット関連付けを訂正しますか？");
  if (ShowMessageBox(question, Text(u"ユニット関連付けの訂正問い合わせ"), MB_YESNO | MB_ICONQUESTION, MB_TOPMOST) !=
      IDYES)
    return {};
  // Looked up again, because the box or its sheet may have gone while the question stood. The path
  // keeps the form, absolute or relative, that the box already uses.
  TChartSheet* sheet = sheet_();
  if (TChartObject* box = sheet ? sheet->Objects().Find(id) : nullptr)
    box->SetUnitJumpPath(StoredUnit(found, box->GetUnitJumpAbsolute()));
  return found;
}

void BoxActions::JumpToUnit(const TChartObject& box) {
  const std::string id = box.GetUuid(), stored = box.GetUnitJumpPath();
  showStatus_(Text(u"ユニットジャンプ..."));
  std::string path =
      box.GetUnitJumpAbsolute() ? FromProjectPath(stored) : FindFromProject(stored, workbench_.project.Folder());
  if (path.empty()) {
    showStatus_(Text(u"× ユニットが空"));
    path = CorrectUnit(id, Text(u"ユニット名が空のため、"));
    if (path.empty()) return Fail({});
  }
  TMDIChildWrapper* document = OpenUnit(path);
  if (!document) {
    showStatus_(Text(u"× \"") + path + Text(u"\" という名前のファイルは開けないか存在しない."));
    // One correction is tried; if that document can't be opened either, the jump fails.
    path = CorrectUnit(id, Text(u"関連付けられたユニット \"") + path + Text(u"\" 上で "));
    document = path.empty() ? nullptr : OpenUnit(path);
    if (!document) return Fail({});
  }
  const std::vector<int> lines = FindChartId(*document, id);
  if (lines.empty())
    return Fail(Text(u"× \"") + path + Text(u"\" では、このオブジェクトのチャートID {") + id +
                Text(u"} を発見できませんでした."));
  // The same test as in FindChartId, so the first match is the place reported as lines[0]. That
  // call has also brought the anchors up to date.
  for (const auto& anchor : static_cast<TTodoAnchors&>(document->Anchors()).All())
    if (anchor->mark.kind == AnchorKind::Uuid && ToChartId(anchor->mark.text) == id) {
      todo_.Lists.GoTo(*anchor);
      break;
    }
  const std::string line = std::to_string(lines[0]);
  showStatus_(lines.size() == 1 ? "\"" + path + Text(u"\" の ") + line + Text(u" 行目にジャンプしました.")
                                : Text(u"△ \"") + path + Text(u"\" では、このオブジェクトのチャートID {") + id +
                                      Text(u"} を ") + std::to_string(lines.size()) +
                                      Text(u" 箇所検出しましたが、ジャンプした箇所は、最初に発見した ") + line +
                                      Text(u" 行目に限られました."));
  workbench_.panels.SetFocusToMainWindow(true);
}

}  // namespace vexlor
