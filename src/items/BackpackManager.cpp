/*
 * Matches the boosts of the event with the unbound stacks of the inventory and keeps two ready
 * lists, regular and lucky gacha, best boost first. New event data, new boosts and
 * InventoryUpdated all lead to the same recomputation, which replaces the lists and signals only
 * when they differ. Collectibles are held in the event data itself, so new event data replaces
 * them as well, and adding or consuming changes the shared object in place before BackpackUpdated
 * goes out.
 */
#include "items/BackpackManager.h"

#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/items.h"

namespace Vaziza {

MODULE_CLASS(BackpackManager)

namespace {

constexpr size_t MaxRegularBoosts = 20, MaxLuckyGachaBoosts = 4;

}  // namespace

Task<> BackpackManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::InventoryUpdated>([this](auto&) { UpdateActiveBoostItems(); });
  co_return;
}

void BackpackManager::UpdateEventData(EventItems items) {
  // The lists are rebuilt before BackpackUpdated is sent, so its listeners find them in step with
  // the new event.
  _event = std::move(items);
  UpdateActiveBoostItems();
  Signal::Dispatch(Signals::BackpackUpdated{});
}

void BackpackManager::UpdateBoosts(std::vector<ItemBoost> boosts) {
  _event.Boosts = std::move(boosts);
  UpdateActiveBoostItems();
}

void BackpackManager::UpdateActiveBoostItems() {
  std::map<std::string, Ref<Item>> owned;
  auto* inventory = _event.Boosts.empty() ? nullptr : Module::TryGet<IInventoryManager>();
  if (inventory) {
    std::set<std::string_view> ids;
    for (auto& boost : _event.Boosts) ids.insert(boost.ItemId);
    const auto items = inventory->Items();
    for (auto& item : *items) {
      // emplace leaves an existing key alone, so the first unbound stack of a descriptor stands
      // for all others with the same id.
      if (!item->IsAccountBound() && ids.contains(item->DescriptorId())) owned.emplace(item->DescriptorId(), item);
    }
  }
  auto boosts = _event.Boosts;
  // Sorting a copy leaves _event.Boosts in the order received. Equal boosts keep that order too,
  // so the comparison below sees no change where there is none.
  std::ranges::stable_sort(boosts, std::ranges::greater(), &ItemBoost::Boost);
  std::vector<BoostItem> regular, luckyGacha;
  for (auto& boost : boosts) {
    const auto found = owned.find(boost.ItemId);
    if (found == owned.end()) continue;
    const bool isLucky = _event.LuckyGachaItemIds.contains(boost.ItemId);
    auto& place = isLucky ? luckyGacha : regular;
    const size_t most = isLucky ? MaxLuckyGachaBoosts : MaxRegularBoosts;
    // The room that is left caps the copies: with 18 regular entries placed, a stack of 5 adds
    // min(5, 20 - 18) = 2. A list never outgrows its limit, so the subtraction can't wrap.
    const size_t count = std::min(static_cast<size_t>(found->second->Count()), most - place.size());
    place.insert(place.end(), count, {found->second, boost.Boost});
  }
  // A lone regular stack that grows from 25 to 30 still fills 20 places with the same item, so no
  // signal is sent.
  if (regular == _regularBoosts && luckyGacha == _luckyGachaBoosts) return;
  _regularBoosts = std::move(regular);
  _luckyGachaBoosts = std::move(luckyGacha);
  Signal::Dispatch(Signals::ActiveBoostItemsUpdated{});
}

float BackpackManager::GetItemBoost(const GameItem& item) const {
  const auto found = std::ranges::find(_event.Boosts, item.Id, &ItemBoost::ItemId);
  return found == _event.Boosts.end() ? 0 : found->Boost;
}

std::vector<Ref<GameItem>> BackpackManager::GetOwnedItems() const {
  std::vector<Ref<GameItem>> items;
  auto* inventory = Module::TryGet<IInventoryManager>();
  const auto tokens = inventory ? inventory->Find(ItemKey::Make({CurrencyType::LuckyTokens})) : nullptr;
  if (tokens) {
    items.push_back(tokens->ToGameItem());
    items.back()->Text = Strings::lucky_tokens;
  }
  for (auto& collectible : _event.Collectibles) {
    if (collectible->Count() > 0) items.push_back(collectible->ToGameItem());
  }
  return items;
}

Ref<CollectibleItem> BackpackManager::GetCollectibleItem(std::string_view id) const {
  const auto found = std::ranges::find(_event.Collectibles, id, [](auto& item) { return item->DescriptorId(); });
  return found == _event.Collectibles.end() ? nullptr : *found;
}

Ref<CollectibleItem> BackpackManager::AddCollectible(const GameItem& item) {
  auto collectible = GetCollectibleItem(item.Id);
  if (collectible) {
    collectible->AddAmount(item.Amount);
  } else {
    collectible = std::dynamic_pointer_cast<CollectibleItem>(item.ToItem());
    _event.Collectibles.push_back(collectible);
  }
  Signal::Dispatch(Signals::BackpackUpdated{});
  return collectible;
}

Ref<CollectibleItem> BackpackManager::ConsumeCollectible(std::string_view id, int32_t amount) {
  auto collectible = GetCollectibleItem(id);
  if (!collectible) return nullptr;
  // Widened before the sign is turned, since the lowest int32_t has no positive counterpart. The
  // entry stays in the list even at zero.
  collectible->AddAmount(-int64_t(amount));
  Signal::Dispatch(Signals::BackpackUpdated{});
  return collectible;
}

}  // namespace Vaziza
