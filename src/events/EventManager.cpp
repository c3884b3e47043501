/*
 * Keeps the state of the running timed event: the event itself, the user's wallet, the event room
 * the user is in and the super boost. Server messages and session signals arrive through the
 * listeners set up on loading, and SetEvent passes a new event on to the wallet, the backpack, the
 * theme timer and the room. Room data is fetched separately and then altered by donations. Answers
 * and timers can arrive after the event or room has changed, so code that resumes after waiting
 * first checks that what it started with still holds.
 */
#include "events/EventManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ProgressEvents.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/DelayUntil.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "events/DonateResult.h"
#include "events/EventInfo.h"
#include "events/EventSignals.h"
#include "events/EventWallet.h"
#include "items/CollectibleItem.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "l10n/strings/events.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "shop/ShopSignals.h"
#include "world/Room.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::Events {

MODULE_CLASS(EventManager)

namespace events = fbs::networking::socket::events;

Task<> EventManager::LoadAsync(Ref<AsyncContext>) {
  // One that can't be read leaves everything as it was.
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& metadata) {
    Guarded([&] { SetEvent(TimedEvent::Read(metadata.Event ? metadata.Event->event() : nullptr)); });
  });
  ListenWhileLoaded<ServerMessage<events::EventUpdatedEvent>>(
      [this](auto& message) { SetEvent(TimedEvent::Read(message.Content->event())); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends without the user leaving keeps the event, its room and the super boost.
    if (!end.UserLeft()) return;
    // Has to be cleared here, since SetEvent sets the super boost's end only when there is an
    // event, and the old one would otherwise outlast it.
    _superBoostEndsAt = {};
    SetEvent(nullptr);
  });
  ListenWhileLoaded<ServerMessage<events::EventItemIdsUpdatedEvent>>([this](auto& message) {
    if (_event) _event->EventItemIds = Texts(message.Content->event_item_ids());
  });
  ListenWhileLoaded<ServerMessage<events::ReceivedEventRewardsEvent>>([](auto& message) {
    const auto rewards = GameItem::Read(message.Content->rewards());
    // Copied because a vector of references to mutable items does not convert to one of references
    // to const items.
    const std::vector<Ref<const GameItem>> items(rewards.begin(), rewards.end());
    TakeIn(items);
    const auto* tickets = message.Content->participation_tickets();
    Signal::Dispatch(EventRewardsReceived{items, tickets ? tickets->value() : 0,
                                          flatbuffers::GetString(message.Content->title())});
  });
  ListenWhileLoaded<ServerMessage<events::PartyTimeStartedEvent>>([this](auto& message) {
    // The new end is stored before the popup is scheduled, because the command carries it along.
    _superBoostEndsAt = Clock::Current().UtcNow() + std::chrono::seconds(message.Content->party_time_duration());
    _superBoostBonus = message.Content->party_time_pct();
    ScheduleCommand(OpenActiveSuperBoostPopup{_superBoostEndsAt});
    Signal::Dispatch(SuperBoostActivated{});
  });
  ListenWhileLoaded<Signals::RoomUnloaded>([this](auto&) { SetRoom({}); });
  ListenWhileLoaded<OutfitForStyleEventSaved>([this](auto& saved) { SubmitSavedOutfit(saved.Outfit); });
  co_return;
}

// These three tasks hold `this` in their lambdas, so they are cancelled when the module goes.
void EventManager::Unload() {
  for (auto* work : {&_nextTheme, &_loadingInfo, &_bonusEnd}) work->Cancel();
}

// --- The event

void EventManager::SetEvent(Ref<TimedEvent> event) {
  // The same id means a refresh, which keeps the loaded info and the room. Having no event before
  // or after counts as a change, even if there was none both times.
  const bool isOther = !event || !_event || event->EventId != _event->EventId;
  if (isOther) _info = nullptr;
  _event = std::move(event);
  // Stays empty without an event, so that the update below also takes the previous event's items
  // from the backpack.
  BackpackManager::EventItems items;
  if (_event) {
    _superBoostEndsAt = Clock::Current().UtcNow() + _event->PartyTimeLeft;
    _superBoostBonus = _event->PartyTimeBonus;
    items.Collectibles = _event->Collectibles;
    items.LuckyGachaItemIds = _event->LuckyGachaItemIds;
    if (auto theme = _event->RunningTheme()) items.Boosts = theme->ItemBoosts;
  }
  _wallet = _event ? _event->Wallet : nullptr;
  // The backpack is updated before anything is announced, so that listeners who ask for boosts
  // find the new event's items there.
  if (auto* backpack = Module::TryGet<BackpackManager>()) backpack->UpdateEventData(std::move(items));
  AwaitNextTheme();
  Signal::Announce(Signals::EventWalletUpdated{_wallet});
  AnnounceTheme();
  if (!isOther) return;
  SetRoom({});
  // It may have begun around somebody.
  if (auto* room = VirtualWorld::Room::Current()) Async::Run([room] { return room->HandlePostRoomJoinAsync(); });
}

