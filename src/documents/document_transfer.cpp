#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/settings_objects.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// What the block tells of a document beside its name and text, in the order in which it stands there.
struct DocumentState {
  bool untitled, scratch, wordWrap;
  qint32 selectionStart, selectionLength;
  RowPosition caret, top;
  qint32 selectionMode;
  bool readOnly, modified, recognizeCharCode, forceEUC, forceLF;
  qint32 charCode, lineEnd;
  bool hasBOM, BOMChecked;
};

// What it also tells of the document's window, when it had one.
struct WindowState {
  bool trimTrailingSpaces, tagJumpMode;
  qint32 tabSpaceCount;
  bool tabIndent, softTab, autoIndent, backSpaceUnIndent;
  qint32 indentWidth;
  bool indentUseTab, freeCaret, keepCaret, tabVisible, returnMark, kanjiSpaceVisible, eofMark, overWrite;
  qint32 selectionMode;
};

// Calls `field` with every field in its order, to write it or to read it.
template <typename State, typename Field>
void EachField(State& s, Field field) requires std::same_as<std::remove_const_t<State>, DocumentState> {
  const auto each = [&](auto&... fields) { (field(fields), ...); };
  each(s.untitled, s.scratch, s.wordWrap, s.selectionStart, s.selectionLength, s.caret.row, s.caret.column, s.top.row,
       s.top.column, s.selectionMode, s.readOnly, s.modified, s.recognizeCharCode, s.forceEUC, s.forceLF, s.charCode,
       s.lineEnd, s.hasBOM, s.BOMChecked);
}

template <typename State, typename Field>
void EachField(State& s, Field field) requires std::same_as<std::remove_const_t<State>, WindowState> {
  const auto each = [&](auto&... fields) { (field(fields), ...); };
  each(s.trimTrailingSpaces, s.tagJumpMode, s.tabSpaceCount, s.tabIndent, s.softTab, s.autoIndent, s.backSpaceUnIndent,
       s.indentWidth, s.indentUseTab, s.freeCaret, s.keepCaret, s.tabVisible, s.returnMark, s.kanjiSpaceVisible,
       s.eofMark, s.overWrite, s.selectionMode);
}

// What has come, checked. Its places are those in the text as it is here.
struct Transferred {
  std::string name, text;
  bool sameBytes = true;  // as where it came from
  DocumentState state{};
  std::optional<WindowState> window;
  int rareByte = -1;  // TTextConverter::HalfUnit, or JisForm of a text in JIS
  std::string lineEnds;
};

// Raises for a block that is cut short or goes on too long.
Transferred ReadBlock(std::string_view block) {
  QDataStream stream(QByteArray::fromRawData(block.data(), static_cast<int>(block.size())));
  stream.setByteOrder(QDataStream::LittleEndian);
  const auto read = [&stream](auto& field) { stream >> field; };
  const auto check = [](bool sound) {
    if (!sound) throw Exception(FromUnicode(u"文章の移送データが壊れています。"));
  };
  const auto readText = [&] {
    qint32 length = -1;
    stream >> length;
    check(length >= 0 && length <= stream.device()->bytesAvailable());
    std::string text(length, '\0');
    stream.readRawData(text.data(), length);
    return text;
  };
  Transferred data;
  data.name = FromStored(readText());
  const std::string stored = readText();
  data.text = FromStored(stored);
  data.sameBytes = stored.size() == data.text.size();
  DocumentState& state = data.state;
  EachField(state, read);
  bool hadWindow = false;
  stream >> hadWindow;
  if (hadWindow) EachField(data.window.emplace(), read);
  const QByteArray rest = stream.device()->readAll();
  if ((JConvert::IsJis(state.charCode) || state.charCode >= JConvert::JCI_UTF16LE) && rest.size() == 1)
    data.rareByte = static_cast<quint8>(rest[0]);
  else
    data.lineEnds = rest.toStdString();
  check(data.lineEnds.size() != 1 && std::ranges::all_of(data.lineEnds, [](char kind) {
          return kind >= JConvert::JRI_NONE && kind <= JConvert::JRI_LF;
        }));
  check(stream.status() == QDataStream::Ok && data.name.find('\0') == std::string::npos);
  for (int place : {state.selectionStart, state.selectionLength, state.caret.row, state.caret.column, state.top.row,
                    state.top.column})
    check(place >= 0);
  check(JConvert::IsCharCode(state.charCode));
  check(state.lineEnd >= JConvert::JRI_NONE && state.lineEnd <= JConvert::JRI_LF);
  const auto isMode = [](int mode) { return mode == smLine || mode == smBox; };
  check(isMode(state.selectionMode));
  if (const auto& window = data.window)
    check(isMode(window->selectionMode) && window->tabSpaceCount >= 1 && window->tabSpaceCount <= 1000 &&
          window->indentWidth >= 0 && window->indentWidth <= 1000);
  if (!data.sameBytes) {
    const auto innerPlace = [&](std::size_t place) {
      return static_cast<int>(FromStored(std::string_view(stored).substr(0, place)).size());
    };
    state.selectionLength = innerPlace(std::size_t(state.selectionStart) + state.selectionLength);
    state.selectionStart = innerPlace(state.selectionStart);
    state.selectionLength -= state.selectionStart;
  }
  return data;
}

