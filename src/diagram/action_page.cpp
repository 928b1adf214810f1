/*
 * Builds the dialog page that sets what a double click on the chosen boxes does, filled from the
 * first of them. A radio button's id, its ChartAction and the index of its panel in the stack are
 * one and the same number, so a choice leads straight to its panel. One MixedField wraps the
 * choices and another all panels; Store asks both and leaves alone in each box what is to be kept.
 * The unit panel opens documents and finds or inserts chart IDs through BoxActions, and the
 * imitation panel drives a BoxPreview.
 */
#include "controls/dialog_buttons.h"
#include "controls/file_dialog.h"
#include "diagram/box_actions.h"
#include "diagram/box_dialog.h"
#include "diagram/mixed_field.h"
#include "diagram/sheet_painter.h"
#include "documents/code_field.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_text.h"
#include "editor/clipboard.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/row_store.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "foundation/text_helpers.h"
#include "picking/anchors.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// Shows the box that another one imitates.
class BoxPreview : public QWidget {
 public:
  explicit BoxPreview(const TChartObjects& boxes) : boxes_(boxes) {}

  // Keeps the ID rather than the box, which is looked up again for each painting, so no pointer
  // can go stale in between.
  void Show(const std::string& id) {
    id_ = id;
    const TChartObject* box = boxes_.Find(id_);
    // The fixed size lets the surrounding scroll area scroll over a large box. Without a box there
    // is just room for the message.
    setFixedSize(box ? box->Bounds().size() : fontMetrics().size(0, missing_));
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    Guard([this] {
      QPainter painter(this);
      const TChartObject* box = boxes_.Find(id_);
      if (!box) return painter.drawText(rect(), Qt::AlignCenter, missing_);
      // Bounds are in the sheet's coordinates. A box at 300, 200 is moved so that its corner falls
      // on the widget's own.
      painter.translate(-box->Bounds().topLeft());
      PaintBox(painter, *box);
    });
  }

 private:
  const TChartObjects& boxes_;
  const QString missing_ = u"※ このチャートIDを持つオブジェクトは、見つかりません ※"_s;
  std::string id_;
};

// What a double click does.
class ActionPage : public BoxPage {
 public:
  // There must be at least one box: the first gives the preview its collection and the fields
  // their values. The collection has to outlive the page, as the preview keeps a reference to it.
  ActionPage(const Boxes& boxes, Workbench& workbench, BoxActions& actions,
             std::function<std::vector<std::string>()> ids)
      : workbench_(workbench), actions_(actions), ids_(std::move(ids)), preview_(new BoxPreview(boxes[0]->Owner())) {
    const TChartObject& first = *boxes[0];

    auto* kinds = new QWidget;
    auto* kindRows = new QVBoxLayout(kinds);
    kindRows->setContentsMargins({});
    constexpr std::pair<ChartAction, QStringView> choices[] = {
        {ChartAction::None, u"何もしない(&N)"},
        {ChartAction::UnitJump, u"チャートマーキングされたユニットにジャンプ(&J)"},
        {ChartAction::Macro, u"ワンショットマクロを実行(&M)"},
        {ChartAction::Imitate, u"他のチャートオブジェクトの動作を模倣する(&I)"}};
    for (const auto& [kind, caption] : choices) {
      auto* button = new QRadioButton(caption.toString());
      kind_->addButton(button, static_cast<int>(kind));
      kindRows->addWidget(button);
      button->setChecked(kind == first.GetType());
    }
    // The box's type may match no button. Then the button with id 0 is checked, so that
    // checkedId() is not -1 when the stack and Store use it.
    if (!kind_->checkedButton()) kind_->button(0)->setChecked(true);
    kinds_ = new MixedField(kinds, Differ(boxes, std::mem_fn(&TChartObject::GetType)));

    // The panels must stand in the order of the ChartAction values: nothing, macro, unit,
    // imitation. The buttons above are in another order, which doesn't matter, as they go by their
    // ids.
    auto* details = new QStackedWidget;
    details->addWidget(new QWidget);
    details->addWidget(MakeMacroPanel(first));
    details->addWidget(MakeUnitPanel(first));
    details->addWidget(MakeImitatePanel(first));
    details->setCurrentIndex(kind_->checkedId());
    // The four details are compared as one value. Boxes that differ just in their macro code make
    // the whole stack count as differing.
    details_ = new MixedField(details, Differ(boxes, [](const TChartObject& box) {
                                return std::tuple(box.GetMacroCode(), box.GetUnitJumpPath(), box.GetUnitJumpAbsolute(),
                                                  box.GetImitateUuid());
                              }));
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(new QLabel(u"アクション:"_s));
    rows->addWidget(kinds_);
    rows->addWidget(details_, 1);
    // Connected after the first button is checked, so opening the page proposes no unit.
    connect(kind_, &QButtonGroup::idToggled, this, [=, this](int kind, bool on) {
      // A change reports twice, off for the old button and on for the new one; only the latter
      // counts.
      if (!on) return;
      details->setCurrentIndex(kind);
      if (kind == static_cast<int>(ChartAction::UnitJump) && path_->text().isEmpty()) Guard([this] { ProposeUnit(); });
    });
  }

