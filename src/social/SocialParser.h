#pragma once

namespace Vaziza {

// Makes what people write tappable: "#summer", "@ann" and times such as "<t:1700000000:R>" become links, which lead to
// themselves, and to "t:1700000000".
class SocialParser {
 public:
  // Relative times are measured from `now`: by default from this moment.
  static std::string Decorate(std::string_view text, std::optional<Clock::Utc> now = {}, bool timestampsOnly = false);
  static std::string DecorateLink(std::string_view link) { return DecorateLinkWithMessage(link, link); }
  static std::string DecorateLinkWithMessage(std::string_view link, std::string_view message);

  // None for what no clock can show.
  static std::optional<Clock::Utc> ToInstant(std::string_view unixSeconds);
};

}  // namespace Vaziza
