#include "documents/document.h"

#include "documents/data_module.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "editor/settings_set.h"
#include "foundation/char_code_settings.h"
#include "foundation/text_converter.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

TMDIChildWrapper::TMDIChildWrapper(DocumentHost& host, bool singleDisplay)
    : host_(host), lines_(*this), converter_(std::make_unique<TTextConverter>()) {
  startup_.singleDisplay = singleDisplay;
  LoadProjectCharCodeOptions();
  anchors_ = host_.createAnchors ? host_.createAnchors(*this) : std::make_unique<DocumentAnchors>();
  timer_.setInterval(500);
  timer_.setSingleShot(true);
  QObject::connect(&timer_, &QTimer::timeout, &timer_, [this] { Guard([this] { TimerTick(); }); });
  host_.tabs.AddDocument(this);
}

TMDIChildWrapper::~TMDIChildWrapper() {
  Guard([this] {
    host_.events.Forget(*this);
    if (host_.dataModule) host_.dataModule->StopWatching(*this);
    timer_.stop();
    anchors_.reset();
    const std::string fileName = GetDocumentFileName(*this);
    destroying_ = true;
    delete std::exchange(window_, nullptr);
    if (host_.phase == ProgramPhase::TakingDown) return;
    host_.tabs.RemoveDocument(this);
    host_.tabs.UpdateMainCaption();
    host_.status.ShowStatus(FromUnicode(u"ファイル ") + fileName + FromUnicode(u" を閉じました."));
  });
}

TMDIChildList* TMDIChildWrapper::Group() const {
  return window_ ? &window_->Group() : nullptr;
}

void TMDIChildWrapper::Activate(bool show) {
  if (window_) return;
  bool recognize = anchors_->StopRecognize(false);
  window_ = new TMDIChild(host_, startup_.singleDisplay, *this);
  TEditor& editor = GetDocumentEditor(*this);
  {
    // Nothing here is an edit, so nobody is told of one.
    const auto moved = std::exchange(editor.OnCaretMoved, nullptr);
    const auto change = std::exchange(editor.OnChange, nullptr);
    const auto changing = std::exchange(editor.OnChanging, nullptr);
    const auto restore = qScopeGuard([&] {
      editor.OnCaretMoved = moved;
      editor.OnChange = change;
      editor.OnChanging = changing;
    });
    GetCoderProp().AssignTo(editor);
    SetWindowFileName(*window_, startup_.fileName);
    editor.SetFountain(GetFountain());
    startup_.lines.AssignTextTo(editor);
    for (int i = 0; i < 10; ++i)
      if (startup_.bookmarks[i] >= 0) editor.PutRowMark(startup_.bookmarks[i], static_cast<TRowMark>(i));
    if (startup_.wordWrap) {
      editor.SetWordWrap(true);
      if (!host_.IsRecognitionStopped()) recognize = true;
    }
    editor.SetModified(false);
  }
  // Scripts hear of it, and work with its text.
  if (show && !host_.tabs.IsWindowUpdating()) window_->AttachToMDI();
  window_->ApplyEnvironmentOptions();
  window_->ApplyProjectOptions();
  window_->ShowContents();
  editor.SetRowCol(startup_.caret);
  if (startup_.selectionLength != 0) {
    editor.SetSelStart(startup_.selectionStart);
    editor.SetSelLength(startup_.selectionLength);
  }
  editor.SetTopRowCol(startup_.top);
  editor.SetRowCol(startup_.caret);
  // The line may have become shorter while the file wasn't open.
  const int columns = editor.ExpandTabLength(editor.ListStr(editor.Row()));
  if (editor.Col() > columns) editor.SetCol(columns);
  editor.SetSelectionMode(static_cast<TEditorSelectionMode>(startup_.selectionMode));
  editor.SetReadOnly(startup_.readOnly);
  window_->Group().SetTagJumpMode(startup_.tagJumpMode);
  window_->UpdateStatusBar(true);
  host_.events.Raise(PluginEvent::Activated, "EDITOR_ACTIVATE", *this);
  if (recognize) anchors_->StartRecognize();
}

void TMDIChildWrapper::SetDocked(bool singleDisplay) {
  if (window_) {
    window_->SetSingleDisplay(singleDisplay);
    return;
  }
  startup_.singleDisplay = singleDisplay;
  if (!singleDisplay) Activate();
}

TFountain* TMDIChildWrapper::GetFountain() const {
  TFountain* forced = GetForcedFountain();
  return forced ? forced : GetDefaultFountain();
}

