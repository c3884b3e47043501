/*
 * Runs the sheets through which a user acts on somebody in an event room, and the energy counter.
 * The shared base decides when a sheet closes, runs one request at a time through Do and swaps the
 * action part for the results. The prank and donation sheets fill in what can be used, check that
 * the user can pay, send the request and show what came of it. Both read the manager's current
 * room each time instead of keeping it, and redraw when the room or the backpack changes.
 */
#include "screens/events/UIEventAction.h"

#include "commands/Shop.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/PlaySound.h"
#include "events/DonateResult.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "events/EventWallet.h"
#include "events/PrankResult.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLook.h"
#include "screens/events/SuperBoost.h"
#include "screens/room/WhereTheyStand.h"
#include "social/User.h"
#include "ui/QuickPresses.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventEnergy, UIView)
ABSTRACT_ELEMENT_CLASS(UIEventAction, UIView)
VIEW_CLASS(UIPrankEvent, UIEventAction)
VIEW_CLASS(UIDonateEvent, UIEventAction)

using Events::EventManager;
using PrankHelper = EventManager::PrankHelper;
using DonateHelper = EventManager::DonateHelper;

// --- Energy

void UIEventEnergy::Bind() {
  BindPress(*this, [] { ScheduleCommand(OpenEnergyRefillPopup()); });
}

void UIEventEnergy::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The energy is read again twice a second, so the label follows it without a signal. The direct
  // call after this fills the label at once.
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
  Tick();
}

void UIEventEnergy::Tick() {
  const auto* manager = EventManager::Instance();
  const auto wallet = manager ? manager->Wallet() : nullptr;
  SetDisplay(wallet != nullptr);
  if (wallet) _energyLabel->SetText(Strings::num_out_of, wallet->Energy.Amount(), wallet->Energy.Max());
}

// --- What all have in common

void UIEventAction::Bind() {
  _resultsContainer->SetDisplay(false);
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_sheet, [] {}, {.effect = PressEffect::NONE, .sound = false});  // beside it a tap closes all
}

void UIEventAction::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(HoldPrizes());
  WhileDisplayed(MakeRoomFor(*_sheet));
  // Goes through the parent's children, so the close button and its siblings are all covered.
  for (auto& button : _closeButton->Parent()->Children()) WhileDisplayed(KeepWordsOff(*button));
  if (_user) WhileDisplayed(LightTileOf(*_user));
  ListenWhileDisplayed<Signals::BackpackUpdated>([this](auto&) { ShowItems(); });
  ListenWhileDisplayed<Signals::RoomUnloaded>([this](auto&) { ClosePopupOrNavigateBack(*this); });
  ListenWhileDisplayed<Events::EventRoomUpdated>([this](auto&) {
    const auto self = Share();  // closing may let go of it
    CloseIfOver();
    if (!IsDisposed()) ShowItems();
  });
  // Scheduled instead of called directly, so the sheet isn't closed in the middle of its own
  // OnDisplayBegin.
  WhileDisplayed(Schedule([this] { CloseIfOver(); }));  // it may have ended on the way to the shop
  ShowItems();
}

bool UIEventAction::IsOver() const {
  // An empty variant means that the user is in no event room. Donations override this with a
  // narrower test, and CloseIfOver uses whichever applies.
  const auto* manager = EventManager::Instance();
  return !manager || std::holds_alternative<std::monostate>(manager->Room());
}

// What comes of the last action is still shown.
void UIEventAction::CloseIfOver() {
  if (IsOver() && _actionContainer->IsDisplayed() && !IsRunningAsync()) ClosePopupOrNavigateBack(*this);
}

void UIEventAction::Do(std::function<Task<>()> action) {
  // While the action runs, CloseIfOver does nothing, so an end that came during the wait would go
  // unnoticed. The check is therefore repeated here. After a success the action part is hidden,
  // and the results stay until they are tapped.
  RunAsync([action = std::move(action)](Ref<AsyncContext>) { return action(); }, {.callback = [this] {
    if (!IsDisposed()) CloseIfOver();
  }});
}

void UIEventAction::ShowResults() {
  _actionContainer->SetDisplay(false);
  _resultsContainer->SetDisplay(true);
  BindPress(*_resultsContainer, OnceSeen([this] { ClosePopupOrNavigateBack(*this); }),
            {.effect = PressEffect::NONE});
}

static UIEventItemCell::Content ContentOf(const std::string& itemId, int cost = 0) {
  // With no backpack or an unknown id the count is 0, which HasOrOffers then treats as not owning
  // the item.
  const auto* backpack = Module::TryGet<BackpackManager>();
  const auto item = backpack ? backpack->GetCollectibleItem(itemId) : nullptr;
  if (!item) return {.Owned = 0, .Cost = cost};
  return {.ImageUrl = item->ImageUrl(), .Subtitle = item->Subtitle, .Owned = item->Count(), .Cost = cost};
}

// Not a plain query: when the user has too few, it opens the item collection. Callers just stop on
// false.
static bool HasOrOffers(const std::string& itemId, int amount) {  // otherwise one can buy it
  const bool has = ContentOf(itemId).Owned >= amount;
  if (!has) OpenEventItemCollection();
  return has;
}

