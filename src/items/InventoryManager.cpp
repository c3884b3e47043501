/*
 * Keeps what the user owns as one stack for each key and books what answers, events and the user
 * do to it. Stacks come in through Merge alone; Insert and Remove also handle what hangs on an
 * item, the pieces of a set and linked clothes. These tell nobody, while methods such as AddItems
 * hold an InventoryChange, which sends InventoryUpdated at the end. Lists come from a snapshot
 * that is dropped when a stack comes or goes. Goods add to a count, while a wallet sets it. Custom
 * currencies without a descriptor wait in _customBalances.
 */
#include "items/InventoryManager.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/Constants.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "events/EventWallet.h"
#include "items/AskServer.h"
#include "items/BackpackManager.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/RewardSignals.h"
#include "items/SetDescriptor.h"
#include "items/StackReader.h"
#include "l10n/strings/items.h"
#include "net/AskAgain.h"
#include "net/NetworkExceptions.h"
#include "net/Session.h"
#include "net/WireRead.h"
#include "shop/ShopSignals.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(InventoryManager)

namespace crew = fbs::networking::socket::crew;
namespace room = fbs::networking::socket::room;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
using fbs::networking::socket::notification::InventoryChangeEventV2;
using fbs::networking::socket::notification::InventoryChangeSource;
using Signals::InventoryUpdated;

namespace {

// Answers have their wallet in one of three places, and the compiler picks the branch: on the
// answer, in its success table, or in the success member of a union. Null when there was no
// success or no wallet came; UpdateWallet ignores that.
template <class T>
const fbs::user::Wallet* WalletOf(const T& answer) {
  if constexpr (requires { answer.wallet(); }) {
    return answer.wallet();
  } else if constexpr (requires { answer.success(); }) {
    return answer.success() ? answer.success()->wallet() : nullptr;
  } else {
    const auto* success = answer.result_as_SpinUserGrabSuccess();
    return success ? success->wallet() : nullptr;
  }
}

// Tells of a change when it is over, whatever became of it.
struct InventoryChange {
  // Runs on a throw, too, so that listeners hear of what was booked until then. An exception that
  // leaves a destructor ends the program, hence Guarded.
  ~InventoryChange() {
    Guarded([] { Signal::Dispatch(InventoryUpdated{}); });
  }
};

}  // namespace

Task<> InventoryManager::LoadAsync(Ref<AsyncContext>) {
  // The first timer asks again for what is still open, the second for goods and balances together.
  _tryingAgain.OnReady = [this] { LoadAgain(); };
  _reloadingSoon.OnReady = [this] { Reload(); };
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& signal) { BeginSession(signal); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    StopLoading();  // or whoever waits for it would wait for another session
    // Stacks and _userId stay, so that BeginSession can recognize the user.
    if (!signal.UserLeft()) return;  // the same user may be back in a moment
    RemoveAll([](auto&) { return true; });
    _userId.clear();
  });
  ListenWhileLoaded<ServerMessage<InventoryChangeEventV2>>(
      [this](auto& message) { OnInventoryChanged(*message.Content); });
  // What the servers did after somebody gave up waiting was done all the same. All answers with a wallet.
  auto hearLate = [this]<class... Answer>(std::type_identity<Answer>...) {
    (ListenWhileLoaded<ServerMessage<Answer>>([this](auto& message) {
      const auto* session = Session::Instance();
      // An awaited answer is left to whoever waits for it.
      if (!session || session->IsAwaited(message.Id)) return;
      UpdateWallet(WalletOf(*message.Content));
      // The wallet gives the balances at once, but the goods of the deal are learned by asking.
      ReloadSoon();
    }), ...);
  };
  using std::type_identity;
  hearLate(type_identity<shop::BuyItemResponse>(), type_identity<shop::BuyItemCollectionOfferResponseV2>(),
           type_identity<shop::SellItemsResponse>(), type_identity<shop::SpinGachaResponseV2>(),
           type_identity<shop::BuyIAPResponse>(), type_identity<shop::BuySaleResponse>(),
           type_identity<shop::closet::BuyClosetCartResponse>(), type_identity<shop::user_grab::SpinUserGrabResponse>(),
           type_identity<shop::user_grab::ClaimUserGrabResponse>(), type_identity<shop::world::BuyWorldProductResponse>(),
           type_identity<user::season::ClaimSeasonTierResponse>(), type_identity<user::season::ClaimSeasonQuestResponse>(),
           type_identity<user::season::PurchaseSeasonTierResponse>(),
           type_identity<user::season::ClaimAllSeasonTiersResponse>(),
           type_identity<user::streak::RestoreStreakResponse>(), type_identity<user::ChangeUsernameResponse>(),
           type_identity<crew::CreateCrewResponse>(), type_identity<room::BoostRoomResponse>(),
           type_identity<room::voice::AddLiveTimeResponse>());
  // Whoever announces the inventory has announced the wallet as well, so UpdateWallet need not do
  // it again.
  ListenWhileLoaded<InventoryUpdated>([this](auto&) { _isWalletUntold = false; });
  ListenWhileLoaded<Signals::EventWalletUpdated>([this](auto& signal) {
    // Lucky tokens come with this signal and not with the wallet that SetBalances reads; no wallet
    // means 0.
    GetCurrency({CurrencyType::LuckyTokens}).SetCount(signal.Wallet ? signal.Wallet->LuckyTokens : 0);
  });
  ListenWhileLoaded<Signals::PetRenamed>([this](auto& signal) {
    for (auto& pet : ItemsOf<PetItem>()) {
      if (!pet->Info || pet->Info->StackId != signal.StackId || !signal.RenamedItem->PetInfo) continue;
      InventoryChange change;
      pet->Info = signal.RenamedItem->PetInfo;
      return;
    }
  });
  co_return;
}

