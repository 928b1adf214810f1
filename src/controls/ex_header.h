#pragma once

#include <QHeaderView>
#include <QIcon>
#include <functional>
#include <vector>

class QStandardItemModel;

namespace vexlor {

enum TMark { mkNone, mkAscend, mkDescend };
// How these look: outlined with light and shadow, in one colour, or as the desktop draws them.
enum TMarkType { mt3D, mtFlat, mtOS };
// How the sections that size themselves share the width that the others leave: equally; equally, behind one whose width
// changes; or in the proportions that the user gave them.
enum TAutoSizeMode { asStandard, asExtend1, asExtend2 };

struct TExSection {
  QString Text = {};
  int Width = 50;
  int MinWidth = 0;
  int MaxWidth = 10000;
  bool AutoSize = false;
  bool AllowClick = true;  // can also be moved
  Qt::Alignment Alignment = Qt::AlignLeft | Qt::AlignVCenter;
  TMark Mark = mkNone;
  QIcon Image = {};
};

// The column header of the program's lists. Sections keep their index; their columns are their places from the left,
// which the user can change by dragging.
class TExHeader : public QHeaderView {
 public:
  explicit TExHeader(QWidget* parent = nullptr);

  int Add(const TExSection& section);
  int Count() const { return static_cast<int>(sections_.size()); }
  const TExSection& Section(int index) const { return sections_[index]; }
  void SetText(int index, const QString& text);
  void SetMark(int index, TMark mark);
  void SetMarkType(TMarkType type);
  void SetImage(int index, const QIcon& image);

  int Width(int index) const { return sectionSize(index); }
  void SetWidth(int index, int width);
  // From the left edge; 0 while the section isn't shown.
  int Left(int index) const { return isSectionHidden(index) ? 0 : sectionPosition(index); }
  int Right(int index) const { return Left(index) + Width(index); }

  // -1 hides the section.
  int Column(int index) const;
  void MoveColumn(int index, int column);
  int SectionOfColumn(int column) const;

  TAutoSizeMode AutoSizeMode() const { return autoSizeMode_; }
  void SetAutoSizeMode(TAutoSizeMode mode);
  // Columns up to this one stay where they are; -1 for none.
  int FixColumn = -1;

  std::function<void(int index)> OnSectionClick;
  std::function<void(int index)> OnSectionResize;
  std::function<void(int index)> OnDividerDblClick;
  std::function<void()> OnColumnChange;

 protected:
  void changeEvent(QEvent* event) override;
  void initStyleOptionForIndex(QStyleOptionHeader* option, int index) const override;
  void mousePressEvent(QMouseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  std::vector<int> ShownColumns() const;  // section indexes
  void Resized(int index, int width);
  void Moved(int index, int column);
  // Shares the width behind this column out, -1 for all of it.
  void AdjustWidth(int anchorColumn);
  int CheckedWidth(int index, int width) const;

  QStandardItemModel* model_;
  std::vector<TExSection> sections_;
  std::vector<double> shares_;  // of the width from the section on, with all that size themselves behind it
  TAutoSizeMode autoSizeMode_ = asStandard;
  bool adjusting_ = false;
};

}  // namespace vexlor
