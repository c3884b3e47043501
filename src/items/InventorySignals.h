#pragma once

namespace Vaziza {

class ClothingItem;
class GameItem;
struct InventoryCollection;
struct InventoryView;

// What happens to the things that the user owns.
namespace Signals {

struct InventoryUpdated {
  bool Initial = false;  // it has just been loaded
};
struct RewardReceived {  // the servers gave something, or took it: then the amount is below 0
  std::vector<Ref<const GameItem>> Items;
  fbs::networking::socket::notification::InventoryChangeSource ChangeSource;
};
struct ItemDeleted {  // sold back, or thrown away
  Ref<const GameItem> Item;
};
struct SelectedStyleChanged {
  Ref<Vaziza::ClothingItem> ClothingItem;
};

struct FavoritesCollectionUpdated {
  std::vector<Ref<const GameItem>> Items;
  bool SetFavorite;  // or no longer
};
struct HiddenCollectionUpdated {
  std::vector<Ref<const GameItem>> Items;
  bool SetHidden;  // or no longer
};
struct InventoryCollectionCreated {};
struct InventoryCollectionUpdated {  // as far as the servers told
  Ref<const InventoryCollection> UpdateCollection;
  Ref<const InventoryView> UpdatedView;
};
struct InventoryCollectionDeleted {
  std::string Id;
};

struct ItemPinStatusUpdated {};
struct ShowcaseItemPinnedStatusChange {
  Ref<const GameItem> Item;
};

struct BackpackUpdated {};          // what is gathered while an event lasts
struct ActiveBoostItemsUpdated {};  // what gives more points in an event

// What the user has chosen in an OpenItemPicker, for whoever gave it that token.
struct AddToGrab {  // that others may win, as many of each as chosen
  std::vector<Ref<const GameItem>> Items;
  std::string Token{};
};
struct MarketplaceItemPicked {  // one copy
  Ref<const GameItem> Item;
  std::string Token{};
};
struct UserGrabItemQuantityUpdate {
  Ref<const GameItem> Item;
  int32_t NewAmount;
};

}  // namespace Signals

}  // namespace Vaziza
