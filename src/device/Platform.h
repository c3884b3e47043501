#pragma once

namespace Vaziza {

// What the kinds of devices have that the client runs on. Screens leave out what theirs has not.
struct Platform {
  bool SupportsSoftwareKeyboards, SupportsPushNotifications, ShowPromoCodes, HasPhoneBook;

  static const Platform iOS, Android, MacOSAppStore, MacOS, Windows, Linux;
  static const Platform& Current() { return Linux; }
};

inline constexpr Platform Platform::iOS{true, true, false, true}, Platform::Android{true, true, true, true},
    Platform::MacOSAppStore{false, false, false, false}, Platform::MacOS{false, false, true, false},
    Platform::Windows{false, false, true, false}, Platform::Linux{false, false, true, false};

}  // namespace Vaziza
