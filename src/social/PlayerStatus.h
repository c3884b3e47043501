#pragma once
#include "base/EnumNames.h"

namespace Vaziza::VirtualWorld {

// What a user in a room is busy with, as the others see it.
enum class PlayerStatus { None, Typing, Voice, AFK, OnPhone };
ENUM_NAMES(PlayerStatus, None, Typing, Voice, AFK, OnPhone)

}  // namespace Vaziza::VirtualWorld
