/*
 * Spreads one text field over several search pages in tabs. Bind first collects the pages and then
 * gives them to the tab view, for which this class is the provider. A change of the text and a
 * change of the tab both end in UpdatePage, which sends the current text to the selected page. The
 * others keep their older query until they are selected.
 */
#include "screens/places/search/UIUniversalSearch.h"

#include "core/Log.h"
#include "l10n/strings/screens/places/search.h"
#include "screens/places/search/UIPlacesSearch.h"
#include "ui/VisualTreeFactory.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUniversalSearch, UINavigationView)
VIEW_CLASS(UIDirectorySearch, UIUniversalSearch)

Ref<UIUniversalSearch> UIUniversalSearch::Instantiate(Tab tab) {
  auto search = UIView::Instantiate<UIUniversalSearch>();
  const auto found = std::ranges::find(search->_pages, tab, &Page::tab);
  // The index is the place in _pages, not the value of the enum: Rooms is 1 after Users, but 0 in
  // a list without Users. A tab that is not in the list leaves the selection as it is.
  if (found != search->_pages.end()) search->_searchTabs->SetPage(static_cast<int>(found - search->_pages.begin()));
  return search;
}

void UIUniversalSearch::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_cancel, [this] { ClosePopupOrNavigateBack(*this); });
  AddPages();

  _searchTabs->SetProvider(this);
  // The pages belong to _pages and are disposed of in OnDispose; the tab view must not do it
  // earlier.
  _searchTabs->PageView().ShouldDisposePages = false;
  // Comes after AddPages and SetProvider, since the count is that of _pages and the views are
  // asked of this object.
  _searchTabs->PerformUpdates([this] { _searchTabs->AddPages(static_cast<int>(_pages.size())); });
  _search->RegisterCallback<Engine::ChangeEvent<std::string>>([this] { UpdatePage(); }).Keep();
  _search->ShowPlaceholderOnEmptyFocus = true;  // it says what one finds here
  _search->BlurOnReturn();
  _searchTabs->RegisterCallback<PageChanged>([this](PageChanged& event) {
    if (event.NewPage >= 0) Log::Info("UniversalSearch.Tab.{}", NameOf(_pages[event.NewPage].tab));
    UpdatePage();
  }).Keep();
}

void UIUniversalSearch::AddPages() {
  // The order of these calls is the order of the tabs.
  AddPage(Tab::Users, InstantiateByName("UIUserSearch"));
  AddPage(Tab::Rooms, UIView::Instantiate<UIRoomsSearch>());
  AddPage(Tab::Hashtags, InstantiateByName("UIHashtagSearch"));
  AddPage(Tab::Items, InstantiateByName("UIItemsSearch"));
  AddWorlds();
}

void UIDirectorySearch::AddPages() {
  AddPage(Tab::Rooms, UIView::Instantiate<UIRoomsSearch>());
  AddWorlds();
}

void UIUniversalSearch::AddWorlds() {
  auto worlds = UIView::Instantiate<UIWorldsSearch>();
  // The tag goes into the field, so it is searched for like a typed text.
  worlds->OnTagSelected = [this](auto& tag) { _search->SetValue(tag); };
  AddPage(Tab::Worlds, std::move(worlds));
}

void UIUniversalSearch::AddPage(Tab tab, Ref<UIView> view) {
  // Views made by name have a type unknown here. One that is no ISearchPage, or null, gets no tab,
  // and UpdatePage can rely on the rest.
  if (dynamic_cast<ISearchPage*>(view.get())) _pages.push_back({tab, std::move(view)});
}

std::string UIUniversalSearch::TabTitleForPage(int pageIndex) {
  switch (_pages.at(pageIndex).tab) {
    case Tab::Users: return Strings::users;
    case Tab::Rooms: return Strings::rooms;
    case Tab::Hashtags: return Strings::hashtags;
    case Tab::Items: return Strings::items;
    case Tab::Worlds: return Strings::worlds;
  }
  return {};
}

// A page searches only while it is shown, and catches up when it comes.
void UIUniversalSearch::UpdatePage() {
  const int index = _searchTabs->PageIndex();
  // Negative while no page is selected.
  if (index < 0) return;
  _search->SetPlaceholderText(TabTitleForPage(index));
  dynamic_cast<ISearchPage&>(*_pages[index].view).UpdateQuery(_search->Value());
}

void UIUniversalSearch::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!std::exchange(_hasHadFocus, true)) _search->Focus();  // who comes back doesn't want the keyboard
}

bool UIUniversalSearch::DuplicatesView(const UINavigationView& other) const {
  // UIDirectorySearch derives from this class, so the two kinds count as duplicates of each other
  // as well.
  return dynamic_cast<const UIUniversalSearch*>(&other) != nullptr;
}

void UIUniversalSearch::OnDispose() {
  UINavigationView::OnDispose();
  // Before the pages are disposed of, so that the tab view no longer asks for them.
  _searchTabs->SetProvider(nullptr);
  for (auto& page : _pages) page.view->Dispose();
}

}  // namespace Vaziza::UI