  // Called for one box at a time. The details are stored for all kinds, not just the chosen one,
  // so a macro's code stays with the box even when its action is now a jump.
  void Store(TChartObject& box) override {
    if (!kinds_->IsKept()) box.SetType(static_cast<ChartAction>(kind_->checkedId()));
    if (details_->IsKept()) return;
    box.SetUnitJumpPath(FromUnicode(path_->text()));
    box.SetUnitJumpAbsolute(IsAbsolute());
    box.SetMacroCode(code_->Lines().GetTextStr());
    // Goes through the same conversion as the preview, so the ID that is stored is the one that
    // was looked up there.
    box.SetImitateUuid(ToChartId(FromUnicode(imitated_->text())));
  }

 private:
  // Units

  QWidget* MakeUnitPanel(const TChartObject& first) {
    path_->setObjectName(u"UnitJumpPathEd"_s);
    path_->setText(ToUnicode(first.GetUnitJumpPath()));
    absolute_->addItems({u"相対パス"_s, u"絶対パス"_s});
    // The flag serves as the index, so the relative entry must come first and the absolute one
    // second; IsAbsolute relies on that too.
    absolute_->setCurrentIndex(first.GetUnitJumpAbsolute());
    situation_->setObjectName(u"SituationMemo"_s);
    situation_->setReadOnly(true);
    mark_ = MakeButton(u"現行ユニットの現在行にチャートIDをマーキングする(&G)"_s, "UnitJumpAutoCurrentBtn",
                       [this] { Mark(); });
    mark_->setEnabled(workbench_.tabs.CurrentDocument());
    auto* label = new QLabel(u"ユニット(&U):"_s);
    label->setBuddy(path_);
    auto* panel = new QWidget;
    auto* rows = new QGridLayout(panel);
    rows->setContentsMargins({});
    rows->addWidget(label, 0, 0);
    rows->addWidget(path_, 0, 1);
    rows->addWidget(absolute_, 0, 2);
    rows->addWidget(MakeButton(u"参照(&B)..."_s, "UnitJumpPathBrowseBtn", [this] { Browse(); }), 0, 3);
    rows->addWidget(new QLabel(u"状況:"_s), 1, 0, Qt::AlignTop);
    rows->addWidget(situation_, 1, 1, 1, 3);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(MakeButton(u"検証(&T)"_s, "UnitJumpTestBtn", [this] { Test(); }));
    buttons->addWidget(mark_);
    buttons->addStretch();
    rows->addLayout(buttons, 2, 1, 1, 3);
    rows->setRowStretch(1, 1);
    // This signal comes only when the user chooses, not from setCurrentIndex, so SetDocument can
    // switch the box without the path being rewritten here.
    connect(absolute_, &QComboBox::activated, this, [this] {
      Guard([this] {
        // Resolves the text against the project's folder first; SetPath then writes it in the form
        // just chosen. What doesn't become an absolute path stays as typed.
        const std::string path = FullPath();
        if (IsAbsolutePath(path)) SetPath(path);
      });
    });
    return panel;
  }

