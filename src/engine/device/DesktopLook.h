#pragma once

namespace Vaziza::Engine {

bool IsDesktopDark();  // as its user has chosen; no where the desktop doesn't tell. May be asked often

}  // namespace Vaziza::Engine
