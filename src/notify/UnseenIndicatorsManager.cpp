/*
 * Keeps the counts behind the badges in step with the servers. Fetch replaces the complete state
 * with an answer, while events and visits in between change it through Update, which gathers the
 * differences and announces them once in the next frame. Items seen in the shop go the other way:
 * SeeShopItem collects them, SendSeenItems reports them and takes them out of the state after the
 * reply. _updates links the two directions, as it shows a fetch that its answer may be out of
 * date.
 */
#include "notify/UnseenIndicatorsManager.h"

#include <ranges>

#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "events/missions/MissionsManager.h"
#include "items/WhenInventoryIsLoaded.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "notify/Settings.h"
#include "social/User.h"
#include "social/inbox/InboxSignals.h"

namespace Vaziza::Indicators {

MODULE_CLASS(UnseenIndicatorsManager)

namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace notification = fbs::networking::socket::notification;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;

// --- What there is to see

bool UnseenIndicators::HasNewItemsOnPage(std::string_view shopPageId) const {
  // A tab is in ShopItems only as long as it has unseen items: Read adds none without an item, and
  // SeeItem removes the emptied ones. Finding the key is therefore enough.
  return std::ranges::any_of(ShopItems, [&](auto& tab) { return tab.first.PageId == shopPageId; });
}

bool UnseenIndicators::HasNewShopItems() const {
  return UnseenMyMarketplaceListings > 0 || HasNewItemsOnPage("collections_combined") || HasNewItemsOnPage("gacha") ||
         HasPaymentCardActivity() || UnseenShopOffers > 0 || NewLuckyWheel || NewDailyGifts;
}

bool UnseenIndicators::HasNewHamburgerItems() const {
  return HasPaymentCardActivity() || NewDailyGifts || NewLuckyWheel || UnseenMyMarketplaceListings > 0 ||
         UncollectedQuests > 0 || HasClaimableReferralRewards();
}

int UnseenIndicators::CountNewItems(const ShopTab& tab) const {
  auto found = ShopItems.find(tab);
  return found == ShopItems.end() ? 0 : static_cast<int>(found->second.size());
}

bool UnseenIndicators::IsNewItem(const ShopTab& tab, const std::string& id) const {
  auto found = ShopItems.find(tab);
  return found != ShopItems.end() && found->second.contains(id);
}

void UnseenIndicators::SeeItem(const ShopTab& tab, const std::string& id) {
  auto found = ShopItems.find(tab);
  if (found == ShopItems.end()) return;
  found->second.erase(id);
  // An empty set left behind would make HasNewItemsOnPage report news where there is none.
  if (found->second.empty()) ShopItems.erase(found);
}

// May go below zero if the conversation was never counted; Update brings it back to 0.
void UnseenIndicators::ReadConversation(bool isAlert) {
  --UnreadConversations;
  if (isAlert) HasUnreadAlert = false;
}

void UnseenIndicators::ReadAlert() {
  // Without an unread alert nothing is taken off, or the count would lose a conversation that is
  // still unread.
  if (HasUnreadAlert) ReadConversation(true);
}

// Finds the latest reset that has passed, in UTC. With resetHour 8 and now 06:00 on the 10th,
// today's reset is still ahead, so that of the 9th at 08:00 counts: a visit on the 9th at 07:00
// gives true, one at 09:00 gives false. Hours from 24 up are taken as midnight.
bool HadDailyReset(Clock::Utc lastVisited, int resetHour) {
  const auto now = Clock::Current().UtcNow();
  auto reset = std::chrono::floor<std::chrono::days>(now) + std::chrono::hours(resetHour < 24 ? resetHour : 0);
  if (reset > now) reset -= std::chrono::days(1);
  return lastVisited < reset;
}

namespace {

int CountUncollectedQuests() {
  const auto* missions = MissionsManager::Instance();
  return missions ? missions->CountUncollectedQuests() : 0;
}

UnseenIndicators Read(const user::GetUnseenIndicatorsResponse& response) {
  UnseenIndicators unseen{
      .UnreadConversations = response.num_unread_conversations(),
      .HasUnreadAlert = response.has_unseen_alert_messages(),
      .UnopenedGifts = response.num_unopened_gifts(),
      .HasUnseenActivities = response.has_unseen_activities(),
      .UnseenMyMarketplaceListings = response.num_unseen_marketplace_activities(),
      .NewLuckyWheel = HadDailyReset(Settings::LastVisitedLuckyWheel.Get(), response.lucky_wheel_reset_hour_utc()),
      .NewDailyGifts = HadDailyReset(Settings::LastVisitedDailyGifts.Get(), response.daily_gifts_reset_hour_utc()),
      .HasNewPaymentCard = response.has_new_payment_card(),
      .HasClaimablePaymentCard = response.has_claimable_payment_card(),
      .UncollectedQuests = CountUncollectedQuests(),
      .UnclaimedReferralRewards = response.num_unclaimed_referral_rewards(),
      .HasSeenReferrals = Settings::SeenReferrals.Get(),
      .HasUnseenSeasonRequestItems = response.has_unseen_season_request_items(),
      .HasUnseenSeasonItems = response.has_unseen_season_items(),
      .UnseenShopOffers = response.num_unseen_shop_offers(),
  };
  for (auto* tab : Entries(response.unseen_shop_tabs())) {
    const ShopTab id{flatbuffers::GetString(tab->shop_page_id()), flatbuffers::GetString(tab->shop_tab_id())};
    // The entry is made along with its first item, so that a tab without any leaves no empty set.
    for (auto& item : Texts(tab->unseen_content_ids())) unseen.ShopItems[id].insert(item);
  }
  return unseen;
}

UnseenIndicatorsProperty Differences(const UnseenIndicators& a, const UnseenIndicators& b) {
  using enum UnseenIndicatorsProperty;
  auto properties = None;
  // std::invoke reads a field and calls a method in the same way, which
  // HasClaimableReferralRewards needs as a method.
  auto compare = [&](auto member, UnseenIndicatorsProperty property) {
    if (std::invoke(member, a) != std::invoke(member, b)) properties |= property;
  };
  using U = UnseenIndicators;
  compare(&U::UnreadConversations, Conversations);
  // Shares the flag with the count, so that an alert that comes or goes is announced even if the
  // number stays the same.
  compare(&U::HasUnreadAlert, Conversations);
  compare(&U::UnopenedGifts, Gifts);
  compare(&U::HasUnseenActivities, Activities);
  compare(&U::UnseenMyMarketplaceListings, MarketplaceListings);
  compare(&U::NewLuckyWheel, LuckyWheel);
  compare(&U::NewDailyGifts, DailyGifts);
  compare(&U::UncollectedQuests, DailyQuests);
  compare(&U::HasNewPaymentCard, HasNewPaymentCard);
  compare(&U::HasClaimablePaymentCard, HasClaimablePaymentCard);
  compare(&U::HasClaimableReferralRewards, HasClaimableReferralRewards);
  compare(&U::HasUnseenSeasonRequestItems, HasUnseenSeasonRequestItems);
  compare(&U::HasUnseenSeasonItems, HasUnseenSeasonItems);
  compare(&U::UnseenShopOffers, HasUnseenShopOffers);
  // One set of items stands behind both flags, so they are reported together.
  compare(&U::ShopItems, ShopItems | FeaturedShop);
  return properties;
}

}  // namespace

// --- Keeping count

Task<> UnseenIndicatorsManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    // Marks that this session has fetched already, so that the inventory loading for the first
    // time afterwards doesn't fetch again. Later loads find the mark cleared and do.
    _isNewSession = true;
    Fetch();
  });
  WhileLoaded(WhenInventoryIsLoaded([this] {  // later on, an answer got lost, that of a gift perhaps
    if (!std::exchange(_isNewSession, false)) Fetch();
  }));
  ListenWhileLoaded<Signals::AppFocusChanged>([this](auto& change) {  // something may have been seen on another device
    // Without a local user there is nobody to fetch for.
    if (change.HasFocus && User::Local()) Fetch();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { OnSessionEnd(); });
  // Runs when the timer of _sending is up, and directly from SeeShopItem for items that can't
  // wait.
  _sending.OnReady = [this] {
    Async::Run([this]() -> Task<> {
      try {
        co_await SendSeenItems();
      } catch (const Error& error) {  // they go with the next ones
        Log::Warning("Failed to update seen items: {}", error.Message());
      }
    });
  };

  const auto hasActivity = [](UnseenIndicators& unseen, auto&) { unseen.HasUnseenActivities = true; };
  UpdateOn<ServerMessage<feed::UserFollowedEvent>>(hasActivity);
  UpdateOn<ServerMessage<feed::UserRequestedFollowEvent>>(hasActivity);
  UpdateOn<ServerMessage<feed::NewFeedNotificationEvent>>(hasActivity);
  UpdateOn<ServerMessage<shop::user_grab::NotifyUserGrabOwnerEvent>>(hasActivity);
  UpdateOn<ServerMessage<notification::MarketplaceItemSoldEvent>>([](auto& unseen, auto&) {
    ++unseen.UnseenMyMarketplaceListings;
  });
  UpdateOn<ServerMessage<inbox::NewGiftsEvent>>([](auto& unseen, auto&) { ++unseen.UnopenedGifts; });
  UpdateOn<UnopenedGiftClaimed>([](auto& unseen, auto&) { --unseen.UnopenedGifts; });
  UpdateOn<UnopenedGiftsClaimed>([](auto& unseen, auto&) { unseen.UnopenedGifts = 0; });
  UpdateOn<NewUnreadConversationReceived>([](auto& unseen, auto& conversation) {
    ++unseen.UnreadConversations;
    // Adds to what is there: a conversation that is no alert must not clear one that is still
    // unread.
    unseen.HasUnreadAlert |= conversation.IsAlert;
  });
  UpdateOn<UnreadConversationViewed>([](auto& unseen, auto& viewed) { unseen.ReadConversation(viewed.IsAlert); });
  UpdateOn<ServerMessage<user::invite::ReferralRewardClaimableEvent>>([](auto& unseen, auto&) {
    ++unseen.UnclaimedReferralRewards;
  });
  // Counted anew and not stepped up, since the signal doesn't tell here how many quests have
  // changed.
  UpdateOn<Signals::MissionsUpdated>([](auto& unseen, auto&) { unseen.UncollectedQuests = CountUncollectedQuests(); });
  UpdateOn<ServerMessage<user::season::SeasonQuestUpdatedEvent>>([](auto& unseen, auto& message) {
    auto* quest = message.Content->quest();
    // Progress of 3 out of 5 changes nothing; 5 out of 5 marks both the requests and the items as
    // unseen.
    if (!quest || quest->progress_at() < quest->progress_max()) return;
    unseen.HasUnseenSeasonRequestItems = unseen.HasUnseenSeasonItems = true;
  });
  co_return;
}