void InventoryManager::Unload() { StopLoading(); }
Task<> InventoryManager::WhenLoaded() const {
  // Both are copied, because the members may be replaced while this waits. Work that begins during
  // the wait isn't waited for.
  if (const auto loading = _loading) co_await loading->WhenCompleted();
  for (auto& learning : std::vector(_learning)) co_await learning->WhenCompleted();
}

// True when new descriptors came, so that the caller has reason to read anew. Ids that are Known,
// Changed or Missing are dropped, so one that the servers lack isn't asked for again. A server
// error or a missing answer counts as nothing learned; other exceptions pass through.
Task<bool> InventoryManager::Learn(std::vector<std::string> ids) {
  auto* descriptors = Module::TryGet<IDescriptors>();
  std::erase_if(ids, [&](auto& id) { return !descriptors || descriptors->StateOf(id) != DescriptorState::Unknown; });
  if (ids.empty()) co_return false;
  std::exception_ptr reason;
  try {
    // Once it is cancelled, the goods belong to somebody else, or have been told anew.
    co_return !(co_await Async::Wait(AskAgain([=] { return descriptors->Load(ids); }))).empty();
  } catch (const ServerErrorException&) {
    reason = std::current_exception();
  } catch (const NoAnswerException&) {
    reason = std::current_exception();
  }
  Log::Warning("InventoryManager.Learn: {}", Describe(reason));
  co_return false;
}

void InventoryManager::BookLater(std::function<Task<>()> work) {
  // Finished work is thrown out here, or the list would grow through the session. The rest stays
  // for StopLoading to cancel and WhenLoaded to await.
  std::erase_if(_learning, [](auto& each) { return each->IsCompleted(); });
  _learning.push_back(Async::Run(std::move(work)));
}

// Goods may come with no more than their name.
void InventoryManager::AddWhenKnown(Ref<const GameItem> item) {
  BookLater([this, item]() -> Task<> {
    co_await Learn({item->Id});
    if (!FindDescriptor<ItemDescriptor>(item->Id)) co_return Log::Warning("Nobody knows what {} is", item->Id);
    InventoryChange change;
    // The wallet's number is a total that has the new ones in it: with a balance of 50, of which
    // 10 are new, 50 is booked and not the 10 on top.
    if (_customBalances.contains(item->Id)) SetCustomBalances();  // the wallet has counted it
    else Guarded([&] { Add(*item); });
  });
}

