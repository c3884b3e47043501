#pragma once

namespace Vaziza::Engine {

// The password for this program's secrets, which the desktop's key service keeps: it gives it away only while the user
// is signed in. None where no such service answers. May wait for the user to unlock it, but not for long.
std::optional<std::string> ReadPasswordOfSecrets();

}  // namespace Vaziza::Engine
