#pragma once

namespace Vaziza {

// Outside the program, in the browser or whatever the system has for it. Where it has nothing, users may copy the address,
// or what is said to stand for it: it may hold what only the browser should see. None: they are told that it didn't work.
void OpenUrl(const std::string& address);
void OpenUrl(const std::string& address, const std::string& forCopying);

}  // namespace Vaziza
