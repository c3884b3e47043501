/*
 * Turns gacha commands into screens; the table at the end ties each command to its handler.
 * Opening a gacha fetches it, plays an introductory film if one is due, waits until that has gone
 * and then opens the page that fits its kind. A free box is spun without a page being opened here,
 * and its caller is told how it ended. Spins that the user holds as items are checked against the
 * inventory before their page opens.
 */
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "items/CurrencyDescriptor.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/gacha.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/gacha/UIGacha.h"
#include "screens/gacha/UIGachaInfo.h"
#include "screens/gacha/UIGachaItemSwapping.h"
#include "screens/gacha/box/UIBlindboxGacha.h"
#include "screens/gacha/cards/UIBlindboxGachaVideoPreview.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "shop/Gacha.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza {

using namespace UI;

// Landscape overrules the window asked for: a popup becomes a modal with a navigation controller
// of its own. In portrait a modal gets none, and whatever is neither modal nor popup opens
// fullscreen.
static void OpenIn(NavigationWindowType window, Ref<UIView> view) {
  const auto config = PopupConfig::FullscreenSheet();
  const auto animation = PopupAnimation::SlideAndFadeBottom;
  if (Screen::IsLandscape() || window == NavigationWindowType::Modal) {
    ScheduleCommand(OpenModal{
        .View = view, .CreateNavController = Screen::IsLandscape(), .Animation = animation, .Config = config});
  } else if (window == NavigationWindowType::Popup) {
    ScheduleCommand(OpenPopup{.View = view, .Animation = animation, .Config = config});
  } else {
    ScheduleCommand(OpenFullscreen{.View = view, .Animation = animation, .Config = config});
  }
}

// What a blind box has to say for itself, once.
static Task<> ShowIntroVideo(Ref<const Shop::Gacha> gacha, NavigationWindowType window) {
  if (!UIBlindboxGachaVideoPreview::IsDue(*gacha)) co_return;
  const auto film = UIBlindboxGachaVideoPreview::Instantiate(gacha);
  TaskSource<> end;
  auto ended = end.GetTask();
  // The captured source is const inside the lambda, so Finish is called on a copy; this relies on
  // copies sharing one completion. It is hooked up before the film opens, so its closing can't be
  // missed.
  WhenGone(*film, [end] { TaskSource(end).Finish(); });
  OpenIn(window, film);
  co_await std::move(ended);
}

static void OpenGacha(const OpenGachaPopup& command, UICommandExecutor& executor) {
  // The id is part of the name, so different gachas don't count as the same run. The command is
  // copied because the coroutine goes on after this function has returned.
  executor.RunOnce("gacha " + command.GachaId, [command](Ref<AsyncContext>) -> Task<> {
    const auto gacha = co_await ForPage(Module::Get<IGachaManager>().GetGachaAsync(command.GachaId));
    // No gacha means that the sale is over: the user gets a message and no page.
    if (!gacha) co_return Notify(Toast::Error(Strings::sale_ended_message));
    // Suspends until the film has gone, so the page never opens on top of it.
    co_await ShowIntroVideo(gacha, command.NavigationType);
    if (gacha->IsBlindbox()) OpenIn(command.NavigationType, UIBlindboxGacha::Instantiate(gacha, command.DropAnalyticsData));
    else OpenIn(command.NavigationType, UIGacha::Instantiate(gacha, command.DropAnalyticsData));
  });
}

static void OpenBox(const OpenFreeBlindBox& command) {
  Async::Run([command]() -> Task<> {
    bool hasOpened = false;
    // Declared after hasOpened and so destroyed before it, which keeps the captured reference
    // valid when OnEnd is told.
    const Connection end([&] {
      if (command.OnEnd) command.OnEnd(hasOpened);
    });
    co_await Spin({command.Gacha, {.Type = Shop::GachaButton::ButtonType::Free}}, [] { return nullptr; });
    // If Spin throws, this is skipped and the flag stays false.
    hasOpened = true;
  });
}

// None if the user doesn't have so many.
static Ref<UIView> SpinBox(IGame& game, const OpenBlindBoxSpin& command) {
  const auto currency = std::dynamic_pointer_cast<const CurrencyDescriptor>(command.Item->Descriptor());
  // The order matters: the cast gives null for an item that is no currency, and that is tested
  // before currency is used. Asking for 5 while holding 3 fails, and so does asking for 0.
  const bool canSpin = currency && currency->IsBlindBoxSpin() && command.Amount > 0 &&
                       Module::Get<IInventoryManager>().GetAvailableItemCount(command.Item->Key()) >= command.Amount;
  if (!canSpin) return nullptr;
  // Each spin costs one of the item: an amount of 3 makes a button for 3 spins at the price of 3.
  const Shop::GachaButton button{.Spins = command.Amount,
                                 .Cost = CurrencyCostDescriptor::Of(*command.Item->WithAmount(command.Amount))};
  const auto page = UIBlindboxGacha::Instantiate(currency->BlindBoxId, button);
  // Set before the page opens, so that OnClosed also hears of one that closes at once.
  WhenGone(*page, command.OnClosed);
  return game.OpenModal({.View = page, .Config = PopupConfig::FullscreenSheet()});
}

// Handlers under OnGame receive the game and return the view they opened, or null as SpinBox does;
// those under On take the command and, if they want it, the executor.
COMMANDS(On<OpenGachaPopup>(OpenGacha), On<OpenFreeBlindBox>(OpenBox), OnGame<OpenBlindBoxSpin>(SpinBox),
         OnGame<OpenItemSwapping>([](IGame& game, auto& command) {
           return game.OpenModal({.View = UIGachaItemSwapping::Instantiate(command),
                                  .CreateNavController = true,
                                  .Animation = PopupAnimation::None,
                                  .Config = PopupConfig::FullscreenSheet()});
         }),
         On<RouteToGachaInfo>([](auto& command, UICommandExecutor& executor) {
           return executor.OpenScreen(UIGachaInfo::Instantiate(command.Gacha));
         }))

}  // namespace Vaziza
