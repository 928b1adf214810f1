#pragma once

#include <QString>
#include <functional>
#include <set>

class QWidget;

namespace vexlor {

// Widgets that keep their own look.
using ExcludedWidgets = std::set<const QWidget*>;

// For tool tips that show a text as it is written, whatever Qt would take for markup.
QString HintText(const QString& text);

// Every dialog's constructor calls these on itself, the font first; the one for tabs when it has any.

// Gives the form the font that is set for dialogs, or the first installed of those made for them, no smaller than the
// desktop's letters. False when none of them is installed and the form keeps its own. Where the screen has no room for
// it, the form scrolls.
bool SetDialogFont(QWidget& form);
// Apply the environment's colours for input fields and for tabs to the form and all in it.
void ApplyForceWhiteSpace(QWidget& form, const ExcludedWidgets& excluded = {});
void ApplyForceColorTabControls(QWidget& form, const ExcludedWidgets& excluded = {});

// What the two above do; the main window, which knows the settings, gives it.
using ApplyLook = std::function<void(QWidget& form, const ExcludedWidgets& excluded)>;
void SetDialogLook(ApplyLook forceWhiteSpace, ApplyLook forceColorTabControls);

}  // namespace vexlor
