// The project's diagram in the program: how boxes and sources find each other, and what scripts do with it.

#include <dlfcn.h>

#include "../dialog_answers.h"
#include "../host_functions/script_call.h"
#include "diagram/box_dialog.h"
#include "diagram/caption_editor.h"
#include "diagram/diagram_window.h"
#include "diagram/transfer.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/key_macro.h"
#include "foundation/settings_text.h"
#include "main_window_fixture.h"
#include "places.h"
#include "platform/input.h"
#include "platform/modules.h"
#include "platform/read_file.h"

namespace vexlor {

// The empty TestBody makes the HostFunctions fixture concrete, so an object of it can sit inside
// another fixture; the using line gives tests in this file access to its helpers.
struct Caller : HostFunctions {
  void TestBody() override {}
  using HostFunctions::Call, HostFunctions::Items, HostFunctions::New, HostFunctions::Number, HostFunctions::Text;
};

// Tests share a real main window and program. The diagram's form is not there from the start: a
// command, a script or a loaded project has to bring it up first.
class DiagramInProgram : public MainWindowTest {
 protected:
  // The parser macros come from the source tree, so the tests don't depend on an installed copy.
  // OnFirstShow has to be emptied before show(), since the first showing would run it.
  DiagramInProgram() {
    EXPECT_TRUE(program.parserMacros.Load({FromUtf8(SOURCE_FOLDER "/share/parser/")}));
    program.settings.ApplyEnvironment();
    window.OnFirstShow = {};
    window.show();
  }
  std::string Path(const char* name) { return FromUnicode(folder.filePath(QString::fromUtf8(name))); }
  // Looks up the form and its active sheet anew at each call, so it follows a change of sheet or a
  // reloaded project. It must not be called while Form() is null, as it is after NewProject.
  TChartObjects& Boxes() { return program.diagram.Form()->GetActiveSheet()->Objects(); }
  // Writes the file before opening it by way of the program's own opener, and returns the full
  // path for tests that open it again.
  std::string Open(const char* name, const QByteArray& text) {
    const std::string path = Write(name, text);
    program.files.opener.TabOpenFile(path, true);
    return path;
  }

  // Button captions put into next answer the message boxes that follow; the size of texts tells
  // how many have come up.
  DialogAnswers dialogs;
  Caller script;
};

TEST_F(DiagramInProgram, MarksASourceWithoutTakingCodeIntoTheComment) {
  Open("a.c", "int a;\n  int b;\n");
  TEditor& editor = GetDocumentEditor(*program.tabs.CurrentDocument());
  // Rows and columns count from 0. In "  int b;" column 2 stands before the code, so the mark gets
  // a line of its own with the same indent. Column 8 is the end of the line, where a line comment
  // can follow. Column 6 has "b;" behind it, which a line comment would swallow, so it takes a
  // block comment.
  const struct {
    RowPosition caret;
    QString expected;
  } cases[] = {{{1, 2}, u"int a;\r\n  // ID\r\n  int b;\r\n"_s},
               {{1, 8}, u"int a;\r\n  int b;// ID\r\n"_s},
               {{1, 6}, u"int a;\r\n  int /* ID */ b;\r\n"_s}};
  for (const auto& [caret, expected] : cases) {
    editor.SetRowCol(caret);
    program.commands.Run("InsertChartObject1");
    // Relies on the command leaving its new box selected. The id differs from run to run and is
    // therefore replaced by "ID" before the comparison.
    const std::string id = Boxes().GetFirstSelected()->GetUuid();
    EXPECT_EQ(ToUnicode(editor.Lines().GetTextStr()).replace(ToUnicode(id), u"ID"_s).toStdString(),
              expected.toStdString());
    // Each case expects the text as it was opened, so the mark has to be gone before the next
    // caret position is tried.
    program.commands.Run("EditUndo1");
    GetDocumentWindow(*program.tabs.CurrentDocument()).Undo();
  }
}

TEST_F(DiagramInProgram, LeadsFromABoxToItsPlace) {
  const std::string source = Open("src/a.c", "int a;\n\nint b;\n");
  // The project needs a file of its own first, because the box's path below is expected relative
  // to the project's folder.
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  // Row 2 is "int b;", and the jump further down has to arrive at this row again.
  GetDocumentEditor(*Find("a.c")).SetRowCol({2, 0});
  program.commands.Run("InsertChartObject1");
  ASSERT_EQ(Boxes().Count(), 1);
  const std::string id = Boxes().Get(0)->GetUuid();
  EXPECT_EQ(Boxes().Get(0)->GetUnitJumpPath(), "src\\a.c");
  // What is being typed is saved, too.
  CaptionEditor& caption = program.diagram.Form()->Panel().Caption();
  // The caption is left in the middle of editing on purpose: nothing here ends the edit, so saving
  // has to take the typed text over by itself.
  caption.BeginCaptionEdit(Boxes().Get(0));
  caption.setPlainText(u"入口"_s);
  dialogs.next = {u"すべてはい"_s};
  program.files.saver.MenuFileSaveAll();
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  // A new project drops the form, so Boxes() can't be used again until the project has been
  // loaded.
  EXPECT_TRUE(program.project.NewProject());
  EXPECT_FALSE(program.diagram.Form());

  // It comes back as it was.
  ASSERT_TRUE(program.project.LoadProject(Path("p.qzp")));
  ASSERT_TRUE(program.diagram.Form());
  EXPECT_FALSE(program.project.Config().Modified());
  ASSERT_TRUE(Boxes().Find(id));
  EXPECT_EQ(Boxes().Find(id)->GetCaption(), FromUnicode(u"入口"));
  // With no document open, the box's action has to open the file by itself before it can go to the
  // row.
  program.files.closer.MenuFileCloseAll(false);
  RunEvents();
  program.diagram.Form()->Actions().DoAction({Boxes().Find(id)});
  ASSERT_TRUE(Find("a.c"));
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Row(), 2);

