#pragma once
#include "commands/People.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza {

class User;
struct ShowUserOptions;

// What can be done about a user, in a sheet: throwing out for those who may, blocking, reporting, sharing.
void ShowUserOptionsMenu(const ShowUserOptions& options);

std::vector<UI::UIActionSheet::Button> SafetyOptions(const Ref<User>& user, bool isBlocked);  // to report, to block

void ShareProfile(const User& user, const Rect& origin = {});
void ToggleUserBlock(Ref<User> user, bool block);  // asks before it blocks

}  // namespace Vaziza
