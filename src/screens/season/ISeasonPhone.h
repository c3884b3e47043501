#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// A page of the season's telephone. While it is on top the telephone has its class, which says how high it is.
class ISeasonPhonePage {
 public:
  virtual ~ISeasonPhonePage() = default;
  virtual std::string_view SeasonPhoneClass() const = 0;
};

// The telephone, for the pages in it.
class ISeasonPhone {
 public:
  static ISeasonPhone* Around(const Engine::VisualElement& page) { return page.GetFirstAncestor<ISeasonPhone>(); }

  virtual ~ISeasonPhone() = default;
  virtual void Push(Ref<UIView> page) = 0;
  virtual void Pop() = 0;
  [[nodiscard]] virtual Connection Disable() = 0;  // takes no input as long as it is open
};

}  // namespace Vaziza::UI