  // The file has been moved: the marks of the open documents know where to, even if it has come up just now.
  program.files.closer.MenuFileCloseAll(false);
  program.files.opener.TabOpenFile(source, true);
  // The path now leads nowhere, but the saved text of a.c still holds the mark with this id. Once
  // the question is answered with yes, the box gets the path of the document where that mark
  // stands.
  Boxes().Find(id)->SetUnitJumpPath("gone.c");
  dialogs.next = {u"はい"_s};
  program.diagram.Form()->Actions().DoAction({Boxes().Find(id)});
  EXPECT_EQ(Boxes().Find(id)->GetUnitJumpPath(), "src\\a.c");
  EXPECT_EQ(source, Path("src/a.c"));

  // A project that is saved in another folder leads to the same files, also when the picture is changed then.
  TChartGlyphImage& picture = Boxes().Find(id)->Glyph();
  ASSERT_TRUE(QImage(8, 8, QImage::Format_RGB32).save(folder.filePath(u"a.png"_s)));
  picture.LoadFromFile(GlyphFormat::Png, Path("a.png"));
  picture.Changed();
  QDir().mkpath(folder.filePath(u"other"_s));
  ASSERT_TRUE(program.project.SaveProject(Path("other/p.qzp")));
  // From other/ the way to src/a.c leads up one folder first. The picture's path is checked only
  // after another Changed(), which has to write it relative to the new folder as well.
  EXPECT_EQ(Boxes().Find(id)->GetUnitJumpPath(), "..\\src\\a.c");
  picture.Changed();
  EXPECT_EQ(Boxes().Find(id)->Element().ReadString("GlyphImage"), "..\\a.png");
  // The file holds each backslash doubled, so the text sought is ..\\src\\a.c, and the literal
  // needs four for each of those pairs.
  EXPECT_NE(ReadWholeFile(Path("other/p.qzp")).find("..\\\\src\\\\a.c"), std::string::npos);
}

