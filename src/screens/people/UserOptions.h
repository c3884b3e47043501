#pragma once
#include "commands/People.h"
#include "ui/popups/UIActionSheet.h"

namespace Vaziza {

class User;
struct ShowUserOptions;

// What can be done about a user, in a sheet: throwing out for those who may, blocking, reporting, sharing.
void ShowUserOptionsMenu(const ShowUserOptions& options);

void ShareProfile(const User& user);
void ToggleUserBlock(Ref<User> user, bool block);  // asks before it blocks

}  // namespace Vaziza