// What is loading now may describe them.
void InventoryManager::LearnBalances() {
  if (_customBalances.empty() || (_loading && !_loading->IsCompleted())) return;
  BookLater([this]() -> Task<> {
    std::vector<std::string> ids;
    for (auto& [id, amount] : _customBalances) ids.push_back(id);
    if (!co_await Learn(std::move(ids))) co_return;
    InventoryChange change;
    SetCustomBalances();
  });
}

void InventoryManager::OnInventoryChanged(const InventoryChangeEventV2& event) {
  std::vector<Ref<const GameItem>> rewards;
  for (auto* table : Entries(event.rewards())) {
    Guarded([&] { rewards.push_back(GameItem::Read(*table)); });
  }
  // Without this flag the rewards are merely told by the signal at the end, and no stack changes.
  if (event.should_update_inventory()) {
    InventoryChange change;
    for (auto& reward : rewards) {
      try {
        // A reward below 0 is a loss: -5 removes 5. The sign turns as a double, because the lowest
        // 32-bit number has no positive twin; Saturate brings the result back into range.
        if (reward->Amount < 0) Remove(*reward->WithAmount(Saturate<int32_t>(-double(reward->Amount))));
        else Add(*reward);
      } catch (const MissingDescriptorException&) {
        // Booked once its descriptor has come, so the loop can go on with the next.
        AddWhenKnown(reward);
      } catch (const Error& error) {
        Log::Warning("InventoryManager.OnInventoryChanged: {}: {}", reward->Id, error.Message());
      }
    }
  }
  // Whoever leaves a trade takes the goods back at once, and some servers bring them, too.
  if (event.should_update_inventory() && event.source() == InventoryChangeSource::TradeCancelled) Reload();
  // Sent after the block above has ended and its InventoryChange has spoken, so listeners find the
  // goods that could be booked in the stacks.
  Signal::Dispatch(Signals::RewardReceived{std::move(rewards), event.source()});
}

// --- Stacks

const InventoryManager::Snapshot& InventoryManager::TakeSnapshot() const {
  // Built on demand and kept until a stack comes or goes. Counts may change meanwhile, since it
  // shares the items instead of copying them.
  if (_snapshot) return *_snapshot;
  std::vector<const Stack*> stacks;
  for (auto& [key, stack] : _stacks) stacks.push_back(&stack);
  std::ranges::sort(stacks, {}, &Stack::order);
  Snapshot snapshot;
  ItemList items;
  for (auto* stack : stacks) {
    items.push_back(stack->item);
    const auto& key = stack->item->Key();
    // Sets are no pieces of themselves, and a key with neither SetId nor TokenId belongs to no
    // set.
    if (stack->item->Type() != ItemType::Set && !(key.SetId + key.TokenId).empty()) {
      snapshot.bySet.emplace(key.SetId, stack->item);
    }
  }
  snapshot.items = std::make_shared<const ItemList>(std::move(items));
  return _snapshot.emplace(std::move(snapshot));
}

// Callers share the list, and theirs lives on unchanged when _snapshot is dropped.
Ref<const IInventoryManager::ItemList> InventoryManager::Items() const { return TakeSnapshot().items; }

IInventoryManager::ItemList InventoryManager::GetOwnedSetContents(const ItemKey& set) const {
  ItemList contents;
  // SetId narrows the search without a walk through the whole inventory; MatchesSet then decides.
  const auto [begin, end] = TakeSnapshot().bySet.equal_range(set.SetId);
  for (auto each = begin; each != end; ++each) {
    if (each->second->MatchesSet(set)) contents.push_back(each->second);
  }
  return contents;
}

Ref<Item> InventoryManager::Find(const ItemKey& key) const {
  // Collectibles have no stack here; without a BackpackManager none is found.
  if (key.Type == ItemType::Collectible) {
    const auto* backpack = Module::TryGet<BackpackManager>();
    return backpack ? backpack->GetCollectibleItem(key.Id) : nullptr;
  }
  const auto found = _stacks.find(key);
  return found == _stacks.end() ? nullptr : found->second.item;
}