// --- Pranks

static constexpr int LastRegularStage = Events::PrankRoom::RegularStages,
                     LastBonusStage = LastRegularStage + Events::PrankRoom::BonusStages, FinalStage = LastBonusStage + 1;

std::string StageText(int number) {
  if (number >= FinalStage) return Strings::final_stage;
  // Bonus stages are numbered afresh after the regular ones: 12 is shown as bonus stage 2.
  if (number > LastRegularStage) return Strings::bonus_stage.Format(number - LastRegularStage);
  return Strings::stage_out_of10.Format(number);
}

std::string StageChangeText(int before, int now, bool success) {
  // Going from the final stage to stage 1 completes the round, so it isn't reported as a demotion.
  // From 14 to 5 without success is one.
  if (now == before || (now == 1 && before == FinalStage)) return {};
  // Equal stages have already returned, so this means a higher number, or a success even if the
  // number fell.
  const bool isUp = now >= before || success;
  if (now >= FinalStage) return isUp ? Strings::promoted_to_final_stage : Strings::demoted_to_final_stage;
  if (now > LastRegularStage) {
    return (isUp ? Strings::promoted_to_bonus_stage : Strings::demoted_to_bonus_stage).Format(now - LastRegularStage);
  }
  return (isUp ? Strings::promoted_to_stage : Strings::demoted_to_stage).Format(now);
}

Ref<UIPrankEvent> UIPrankEvent::Instantiate(Ref<Vaziza::User> user) {
  auto popup = UIView::Instantiate<UIPrankEvent>();
  popup->_user = std::move(user);
  return popup;
}

void UIPrankEvent::ShowItems() {
  const auto* manager = EventManager::Instance();
  const auto* room = manager ? std::get_if<Events::PrankRoom>(&manager->Room()) : nullptr;
  if (!room || IsRunningAsync()) return;  // what it takes is booked before the result is shown
  _stageLabel->SetPrelocalizedText(StageText(room->StageIndex + 1));
  _tickets->ConfigureTickets(manager->NextTickets());
  ClearAndDisposeChildren(*_itemsContainer);
  const auto add = [&](const UIEventItemCell::Content& content, PrankHelper helper, const std::string& itemId) {
    // The id is copied into the handler, which runs long after this function has returned.
    _itemsContainer->Add(UIEventItemCell::Instantiate(content, [this, helper, itemId] { Prank(helper, itemId); }));
  };
  add(ContentOf("stage_tickets_helper"), PrankHelper::TicketHelper, "stage_tickets_helper");
  add(ContentOf("stage_success_helper"), PrankHelper::SuccessHelper, "stage_success_helper");
  add({.ImageUrl = room->ActionImageUrl, .Subtitle = Strings::next_prank_chance.Format(room->NextPrankChance)},
      PrankHelper::NONE, "");
}

void UIPrankEvent::Prank(PrankHelper helper, const std::string& itemId) {
  auto* manager = EventManager::Instance();
  const auto event = manager->ActiveEvent();
  const auto* room = std::get_if<Events::PrankRoom>(&manager->Room());
  if (!event || !room) return;
  // Energy comes before the item: a user who lacks both is led to the refill, not to the item
  // collection. Donations make no such check.
  if (!manager->HasEnergy()) return OpenEnergyRefill();
  if (!itemId.empty() && !HasOrOffers(itemId, 1)) return;
  // The event id and the stage are copied before the request, because the room may have moved on
  // by the time the answer comes. StageChangeText needs the stage from before: index 9 gives 10,
  // and a result with index 10 then reads as a promotion to bonus stage 1.
  Do([this, manager, helper, id = event->EventId, before = room->StageIndex + 1]() -> Task<> {
    const auto result = co_await manager->PrankAsync(id, _user->Id, helper);
    co_await Async::Delay(500);  // one sees it in the room first
    // The view may have been disposed during either wait, so its elements are touched only after
    // this check.
    if (IsDisposed()) co_return;
    const auto change = StageChangeText(before, result.StageIndex + 1, result.Success);
    PlaySound(result.Success ? "events/Prank" : "events/Missed");
    EnableInClassList("event-action--failed", !result.Success);
    _resultTitle->SetText(result.Success ? Strings::success_loud : Strings::oh_no_loud);
    _resultImage->EnableInClassList("icon-party-popper", result.Success);
    _resultImage->EnableInClassList("icon-pensive-face", !result.Success);
    // An empty text means there is no change to report, and the line is hidden.
    _stageUpdate->SetDisplay(!change.empty());
    _stageUpdate->SetPrelocalizedText(change);
    _results->Setup(result.Tickets, result.TicketsWon, result.Rank, result.RanksAdvanced, result.ActionRewards);
    ShowResults();
  });
}

// --- Donations

