#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// Why the interface over a room is hidden, or comes back.
enum class RoomUIChangeMode : int32_t {
  Accessibility,   // the user wants to see the room alone
  World,           // a world brings its own controls
  PhoneUI,         // the season's phone is open
  PhoneCustscene,  // it is being introduced
};
ENUM_NAMES(RoomUIChangeMode, Accessibility, World, PhoneUI, PhoneCustscene)

constexpr bool HidesTabBar(RoomUIChangeMode mode) { return mode != RoomUIChangeMode::PhoneUI; }
constexpr bool ShowsLandscapeTabBarPlaceholder(RoomUIChangeMode mode) { return mode == RoomUIChangeMode::PhoneCustscene; }
constexpr bool ExtendWorldHudUI(RoomUIChangeMode mode) {
  return mode != RoomUIChangeMode::PhoneUI && mode != RoomUIChangeMode::PhoneCustscene;
}
constexpr bool DisplayChatWorldHudOverlay(RoomUIChangeMode mode) {
  return mode != RoomUIChangeMode::Accessibility && mode != RoomUIChangeMode::PhoneCustscene;
}

}  // namespace Vaziza