// The item becomes the stack if its key is new. Otherwise just its count is added, 3 and 2 make 5,
// and the rest of it is dropped, while the stored object stays the same for whoever holds it. The
// sum is made in 64 bits, so that two large counts can't overflow before SetCount gets them.
Ref<Item> InventoryManager::Merge(Ref<Item> item, bool& isNew) {
  const auto [place, isAdded] = _stacks.try_emplace(item->Key(), Stack{_nextOrder, item});
  isNew = isAdded;
  auto& stored = place->second.item;
  if (isAdded) {
    ++_nextOrder;
    _snapshot.reset();
  } else {
    stored->SetCount(int64_t(stored->Count()) + item->Count());
  }
  return stored;
}

// Books an item with what belongs to it. contents holds pieces that were read from an answer and
// wait for their set; a piece that isn't found there is made from the set's descriptor and counts
// as acquired now. Returns the stored stack, which may be another object than item.
Ref<Item> InventoryManager::Insert(Ref<Item> item, SetContents* contents) {
  bool isNew = false;
  const auto stored = Merge(item, isNew);
  if (auto* set = dynamic_cast<const SetItem*>(item.get())) {
    for (auto& piece : set->Descriptor()->Expand({item->Count(), item->IsAccountBound(), item->Metadata()})) {
      // extract takes the piece out, so ReplaceWith doesn't insert it once more after the sets.
      // Without contents the node is empty and counts as false.
      auto known = contents ? contents->extract(piece->Key()) : SetContents::node_type();
      if (known) piece = known.mapped();
      else piece->AcquiredAt = Clock::Current().UtcNow();
      piece->IsInRemoteInventory = item->IsInRemoteInventory;
      if (known && piece->Type() == ItemType::Clothing) stored->AcquiredAt = piece->AcquiredAt;
      bool isPieceNew = false;
      Merge(piece, isPieceNew);
    }
  }
  // What is linked to a piece is there as often as there are kinds of pieces that want it.
  auto* clothing = dynamic_cast<ClothingItem*>(stored.get());
  // Linked clothes follow the stack, not its count: a second copy of the same hair adds no second
  // linked piece, and Remove takes one away when the stack is gone.
  if (!clothing || !isNew || clothing->IsLinked()) return stored;
  for (auto& linked : FindLinkedDescriptors(*item->Descriptor()).value_or(IDescriptors::List())) {
    auto descriptor = std::dynamic_pointer_cast<const ClothingDescriptor>(linked);
    if (!descriptor) continue;
    // Binding and metadata are those of the item, so Remove can find the piece by swapping the Id
    // in the item's key.
    auto piece = std::make_shared<ClothingItem>(descriptor, ItemStack{1, item->IsAccountBound(), item->Metadata()});
    piece->AcquiredAt = item->AcquiredAt;
    piece->IsNew = item->IsNew;
    piece->IsInRemoteInventory = false;
    bool isPieceNew = false;
    clothing->LinkedItem = std::static_pointer_cast<ClothingItem>(Merge(std::move(piece), isPieceNew));
  }
  return stored;
}

// Null if there is no such stack. Otherwise the item comes back with its new count even when its
// stack is gone; the Ref held here keeps it alive past the erase. Removal goes on to the pieces of
// a set and to linked clothes.
Ref<Item> InventoryManager::Remove(const ItemKey& key, int64_t count) {
  const auto found = _stacks.find(key);
  if (found == _stacks.end()) return nullptr;
  const auto item = found->second.item;
  item->UpdatedAt = Clock::Current().UtcNow();
  item->SetCount(item->Count() - count);
  if (auto* set = dynamic_cast<const SetItem*>(item.get())) {
    // Expands a single set and removes count of each piece: 2 sets less means 2 less of each of
    // them.
    for (auto& piece : set->Descriptor()->Expand({1, item->IsAccountBound(), item->Metadata()})) {
      Remove(piece->Key(), count);
    }
  }
  // A currency stays as a stack even at 0. Other items go then: 2 less 1 stays, 1 less 1 is
  // erased.
  if (item->Count() > 0 || item->Type() == ItemType::Currency) return item;
  _stacks.erase(key);
  _snapshot.reset();
  auto* clothing = dynamic_cast<ClothingItem*>(item.get());
  if (clothing && clothing->LinkedItem) {
    for (auto& linked : FindLinkedDescriptors(*item->Descriptor()).value_or(IDescriptors::List())) {
      auto linkedKey = item->Key();
      linkedKey.Id = linked->Id;
      Remove(linkedKey, 1);
    }
  }
  return item;
}