TEST_F(DiagramInProgram, ItsKeysWriteNothingIntoTheTextBehindIt) {
  Open("a.c", "int a;\n");
  program.commands.Run("WindowProjectDiagram1");
  // Takes the key from the menu and first checks that the command really owns it, as the key would
  // otherwise test something else. The low byte is the virtual key; the modifiers come from the
  // caller. A failed ASSERT leaves just the lambda, not the test.
  const auto press = [&](const char* command, Qt::KeyboardModifiers modifiers) {
    const TShortCut key = program.commands.FindMenuTag(command)->ShortCut();
    ASSERT_EQ(program.commands.OwnerOf(key), program.commands.FindMenuTag(command));
    QKeyEvent event(QEvent::KeyPress, FromVirtualKey(key & 0xFF), modifiers);
    QCoreApplication::sendEvent(program.diagram.Form(), &event);
  };
  // The macro types an "x". Had it or the date reached the editor behind the diagram, the text of
  // a.c would differ below.
  ASSERT_TRUE(program.keyboardMacros.KeyMacro().TextToMacroData("48386, 120, 1, 0, 0, 0"));
  press("MacroKeyExecute1", {});
  press("InsertDate1", {});
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Lines().GetTextStr(), "int a;\r\n");

  // Both of these close the window in front, whichever of them the command has.
  for (const int key : {Qt::Key_W, Qt::Key_F4}) {
    program.commands.Run("WindowProjectDiagram1");
    QKeyEvent event(QEvent::KeyPress, key, Qt::ControlModifier);
    QCoreApplication::sendEvent(program.diagram.Form(), &event);
    EXPECT_TRUE(program.diagram.Form()->isHidden() && Find("a.c")) << key;
  }

  // Saving needs no text, but a file for the project.
  program.files.closer.MenuFileCloseAll(false);
  // A new box changes the project, which has no file yet, so saving asks once and is declined. The
  // count of 1 also shows that nothing before this raised a message.
  Boxes().Create();
  dialogs.next = {u"いいえ"_s};
  press("FileSave1", Qt::ControlModifier);
  EXPECT_EQ(dialogs.texts.size(), 1);
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  Boxes().Create();
  // Now that the project has a file, the same key saves it without a question.
  press("FileSave1", Qt::ControlModifier);
  EXPECT_FALSE(program.project.Config().Modified());
  CaptionEditor& caption = program.diagram.Form()->Panel().Caption();
  caption.BeginCaptionEdit(Boxes().Get(0));
  caption.setPlainText(u"入口"_s);
  QKeyEvent save(QEvent::KeyPress, Qt::Key_S, Qt::ControlModifier);
  // This time the key goes to the caption editor itself, with an edit still open, and has to save
  // the project from there.
  QCoreApplication::sendEvent(&caption, &save);
  EXPECT_FALSE(program.project.Config().Modified());
}

TEST_F(DiagramInProgram, OpeningItIsNoChangeOfTheProject) {
  program.commands.Run("WindowProjectDiagram1");
  // Showing the diagram provides a sheet with a default caption, and that alone must not count as
  // a change. The first box does.
  EXPECT_EQ(program.diagram.Form()->GetActiveSheet()->GetCaption(), FromUnicode(u"(標準)"));
  EXPECT_FALSE(program.project.Config().Modified());
  Boxes().Create();
  EXPECT_TRUE(program.project.Config().Modified());
  // Cleared by hand, since the test would otherwise end with an unsaved change in the project.
  program.project.Config().SetModified(false);
}

TEST_F(DiagramInProgram, KeepsItsPlaceWhileOnlyAnotherInstanceAsksIt) {
  TORVConfigElement& place = *program.project.Desktop().GetElement("Diagram", true);
  // A position as an earlier session may have left it. The diagram is asked for its ids but never
  // shown, so saving must not overwrite the 300 with the place of a window nobody has seen.
  place.WriteInteger("WindowLeft", 300);
  EXPECT_EQ(program.diagram.KnownChartIds("id"), "");
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  EXPECT_EQ(program.project.Desktop().GetElement("Diagram", true)->ReadInteger("WindowLeft", 0), 300);
}

TEST_F(DiagramInProgram, KeepsItsSizeWhereThatIsNotStored) {
  // With this option off, the size has to outlast closing the window and saving the project
  // without help from the stored desktop.
  AutoSaveOptions(program.settings.Environment()).ProjectDiagram = false;
  program.diagram.Show().resize(500, 400);
  program.diagram.Form()->close();
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  EXPECT_EQ(program.diagram.Show().size(), QSize(500, 400));
}

