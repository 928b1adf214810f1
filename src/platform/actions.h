#pragma once

#include <QIcon>
#include <QObject>
#include <QPointer>
#include <QString>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/known_by_number.h"

class QKeyEvent;

namespace vexlor {

// A hot key as settings, scripts and plug-ins hold it: a virtual key number and these bits; 0 for none.
using TShortCut = std::uint16_t;
inline constexpr TShortCut scShift = 0x2000;
inline constexpr TShortCut scCtrl = 0x4000;
inline constexpr TShortCut scAlt = 0x8000;

// "Shift+Ctrl+S", the form in which hot keys are stored and shown; empty when the key has no name.
std::string ShortCutToText(TShortCut shortCut);
// Upper and lower case and the order of the modifiers don't matter; 0 when no key has that name.
TShortCut TextToShortCut(std::string_view text);
// 0 for key 0.
TShortCut ToShortCut(std::uint16_t key, Qt::KeyboardModifiers modifiers);
// What a key press stands for, whatever Shift makes of the key's character.
TShortCut ToShortCut(const QKeyEvent& event);

class TMenuItem;

// A command. Menus, buttons, keys, scripts and plug-ins run it and show its state; its name is what settings and
// scripts know it by.
class TAction : public QObject {
  Q_OBJECT

 public:
  explicit TAction(std::string name = {}, QObject* owner = nullptr);

  // What the command does. Runs only while the command is enabled.
  std::function<void()> OnExecute;
  // The same for scripts and plug-ins, who go on when it is done: whether it did its work. Few commands need it.
  std::function<bool()> OnCall;
  // Sets the enabled and checked states to what holds now.
  std::function<void(TAction& action)> OnUpdate;
  // The settings have given the command a place in a menu; `editorMenu` for all but the main menu's own entries.
  std::function<void(TMenuItem& item, bool editorMenu)> OnRegister;

  // Both return whether a handler ran. A command that nothing carries out yet is disabled by its update.
  bool Update();
  bool Execute();  // updates first
  // For scripts and plug-ins: whether the command did its work.
  bool Call();

  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  const QString& Caption() const { return caption_; }  // "&" marks the access key
  void SetCaption(const QString& caption) { Set(caption_, caption); }
  const QString& Category() const { return category_; }
  void SetCategory(const QString& category) { Set(category_, category); }
  // "short|long": the tool tip and the status line's text.
  const QString& Hint() const { return hint_; }
  void SetHint(const QString& hint) { Set(hint_, hint); }
  QString ShortHint() const { return hint_.section(u'|', 0, 0); }
  QString LongHint() const { return hint_.section(u'|', -1); }
  TShortCut ShortCut() const { return shortCut_; }
  void SetShortCut(TShortCut shortCut) { Set(shortCut_, shortCut); }
  int ImageIndex() const { return imageIndex_; }  // in the menu images; -1 for none
  void SetImageIndex(int index) { Set(imageIndex_, index); }
  bool Enabled() const { return enabled_; }
  void SetEnabled(bool on) { Set(enabled_, on); }
  bool Checked() const { return checked_; }
  void SetChecked(bool on) { Set(checked_, on); }
  bool Visible() const { return visible_; }
  void SetVisible(bool on) { Set(visible_, on); }
  std::intptr_t Tag() const { return tag_; }
  void SetTag(std::intptr_t tag) { tag_ = tag; }
  // A menu that hangs on the command's button on the tool bar. With `menuOnly` a click opens it instead of running the
  // command. Null takes it off.
  void SetDropDownMenu(TMenuItem* menu, bool menuOnly);
  std::shared_ptr<TMenuItem> DropDownMenu() const { return dropDownMenu_.lock(); }
  bool IsMenuOnly() const { return menuOnly_; }

 Q_SIGNALS:
  void Changed();

 private:
  template <class T>
  void Set(T& member, const T& value) {
    if (member == value) return;
    member = value;
    Q_EMIT Changed();
  }

  std::string name_;
  QString caption_, category_, hint_;
  TShortCut shortCut_ = 0;
  int imageIndex_ = -1;
  bool enabled_ = true;
  bool checked_ = false;
  bool visible_ = true;
  std::intptr_t tag_ = 0;
  std::weak_ptr<TMenuItem> dropDownMenu_;
  bool menuOnly_ = false;
};

// Commands in the order in which they were added. It owns them.
class TActionList {
 public:
  TAction& Add(std::unique_ptr<TAction> action);
  void Remove(const TAction* action);
  void Clear() { actions_.clear(); }
  const std::vector<std::unique_ptr<TAction>>& Actions() const { return actions_; }
  // The exact name; null when there is none.
  TAction* Find(std::string_view name) const;
  // Gives a command of this list what it does and when it can be used. The name must exist.
  TAction& Bind(std::string_view name, std::function<void()> execute, std::function<void(TAction&)> update = {});