void UnseenIndicatorsManager::Fetch() {
  _fetching.Run([this] {
    return KeepAsking("UnseenIndicatorsManager.Fetch", [this] { return FetchUnseenIndicatorsAsync(); });
  });
}

void UnseenIndicatorsManager::OnSessionEnd() {
  // Fetching and the timer stop before the state is cleared, or an answer still on its way could
  // fill it with numbers of the session that has ended.
  _fetching.Cancel();
  _sending.Stop();
  _seenItems.clear();
  _indicators = {};
}

void UnseenIndicatorsManager::Update(const std::function<void(UnseenIndicators&)>& change) {
  // Works on a copy, so that the state before and after can be compared.
  auto changed = _indicators;
  change(changed);
  // What the servers had not counted yet may be gone already.
  for (int* count : {&changed.UnreadConversations, &changed.UnopenedGifts, &changed.UnseenMyMarketplaceListings,
                     &changed.UnclaimedReferralRewards, &changed.UnseenShopOffers}) {
    *count = std::max(*count, 0);
  }
  // Counts even a change without effect, which makes a fetch in progress ask once more.
  ++_updates;
  const auto properties = Differences(_indicators, changed);
  _indicators = std::move(changed);
  // Flags that are already set mean that a signal is on its way for the next frame. Two gifts
  // within one frame raise the count by two but send a single signal, which carries the final
  // state.
  const bool isAnnounced = _changed != UnseenIndicatorsProperty::None;
  _changed |= properties;
  if (isAnnounced || _changed == UnseenIndicatorsProperty::None) return;
  // The manager may be gone by the next frame, so it is looked up again and not captured. Emptying
  // _changed here lets the next Update schedule a new signal.
  Async::RunNextFrameOnMainThread([] {
    auto* self = Instance();
    if (self) Signal::Dispatch(UnseenIndicatorsUpdated{self->_indicators, std::exchange(self->_changed, {})});
  });
}

