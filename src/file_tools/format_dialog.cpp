/*
 * Shows the formatter's options next to a sample that is formatted again as they change. Each
 * control reads its start value from the choices and writes back to them at once, so the choices
 * hold the whole state and no step gathers it at the end. After most changes Refresh sends the
 * sample and the choices through the caller's function and puts the result into the preview. The
 * dialog itself stores nothing for good: it only returns how it was closed, and the caller decides
 * what becomes of the choices.
 */
#include "file_tools/format_dialog.h"

#include <QDialogButtonBox>

#include "controls/path_edit_dialog.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/editor_font.h"
#include "editor/editor_lines.h"
#include "editor/settings_set.h"
#include "file_tools/format_source.h"
#include "foundation/dialog_look.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Opened by a click on the title.
constexpr const char* projectPage = "https://astyle.sourceforge.net/";

// Only what can't be chosen in the dialog itself.
constexpr const char* usage = R"(Further options for the additional command line, divided by blanks:

  --style=allman  --style=java  --style=kr  --style=stroustrup
  --style=whitesmith  --style=vtk  --style=ratliff  --style=gnu
  --style=linux  --style=horstmann  --style=1tbs  --style=google
  --style=mozilla  --style=pico  --style=lisp

  --attach-namespaces  --attach-classes  --attach-inlines
  --attach-extern-c    --attach-closing-while

  --indent-modifiers       indent "public:" and the like by half an indent
  --indent-after-parens    indent lines that go on behind a parenthesis
  --indent-preproc-block   indent blocks of preprocessor lines
  --indent-preproc-cond    indent preprocessor conditions
  --indent-col1-comments   indent comments that begin in column 1

  --pad-header             a blank behind "if", "for" and "while"
  --pad-comma              a blank behind commas
  --pad-paren-out          blanks outside parentheses only
  --pad-paren-in           blanks inside parentheses only
  --unpad-paren            no blanks at parentheses
  --delete-empty-lines     no empty lines inside functions

  --align-pointer=type     --align-pointer=middle    --align-pointer=name
  --align-reference=type   --align-reference=middle  --align-reference=name

  --add-braces             braces around single statements
  --remove-braces          no braces around single statements
  --max-code-length=#      break longer lines (50 to 200)
)";

// Something for every option.
constexpr const char* sample = R"(// A sample of what the options do.
#include <stdio.h>
#define LIMIT 100
#define SWAP(a, b) \
{ \
int c = a; \
a = b; \
b = c; \
}

namespace sample
{
/*
 * A class with a few members.
 */
class Counter
{
public:
Counter() : count(0) { }
int next(int step) { return count += step; }
private:
int count;
};

int compare(int first, int second)
{
if(first==second) return 0;
else if(first<second&&
second<LIMIT)
{
return -1;
}
else
{
if (first > LIMIT) { first = LIMIT; second = 0; }
return (first-second)*2;
}
}

int find(const int *values, int count, int value)
{
int result = compare(values[0],
values[1]) + value;
again:
for(int i=0;i<count;i++)
{

if(values[i]==value)
return i;   
}
switch(value)
{
case 0:
{
value++;
goto again;
}
case 1:
value--;
break;
default:
break;
}
#ifdef DEBUG
printf("%d\n", result);
#endif
try {
return result;
}
catch(...) {
return -1;
}
}
}
)";

