/*
 * Builds a form of check boxes and text fields from two tables, which tie each stored setting to a
 * member of Outline::Options. EnterSettings fills a new panel from the configuration;
 * LeaveSettings writes its state back and destroys it. Widgets are found by their position in the
 * tables, so layout and storing both depend on the order there.
 */
#include "settings_panel.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QVBoxLayout>
#include <vector>

#include "../plugin_kit.h"

using namespace Qt::StringLiterals;

namespace {

using Options = Outline::Options;

constexpr Switch switches[] = {
    {"IncludePrototypes", &Options::IncludePrototypes, u"プロトタイプ宣言とインスタンスの定義"},
    {"IncludeImplements", &Options::IncludeImplements, u"プロセスコードの実体記述部"},
    {"AnalyzeClassAndStruct", &Options::AnalyzeClassAndStruct, u"クラス/構造体内部も解析する"},
    {"VerboseMemberStructure", &Options::VerboseMemberStructure, u"メンバの後にクラス/構造体名を明記する"},
    {"IncludeClassScopes", &Options::IncludeClassScopes, u"スコープも検出する"},
    {"IncludeBraceBrackets", &Options::IncludeBraceBrackets, u"クラス/構造体/ネームスペースの端点を明確にする"},
    {"AnalyzeProperty", &Options::AnalyzeProperty, u"BCC プロパティセクション(__property)を解析する"},
};
// The third column repeats as one string the words that Options starts with; the two have to be
// changed together.
constexpr WordList wordLists[] = {
    {"ExcludePrefix", &Options::ExcludePrefix, "", u"除外接頭辞:"},
    {"Namespace", &Options::Namespace, "namespace", u"ネームスペース:"},
    {"ClassAndStruct", &Options::ClassAndStruct, "class;struct;union", u"クラス/構造体:"},
};

class SettingsPanel : public QWidget {
 public:
  SettingsPanel(QWidget* parent, VXConfig* settings) : QWidget(parent) {
    const Options usual;
    for (const Switch& each : switches) {
      auto* box = new QCheckBox(QString::fromUtf16(each.caption));
      box->setObjectName(QString::fromLatin1(each.name) + u"CBox"_s);
      box->setChecked(_INTERFACE_ConfigReadBool(settings, each.name, usual.*each.option));
      boxes_.push_back(box);
    }
    for (const WordList& each : wordLists) {
      // The editor's texts are in CP932 and Qt is given UTF-8; Store converts the other way.
      const std::string words = kit::ReadString(settings, each.name, each.usual);
      auto* edit = new QLineEdit(QString::fromStdString(kit::Convert(words, "CP932", "UTF-8")));
      edit->setObjectName(QString::fromLatin1(each.name) + u"Ed"_s);
      edits_.push_back(edit);
    }
    // The widgets have no parent until they join this layout, which makes them children of the
    // panel, so they die with it.
    auto* rows = new QFormLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addRow(new QLabel(u"検出する見出し:"_s));
    const auto add = [&](int box, int indent) {
      auto* row = new QHBoxLayout;
      row->addSpacing(indent * 16);
      row->addWidget(boxes_[box]);
      rows->addRow(row);
    };
    const auto addEdit = [&](int edit) { rows->addRow(QString::fromUtf16(wordLists[edit].caption), edits_[edit]); };
    add(0, 1);
    add(1, 1);
    addEdit(0);
    add(2, 0);
    add(3, 1);
    add(4, 1);
    add(5, 0);
    addEdit(1);
    addEdit(2);
    add(6, 0);
    // Both are about the members of classes.
    for (const int member : {3, 4}) {
      // The signal comes only when the box changes, so the first state is set by hand. A disabled
      // box keeps its tick and is still stored.
      boxes_[member]->setEnabled(boxes_[2]->isChecked());
      connect(boxes_[2], &QCheckBox::toggled, boxes_[member], &QWidget::setEnabled);
    }
  }

  void Store(VXConfig* settings) const {
    for (std::size_t i = 0; i < boxes_.size(); ++i)
      _INTERFACE_ConfigWriteBool(settings, switches[i].name, boxes_[i]->isChecked());
    for (std::size_t i = 0; i < edits_.size(); ++i)
      _INTERFACE_ConfigWriteString(settings, wordLists[i].name,
                                   kit::Text(edits_[i]->text().toUtf8().constData()).c_str());
  }

 private:
  std::vector<QCheckBox*> boxes_;
  std::vector<QLineEdit*> edits_;
};

// Becomes null by itself when the parent destroys the panel, so neither function below deletes it
// twice.
QPointer<SettingsPanel> shown;

}  // namespace

std::span<const Switch> Switches() {
  return switches;
}
std::span<const WordList> WordLists() {
  return wordLists;
}

void EnterSettings(QWidget* panel, VXConfig* settings) {
  // A panel that is still there is dropped without being stored.
  delete shown;
  shown = new SettingsPanel(panel, settings);
  if (panel->layout()) {
    panel->layout()->addWidget(shown);
  } else {
    auto* layout = new QVBoxLayout(panel);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(shown);
  }
  // A child added to a parent that is already visible stays hidden until it is shown.
  shown->show();
}

void LeaveSettings(VXConfig* settings) {
  if (!shown) return;
  shown->Store(settings);
  delete shown;
}
