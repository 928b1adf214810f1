#pragma once

#include <QRect>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/settings_store.h"
#include "platform/known_by_number.h"

namespace vexlor {

// Sheets go no further, in either direction.
inline constexpr int mostPlace = 32767;
inline QPoint WithinReach(QPoint place) {
  return {std::clamp(place.x(), -mostPlace, mostPlace), std::clamp(place.y(), -mostPlace, mostPlace)};
}

// Boxes and arrows are known by a GUID, and sources carry that of a box. Whatever follows it doesn't count.
std::string ToChartId(std::string_view text);

// Stores a value unless it reads like that already, so that nothing is changed without need.
void Store(TORVConfigElement& element, std::string_view name, int value, int standard);
void Store(TORVConfigElement& element, std::string_view name, bool value, bool standard);
void Store(TORVConfigElement& element, std::string_view name, std::string_view value, std::string_view standard = "");

// A box or an arrow of a sheet. What is stored of it stands in its element alone; the order of the elements is that in
// which they are drawn.
class ChartItem : public KnownByNumber {
 public:
  TORVConfigElement& Element() const { return element_; }
  const std::string& GetUuid() const { return element_.Caption(); }
  int GetIndex() const { return element_.GetIndex(); }
  void BringToFront();
  void SendToBack();

  bool GetSelected() const { return selected_; }
  void SetSelected(bool selected) { Set(selected_, selected); }
  // Unless it lies behind a hidden arrow.
  bool IsVisible() const { return visible_; }
  void SetVisible(bool visible) { Set(visible_, visible); }

  // It looks different now.
  void Changed() { changed_ = true; }
  bool IsChanged() const { return changed_; }
  // Its place as it was painted last.
  const QRect& SeenAt() const { return seenAt_; }
  void Seen(const QRect& place) {
    seenAt_ = place;
    changed_ = false;
  }

 protected:
  explicit ChartItem(TORVConfigElement& element) : element_(element) {}

  // Somebody may have written a text in place of the number into the project's file.
  int Number(std::string_view name, int standard) const {
    const TORVConfigValue* value = element_.GetValueByName(name);
    return value && value->Type() != ConfigType::String ? value->GetInteger() : standard;
  }
  bool Flag(std::string_view name, bool standard) const { return Number(name, standard) != 0; }
  template <class... Value>
  void SetValue(std::string_view name, Value... value) {
    Store(element_, name, value...);
    Changed();
  }
  void Set(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) Changed();
  }

 private:
  TORVConfigElement& element_;
  bool selected_ = false;
  bool visible_ = true;
  bool changed_ = true;
  QRect seenAt_;
};

// The boxes, or the arrows, of a sheet.
template <class T>
class ChartItems : public KnownByNumber {
 public:
  ChartItems(const ChartItems&) = delete;
  ChartItems& operator=(const ChartItems&) = delete;

  TORVConfigElement& Element() const { return element_; }
  int Count() const { return element_.GetChildCount(); }
  T* Get(int index) const { return static_cast<T*>(element_.GetChild(index)->Data); }
  T* Find(std::string_view id) const {
    const TORVConfigElement* element = element_.GetChildByCaption(ToChartId(id));
    return element ? static_cast<T*>(element->Data) : nullptr;
  }
  // From the lowest to the topmost.
  std::vector<T*> All() const {
    std::vector<T*> items;
    items.reserve(static_cast<std::size_t>(Count()));
    for (TORVConfigElement* element : element_.Children()) items.push_back(static_cast<T*>(element->Data));
    return items;
  }

  // Whether all of them are still there: scripts may run while a dialog is open.
  bool Have(const std::vector<T*>& items) const {
    const std::vector<T*> all = All();
    return std::ranges::all_of(items, [&](const T* item) { return std::ranges::count(all, item) > 0; });
  }

  // From the topmost down.
  std::vector<T*> EnumSelected() const {
    std::vector<T*> items = All();
    std::erase_if(items, [](const T* item) { return !item->GetSelected(); });
    std::ranges::reverse(items);
    return items;
  }
  T* GetFirstSelected() const {
    for (int i = Count() - 1; i >= 0; --i)
      if (Get(i)->GetSelected()) return Get(i);
    return nullptr;
  }
  void ClearSelected() const {
    for (T* item : All()) item->SetSelected(false);
  }
  void LoadSelection(const TORVConfigElement& desktop) const;
  void SaveSelection(TORVConfigElement& desktop) const;

  // Where items have been that are there no more.
  std::vector<QRect> TakeGone() { return std::exchange(gone_, {}); }

 protected:
  explicit ChartItems(TORVConfigElement& element) : element_(element) {}
  ~ChartItems() {
    for (TORVConfigElement* element : element_.Children())
      delete static_cast<T*>(std::exchange(element->Data, nullptr));
  }
  // A new element, or a copy of that of another item, and the item that stands at it.
  template <class Make>
  T* Add(const std::string& id, const TORVConfigElement* like, Make make) {
    TORVConfigElement& element = *element_.AddChild(id);
    auto undo = qScopeGuard([&] { element_.DeleteChildObject(&element); });
    if (like) element.CopyFrom(*like, false);
    T* item = make(element);
    undo.dismiss();
    return item;
  }
  // Takes it out of the project, too.
  void Destroy(T* item) {
    TORVConfigElement& element = item->Element();
    gone_.push_back(item->SeenAt());
    delete item;
    element.Data = nullptr;
    element_.DeleteChildObject(&element);
  }

 private:
  TORVConfigElement& element_;
  std::vector<QRect> gone_;
};

std::vector<std::string> StoredSelection(const TORVConfigElement& desktop);

template <class T>
void ChartItems<T>::LoadSelection(const TORVConfigElement& desktop) const {
  ClearSelected();
  for (const std::string& id : StoredSelection(desktop))
    if (T* item = Find(id)) item->SetSelected(true);
}

template <class T>
void ChartItems<T>::SaveSelection(TORVConfigElement& desktop) const {
  std::string ids;
  for (const T* item : All())
    if (item->GetSelected()) ids += item->GetUuid() + "\r\n";
  Store(desktop, "SelectedList", ids);
}

}  // namespace vexlor