void InventoryManager::RemoveAll(const std::function<bool(const Item&)>& condition) {
  // Doesn't follow sets or links, so the condition has to cover the pieces, too.
  std::erase_if(_stacks, [&](auto& entry) { return condition(*entry.second.item); });
  _snapshot.reset();
}

// --- Changes

CurrencyItem& InventoryManager::GetCurrency(const CurrencyCost& cost) {
  // Makes the stack when it is not there yet, and throws MissingDescriptorException if the
  // currency has no descriptor. The reference is good while something holds the stack; RemoveAll
  // can end that.
  const auto key = ItemKey::Make(cost);
  auto item = Find<CurrencyItem>(key);
  if (!item) {
    bool isNew = false;
    Merge(std::make_shared<CurrencyItem>(GetDescriptor<CurrencyDescriptor>(key.Id)), isNew);
    item = Find<CurrencyItem>(key);
  }
  return *item;
}

Ref<Item> InventoryManager::Add(const GameItem& added) {
  if (added.Type == GameItemType::Collectible) return Module::Get<BackpackManager>().AddCollectible(added);
  auto item = added.ToItem();
  if (!item) return nullptr;
  item->UpdatedAt = Clock::Current().UtcNow();
  // Set before Insert, which hands IsNew on to linked clothes.
  item->IsNew = item->Type() != ItemType::Currency;
  if (added.Type == GameItemType::Pet && !added.PetInfo) Reload();  // servers need not say which one it is
  return Insert(std::move(item));
}

Ref<Item> InventoryManager::Remove(const GameItem& removed) {
  if (removed.Type == GameItemType::Collectible) {
    return Module::Get<BackpackManager>().ConsumeCollectible(removed.Id, removed.Amount);
  }
  return Remove(removed.Key(), removed.Amount);
}

Ref<Item> InventoryManager::AddItem(const GameItem& item) {
  InventoryChange change;
  return Add(item);
}

void InventoryManager::AddItems(GameItems items) {
  InventoryChange change;
  // A throw ends the loop and reaches the caller; what was booked before it stays. TakeIn goes on
  // instead.
  for (auto& item : items) Add(*item);
}

// Books a whole deal and returns the stacks that the goods went to; two goods with one key give
// the same stack twice. An entry that fails with an Error is logged and passed over, so the others
// still count.
IInventoryManager::ItemList InventoryManager::TakeIn(GameItems added, GameItems removed,
                                                     const fbs::user::Wallet* wallet) {
  InventoryChange change;
  ItemList stacks;
  auto each = [](GameItems items, std::string_view what, auto book) {
    for (auto& item : items) {
      try {
        book(item);
      } catch (const Error& error) {
        Log::Warning("InventoryManager.{}: {}/{}: {}", what, fbs::item::EnumNameGameItemType(item->Type), item->Id,
                     error.Message());
      }
    }
  };
  each(removed, "Remove", [&](auto& item) { Remove(*item); });
  each(added, "Add", [&](auto& item) {
    try {
      if (auto stack = Add(*item)) stacks.push_back(std::move(stack));
    } catch (const MissingDescriptorException&) {
      // Not in the result, but booked once the descriptor has come.
      AddWhenKnown(item);
    }
  });
  // Comes last, because balances are totals. From 100 gold, a reward of 20 makes 120, and a wallet
  // with 120 leaves it there; the other way round it would end at 140.
  if (wallet) SetBalances(*wallet);
  return stacks;
}

void InventoryManager::AddAmount(const CurrencyCost& cost) {
  InventoryChange change;
  auto& currency = GetCurrency(cost);
  // A negative amount takes away: 50 and -20 make 30.
  currency.SetCount(int64_t(currency.Count()) + cost.Amount);
}

Ref<Item> InventoryManager::RemoveItem(const GameItem& item) {
  InventoryChange change;
  return Remove(item);
}

void InventoryManager::RemoveItems(GameItems items) {
  InventoryChange change;
  for (auto& item : items) Remove(*item);
}

