#pragma once

namespace Vaziza {

// What the page about a user shows first.
enum class UserProfileMode {
  Default,
  OutfitInspector,  // what they wear
  AvatarMenu,       // what the local user can change of the avatar; the page closes with that
};

}  // namespace Vaziza
