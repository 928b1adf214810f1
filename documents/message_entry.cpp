#include "documents/message_entry.h"

#include "documents/document.h"
#include "documents/editor_props.h"
#include "documents/window_group.h"
#include "editor/editor_fountain.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

TBoldMessageObject::TBoldMessageObject(DocumentHost& host, std::string text, int hitStart, int hitLength,
                                       std::string fileName, int line, bool inSelectionColors)
    : host_(host),
      timeStamp_(EditClock()),
      fileName_(std::move(fileName)),
      line_(line),
      hitStart_(hitStart),
      hitLength_(hitLength),
      text_(std::move(text)),
      inSelectionColors_(inSelectionColors) {
  if (line_ <= 0) ResolveTagJump();
}

void TBoldMessageObject::Release() {
  if (--references_ == 0) delete this;
}

void TBoldMessageObject::ResolveTagJump() {
  line_ = 0;
  fileName_.clear();
  if (!host_.jumps) return;
  const std::string folder = host_.project.Folder();
  for (const TagJumpCandidate& candidate : host_.jumps->ExtractTagJumpCandidates(text_)) {
    for (const std::string& name : {folder + candidate.fileName, candidate.fileName})
      if (FileExists(name)) {
        fileName_ = ExpandFileName(name);
        line_ = candidate.line;
        return;
      }
    if (!fileName_.empty()) continue;
    fileName_ = candidate.fileName;
    line_ = candidate.line;
  }
}

int TBoldMessageObject::GetCurrentLine() const {
  const TMDIChildWrapper* document = fileName_.empty() ? nullptr : host_.tabs.FindDocumentByName(fileName_);
  const TMDIChildList* group = document ? document->Group() : nullptr;
  return group ? group->TranslateLine(line_, timeStamp_) : line_;
}

std::string TBoldMessageObject::GetHitText() const {
  return std::string(Parts()[1]);
}

namespace {

template <typename Work>
int ForEachPiece(const QString& text, const QFontMetrics& metrics, Work work) {
  constexpr int kPiece = 100;
  int x = 0;
  for (qsizetype start = 0, end; start < text.size(); start = end) {
    end = std::min(start + kPiece, text.size());
    if (end < text.size() && text[end - 1].isHighSurrogate()) ++end;
    const QString piece = text.mid(start, end - start);
    const int width = metrics.horizontalAdvance(piece);
    work(piece, x, width);
    x += width;
  }
  return x;
}

}  // namespace

int TextWidthChunked(const QFontMetrics& metrics, std::string_view text) {
  return ForEachPiece(ToUnicode(text), metrics, [](const QString&, int, int) {});
}

int DrawTextChunked(QPainter& painter, int x, int y, std::string_view text) {
  const QFontMetrics metrics = painter.fontMetrics();
  const QRect clip = painter.hasClipping() ? painter.clipBoundingRect().toRect() : painter.window();
  return ForEachPiece(ToUnicode(text), metrics, [&](const QString& piece, int offset, int width) {
    const int left = x + offset;
    if (left > clip.right() || left + width <= clip.left()) return;
    if (painter.backgroundMode() == Qt::OpaqueMode)
      painter.fillRect(left, y, width, metrics.height(), painter.background());
    painter.drawText(left, y + metrics.ascent(), piece);
  });
}

std::array<std::string_view, 3> TBoldMessageObject::Parts() const {
  const std::string_view text = text_;
  const std::size_t start = std::clamp<std::size_t>(std::max(hitStart_ - 1, 0), 0, text.size());
  const std::size_t end = std::min(start + std::max(hitLength_, 0), text.size());
  return {text.substr(0, start), text.substr(start, end - start), text.substr(end)};
}

int TBoldMessageObject::MeasureText(const QFont& font) {
  QFont bold = font;
  bold.setBold(true);
  const auto [before, hit, after] = Parts();
  const QFontMetrics metrics(font);
  return width_ = TextWidthChunked(metrics, before) + TextWidthChunked(QFontMetrics(bold), hit) +
                  TextWidthChunked(metrics, after);
}

void TBoldMessageObject::Draw(QPainter& painter, int x, int y, bool selected) {
  const auto [before, hit, after] = Parts();
  x += DrawTextChunked(painter, x, y, before);
  if (!hit.empty()) {
    painter.save();
    QFont bold = painter.font();
    bold.setBold(true);
    painter.setFont(bold);
    if (!selected) {
      const TFountainColor& colors = *host_.editorProps.DefProp.View->Colors->Hit;
      painter.setPen(ToQColor(colors.Color));
      painter.setBackground(ToQColor(colors.BkColor));
      painter.setBackgroundMode(Qt::OpaqueMode);
    }
    x += DrawTextChunked(painter, x, y, hit);
    painter.restore();
  }
  DrawTextChunked(painter, x, y, after);
}

}  // namespace vexlor