void InventoryManager::AddAndRemoveOptional(const GameItem* added, const GameItem* removed) {
  InventoryChange change;
  if (removed) Remove(*removed);
  if (added) Add(*added);
}

void InventoryManager::UpdateWallet(const fbs::user::Wallet* wallet) {
  if (!wallet) return;
  SetBalances(*wallet);
  // Goods of the same answer are booked in a moment, and announce the whole.
  if (std::exchange(_isWalletUntold, true)) return;
  Async::RunNextFrameOnMainThread([] {
    auto* self = Instance();
    if (!self) return;
    self->LearnBalances();
    // False by now if another InventoryUpdated went out, since the listener in LoadAsync clears
    // it; a second signal would tell nothing new.
    if (self->_isWalletUntold) Signal::Dispatch(InventoryUpdated{});
  });
}

void InventoryManager::SetBalances(const fbs::user::Wallet& wallet) {
  using enum CurrencyType;
  const std::pair<CurrencyType, uint32_t> balances[] = {
      {Bubbles, wallet.bubbles()}, {Gold, wallet.gold()}, {Grab, wallet.grab_tokens()},
      {PromoTokens, wallet.promo_tokens()}, {RoomBoostTokens, wallet.room_boost_tokens()},
      {RoomVoiceTokens, wallet.room_voice_tokens()}, {QuillCoins, wallet.quill_coins()}, {Cash, wallet.cash()}};
  for (auto& [type, amount] : balances) GetCurrency({type}).SetCount(amount);
  for (auto* currency : Entries(wallet.custom_currencies())) {
    // Custom balances wait here first; SetCustomBalances then books those whose descriptor is
    // known.
    _customBalances[flatbuffers::GetString(currency->id())] = currency->amount();
  }
  SetCustomBalances();
}

void InventoryManager::SetCustomBalances() {
  // The condition does the booking as well: a known currency is set and leaves the list, an
  // unknown one waits on. The look-up has to come first, because GetCurrency throws without a
  // descriptor.
  std::erase_if(_customBalances, [this](auto& balance) {
    auto& [id, amount] = balance;
    const bool isKnown = FindDescriptor<CurrencyDescriptor>(id) != nullptr;
    if (isKnown) GetCurrency({CurrencyType::CustomCurrency, 0, id}).SetCount(amount);
    return isKnown;
  });
}

// --- What the user does with them

void InventoryManager::UpdateItemsStarredStatus(std::span<const ItemKey> keys, bool isStarred) {
  std::vector<Ref<const GameItem>> changed;
  for (auto& key : keys) {
    const auto item = Find(key);
    // Keeps stacks that already have this state out of the signal, which goes out even with an
    // empty list.
    if (!item || item->IsStarred == isStarred) continue;
    item->IsStarred = isStarred;
    changed.push_back(item->ToGameItem());
  }
  Signal::Dispatch(Signals::FavoritesCollectionUpdated{std::move(changed), isStarred});
}

Task<> InventoryManager::SetItemsFavoritedAsync(std::vector<Ref<const GameItem>> items, bool favorited) {
  // Starring and unstarring share one key. The stacks change after the answer, so a request that
  // throws leaves them as they were.
  return _changes.InTurn("favorites", [this, items = std::move(items), favorited]() -> Task<> {
    using namespace user::inventoryCollections;
    WireBuilder builder;
    auto request = CreateFavoriteItemsRequest(builder, GameItem::Serialize(items, builder), favorited);
    co_await _session->Send<FavoriteItemsResponse>(std::move(builder), request);
    std::vector<ItemKey> keys;
    for (auto& item : items) keys.push_back(item->Key());
    UpdateItemsStarredStatus(keys, favorited);
    const auto& text = favorited ? Strings::num_items_favorited : Strings::num_items_unfavorited;
    ScheduleCommand(ShowConfirmationToast{.Message = text.FormatPlural(double(items.size()))});
  });
}

void InventoryManager::UpdateHiddenState(const ItemKey& key, bool isHidden) {
  // No signal from here; SetItemsHidden sends one for the whole list.
  if (const auto item = Find(key)) item->IsHidden = isHidden;
}

