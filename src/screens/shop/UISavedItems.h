#pragma once
#include "commands/Items.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UICollectionCells;

// What the user has put aside: things, and looks of others.
class UISavedItems : public UINavigationView, public UITabPageViewProvider {
  VIEW(UISavedItems)

 public:
  enum class SavedMode { Default, Shop };  // where it was opened: in the shop nobody needs the way there
  using SavedTab = RouteToSavedItems::SavedTab;
  static Ref<UISavedItems> Instantiate(SavedMode mode, SavedTab tab = SavedTab::Items);
  bool DuplicatesView(const UINavigationView& other) const override { return dynamic_cast<const UISavedItems*>(&other); }

  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

 protected:
  void Bind() override;

 private:
  BIND(UITabPageView, _tabPageView);
  SavedMode _mode{};
};

class UISavedLooks : public UIView {
  VIEW(UISavedLooks)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void DiscoverLooks();

  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
