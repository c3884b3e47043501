#pragma once

namespace Vaziza {

// What the kinds of devices have that the client runs on. Screens leave out what theirs has not.
struct Platform {
  bool SupportsSoftwareKeyboards, SupportsPushNotifications, ShowPromoCodes;

  static const Platform iOS, Android, MacOSAppStore, MacOS, Windows, Linux;
  static const Platform& Current() { return Linux; }
};

inline constexpr Platform Platform::iOS{true, true, false}, Platform::Android{true, true, true},
    Platform::MacOSAppStore{false, false, false}, Platform::MacOS{false, false, true},
    Platform::Windows{false, false, true}, Platform::Linux{false, false, true};

}  // namespace Vaziza
