#pragma once

namespace Vaziza::UI {

// A page that has a say in how the tabs of the main screen look while it is on top.
class ITabsUpdater {
 public:
  virtual ~ITabsUpdater() = default;
  virtual bool SetTabsToNoLightmode() const = 0;

  static void UpdateTabsAppearance() { AppearanceChanged.Send(); }  // call it when the page is displayed
  inline static Event<> AppearanceChanged;                          // for the main screen
};

}  // namespace Vaziza::UI