  bool IsAbsolute() const { return absolute_->currentIndex() == 1; }
  std::string FullPath() const { return FindFromProject(FromUnicode(path_->text()), workbench_.project.Folder()); }
  void SetPath(const std::string& full) {
    path_->setText(ToUnicode(actions_.StoredUnit(full, IsAbsolute())));
    path_->selectAll();
  }
  void SetDocument(const TMDIChildWrapper& document) {
    // A scratch document, or a project without a file name, gives a relative path nothing to start
    // from. The switch must come before SetPath, which reads it.
    if (document.IsScratch() || workbench_.project.FileName().empty()) absolute_->setCurrentIndex(1);
    SetPath(GetDocumentFileName(document));
  }

  // Looks for the document that already has the chart ID. Only the first ID is searched for, and
  // the field stays empty when no document is found.
  void ProposeUnit() {
    const std::vector<std::string> ids = ids_();
    const std::string path = ids.empty() ? "" : actions_.FindChartIdDocument(ids[0]);
    if (const TMDIChildWrapper* document = workbench_.tabs.FindDocumentByName(path, false, true))
      SetDocument(*document);
  }

  void Browse() {
    const std::string present = FullPath();
    const std::string path =
        OpenFileDialogBox(FromUnicode(u"ユニットの選択"), workbench_.documents.files->FileTypeFilter(),
                          FileExists(present) ? present : "", window());
    // An empty path means that nothing was chosen, and the old one stays.
    if (path.empty()) return;
    SetPath(path);
    Test();
  }

  // Opens the unit and reports on each chart ID in a line of its own: not found, found once, or
  // found several times.
  void Test() {
    const std::string path = FullPath();
    const auto text = [](QStringView words) { return FromUnicode(words); };
    const std::string quoted = "\"" + path + "\"";
    if (path.empty()) return situation_->setPlainText(u"× ユニットが空"_s);
    situation_->setPlainText(u"解析中..."_s);
    // Paints the message at once. A normal update would wait for the event loop, which gets its
    // turn only after the search.
    situation_->repaint();
    TMDIChildWrapper* document = actions_.OpenUnit(path);
    if (!document)
      return situation_->setPlainText(
          ToUnicode(text(u"× ") + quoted + text(u" という名前のファイルは開けないか存在しない。")));
    std::string report;
    for (const std::string& id : ids_()) {
      // Only the first place counts for the jump. For hits at 12, 40 and 77, the report gives
      // three places and names 12.
      const std::vector<int> lines = actions_.FindChartId(*document, id);
      const std::string line = lines.empty() ? "" : std::to_string(lines[0]);
      const std::string object = text(u" では、このオブジェクトのチャートID {") + id + text(u"} を");
      if (lines.empty())
        report += text(u"× ") + quoted + object + text(u"発見できませんでした。");
      else if (lines.size() == 1)
        report += text(u"○ ") + quoted + text(u" の ") + line + text(u" 行目に、このオブジェクトのチャートID {") + id +
                  text(u"} を正常に検出しました。");
      else
        report += text(u"△ ") + quoted + object + " " + std::to_string(lines.size()) +
                  text(u" 箇所検出しましたが、ジャンプできる箇所は、最初に発見した ") + line +
                  text(u" 行目に限られます。");
      report += "\n";
    }
    // Without any ID the report is empty, and the state is given as unknown.
    situation_->setPlainText(report.empty() ? u"△ オブジェクトの状態は不明です。"_s : ToUnicode(Trim(report)));
  }

  // Writes the chart IDs into the current document at once, not when the page is stored. All
  // checks come before the first insertion, so a refused document stays unchanged.
  void Mark() {
    TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
    if (!document || ids_().empty()) return QApplication::beep();
    if (IsDocumentReadOnly(*document)) {
      ShowMessageBox(
          FromUnicode(u"ファイル \"") + GetDocumentFileName(*document) + FromUnicode(u"\" は、書き込み禁止です。"),
          FromUnicode(u"マーキングエラー"), MB_ICONERROR, MB_TOPMOST);
      return;
    }
    if (CommentsOf(document->GetFountain()).empty()) {
      ShowMessageBox(FromUnicode(u"現行パーサーには、コメント機能が実装されていません。"),
                     FromUnicode(u"チャートIDの挿入"), MB_ICONERROR, MB_TOPMOST);
      return;
    }
    for (const std::string& id : ids_()) BoxActions::InsertChartId(GetDocumentWindow(*document), id, true);
    // The unit now points to the document that was marked, whatever stood in the field before.
    SetDocument(*document);
    // A second click would insert the IDs again.
    mark_->setEnabled(false);
  }

