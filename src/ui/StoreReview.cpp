/*
 * Decides whether the user may be asked for a store rating and opens the dialog. Two settings
 * carry the state between calls: the time of the last prompt, which starts a waiting period, and a
 * flag that ends the asking for good. The dialog's buttons write the same settings that
 * CanShowPrompt reads.
 */
#include "ui/StoreReview.h"

#include "engine/device/Plugins.h"
#include "l10n/strings/ui.h"
#include "ui/Settings.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace {

constexpr auto TimeBetweenPrompts = std::chrono::hours(24);

void RememberPrompt() { Settings::LastStoreReviewPromptTime.Set(Clock::Current().UtcNow()); }
// Used by both the rate and the never button, so the flag means that no more prompts are wanted,
// not that a rating was given.
void NeverAskAgain() { Settings::RatedTheApp.Set(true); }

void ShowPrompt() {
  using UI::UIGenericMenu;
  using Type = UIGenericMenu::ButtonType;
  auto rate = [] {
    Engine::Plugins::Current().appRating->OpenPlayStore();
    NeverAskAgain();
  };
  UIGenericMenu::Open({.Title = Strings::rate_app_dialog_title,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UI::UILabel>(Strings::rate_app_dialog_message),
                       .Buttons = {{.Type = Type::Primary,
                                    .Text = Strings::rate_app_dialog_button_rate,
                                    .Callback = rate},
                                   {.Type = Type::Primary25,
                                    .Text = Strings::rate_app_dialog_button_later,
                                    .Callback = RememberPrompt},
                                   {.Type = Type::GrayTransparent,
                                    .Text = Strings::rate_app_dialog_button_never,
                                    .Callback = NeverAskAgain}}});
}

}  // namespace

bool StoreReview::CanShowPrompt() {
  // Negative when the stored time lies ahead of the clock, for example after the clock was set
  // back; then there is no prompt until the clock is 24 hours past it.
  auto elapsed = Clock::Current().UtcNow() - Settings::LastStoreReviewPromptTime.Get();
  // At 23:59:59.9 the elapsed time floors to 86399 seconds, less than the 86400 needed; at 24
  // hours sharp the prompt is allowed.
  return Engine::Plugins::Current().appRating->HasStore() && !Settings::RatedTheApp.Get() &&
         std::chrono::floor<std::chrono::seconds>(elapsed) >= TimeBetweenPrompts;
}

void StoreReview::ShowPromptIfPossible() {
  if (!CanShowPrompt()) return;
  ShowPrompt();
  // The later button writes the time again, so its 24 hours run from the answer and not from the
  // opening.
  RememberPrompt();  // also if the user doesn't answer
}

}  // namespace Vaziza
