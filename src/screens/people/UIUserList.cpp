/*
 * Builds a titled page around a provider of cells, with an area for links that stays hidden until
 * it holds one. The same provider serves the list and the pull to refresh, so pulling reloads what
 * the list shows.
 */
#include "screens/people/UIUserList.h"

#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISettingElement.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionPagedProvider.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserList, UINavigationView)

Ref<UIUserList> UIUserList::Instantiate(std::string title, Ref<UICollectionPagedProvider> provider) {
  auto page = UIView::Instantiate<UIUserList>();
  page->NavigationItem().SetTitle(std::move(title));
  page->_links->SetDisplay(false);
  // Takes its own reference before the next line moves the provider into the cells; the other way
  // round it would get an emptied one.
  page->_pullToRefresh->RefreshWith(provider);
  page->_cells->SetProvider(std::move(provider));
  return page;
}

void UIUserList::AddLink(LocalizedString title, std::function<void()> onPress) {
  auto link = Engine::Make<UISettingElement>();
  link->SetTitle(title);
  auto arrow = Engine::Make<VisualElement>();
  arrow->AddToClassList("icon-arrow");
  arrow->AddToClassList("setting__arrow");
  link->Add(arrow);
  BindPress(*link, std::move(onPress), {.effect = PressEffect::Highlight});
  _links->Add(link);
  // Undoes the hiding in Instantiate; with further links it changes nothing.
  _links->SetDisplay(true);
}

}  // namespace Vaziza::UI
