#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

Ref<UIView> MakeFollowingPage(const Ref<User>& user);  // whom they follow, and which worlds

}  // namespace Vaziza::UI