// Raises the number in use, while the count stays. ChangeOutfit pairs this with TakeOff. A piece
// without a stack is passed over.
void InventoryManager::WearItem(const ClothingEntity& piece) {
  const auto item = Find(piece.Key());
  if (!item) return;
  item->SetInUseCount(item->InUseCount() + 1);
  if (auto* clothing = dynamic_cast<ClothingItem*>(item.get())) clothing->WornAt = Clock::Current().UtcNow();
}

void InventoryManager::TakeOff(const ClothingEntity& piece) {
  if (const auto item = Find(piece.Key())) item->SetInUseCount(item->InUseCount() - 1);
}

void InventoryManager::EquipPet(const PetEntity& pet, bool equip) {
  if (const auto item = Find(pet.Key())) item->SetInUseCount(item->InUseCount() + (equip ? 1 : -1));
}

void InventoryManager::ChangeOutfit(const Outfit* before, const Outfit& now) {
  InventoryChange change;
  // Takes off the former outfit, then puts on the new one, so a piece in both ends as it was: 1 -
  // 1 + 1 = 1. Without a former outfit nothing is given back, so whoever has one must pass it, or
  // the numbers in use grow.
  if (before) {
    for (auto& piece : before->Clothing()) TakeOff(piece);
    if (before->Pet()) EquipPet(*before->Pet(), false);
  }
  for (auto& piece : now.Clothing()) WearItem(piece);
  if (now.Pet()) EquipPet(*now.Pet(), true);
}

void InventoryManager::UpdateItemStyle(const GameItem& item, uint32_t styleIndex) {
  const auto clothing = Find<ClothingItem>(item.Key());
  // Stops when the style is the same, so SelectedStyleChanged means a real change.
  if (!clothing || clothing->StyleIndex == styleIndex) return;
  clothing->StyleIndex = styleIndex;
  Signal::Dispatch(Signals::SelectedStyleChanged{clothing});
}

bool InventoryManager::HasAllOutfitItems(const Outfit& outfit) const {
  const bool hasClothes = std::ranges::all_of(outfit.Clothing(), [this](auto& piece) {
    const auto descriptor = piece.Descriptor();
    // Effects with this prefix need no stack, so they don't count as missing.
    const bool isBodySize = descriptor && descriptor->ClothingType == ClothingType::Effect &&
                            piece.DescriptorId.starts_with(Constants::LocalBodySizeIdPrefix);
    return isBodySize || HasItem(piece.Key());
  });
  return hasClothes && (!outfit.Pet() || HasItem(outfit.Pet()->Key()));
}

Task<Ref<PetItem>> InventoryManager::UpdatePetInventoryAsync(Ref<PetItem> pet, Accessories unequip, Accessories equip,
                                                             Accessories bind) {
  return _changes.InTurn("pet " + pet->Id(), [=, this]() -> Task<Ref<PetItem>> {
    WireBuilder builder;
    // The servers get the pieces as they are now, those that are to be bound as bound.
    auto write = [&](const Accessories& pieces, std::optional<bool> isEquipped) {
      std::vector<flatbuffers::Offset<fbs::character::CharacterInventoryItem>> tables;
      for (auto& piece : pieces) {
        // A copy, so that the caller's pieces keep their flags.
        auto copy = *piece;
        if (isEquipped) copy.Equipped = *isEquipped;
        else copy.IsCharacterBound = true;
        tables.push_back(copy.Serialize(builder));
      }
      return builder->CreateVector(tables);
    };
    const auto kind = builder.Text(pet->DescriptorId()), id = builder.Text(pet->Info ? pet->Info->StackId : "");
    // The flags tell the state before the change: pieces to equip are written as not equipped,
    // those to unequip as equipped. The vectors have to be finished before the table opens.
    const auto toBind = write(bind, std::nullopt), toEquip = write(equip, false), toUnequip = write(unequip, true);
    auto request = user::CreateUpdateCharacterInventoryRequest(builder, kind, id, toBind, toEquip, toUnequip);
    const auto response = co_await _session->Send<user::UpdateCharacterInventoryResponse>(std::move(builder), request);
    const auto* character = response->character();
    const auto info = character ? PetInfo::Read(character->character_info()) : nullptr;
    if (!info) {  // servers need not say how the pet is now
      Reload();
      // Waits for the loading to end, so that the look-up below doesn't come before the new goods.
      co_await WhenLoaded();
    }
    // Looked up anew: a reload may have replaced the object that pet points to.
    const auto owned = Find<PetItem>(pet->Key());
    if (!owned) throw Error("The pet is not in the inventory");
    if (info) owned->Info = info;
    // A bound piece leaves the user's stacks, one of each. After a reload the stacks come from the
    // servers, and taking one away again would count it twice.
    if (info && !bind.empty()) {
      InventoryChange change;
      for (auto& piece : bind) Remove(piece->Key(), 1);
    }
    const auto& local = User::Local();
    const auto walking = local && local->Outfit ? local->Outfit->Pet() : nullptr;
    if (walking && walking->Key() == owned->Key()) local->UpdatePet(owned->ToEntity());
    co_return owned;
  });
}