void EventManager::AnnounceTheme() { Signal::Announce(EventThemeUpdated{CurrentTheme()}); }

void EventManager::AwaitNextTheme() {
  _nextTheme.Run([this](Newest::Turn turn) -> Task<> {
    // Goes from one theme change to the next and ends when the event has no further one. `_event`
    // is read anew each round.
    while (const auto next = _event ? _event->NextThemeChange() : std::nullopt) {
      co_await DelayUntil(*next);
      if (!turn.IsNewest()) co_return;
      const auto theme = CurrentTheme();
      auto* backpack = Module::TryGet<BackpackManager>();
      if (backpack) backpack->UpdateBoosts(theme ? theme->ItemBoosts : std::vector<BackpackManager::ItemBoost>());
      AnnounceTheme();
      // A listener to the announcement may have set another event, which starts a newer turn; this
      // one must then not go on beside it.
      if (!turn.IsNewest()) co_return;
    }
  });
}

void EventManager::UpdateWallet(Ref<EventWallet> wallet) {
  _wallet = std::move(wallet);
  Signal::Announce(Signals::EventWalletUpdated{_wallet});
}

void EventManager::ApplyWallet(const std::string& eventId, const fbs::events::EventWallet* wallet) {
  // A wallet that arrives for an event since replaced is dropped, as it would overwrite the
  // present one.
  if (!wallet || !IsStill(eventId)) return;
  Guarded([&] { UpdateWallet(EventWallet::Read(*wallet)); });  // what came with it counts all the same
}

Ref<EventTheme> EventManager::FindTheme(const std::string& eventId, int index) const {
  // The order matters: the event is matched before its themes are touched, and a negative index is
  // ruled out before the cast to an unsigned type.
  const bool isThere = IsStill(eventId) && index >= 0 && index < std::ssize(_event->Themes);
  return isThere ? _event->Themes[size_t(index)] : nullptr;
}

std::optional<ActiveEvent> EventManager::ActiveEventData() const {
  if (!_event) return std::nullopt;
  return Events::ActiveEvent{_event->EventId, _event->Title, _event->Type, _event->HudImageUrl, _event->EndsAt};
}

int64_t EventManager::MaxParticipationTierTickets() const {
  const auto theme = CurrentTheme();
  return theme && theme->HasParticipationTiers ? theme->MaxParticipationTierTickets : 0;
}

bool EventManager::HasEnergy() const { return _wallet && _wallet->Energy.Amount() > 0; }

bool EventManager::IsEventRoom(const RoomAddress& address) const {
  const auto* key = _event ? _event->RoomKey() : nullptr;
  return key && address.Value == *key;
}

// Once is enough: it is there for whoever wants to read about the event.
void EventManager::LoadInfo() {
  // SetEvent clears `_info` when the event changes, so the next call loads again.
  if (_info || !_event || _loadingInfo.IsRunning()) return;
  _loadingInfo.Run([this] { return KeepAsking("EventManager.LoadInfo", [this] { return GetInfoAsync(); }); });
}

// --- Its room

void EventManager::SetRoom(EventRoom room) {
  // Index 0 is the state without an event room, which SetRoom({}) sets. Going from none to none
  // announces nothing; any other call does, even for the same kind of room.
  if (_room.index() == 0 && room.index() == 0) return;
  _room = std::move(room);
  AwaitBonusEnd();
  Signal::Announce(EventRoomUpdated{});
}

// The user may have gone on when it comes. Without what there is to read about the event one can still take part.
Task<> EventManager::FetchEventRoomDataAsync(std::string roomId) {
  LoadInfo();
  _roomId = roomId;
  // Room and event id are both noted before the request and compared after it, since either may
  // change while the answer is on its way. The id is a copy, as `_event` may be replaced
  // meanwhile.
  const auto here = Engine::Handle(VirtualWorld::Room::Current());
  const auto eventId = _event ? _event->EventId : "";
  WireBuilder builder;
  const auto request = events::CreateGetEventRoomInfoRequest(builder, builder.Text(roomId));
  const auto answer = co_await AskServer<events::GetEventRoomInfoResponse>(std::move(builder), request);
  const bool isThere = IsStill(eventId) && here && here.Get() == VirtualWorld::Room::Current();
  if (isThere && answer->event_room_info()) SetRoom(ReadEventRoom(*answer->event_room_info()));
}

void EventManager::TakeDonation(DonateTrack track, const DonateResult& result) {
  auto* room = std::get_if<DonateRoom>(&_room);
  if (!room) return;
  const auto idOf = [](auto& bot) { return bot ? bot->User()->Id : ""; };
  // The track that was served gets the next bot, or an empty id and no order if none follows.
  room->At(track) = {idOf(result.NextBot), result.NextOrder};
  auto& bonus = room->At(DonateTrack::Bonus);
  // A bonus bot moves in only if its place is free. After a donation on track A, one already
  // waiting keeps its order and its time; after one on the bonus track, the line above has already
  // filled the place.
  if (track != DonateTrack::Bonus && bonus.BotId.empty()) bonus = {idOf(result.BonusBot), result.BonusBotNextOrder};
  AwaitBonusEnd();
}