TEST_F(DiagramInProgram, TakesBoxesOfAnotherInstanceAllOrNone) {
  program.commands.Run("WindowProjectDiagram1");
  TChartSheets& sheets = program.diagram.Form()->Sheets();
  TChartSheet& sheet = *sheets.GetActive();
  TChartObject *a = sheet.Objects().Create(), *b = sheet.Objects().Create();
  // A line break and a character beyond the basic plane show whether the caption gets through the
  // stream unharmed.
  a->SetCaption(FromUnicode(u"日本語\r\n😀"));
  a->SetColor(clYellow);
  a->SetOriginalFont(TFont{.Name = "x", .Size = 20, .Style = fsBold});
  a->SetType(ChartAction::UnitJump);
  // A full path, which the copy has to report as absolute further down.
  a->SetUnitJumpPath(Path("a.c"));
  QImage image(8, 8, QImage::Format_RGB32);
  image.fill(Qt::red);
  QByteArray png;
  QBuffer buffer(&png);
  image.save(&buffer, "png");
  // The picture travels as bytes inside the box and not as a path, so the copy can be compared
  // with the PNG data itself.
  a->Glyph().Embed(GlyphFormat::Png, png.toStdString());
  a->SaveGlyph();
  TChartConnection* arrow = sheet.Connections().Create(a, b);
  arrow->SetPoints({{5, 6}, {7, 8}});
  // Box b is written before a, although a was created first; the copy of a must still end up at
  // index 0.
  const std::string stream = WriteObjectStream({b, a}, {arrow}, "");
  const QByteArray bytes = QByteArray::fromStdString(stream);
  const std::string id = a->GetUuid();

  // They are there already.
  EXPECT_EQ(program.diagram.KnownChartIds(QByteArray::fromStdString(id + "\nother\n")).toStdString(), id + "\n");
  // The active sheet already holds these ids, so the stream is refused. On the empty sheet it is
  // accepted, even though the first sheet still has the same boxes.
  EXPECT_NE(program.diagram.TakeObjects(bytes), "1");
  TChartSheet& other = *sheets.Create("other");
  program.diagram.Form()->SetActiveSheet(&other);
  // Cuts the stream at 0, 7, 14 and so on, always short of its end. A part of it must be refused
  // as a whole, with no box or arrow left behind from the portion that could be read.
  for (qsizetype size = 0; size < bytes.size(); size += 7) {
    EXPECT_NE(program.diagram.TakeObjects(bytes.left(size)), "1");
    EXPECT_EQ(other.Objects().Count() + other.Connections().Count(), 0);
  }
  EXPECT_EQ(program.diagram.TakeObjects(bytes), "1");
  // What has been taken in arrives selected, which is how it is collected here. Equal length shows
  // that nothing got lost; the checks below look at single values.
  EXPECT_EQ(WriteObjectStream(other.Objects().EnumSelected(), other.Connections().EnumSelected(), "").size(),
            stream.size());
  const TChartObject& copy = *other.Objects().Find(id);
  EXPECT_EQ(copy.GetIndex(), 0);
  EXPECT_EQ(copy.GetCaption(), a->GetCaption());
  EXPECT_EQ(copy.GetFont(), a->GetFont());
  EXPECT_EQ(copy.Glyph().Bytes(), png.toStdString());
  EXPECT_TRUE(copy.GetUnitJumpAbsolute());
  EXPECT_EQ(other.Connections().Get(0)->Points(), arrow->Points());
}

