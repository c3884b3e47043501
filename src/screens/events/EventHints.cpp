/*
 * Shows the slides that explain how an event is played, either on request or once by itself, with
 * a stored setting per event type to remember the latter.
 */
#include "screens/events/EventHints.h"

#include "commands/PopupCommands.h"
#include "screens/events/Settings.h"
#include "screens/events/UIEventHowToPlay.h"

namespace Vaziza::UI::EventHints {

using enum fbs::events::AnyEvent;

static const std::vector<EventHowToPlaySlide>* SlidesOf(fbs::events::AnyEvent type) {
  if (type == donate_DonateEvent) return &EventConstants::DonateHints();
  if (type == prank_PrankEvent) return &EventConstants::PrankHints();
  return type == style_StyleEvent ? &EventConstants::StyleHints() : nullptr;
}

void Show(fbs::events::AnyEvent type) {
  // Types without slides open nothing.
  if (const auto* slides = SlidesOf(type)) {
    ScheduleCommand(OpenAlert{.View = UIEventHowToPlay::Instantiate(*slides, type), .CloseOnBackgroundClick = false});
  }
}

void ShowIfNeeded(fbs::events::AnyEvent type) {
  if (!SlidesOf(type)) return;
  // The check above leaves three types, so the last branch stands for style events alone.
  auto& isShown = type == donate_DonateEvent ? Settings::ShownDonateHint
                  : type == prank_PrankEvent ? Settings::ShownPrankHint
                                             : Settings::ShownStyleHint;
  if (isShown.Get()) return;
  // Set before the alert is scheduled, so a second call right afterwards does not bring up another
  // one.
  isShown.Set(true);
  Show(type);
}

}  // namespace Vaziza::UI::EventHints
