#pragma once

namespace Vaziza {

// A page of ours on a social network.
struct SocialMediaUrl {
  std::string BrowserUrl;
  std::string InternalAppUrl;  // opens it in the network's own program
  std::string AndroidAppPackageName;
};

struct SocialMediaUrls {
  static inline const SocialMediaUrl Facebook{"https://www.facebook.com/vaziza", "fb://page/vaziza",
                                              "com.facebook.katana"};
  static inline const SocialMediaUrl Instagram{"https://www.instagram.com/vaziza", "instagram://user?username=vaziza",
                                               "com.instagram.android"};
  static inline const SocialMediaUrl Discord{"https://discord.gg/vaziza", "discord://discord.gg/vaziza", "com.discord"};
  static inline const SocialMediaUrl Twitter{"https://twitter.com/vaziza", "twitter://user?screen_name=vaziza",
                                             "com.twitter.android"};
};

}  // namespace Vaziza