TEST_F(DiagramInProgram, DialogsChangeOnlyWhatTheUserTouches) {
  program.commands.Run("WindowProjectDiagram1");
  TDiagramForm& form = *program.diagram.Form();
  TChartObject *a = Boxes().Create(), *b = Boxes().Create();
  a->SetCaption("a");
  b->SetCaption("b");
  b->SetLeft(100);
  b->SetEdge(1);
  // Written straight into the box's element and then loaded, which gives it a picture whose file
  // doesn't exist.
  a->Element().WriteString("GlyphMode", "Relative");  // its file is away
  a->Element().WriteString("GlyphImage", "gone.png");
  a->Element().WriteInteger("GlyphFormat", 5);
  a->Glyph().LoadFromConfig(a->Element());
  dialogs.next = {u"OK"_s};
  QElapsedTimer time;
  // The message about the lost picture may come only with later events, so wait for it for up to
  // five seconds. Left pending, it could be the modal window that inDialog finds.
  for (time.start(); dialogs.texts.isEmpty() && time.elapsed() < 5000;) RunEvents();
  EXPECT_EQ(dialogs.texts.size(), 1);

  // Works in the dialog that comes up, and confirms it.
  const auto inDialog = [](const std::function<void(QWidget & dialog)>& work) {
    QTimer::singleShot(0, [work] {
      QWidget& dialog = *QApplication::activeModalWidget();
      work(dialog);
      dialog.findChild<QPushButton*>(u"OkBtn"_s)->click();
    });
  };
  // The whole element is compared, so even a default value that the dialog writes out by itself
  // would show.
  const std::string untouched = WriteConfigTree(b->Element(), false);
  inDialog([](QWidget&) {});
  EXPECT_TRUE(EditBoxes({b}, program.workbench, form.Actions(), &form));
  EXPECT_EQ(WriteConfigTree(b->Element(), false), untouched);
  // The button next to the list is pressed before entry 1 is chosen. Both boxes should then have
  // edge 1, which makes the sum 2, while the captions, which differ, stay apart.
  inDialog([](QWidget& dialog) {
    auto* edge = dialog.findChild<QComboBox*>(u"EdgeComboBox"_s);
    edge->parentWidget()->findChild<QPushButton*>()->click();
    edge->setCurrentIndex(1);
  });
  EXPECT_TRUE(EditBoxes({a, b}, program.workbench, form.Actions(), &form));
  EXPECT_EQ(a->GetCaption() + b->GetCaption(), "ab");
  EXPECT_EQ(a->GetEdge() + b->GetEdge(), 2);
  // The lost picture's path must outlive the dialog, and box b must not pick up a picture entry
  // from a.
  EXPECT_EQ(a->Element().ReadString("GlyphImage", ""), "gone.png");
  EXPECT_EQ(b->Element().GetValueByName("GlyphFormat"), nullptr);

  // The button for the current place needs an open document, into which it writes the mark.
  Open("a.c", "int a;\n");
  inDialog([](QWidget& dialog) {
    dialog.findChild<QLineEdit*>(u"ChartIDEd"_s)->setText(u"01234567-89AB-cdef-0123-456789abcdef"_s);
    // QLineEdit::setText() clears the modified flag, so it is set by hand to look like typing.
    dialog.findChild<QLineEdit*>(u"ChartIDEd"_s)->setModified(true);
    dialog.findChild<QPlainTextEdit*>(u"CaptionMemo"_s)->setPlainText(u"一行\n二行"_s);
    dialog.findChild<QPushButton*>(u"UnitJumpAutoCurrentBtn"_s)->click();
  });
  EXPECT_TRUE(EditBoxes({a}, program.workbench, form.Actions(), &form));
  EXPECT_EQ(a->GetUuid(), "01234567-89ab-cdef-0123-456789abcdef");
  EXPECT_EQ(a->GetCaption(), FromUnicode(u"一行\r\n二行"));
  // The mark carries the id just typed, not the one the box had before, and in lower case like the
  // box's own.
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Lines().GetTextStr(),
            "// 01234567-89ab-cdef-0123-456789abcdef\r\nint a;\r\n");
  program.project.Config().SetModified(false);
}

