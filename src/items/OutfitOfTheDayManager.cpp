/*
 * Fetches the task of the day, offers the clothes and emotes for it, builds the outfit to start
 * from and submits the finished one. GetInfoAsync keeps the latest task in _info, and the lists of
 * items are built from the id lists in such a task. StartTracking notes the time and the reward,
 * which are read only when SubmitAsync has its answer and reports to the analytics. These three
 * belong to one session and are dropped when a session begins or ends.
 */
#include "items/OutfitOfTheDayManager.h"

#include <fmt/ranges.h>

#include "analytics/IAnalyticsManager.h"
#include "analytics/OutfitEvents.h"
#include "avatar/EmoteItem.h"
#include "avatar/OutfitUtils.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/OwnedItems.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(OutfitOfTheDayManager)

namespace ootd = fbs::networking::socket::events::ootd;

// The value of the source is the index into the names, so their order must follow the enum. There
// are six names: 0 to 5 are valid and 6 throws, as does a negative value, which becomes huge as
// size_t.
std::string_view AnalyticsName(SubmitOotdSource source) {
  constexpr std::string_view names[] = {"closet_camera_finish_button", "closet_camera_sharing_finish_button",
                                        "feed_post_shared", "feed_discover_tab_banner", "closet_button", "deep_link"};
  if (static_cast<size_t>(source) >= std::size(names)) throw Error("Unknown place of an outfit of the day");
  return names[static_cast<size_t>(source)];
}

// --- The task

OutfitOfTheDayInfo::OutfitOfTheDayInfo(const ootd::GetOOTDInfoResponse& response)
    : Hashtag(flatbuffers::GetString(response.hashtag())),
      Title(flatbuffers::GetString(response.title())),
      BannerUrl(flatbuffers::GetString(response.banner_url())),
      Caption(flatbuffers::GetString(response.caption())),
      VersionHash(flatbuffers::GetString(response.version_hash())),
      ItemIds(Texts(response.item_ids())),
      ForcedItemIds(Texts(response.forced_item_ids())),
      EmoteIds(Texts(response.emote_ids())),
      ForcedEmoteIds(Texts(response.forced_emote_ids())),
      StarterIds(Texts(response.starter_ids())) {
  for (auto type : Entries(response.inherited_types())) InheritedTypes.push_back(ClothingType(type));
}

std::vector<std::string> OutfitOfTheDayInfo::GetAllClothingDescriptorIds() const {
  std::vector<std::string> ids;
  // The order matters, as the first of several equal ids is the one that stays: forced items,
  // other items, starters, then what the user owns.
  for (auto* some : {&ForcedItemIds, &ItemIds, &StarterIds}) ids.insert(ids.end(), some->begin(), some->end());
  const auto owned = OwnedItems<ClothingItem>();
  const auto* descriptors = Module::TryGet<IDescriptors>();
  for (auto& item : owned) {
    if (descriptors && descriptors->IsForCreator(item->DescriptorId())) ids.push_back(item->DescriptorId());
  }
  for (auto& item : owned) {
    // Types that everybody keeps of their own bring in all that the user owns of them, so that
    // they can be changed for one another.
    if (std::ranges::count(InheritedTypes, item->Descriptor()->ClothingType) > 0) ids.push_back(item->DescriptorId());
  }
  std::set<std::string> seen;
  // insert says false in second for an id that was there before. Forced {a, b}, items {b, c} and
  // starters {a} become a, b, c. The set is captured by reference, so copies of the predicate
  // share it.
  std::erase_if(ids, [&](auto& id) { return !seen.insert(id).second; });
  return ids;
}

std::vector<MyClosetTab> OutfitOfTheDayInfo::GetAvailableShoppableClosetTabs() const {
  // These two tabs are there even if the task has nothing for them; the others follow in the order
  // in which their first piece comes up.
  std::vector tabs{MyClosetTab::All, MyClosetTab::Skin};
  for (auto& id : GetAllClothingDescriptorIds()) {
    const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
    if (!descriptor) Log::Warning("Missing clothing descriptor for OOTD: {}", id);
    // A piece without a descriptor, or of a type that has no tab, adds none.
    const auto tab = descriptor ? ToMyClosetTab(descriptor->ClothingType) : std::nullopt;
    if (tab && std::ranges::find(tabs, *tab) == tabs.end()) tabs.push_back(*tab);
  }
  return tabs;
}

std::vector<std::string> OutfitOfTheDayInfo::GetAllEmoteDescriptorIds() const {
  auto ids = ForcedEmoteIds;
  ids.insert(ids.end(), EmoteIds.begin(), EmoteIds.end());
  return ids;
}

// --- The manager

Task<> OutfitOfTheDayManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { ClearSessionCache(); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { ClearSessionCache(); });
  co_return;
}

void OutfitOfTheDayManager::ClearSessionCache() {
  _info = nullptr;
  _startedAt = std::nullopt;
  _questReward = std::nullopt;
}

Task<bool> OutfitOfTheDayManager::IsActiveAsync(Type type) {
  WireBuilder builder;
  auto request = ootd::CreateCheckOOTDRequest(builder, type);
  co_return (co_await _session->Send<ootd::CheckOOTDResponse>(std::move(builder), request))->is_active();
}