TFountain* TMDIChildWrapper::GetForcedFountain() const {
  if (IsUntitled()) return nullptr;
  TORVConfigElement* file = host_.project.FindProjectFile(GetDocumentFileName(*this));
  const std::string caption = file ? file->ReadString("Fountain", "") : "";
  return caption.empty() ? nullptr : FountainByCaption(host_.editorProps, caption);
}

TFountain* TMDIChildWrapper::GetDefaultFountain() const {
  const std::string name = ExtractFileName(GetDocumentFileName(*this)), extension = ExtractFileExt(name);
  // A name without extension is its own: "Makefile" is served as ".Makefile".
  return host_.editorProps.FountainByExt(extension.empty() ? "." + name : extension);
}

TEditorProp& TMDIChildWrapper::GetCoderProp() const {
  return host_.editorProps.CoderProp;
}

void TMDIChildWrapper::PutRowMark(int row, int bookmark) {
  if (window_)
    window_->ActiveEditor()->PutRowMark(row, static_cast<TRowMark>(bookmark));
  else if (bookmark >= 0 && bookmark < 10)
    startup_.bookmarks[bookmark] = row;
}

int TMDIChildWrapper::GetRowMarkIndex(int bookmark) const {
  if (window_) return window_->ActiveEditor()->GetRowMarkIndex(static_cast<TRowMark>(bookmark));
  return bookmark >= 0 && bookmark < 10 ? startup_.bookmarks[bookmark] : -1;
}

void TMDIChildWrapper::BookmarkItemClick(int bookmark, bool remove) {
  Activate();
  const auto mark = static_cast<TRowMark>(bookmark);
  TEditor& editor = GetDocumentEditor(*this);
  if (remove) {
    editor.DeleteRowMark(editor.GetRowMarkIndex(mark), mark);
  } else {
    host_.tabs.ActivateDocument(host_.tabs.IndexOf(this));
    editor.GotoRowMark(mark);
  }
}

template <typename Change>
void TMDIChildWrapper::ForOthersInGroup(Change change) {
  if (!window_) return;
  for (TMDIChild* window : window_->Group().Windows())
    if (&window->Document() != this) change(window->Document());
}

void TMDIChildWrapper::SetUntitled(bool untitled) {
  if (untitled == IsUntitled()) return;
  const auto set = [untitled](TMDIChildWrapper& document) {
    document.untitled_ = untitled;
    // A document that has a file isn't a scratch pad any more.
    if (untitled || !std::exchange(document.scratch_, false)) return;
    if (document.window_) document.window_->UpdateStatusBar(true);
  };
  ForOthersInGroup(set);
  set(*this);
}

void TMDIChildWrapper::SetScratch(bool scratch) {
  if (scratch == scratch_) return;
  const auto set = [scratch](TMDIChildWrapper& document) {
    document.scratch_ = scratch;
    if (scratch) document.untitled_ = true;
    if (document.window_) document.window_->UpdateStatusBar(false);
  };
  ForOthersInGroup(set);
  set(*this);
  host_.tabs.UpdateTabCaptions(host_.tabs.IndexOf(this));
}

void TMDIChildWrapper::SetRecognizeCharCode(bool recognize) {
  if (recognize == recognizeCharCode_) return;
  recognizeCharCode_ = recognize;
  ForOthersInGroup([recognize](TMDIChildWrapper& document) { document.recognizeCharCode_ = recognize; });
}

std::string TMDIChildWrapper::CharCodeName() const {
  using namespace JConvert;
  const auto marked = [this](int policy) {
    return converter_->BOMChecked ? converter_->HasBOM : policy == AlwaysOn || policy == OnButInherit;
  };
  const bool hasBOM = converter_->CharCode == JCI_UTF8      ? marked(converter_->UTF8BOMPolicy)
                      : converter_->CharCode == JCI_UTF16LE ? marked(converter_->UTF16BOMPolicy)
                                                            : false;
  return CharCodeToText(hasBOM, converter_->Codes());
}

int TMDIChildWrapper::GetCharCode() const {
  return converter_->CharCode;
}
void TMDIChildWrapper::SetCharCode(int code) {
  TTextConverter& converter = *converter_;
  // With any other number the text couldn't be saved.
  if (converter.CharCode == code || !JConvert::IsCharCode(code)) return;
  // A file in UTF-8 does well without a mark; the same text in UTF-16 might not be recognized again.
  const bool wasUtf16 = converter.CharCode >= JConvert::JCI_UTF16LE, isUtf16 = code >= JConvert::JCI_UTF16LE;
  if (isUtf16 && !wasUtf16) {
    converter.BOMBeforeUtf16 = {converter.HasBOM, converter.BOMChecked};
    if (!converter.HasBOM) converter.BOMChecked = false;
  } else if (wasUtf16 && !isUtf16) {
    std::tie(converter.HasBOM, converter.BOMChecked) = converter.BOMBeforeUtf16;
  }
  converter.CharCode = static_cast<std::uint8_t>(code);
  ShareConverterSettings();
}

