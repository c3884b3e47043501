#pragma once
#include "items/InventoryView.h"
#include "items/Spending.h"
#include "net/ISession.h"

namespace Vaziza {

struct AskWhether;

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
  Task<> RemoveItems(GameItems items, Ref<const InventoryCollection> collection);
  Task<std::vector<std::string>> GetAvailableCollectionIconsAsync();

  // What the user is asked before
  static AskWhether AboutHiding(size_t count);
  static AskWhether AboutRemoving(size_t count);

 private:
  Spending _changes;  // what got no answer is looked at anew

  INJECT(ISession, _session);
};

}  // namespace Vaziza
