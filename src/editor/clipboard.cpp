#include "editor/clipboard.h"

#include <QClipboard>
#include <QMimeData>
#include <optional>

#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "platform/text.h"

namespace vexlor {

namespace {

const QString kBoxFormat = u"TEditor Box Type"_s;

const QMimeData* ClipboardData() {
  return QGuiApplication::clipboard()->mimeData();
}

// Copied rows, which share their memory with the editor until one side changes. They become text when somebody asks.
class CopiedRows : public QMimeData {
 public:
  CopiedRows(RowStore rows, TextPosition from, TextPosition to) : rows_(std::move(rows)), from_(from), to_(to) {}
  // Programs that don't come through the X protocol ask for the second.
  QStringList formats() const override { return {u"text/plain"_s, u"text/plain;charset=utf-8"_s}; }
  bool hasFormat(const QString& format) const override { return formats().contains(format); }
  std::string Text(std::string_view lineBreak) const {
    std::string text;
    text.reserve(rows_.BytesBefore(to_.row) - rows_.BytesBefore(from_.row) + to_.byte);
    for (int row = from_.row; row <= to_.row && row < rows_.Count(); ++row) {
      std::string_view line = rows_.Text(row);
      if (row == to_.row) line = line.substr(0, to_.byte);
      text += row == from_.row ? line.substr(from_.byte) : line;
      if (row < to_.row && rows_.Attribute(row) == raCrlf) text += lineBreak;
    }
    return text;
  }

 protected:
  // Other programs get bytes, and wait only some seconds for them.
  QVariant retrieveData(const QString& format, QMetaType type) const override {
    if (!hasFormat(format)) return {};
    if (format == u"text/plain" && type.id() != QMetaType::QByteArray) return ToUnicode(Text("\n"));
    return QByteArray::fromStdString(ToUtf8(Text("\n")));
  }

 private:
  RowStore rows_;
  TextPosition from_, to_;
};

bool silent = false;

std::string TextOf(const QMimeData* data) {
  silent = false;
  if (const auto* rows = dynamic_cast<const CopiedRows*>(data)) return rows->Text("\r\n");
  // The toolkit waits five seconds for an owner that doesn't answer, under Wayland one, and would do so for each kind
  // of text.
  QElapsedTimer waiting;
  waiting.start();
  std::string text;
  if (data && !data->formats().isEmpty()) text = FromUnicode(data->text());
  silent = text.empty() && waiting.hasExpired(900);
  return text;
}

}  // namespace

void CopyText(std::string text, bool box) {
  auto data = std::make_unique<QMimeData>();
  if (box) {
    const std::string bytes = ToShiftJis(text);
    data->setData(kBoxFormat, QByteArray(bytes.c_str(), static_cast<int>(bytes.size()) + 1));
  }
  // QString::replace would move the rest of the text for every thousand lines.
  std::erase(text, '\r');
  data->setText(ToUnicode(text));
  QGuiApplication::clipboard()->setMimeData(data.release());
}

bool ClipboardHasText() {
  const QMimeData* data = ClipboardData();
  return data && data->hasText();
}

bool ClipboardMayHaveText() {
  if (!QGuiApplication::clipboard()->ownsClipboard()) return true;
  // The tool bar asks every second, and each look goes over the line to a distant screen and back.
  static std::optional<bool> known;
  static const auto changes =
      QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [] { known.reset(); });
  if (!known) known = ClipboardHasText();
  return *known;
}

bool ClipboardHasBox() {
  const QMimeData* data = ClipboardData();
  return data && data->hasFormat(kBoxFormat);
}

std::string ClipboardText() {
  return TextOf(ClipboardData());
}

bool ClipboardWasSilent() {
  return silent;
}

void TEditor::CopyToClipboard() {
  if (IsSelectionEmpty()) return;
  if (selectionMode_ == smBox) return CopyText(GetSelText(), true);
  QGuiApplication::clipboard()->setMimeData(new CopiedRows(text_->Snapshot(), selBegin_, selEnd_));
}

// What is selected is there for the middle button of the mouse, in every program.
void TEditor::OfferSelection() {
  QClipboard* const clipboard = QGuiApplication::clipboard();
  if (!clipboard->supportsSelection() || IsSelectionEmpty()) return;
  if (selectionMode_ == smBox) {
    clipboard->setText(ToUnicode(GetSelText()).remove(u'\r'), QClipboard::Selection);
  } else {
    clipboard->setMimeData(new CopiedRows(text_->Snapshot(), selBegin_, selEnd_), QClipboard::Selection);
  }
}

void TEditor::PasteSelectionAt(QPoint point) {
  if (readOnly_) return;
  std::string text = TextOf(QGuiApplication::clipboard()->mimeData(QClipboard::Selection));
  const CaretUpdate update(*this);
  CleanSelection();
  SetRowCol(GapAt(point));
  if (!text.empty()) SetSelTextBuf(std::move(text));
}

void TEditor::CutToClipboard() {
  if (!GetSelected()) return;
  CopyToClipboard();
  DeleteSelection();
}

void TEditor::PasteBox() {
  if (const std::string text = ClipboardText(); !text.empty()) SetSelTextBox(text);
}

void TEditor::PasteFromClipboard() {
  std::string text = ClipboardText();
  if (text.empty()) return;
  if (ClipboardHasBox()) {
    SetSelTextBox(text);
  } else {
    SetSelTextBuf(std::move(text));
  }
}

}  // namespace vexlor