int TMDIChildWrapper::GetReturnCode() const {
  return converter_->LineBreak;
}
void TMDIChildWrapper::SetReturnCode(int code) {
  // With any other number the text would be saved without its line ends.
  if (converter_->LineBreak == code || code < JConvert::JRI_CRLF || code > JConvert::JRI_LF) return;
  UnifyLineEnds();
  converter_->LineBreak = static_cast<std::uint8_t>(code);
  ShareConverterSettings();
}

std::string TMDIChildWrapper::MixedLineEnds() const {
  return window_ ? Group()->WholeTextEditor(*window_).ScreenStrings().LineEnds()
                 : std::string(startup_.lines.Rows().FileLineEnds());
}

bool TMDIChildWrapper::UnifyLineEnds() {
  if (MixedLineEnds().empty()) return false;
  if (window_)
    Group()->WholeTextEditor(*window_).ScreenStrings().ForgetLineEnds();
  else
    startup_.lines.ForgetLineEnds();
  return true;
}

bool TMDIChildWrapper::GetForceEUC() const {
  return converter_->ForceEUC;
}
void TMDIChildWrapper::SetForceEUC(bool force) {
  if (std::exchange(converter_->ForceEUC, force) != force) ShareConverterSettings();
}

bool TMDIChildWrapper::GetForceLF() const {
  return converter_->ForceLF;
}
void TMDIChildWrapper::SetForceLF(bool force) {
  if (std::exchange(converter_->ForceLF, force) != force) ShareConverterSettings();
}

void TMDIChildWrapper::ShareConverterSettings() {
  ForOthersInGroup([this](TMDIChildWrapper& document) {
    TTextConverter& other = *document.converter_;
    const auto wasBinary = other.WasBinary;
    const auto lastControlCode = other.LastControlCode;
    other = *converter_;
    other.WasBinary = wasBinary;
    other.LastControlCode = lastControlCode;
  });
}

void TMDIChildWrapper::LoadProjectCharCodeOptions() {
  TORVConfigElement& options = host_.project.Options();
  recognizeCharCode_ = CharCodeSettings(options).RecognizeCharCode;
  converter_->LoadSettings(options);
  // The user may have chosen otherwise for a text that has begun, or it was a file before.
  if (!recognizeCharCode_ || !IsUntitled() || lines_.GetCount() > 0) return;
  SetCharCode(converter_->NewFileCode);
  SetReturnCode(converter_->NewFileLineBreak);
}

const std::string& GetDocumentFileName(const TMDIChildWrapper& document) {
  return document.Window() ? document.Window()->Group().FileName() : document.Startup().fileName;
}

void SetDocumentFileName(TMDIChildWrapper& document, const std::string& name) {
  if (document.Window())
    SetWindowFileName(*document.Window(), name);
  else
    document.Startup().fileName = name;
}

void SetWindowFileName(TMDIChild& window, const std::string& name) {
  window.Group().SetFileName(name);
}

TMDIChild& GetDocumentWindow(const TMDIChildWrapper& document) {
  if (!document.Window())
    throw Exception(FromUnicode(u"アクティベートされていない子ウィンドウを参照しようとしています。"));
  return *document.Window();
}

TEditor& GetDocumentEditor(const TMDIChildWrapper& document) {
  if (!document.Window()) throw Exception(FromUnicode(u"アクティベートされていないエディタを参照しようとしています。"));
  return *document.Window()->ActiveEditor();
}

bool IsDocumentReadOnly(const TMDIChildWrapper& document) {
  return document.Window() ? document.Window()->ActiveEditor()->ReadOnly() : document.Startup().readOnly;
}
void MakeDocumentReadOnly(TMDIChildWrapper& document) {
  TMDIChild* window = document.Window();
  if (!window) {
    document.Startup().readOnly = true;
  } else if (!window->Group().TagJumpMode() && !window->Group().Floating()) {
    window->ActiveEditor()->SetReadOnly(true);
    window->UpdateStatusBar(true);
  }
}
int GetDocumentSelLength(const TMDIChildWrapper& document) {
  return document.Window() ? document.Window()->ActiveEditor()->GetSelLength() : document.Startup().selectionLength;
}
int GetDocumentTopRow(const TMDIChildWrapper& document) {
  return document.Window() ? document.Window()->ActiveEditor()->TopRow() : document.Startup().top.row;
}

}  // namespace vexlor