TEST_F(DiagramInProgram, ScriptsChangeIt) {
  EXPECT_EQ(script.Number("ChartIsActive"), 0);
  // Without an open diagram the sheet functions throw, so a script has to call ChartActivate
  // first.
  EXPECT_THROW(script.Call("ChartSheetsGetActive"), Exception);
  script.Call("ChartActivate");
  EXPECT_EQ(script.Number("ChartSheetsGetCount"), 1);
  const int sheet = script.Number("ChartSheetsGetActive"), boxes = script.Number("ChartSheetGetObjects", sheet),
            arrows = script.Number("ChartSheetGetConnections", sheet);
  const int a = script.Number("ChartObjectsCreate", boxes);
  // Ids are brought to lower case, and one that is malformed, such as "0123", throws instead of
  // creating a box.
  const int b = script.Number("ChartObjectsCreateByUuid", boxes, "01234567-89AB-CDEF-0123-456789ABCDEF");
  EXPECT_EQ(script.Text("ChartObjectGetUuid", b), "01234567-89ab-cdef-0123-456789abcdef");
  EXPECT_THROW(script.Call("ChartObjectsCreateByUuid", boxes, "0123"), Exception);
  script.Call("ChartObjectSetLeft", a, 10);
  script.Call("ChartObjectSetWidth", a, 5);
  // Integer division: 10 + 5 / 2 gives 12.
  EXPECT_EQ(script.Number("ChartObjectGetCenterX", a), 12);
  script.Call("ChartObjectSetCaption", a, "text");
  EXPECT_EQ(script.Text("ChartObjectGetCaption", a), "text");
  dialogs.next = {u"OK"_s};
  // The id belongs to b already, whatever the case of its letters. The call reports this in a
  // message and returns 0 rather than throwing.
  EXPECT_EQ(script.Number("ChartObjectSetUuid", a, "01234567-89ab-cdef-0123-456789ABCDEF"), 0);
  EXPECT_EQ(dialogs.texts.size(), 1);

  const int arrow = script.Number("ChartConnectionsCreate", arrows);
  // A new arrow has no ends yet, and 0 stands for no box.
  EXPECT_EQ(script.Number("ChartConnectionGetSourceObject", arrow), 0);
  script.Call("ChartConnectionSetSourceObject", arrow, a);
  script.Call("ChartConnectionSetDestObject", arrow, b);
  script.Call("ChartConnectionInsertPoint", arrow, 0, 3, 4);
  const auto x = script.New(KIND_INTEGER), y = script.New(KIND_INTEGER);
  script.Call("ChartConnectionGetPoints", arrow, 0, *x, *y);
  EXPECT_EQ(program.diagram.Form()->GetActiveSheet()->Connections().Get(0)->Points(),
            std::vector<QPoint>{QPoint(3, 4)});
  const auto list = script.New(KIND_INTEGERARRAY);
  // Only arrows that start at the box count, so b, where the arrow ends, yields 0.
  EXPECT_EQ(script.Number("ChartConnectionsEnumSource", arrows, a, *list), 1);
  EXPECT_EQ(script.Number("ChartConnectionsEnumSource", arrows, b, *list), 0);

  // A plug-in can go on with what stands in its list.
  const auto enumerate = reinterpret_cast<int32_t (*)(TChartObjects*, TChartObject**, uint32_t)>(
      dlsym(ProgramModule(), "_INTERFACE_ChartObjectsEnumerate"));
  TChartObject* given = nullptr;
  // Two boxes stand on the sheet but the list has room for one, so 1 comes back. The entry has to
  // be a lent handle, or the plug-in couldn't pass it on to other functions.
  EXPECT_EQ(enumerate(Handles().Lend(&Boxes()), &given, 1), 1);
  EXPECT_TRUE(Handles().IsLent(given));

  script.Call("ChartObjectsRemove", boxes, a);
  // The arrow goes along with the box it started from, and the handle of the removed box throws
  // from then on instead of reaching a dead object.
  EXPECT_EQ(script.Number("ChartConnectionsGetCount", arrows), 0);
  EXPECT_THROW(script.Call("ChartObjectGetCaption", a), Exception);

  // A box's own script may close the diagram.
  script.Call("ChartObjectSetType", b, 1);
  // The script closes the form while that form's box is still carrying out its action. If it
  // fails, the message list printed below tells why.
  script.Call("ChartObjectMacroSetCode", b, "dllimport(\"\") reserved ChartDeactivate();\n{ ChartDeactivate(); }\n");
  script.Call("ChartObjectDoAction", b);
  EXPECT_EQ(script.Number("ChartIsActive"), 0) << ToUtf8(program.messages.Live.List().GetAllText());

  // The result is the state after the call: 0 with the diagram closed, 1 once it is shown again.
  EXPECT_EQ(script.Number("MenuWindowProjectDiagram", 0), 0);
  EXPECT_EQ(script.Number("MenuWindowProjectDiagram", 1), 1);
  EXPECT_EQ(script.Number("ChartIsActive"), 1);
  program.project.Config().SetModified(false);
}

}  // namespace vexlor
