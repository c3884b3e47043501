/*
 * Turns machines and spin records from their wire tables into objects, and keeps a machine's items
 * and odds in order while somebody edits it. Reading and adding both send the items through the
 * same grouping, so equal ones are merged and the list is sorted; a change of amount works in
 * place. The odds don't follow the items by themselves: UpdateProbabilities has to run after the
 * items changed, and it takes new rarities in the order in which the items stand.
 */
#include "shop/UserGrab.h"

#include "base/Numbers.h"
#include "core/Dates.h"
#include "l10n/Culture.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

namespace {

// An absent vector is a null pointer, so that is checked before its size. With no first cost, Read
// gets null.
CurrencyCost FirstOf(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::CurrencyCost>>* costs) {
  return CurrencyCost::Read(costs && costs->size() > 0 ? costs->Get(0) : nullptr);
}

}  // namespace

void RecalculateTo100Percent(std::vector<RarityProbabilityPair>& pairs) {
  // In 64 bits, because a 32-bit sum of large values could wrap round to less than 100 and be
  // filled up by mistake. {50, 30} becomes {50, 50}; a sum of 100 or more stays as it is.
  uint64_t sum = 0;
  for (auto& pair : pairs) sum += pair.Probability;
  if (!pairs.empty() && sum < 100) pairs.back().Probability += static_cast<uint32_t>(100 - sum);
}

Shop::Rewards GroupedByRarityAndName(const Shop::Rewards& items) {
  Shop::Rewards grouped;
  std::unordered_map<ItemKey, size_t> places;
  for (auto& item : items) {
    // The size is taken before the push, so it is the index that a new item is about to get. For a
    // known key, emplace keeps the old index, and the amounts are added there as doubles, which
    // hold the sum of two int32 values without overflow.
    const auto [place, isNew] = places.emplace(item->Key(), grouped.size());
    if (isNew) grouped.push_back(item);
    else grouped[place->second] =
        item->WithAmount(Saturate<int32_t>(double(grouped[place->second]->Amount) + item->Amount));
  }
  // Names are fetched once for each item here, not again in each comparison of the sort.
  std::vector<std::pair<std::string, Ref<const GameItem>>> named;
  for (auto& item : grouped) named.emplace_back(item->DisplayName(), item);
  const auto& culture = Localization::Culture::Current();
  std::ranges::stable_sort(named, [&](auto& a, auto& b) {
    if (a.second->Rarity != b.second->Rarity) return a.second->Rarity > b.second->Rarity;
    return culture.IsBefore(a.first, b.first);
  });
  std::ranges::transform(named, grouped.begin(), [](auto& entry) { return entry.second; });
  return grouped;
}

Ref<UserGrab> UserGrab::Read(const fbs::shop::UserGrab& table) {
  auto grab = std::make_shared<UserGrab>();
  grab->Id = GetString(table.id());
  grab->Cost = FirstOf(table.cost());
  for (auto* pair : Entries(table.probabilities())) {
    grab->Probabilities.push_back({ReadRarity(pair->rarity()), pair->probability()});
  }
  grab->Items = GroupedByRarityAndName(Shop::ReadRewards(table.items()));
  grab->State = table.state();
  // The namespace is spelled out because inside the struct the member User hides the class.
  grab->User = Vaziza::User::Get(table.user());
  grab->Earnings = Shop::ReadRewards(table.earnings());
  grab->Version = table.version();
  grab->RoomId = GetString(table.room_id());
  grab->Title = GetString(table.title());
  grab->InstanceId = GetString(table.instance_id());
  return grab;
}

// Id, Cost and State keep their defaults. The empty Id matters later: once something was saved for
// the entity, a change starts from that instead of from this object.
Ref<UserGrab> UserGrab::Empty(std::string roomId, std::string instanceId, Ref<Vaziza::User> user, std::string title) {
  auto grab = std::make_shared<UserGrab>();
  grab->User = std::move(user);
  grab->RoomId = std::move(roomId);
  grab->Title = std::move(title);
  grab->InstanceId = std::move(instanceId);
  return grab;
}

// Grouping again merges what comes in with what is there: 3 and 2 of one key make one entry of 5.
void UserGrab::AddItems(const Shop::Rewards& items) { Items = GroupedByRarityAndName(Shop::Join({&Items, &items})); }

// An item that isn't in the machine is ignored, not added; new ones have to come through AddItems.
void UserGrab::UpdateItemQuantity(const Ref<const GameItem>& item) {
  const auto found = std::ranges::find(Items, item->Key(), [](auto& one) { return one->Key(); });
  if (found == Items.end()) return;
  if (item->Amount < 1) Items.erase(found);
  else *found = item;
}

void UserGrab::UpdateItemQuantityWithDifference(const ItemKey& key, int32_t change) {
  const auto found = std::ranges::find(Items, key, [](auto& one) { return one->Key(); });
  if (found != Items.end()) {
    // Handing the new amount on lets a drop below 1 take the item out: 3 with a change of -5
    // erases it.
    UpdateItemQuantity((*found)->WithAmount(Saturate<int32_t>(double((*found)->Amount) + change)));
  }
}

// Pairs without items go first, so that their share is free when the last pair is filled up: of 30
// and 70, if the 30 goes, the 70 becomes 100. A rarity that is new while the others already make
// up 100 stays at 0, and HasAllProbabilities says no until it gets a share.
void UserGrab::UpdateProbabilities() {
  const auto has = [this](ItemRarity rarity) {
    return std::ranges::any_of(Items, [=](auto& item) { return item->Rarity == rarity; });
  };
  std::erase_if(Probabilities, [&](auto& pair) { return !has(pair.Rarity); });
  for (auto& item : Items) {  // the rarest first
    if (std::ranges::find(Probabilities, item->Rarity, &RarityProbabilityPair::Rarity) == Probabilities.end()) {
      Probabilities.push_back({item->Rarity, 0});
    }
  }
  RecalculateTo100Percent(Probabilities);
}

bool UserGrab::HasAllProbabilities() const {
  // all_of is true for an empty list, so a machine without odds has to be ruled out separately.
  return !Items.empty() && !Probabilities.empty() &&
         std::ranges::all_of(Probabilities, [](auto& pair) { return pair.Probability >= 1; });
}
bool UserGrab::CanBeEnabled() const { return State == fbs::shop::UserGrabState::Disabled && HasAllProbabilities(); }

Ref<const UserGrabSpinRecord> UserGrabSpinRecord::Read(const fbs::shop::UserGrabSpinRecord& table) {
  auto record = std::make_shared<UserGrabSpinRecord>();
  record->SpinId = GetString(table.spin_id());
  record->User = Vaziza::User::Get(table.user());
  record->Cost = FirstOf(table.cost());
  record->ItemsWon = Shop::ReadRewards(table.items_won());
  record->SpunAt = ToDateTimeRelative(Saturate<int>(static_cast<double>(table.spun_in())));
  return record;
}

}  // namespace Vaziza
