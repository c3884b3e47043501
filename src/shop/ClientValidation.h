#pragma once
#include "device/SettingsStore.h"

namespace Vaziza {

// Off: the servers alone say what the user can't pay. For developers.
inline constexpr Setting<bool> DisableClientValidation{"Vaziza.Developer.NoClientValidation"};

}  // namespace Vaziza
