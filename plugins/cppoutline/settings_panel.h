#pragma once

#include <span>

#include "../vexlor_plugin.h"
#include "outline.h"

class QWidget;

// The settings by the names under which they are stored, with their captions.
struct Switch {
  const char* name;
  bool Outline::Options::*option;
  const char16_t* caption;
};
struct WordList {
  const char* name;
  Words Outline::Options::*option;
  const char* usual;  // divided by ";"
  const char16_t* caption;
};
std::span<const Switch> Switches();
std::span<const WordList> WordLists();

// Shows them in a panel of the editor's, and stores them when it is left.
void EnterSettings(QWidget* panel, VXConfig* settings);
void LeaveSettings(VXConfig* settings);
