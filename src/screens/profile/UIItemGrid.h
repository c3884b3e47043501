#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
class User;
}

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UICollectionLayout;
class UICollectionPagedProvider;
class UINavigationView;

// Items in a grid: what somebody displays, wishes for, has designed or could display.
class UIItemGrid : public UIView {
  VIEW(UIItemGrid)

 public:
  static Ref<UIItemGrid> Showcase(const Ref<User>& owner);
  static Ref<UIItemGrid> Wishlist(const Ref<User>& owner);
  static Ref<UIItemGrid> DesignedItems(const std::string& userId);
  static Ref<UINavigationView> MakePage(LocalizedString title, const Ref<UIItemGrid>& grid);
  static Ref<UICollectionLayout> MakeLayout();  // of items: more to a line on wide pages, none larger
  void Reset() override;

 private:
  static Ref<UIItemGrid> Instantiate(Ref<UICollectionPagedProvider> provider);

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  Ref<UICollectionPagedProvider> _provider;
  std::vector<Connection> _listening;
};

void OpenItemInfo(const Ref<const GameItem>& item, const Ref<User>& displayedBy = nullptr);

}  // namespace Vaziza::UI