void UnseenIndicatorsManager::LuckyWheelViewed() {
  // The time is stored too, because Read works the flag out anew from it: without that, the next
  // fetch would bring the badge back before the next reset.
  Settings::LastVisitedLuckyWheel.Set(Clock::Current().UtcNow());
  Update([](auto& unseen) { unseen.NewLuckyWheel = false; });
}
void UnseenIndicatorsManager::DailyGiftsViewed() {
  Settings::LastVisitedDailyGifts.Set(Clock::Current().UtcNow());
  Update([](auto& unseen) { unseen.NewDailyGifts = false; });
}
void UnseenIndicatorsManager::ReferralsViewed() {
  Settings::SeenReferrals.Set(true);
  Update([](auto& unseen) { unseen.HasSeenReferrals = true; });
}

// --- With the servers

Task<> UnseenIndicatorsManager::FetchUnseenIndicatorsAsync() {
  return _changes.Once("fetch", [this]() -> Task<> {
    int updates;
    Received<user::GetUnseenIndicatorsResponse> response;
    // If an Update came in during the request, the answer may lack it, so it is asked for a second
    // time. The second answer is taken in any case, so that steady changes can't keep this going
    // forever.
    for (int attempt = 0; attempt < 2; ++attempt) {
      updates = _updates;
      WireBuilder builder;
      auto request = user::CreateGetUnseenIndicatorsRequest(builder);
      response = co_await _session->Send<user::GetUnseenIndicatorsResponse>(std::move(builder), request);
      if (updates == _updates) break;  // otherwise the user has looked at something meanwhile
    }
    _indicators = Read(*response);
    // The answer replaces everything without a comparison, hence All.
    Signal::Dispatch(UnseenIndicatorsUpdated{_indicators, UnseenIndicatorsProperty::All});
  });
}

