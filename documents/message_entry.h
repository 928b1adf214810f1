#pragma once

#include <array>
#include <string>
#include <string_view>

class QFont;
class QFontMetrics;
class QPainter;

namespace vexlor {

struct DocumentHost;

// A line of text with a highlighted range and the place in a file that it speaks of: an entry of the message
// list, and a hit that is highlighted in a document. Several lists share one entry by counting references.
class TBoldMessageObject {
 public:
  // A line of 0 or less: the place is taken from the text. The maker holds the first reference.
  TBoldMessageObject(DocumentHost& host, std::string text, int hitStart, int hitLength, std::string fileName, int line,
                     bool inSelectionColors);
  TBoldMessageObject(const TBoldMessageObject&) = delete;
  TBoldMessageObject& operator=(const TBoldMessageObject&) = delete;

  void AddRef() { ++references_; }
  void Release();

  const std::string& Text() const { return text_; }
  // 1-based byte position of the highlighted range in the text.
  int HitStart() const { return hitStart_; }
  int HitLength() const { return hitLength_; }
  std::string GetHitText() const;
  const std::string& FileName() const { return fileName_; }
  void SetFileName(std::string fileName) { fileName_ = std::move(fileName); }
  // 1-based line at the time when the entry was made, and where that line is now.
  int Line() const { return line_; }
  int GetCurrentLine() const;
  double TimeStamp() const { return timeStamp_; }
  // Inside a selected row the hit is drawn in the colours of the selection.
  bool InSelectionColors() const { return inSelectionColors_; }

  int Width() const { return width_; }
  int MeasureText(const QFont& font);
  // Draws in the painter's font and pen with the line's top at y.
  void Draw(QPainter& painter, int x, int y, bool selected);

 private:
  // The text before, in and after the highlighted range.
  std::array<std::string_view, 3> Parts() const;
  ~TBoldMessageObject() = default;
  void ResolveTagJump();

  DocumentHost& host_;
  double timeStamp_;
  std::string fileName_;
  int line_;
  int hitStart_;
  int hitLength_;
  std::string text_;
  int references_ = 1;
  bool inSelectionColors_;
  int width_ = -1;
};

// Draw and measure a text of any length; of a very long one only what is in view is laid out for drawing. Both give
// the width.
int DrawTextChunked(QPainter& painter, int x, int y, std::string_view text);
int TextWidthChunked(const QFontMetrics& metrics, std::string_view text);

}  // namespace vexlor
