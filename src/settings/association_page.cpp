/*
 * Builds the options page that decides how documents from outside are opened. Its controls are
 * made through the page's fields, which tie each one to a setting, and two of the three ways to
 * open have a switch that is enabled only with them. A button leads to the file types or, with
 * modifier keys held, drops all associations.
 */
#include <QRadioButton>

#include "controls/dialog_buttons.h"
#include "documents/host.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "settings/file_types_dialog.h"
#include "settings/options_page.h"
#include "workbench/instance_options.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// Which instance opens documents that come from outside, and which of them the desktop gives to the program.
class AssociationPage : public OptionsPage {
 public:
  explicit AssociationPage(Workbench& workbench) {
    const InstanceOptions usual(NoSettings());
    auto* placement = new QGroupBox(u"ドキュメントの開き方"_s);
    auto* choices = new QVBoxLayout(placement);
    const auto add = [&](const QString& caption, const char* name) {
      auto* choice = new QRadioButton(caption);
      choice->setObjectName(QString::fromLatin1(name));
      choices->addWidget(choice);
      return choice;
    };
    // A switch that only matters with the choice above it.
    const auto addDependent = [&](QRadioButton* choice, QCheckBox* box) {
      auto* line = new QHBoxLayout;
      line->addSpacing(18);
      line->addWidget(box);
      choices->addLayout(line);
      // A new radio button is off, so the box starts disabled too. The connection is made before
      // fields.Choice gets the buttons, so that a later check of the choice enables the box.
      box->setEnabled(false);
      connect(choice, &QRadioButton::toggled, box, &QWidget::setEnabled);
    };
    auto* newProject = add(u"新規プロジェクトを作成して開く"_s, "AssociateDocNewProjectRBtn");
    addDependent(newProject,
                 fields.Switch(usual.NewProjectPreventDoubleCreate, u"新規プロジェクトの重複作成を阻止する"_s));
    auto* activeProject = add(u"直前にアクティブだったプロジェクトで開く"_s, "AssociateDocActiveProjectRBtn");
    auto* parentProject = add(u"親パスに位置するプロジェクトで開く"_s, "AssociateDocParentProjectRBtn");
    addDependent(parentProject,
                 fields.Switch(usual.ParentProjectForceOpen, u"プロジェクトが閉じていても強制的に開く"_s));
    // Values and buttons belong together by position, so both lists must keep the same order. The
    // buttons exclude each other because they share the group box as parent.
    fields.Choice(usual.DocumentPlacement, {"NewProject", "ActiveProject", "ParentProject"},
                  {newProject, activeProject, parentProject});

    auto* rows = MakeRows(this);
    rows->addRow(placement);
    rows->addRow(fields.Switch(usual.PreventDoubleStandup, u"Vexlor の二重起動を防止する"_s));
    // Looked up once, when the page is built; without that program there is no row for it.
    if (FileExists(GetProgramPath() + "switcher"))
      rows->addRow(fields.Switch(usual.VXSwitcherAutoStandup, u"必要に応じて VX Switcher を自動起動"_s));
    QPushButton* fileTypes = MakeButton(u"ファイル関連付けの設定..."_s, "FileTypesBtn", [this, &workbench] {
      constexpr Qt::KeyboardModifiers forget = Qt::ControlModifier | Qt::AltModifier;
      // Both keys have to be held, and further ones such as Shift don't matter. The form isn't
      // opened then.
      if ((QApplication::keyboardModifiers() & forget) == forget) return ForgetAllFileTypes();
      // The window is asked for at the click, when the page already stands in its dialog. The
      // workbench is held by reference and must outlive the page.
      TVexlorFileTypesForm(workbench.documents.editorProps, window()).exec();
    });
    fileTypes->setToolTip(HintText(u"<Ctrl>+<Alt>+<ｸﾘｯｸ> … すべての関連付けを抹消"_s));
    auto* line = new QHBoxLayout;
    line->addWidget(fileTypes);
    line->addStretch();
    rows->addRow(line);
  }
};

}  // namespace

std::unique_ptr<OptionsPage> MakeAssociationPage(Workbench& workbench) {
  return std::make_unique<AssociationPage>(workbench);
}

}  // namespace vexlor