InventoryManager::Accessories InventoryManager::GetCharacterEligibleItems(const PetItem& pet) const {
  Accessories items;
  for (auto& clothing : ItemsOf<ClothingItem>()) {
    if (!pet.MatchesClothingItem(*clothing) || pet.HasBoundItem(*clothing)) continue;
    items.push_back(std::make_shared<CharacterInventoryItem>(
        clothing->Descriptor(), ClothingEntity::Of(*clothing, clothing->ActivePalette), false, false));
  }
  return items;
}

// --- What is only known when somebody asks

Task<std::vector<Ref<ContainerItem>>> InventoryManager::FetchContainerItemsAsync() {
  WireBuilder builder;
  auto request = user::CreateGetInventoryRequest(builder, user::InventoryRequestType::Containers);
  const auto response = co_await AskServer<user::GetInventoryResponse>(std::move(builder), request);
  std::vector<Ref<ContainerItem>> containers;
  std::vector<std::string> ids;
  ReadEach(response->containers(), "container", [&](auto& table) {
    // A table without its container merely names it; the descriptor is fetched below.
    if (!table.container()) ids.push_back(flatbuffers::GetString(table.descriptor_id()));
    std::ranges::move(ContainerItem::Read(table), std::back_inserter(containers));
  });
  // The new containers go to the caller and not into the stacks, so the old stacks are dropped.
  RemoveAll([](const Item& item) { return item.Type() == ItemType::Container; });
  if (co_await Learn(std::move(ids))) co_return co_await FetchContainerItemsAsync();  // they were only named
  co_return containers;
}

Task<> InventoryManager::FetchGrabItems() {
  const double now = Clock::Current().Seconds();
  // An answer is good for 600 seconds: asked for at 1000, it serves until 1599, and at 1600 the
  // servers are asked again. After an empty one they are asked each time.
  if (!_grabItemIds.empty() && now - _grabItemsFetchedAt < 600) co_return;
  using namespace fbs::networking::socket::shop;
  WireBuilder builder;
  auto request = CreateGetActiveGrabsItemsRequest(builder);
  const auto response = co_await _session->Send<GetActiveGrabsItemsResponse>(std::move(builder), request);
  const auto ids = Texts(response->item_ids());
  _grabItemIds = {ids.begin(), ids.end()};
  // The time from before the request, so waiting for the answer counts as part of the 600.
  _grabItemsFetchedAt = now;
}

// --- Goods that lie elsewhere

static std::vector<Ref<const GameItem>> More(InventoryManager::GameItems in, InventoryManager::GameItems than) {
  std::vector<Ref<const GameItem>> more;
  for (auto& item : in) {
    // Takes off what the other list has under the same key: 5 here and 3 there give 2, while 3
    // here and 5 there give nothing. As a double the difference can't overflow.
    double amount = item->Amount;
    for (auto& other : than) {
      if (other->Key() == item->Key()) amount -= other->Amount;
    }
    if (amount > 0) more.push_back(item->WithAmount(Saturate<int32_t>(amount)));
  }
  return more;
}

void TakeInChange(InventoryManager::GameItems before, InventoryManager::GameItems now) {
  // What lay there before and is gone comes in; what lies there now and did not before goes out.
  // From 5 to 3, 2 come back to the user; from 3 to 5, 2 leave.
  TakeIn(More(before, now), More(now, before));
}

}  // namespace Vaziza
