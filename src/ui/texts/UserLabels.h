#pragma once
#include "social/UserNameBadge.h"

namespace Vaziza {

enum class UserFollowState;

namespace UI {

class UILabel;

// A name as its user wrote it, and a badge behind it: SetNameWithBadgeText(*_name, user->Handle(), NameBadgeOf(*user)).
void SetNameWithBadgeText(UILabel& label, std::string_view name, UserNameBadge badge, bool colorName = false);

void SetAmount(UILabel& label, int32_t amount);                       // "x1,234"
void SetAmountAndMin(UILabel& label, int32_t amount, int32_t min);  // "5 / 10", red if that is too few

}  // namespace UI

std::string ToLocalizedString(UserFollowState state);  // for the button that changes it

// What somebody likes to be shown first.
enum class StylePreference { Feminine, Masculine, Anything };
fbs::user::Gender ToGender(StylePreference preference);
StylePreference ToStylePreference(fbs::user::Gender gender);

}  // namespace Vaziza
