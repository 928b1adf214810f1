/*
 * Gives dialogs' input fields the colours of the text, and tab bars those of the documents' tabs,
 * when the settings ask for it. BindDialogLook() registers two functions that read the settings
 * anew at every call, walk the form with ForAll() and take their changes back when switched off.
 * The main window's tab bars follow when settings are applied. ListPalette() stands apart and only
 * builds a palette.
 */
#include "workbench/dialog_colours.h"

#include <QPainter>
#include <QProxyStyle>
#include <QStyleOptionTab>

#include "documents/editor_props.h"
#include "documents/host.h"
#include "editor/editor_font.h"
#include "editor/editor_options.h"
#include "editor/settings_set.h"
#include "foundation/dialog_look.h"
#include "platform/fonts.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"
#include "workbench/tab_strip.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// What is excluded keeps its look together with all in it. A box to choose from hands its colours on to its field; its
// list may be drawn as a menu, where the text could not be read in them.
void ForAll(QWidget& widget, const ExcludedWidgets& excluded, const std::function<void(QWidget&)>& apply) {
  // Returning before the children are visited is what spares the whole subtree.
  if (excluded.contains(&widget)) return;
  if (!qobject_cast<QComboBox*>(&widget))
    for (QObject* child : widget.children())
      if (child->isWidgetType()) ForAll(static_cast<QWidget&>(*child), excluded, apply);
  apply(widget);
}

template <class... Types>
bool IsOneOf(QWidget& widget) {
  // qobject_cast accepts derived classes too, so a QListWidget counts as a QListView.
  return (qobject_cast<Types*>(&widget) || ...);
}

// Other tabs drawn in the colours of the documents' tabs.
class DocumentTabStyle : public QProxyStyle {
 public:
  // QWidget::setStyle() takes no ownership, so the application object is made to delete the style.
  DocumentTabStyle() { setParent(qApp); }

  std::array<QColor, TabColourCount> Colours;

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
    if (!tab || (element != CE_TabBarTabShape && element != CE_TabBarTabLabel))
      return QProxyStyle::drawControl(element, option, painter, widget);
    const bool active = tab->state & State_Selected;
    if (element == CE_TabBarTabLabel) {
      QStyleOptionTab label = *tab;
      label.palette.setColor(QPalette::WindowText, Colours[TabFront]);
      return QProxyStyle::drawControl(element, &label, painter, widget);
    }
    QLinearGradient face(tab->rect.topLeft(), tab->rect.bottomLeft());
    face.setColorAt(0, Colours[active ? ActiveTabBack : TabBack]);
    face.setColorAt(1, Colours[active ? ActiveTabGradation : TabGradation]);
    painter->fillRect(tab->rect, face);
    painter->setPen(active ? Colours[ActiveTabFront] : tab->palette.color(QPalette::Mid));
    // A one pixel pen draws a rectangle one pixel wider and higher than its size. For a tab of 100
    // by 20 the outline is therefore made 99 by 19, which stays inside.
    painter->drawRect(tab->rect.adjusted(0, 0, -1, -1));
  }
};

}  // namespace

QPalette ListPalette(const Workbench& workbench) {
  QPalette palette;
  // With the option off the palette has no colour set, so a widget given it keeps its inherited
  // ones.
  if (!ColourOptions(workbench.settings.Environment()).ForceWhiteSpace) return palette;
  const TEditorProp& text = workbench.documents.editorProps.DefProp;
  const TFountainColor& selection = *text.View->Colors->Select;
  palette.setColor(QPalette::Text, ToQColor(text.Font.Color));
  palette.setColor(QPalette::Base, ToQColor(text.Color));
  palette.setColor(QPalette::HighlightedText, ToQColor(selection.Color));
  palette.setColor(QPalette::Highlight, ToQColor(selection.BkColor));
  return palette;
}

// The functions keep references to `settings` and `documentTabs`, which therefore have to outlive
// every later use of the look.
void BindDialogLook(Settings& settings, const TAppTabControl& documentTabs) {
  auto whiteSpace = [&settings](QWidget& form, const ExcludedWidgets& excluded) {
    const ColourOptions colours(settings.Environment());
    const bool on = colours.ForceWhiteSpace && colours.ForceWhiteSpaceDialogToo;
    const EditorFontOptions normal(settings.Environment(), false);
    // These stay empty when the option is off; setting them then takes back the colours and the
    // font of an earlier call.
    QPalette fields, choices;
    QFont font;
    if (on) {
      // Fields that can't be used look as they always do.
      for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive}) {
        for (QPalette* palette : {&fields, &choices}) {
          palette->setColor(group, QPalette::Text, ToQColor(colours.Front));
          palette->setColor(group, QPalette::Base, ToQColor(colours.Back));
        }
        // A box to choose from is drawn as a button.
        choices.setColor(group, QPalette::ButtonText, ToQColor(colours.Front));
        choices.setColor(group, QPalette::Button, ToQColor(colours.Back));
      }
      const std::string& kanjiName = normal.KanjiName;
      font =
          ToQFont({.Name = ValidKanjiFontName(kanjiName.empty() ? normal.Name : kanjiName), .Size = normal.Size}, true);
    }
    ForAll(form, excluded, [&](QWidget& widget) {
      const bool memo = IsOneOf<QTextEdit, QPlainTextEdit>(widget);
      if (!memo && !IsOneOf<QListView, QTreeView, QTableView, QLineEdit, QComboBox>(widget)) return;
      widget.setPalette(IsOneOf<QComboBox>(widget) ? choices : fields);
      if (memo) widget.setFont(font);
    });
  };
  auto tabs = [&](QWidget& form, const ExcludedWidgets& excluded) {
    const bool on = ColourOptions(settings.Environment()).ForceColorAnotherTabControls;
    // One style serves all tab bars, so new colours reach those styled earlier at their next
    // painting. The QPointer turns null when the application deletes the style.
    static QPointer<DocumentTabStyle> style;
    if (on && !style) style = new DocumentTabStyle;
    // `on` also guards the access: until the option is first used, `style` is null.
    for (int i = 0; on && i < TabColourCount; ++i)
      style->Colours[i] = ToQColor(documentTabs.Colour(static_cast<TabColour>(i)));
    ForAll(form, excluded, [&](QWidget& widget) {
      // A null style gives the bar back to the application's style.
      if (IsOneOf<QTabBar>(widget)) widget.setStyle(on ? style.data() : nullptr);
    });
  };
  SetDialogLook(whiteSpace, tabs);
  // `tabs` is captured by copy, since the local one is gone by the time settings are applied.
  settings.OnApply([&documentTabs, tabs] {
    QWidget& window = *documentTabs.Strip().window();
    tabs(window, {window.findChild<QWidget*>(u"TabControl"_s)});  // which draws its tabs itself
  });
}

}  // namespace vexlor
