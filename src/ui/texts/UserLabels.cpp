/*
 * Fills labels with user names, badges and amounts, and translates follow states and style
 * preferences into what the interface or the user data needs. The label functions set both text
 * and style classes, so the style sheets decide much of the look. They can be called again on the
 * same label when its value changes.
 */
#include "ui/texts/UserLabels.h"

#include "core/RichText.h"
#include "device/Palettes.h"
#include "l10n/strings/ui/texts.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

namespace UI {

void SetNameWithBadgeText(UILabel& label, std::string_view name, UserNameBadge badge, bool colorName) {
  // Goes through all badges, not just the new one, so that a label used again loses the class of
  // its former badge.
  for (auto& [badgeName, each] : NamesOf(badge)) {
    label.EnableInClassList(fmt::format("UserNameBadge-{}", badgeName), each == badge);
  }
  label.EnableInClassList("name-with-badge", !colorName);  // the sheets know what is dark now
  label.SetPrelocalizedText(WithBadge(RichTextUtils::RemoveAllTags(name), badge, true));
}

void SetAmount(UILabel& label, int32_t amount) {
  label.AddToClassList("amount-label");
  label.EnableInClassList("amount-label--empty", amount == 0);
  label.SetPrelocalizedText("x" + LocalizedValue(amount).Value);
}

void SetAmountAndMin(UILabel& label, int32_t amount, int32_t min) {
  label.AddToClassList("amount-label");
  // Reaching the minimum is enough: 4 of 5 is red, 5 of 5 is not.
  const auto color = amount < min ? Tertiary::Dragonfruit : Accents::OnDark;
  label.SetPrelocalizedText(
      fmt::format("{} / {}", Colored(LocalizedValue(amount).Value, color), LocalizedValue(min).Value));
}

}  // namespace UI

std::string ToLocalizedString(UserFollowState state) {
  switch (state) {
    case UserFollowState::Following: return Strings::following;
    case UserFollowState::Requested: return Strings::requested;
    case UserFollowState::Friends: return Strings::friends;
    // Any other state offers the action itself, while the cases above name what has been reached.
    default: return Strings::follow;
  }
}

fbs::user::Gender ToGender(StylePreference preference) {
  using fbs::user::Gender;
  return preference == StylePreference::Feminine    ? Gender::Female
         : preference == StylePreference::Masculine ? Gender::Male
                                                    : Gender::Unknown;
}

// Reverses ToGender, so each of the three preferences survives the way there and back. Genders
// other than these two become Anything.
StylePreference ToStylePreference(fbs::user::Gender gender) {
  return gender == fbs::user::Gender::Female ? StylePreference::Feminine
         : gender == fbs::user::Gender::Male ? StylePreference::Masculine
                                             : StylePreference::Anything;
}

}  // namespace Vaziza