  // Scripts

  QWidget* MakeMacroPanel(const TChartObject& first) {
    code_ = MakeCodeField(workbench_.documents.editorProps, workbench_.settings.Environment(), ".qzm");
    code_->setObjectName(u"MacroCodeEditor"_s);
    code_->Lines().SetTextStr(first.GetMacroCode());
    auto* panel = new QWidget;
    auto* rows = new QVBoxLayout(panel);
    rows->setContentsMargins({});
    auto* label = new QLabel(u"コード(&C):"_s);
    label->setBuddy(code_);
    rows->addWidget(label);
    rows->addWidget(code_, 1);
    rows->addWidget(MakeButton(u"参照(&B)..."_s, "CodeBrowseBtn",
                               [this] {
                                 const std::string path = OpenFileDialogBox(
                                     FromUnicode(u"マクロファイルの選択"),
                                     FromUnicode(u"常用マクロ (*.qzm)|*.qzm|すべてのファイル (*.*)|*.*"), {}, window());
                                 TTextConverter converter;
                                 // The file's text replaces the code; its path isn't kept, so
                                 // later changes to the file don't reach the box.
                                 if (!path.empty()) code_->Lines().SetText(ReadText(path, {}, converter));
                               }),
                    0, Qt::AlignRight);
    return panel;
  }

  // Other boxes

  QWidget* MakeImitatePanel(const TChartObject& first) {
    imitated_->setObjectName(u"ImitateUuidEd"_s);
    auto* label = new QLabel(u"模倣するオブジェクトのチャートI&D:"_s);
    label->setBuddy(imitated_);
    auto* panel = new QWidget;
    auto* rows = new QGridLayout(panel);
    rows->setContentsMargins({});
    rows->addWidget(label, 0, 0);
    rows->addWidget(imitated_, 0, 1);
    rows->addWidget(MakeButton(u"ペースト(&P)"_s, "ImitatePasteSB",
                               [this] {
                                 // Blanks and line ends around a copied ID are cut off. Setting
                                 // the text also renews the preview, through textChanged.
                                 imitated_->setText(ToUnicode(Trim(ClipboardText())));
                                 imitated_->selectAll();
                                 imitated_->setFocus();
                               }),
                    0, 2);
    auto* scroll = new QScrollArea;
    scroll->setObjectName(u"ImitateScrollBox"_s);
    scroll->setFrameShape(QFrame::NoFrame);
    // The scroll area takes over the preview, which had no parent until now.
    scroll->setWidget(preview_);
    scroll->viewport()->setAutoFillBackground(false);
    rows->addWidget(scroll, 1, 0, 1, 3);
    rows->setRowStretch(1, 1);
    connect(imitated_, &QLineEdit::textChanged, this,
            [this](const QString& text) { preview_->Show(ToChartId(FromUnicode(text))); });
    // An empty ID below changes no text and so sends no signal. This gives the preview its size
    // and message in that case as well.
    preview_->Show({});
    imitated_->setText(ToUnicode(first.GetImitateUuid()));
    return panel;
  }

  Workbench& workbench_;
  BoxActions& actions_;
  // Asked anew at each use, so the page keeps no list of its own that could fall behind.
  std::function<std::vector<std::string>()> ids_;
  QButtonGroup* kind_ = new QButtonGroup(this);
  MixedField *kinds_, *details_;
  // Created here because the panel makers, which the constructor calls, already use them. The
  // layouts then give them their parents.
  QLineEdit* path_ = new QLineEdit;
  QComboBox* absolute_ = new QComboBox;
  QPlainTextEdit* situation_ = new QPlainTextEdit;
  QPushButton* mark_;
  TEditor* code_;
  QLineEdit* imitated_ = new QLineEdit;
  BoxPreview* preview_;
};

}  // namespace

// The page comes back without a parent, so the caller has to take it over.
BoxPage* MakeActionPage(const Boxes& boxes, Workbench& workbench, BoxActions& actions,
                        std::function<std::vector<std::string>()> ids) {
  return new ActionPage(boxes, workbench, actions, std::move(ids));
}

}  // namespace vexlor