 private:
  std::vector<std::unique_ptr<TAction>> actions_;
};

// An entry of a menu, and the menu below it. It is no widget: menus are shown from it, and its texts and states are
// those of its command unless it has its own. Items added by address belong to someone else, such as a script.
class TMenuItem : public KnownByNumber {
 public:
  explicit TMenuItem(TAction* action = nullptr) : action_(action) {}
  explicit TMenuItem(const QString& caption) : caption_(caption) {}
  virtual ~TMenuItem();
  TMenuItem(const TMenuItem&) = delete;
  TMenuItem& operator=(const TMenuItem&) = delete;

  std::string Name;
  std::intptr_t Tag = 0;
  bool RadioItem = false;
  bool Default = false;  // shown in bold
  // Without it a click runs the command.
  std::function<void(TMenuItem& item)> OnClick;
  // The menu below the item is about to show. An item that has this is a menu even while there is nothing in it.
  std::function<void(TMenuItem& item)> OnPopup;
  bool IsMenu() const { return OnPopup || !items_.empty(); }
  // Whoever shows the menu calls it first: the entries and the states of their commands are up to date then.
  void Prepare();
  // Expires with the item.
  std::weak_ptr<TMenuItem> Watch() const { return self_; }

  TAction* Action() const { return action_; }
  void SetAction(TAction* action) { action_ = action; }
  QString Caption() const { return caption_.isNull() && action_ ? action_->Caption() : caption_; }
  void SetCaption(const QString& caption) { caption_ = caption; }  // a null one is the command's again
  QString Hint() const { return hint_.isNull() && action_ ? action_->Hint() : hint_; }
  void SetHint(const QString& hint) { hint_ = hint; }
  TShortCut ShortCut() const { return action_ ? action_->ShortCut() : shortCut_; }
  void SetShortCut(TShortCut shortCut);
  // The command that the hot key runs.
  virtual const TAction* KeyAction() const { return action_; }
  int ImageIndex() const { return imageIndex_ < 0 && action_ ? action_->ImageIndex() : imageIndex_; }
  void SetImageIndex(int index) { imageIndex_ = index; }
  bool Enabled() const { return enabled_ && (!action_ || action_->Enabled()); }
  void SetEnabled(bool on) { enabled_ = on; }
  bool Checked() const { return action_ ? action_->Checked() : checked_; }
  void SetChecked(bool on);
  bool Visible() const { return visible_ && (!action_ || action_->Visible()); }
  void SetVisible(bool on) { visible_ = on; }
  bool IsSeparator() const { return !action_ && caption_ == u"-"; }

  TMenuItem* Parent() const { return parent_; }
  const std::vector<TMenuItem*>& Items() const { return items_; }
  int IndexOf(const TMenuItem* item) const;  // -1 when it is no item of this menu
  // Index -1 appends. The second takes an item that stays its owner's.
  TMenuItem& Insert(int index, std::unique_ptr<TMenuItem> item);
  void Insert(int index, TMenuItem& item);
  TMenuItem& Add(std::unique_ptr<TMenuItem> item) { return Insert(-1, std::move(item)); }
  TMenuItem& Add(TAction* action) { return Add(std::make_unique<TMenuItem>(action)); }
  TMenuItem& Add(const QString& caption) { return Add(std::make_unique<TMenuItem>(caption)); }
  // Takes the item out, and frees it when it belongs to the menu.
  void Delete(int index);
  void Clear();

  // Runs OnClick, else the command. Returns whether a handler ran.
  bool Click();

 private:
  void Attach(int index, TMenuItem& item, bool owned);

  QPointer<TAction> action_;
  QString caption_, hint_;
  TShortCut shortCut_ = 0;
  int imageIndex_ = -1;
  bool enabled_ = true;
  bool checked_ = false;
  bool visible_ = true;
  TMenuItem* parent_ = nullptr;
  bool ownedByParent_ = false;
  std::vector<TMenuItem*> items_;
  std::shared_ptr<TMenuItem> self_{this, [](TMenuItem*) {}};
};

}  // namespace vexlor
