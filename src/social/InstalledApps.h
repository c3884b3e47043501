#pragma once

namespace Vaziza {

// Which programs of social networks the device has.
struct InstalledApps {
  bool Discord = false, Facebook = false, Instagram = false, Snapchat = false, Tiktok = false, Roblox = false,
       WhatsApp = false, X = false;
  friend bool operator==(const InstalledApps&, const InstalledApps&) = default;
};

}  // namespace Vaziza
