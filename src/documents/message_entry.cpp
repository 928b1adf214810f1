#include "documents/message_entry.h"

#include <cmath>

#include "documents/document.h"
#include "documents/editor_props.h"
#include "documents/window_group.h"
#include "editor/editor_fountain.h"
#include "editor/settings_set.h"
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
      block_(std::make_shared<const std::string>(std::move(text))),
      text_(*block_),
      inSelectionColors_(inSelectionColors),
      resolved_(line > 0) {}

TBoldMessageObject::TBoldMessageObject(DocumentHost& host, std::shared_ptr<const std::string> block,
                                       std::string_view text, int hitStart, int hitLength, std::string fileName,
                                       int line, double timeStamp, bool inSelectionColors)
    : host_(host),
      timeStamp_(timeStamp),
      fileName_(std::move(fileName)),
      line_(line),
      hitStart_(hitStart),
      hitLength_(hitLength),
      block_(std::move(block)),
      text_(text),
      inSelectionColors_(inSelectionColors),
      resolved_(line > 0) {}

void TBoldMessageObject::Release() {
  if (--references_ == 0) delete this;
}

void TBoldMessageObject::ResolveTagJump() const {
  if (std::exchange(resolved_, true)) return;
  line_ = 0;
  fileName_.clear();
  if (!host_.jumps) return;
  const std::string folder = host_.project.Folder();
  for (const TagJumpCandidate& candidate : host_.jumps->ExtractTagJumpCandidates(std::string(text_))) {
    for (const std::string& name : {folder + candidate.fileName, candidate.fileName})
      if (FileExists(name)) {
        fileName_ = ExpandFileName(name);
        line_ = candidate.line;
        column_ = candidate.column;
        return;
      }
    if (!fileName_.empty()) continue;
    fileName_ = candidate.fileName;
    line_ = candidate.line;
    column_ = candidate.column;
  }
}

int TBoldMessageObject::GetCurrentLine() const {
  ResolveTagJump();
  const TMDIChildWrapper* document = fileName_.empty() ? nullptr : host_.tabs.FindDocumentByName(fileName_);
  const TMDIChildList* group = document ? document->Group() : nullptr;
  return group ? group->TranslateLine(line_, timeStamp_) : line_;
}

std::string TBoldMessageObject::GetHitText() const {
  return std::string(Parts()[1]);
}

TextWidths::TextWidths(const QFont& font) : font_(font) {
  const QFontMetricsF metrics(font);
  for (int byte = 0; byte < 256; ++byte) {
    const char text = static_cast<char>(byte < ' ' || IsLeadByte(byte) ? ' ' : byte);
    single_[byte] = static_cast<float>(metrics.horizontalAdvance(ToUnicode({&text, 1})));
  }
  double_ = static_cast<float>(metrics.horizontalAdvance(u'あ'));
  widestByte_ = std::max(std::ranges::max(single_), double_ / 2);
}

int TextWidths::Of(std::string_view text) const {
  double width = 0;
  for (std::size_t at = 0, length; (length = CharacterLength(text, at)) != 0; at += length)
    width += length > 1 ? double_ : single_[static_cast<unsigned char>(text[at])];
  return static_cast<int>(std::ceil(width));
}

namespace {

// Draws the text from x on and gives its end; behind the view's right edge there is nothing left to do.
int DrawInView(QPainter& painter, const TextWidths& widths, int x, int y, std::string_view text) {
  constexpr std::size_t kPiece = 100;
  const QRect view = painter.hasClipping() ? painter.clipBoundingRect().toRect() : painter.window();
  painter.setFont(widths.Font());
  const QFontMetrics metrics = painter.fontMetrics();
  for (std::size_t start = 0, end; start < text.size() && x <= view.right(); start = end) {
    end = start;
    while (end < text.size() && end - start < kPiece) end += CharacterLength(text, end);
    std::string piece(text.substr(start, end - start));
    int width = widths.Of(piece);
    if (x + width > view.left()) {
      std::ranges::replace_if(
          piece, [](char byte) { return byte >= 0 && byte < ' '; }, ' ');
      const QString shown = ToUnicode(piece);
      width = metrics.horizontalAdvance(shown);
      if (painter.backgroundMode() == Qt::OpaqueMode)
        painter.fillRect(x, y, width, metrics.height(), painter.background());
      painter.drawText(x, y + metrics.ascent(), shown);
    }
    x += width;
  }
  return x;
}

}  // namespace

std::array<std::string_view, 3> TBoldMessageObject::Parts() const {
  const std::size_t start = std::clamp<std::size_t>(std::max(hitStart_ - 1, 0), 0, text_.size());
  const std::size_t end = std::min(start + std::max(hitLength_, 0), text_.size());
  return {text_.substr(0, start), text_.substr(start, end - start), text_.substr(end)};
}

int TBoldMessageObject::MeasureText(const TextWidths& normal, const TextWidths& bold) const {
  const auto [before, hit, after] = Parts();
  return normal.Of(before) + bold.Of(hit) + normal.Of(after);
}

void TBoldMessageObject::Draw(QPainter& painter, const TextWidths& normal, const TextWidths& bold, int x, int y,
                              bool selected, int width) const {
  auto [before, hit, after] = Parts();
  constexpr std::size_t kKept = 30;
  // No byte is narrower than a pixel, so that a long text needn't be measured.
  const bool isFar = !hit.empty() && width > 0 && (before.size() > std::size_t(width) || normal.Of(before) > width);
  // The line stands behind "file(line): ".
  const std::size_t place = before.find("): "), line = place == before.npos ? 0 : place + 3;
  if (isFar && before.size() > line + kKept) {
    x = DrawInView(painter, normal, x, y, before.substr(0, line));
    x = DrawInView(painter, normal, x, y, FromUnicode(u"…"));
    before.remove_prefix(CharacterStart(before, before.size() - kKept));
  }
  x = DrawInView(painter, normal, x, y, before);
  if (!hit.empty()) {
    painter.save();
    if (!selected) {
      const TFountainColor& colors = *host_.editorProps.DefProp.View->Colors->Hit;
      painter.setPen(ToQColor(colors.Color));
      painter.setBackground(ToQColor(colors.BkColor));
      painter.setBackgroundMode(Qt::OpaqueMode);
    }
    x = DrawInView(painter, bold, x, y, hit);
    painter.restore();
  }
  DrawInView(painter, normal, x, y, after);
}

void AppendToCopy(std::string& copy, std::string_view message) {
  if (copy.size() + message.size() > 1'000'000'000) throw std::bad_alloc();
  copy += message;
}

}  // namespace vexlor
