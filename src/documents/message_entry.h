#pragma once

#include <QFont>
#include <array>
#include <memory>
#include <string>
#include <string_view>

class QPainter;

namespace vexlor {

struct DocumentHost;

// The widths of a font's characters, by which long lists of texts are measured without laying them out.
class TextWidths {
 public:
  explicit TextWidths(const QFont& font);
  const QFont& Font() const { return font_; }
  int Of(std::string_view text) const;
  // What a text of so many bytes can have at most.
  double Limit(std::size_t bytes) const { return static_cast<double>(bytes) * widestByte_; }

 private:
  QFont font_;
  std::array<float, 256> single_;
  float double_;
  float widestByte_;
};

// A line of text with a highlighted range and the place in a file that it speaks of: an entry of the message
// list, and a hit that is highlighted in a document. Several lists share one entry by counting references.
class TBoldMessageObject {
 public:
  // A line of 0 or less: the place is taken from the text, when someone asks for it. The maker holds the first
  // reference.
  TBoldMessageObject(DocumentHost& host, std::string text, int hitStart, int hitLength, std::string fileName, int line,
                     bool inSelectionColors);
  // For those that share the time and the memory of their texts, which are parts of `block`.
  TBoldMessageObject(DocumentHost& host, std::shared_ptr<const std::string> block, std::string_view text, int hitStart,
                     int hitLength, std::string fileName, int line, double timeStamp, bool inSelectionColors = true);
  TBoldMessageObject(const TBoldMessageObject&) = delete;
  TBoldMessageObject& operator=(const TBoldMessageObject&) = delete;

  void AddRef() { ++references_; }
  void Release();

  std::string_view Text() const { return text_; }
  // 1-based byte position of the highlighted range in the text.
  int HitStart() const { return hitStart_; }
  int HitLength() const { return hitLength_; }
  std::string GetHitText() const;
  const std::string& FileName() const {
    ResolveTagJump();
    return fileName_;
  }
  void SetFileName(std::string fileName) {
    ResolveTagJump();
    fileName_ = std::move(fileName);
  }
  // 1-based line at the time when the entry was made, and where that line is now.
  int Line() const {
    ResolveTagJump();
    return line_;
  }
  int GetCurrentLine() const;
  // Counted from 1, as compilers do; 0 when the text names none.
  int Column() const {
    ResolveTagJump();
    return column_;
  }
  double TimeStamp() const { return timeStamp_; }
  // Inside a selected row the hit is drawn in the colours of the selection.
  bool InSelectionColors() const { return inSelectionColors_; }

  int MeasureText(const TextWidths& normal, const TextWidths& bold) const;
  // Draws in the painter's pen with the line's top at y, and only what is in view. A hit that stands further to the
  // right than the given width comes nearer: what is before it in its line is left out. 0 shows all.
  void Draw(QPainter& painter, const TextWidths& normal, const TextWidths& bold, int x, int y, bool selected,
            int width) const;

 private:
  // The text before, in and after the highlighted range.
  std::array<std::string_view, 3> Parts() const;
  ~TBoldMessageObject() = default;
  void ResolveTagJump() const;

  DocumentHost& host_;
  double timeStamp_;
  mutable std::string fileName_;
  mutable int line_;
  mutable int column_ = 0;
  int hitStart_;
  int hitLength_;
  std::shared_ptr<const std::string> block_;  // holds the text
  std::string_view text_;
  int references_ = 1;
  bool inSelectionColors_;
  mutable bool resolved_;  // the place is known, or that there is none
};

// Hits on one long line share its text in the list, but not in a copy of it. Throws before that takes all memory.
void AppendToCopy(std::string& copy, std::string_view message);

}  // namespace vexlor
