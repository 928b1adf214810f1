/*
 * Drives the commands for finding, replacing and searching while typing through their real
 * dialogs, and compares the text and selection afterwards. Open takes a text in which "/" is a
 * line end, "|" the caret and brackets the selection, and Marked gives the result in the same
 * form. Run stores the steps and answers before it starts a command, and a timer carries them out
 * from inside the modal dialog. Options live on in the stored settings and in program.search, so a
 * test that needs certain ones has to set them first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "controls/auto_complete_combo_box.h"
#include "documents/document_window.h"
#include "editor/undo.h"
#include "editor/wrap_option.h"
#include "marked_text_fixture.h"
#include "platform/registry.h"

namespace vexlor {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

// Run hides the one of the base class. Tests call MarkedTextTest::Run by its full name where no
// dialog is to be answered; that leaves the noted messages alone and returns whether the command
// succeeded.
class SearchTest : public MarkedTextTest {
 protected:
  SearchTest() {
    // The dialogs keep options and earlier texts here, so without this a test would depend on the
    // one that ran before it.
    RegistryIniFile file("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace");
    for (const char* section : {"Options", "SearchItems", "ReplaceItems"}) file.EraseSection(section);
    file.WriteInteger("Options", "ModalTimeLag", 0);
    program.search.search.options = 0;
    // The event loop of a modal dialog still delivers timer events, which is how the test gets to
    // act while the command waits for its dialog.
    QObject::connect(&timer_, &QTimer::timeout, [this] { AnswerDialog(); });
    timer_.start(1);
  }

  // Runs the command and answers its dialog: "name=text" fills a field, "name" clicks. Questions that follow are
  // answered with the buttons whose access keys are given; messages are noted and closed.
  void Run(const char* command, std::vector<std::string> dialog, std::string answers = {}) {
    // Steps and answers must be in place before the command starts, because they are used while it
    // is still running.
    dialog_ = std::move(dialog);
    answers_ = std::move(answers);
    messages.clear();
    EXPECT_TRUE(MarkedTextTest::Run(command));
  }

  std::vector<std::string> messages;

 private:
  // Each call deals with at most one window. Message boxes come first, as they can follow after
  // the steps have been used up; other dialogs get the steps, once.
  void AnswerDialog() {
    QWidget* modal = QApplication::activeModalWidget();
    if (auto* box = qobject_cast<QMessageBox*>(modal)) {
      messages.push_back((box->text() + box->informativeText()).toStdString());
      // A box with a single button is a mere message. It uses up no answer.
      if (box->buttons().size() == 1) return box->buttons().front()->click();
      // "!" is no answer itself: it changes the text, and the letter behind it then answers the
      // same question. With "Y!Y" the second question is answered after the text has become "x".
      if (answers_.starts_with('!')) {  // another program has changed the file
        program.tabs.CurrentDocument()->Lines().SetTextStr("x");
        answers_.erase(0, 1);
      }
      // Qt marks an access key by "&" in the button's text, so "Y" looks for "&Y". When the
      // answers have run out, "?" is looked for instead, and if no button has it the box is
      // rejected.
      const QString key = u"&"_s + QChar::fromLatin1(answers_.empty() ? '?' : answers_.front());
      answers_.erase(0, 1);
      for (QAbstractButton* button : box->buttons())
        if (button->text().contains(key)) return button->click();
      return box->reject();
    }
    if (!modal || dialog_.empty()) return;
    // The steps are taken out before the first one runs, so a later tick can't repeat them on a
    // dialog that is still open.
    for (const std::string& step : std::exchange(dialog_, {})) {
      // Only the first "=" separates, so a value may contain others. A name followed by "=" alone
      // empties the field.
      const auto equals = step.find('=');
      QWidget* widget = modal->findChild<QWidget*>(QString::fromStdString(step.substr(0, equals)));
      ASSERT_TRUE(widget) << step;
      const std::string value = equals == step.npos ? "" : step.substr(equals + 1);
      // For a group box the value is the index of the radio button in it: "PositionRG=1" clicks
      // the second. Other widgets are clicked, which turns a check box over, so the result depends
      // on how it stood.
      if (auto* combo = dynamic_cast<TAutoCompleteComboBox*>(widget))
        combo->setCurrentText(QString::fromStdString(value));
      else if (auto* group = qobject_cast<QGroupBox*>(widget))
        group->findChildren<QRadioButton*>().at(std::stoi(value))->click();
      else
        qobject_cast<QAbstractButton*>(widget)->click();
    }
  }

  QTimer timer_;
  std::vector<std::string> dialog_;
  std::string answers_;
};

TEST_F(SearchTest, FindsFromTheCaretOn) {
  Open("|ab xab/AB");
  Run("FindText1", {"SearchTextComboBox=ab", "OkBtn"});
  EXPECT_EQ(Marked(), "[ab] xab/AB");
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "ab x[ab]/AB");
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "ab xab/[AB]");
  // Inverse turns the direction round and keeps it so: the first call goes back to the second hit,
  // the next one forward again to the third.
  MarkedTextTest::Run("FindInverse1");
  EXPECT_EQ(Marked(), "ab x[ab]/AB");
  MarkedTextTest::Run("FindInverse1");
  EXPECT_EQ(Marked(), "ab xab/[AB]");
  // There is no hit behind the last one. The command reports the text it sought and leaves the
  // selection where it was.
  Run("FindNext1", {});
  EXPECT_THAT(messages, ElementsAre(HasSubstr("『ab』")));
  EXPECT_EQ(Marked(), "ab xab/[AB]");

  // A message leads to a line or to a place in it, which is then shown like a hit.
  program.messages.Jumps.ManualTagJump("test.txt", 1);
  EXPECT_EQ(Marked(), "[ab xab/]AB");
  // Going on from a marked line starts at its beginning, not behind it, or the first "ab" would be
  // missed.
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "[ab] xab/AB");
  // Columns count from 1, so column 4 is the "x".
  program.messages.Jumps.ManualTagJump("test.txt", 1, 4);
  EXPECT_EQ(Marked(), "ab [xab]/AB");
  Run("FindText1", {"SearchTextComboBox=b", "OkBtn"});
  EXPECT_EQ(Marked(), "ab xa[b]/AB");
  program.messages.Jumps.ManualTagJump("test.txt", 1, 7);  // where a sign is missing
  EXPECT_EQ(program.tabs.CurrentDocument()->Window()->GetCaretWord(false, true), "xab");
  // The caret stands behind "xab" and nothing is marked. The dialog takes that word as the text to
  // seek in place of the earlier "b", and the word itself is replaced.
  Run("ReplaceText1", {"ReplaceTextComboBox=y", "OkBtn"});
  EXPECT_EQ(Marked(), "ab [y]/AB");
  program.messages.Jumps.ManualTagJump("test.txt", 2, 3);
  EXPECT_EQ(Marked(), "ab y/AB|");

  // Empty matches are found one after another.
  Open("|ab/c");
  Run("FindText1", {"SearchTextComboBox=$", "RESearchCBox", "OkBtn"});
  EXPECT_EQ(Marked(), "ab|/c");
  Editor().SetSelText(";");
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "ab;/c|");
  Editor().Undo();
  // This choice starts at the beginning of the text, so the same search gives the same place
  // twice.
  Run("FindText1", {"SearchTextComboBox=$", "PositionRG=1", "OkBtn"});
  EXPECT_EQ(Marked(), "ab|/c");
  Run("FindText1", {"SearchTextComboBox=$", "PositionRG=1", "OkBtn"});
  EXPECT_EQ(Marked(), "ab|/c");
}

TEST_F(SearchTest, GoesOnFromAHitAtTheEndOfAWrappedRow) {
  TEditor& editor = Open("|foo bar the next foo foo");
  // The first row holds "foo bar the next foo", exactly 20 characters. The second hit thus ends
  // where the row wraps, a place that belongs to the end of one row and the start of the next.
  editor.GetWrapOption().WrapByte = 20;
  editor.SetWordWrap(true);
  ASSERT_EQ(editor.GetListCount(), 2);
  Run("FindText1", {"SearchTextComboBox=foo", "OkBtn"});
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "foo bar the next [foo] foo");
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "foo bar the next foo [foo]");
  MarkedTextTest::Run("FindInverse1");
  EXPECT_EQ(Marked(), "foo bar the next [foo] foo");
  // FindNext1 keeps the direction that FindInverse1 has set and goes back to the first hit.
  MarkedTextTest::Run("FindNext1");
  EXPECT_EQ(Marked(), "[foo] bar the next foo foo");
  MarkedTextTest::Run("FindInverse1");
  Run("ReplaceText1", {"ReplaceTextComboBox=x", "OkBtn"});
  EXPECT_EQ(Marked(), "foo bar the next [x] foo");
}

TEST_F(SearchTest, TakesTheWordAtTheCaretUnlessCancelled) {
  Open("one t|wo/two");
  // Cancelling must not store the proposed word. With no text to seek, FindNext1 then fails.
  Run("FindText1", {"CancelBtn"});
  EXPECT_EQ(program.search.search.searchText, "");
  EXPECT_FALSE(MarkedTextTest::Run("FindNext1"));
  Run("FindText1", {"OkBtn"});
  EXPECT_EQ(program.search.search.searchText, "two");
  // The caret is inside the first "two", behind its beginning, so the hit is the one on the next
  // line.
  EXPECT_EQ(Marked(), "one two/[two]");
  // A hit over lines is searched for again.
  Open("|a/b a/b");
  Run("FindText1", {"SearchTextComboBox=a\\r\\nb", "OkBtn"});
  // No text is typed here. The hit that is selected, line end included, is proposed again and
  // found at its next place.
  Run("FindText1", {"OkBtn"});
  EXPECT_EQ(Marked(), "a/b [a/b]");
}

TEST_F(SearchTest, HighlightsAllHits) {
  Open("ab |ab/ab ab");
  TMDIChildList& group = *program.tabs.CurrentDocument()->Group();
  Run("FindText1", {"SearchTextComboBox=ab", "PositionRG=1", "AllBtn"});
  EXPECT_EQ(group.BoldHitCount(), 4);
  EXPECT_EQ(Marked(), "ab |ab/ab ab");
  // The first five characters are "ab ab", so two of the four "a" are counted.
  Editor().SetSelStart(0);
  Editor().SetSelLength(5);
  Run("FindText1", {"SearchTextComboBox=a", "AllBtn"});
  EXPECT_EQ(group.BoldHitCount(), 2);
  // An empty match has nothing to show and is no reason to go on for ever.
  Run("FindText1", {"SearchTextComboBox=x*", "RangeRG=0", "RESearchCBox", "AllBtn"});
  MarkedTextTest::Run("FindNext1");
  EXPECT_FALSE(group.HasBoldHits());
}

TEST_F(SearchTest, Replaces) {
  // One row is a whole run of the replace dialog. With "a |a a/a" and AllBtn the three from the
  // caret on are replaced, while the one in front of it stays.
  const struct {
    const char* before;
    std::vector<std::string> dialog;
    // One letter for each question. With "YNA" on four "a" the first is replaced, the second is
    // passed over and the third and fourth follow unasked, so 3 are counted. An empty text means
    // that no question is expected.
    const char* answers;
    const char* after;
    // Only a part of the last message, so the number can be checked without the whole wording.
    const char* message;
  } cases[] = {
      {"a |a a/a", {"SearchTextComboBox=a", "ReplaceTextComboBox=bb", "OkBtn"}, "", "a [bb] a/a", "1 個"},
      {"a |a a/a", {"SearchTextComboBox=a", "ReplaceTextComboBox=bb", "AllBtn"}, "", "a bb bb/[bb]", "3 個"},
      {"a a a|/a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=bb", "DirectionRG=1", "AllBtn"},
       "",
       "[bb] bb bb/a",
       "3 個"},
      {"a [a a]/a", {"SearchTextComboBox=a", "ReplaceTextComboBox=bb", "AllBtn"}, "", "a [bb bb]/a", "2 個"},
      {"a [a a]/a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=bb", "SelFloatingCBox", "AllBtn"},
       "",
       "a [bb bb]/a",
       "2 個"},
      {"|a/a", {"SearchTextComboBox=x", "ReplaceTextComboBox=y", "AllBtn"}, "", "|a/a", "見つかりません"},
      // By nothing, and over line ends.
      {"|xa/bx", {"SearchTextComboBox=a\\r\\nb", "ReplaceTextComboBox=", "AllBtn"}, "", "x|x", "1 個"},
      {"|a,b", {"SearchTextComboBox=,", "ReplaceTextComboBox=;\\n", "AllBtn"}, "", "a[;/]b", "1 個"},
      {"|foo foobar",
       {"SearchTextComboBox=(f)oo(?=bar)", "ReplaceTextComboBox=$1-", "RESearchCBox", "AllBtn"},
       "",
       "foo [f-]bar",
       "1 個"},
      {"|ab/c", {"SearchTextComboBox=$", "ReplaceTextComboBox=;", "RESearchCBox", "AllBtn"}, "", "ab;/c[;]", "2 個"},
      {"|aa/aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaab",
       {"SearchTextComboBox=^(a+)+$", "ReplaceTextComboBox=x", "RESearchCBox", "AllBtn"},
       "",
       "[x]/aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaab",
       "1 個の文字列を置換しました。\n\n正規表現が複雑すぎるため、2 行目で中止しました"},
      // With a question for each.
      {"|a a a a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "ConfirmCBox", "AllBtn"},
       "YNA",
       "b a b [b]",
       "3 個"},
      {"|a/b/c/",
       {"SearchTextComboBox=^(.)\\n", "ReplaceTextComboBox=$1,", "RESearchCBox", "ConfirmCBox", "AllBtn"},
       "YA",
       "a,b,[c,]",
       "3 個"},
      {"|a a", {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "ConfirmCBox", "AllBtn"}, "NN", "a [a]", "0 個"},
      {"|a a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "ConfirmCBox", "AllBtn"},
       "?",
       "[a] a",
       "見つかりません"},
      {"|a a a", {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "ConfirmCBox", "AllBtn"}, "Y!Y", "|x", "1 個"},
      {"a [a a] a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "SelFloatingCBox", "ConfirmCBox", "AllBtn"},
       "Y!Y",
       "|x",
       "0 個"},
      {"a [a a] a",
       {"SearchTextComboBox=a", "ReplaceTextComboBox=aa", "ConfirmCBox", "AllBtn"},
       "YY",
       "a [aa aa] a",
       "2 個"},
      {"|ab",
       {"SearchTextComboBox=x*", "ReplaceTextComboBox=-", "RESearchCBox", "ConfirmCBox", "AllBtn"},
       "YYYY",
       "-a-b[-]",
       "3 個"},
      {"ab/c|",
       {"SearchTextComboBox=$", "ReplaceTextComboBox=;", "RESearchCBox", "ConfirmCBox", "DirectionRG=1", "AllBtn"},
       "YYY",
       "ab[;]/c;",
       "2 個"},
      // What a replacement has brought to the start of a line, or to its end, didn't stand there.
      {"|  a/  b",
       {"SearchTextComboBox=^ ", "ReplaceTextComboBox=", "RESearchCBox", "ConfirmCBox", "AllBtn"},
       "YYYY",
       " a/| b",
       "2 個"},
      {"a  /b  |",
       {"SearchTextComboBox= $", "ReplaceTextComboBox=", "RESearchCBox", "ConfirmCBox", "DirectionRG=1", "AllBtn"},
       "YYYY",
       "a |/b ",
       "2 個"},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(item.before + std::string(" ") + item.dialog.front() + " " + item.answers);
    // The dialog remembers its check boxes, and a step turns a box over. They have to be off
    // before each row, or "RESearchCBox" would switch regular expressions off in every second row
    // that uses it.
    RegistryIniFile("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace").WriteBool("Options", "REMatch", false);
    for (const char* name : {"Confirm", "SelFloating", "Direction"})
      RegistryIniFile("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace").WriteBool("Options", name, false);
    Open(item.before);
    Run("ReplaceText1", item.dialog, item.answers);
    EXPECT_EQ(Marked(), item.after);
    // The next line takes the last message, which must not be done with an empty vector, so the
    // test stops here.
    ASSERT_FALSE(messages.empty());
    EXPECT_THAT(messages.back(), HasSubstr(item.message));
    // Rows with questions end here. For the others a single Undo must leave nothing more to undo,
    // however many places were replaced.
    if (*item.answers) continue;
    // One step takes it all back.
    Editor().Undo();
    EXPECT_FALSE(Editor().CanUndo());
  }
}

TEST_F(SearchTest, ReplacesTheHitThatIsShownAndGoesOn) {
  Open("|foo1 foo2 foo3");
  Run("FindText1", {"SearchTextComboBox=foo", "OkBtn"});
  // The hit that is shown is replaced itself, and not the one behind it.
  Run("ReplaceText1", {"ReplaceTextComboBox=foofoo", "OkBtn"});
  EXPECT_EQ(Marked(), "[foofoo]1 foo2 foo3");
  // The search goes on behind the replacement. Otherwise it would find the "foo" inside "foofoo"
  // again and never reach the second word.
  Run("ReplaceText1", {"OkBtn"});
  EXPECT_EQ(Marked(), "foofoo1 [foofoo]2 foo3");
  Run("ReplaceText1", {"ReplaceTextComboBox=", "AllBtn"});
  EXPECT_EQ(Marked(), "foofoo1 foofoo2 |3");
  // A hit need not be the one that is found from the line's beginning on.
  Open("b|aaa");
  // Backward from the end the hit is the last two of the three "a". A forward search from the
  // line's beginning would meet the first two, so replacing must go by the hit that is shown.
  Run("FindText1", {"SearchTextComboBox=aa", "DirectionRG=1", "PositionRG=1", "OkBtn"});
  EXPECT_EQ(Marked(), "ba[aa]");
  Run("ReplaceText1", {"ReplaceTextComboBox=c", "DirectionRG=0", "OkBtn"});
  EXPECT_EQ(Marked(), "ba[c]");
}

// Expressions that match nothing, too, are replaced once at each place, whichever way that is done.
TEST_F(SearchTest, ReplacesNothingOnceAtEachPlace) {
  // For " *$" the two blanks in "ab  " and the end behind them are one place and give "ab;", not
  // "ab;;". For "x*" in "axb" the places are in front of "a", the "x", and the end, which gives
  // "-a-b-".
  const struct {
    const char *sought, *replacement, *before, *after;
  } cases[] = {
      {" *$", ";", "ab  /c/ ", "ab;/c;/;"}, {" *$", "", "ab  /c/ ", "ab/c/"}, {"^", "-", "ab/c", "-ab/-c"},
      {"x*", "-", "axb/c", "-a-b-/-c-"},    {"$", "\\n", "ab/c", "ab//c/"},   {"^ *", "", "  ab/c", "ab/c"},
  };
  for (const auto& each : cases)
    for (const bool backward : {false, true})
      for (const std::string way : {"all", "asked", "one by one", "selected", "script"}) {
        SCOPED_TRACE(std::string(each.sought) + " by " + each.replacement + " " + way + (backward ? " backward" : ""));
        // Each round starts from known options, both in the search itself and in the stored
        // settings, so no box has to be clicked in the dialog.
        program.search.search.searchText = "";
        program.search.search.options = soRegExp | (backward ? soBackward : 0);
        RegistryIniFile file("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace");
        file.WriteBool("Options", "REMatch", true);
        file.WriteBool("Options", "Confirm", way == "asked");
        file.WriteInteger("Options", "Direction", backward);
        const std::string before = each.before;
        // A backward search has to start behind the text to meet every place, a forward one in
        // front of it.
        Open((way == "selected" ? "[" + before + "]" : backward ? before + "|" : "|" + before).c_str());
        const std::string sought = std::string("SearchTextComboBox=") + each.sought;
        const std::string replacement = std::string("ReplaceTextComboBox=") + each.replacement;
        if (way == "script") {
          // The loop ends when nothing is found any more. The limit of 10 stops it if an empty
          // match is found for ever, and the comparison below then fails.
          int count = 0;
          while (program.search.replacer.SearchAndReplace(each.sought, each.replacement) && count < 10) ++count;
        } else if (way == "one by one") {
          // No case has more than five places, so at least one of the six runs finds nothing left
          // and must not change the text.
          for (int i = 0; i < 6; ++i) Run("ReplaceText1", {sought, replacement, "OkBtn"});
        } else {
          // Ten answers are more than any case has places, so a place that is asked about twice
          // would be replaced twice and show up in the text.
          Run("ReplaceText1", {sought, replacement, "AllBtn"}, way == "asked" ? "YYYYYYYYYY" : "");
          EXPECT_THAT(messages.back(), EndsWith("個の文字列を置換しました。"));  // none is left where it began
        }
        std::string text = Text(), after = each.after;
        for (std::size_t at; (at = text.find("\r\n")) != text.npos;) text.replace(at, 2, "/");
        EXPECT_EQ(text, after);
      }
  // Going backward, "^" leaves out the line in front of which the caret is.
  Open("a/b/|c");
  Run("ReplaceText1", {"SearchTextComboBox=^", "ReplaceTextComboBox=-", "AllBtn"});
  EXPECT_THAT(messages.back(), HasSubstr("後に 1 個あります"));
}

TEST_F(SearchTest, FindsWhatIsSelectedAsItStandsThere) {
  // Nothing is reset between the rounds, so the boxes are clicked on top of what the round before
  // has left.
  for (const std::vector<std::string>& mode :
       {std::vector<std::string>{}, {"RESearchCBox"}, {"RESearchExtraCBox"}, {"RESearchCBox"}}) {
    // The backslash and "n" are two plain characters here. Read as an expression, the dot would
    // stand for any character, "\n" for a line end and the parentheses for a group, and the last
    // line wouldn't be found as it is.
    Open("[a. b\\n(c)]/axxb/a. b/a. b\\n(c)");
    std::vector<std::string> dialog = mode;
    dialog.push_back("OkBtn");
    Run("FindText1", dialog);
    EXPECT_EQ(Marked(), "a. b\\n(c)/axxb/a. b/[a. b\\n(c)]") << program.search.search.searchText;
  }
}

TEST_F(SearchTest, KeepsABoxInItsColumns) {
  TEditor& editor = Open("|axa/axa/axa");
  // The mode is set first, then one corner is fixed and the caret moved to the other. The box
  // covers columns 0 and 1 of the first two rows, so the "a" in column 2 and the third row stay.
  editor.SetSelectionMode(smBox);
  editor.SetRowCol({0, 0});
  editor.InitSelection();
  editor.SetRowCol({1, 2});
  editor.SetSelection();
  Run("ReplaceText1", {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "AllBtn"});
  EXPECT_EQ(Text(), "bxa\r\nbxa\r\naxa");
  // It may have been begun at any corner.
  editor.SetSelectionMode(smBox);
  // This box runs from its upper right corner to the lower left. The search must still begin at
  // the upper left and find the "b" in the first row.
  editor.SetRowCol({0, 2});
  editor.InitSelection();
  editor.SetRowCol({1, 0});
  editor.SetSelection();
  Run("FindText1", {"SearchTextComboBox=b", "OkBtn"});
  EXPECT_EQ(Marked(), "[b]xa/bxa/axa");
}

TEST_F(SearchTest, ReplacesInALineThatIsSelectedByItsNumber) {
  Open("a/[a a/]a").SetRowCol({1, 0});  // where the click leaves the caret
  Run("ReplaceText1", {"SearchTextComboBox=a", "ReplaceTextComboBox=b", "AllBtn"});
  EXPECT_EQ(Text(), "a\r\nb b\r\na");
}

TEST_F(SearchTest, SearchesWhileOneTypes) {
  Open("|xa ab abc");
  // Whole words are asked for, and still "a" is found inside "xa": while typing, this option
  // doesn't count. It is kept nevertheless, as the check of the options below shows.
  program.search.search.options = soWholeWord | soRegExp;
  MarkedTextTest::Run("IncrementalSearch1");
  auto* field = window.findChild<QLineEdit*>(u"IncrementalSearchEd"_s);
  const auto type = [&](const char* text) {
    field->setText(QString::fromUtf8(text));
    return Marked();
  };
  EXPECT_EQ(type("a"), "x[a] ab abc");
  EXPECT_EQ(type("ab"), "xa [ab] abc");
  EXPECT_EQ(type("abc"), "xa ab [abc]");
  // A shorter text is sought from the starting place again, not from the last hit, so the
  // selection returns from "abc" to the earlier "ab".
  EXPECT_EQ(type("ab"), "xa [ab] abc");
  type("abd");
  // Red tells that nothing was found. It has to go as soon as the text is found again.
  EXPECT_EQ(field->palette().color(QPalette::Base), QColor(Qt::red));
  EXPECT_EQ(type("ab"), "xa [ab] abc");
  EXPECT_NE(field->palette().color(QPalette::Base), QColor(Qt::red));
  window.findChild<QPushButton*>(u"IncrementalSearchNextBtn"_s)->click();
  EXPECT_EQ(Marked(), "xa ab [ab]c");
  window.findChild<QPushButton*>(u"IncrementalSearchBackBtn"_s)->click();
  EXPECT_EQ(Marked(), "xa [ab] abc");
  EXPECT_EQ(program.search.search.options, soWholeWord | soRegExp | soBackward);
  // Backward, too, a longer text may stand where the shorter one does.
  EXPECT_EQ(type("ab "), "xa [ab ]abc");
  // An empty field puts the caret back where it was when the bar was opened.
  EXPECT_EQ(type(""), "|xa ab abc");
}

// A keyboard macro goes on at once after a dialog, when the window hasn't got the keyboard back yet.
TEST_F(SearchTest, TheBarLeavesTheKeyboardAndItsRoomToTheTextAtOnce) {
  window.OnFirstShow = {};
  window.show();
  TEditor& editor = Open("|a");
  // Counted before the bar opens, to check later that the editor has got its room back.
  const int rows = editor.RowCount();
  MarkedTextTest::Run("IncrementalSearch1");
  QWidget other;
  other.show();
  other.activateWindow();
  QCoreApplication::processEvents();
  QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, {});
  QCoreApplication::sendEvent(window.findChild<QLineEdit*>(u"IncrementalSearchEd"_s), &escape);
  QCoreApplication::processEvents();
  // focusWidget names the child that has the focus within its window even while another window is
  // active; hasFocus would be false for the editor here.
  EXPECT_EQ(window.focusWidget(), &editor);
  EXPECT_EQ(editor.RowCount(), rows);
  EXPECT_TRUE(other.isActiveWindow()) << "where the user may be when a script closes the bar";
}

TEST_F(SearchTest, TypesFromTheBeginningOfTheLastHit) {
  Open("|ab abb");
  EXPECT_TRUE(program.search.search.SearchFirst("abb"));
  program.search.search.options |= soBackward;
  MarkedTextTest::Run("IncrementalSearch1");
  auto* field = window.findChild<QLineEdit*>(u"IncrementalSearchEd"_s);
  // The search goes backward from the beginning of "abb" at 3 and meets the "b" at 1. From the end
  // of the hit it would have found one inside "abb".
  field->setText(u"b"_s);
  EXPECT_EQ(Marked(), "a[b] abb");
  field->clear();
  EXPECT_EQ(Marked(), "ab |abb");
  Open("あx|xあ");
  MarkedTextTest::Run("IncrementalSearch1");
  field->setText(u"あ"_s);
  EXPECT_EQ(Marked(), "[あ]xxあ") << "the other one is farther than the next character";
  // Where a message has led, the caret counts, and not the line that is marked.
  program.search.search.options = 0;
  Open("b b/b");
  program.messages.Jumps.ManualTagJump("test.txt", 1, 4);
  MarkedTextTest::Run("IncrementalSearch1");
  field->setText(u"b"_s);
  EXPECT_EQ(Marked(), "b b/[b]");
}

TEST_F(SearchTest, LeavesReadOnlyTextsAlone) {
  Open("|a").SetReadOnly(true);
  // The base class's Run is needed here, since the one above expects success. The command refuses
  // before any dialog has to be answered.
  EXPECT_FALSE(MarkedTextTest::Run("ReplaceText1"));
  EXPECT_FALSE(program.search.replacer.SearchAndReplace("a", "b"));
  Editor().SetReadOnly(false);
  EXPECT_TRUE(program.search.replacer.SearchAndReplace("a", "b"));
  EXPECT_EQ(Marked(), "[b]");
}

}  // namespace
}  // namespace vexlor
