#pragma once
#include "items/InventoryView.h"
#include "items/Spending.h"
#include "net/ISession.h"

namespace Vaziza {

// The user's things in groups. The servers have them; screens ask when they show some, and follow the signals.
class InventoryCollectionsManager final : public ModuleOf<InventoryCollectionsManager> {
 public:
  using GameItems = std::vector<Ref<const GameItem>>;
  struct Changed {  // as far as the servers told
    Ref<const InventoryCollection> Collection;
    Ref<const InventoryView> Items;
  };

  Task<std::vector<Ref<const InventoryCollection>>> GetInventoryCollectionsAsync();  // the special ones, too
  Task<Ref<const InventoryView>> GetInventoryCollectionDetailsAsync(Ref<const InventoryCollection> collection);
  Task<Changed> CreateInventoryCollectionAsync(std::string name, std::optional<std::string> iconUrl,
                                               std::optional<GameItems> items);
  // What is none stays as it is.
  Task<Changed> UpdateInventoryCollectionAsync(std::string id, std::optional<std::string> name,
                                               std::optional<std::string> iconUrl, std::optional<GameItems> added,
                                               std::optional<GameItems> removed);
  Task<> DeleteInventoryCollectionAsync(std::string id);
  Task<> SetItemsHidden(GameItems items, bool hidden);
  Task<std::vector<std::string>> GetAvailableCollectionIconsAsync();

  // Ask the user first, and say when they agreed; true: it was done.
  Task<bool> TryHideItems(GameItems items, std::function<void()> onBegin);
  Task<bool> TryRemoveItemsFromCollection(GameItems items, Ref<const InventoryCollection> collection, std::function<void()> onBegin);

 private:
  Spending _changes;  // what got no answer is looked at anew

  INJECT(ISession, _session);
};

}  // namespace Vaziza