// Whoever got nothing in time leaves, and makes room for the next.
void EventManager::AwaitBonusEnd() {
  const auto bonusOrder = [this]() -> Ref<const DonateOrder> {
    auto* room = std::get_if<DonateRoom>(&_room);
    return room ? room->At(DonateTrack::Bonus).Order : nullptr;
  };
  const auto order = bonusOrder();
  if (!order || !order->ExpiresAt) return _bonusEnd.Cancel();
  // Starting again for the same order does not prolong it, because ExpiresAt is a fixed moment.
  _bonusEnd.Run([=, this](Newest::Turn turn) -> Task<> {
    co_await DelayUntil(*order->ExpiresAt);
    // Compares the pointers, so a new order is left alone even if it asks for the same. A match
    // also proves that the room is still a DonateRoom, so std::get below cannot throw.
    if (!turn.IsNewest() || bonusOrder() != order) co_return;
    std::get<DonateRoom>(_room).At(DonateTrack::Bonus) = {};
    Signal::Announce(BonusOrderExpired{});
  });
}

TicketSum EventManager::NextTickets() const {
  // LuckyTokenBoost is 1 where the theme has none, so item boosts add to 1: items of 0.2 and 0.3
  // give 1.5. Outside style and prank rooms only the two boosts are filled in.
  TicketSum sum{.SuperBoost = SuperBoost(), .Boost = ItemBoost() + LuckyTokenBoost()};
  if (auto* style = std::get_if<StyleRoom>(&_room)) {
    sum.Base = style->BaseTickets;
    sum.Streak = style->Combo;
  } else if (auto* prank = std::get_if<PrankRoom>(&_room)) {
    sum.Base = prank->BaseTickets();
    // The streak's bonus is a share on top: 0.25 becomes a combo of 1.25.
    if (_event && _event->Streak) sum.Combo = 1 + _event->Streak->Bonus, sum.Streak = _event->Streak->Current;
  }
  return sum;
}

// --- Boosts

bool EventManager::IsBoostItem(std::string_view itemId) const {
  const auto theme = CurrentTheme();
  return theme && std::ranges::count(theme->ItemBoosts, itemId, &BackpackManager::ItemBoost::ItemId) > 0;
}

float EventManager::ItemBoost() const {
  const auto theme = CurrentTheme();
  const auto* backpack = Module::TryGet<BackpackManager>();
  // Only a style theme can switch item boosts off; without any theme, the backpack's active items
  // still count.
  if (!backpack || (theme && theme->Style && !theme->Style->ItemBoostsForJudging)) return 0;
  float sum = 0;
  for (auto& item : backpack->ActiveLuckyGachaBoostItems()) sum += item.Boost;
  for (auto& item : backpack->ActiveRegularBoostItems()) sum += item.Boost;
  return sum;
}

float EventManager::MaxItemBoost() const {
  constexpr float mostItems = 20;
  const auto theme = CurrentTheme();
  if (!theme || theme->ItemBoosts.empty()) return 0;
  // An estimate from the strongest single item, not a sum over the theme's items: a best boost of
  // 0.05 gives 1. The check above is needed because the maximum of an empty range is undefined.
  return std::ranges::max(theme->ItemBoosts, {}, &BackpackManager::ItemBoost::Boost).Boost * mostItems;
}

float EventManager::LuckyTokenBoost() const {
  const auto theme = CurrentTheme();
  return theme && theme->Ltb ? theme->Ltb->Current : 1;
}

bool EventManager::AreSuperBoostItemsSupported() const {
  const auto* backpack = Module::TryGet<BackpackManager>();
  return backpack && backpack->GetCollectibleItem("stage_bonus_time_1") &&
         backpack->GetCollectibleItem("stage_bonus_time_2");
}

bool EventManager::ShouldHideSuperBoost() const {
  const auto* room = VirtualWorld::Room::Current();
  const auto info = room && room->Is3D() ? room->Info() : nullptr;
  // Hiding applies only to 3D rooms whose info is known. There the super boost shows only in the
  // world that belongs to the event.
  if (!info || info->Address.RoomType != fbs::room::RoomType::ThreeD) return false;
  return !_event || _event->WorldId != room->Id();
}

// --- Looks

void EventManager::SubmitSavedOutfit(Ref<const Outfit> outfit) {
  Async::Run([this, outfit]() -> Task<> {
    const auto theme = CurrentTheme();
    if (!theme) co_return ScheduleCommand(ShowIconTextToast{Strings::content_is_no_longer_available, "icon-hourglass-white"});
    // Copied before the wait, since `_event` may be another one once the look is submitted. If
    // submitting throws, neither the log entry nor the confirmation below follows.
    const auto eventId = _event->EventId;
    co_await SubmitOutfitAsync(eventId, theme->Index, outfit);
    Analytics::Log(Analytics::SubmittedOutfit{.event_id = eventId});
    ScheduleCommand(ShowConfirmationToast{.Message = Strings::your_look_submitted});
  });
}

}  // namespace Vaziza::Events
