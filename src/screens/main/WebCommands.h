#pragma once

namespace Vaziza {

void OpenUrl(const std::string& address);  // outside the program, in the browser or whatever the system has for it

}  // namespace Vaziza
