/*
 * Finds hashtags, mentions and timestamps in a text and wraps them in colour and link tags.
 * Decorate picks one of two patterns that share their timestamp part, then uses the first
 * character of a match to send it to DecorateLink or through ToInstant and Describe. Timestamps
 * out of range stay as they were written.
 */
#include "social/SocialParser.h"

#include "base/Pattern.h"
#include "l10n/Culture.h"
#include "l10n/CustomaryDate.h"

namespace Vaziza {

namespace {

#define TIMESTAMP R"(<t:(\d{9,})(?::([tTdDfFR]))?>)"
const Pattern& All() {
  // The lookbehind skips values inside tags, such as color=#51FFA5. The group around # and @
  // captures nothing, so groups 1 and 2 are seconds and style in both patterns.
  static const Pattern pattern(R"((?<![=<])(?:#\w+|@[\w.]+)|)" TIMESTAMP);
  return pattern;
}
const Pattern& Timestamps() {
  static const Pattern pattern(TIMESTAMP);
  return pattern;
}
#undef TIMESTAMP

std::string PatternOf(std::string_view style) {
  if (style == "t") return "h:mm a";
  if (style == "T") return "h:mm:ss a";
  if (style == "d") return "MM/dd/yyyy";
  if (style == "D") return "MMMM dd, yyyy";
  if (style == "F") return "EEEE, MMMM dd, yyyy h:mm:ss a";
  // "f" and an absent style both end here.
  return "MMMM dd, yyyy h:mm a";
}

std::string Describe(Clock::Utc instant, Clock::Utc now, std::string_view style) {
  if (style != "R") return Localization::CustomaryDate(instant, PatternOf(style), true);
  return Localization::Culture::Current().FormatRelative(std::chrono::duration_cast<std::chrono::seconds>(instant - now));
}

}  // namespace

std::string SocialParser::DecorateLinkWithMessage(std::string_view link, std::string_view message) {
  return fmt::format("<color=#9374FD><link={}>{}</link></color>", link, message);
}

std::optional<Clock::Utc> SocialParser::ToInstant(std::string_view unixSeconds) {
  using std::chrono::seconds;
  const auto number = Parse<int64_t>(unixSeconds);
  // The bound is checked in seconds, because converting a larger number to the clock's own unit
  // could overflow.
  const int64_t most = std::chrono::duration_cast<seconds>(Clock::Utc::duration::max()).count();
  if (!number || *number < -most || *number > most) return std::nullopt;
  return Clock::Utc(seconds(*number));
}

std::string SocialParser::Decorate(std::string_view text, std::optional<Clock::Utc> now, bool timestampsOnly) {
  return (timestampsOnly ? Timestamps() : All()).Replace(text, [&](const Pattern::Match& match) -> std::string {
    if (!match[0].starts_with('<')) return DecorateLink(match[0]);
    const auto instant = ToInstant(match[1]);
    if (!instant) return std::string(match[0]);
    return fmt::format("<color=#51FFA5><link=t:{}>{}</link></color>", match[1],
                       Describe(*instant, now.value_or(Clock::Current().UtcNow()), match[2]));
  });
}

}  // namespace Vaziza
