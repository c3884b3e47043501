/*
 * Carries out the event commands that other screens schedule: it opens pages and popups, starts a
 * scavenge, and opens the closet for a style challenge. The table at the end ties each command
 * type to its handler. Since an event may end between scheduling and handling, the handlers that
 * depend on one ask the manager for it again and do nothing if it is gone.
 */
#include "avatar/Outfit.h"
#include "commands/Items.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "events/DonateResult.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "screens/closet/UICloset.h"
#include "screens/events/SuperBoost.h"
#include "screens/events/UIBackpack.h"
#include "screens/events/UIEventAction.h"
#include "screens/events/UIEventInfo.h"
#include "screens/events/UIEventRewardAnimation.h"
#include "screens/events/UIStyleChallengeVoting.h"
#include "screens/main/CommandTable.h"
#include "social/User.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza {

using Events::EventManager;

// --- Pages

static void OpenEvent(IGame& game, const OpenEventInfo&) {
  if (!Module::Get<EventManager>().ActiveEvent()) return;  // it is over
  game.OpenInFullScreen({.View = UI::UIView::Instantiate<UI::UIEventInfo>(),
                         .HideBackground = false,
                         .PreventContainerHiding = true,
                         .NavControllerStyle = UI::PopupNavControllerStyle::None});
}

static Ref<UI::UIView> OpenRewards(IGame& game, const OpenEventRewardPopup& command) {
  if (command.Rewards.empty()) return nullptr;  // tickets alone are in the ranking
  // Only the first reward is shown, however many the command carries. The configuration is
  // dereferenced unchecked, so whoever sends rewards must set it too.
  return game.OpenModal({.View = UI::UIEventRewardAnimation::Instantiate(command.Rewards.front(), *command.Configuration),
                         .Animation = UI::PopupAnimation::FadeIn,
                         .ShouldBeQueued = command.ShouldBeQueued});
}

// --- In the event's room

static void Prank(IGame& game, const RouteToPrankEvent& command) {
  game.OpenEventPopup(UI::UIPrankEvent::Instantiate(command.User));
}

static void Donate(IGame& game, const RouteToDonateEvent& command) {
  // Without an order there is nothing to donate to, and no popup opens.
  if (command.DonateOrder) game.OpenEventPopup(UI::UIDonateEvent::Instantiate(command.Bot, command.DonateOrder, command.Track));
}

static void JudgeLooks(IGame& game, const RouteToStyleVoting& command) {
  if (Module::Get<EventManager>().ActiveEvent()) game.OpenEventPopup(UI::UIStyleChallengeVoting::Instantiate(command.JudgeId));
}

static void Scavenge(const ScavengeUser& command) {
  auto* manager = EventManager::Instance();
  const auto event = manager->ActiveEvent();
  const auto user = command.UserAvatar ? command.UserAvatar->User() : nullptr;
  // Scavenging needs a running event, a user behind the avatar and a donation room as the current
  // room. If one of them is missing, the press is ignored silently.
  if (!event || !user || !std::holds_alternative<Events::DonateRoom>(manager->Room())) return;
  // Energy is checked last, so the refill is offered only where scavenging would otherwise go
  // ahead.
  if (!manager->HasEnergy()) return UI::OpenEnergyRefill();
  // Captures by value, since this function may return before the request is finished.
  Async::Run([=]() -> Task<> { co_await manager->ScavengeAsync(event->EventId, user->Id); });
}

// --- Looks

static void OpenClosetForLook(IGame& game, const OpenClosetForStyleChallenge&) {
  const auto event = Module::Get<EventManager>().ActiveEvent();
  // A look can be handed in for the theme that is running, so this asks for that one, while the
  // status card asks for the theme to show.
  const auto theme = event ? event->RunningTheme() : nullptr;
  if (!theme || !theme->Style) return;  // nobody judges looks now
  const auto submitted = theme->SubmittedOutfit();
  // The prompt and the earlier look exclude each other: a first visit brings the prompt with title
  // and description, a later one brings the submitted outfit instead.
  auto mode = UI::ClosetMode::ForStyleEvent(
      theme->Title, submitted ? std::nullopt : std::optional(UI::ClosetPrompt::ForEvent(theme->Title, theme->Description)),
      submitted ? std::optional(*submitted) : std::nullopt, [](const Outfit& outfit) {
        // Saving just dispatches a signal with a copy of the outfit, as the reference is good for
        // the length of this call. Sending it on is left to whoever listens.
        Signal::Dispatch(Events::OutfitForStyleEventSaved{std::make_shared<const Outfit>(outfit)});
      });
  auto closet = UI::UICloset::Instantiate(std::move(mode));
  // The closet is asked before it closes and answers through the callback it is handed, so it can
  // delay or refuse. The plain pointer relies on the popup holding the view.
  game.OpenInFullScreen({.View = closet,
                         .ShouldClose = [closet = closet.get()](auto answer) { closet->ShouldClose(std::move(answer)); },
                         .NavControllerStyle = UI::PopupNavControllerStyle::None});
}

// OnGame handlers also receive the game, which they need to open something; On handlers get the
// command alone.
COMMANDS(OnGame<OpenEventInfo>(OpenEvent), OnGame<OpenEventRewardPopup>(OpenRewards),
         OnGame<OpenBackpack>([](IGame& game, auto&) {
           game.OpenInFullScreen({.View = UI::UIView::Instantiate<UI::UIBackpack>()});
         }),
         OnGame<RouteToPrankEvent>(Prank), OnGame<RouteToDonateEvent>(Donate), OnGame<RouteToStyleVoting>(JudgeLooks),
         On<ScavengeUser>(Scavenge), On<OpenEnergyRefillPopup>([](auto&) { UI::OpenEnergyRefill(); }),
         OnGame<OpenClosetForStyleChallenge>(OpenClosetForLook))

}  // namespace Vaziza