void RestoreWindow(const WindowState& window, TMDIChildList& group, TEditor& editor) {
  TEditorCaret& caret = editor.Caret();
  group.trimTrailingSpaces = window.trimTrailingSpaces;
  group.SetTagJumpMode(window.tagJumpMode);
  caret.TabSpaceCount = window.tabSpaceCount;
  caret.TabIndent = window.tabIndent;
  caret.SoftTab = window.softTab;
  caret.AutoIndent = window.autoIndent;
  caret.BackSpaceUnIndent = window.backSpaceUnIndent;
  group.indentWidth = window.indentWidth;
  group.indentUseTab = window.indentUseTab;
  caret.FreeCaret = window.freeCaret;
  caret.KeepCaret = window.keepCaret;
  group.SetTabVisible(window.tabVisible);
  editor.Marks().RetMark->Visible = window.returnMark;
  group.SetKanjiSpaceVisible(window.kanjiSpaceVisible);
  editor.Marks().EofMark->Visible = window.eofMark;
  editor.SetOverWrite(window.overWrite);
  editor.SetSelectionMode(static_cast<TEditorSelectionMode>(window.selectionMode));
}

}  // namespace

std::string TMDIChildWrapper::WriteTransferData() {
  QByteArray block;
  QDataStream stream(&block, QIODevice::WriteOnly);
  stream.setByteOrder(QDataStream::LittleEndian);
  const auto write = [&stream](const auto& field) { stream << field; };
  // Characters that the code page lacks have other bytes in each process, so places are told in the stored text.
  const std::string inner = lines_.GetTextStr(), stored = ToStored(inner);
  for (const std::string& text : {ToStored(GetDocumentFileName(*this)), stored}) {
    stream << static_cast<qint32>(text.size());
    stream.writeRawData(text.data(), static_cast<int>(text.size()));
  }
  const auto storedPlace = [&](std::size_t place) {
    const bool same = stored.size() == inner.size();
    return static_cast<int>(same ? place : ToStored(std::string_view(inner).substr(0, place)).size());
  };

  DocumentState state{};
  state.untitled = IsUntitled();
  state.scratch = scratch_;
  state.recognizeCharCode = recognizeCharCode_;
  state.forceEUC = converter_->ForceEUC;
  state.forceLF = converter_->ForceLF;
  state.charCode = converter_->CharCode;
  state.lineEnd = converter_->LineBreak;
  state.hasBOM = converter_->HasBOM;
  state.BOMChecked = converter_->BOMChecked;
  // What few files have stands behind all else, and only then: others may not know it. Mixed line ends are two at
  // least.
  std::string lineEnds = MixedLineEnds();
  std::ranges::replace(lineEnds, '\0', static_cast<char>(state.lineEnd));
  if (!lineEnds.empty() && lineEnds.find_first_not_of(lineEnds[0]) == lineEnds.npos) {
    state.lineEnd = lineEnds[0];
    lineEnds.clear();
  }
  const auto writeRare = [&] {
    if (!lineEnds.empty())
      stream.writeRawData(lineEnds.data(), static_cast<int>(lineEnds.size()));
    else if (converter_->CharCode >= JConvert::JCI_UTF16LE && converter_->HalfUnit >= 0)
      stream << static_cast<quint8>(converter_->HalfUnit);
    else if (converter_->IsJis() && converter_->JisForm)
      stream << static_cast<quint8>(converter_->JisForm);
  };
  if (!window_) {
    state.wordWrap = startup_.wordWrap;
    state.selectionStart = storedPlace(startup_.selectionStart);
    state.selectionLength = storedPlace(startup_.selectionStart + startup_.selectionLength) - state.selectionStart;
    state.caret = startup_.caret;
    state.top = startup_.top;
    state.selectionMode = startup_.selectionMode;
    state.readOnly = startup_.readOnly;
    EachField(state, write);
    stream << false;
    writeRare();
    return block.toStdString();
  }

  const TEditor& editor = *window_->ActiveEditor();
  state.wordWrap = editor.GetWordWrap();
  state.selectionStart = storedPlace(editor.GetSelStart());
  state.selectionLength = storedPlace(editor.GetSelStart() + editor.GetSelLength()) - state.selectionStart;
  state.caret = editor.RowCol();
  state.top = editor.TopRowCol();
  state.selectionMode = editor.SelectionMode();
  state.readOnly = editor.ReadOnly();
  state.modified = window_->GetModified();
  EachField(state, write);
  stream << true;

  const TMDIChildList& group = window_->Group();
  const TEditorCaret& caret = editor.Caret();
  const WindowState window{group.trimTrailingSpaces,
                           group.TagJumpMode(),
                           caret.TabSpaceCount,
                           caret.TabIndent,
                           caret.SoftTab,
                           caret.AutoIndent,
                           caret.BackSpaceUnIndent,
                           group.indentWidth,
                           group.indentUseTab,
                           caret.FreeCaret,
                           caret.KeepCaret,
                           group.TabVisible(),
                           editor.Marks().RetMark->Visible,
                           group.KanjiSpaceVisible(),
                           editor.Marks().EofMark->Visible,
                           editor.OverWrite(),
                           editor.SelectionMode()};
  EachField(window, write);
  writeRare();
  return block.toStdString();
}

