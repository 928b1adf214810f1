#include "editor/clipboard.h"

#include <QClipboard>
#include <QMimeData>

#include "editor/editor.h"
#include "platform/text.h"

namespace vexlor {

namespace {

const QString kBoxFormat = u"TEditor Box Type"_qs;

const QMimeData* ClipboardData() {
  return QGuiApplication::clipboard()->mimeData();
}

}  // namespace

void CopyText(const std::string& text, bool box) {
  auto data = std::make_unique<QMimeData>();
  data->setText(ToUnicode(text).replace(u"\r\n"_qs, u"\n"_qs));
  if (box) {
    const std::string bytes = ToShiftJis(text);
    data->setData(kBoxFormat, QByteArray(bytes.c_str(), static_cast<int>(bytes.size()) + 1));
  }
  QGuiApplication::clipboard()->setMimeData(data.release());
}

bool ClipboardHasText() {
  const QMimeData* data = ClipboardData();
  return data && data->hasText();
}

bool ClipboardHasBox() {
  const QMimeData* data = ClipboardData();
  return data && data->hasFormat(kBoxFormat);
}

std::string ClipboardText() {
  const QMimeData* data = ClipboardData();
  return data ? FromUnicode(data->text()) : std::string();
}

void TEditor::CopyToClipboard() {
  if (!IsSelectionEmpty()) CopyText(GetSelText(), selectionMode_ == smBox);
}

void TEditor::CutToClipboard() {
  if (!GetSelected()) return;
  CopyToClipboard();
  DeleteSelection();
}

void TEditor::PasteFromClipboard() {
  if (!ClipboardHasText()) return;
  if (ClipboardHasBox()) {
    SetSelTextBox(ClipboardText());
  } else {
    SetSelTextBuf(ClipboardText());
  }
}

}  // namespace vexlor