void UnseenIndicatorsManager::SeeShopItem(ShopTab tab, std::string id) {
  // Worked out before tab is moved into the list below, after which its texts can't be relied on.
  const bool isOnPage = tab.TabId == tab.PageId;  // which may be asked for again at once
  _seenItems.emplace_back(std::move(tab), std::move(id));
  if (isOnPage) _sending.OnReady();
  else _sending.Start();
}

Task<> UnseenIndicatorsManager::SendSeenItems() {
  return _changes.InTurn("seen items", [this]() -> Task<> {
    // Drops what is no longer new, such as an item reported twice or seen on another device, and
    // saves the request if nothing is left.
    std::erase_if(_seenItems, [this](auto& item) { return !_indicators.IsNewItem(item.first, item.second); });
    if (_seenItems.empty()) co_return;
    // SeeShopItem may add more during the request, so a copy records what this one covers. If A
    // and B are sent and C comes in meanwhile, the reply removes A and B, and C stays for the next
    // time. If sending fails, the list remains as it was.
    const auto sent = _seenItems;
    std::vector<std::string> ids;
    for (auto& [tab, id] : sent) ids.push_back(id);
    WireBuilder builder;
    auto request = shop::CreateSetSeenItemsRequest(builder, builder->CreateVectorOfStrings(ids));
    co_await _session->Send<shop::SetSeenItemsResponse>(std::move(builder), request);
    std::erase_if(_seenItems, [&](auto& item) { return std::ranges::find(sent, item) != sent.end(); });
    Update([&](auto& unseen) {
      for (auto& id : ids) {  // wherever it is sold
        // Goes through the tabs of _indicators and not those of the copy, because SeeItem removes
        // emptied tabs from the copy, which would break a loop over it. _indicators stays
        // unchanged until this function has returned.
        for (auto& tab : _indicators.ShopItems | std::views::keys) unseen.SeeItem(tab, id);
      }
    });
  });
}

}  // namespace Vaziza::Indicators