Ref<UIDonateEvent> UIDonateEvent::Instantiate(Ref<Vaziza::User> bot, Ref<const Events::DonateOrder> order,
                                              Events::DonateTrack track) {
  auto popup = UIView::Instantiate<UIDonateEvent>();
  popup->_npcName->SetEmojiPrelocalizedText(bot->ShownName());
  popup->_user = std::move(bot);
  popup->_order = std::move(order);
  popup->_track = track;
  popup->_heartsContainer->SetDisplay(track != Events::DonateTrack::Bonus);
  // The order must be set before this, since the level is read from it.
  popup->ShowHearts(popup->_order->Level);
  return popup;
}

void UIDonateEvent::OnDisplayBegin() {
  UIEventAction::OnDisplayBegin();
  // An order can run out by the clock while the room stays as it is, so the base class's listeners
  // don't suffice.
  ListenWhileDisplayed<Events::BonusOrderExpired>([this](auto&) { CloseIfOver(); });
}

const Events::DonateRoom::Stand* UIDonateEvent::Stand() const {
  const auto* manager = EventManager::Instance();
  const auto* room = manager ? std::get_if<Events::DonateRoom>(&manager->Room()) : nullptr;
  // The track doubles as the index into the room's stands.
  const auto* stand = room ? &room->Stands.at(size_t(_track)) : nullptr;
  // Null as well when the stand has no order or another bot has taken it. The pointer leads into
  // the manager's room, so fetch it anew for each use.
  return stand && stand->Order && stand->BotId == _user->Id ? stand : nullptr;
}

bool UIDonateEvent::IsOver() const {
  // An order without an expiry ends only with its stand. At the very moment of expiry it already
  // counts as over.
  return !Stand() || (_order->ExpiresAt && *_order->ExpiresAt <= Clock::Current().UtcNow());
}

void UIDonateEvent::ShowHearts(int level) {
  constexpr int hearts = 5;
  _heartsContainer->Clear();
  for (int i = 0; i < hearts; ++i) {
    // Each heart stands for two levels. Level 5 gives 5, 3, 1, -1 and -3: two full hearts, one
    // half and two empty.
    const int halves = level - 2 * i;
    auto heart = Engine::Make<VisualElement>();
    heart->AddToClassList(halves > 1 ? "icon-donate-heart-full" : halves == 1 ? "icon-donate-heart-half-full" : "icon-donate-heart-empty");
    _heartsContainer->Add(std::move(heart));
  }
}

void UIDonateEvent::ShowItems() {
  const auto* manager = EventManager::Instance();
  if (!manager || !_order || IsRunningAsync()) return;
  // The same bot may want something new by now. The sheet then takes over that order, before the
  // tickets and items below are worked out from it.
  if (const auto* stand = Stand(); stand && stand->Order != _order) {
    _order = stand->Order;
    ShowHearts(_order->Level);
  }
  const bool isBonus = _track == Events::DonateTrack::Bonus;
  Events::TicketSum sum{.Base = _order->Tickets, .SuperBoost = manager->SuperBoost()};
  // On the bonus track only the super boost is added to the base tickets; item and lucky token
  // boosts are left out.
  if (!isBonus) sum.Boost = manager->ItemBoost() + manager->LuckyTokenBoost();
  _tickets->ConfigureTickets(sum);
  ClearAndDisposeChildren(*_itemsContainer);
  const auto add = [&](DonateHelper helper, const std::string& itemId, int amount, std::string subtitle) {
    auto content = ContentOf(itemId, amount);
    // A given subtitle replaces the item's own; an empty one keeps what ContentOf found.
    if (!subtitle.empty()) content.Subtitle = std::move(subtitle);
    _itemsContainer->Add(UIEventItemCell::Instantiate(content, [=, this] { Donate(helper, itemId, amount); }));
  };
  // The bonus track takes two helpers instead of one. The same number is shown as the cost,
  // checked against the backpack and sent.
  const int helpers = isBonus ? 2 : 1;
  add(DonateHelper::TicketHelper, "stage_tickets_helper", helpers, "");
  add(DonateHelper::SuccessHelper, "stage_success_helper", helpers, "");
  const auto ordered = Module::Get<BackpackManager>().GetCollectibleItem(_order->CollectibleId);
  add(DonateHelper::NONE, _order->CollectibleId, _order->Amount, ordered ? ordered->ToGameItem()->DisplayName() : "");
}

void UIDonateEvent::Donate(DonateHelper helper, const std::string& itemId, int amount) {
  auto* manager = EventManager::Instance();
  const auto event = manager->ActiveEvent();
  // With 1 owned and 2 needed, the item collection opens and nothing is sent.
  if (!event || !HasOrOffers(itemId, amount)) return;
  Do([=, this, id = event->EventId]() -> Task<> {
    const auto given = std::make_shared<const GameItem>(
        GameItem{.Id = itemId, .Type = fbs::item::GameItemType::Collectible, .Amount = amount});
    const auto result = co_await manager->DonateAsync(id, _track, helper, given);
    if (IsDisposed()) co_return;
    // The level of the next order shows how the hearts stand after this donation. Without a next
    // order they stay as they were.
    if (result.NextOrder) ShowHearts(result.NextOrder->Level);
    _results->Setup(result.Tickets, result.TicketsWon, result.Rank, result.RanksAdvanced, result.ActionRewards);
    ShowResults();
  });
}

}  // namespace Vaziza::UI