Task<OutfitOfTheDayManager::Info> OutfitOfTheDayManager::GetInfoAsync(Type type) {
  WireBuilder builder;
  // The hash tells the servers which version is known here. A null offset leaves the field out of
  // the request, as for the first one in a session.
  const auto hash = _info ? builder.Text(_info->VersionHash) : flatbuffers::Offset<flatbuffers::String>();
  auto request = ootd::CreateGetOOTDInfoRequest(builder, type, hash);
  const auto response = co_await AskServer<ootd::GetOOTDInfoResponse>(std::move(builder), request);
  // A new object each time: whoever still holds the former task keeps it unchanged.
  co_return _info = std::make_shared<const OutfitOfTheDayInfo>(*response);
}

// The task is taken by value, so it lives through the wait even if the session ends and _info is
// cleared.
Task<std::vector<Ref<ClothingItem>>> OutfitOfTheDayManager::GetAllClothingItemsAsync(Info info, bool includeOwned) {
  std::vector<Ref<ClothingItem>> items;
  std::unordered_map<ItemKey, int> seen;
  auto add = [&](Ref<ClothingItem> item) {
    // Only the first item with a key is kept. The task's pieces are added first, so an owned piece
    // with the same key is left out.
    if (seen[item->Key()]++ == 0) items.push_back(std::move(item));
  };
  for (auto& descriptor : co_await LoadDescriptors<ClothingDescriptor>(info->GetAllClothingDescriptorIds())) {
    const bool isStarter = std::ranges::count(info->StarterIds, descriptor->Id) > 0;  // bound, as it is worn at first
    add(std::make_shared<ClothingItem>(descriptor, ItemStack{.Count = 0, .IsAccountBound = isStarter}));
    // If add has just dropped a duplicate, the last item is an earlier one of this loop, which has
    // the same value already.
    items.back()->IsInRemoteInventory = false;
  }
  for (auto& item : includeOwned ? OwnedItems<ClothingItem>() : std::vector<Ref<ClothingItem>>()) {
    if (item->Descriptor()->IsHumanoid && item->Descriptor()->RequiresOwnership) add(item);
  }
  co_return items;
}

Task<std::vector<Ref<EmoteItem>>> OutfitOfTheDayManager::GetAllEmoteItemsAsync(Info info) {
  std::vector<Ref<EmoteItem>> items;
  for (auto& descriptor : co_await LoadDescriptors<EmoteDescriptor>(info->GetAllEmoteDescriptorIds())) {
    items.push_back(std::make_shared<EmoteItem>(descriptor, ItemStack{.IsAccountBound = true}));
    items.back()->IsInRemoteInventory = false;
  }
  co_return items;
}

Outfit OutfitOfTheDayManager::BuildInitialOutfit(const OutfitOfTheDayInfo& info) const {
  const auto& user = User::Local();
  if (!user || !user->Outfit) throw Error("Nobody is there to be dressed");
  auto outfit = *user->Outfit;
  // Goes through the user's own outfit, as the copy changes with each step. Somebody in a hat and
  // a shirt, where only the hat's type is inherited, keeps the hat and loses the shirt before the
  // starters go on.
  for (auto& [piece, descriptor] : WithDescriptors(user->Outfit->Clothing())) {
    if (std::ranges::count(info.InheritedTypes, descriptor->ClothingType) > 0) continue;
    outfit = TryUnequipItem(outfit, piece, true).value_or(outfit);
  }
  for (auto& id : info.StarterIds) {
    const ClothingEntity piece{.DescriptorId = id, .ColorId = ColorId::NotChosen, .IsAccountBound = true};
    // Each step builds on the one before. If a piece can't be put on, value_or keeps the outfit as
    // it was and the next one is tried.
    outfit = TryEquipItem(outfit, piece).value_or(outfit);
  }
  return outfit;
}

void OutfitOfTheDayManager::StartTracking(std::optional<CurrencyCost> reward) {
  _startedAt = Clock::Current().Seconds();
  _questReward = std::move(reward);
}

Task<> OutfitOfTheDayManager::SubmitAsync(Outfit outfit, SubmitOotdSource source) {
  WireBuilder builder;
  const auto clothes = outfit.Serialize(builder);
  auto request = ootd::CreateSubmitOOTDRequest(builder, clothes, builder.Text(""));
  co_await _session->Send<ootd::SubmitOOTDResponse>(std::move(builder), request);
  // Reached only after the servers answered: if sending throws, nothing is counted.
  ReportToAnalytics(outfit, source);
}

void OutfitOfTheDayManager::ReportToAnalytics(const Outfit& outfit, SubmitOotdSource source) const {
  // Without a task there is no hashtag to report, for instance if the session ended while the
  // answer was on its way.
  if (!_info) return;
  std::vector<std::string> ids;
  for (auto& piece : outfit.Clothing()) ids.push_back(piece.DescriptorId);
  // The time is cut to whole seconds, so 12.9 counts as 12; -1 means that StartTracking was not
  // called in this session.
  Analytics::OOTD_Submitted event{
      .outfit_items = fmt::format("{}", fmt::join(ids, ", ")),
      .hashtag = _info->Hashtag,
      .source = std::string(AnalyticsName(source)),
      .time_spent = _startedAt ? static_cast<int64_t>(Clock::Current().Seconds() - *_startedAt) : -1,
  };
  if (_questReward) {
    event.reward_currency_type = AnalyticsName(ToGameItemType(_questReward->Type));
    event.reward_currency_amount = _questReward->Amount;
  }
  Analytics::Log(event);
}

}  // namespace Vaziza
