#pragma once
#include "core/OpenModule.h"
#include "core/Timers.h"
#include <unordered_set>

#include "items/IInventoryManager.h"
#include "items/Spending.h"
#include "net/ISession.h"

namespace Vaziza {

class CharacterInventoryItem;
class ContainerItem;
class CurrencyItem;
class Outfit;
class PetEntity;
class PetItem;
class SetItem;
struct ClothingEntity;
namespace Signals {
struct SessionMetadata;
}

// Loads what the user owns when a session begins, and follows the servers from there. Whoever buys, wins or gives away
// something tells it here: the servers only push what happens by itself.
//
//   if (InventoryManager::Instance()->HasItem(hat->Key())) ...
//   ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { ShowOwnedAmount(); });
//   TakeIn(rewards, {spent}, answer->wallet());  // what an answer brings and takes
class InventoryManager final : public OpenModuleOf<InventoryManager, IInventoryManager> {
 public:
  using GameItems = std::span<const Ref<const GameItem>>;
  static constexpr int PetInventoryEquipLimit = 24;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  Task<> WhenLoaded() const;  // what this session began with, or it can't be had; and all that has come since
  bool IsSure() const { return _areGoodsSure && _areBalancesSure; }  // the servers have told what there is
  void Reload();              // whatever became of what is under way
  void ReloadSoon() { _reloadingSoon.Start(); }  // once, however often somebody asks

  Ref<const ItemList> Items() const override;
  using IInventoryManager::Find;
  Ref<Item> Find(const ItemKey& key) const override;
  ItemList GetOwnedSetContents(const ItemKey& set) const override;

  // --- Changes. InventoryUpdated follows each of them once, also if it fails halfway.

  // The stack that it went to; none for what nobody owns. Throws if it is not known what it is.
  Ref<Item> AddItem(const GameItem& item);
  void AddItems(GameItems items);
  // What an answer brings and takes, each by itself: gives the stacks of what was added, without those that failed. An
  // answer that has a wallet counts the money among its goods in there: give it, or that counts twice. What nobody has
  // described yet comes as soon as the servers have: WhenLoaded.
  ItemList TakeIn(GameItems added, GameItems removed = {}, const fbs::user::Wallet* wallet = nullptr);
  void AddAmount(const CurrencyCost& cost);  // or takes it away, if it is below 0
  Ref<Item> RemoveItem(const GameItem& item);  // so many copies; none if there is no such stack
  void RemoveItems(GameItems items);
  void AddAndRemoveOptional(const GameItem* added, const GameItem* removed);
  void UpdateWallet(const fbs::user::Wallet* wallet) override;  // told with what else comes now, or soon

  // --- What the user does with them

  void UpdateItemsStarredStatus(std::span<const ItemKey> keys, bool isStarred);
  Task<> SetItemsFavoritedAsync(std::vector<Ref<const GameItem>> items, bool favorited);
  void UpdateHiddenState(const ItemKey& key, bool isHidden);
  void WearItem(const ClothingEntity& piece);
  void TakeOff(const ClothingEntity& piece);
  void EquipPet(const PetEntity& pet, bool equip);
  void ChangeOutfit(const Outfit* before, const Outfit& now);  // what is worn can't be given away
  void UpdateItemStyle(const GameItem& item, uint32_t styleIndex);
  bool HasAllOutfitItems(const Outfit& outfit) const;

  using Accessories = std::vector<Ref<const CharacterInventoryItem>>;
  // What is bound to a pet leaves the inventory. Gives the pet as it is now.
  Task<Ref<PetItem>> UpdatePetInventoryAsync(Ref<PetItem> pet, Accessories unequip, Accessories equip,
                                             Accessories bind);
  Accessories GetCharacterEligibleItems(const PetItem& pet) const;  // that fit, and that it does not have yet

  // --- What is only known when somebody asks

  // They are the caller's from then on, who may add them again.
  Task<std::vector<Ref<ContainerItem>>> FetchContainerItemsAsync();
  Task<> FetchGrabItems();  // at most every ten minutes
  bool IsGrabItem(const std::string& itemId) const { return _grabItemIds.contains(itemId); }  // others may win it

 private:
  struct Stack {
    uint64_t order;
    Ref<Item> item;
  };
  struct Snapshot {
    Ref<const ItemList> items;
    std::unordered_multimap<std::string, Ref<Item>> bySet;
  };
  using SetContents = std::unordered_map<ItemKey, Ref<Item>>;

  void BeginSession(const Signals::SessionMetadata& metadata);
  void LoadAgain();  // what could not be had
  void StopLoading();
  Task<> LoadInventory();
  Task<> LoadGrabItems();
  void DoWithout(std::exception_ptr reason);
  Task<> AddAllClothes();
  void ReplaceWith(const fbs::networking::socket::user::GetInventoryResponse& response);
  void AddDefaults(const std::vector<std::string>& descriptorIds, const std::set<std::string>& ownedClothes);
  void OnInventoryChanged(const fbs::networking::socket::notification::InventoryChangeEventV2& event);

  void SetBalances(const fbs::user::Wallet& wallet);
  void SetCustomBalances();
  CurrencyItem& GetCurrency(const CurrencyCost& cost);  // with nothing in it, if the user has none
  Ref<Item> Add(const GameItem& item);
  Ref<Item> Remove(const GameItem& item);
  Task<bool> Learn(std::vector<std::string> ids);  // whether more is known of them now
  void BookLater(std::function<Task<>()> work);
  void AddWhenKnown(Ref<const GameItem> item);
  void LearnBalances();
  Ref<Item> Insert(Ref<Item> item, SetContents* contents = nullptr);  // with all that comes with it
  Ref<Item> Merge(Ref<Item> item, bool& isNew);
  Ref<Item> Remove(const ItemKey& key, int64_t count);
  void RemoveAll(const std::function<bool(const Item&)>& condition);
  const Snapshot& TakeSnapshot() const;

  std::unordered_map<ItemKey, Stack> _stacks;  // balances of 0 stay, everything else goes with the last copy
  uint64_t _nextOrder = 0;
  std::map<std::string, int32_t> _customBalances;  // of currencies that nothing is known about yet
  bool _isWalletUntold = false;
  bool _areBalancesSure = true;  // or an answer that told of them got lost
  bool _areGoodsSure = false;    // likewise
  mutable std::optional<Snapshot> _snapshot;  // as long as no stack comes or goes
  std::string _userId;
  std::vector<std::string> _descriptorIds;  // that this session began with
  Ref<AsyncContext> _loading, _loadingGrabItems;
  std::vector<Ref<AsyncContext>> _learning;  // for goods that came without a description
  CallsDebouncer _tryingAgain{10}, _reloadingSoon{1};

  std::unordered_set<std::string> _grabItemIds;
  double _grabItemsFetchedAt = 0;
  Spending _changes;

  INJECT(ISession, _session);
};

// The goods of an answer, into the user's inventory: one InventoryUpdated for all that an answer brings and takes.
inline void TakeIn(InventoryManager::GameItems added, InventoryManager::GameItems removed = {},
                   const fbs::user::Wallet* wallet = nullptr) {
  if (auto* inventory = InventoryManager::Instance()) inventory->TakeIn(added, removed, wallet);
}
// Of goods that lie elsewhere, in a machine or on a table: what was there comes back, what is there now has left.
void TakeInChange(InventoryManager::GameItems before, InventoryManager::GameItems now);

}  // namespace Vaziza
