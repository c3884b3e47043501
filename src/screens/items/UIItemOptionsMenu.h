#pragma once
#include "items/ItemInfoConfiguration.h"
#include "screens/items/GetFromOtherPlaceConfig.h"

namespace Vaziza {
class Item;
}

namespace Vaziza::UI {

// All that the user can do with an item, in a menu. What one can't do is not in it.
struct UIItemOptionsMenu {
  using Action = std::function<void()>;

  ItemInfoMode Mode;
  Ref<const GameItem> Item;
  std::optional<bool> IsOnWishlist{};  // none: nobody knows yet
  bool IsInLocalUserShowcase = false;  // it is open from there
  bool IsInShowcase = false;
  std::optional<GetFromOtherPlaceConfig> FromOtherPlace{};
  Action Recycle{}, ToggleWishlist{}, Preview{}, MessageUser{}, AddToShowcase{}, RemoveFromShowcase{}, RenamePet{},
      AddToMarketplace{}, Share{};
  Action AddToCollection{}, RemoveFromCollection{}, Hide{};  // these may be none

  void Open(const Ref<Engine::VisualElement>& origin) const;  // nothing, if there is nothing that can be done
};

}  // namespace Vaziza::UI
