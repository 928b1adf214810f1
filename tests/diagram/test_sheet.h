/*
 * Builds a real sheet from a line of words and turns a sheet back into such a line, so that tests
 * can state and compare whole diagrams as strings. The constructor makes boxes and arrows in the
 * order of the words and then works out what is visible; Text reads the present state of its own
 * or another sheet. Boxes are found by an id made from their caption, so a box must come before
 * the arrows that name it.
 */
#pragma once

#include <QApplication>

#include "diagram/sheets.h"
#include "platform/text.h"

namespace vexlor {

// A diagram of one sheet, written and read as text: "a 16,16 b 160,16 a>b", with all boxes 81 by 25. A star marks what
// is selected, "a>b:100,50" has a bend point, "a-b" is hidden, and brackets are around what isn't shown.
class TestSheet {
 public:
  // The order of these members matters: the sheets are built on the two configurations, and the
  // sheet is made by the sheets.
  TORVConfigFile project, environment;
  TChartSheets sheets{*project.GetElement("Sheets", true), environment};
  TChartSheet& sheet = *sheets.Create("sheet");

  explicit TestSheet(const std::string& text = "") {
    const QStringList words = QString::fromStdString(text).split(u' ', Qt::SkipEmptyParts);
    for (int i = 0; i < words.size(); ++i) {
      QString word = words[i];
      const bool selected = word.endsWith(u'*');
      if (selected) word.chop(1);
      // A word with ">" or "-" in it is an arrow, so captions can't contain these characters.
      const qsizetype arrow = word.indexOf(QRegularExpression(u"[>-]"_s));
      ChartItem* item = nullptr;
      if (arrow < 0) {
        TChartObject* box = sheet.Objects().Create(IdOf(word));
        box->SetCaption(FromUnicode(word));
        // The position is the word after the caption and is used up here; a box must not be given
        // without one.
        const QStringList place = words[++i].split(u',');
        box->SetBounds({place[0].toInt(), place[1].toInt(), 81, 25});
        item = box;
      } else {
        const QString dest = word.mid(arrow + 1).section(u':', 0, 0);
        TChartConnection* made = sheet.Connections().Create(Box(word.left(arrow)), Box(dest));
        made->SetHidden(word[arrow] == u'-');
        std::vector<QPoint> points;
        // "a>b:50,60:70,80" has the destination "b" and leaves "50,60:70,80", which gives the
        // points (50, 60) and (70, 80).
        for (const QString& point : word.section(u':', 1).split(u':', Qt::SkipEmptyParts))
          points.emplace_back(point.section(u',', 0, 0).toInt(), point.section(u',', 1).toInt());
        made->SetPoints(points);
        item = made;
      }
      item->SetSelected(selected);
    }
    sheet.UpdateVisibility();
  }

  // Only the first character counts: "a" is 0x61, so its id ends in 61. Two boxes on a sheet
  // therefore need different first characters.
  static std::string IdOf(const QString& caption) {
    return "00000000-0000-0000-0000-0000000000" + QByteArray::number(caption[0].unicode(), 16).toStdString();
  }
  TChartObject* Box(const QString& caption) const { return sheet.Objects().Find(IdOf(caption)); }

  std::string Text(const TChartSheet* other = nullptr) const {
    const TChartSheet& shown = other ? *other : sheet;
    QStringList words;
    const auto add = [&](const ChartItem& item, QString word) {
      if (item.GetSelected()) word += u'*';
      // Brackets show the visibility as it was last worked out, after the star has been added: a
      // hidden selected box would be "[a*]".
      words += item.IsVisible() ? word : u"["_s + word + u"]"_s;
    };
    for (const TChartObject* box : shown.Objects().All()) {
      const QRect bounds = box->Bounds();
      add(*box, ToUnicode(box->GetCaption()));
      words += u"%1,%2"_s.arg(bounds.x()).arg(bounds.y());
      if (bounds.size() != QSize(81, 25)) words += u"%1x%2"_s.arg(bounds.width()).arg(bounds.height());
    }
    for (const TChartConnection* arrow : shown.Connections().All()) {
      // An arrow that has lost an end is written with "?" there.
      const auto name = [](const TChartObject* box) { return box ? ToUnicode(box->GetCaption()) : u"?"_s; };
      QString word = name(arrow->Source()) + (arrow->GetHidden() ? u"-"_s : u">"_s) + name(arrow->Dest());
      for (const QPoint point : arrow->Points()) word += u":%1,%2"_s.arg(point.x()).arg(point.y());
      add(*arrow, word);
    }
    return words.join(u' ').toStdString();
  }
};

}  // namespace vexlor
