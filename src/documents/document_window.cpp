#include "documents/document_window.h"

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_status_row.h"
#include "documents/editor_props.h"
#include "documents/pane_splitter.h"
#include "editor/editor.h"
#include "editor/editor_font.h"
#include "editor/editor_lines.h"
#include "editor/editor_options.h"
#include "editor/editor_view.h"
#include "editor/settings_set.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"

namespace vexlor {

TMDIChild::TMDIChild(DocumentHost& host, bool singleDisplay, TMDIChildWrapper& document)
    : host_(host), document_(&document), group_(std::make_shared<TMDIChildList>(host)), singleDisplay_(singleDisplay) {
  setAttribute(Qt::WA_DeleteOnClose);
  // It would close the document by a key that its command leaves, since that can't run just now.
  for (QAction* entry : systemMenu()->actions()) entry->setShortcut({});
  connect(this, &QMdiSubWindow::windowStateChanged, this, [this](Qt::WindowStates before, Qt::WindowStates now) {
    statusRow_->SetGripVisible(!singleDisplay_ && !(now & Qt::WindowMaximized));
    if ((now & Qt::WindowActive) && !(before & Qt::WindowActive)) Guard([this] { host_.tabs.WindowActivated(*this); });
  });

  contents_ = new QWidget(this);
  splitter_ = new PaneSplitter(contents_);
  statusRow_ = new DocumentStatusRow(contents_);
  statusRow_->SetGripVisible(!singleDisplay);
  auto* layout = new QVBoxLayout(contents_);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(0);
  layout->addWidget(splitter_, 1);
  layout->addWidget(statusRow_);

  mainEditor_ = firstPane_ = NewPane();
  group_->AddWindow(*this);
  dragTimer_.setInterval(100);
  connect(&dragTimer_, &QTimer::timeout, this, [this] { Guard([this] { ScrollDrag(); }); });
  // The window would show itself together with its contents; in single-display mode they are shown elsewhere.
  if (!singleDisplay_) setWidget(contents_);
  contents_->hide();
  connect(this, &QMdiSubWindow::windowStateChanged, this, [this](Qt::WindowStates before, Qt::WindowStates now) {
    if ((before ^ now) & Qt::WindowMinimized) group_->UpdateCaptions();
  });
}

TMDIChild::~TMDIChild() {
  // The base class still changes its state while it goes.
  disconnect(this, &QMdiSubWindow::windowStateChanged, this, nullptr);
  Guard([this] {
    document_->window_ = nullptr;
    document_->startup_.fileName = group_->FileName();
    LeaveGroup();
    delete contents_;
    if (!document_->destroying_) delete document_;
  });
}

TEditor* TMDIChild::NewPane() {
  auto* pane = new TEditor(splitter_);
  if (QMenu* menu = host_.frame.EditorPopupMenu()) pane->SetPopupMenu(menu);
  BindEvents(*pane);
  return pane;
}

std::vector<TEditor*> TMDIChild::Panes() const {
  if (secondPane_) return {firstPane_, secondPane_};
  return {firstPane_};
}

bool TMDIChild::GetModified() const {
  return !document_->IsScratch() && group_->GetModified();
}

void TMDIChild::ShowContents() {
  // Made while many windows change, it isn't in the area yet, and would show itself outside with its contents.
  if (!singleDisplay_ && !mdiArea()) return;
  contents_->show();
  if (host_.phase >= ProgramPhase::Running && isVisible()) ActiveEditor()->setFocus();
}

// Panes

void TMDIChild::SetSplit(SplitMode mode) {
  if (mode == splitMode_) return;
  EndKeyHold();
  splitMode_ = mode;
  // The pane in use stays, or becomes, the first one.
  if (secondPane_ && ActiveEditor() == secondPane_) {
    std::swap(firstPane_, secondPane_);
    splitter_->insertWidget(0, firstPane_);
  }
  mainEditor_ = firstPane_;
  if (mode == SplitMode::None) {
    // A script may be unsplitting the window from an event of this very pane.
    secondPane_->hide();
    secondPane_->deleteLater();
    secondPane_ = nullptr;
    splitter_->SetRatio(0.5);
  } else {
    splitter_->setOrientation(mode == SplitMode::Stacked ? Qt::Vertical : Qt::Horizontal);
    if (!secondPane_) {
      secondPane_ = NewPane();
      CopyPane(*firstPane_, *secondPane_);
      secondPane_->show();
    }
    splitter_->KeepRatio();
  }
  firstPane_->setFocus();
}

// Gives a pane the settings, text and view of another one.
void TMDIChild::CopyPane(TEditor& from, TEditor& to) {
  TEditorProp settings;
  settings.AssignFrom(from);
  settings.AssignTo(to);
  to.SetFountain(from.Fountain());
  to.SetHoldTilingMode(from.HoldTilingMode());
  to.ExchangeList(from);
  EditorView(from).Restore(to);
  to.SetReadOnly(from.ReadOnly());
  to.SetOverWrite(from.OverWrite());
}

// Places

void TMDIChild::AttachToMDI() {
  if (singleDisplay_) return;
  QMdiArea* area = host_.frame.MdiArea();
  if (!mdiArea()) {
    area->addSubWindow(this);
    // The place that it has when it isn't maximized: inside, whatever the area chose for the size before.
    if (const QSize room = area->viewport()->size(); !isMaximized()) {
      resize(room * 3 / 4);
      move(std::min(x(), room.width() - width()), std::min(y(), room.height() - height()));
    }
  }
  // A document that has the area to itself fills it; later ones take after the active one. Closed ones are still there.
  if (std::ranges::all_of(area->subWindowList(),
                          [this](QMdiSubWindow* each) { return each == this || each->isHidden(); }))
    showMaximized();
  else
    show();
  group_->UpdateCaptions();  // a maximized window that was away comes back with the main window's title
}

void TMDIChild::ShowInArea() {
  if (singleDisplay_ || mdiArea()) return;
  AttachToMDI();
  ShowContents();
}

void TMDIChild::DetachFromMDI() {
  if (singleDisplay_ || !mdiArea()) return;
  hide();
  mdiArea()->removeSubWindow(this);
}

void TMDIChild::SetSingleDisplay(bool on) {
  if (on == singleDisplay_) return;
  if (on) {
    DetachFromMDI();
    singleDisplay_ = true;
  } else {
    UndockFromClientPanel(true);
    singleDisplay_ = false;
    AttachToMDI();
  }
  statusRow_->SetGripVisible(!on);
}

void TMDIChild::DockToClientPanel() {
  if (docked_) return;
  QStackedWidget* panel = host_.frame.ClientPanel();
  if (panel->indexOf(contents_) < 0) {
    setWidget(nullptr);
    panel->addWidget(contents_);
  }
  panel->setCurrentWidget(contents_);
  docked_ = true;
}

void TMDIChild::UndockFromClientPanel(bool restore) {
  docked_ = false;
  if (!restore || widget()) return;
  host_.frame.ClientPanel()->removeWidget(contents_);
  host_.frame.MdiArea()->addSubWindow(this);
  setWidget(contents_);
  contents_->show();
}

void TMDIChild::LeaveGroup() {
  group_->RemoveWindow(*this);
  if (host_.phase >= ProgramPhase::Ending) return;
  for (TMDIChild* window : group_->Windows()) host_.tabs.UpdateDocumentTab(&window->Document());
  group_->UpdateCaptions();
  if (host_.CurrentDocument() != document_) host_.tabs.UpdateMainCaption();
}

void TMDIChild::JoinGroup(TMDIChild& other) {
  if (group_ == other.group_) return;
  document_->Anchors().EditorChanging();  // the panes don't tell of it
  LeaveGroup();
  group_ = other.group_;
  for (TEditor* pane : Panes()) CopyPane(*other.ActiveEditor(), *pane);
  group_->AddWindow(*this);
  group_->UpdateCaptions();
  if (host_.dataModule) {
    host_.dataModule->StopWatching(*document_);
    host_.dataModule->StartWatching(*document_);
  }

  const TMDIChildWrapper& document = other.Document();
  document_->untitled_ = document.untitled_;
  document_->scratch_ = document.scratch_;
  document_->recognizeCharCode_ = document.recognizeCharCode_;
  document_->stamps_ = document.stamps_;
  other.Document().ShareConverterSettings();
  UpdateStatusBar(true);
}

// Settings

void TMDIChild::ApplyFont(bool big) {
  for (TEditor* pane : Panes()) {
    const RowPosition top = pane->TopRowCol();
    ApplyEditorFont(*pane, host_.environmentConfig, big);
    pane->SetTopRowCol(top);
  }
}

void TMDIChild::ApplyEditorProp() {
  group_->KeepPlaces([this] {
    for (TEditor* pane : Panes()) {
      TEditorProp settings;
      settings.Assign(document_->GetCoderProp());
      settings.WordWrap = pane->GetWordWrap();
      settings.AssignTo(*pane);
    }
    ApplyFont(host_.tabs.IsBigFont());
  });
  group_->SetTabVisible(host_.environment.displayTab);
  group_->SetKanjiSpaceVisible(host_.environment.displayKanjiSpace);
  group_->indentWidth = host_.environment.indentWidth;
  group_->indentUseTab = host_.environment.indentUseTab;
}

void TMDIChild::ApplyProjectOptions() {
  for (TEditor* pane : Panes()) pane->SetFountain(document_->GetFountain());
  document_->LoadProjectCharCodeOptions();
  ApplyTrailingSpaces();
  UpdateStatusBar(false);
  host_.events.Raise(PluginEvent::ProjectOptionsApplied, "EDITOR_UPDATE_PROJECT_OPTION", *document_);
}

// A project may keep blanks at line ends that are cut elsewhere, or the other way round.
void TMDIChild::ApplyTrailingSpaces() {
  const EditorOptions all(host_.environmentConfig), own(host_.project.Options());
  group_->trimTrailingSpaces = !own.SaveTerminalSpaces.Or(all.SaveTerminalSpaces);
}

void TMDIChild::ApplyEnvironmentOptions() {
  document_->Stamps().missing = false;
  ApplyEditorProp();
  ApplyTrailingSpaces();
  for (TEditor* pane : Panes()) {
    pane->SetFountain(document_->GetFountain());
    pane->SetHoldTilingMode(host_.environment.backgroundHold);
  }
  firstPane_->SetUndoListMax(EditorOptions(host_.environmentConfig).UndoBufferDepth);
  host_.events.RaiseScripts("EDITOR_UPDATE_ENVIRONMENT_OPTION", *document_);
}

void TMDIChild::UpdateStatusBar(bool propagate) {
  const TEditor& editor = *ActiveEditor();
  statusRow_->SetPosition(editor.LineCol(), editor.Lines().GetCount());
  const bool modified = GetModified();
  statusRow_->SetState(modified ? u"変更あり"_s : document_->IsScratch() ? u"雑記モード"_s : QString());
  host_.tabs.UpdateDocumentTab(document_);
  statusRow_->SetMode(group_->Floating()      ? u"フローティング"_s
                      : group_->TagJumpMode() ? u"タグジャンプ"_s
                      : editor.ReadOnly()     ? u"書き込み禁止"_s
                      : editor.OverWrite()    ? u"上書き"_s
                                              : u"挿入"_s);
  if (document_->RecognizeCharCode()) statusRow_->SetCode(ToUnicode(document_->CharCodeName()));
  if (propagate)
    for (TMDIChild* window : group_->Windows())
      if (window != this) window->UpdateStatusBar(false);
}

// Closing

bool TMDIChild::Close(Asking asking) {
  return AgreeToClose(asking) && close();
}

// Comes by Close, which has asked, or from the window's own button and menu.
void TMDIChild::closeEvent(QCloseEvent* event) {
  if (!AgreeToClose(Asking::All)) return event->ignore();
  if (host_.events.IsHandling(*document_)) {
    setAttribute(Qt::WA_DeleteOnClose, false);
    host_.events.WhenLeft(*document_, *this, [this] { deleteLater(); });
  }
  QMdiSubWindow::closeEvent(event);
}

// While the user is asked, no script closes it: his answer counts.
bool TMDIChild::AgreeToClose(Asking asking) {
  if (closing_ || askingToClose_) return closing_;
  askingToClose_ = true;
  const auto asked = qScopeGuard([this] { askingToClose_ = false; });
  Guard([&] {
    if (!CloseQuery(asking)) return;
    closing_ = true;
    document_->Anchors().StopRecognize(false);
    UndockFromClientPanel(false);
    host_.status.ShowActivity("CLOSE");
    host_.events.Raise(PluginEvent::Closed, "EDITOR_CLOSED", *document_);
  });
  return closing_;
}

bool TMDIChild::IsNeededBySearch() const {
  const auto tell = [](QStringView text, QStringView caption) {
    ShowMessageBox(FromUnicode(text), FromUnicode(caption), MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
    return true;
  };
  if (host_.running.fileSearch)
    return tell(u"ファイルを閉じる前に、ファイル検索処理を停止させてください。", u"検索処理終了待ち");
  return host_.running.fileReplace &&
         tell(u"ファイルを閉じる前に、ファイル置換処理を停止させてください。", u"置換処理終了待ち");
}

bool TMDIChild::CloseQuery(Asking asking) {
  if (IsNeededBySearch()) return false;
  group_->SetFloating(*this, false);
  if (group_->Floating()) return false;
  if (!document_->MayClose(asking)) return false;
  if (document_->IsUntitled()) host_.files->RemoveFromHistory(*document_);
  return true;
}

}  // namespace vexlor
