/*
 * Declares a page that joins a text field, a tab view and a list of search pages, and is itself
 * the provider of the tab view; a derived class chooses other pages by overriding AddPages.
 */
#pragma once
#include "base/EnumNames.h"
#include "screens/places/search/ISearchPage.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UITextField;

// One field that searches everything there is, a page for each kind.
class UIUniversalSearch : public UINavigationView, public UITabPageViewProvider {
  VIEW(UIUniversalSearch)

 public:
  // A new value also needs a title in TabTitleForPage and a name in ENUM_NAMES below.
  enum class Tab { Users, Rooms, Hashtags, Items, Worlds };
  static Ref<UIUniversalSearch> Instantiate(Tab tab);

  // Hands out the view kept in _pages, the same one each time; an index outside the list throws.
  Ref<UIView> ViewForPage(int pageIndex) override { return _pages.at(pageIndex).view; }
  std::string TabTitleForPage(int pageIndex) override;
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  virtual void AddPages();
  void AddPage(Tab tab, Ref<UIView> view);
  void AddWorlds();
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  struct Page {
    Tab tab;
    // Implements ISearchPage, as AddPage has checked.
    Ref<UIView> view;
  };
  void UpdatePage();

  BIND(UITextField, _search);
  BIND(UIButton, _cancel);
  BIND(UITabPageView, _searchTabs);
  std::vector<Page> _pages;  // of what this client can search
  bool _hasHadFocus = false;
};

// The same for places alone.
class UIDirectorySearch : public UIUniversalSearch {
  VIEW(UIDirectorySearch)

 protected:
  void AddPages() override;
};
ENUM_NAMES(UIUniversalSearch::Tab, Users, Rooms, Hashtags, Items, Worlds)

}  // namespace Vaziza::UI
