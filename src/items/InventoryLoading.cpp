/*
 * Fills the stacks at the start of a session, and again after Reload or a failed try. BeginSession
 * clears what no longer holds, books the wallet and starts two tasks, one for the goods and one
 * for the grab items. LoadInventory asks for the goods, ReplaceWith swaps them in without a pause,
 * AddDefaults adds the free ones, and Learn fetches missing descriptors, after which the goods are
 * asked for anew. StopLoading has to come before new tasks, or an older one could overwrite newer
 * stacks.
 */
#include "items/InventoryManager.h"

#include "avatar/EmoteItem.h"
#include "avatar/Pet.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/ClothingItem.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorReader.h"
#include "items/DescriptorTable.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"
#include "items/SetDescriptor.h"
#include "items/Spending.h"
#include "items/StackReader.h"
#include "net/AskAgain.h"
#include "net/InBackground.h"
#include "net/RemoteEnvironment.h"
#include "net/WireRead.h"
#include "social/User.h"
#include "world2d/furniture/FurnitureItem.h"

// What the user owns when a session begins.
namespace Vaziza {

namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
using Signals::InventoryUpdated;

namespace {

bool IsOfSet(const fbs::item::ItemMetadata* metadata) {
  return metadata && (metadata->set_metadata() || metadata->nft_metadata());
}

// Each list may have tables of another type, hence the pack. Currencies are not among them;
// LoadInventory adds those that still lack a descriptor.
std::vector<std::string> IdsOfGoods(const user::GetInventoryResponse& response) {
  std::vector<std::string> ids;
  const auto add = [&](auto*... tables) {
    const auto addEach = [&](auto* list) {
      for (auto* table : Entries(list)) ids.push_back(flatbuffers::GetString(table->descriptor_id()));
    };
    (addEach(tables), ...);
  };
  add(response.clothing(), response.accessories(), response.emotes(), response.furniture(),
      response.profile_backgrounds(), response.pets(), response.sets());
  return ids;
}

// Goes one level deep, to the direct dependencies. An id may come twice; AddDefaults skips
// repeats.
void AppendIds(std::vector<std::string>& ids, const WireDescriptors* descriptors) {
  for (auto* table : Entries(descriptors)) {
    ids.emplace_back(DescriptorIdOf(*table));
    for (auto* dependency : Entries(table->dependencies())) ids.emplace_back(DescriptorIdOf(*dependency));
  }
}

// No request asks for balances; only answers to deals and new sessions have them. So the user sells nothing, which
// changes nothing. Servers may refuse such a deal, in whatever way: then the balances stay as they were known, and
// nobody hears of a deal that they never asked for. False if it is worth another try.
Task<bool> LoadBalances() {
  WireBuilder builder;
  const auto request = shop::CreateSellItemsRequest(builder, GameItem::Serialize({}, builder));
  try {
    co_await AskServer<shop::SellItemsResponse>(std::move(builder), request);
  } catch (const OperationCancelled&) {
    throw;
  } catch (const NoAnswerException&) {
    co_return false;
  } catch (const Error&) {
    // Falls through to true: a refusal counts as settled, and LoadAgain doesn't start another try
    // for it.
    Log::Warning("InventoryManager: no balances: {}", Describe(std::current_exception()));
  }
  co_return true;
}

}  // namespace

void InventoryManager::BeginSession(const Signals::SessionMetadata& metadata) {
  StopLoading();
  const auto* user = metadata.User.get();
  const auto userId = user && user->local_user() ? flatbuffers::GetString(user->local_user()->id()) : "";
  // exchange stores the new id and gives back the former one, so "a" after "a" is the same user
  // and "b" after "a" is not.
  const bool isSameUser = userId == std::exchange(_userId, userId);
  // What the servers are about to tell again stays until they do.
  RemoveAll([&](const Item& item) {
    // For the same user, clothes and other goods stay in view until ReplaceWith; for another one
    // each stack goes.
    return !isSameUser || item.Type() == ItemType::Currency || item.Type() == ItemType::Container;
  });
  // Has to come before UpdateWallet, which fills it with the custom currencies of the new wallet.
  _customBalances.clear();
  UpdateWallet(user ? user->wallet() : nullptr);

  // The wallet comes with the session, so a later LoadAgain asks for the goods alone, until Reload
  // says otherwise.
  _areBalancesSure = true;
  _areGoodsSure = false;
  // These ids outlast single loads: ReplaceWith copies them and adds those of its response.
  _descriptorIds.clear();
  for (auto& descriptor : Module::Get<IDescriptors>().BuiltIn()) _descriptorIds.push_back(descriptor->Id);
  if (user) AppendIds(_descriptorIds, user->descriptors());
  _loadingGrabItems = Async::Run([this] { return LoadGrabItems(); });
  _loading = Async::Run([this] { return LoadInventory(); });
}

void InventoryManager::Reload() {
  _areBalancesSure = _areGoodsSure = false;
  LoadAgain();
}

void InventoryManager::LoadAgain() {
  if (!_loading) return;  // there is no session: the next one begins with it
  StopLoading();
  _loadingGrabItems = Async::Run([this] { return LoadGrabItems(); });
  _loading = Async::Run([this]() -> Task<> {
    if (_areBalancesSure) co_return co_await LoadInventory();
    auto balances = LoadBalances();  // both are asked at once
    co_await LoadInventory();
    // Set after the goods are in; if LoadInventory throws, it stays false and the next try asks
    // for balances again.
    _areBalancesSure = co_await std::move(balances);
    if (!_areBalancesSure) _tryingAgain.Start();
  });
}

void InventoryManager::StopLoading() {
  _tryingAgain.Stop();
  _reloadingSoon.Stop();
  AsyncContext::Cancel(_loading);
  AsyncContext::Cancel(_loadingGrabItems);
  // The list is emptied before the walk, so cancelled work that books something can't change what
  // this loop goes through.
  for (auto& each : std::exchange(_learning, {})) each->Cancel();
}

void ReloadInventory() {
  if (auto* inventory = InventoryManager::Instance()) inventory->Reload();
}

// Nobody who buys something waits for these.
Task<> InventoryManager::LoadGrabItems() {
  // An empty set makes FetchGrabItems pass over its ten-minute rule and ask.
  _grabItemIds.clear();
  if (!co_await InBackground("InventoryManager.LoadGrabItems", FetchGrabItems())) co_return;
  Signal::Dispatch(InventoryUpdated{});
}

Task<> InventoryManager::LoadInventory() {
  Received<user::GetInventoryResponse> response;
  try {
    response = co_await AskAgain([this] {
      WireBuilder builder;
      auto request = user::CreateGetInventoryRequest(builder, user::InventoryRequestType::All);
      return _session->Send<user::GetInventoryResponse>(std::move(builder), request);
    });
  } catch (const ServerErrorException&) {
    co_return DoWithout(std::current_exception());
  } catch (const NoAnswerException&) {
    co_return DoWithout(std::current_exception());
  }
  // At once: what the servers push after this answer changes what it says.
  ReplaceWith(*response);
  _areGoodsSure = true;
  // Told before Learn, so that screens can show what is known while the rest is fetched.
  Signal::Dispatch(InventoryUpdated{.Initial = true});
  // Servers need not describe what they name.
  auto ids = IdsOfGoods(*response);
  for (auto& [id, amount] : _customBalances) ids.push_back(id);
  // Learn is true when new descriptors came; then the goods are read anew, now with them, and the
  // inner call does the rest. It is false once no id is Unknown or nothing came, which ends the
  // repetition.
  if (co_await Learn(std::move(ids))) co_return co_await LoadInventory();
  co_await AddAllClothes();
}

// Servers that are busy for a moment leave nobody without clothes until the next session.
void InventoryManager::DoWithout(std::exception_ptr reason) {
  Log::Warning("InventoryManager: {}", Describe(reason));
  _tryingAgain.Start();
  const auto all = Items();
  // A user who came back still has the old stacks, clothes among them; the free ones are added
  // here just when there are no clothes.
  const bool isKnown = std::ranges::any_of(*all, [](auto& item) { return item->Type() == ItemType::Clothing; });
  if (!isKnown) {
    AddDefaults(_descriptorIds, {});
    Signal::Dispatch(InventoryUpdated{.Initial = true});
  }
}

// Where artists try out what nobody has yet, administrators have one of each.
Task<> InventoryManager::AddAllClothes() {
  const auto& user = User::Local();
  const auto& environment = RemoteEnvironment::Current;
  if (!environment || !environment->HasFeature("FullCloset") || !user || !user->IsAdmin()) co_return;
  const auto clothes = co_await Async::Wait(LoadAllClothes());
  Module::Get<IDescriptors>().Update(clothes);
  std::vector<Ref<const GameItem>> items;
  for (auto& descriptor : clothes) items.push_back(GameItem::Of(descriptor, {}));
  for (auto& item : TakeIn(items)) item->IsNew = false;
}

// The order matters: descriptors first, since balances need them; then the old goods go, the loose
// ones come in, then the sets, then pieces without a set, and the free ones last.
void InventoryManager::ReplaceWith(const user::GetInventoryResponse& response) {
  RememberDescriptors(response.descriptors());
  SetCustomBalances();
  // Currencies and containers stay: this answer isn't where they are read from. Wallets and
  // FetchContainerItemsAsync look after them.
  RemoveAll([](const Item& item) {
    using enum ItemType;
    const auto type = item.Type();
    return type == Clothing || type == Emote || type == Furniture || type == ProfileBackground || type == Pet ||
           type == Set;
  });

  SetContents contents;  // the pieces of sets, until their sets take them
  std::set<std::string> clothes;
  auto take = [&](const auto& table, auto stacks) {
    for (auto& item : stacks) {
      if (IsOfSet(table.metadata())) contents.emplace(item->Key(), item);
      else Insert(item);
    }
  };
  ReadEach(response.clothing(), "clothing", [&](auto& table) {
    if (!IsOfSet(table.metadata())) clothes.insert(flatbuffers::GetString(table.descriptor_id()));
    take(table, ClothingItem::Read(table));
  });
  ReadEach(response.accessories(), "pet accessories", [&](auto& table) {
    for (auto& item : ClothingItem::Read(table)) Insert(item);
  });
  ReadEach(response.emotes(), "emote", [&](auto& table) { take(table, EmoteItem::Read(table)); });
  ReadEach(response.furniture(), "furniture", [&](auto& table) {
    for (auto& item : FurnitureItem::Read(table)) Insert(item);
  });
  ReadEach(response.profile_backgrounds(), "profile backgrounds",
           [&](auto& table) { take(table, ProfileBackgroundItem::Read(table)); });
  ReadEach(response.pets(), "pets", [&](auto& table) {
    for (auto& item : PetItem::Read(table)) Insert(item);
  });
  ReadEach(response.sets(), "sets", [&](auto& table) {
    // Insert takes the pieces of this set out of contents, and so keeps the items that were read
    // instead of newly made ones.
    for (auto& item : SetItem::Read(table)) Insert(item, &contents);
  });
  // What no set has taken is inserted by itself, or it would be lost.
  for (auto& [key, item] : contents) Insert(item);

  auto all = _descriptorIds;
  AppendIds(all, response.descriptors());
  AddDefaults(all, clothes);
}

// Everybody has free clothes and emotes.
void InventoryManager::AddDefaults(const std::vector<std::string>& descriptorIds,
                                   const std::set<std::string>& ownedClothes) {
  std::set<std::string_view> seen;
  for (auto& id : descriptorIds) {
    // A repeated id gives no descriptor here and is skipped. seen holds views into descriptorIds,
    // which outlives it.
    const auto descriptor = seen.insert(id).second ? FindDescriptor<ItemDescriptor>(id) : nullptr;
    if (!descriptor || !IsFree(*descriptor)) continue;
    Ref<Item> item;
    if (auto clothing = std::dynamic_pointer_cast<const ClothingDescriptor>(descriptor)) {
      if (clothing->IsHumanoid && !ownedClothes.contains(id)) {  // the eyes of a cat are the cat's
        item = std::make_shared<ClothingItem>(clothing, ItemStack{.IsAccountBound = true});
      }
    } else if (auto emote = std::dynamic_pointer_cast<const EmoteDescriptor>(descriptor)) {
      item = std::make_shared<EmoteItem>(emote, ItemStack{.IsAccountBound = true});
      // The free emote is bound to the account, and that is part of the key. This looks for an
      // unbound one, the check after the branches for a bound one; either makes the free one
      // needless.
      auto own = item->Key();
      own.IsAccountBound = false;
      if (Find(own)) continue;
    }
    if (!item || Find(item->Key())) continue;
    item->IsInRemoteInventory = false;
    Insert(std::move(item));
  }
}

}  // namespace Vaziza
