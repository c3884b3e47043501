/*
 * Shows a title and a description for a bonus reward, with one button below. Bind hides the view
 * and wires the button; SetUp then decides whether the view appears, which texts it has and what a
 * press does. SetUp may be called again for another reward, and the last call counts.
 */
#include "ui/rewards/UIGachaBonusFooter.h"

#include "l10n/strings/ui/rewards.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaBonusFooter, UIView)

static std::pair<LocalizedString, LocalizedString> TextsOf(std::optional<UIGachaBonusFooter::BonusType> type) {
  using enum UIGachaBonusFooter::BonusType;
  switch (type.value_or(SecretReward)) {
    case Progress: return {Strings::you_won_progress_reward, Strings::complete_full_set_to_get_completion};
    case Kompu: return {Strings::your_progress_has_been_reset, Strings::you_can_complete_the_collection_again};
    case LimitedTimeKompu: return {Strings::you_won_limited_time_reward, Strings::complete_collection_before_time_runs_out};
    case SpinProgress: return {Strings::you_won_spin_reward, Strings::empty_string};
    default: return {Strings::empty_string, Strings::empty_string};
  }
}

void UIGachaBonusFooter::Bind() {
  SetDisplay(false);
  BindPress(*_wooButton, [this] {
    if (_onWooButtonPressed) _onWooButtonPressed();
  });
}

void UIGachaBonusFooter::SetUp(std::optional<BonusType> type, std::function<void()> onWooButtonPressed) {
  _onWooButtonPressed = std::move(onWooButtonPressed);
  // Having a type is what shows the footer, even one that TextsOf leaves to its default.
  SetDisplay(type.has_value());
  const auto [title, description] = TextsOf(type);
  _bonusTitleLabel->SetText(title);
  _bonusDescriptionLabel->SetText(description);
}

}  // namespace Vaziza::UI