void TMDIChildWrapper::ReadTransferData(std::string_view block) {
  Transferred data = ReadBlock(block);
  const DocumentState& state = data.state;
  if (!window_ && state.modified) Activate();

  SetDocumentFileName(*this, data.name);
  RowStore text = RowStore::FromText(std::move(data.text));
  text.SetFileLineEnds(std::move(data.lineEnds));
  SetReturnCode(state.lineEnd);  // before the lines come that may have others
  lines_.SetText(std::move(text));
  SetUntitled(state.untitled);
  SetScratch(state.scratch);
  if (window_) {
    TEditor& editor = *window_->ActiveEditor();
    editor.SetWordWrap(state.wordWrap);
    editor.SetSelStart(state.selectionStart);
    editor.SetSelLength(state.selectionLength);
    if (data.sameBytes) editor.SetRowCol(state.caret);
    editor.SetTopRowCol(state.top);
    editor.SetSelectionMode(static_cast<TEditorSelectionMode>(state.selectionMode));
    if (!window_->Group().TagJumpMode() && !window_->Group().Floating()) editor.SetReadOnly(state.readOnly);
  } else {
    startup_.wordWrap = state.wordWrap;
    startup_.selectionStart = state.selectionStart;
    startup_.selectionLength = state.selectionLength;
    startup_.caret = state.caret;
    startup_.top = state.top;
    startup_.selectionMode = state.selectionMode;
    startup_.readOnly = state.readOnly;
  }
  SetRecognizeCharCode(state.recognizeCharCode);
  SetForceEUC(state.forceEUC);
  SetForceLF(state.forceLF);
  SetCharCode(state.charCode);
  converter_->HasBOM = state.hasBOM;
  converter_->BOMChecked = state.BOMChecked;
  if (converter_->IsJis())
    converter_->JisForm = static_cast<std::uint8_t>(std::max(data.rareByte, 0));
  else
    converter_->HalfUnit = static_cast<std::int16_t>(data.rareByte);
  converter_->StrayCode = converter_->CharCode;

  if (data.window) {
    Activate();
    TEditor& editor = *window_->ActiveEditor();
    RestoreWindow(*data.window, window_->Group(), editor);
    if (!data.sameBytes && data.window->selectionMode == smLine) {
      // The column depends on the width of the tabs.
      editor.SetSelStart(state.selectionStart);
      editor.SetSelLength(state.selectionLength);
    }
  }
  if (window_) {
    window_->Group().SetModified(state.modified);
    window_->UpdateStatusBar(true);
  }
}

}  // namespace vexlor
