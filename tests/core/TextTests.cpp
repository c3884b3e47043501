/*
 * Checks rich text parsing and tag removal, date arithmetic and country codes, mostly by comparing
 * short inputs with their full results. The date tests touch state of the whole process, the
 * current clock and the TZ variable, and reset it before they end.
 */
#include "core/CountryUtils.h"
#include "core/Dates.h"
#include "core/RichText.h"

namespace Vaziza {

// The function given to Unparse changes text but not tags, so capitals show what the parser took
// for text. An end tag with nothing open is text. Any end tag closes the open tag and is written
// back with that tag's name, and a tag left open gets no end.
TEST(RichTextParser, GivesTheTextBack) {
  for (auto [text, expected] : std::initializer_list<std::pair<std::string, std::string>>{
           {"a<b>c</b>d", "A<b>C</b>D"},
           {"x</i>y", "X</I>Y"},
           {"<color=#fff>hi</x>", "<color=#fff>HI</color>"},
           {"a<b", "A<B"},
           {"<a>b<c>d</c>e", "<a>B<c>D</c>E"},
           {"<>a</>b", "<>A</>B"}}) {
    EXPECT_EQ(RichTextParser::Unparse(RichTextParser::Parse(text), ToUpperAscii), expected);
  }
  auto nodes = RichTextParser::Parse("a<b=1>c</b>d");
  ASSERT_EQ(nodes.size(), 4u);
  EXPECT_EQ(nodes[1].Name(), "b");
  // End is the index just past the tag's content: node 2 is "c" and node 3 is "d", already
  // outside.
  EXPECT_EQ(nodes[1].End, 3u);
}

TEST(RichTextUtils, RemovesTagsForGood) {
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<B>x</B><size=4>y</size>"), "<B>x</B>y");
  // Removing a tag can join its surroundings into a new one: without <x> this reads <size=400>y,
  // which has to go as well.
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<<x>size=400>y"), "y");
  // Two removals are needed before </size> appears. "< b >" has a space after the bracket and
  // stays, whereas <3> counts as a tag.
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<</x>/<x>size>a < b > c <3>"), "a < b > c ");
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<b<size=400>y"), "<by");
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<s<x>ize=400>y"), "y");
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTags("<b<i>y"), "<b<i>y");
  // Adds to the tags that are kept by default; b is among those, u is not.
  constexpr std::string_view more[] = {"size"};
  EXPECT_EQ(RichTextUtils::RemoveUnsafeTagsWithExceptions("<b><size=4><u>", more), "<b><size=4>");
  EXPECT_EQ(RichTextUtils::RemoveAllTags("<b>x</b>"), "x");
}

TEST(RichTextUtils, RewritesColorsAndLinks) {
  // Six digits make a color; five don't, so that tag stays as it is.
  EXPECT_EQ(RichTextUtils::NormalizeTags("<#00ff00>go<#12345>"), "<color=#00ff00>go<#12345>");
  // The target and a space replace the link, but a space that already follows isn't doubled.
  EXPECT_EQ(RichTextUtils::UnpackLinks(R"(a <link="T">here</link> now)"), "a T now");
  EXPECT_EQ(RichTextUtils::UnpackLinks("<link=T>x</link><link=U>y</link>"), "T U ");
  // Left alone are links with a line break inside, with an empty target, without an end, or with
  // something after the closing quote.
  for (auto same : {"<link=T>a\nb</link>", "<link=>a</link>", "<link=T>a", "<link=\"T\"x>a</link>"}) {
    EXPECT_EQ(RichTextUtils::UnpackLinks(same), same);
  }
}

TEST(RichText, StaysQuickWithHostileText) {
  std::string text;
  // Every "<link=" starts a tag that never ends. Searching the rest of the text anew from each one
  // would take quadratic time.
  for (int i = 0; i < 100000; ++i) text += "<link=";
  RichTextUtils::UnpackLinks(text);
  RichTextUtils::RemoveAllTags(text);
  text += ">";
  EXPECT_EQ(RichTextParser::Unparse(RichTextParser::Parse(text)), text);
  std::string nested;
  // Tags nested this deep would exhaust the stack if parsing or unparsing recursed once per level.
  for (int i = 0; i < 100000; ++i) nested += "<b>";
  EXPECT_EQ(RichTextParser::Unparse(RichTextParser::Parse(nested)), nested);
}

TEST(Dates, CountWholeYears) {
  using namespace std::chrono;
  ManualClock clock;
  Clock::SetCurrent(&clock);
  auto moveTo = [&](year_month_day date) {
    // Lands one second past midnight, so that rounding in the double can't leave the clock on the
    // day before.
    clock.Advance(duration<double>(sys_days(date) - clock.UtcNow()).count() + 1);
  };
  moveTo(2026y / 2 / 28);
  // 2026 has no 29 February, so the birthday counts from 1 March on.
  EXPECT_EQ(GetAge(2008y / 2 / 29), 17);
  moveTo(2026y / 3 / 1);
  EXPECT_EQ(GetAge(2008y / 2 / 29), 18);
  Clock::SetCurrent(nullptr);
  EXPECT_EQ(ToDateString(2024y / 3 / 7), "2024-03-07");
  EXPECT_EQ(IntDate(2024y / 3 / 7), 20240307);
}

TEST(Dates, RangesEndBeforeTheirEnd) {
  const Clock::Utc start(std::chrono::seconds(600)), end(std::chrono::seconds(660));
  EXPECT_TRUE(IsInRange(start, start, end));
  EXPECT_FALSE(IsInRange(end, start, end));
  // Goes down to the whole minute, not the whole second: 659.9 s becomes 600 s.
  EXPECT_EQ(FloorSeconds(end - std::chrono::milliseconds(100)), start);
}

TEST(Dates, FromServersCanBeTakenFromOneAnother) {
  const auto now = Clock::Current().UtcNow();
  // The extremes must be limited on conversion, or the subtraction of now would overflow.
  for (const int64_t number : {INT64_MIN, int64_t(-1), INT64_MAX}) {
    for (const auto time : {FromUnixSeconds(number), FromTicks(number, UnixEpochInTicks)}) {
      EXPECT_EQ(now + (time - now), time) << number;
    }
  }
}

TEST(Dates, WithoutEndStayInTheFuture) {
  setenv("TZ", "Asia/Tokyo", true);
  tzset();
  // Tokyo is nine hours ahead, and adding them to the latest time would overflow into the past.
  // The bound lies just below the first date of 2262.
  EXPECT_GT(IntDate(LocalDate(Clock::Utc::max())), 22620000);
  unsetenv("TZ");
  tzset();
}

TEST(CountryUtils, NormalizesCodes) {
  EXPECT_EQ(CountryUtils::NormalizeCountryCode("de"), "DE");
  EXPECT_EQ(CountryUtils::NormalizeCountryCode("uSa"), "US");
  // "qqq" has the right length for a three-letter code but belongs to no country.
  for (auto wrong : {"", "1a", "abcd", "qqq"}) EXPECT_EQ(CountryUtils::NormalizeCountryCode(wrong), std::nullopt);
}

}  // namespace Vaziza