// Holds references to the host, the choices and the formatting function, so all three must outlive
// it. The controls are built column by column, and the names under which they keep values must be
// those that FormatterOptions reads.
class FormatDialog : public QDialog {
 public:
  FormatDialog(QWidget* owner, DocumentHost& host, TORVConfigElement& choices, const FormatLines& format)
      : QDialog(owner), host_(host), choices_(choices), format_(format) {
    setObjectName(u"ArtStyleDlg"_s);
    setWindowTitle(u"Artistic Style ソース整形ツール"_s);
    // Made before the columns, though it gets its place only in Buttons, which runs last.
    go_ = new QPushButton(u"&Go"_s);
    go_->setDefault(true);
    auto* columns = new QHBoxLayout;
    columns->addLayout(IndentColumn());
    columns->addLayout(BraceColumn());
    columns->addLayout(PreviewColumn(), 1);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(Title());
    rows->addLayout(columns);
    rows->addLayout(Buttons());
    SetDialogFont(*this);
    ApplyForceWhiteSpace(*this, {preview_});
    // Needs the editor that PreviewColumn has made, and has to come before the first Refresh,
    // which fills it.
    PreparePreview();
    go_->setFocus();
    Refresh();
  }

 protected:
  // Enter in the line of further options shows what they do; elsewhere it formats.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return QDialog::eventFilter(object, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter) return QDialog::eventFilter(object, event);
    Refresh();
    // Taken out of the chain here, or the dialog would go on to press its default button, Go, and
    // close.
    return true;
  }

 private:
  QLabel* Title() {
    auto* title =
        new QLabel(u"<a href='%1' style='text-decoration:none'><i>* Artistic Style %2 front-end *</i></a>"_s.arg(
            QLatin1String(projectPage), ToUnicode(FormatterVersion())));
    QFont font = title->font();
    // In whole numbers: 9 points become 13.
    font.setPointSize(font.pointSize() * 3 / 2);
    title->setFont(font);
    // The label only reports the click, as it isn't set to open links by itself.
    connect(title, &QLabel::linkActivated, this, [] { Guard([] { OpenWithShell(projectPage); }); });
    return title;
  }

  // A check box that is bound to one yes-or-no value. Its state is set before the signal is
  // connected, so building the dialog neither writes to the choices nor starts a formatting run.
  QCheckBox* Flag(const QString& text, const std::string& value) {
    auto* box = new QCheckBox(text);
    box->setChecked(choices_.ReadBool(value, false));
    connect(box, &QCheckBox::toggled, this, [=, this](bool on) {
      choices_.WriteBool(value, on);
      Refresh();
    });
    return box;
  }

  // A check box with a number beside it. The number is kept under the same name with "Num" behind
  // it: "IndentSpaces" says whether, "IndentSpacesNum" how many. It is kept even while the box is
  // off, and FormatterOptions then leaves it out.
  QWidget* NumberedFlag(const QString& text, const std::string& value, int number) {
    auto* edit = new QSpinBox;
    // Wider than what the formatter takes for some options; PresentOption pulls the number into
    // the range of each. For "--max-instatement-indent=", 800 is passed on as 120.
    edit->setRange(1, 800);
    edit->setAlignment(Qt::AlignRight);
    edit->setValue(choices_.ReadInteger(value + "Num", number));
    connect(edit, &QSpinBox::valueChanged, this, [=, this](int now) {
      choices_.WriteInteger(value + "Num", now);
      Refresh();
    });
    auto* both = new QWidget;
    auto* row = new QHBoxLayout(both);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(Flag(text, value));
    row->addWidget(edit);
    row->addStretch();
    return both;
  }

  // An option whose number is 0 has none and gets a plain check box; any other number is the start
  // value for its field.
  void AddFlags(QBoxLayout& column, std::span<const FormatterOption> options) {
    for (const auto& [option, value, number] : options)
      column.addWidget(number ? NumberedFlag(QLatin1String(option), value, number)
                              : Flag(QLatin1String(option), value));
  }

  // Radio buttons for a value that is one text out of several. The text of the option is label and
  // stored value in one, so changing an item also changes what is stored. The lambdas keep the
  // bare pointers, which is why value and items must be constants that last as long as the dialog.
  template <size_t count>
  QGroupBox* Choice(const QString& title, const char* value, const char* const (&items)[count], const char* standard) {
    auto* group = new QGroupBox(title);
    auto* rows = new QVBoxLayout(group);
    // If the stored text is none of the items, no button is checked, and the text stays as it is
    // until the user picks one.
    const std::string chosen = choices_.ReadString(value, standard);
    for (const char* item : items) {
      auto* button = new QRadioButton(QLatin1String(item));
      button->setChecked(chosen == item);
      // Clicked, not toggled: a change of choice toggles two buttons, the old one and the new one,
      // and the old one would write its own item too.
      connect(button, &QRadioButton::clicked, this, [=, this] {
        choices_.WriteString(value, item);
        Refresh();
      });
      rows->addWidget(button);
    }
    return group;
  }

  QLayout* IndentColumn() {
    auto* column = new QVBoxLayout;
    // The last argument is what counts while nothing is stored. FormatterOptions has the same
    // defaults, and both must be changed together, or the dialog would show something other than
    // what is used.
    column->addWidget(Choice(u"Indent"_s, "IndentTab", indentKinds, indentKinds[0]));
    column->addWidget(NumberedFlag(u"--indent=spaces="_s, "IndentSpaces", 2));
    AddFlags(*column, IndentOptions());
    column->addStretch();
    return column;
  }

  QLayout* BraceColumn() {
    auto* column = new QVBoxLayout;
    column->addWidget(Flag(u"Use Predefined Styling"_s, "UsePredefinedStyling"));
    column->addWidget(Choice(u"Predefined Styling"_s, "PredefinedStyling", predefinedStyles, predefinedStyles[1]));
    column->addWidget(Choice(u"Brackets"_s, "Brackets", bracketKinds, noTouch));
    column->addWidget(Flag(u"--brackets=break-closing-headers"_s, "BracketsBreakClosingHeaders"));
    auto* blocks = new QHBoxLayout;
    // The two boxes behind this one have an effect only while it is checked.
    blocks->addWidget(Flag(u"--break-blocks"_s, "BreakBlocks"));
    blocks->addWidget(Flag(u"=all"_s, "BreakBlocksAll"));
    blocks->addWidget(Flag(u"=Separator"_s, "BreakBlocksSeparator"));
    column->addLayout(blocks);
    AddFlags(*column, BraceOptions());
    column->addWidget(Choice(u"Padding"_s, "Padding", paddings, noTouch));
    column->addStretch();
    return column;
  }

  QLayout* PreviewColumn() {
    auto* column = new QVBoxLayout;
    preview_ = new TEditor;
    preview_->setMinimumWidth(420);
    column->addWidget(preview_, 1);
    auto* group = new QGroupBox(u"Additional command line ( Optional )"_s);
    auto* row = new QHBoxLayout(group);
    additional_ = new QLineEdit(ToUnicode(choices_.ReadString("AdditionalCommandLine", "")));
    additional_->installEventFilter(this);
    auto* edit = new QPushButton(u"..."_s);
    edit->setAutoDefault(false);
    edit->setFixedWidth(28);
    // Typing stores the text but doesn't format, as a half-written option would bring a message
    // and a beep with each key. The sample follows on Enter, after the "..." dialog, or with the
    // next change of another control.
    connect(additional_, &QLineEdit::textChanged, this,
            [this](const QString& text) { choices_.WriteString("AdditionalCommandLine", FromUnicode(text)); });
    connect(edit, &QPushButton::clicked, this, [this] { Guard([this] { EditAdditional(); }); });
    row->addWidget(additional_);
    row->addWidget(edit);
    column->addWidget(group);
    return column;
  }

  // The row with Help at the left and the three ways to end at the right.
  QLayout* Buttons() {
    auto* row = new QHBoxLayout;
    const auto add = [&](QPushButton* button, auto pressed) {
      connect(button, &QPushButton::clicked, this, pressed);
      row->addWidget(button);
    };
    auto* help = new QPushButton(u"&Help"_s);
    help->setAutoDefault(false);
    add(help, [this] { ShowHelp(); });
    row->addStretch();
    // The answer becomes the dialog's result. Cancel is 0, the same as QDialog::Rejected, so
    // Escape and the window's close button count as Cancel; the order in FormatAnswer has to keep
    // that.
    const auto end = [this](FormatAnswer answer) { return [=, this] { done(static_cast<int>(answer)); }; };
    add(go_, end(FormatAnswer::Go));
    add(new QPushButton(u"&Keep"_s), end(FormatAnswer::Keep));
    add(new QPushButton(u"Cancel"_s), end(FormatAnswer::Cancel));
    return row;
  }

  void ShowHelp() {
    // The pointer turns null by itself when the closed window is deleted, so a second press brings
    // the open help to the front and a later one builds it anew.
    if (help_) return help_->activateWindow();
    help_ = new QDialog(this);
    help_->setAttribute(Qt::WA_DeleteOnClose);
    help_->setWindowTitle(u"Artistic Style Help"_s);
    help_->setSizeGripEnabled(true);
    auto* text = new QPlainTextEdit(QString::fromUtf8(usage));
    text->setReadOnly(true);
    text->setLineWrapMode(QPlainTextEdit::NoWrap);
    text->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    auto* close = new QPushButton(u"&Close"_s);
    connect(close, &QPushButton::clicked, help_, &QDialog::close);
    auto* rows = new QVBoxLayout(help_);
    rows->addWidget(text);
    rows->addWidget(close, 0, Qt::AlignHCenter);
    help_->resize(640, 480);
    // Shown without waiting, so the user can read the help and try options at the same time. As a
    // child of this dialog it also goes away with it.
    help_->show();
  }

  void PreparePreview() {
    // The user's own settings go in first, then what is different here: no bars, no menu and no
    // typing.
    host_.editorProps.CoderProp.AssignTo(*preview_);
    preview_->SetFountain(host_.editorProps.FountainByExt(".CPP"));
    preview_->Leftbar().Visible = false;
    preview_->Imagebar().Visible = false;
    preview_->Ruler().Visible = false;
    ApplyEditorFont(*preview_, host_.environmentConfig, false);
    preview_->SetPopupMenu(nullptr);
    preview_->SetReadOnly(true);
  }

  void EditAdditional() {
    // Works on a copy, so a cancelled dialog leaves the line alone. Setting the text afterwards
    // fires textChanged, which stores it before Refresh reads the choices.
    std::string text = Trim(FromUnicode(additional_->text()));
    TPathEditDlg dialog(this);
    dialog.Separator = ' ';
    if (!dialog.Execute(FromUnicode(u"Additional command line "), text)) return;
    additional_->setText(ToUnicode(text));
    additional_->selectAll();
    Refresh();
  }

  void Refresh() {
    // Nothing to show until PreviewColumn has run.
    if (!preview_) return;
    Guard([this] {
      // New text would lose the place, so the top row is kept and the user can watch one spot
      // while trying options.
      const int top = preview_->TopRow();
      std::string text;
      // Starts from the same raw sample each time, never from the last result, so effects don't
      // pile up. When formatting fails, the lines come back unchanged and the raw sample is shown.
      for (const std::string& line : format_(SplitLines(sample), choices_)) text += line + "\r\n";
      preview_->Lines().SetTextStr(std::move(text));
      preview_->SetTopRow(top);
    });
  }

  DocumentHost& host_;
  TORVConfigElement& choices_;
  const FormatLines& format_;
  QPushButton* go_;
  QLineEdit* additional_ = nullptr;
  TEditor* preview_ = nullptr;
  QPointer<QDialog> help_;
};

}  // namespace

// Blocks until the dialog is closed. By then the choices have been changed even with Cancel, so
// the caller must work on a copy.
FormatAnswer AskFormatterOptions(QWidget* owner, DocumentHost& host, TORVConfigElement& choices,
                                 const FormatLines& format) {
  return static_cast<FormatAnswer>(FormatDialog(owner, host, choices, format).exec());
}

}  // namespace vexlor
