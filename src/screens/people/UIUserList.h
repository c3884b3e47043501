#pragma once
#include "l10n/LocalizedString.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UICollectionPagedProvider;
class UIPullToRefresh;

// A page with one list, whose provider says what is in it.
class UIUserList : public UINavigationView {
  VIEW(UIUserList)

 public:
  static Ref<UIUserList> Instantiate(std::string title, Ref<UICollectionPagedProvider> provider);
  void AddLink(LocalizedString title, std::function<void()> onPress);  // above the list

 private:
  BIND(VisualElement, _links);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
