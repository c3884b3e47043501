/*
 * Loads the user's ranks and the participation rewards for the current theme, then builds the page
 * from them: a hint, the rewards, the ranks and the crew's chest. Load starts on every display,
 * and again after a change of crew or theme, once the inventory is loaded, or when the user
 * retries. Loads may overlap, so only the newest one reaches Show. Show replaces the whole
 * content, while the skeleton and the failed cell stand beside it and are switched by Load.
 */
#include "screens/events/UIEventOverview.h"

#include "core/signals/UserSignals.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventCards.h"
#include "screens/events/EventHints.h"
#include "screens/events/UIEventCrewChestCycle.h"
#include "social/User.h"
#include "ui/UISeparator.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventOverview, UIView)

using Engine::VisualElement;
using EventType = fbs::events::AnyEvent;

void UIEventOverview::Bind() {
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
}

// Tickets may have been won since.
void UIEventOverview::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {  // who joins a crew shares its rank
    if (signal.User->IsLocal() && Has(signal.Properties, UserProperty::Crew)) Load();
  });
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) {  // each theme has ranks of its own
    const auto event = Module::Get<Events::EventManager>().ActiveEvent();
    const auto theme = event ? event->ThemeToShow() : nullptr;
    // Load sets _theme before it waits for anything, so a signal for the same theme doesn't start
    // a second load while the first is running.
    if (theme && theme->Index != _theme) Load();
  });
  WhileDisplayed(WhenInventoryIsLoaded([this] { Load(); }));  // what came of a claim without an answer
  Load();
}

// A running load refers to this view.
void UIEventOverview::OnDispose() { _loading.Cancel(); }

void UIEventOverview::Load() {
  auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Without a theme there is nothing to wait for, so the skeleton goes and the content stays as it
  // is.
  if (!theme) return _skeleton->SetDisplay(false);
  _theme = theme->Index;
  _failed->SetDisplay(false);
  // Id and index are copied, so both requests ask about the same event and theme even if another
  // one begins in between.
  const auto load = [this, manager, id = event->EventId, index = theme->Index](Newest::Turn turn) -> Task<> {
    const auto end = turn.AtEnd([this] {
      _skeleton->SetDisplay(false);
      // The failure shows only while there is no content. When a reload fails, the ranks drawn
      // earlier stay visible.
      _failed->SetDisplay(_content->ChildCount() == 0);
    });
    const auto ranks = co_await manager->GetLocalRanksAsync(id, index);
    auto rewards = co_await manager->GetTierRewardsAsync(id, index, fbs::events::TierType::Participation);
    // The result isn't used here: Show reads manager.Info() for the chest, which is why this is
    // awaited before it.
    co_await manager->GetInfoAsync();  // how far the crew's chest is
    // If the user joins a crew during the first load, a second one starts, and the ranks from
    // before the change are dropped here.
    if (turn.IsNewest()) Show(ranks, std::make_shared<const Events::TierRank>(std::move(rewards)));
  };
  _loading.Run(UIFailedCell::Explaining(*_failed, load));
}

void UIEventOverview::Show(const Events::LocalEventRanks& ranks, Ref<const Events::TierRank> rewards) {
  using enum UIEventRank::EventRankType;
  const auto& manager = *Events::EventManager::Instance();
  const auto event = manager.ActiveEvent();
  // The event may have ended during the loading. This comes before the clearing, so the old
  // content stays in that case.
  if (!event) return;
  ClearAndDisposeChildren(*_content);
  AddHint();
  const bool isStyle = event->Type == EventType::style_StyleEvent;
  // In a style event the first section is about judging and the model gets a section of its own
  // below; other events have a single individual rank.
  const auto type = isStyle ? EventProgressType::Judge : EventProgressType::Individual;
  AddTitle(isStyle ? Strings::judge : Strings::leaderboard_and_prizes);
  if (!rewards->Rewards.empty()) _content->Add(UIEventProgressReward::Instantiate(rewards, type));
  auto& card = AddCard();
  card.Add(UIEventRank::Instantiate(isStyle ? Judge : Individual, ranks.User, type));
  card.Add(Engine::Make<UISeparator>());
  card.Add(UIEventRank::Instantiate(Crew, ranks.Crew, type));
  if (isStyle) {
    AddTitle(Strings::model);
    _content->Add(UIView::Instantiate<UIModelOutfitSubmissionStatus>());
    AddCard().Add(UIEventRank::Instantiate(Model, ranks.Entry, EventProgressType::Model));
  }
  const auto info = manager.Info();
  // The card calls Load when its countdown ends or a claim fails. That rebuilds the content, and
  // with it the card itself.
  if (info && info->CrewChestCycle) _content->Add(UIEventCrewChestCycle::Instantiate(info->CrewChestCycle, [this] { Load(); }));
}

void UIEventOverview::AddHint() {
  // Needs an active event; Show has checked for one just before. A type with none of the three
  // hints adds nothing.
  const auto type = Module::Get<Events::EventManager>().ActiveEvent()->Type;
  const auto add = [&](LocalizedString text, std::string icon) {
    _content->Add(UIHint::Instantiate(text, Strings::how_to_play_question, [type] { EventHints::Show(type); }, icon));
  };
  if (type == EventType::donate_DonateEvent) add(Strings::donate_event_hint, "icon-donate-event-hint");
  if (type == EventType::prank_PrankEvent) add(Strings::prank_event_hint, "icon-prank-event-hint");
  if (type == EventType::style_StyleEvent) add(Strings::style_event_hint, "icon-style-event-hint");
}

void UIEventOverview::AddTitle(LocalizedString title) {
  auto label = Engine::Make<UILabel>(title);
  label->AddToClassList("event-overview__rank-title");
  _content->Add(std::move(label));
}

VisualElement& UIEventOverview::AddCard() {
  auto card = Engine::Make<VisualElement>();
  card->AddToClassList("event-overview__card-background");
  // The Ref is copied, not moved: the content keeps the card alive after this method, and the
  // returned reference is good until the content is cleared.
  _content->Add(card);
  return *card;
}

}  // namespace Vaziza::UI
