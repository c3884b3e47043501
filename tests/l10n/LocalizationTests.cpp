/*
 * Checks how texts, numbers, times and names come out in different languages. Tests on the fixture
 * load a language into the program's database, and the formatting functions then follow it, so a
 * later Load changes what the next lines expect. Tests without the fixture build small string
 * tables or ask a Culture or plural rule directly. In the hand-made tables, entries point to
 * ranges of parts and parts point to texts, all by index.
 */
#include "l10n/Culture.h"
#include "l10n/Duration.h"
#include "l10n/LoadedStrings.h"
#include "l10n/NumberText.h"
#include "l10n/PluralRules.h"
#include "l10n/RightToLeft.h"
#include "l10n/strings/l10n.h"

namespace Vaziza::Localization {

namespace {

class LocalizationTest : public testing::Test {
 protected:
  void Load(std::string_view language) { _strings.database->Load(language); }

  // The order matters: the strings need the frames to load, and the reference needs the strings.
  AsyncFrames _frames;
  LoadedStrings _strings{_frames};
  LocalizationDatabase& _database = *_strings.database;
};

}  // namespace

TEST(PluralRules, ChooseTheFormOfACount) {
  struct Case {
    std::string_view language;
    std::vector<double> counts;
    // form is the index expected, and forms is how many the text offers. Six applies where a case
    // names no other number.
    int form, forms = 6;
  };
  // In Russian, 21 goes with 1, but 11 and 111 go with 5, and so do fractions and negative counts.
  // Polish has a separate form for fractions. For English the number of forms decides: 0 takes
  // form 1 of two, but form 0 of three. Five forms fit no English rule and give -1.
  for (auto& [language, counts, form, forms] : std::initializer_list<Case>{
           {"ru", {1, 21, 101, 1001}, 0}, {"ru", {2, 22, 104}, 1}, {"ru", {0, 5, 11, 12, 20, 111, 112, 1.5, -1}, 2},
           {"ar", {0}, 0}, {"ar", {1}, 1}, {"ar", {2}, 2}, {"ar", {3, 10, 103, 110}, 3}, {"ar", {11, 99, 1011}, 4},
           {"ar", {100, 101, 102, 200, 2.5}, 5},
           {"pl", {1}, 0}, {"pl", {22}, 1}, {"pl", {0, 12, 25, 112}, 2}, {"pl", {1.5}, 3},
           {"sl", {1, 101, 201}, 0}, {"sl", {2, 102}, 1}, {"sl", {3, 4, 103, 104}, 2}, {"sl", {0, 5, 11}, 3},
           {"mt", {0, 102}, 1}, {"mt", {111}, 2}, {"mt", {20, 120}, 3},
           {"gv", {0, 1, 2, 11, 12, 20, 40, 100}, 0}, {"gv", {3, 10, 13, 19}, 1},
           {"lag", {0.5, 1.5}, 1}, {"shi", {0.5}, 0}, {"shi", {2.5}, 2}, {"mk", {1, 111}, 0}, {"mk", {11}, 1},
           {"lt", {1, 21}, 0}, {"lt", {2, 29}, 1}, {"lt", {0, 11, 15}, 2},
           {"lv", {0}, 0}, {"lv", {1, 21}, 1}, {"lv", {11}, 2},
           {"tzm", {0, 1, 11, 99}, 0}, {"tzm", {2, 10, 100}, 1}, {"br", {3}, 3}, {"cy", {6}, 4},
           {"ro", {0, 19, 119}, 1},
           {"en", {1}, 0, 2}, {"en", {0, 7}, 1, 2}, {"en", {0}, 0, 3}, {"pt-br", {-3}, 0, 4},
           {"en", {7}, 3, 4}, {"en", {1}, -1, 5},
       }) {
    for (double count : counts) {
      EXPECT_EQ(PluralRules::GetPluralRule(language).Select(count, forms), form) << language << ' ' << count;
    }
  }
  // Codes have to be in lower case here, while LocalizationDatabase::Load takes "AR" as well.
  EXPECT_THROW(PluralRules::GetPluralRule("EN"), Error);
}

TEST_F(LocalizationTest, NumbersFollowTheLanguage) {
  Load("en");
  EXPECT_EQ(WithCommas(1234567), "1,234,567");
  // The largest uint64_t must not pass through a signed type, which would show it as -1.
  EXPECT_EQ(WithCommas(std::numeric_limits<uint64_t>::max()), "18,446,744,073,709,551,615");
  Load("es");
  EXPECT_EQ(WithCommas(-1234), "-1.234");
  EXPECT_EQ(Abbreviate(1500), "1,5K");
  Load("ar");
  EXPECT_EQ(WithCommas(1234), "1,234");
}

TEST(NumberText, Abbreviates) {
  // 1,250 is 1.25K and is rounded up to 1.3K. Millions begin at 100,000 already, hence "0.1M",
  // while 99,999 is still rounded to "100K". Negative numbers stay unabbreviated and ungrouped.
  for (auto [value, text] : {std::pair(999, "999"), {1000, "1K"}, {1250, "1.3K"}, {99999, "100K"},
                             {100000, "0.1M"}, {2500000, "2.5M"}, {-5000, "-5000"}}) {
    EXPECT_EQ(Abbreviate(value), text);
  }
  // Units are steps of 1,024 and the sign is dropped. 1,280 bytes are 1.25KB and become 1.2KB,
  // unlike the 1.3K above. The smallest int64_t has no positive counterpart in its type, yet must
  // come out as 2^63 bytes, which is 8EB. The int64_t(0) gives the whole list that type.
  for (auto [count, text] : {std::pair(int64_t(0), "0B"), {1023, "1023B"}, {1024, "1KB"}, {1536, "1.5KB"},
                             {-2048, "2KB"}, {1280, "1.2KB"}, {std::numeric_limits<int64_t>::min(), "8EB"}}) {
    EXPECT_EQ(ToSizeInBytes(count), text);
  }
  EXPECT_EQ(ToSizeInBytes(std::numeric_limits<uint64_t>::max()), "16EB");
}

TEST(StringTable, ShowsStylesAndOnlyTheParametersGiven) {
  using enum StringTable::PartType;
  // The entry "a" has two style ranges: the first takes all three styles, the second is empty.
  // Range 1 thus opens bold, color and link, and range 2 writes nothing. The color's 0.5 becomes
  // 80 in hexadecimal, since 0.5 × 255 is rounded to 128.
  StringStyles styles({{"a", 0, 2}}, {{0, 3}, {-1, 0}},
                      {{StringStyles::StyleType::Bold, 0}, {StringStyles::StyleType::Color, 0},
                       {StringStyles::StyleType::Link, 0}},
                      {{1, 0.5f, 0, 1}}, {"help"});
  // The language code is what follows the dash in the name, in lower case. Text "a" uses the first
  // six parts, "b" none and "c" only the seventh. Parameter and style numbers in the parts count
  // from 1.
  StringTable table("strings-EN", false, {"Hi "}, 
                    {{Constant, 0}, {BeginStyle, 1}, {Param, 1}, {EndStyle, 1}, {BeginStyle, 2}, {Param, 3},
                     {Param, 8}},
                    {{0, 6}, {0, 0}, {6, 1}}, {{"a", 0, 0}, {"b", 1, 0}, {"c", 2, 0}});
  EXPECT_EQ(table.LanguageCode(), "en");
  LocalizedValue name("Ana");
  // Only one value is given, so parameter 3 is left out without an error. Parameter 8, in "c"
  // below, throws.
  EXPECT_EQ(table.Format(*table.FindEntry("a"), styles, styles.FindEntry("a"), {&name, 1}),
            "Hi <b><color=#FF8000FF><link=\"help\">Ana</b></color></link>");
  // Without a style entry the text remains and the tags disappear.
  EXPECT_EQ(table.Format(*table.FindEntry("a"), styles, nullptr, {&name, 1}), "Hi Ana");
  EXPECT_EQ(table.Format(*table.FindEntry("b"), styles, nullptr, {}), "");
  EXPECT_THROW(table.Format(*table.FindEntry("c"), styles, nullptr, {}), Error);
}

TEST(StringTable, RefusesIndicesThatLeadNowhere) {
  using enum StringTable::PartType;
  // Each line has one index or count too many: a second text, a second part, then a second form,
  // where there is just one.
  EXPECT_THROW(StringTable("a-en", false, {"x"}, {{Constant, 1}}, {}, {}), Error);
  EXPECT_THROW(StringTable("a-en", false, {"x"}, {{Constant, 0}}, {{0, 2}}, {}), Error);
  EXPECT_THROW(StringTable("a-en", false, {"x"}, {{Constant, 0}}, {{0, 1}}, {{"a", 0, 2}}), Error);
  // Start and length are each valid as an int, but their 32-bit sum would wrap to -2 and slip past
  // a plain comparison with the size.
  EXPECT_THROW(StringStyles({}, {{2147483647, 2147483647}}, {}, {}, {}), Error);
}

TEST_F(LocalizationTest, FallsBackToTheDefaultLanguageKeyByKey) {
  _database.Unload();
  // With no language loaded a text is empty, and nothing is thrown.
  EXPECT_EQ(Strings::settings.Format(), "");
  Load("AR");
  EXPECT_TRUE(_database.Language()->IsRTL());
  EXPECT_EQ(Strings::settings.Format(), "الإعدادات");
  // The Arabic form for two says "two days" in one word, without the number. 12 uses a form that
  // shows it.
  EXPECT_EQ(Strings::num_days.FormatPlural(2), "يومين");
  EXPECT_EQ(Strings::num_days.FormatPlural(12), "12 يومًا");
  // An unknown language loads English.
  Load("xx");
  EXPECT_EQ(_database.Language()->Code, "en");
  EXPECT_EQ(Strings::settings.Format(), "Settings");

  using enum StringTable::PartType;
  StringTable english("a-en", false, {"day", "days"}, {{Constant, 0}, {Constant, 1}}, {{0, 1}, {1, 1}}, {{"days", 0, 2}});
  StringTable arabic("a-ar", true, {}, {}, {}, {});
  std::vector<Language> languages;
  // Going over pointers lets the tables be moved into the languages, so english and arabic must
  // not be used after this.
  for (auto* table : {&english, &arabic}) languages.emplace_back(std::make_shared<StringTable>(std::move(*table)));
  LocalizationDatabase lacking({"days"}, {}, std::move(languages));
  lacking.Load("ar");
  // The Arabic table has no entries, so the English text is used. Its form is chosen by the
  // English rule as well: 0 takes form 1 of two, "days".
  EXPECT_EQ(lacking.FormatPlural({0}, 0, {}), "days") << "by English rules, too";
}

TEST_F(LocalizationTest, PreparesOnlyRightToLeftTextsForDrawing) {
  Load("ar");
  EXPECT_TRUE(RightToLeft::IsEnabled());
  EXPECT_EQ(RightToLeft::Fix("Two <b>words</b>"), "Two <b>words</b>");
  Load("en");
  EXPECT_FALSE(RightToLeft::IsEnabled());
  // Each line is turned by itself. Digits keep their order, tags still open before they close, and
  // the letters are replaced by their presentation forms, here the isolated ones, as alef does not
  // join the letter after it.
  EXPECT_EQ(RightToLeft::Fix("<b>اب</b> 12\nok"), "12 <b>\uFE8F\uFE8D</b>\nok");  // also in an English program
  // Of an English text, only the words that are not
  EXPECT_EQ(RightToLeft::Fix("<b>Hi, all</b> of you אב גד!\n(א) 1"), "<b>Hi, all</b> of you דג בא!\n(א) 1");
  // Four Hebrew letters against three Latin ones make the whole line right-to-left, although it
  // begins with a Latin name.
  EXPECT_EQ(RightToLeft::Fix("Ann, אבגד"), "דגבא ,Ann");
  EXPECT_FALSE(RightToLeft::IsRightToLeft("אב joined"));
  // The name has more letters than the "By" around it, but the direction comes from the text
  // itself and not from the value put into it.
  EXPECT_EQ(RightToLeft::Fix(Strings::belongs_to.Format("אבגדה")), "By הדגבא") << "long names change nothing";
  // Latin letters in links, @names and #tags do not count, and neither do emoji, so the few Hebrew
  // or Arabic words decide.
  for (auto text : {"שלום 😂😂😂", "شوف هذا الفيديو https://www.example.com/watch?v=abcdefghijk", "@june_the_otter מה",
                    "#summer #rooms\nשלום"}) {
    EXPECT_TRUE(RightToLeft::IsRightToLeft(text)) << text;
  }
  // The mark U+200F in front makes the text right-to-left although Latin letters outnumber the
  // Hebrew ones. It is not part of the result.
  EXPECT_EQ(RightToLeft::Fix("\u200F<b>laila99</b> אב."), ".בא <b>laila99</b>") << "a name in front changes nothing";
  Load("ar");
  // With Arabic loaded, less is needed: Hebrew at the start is enough even before a long English
  // text, whereas "joined" above outweighed it in English. A mostly English text that only ends in
  // Hebrew still stays left-to-right.
  EXPECT_TRUE(RightToLeft::IsRightToLeft("Anna אב"));
  EXPECT_TRUE(RightToLeft::IsRightToLeft("אב This is the name of a room"));
  EXPECT_FALSE(RightToLeft::IsRightToLeft("This is English אב"));
  const auto sentence = RightToLeft::Fix(Strings::subscription_ending.Format("<b>Come in!</b>", ""));
  EXPECT_TRUE(sentence.contains("<b>Come in!</b>")) << sentence;
}

TEST_F(LocalizationTest, KeepsTheNumbersOfKeys) {
  EXPECT_EQ(Strings::report.Index, 0);
  // The index is the key's place in the key list, so adding or removing a key before this one
  // changes the number.
  EXPECT_EQ(Strings::num_items_unhidden.Index, 2630);
  Load("en");
  LocalizedString found;
  EXPECT_TRUE(_database.TryGetString("num_items_unhidden", found));
  EXPECT_EQ(found, Strings::num_items_unhidden);
}

TEST_F(LocalizationTest, ShowsKeysThatNobodyKnows) {
  Load("en");
  LocalizedString first, second;
  EXPECT_FALSE(_database.TryGetString("my_key", first));
  EXPECT_EQ(first, LocalizedString::None);
  // With true as the last argument an unknown key is registered. The first call still answers
  // false, and the second finds it and gives the same string.
  EXPECT_FALSE(_database.TryGetString("my_key", first, true));
  EXPECT_TRUE(_database.TryGetString("my_key", second, true));
  EXPECT_EQ(first, second);
  // A key without a text shows itself in capitals between underscores, and the value is ignored.
  EXPECT_EQ(first.Format(1), "_MY_KEY_");

  auto english = std::make_shared<StringTable>("a-en", false, std::vector<std::string>{"A"},
                                               std::vector<StringTable::Part>{{}},
                                               std::vector<StringTable::Range>{{0, 1}},
                                               std::vector<StringTable::Entry>{{"a", 0, 0}});
  std::vector<Language> languages;
  languages.emplace_back(english);
  LocalizationDatabase database({"a", "b"}, {}, std::move(languages));
  database.Load("en");
  EXPECT_EQ(database.Format({0}, {}), "A");
  // "b" is a known key without a text and shows its name. Index 2 lies beyond both keys and gives
  // nothing.
  EXPECT_EQ(database.Format({1}, {}), "_B_");
  EXPECT_EQ(database.Format({2}, {}), "");
}

TEST_F(LocalizationTest, CountedTextsNeedTheirCount) {
  Load("en");
  EXPECT_EQ(Strings::num_likes.FormatPlural(1), "1 like");
  EXPECT_EQ(Strings::num_likes.FormatPlural(1234), "1,234 likes");
  // The count chooses the form and is parameter 1, but a form need not show it. Further values
  // follow as parameter 2 and so on.
  EXPECT_EQ(Strings::num_people_activity.FormatPlural(0, "Ana"), "Ana");
  EXPECT_EQ(Strings::num_out_of.FormatPlural(3, 5), "3/5");
  // Format has no count to choose a form by, so it throws even though a number is given.
  EXPECT_THROW(Strings::num_likes.Format(1), Error);
}

TEST_F(LocalizationTest, WritesNumbersAsPeopleDo) {
  Load("en");
  struct Case {
    double value;
    int decimals;
    bool abbreviated;
    std::string_view text;
  };
  // Halves are rounded away from zero: 2.5K becomes 3K and -0.5 becomes -1. The unit is chosen
  // before rounding, so 999,999 ends as 1,000K and not 1M. 2.675 is stored as slightly less than
  // that, yet must be rounded as it is written, to 2.68.
  for (auto& [value, decimals, abbreviated, text] : std::initializer_list<Case>{
           {1234567, 0, false, "1,234,567"}, {1500, 1, true, "1.5K"}, {1500, 0, true, "2K"}, {2500, 0, true, "3K"},
           {999999, 0, true, "1,000K"}, {1234567, 2, true, "1.23M"},
            {-5000, 0, true, "-5,000"}, {2.675, 2, false, "2.68"},
           {-0.5, 0, false, "-1"}}) {
    EXPECT_EQ(LocalizedValue::Numeric(value, decimals, abbreviated).Value, text);
  }
  EXPECT_EQ(LocalizedValue(0.5f).Value, "0.50");
  EXPECT_EQ(LocalizedValue(2.675f).Value, "2.68");
  EXPECT_EQ(Culture::Find("de")->FormatNumber(1234.5, 2), "1.234,50");
  EXPECT_EQ(Culture::Find("es")->FormatNumber(1234, 0), "1.234");
  // 71 hours are one short of three days, and only the full ones count.
  EXPECT_EQ(Culture::Find("de")->FormatRelative(std::chrono::hours(71)), "in 2 Tagen");
  EXPECT_EQ(Culture::Find("en")->FormatRelative(std::chrono::minutes(-59)), "59 minutes ago");
  // Turkish has a dotted capital İ, which the usual upper case would turn into I.
  EXPECT_EQ(Culture::Find("tr")->ToUpper("bitir"), "BİTİR");
  // By bytes, Ö would come after P. The German order treats it like O.
  EXPECT_TRUE(Culture::Find("de")->IsBefore("Österreich", "Polen"));
  EXPECT_EQ(Culture::Find("ar-AE")->FormatNumber(1234, 0), "1,234");
}

TEST_F(LocalizationTest, DescribesTimes) {
  Load("en");
  auto& clock = _frames.clock;
  using namespace std::chrono_literals;
  struct Case {
    std::chrono::seconds span;
    std::string_view ago, in, shortAgo, shortIn;
  };
  // Only full units count: 30 days are 4 weeks, and 800 days are 2 years. The empty short texts
  // skip that check, as the short form turns into a date beyond 30 days.
  for (auto& [span, ago, in, shortAgo, shortIn] : std::initializer_list<Case>{
           {59s, "Just now", "less than a minute", "<1m ago", "<1m"},
           {60s, "1 minute ago", "1 minute", "1m ago", "1m"},
           {23h + 59min, "23 hours ago", "23 hours", "23h ago", "23h"},
           {24h * 6, "6 days ago", "6 days", "6d ago", "6d"},
           {24h * 30, "4 weeks ago", "4 weeks", "30d ago", "30d"},
           {24h * 800, "2 years ago", "2 years", "", ""}}) {
    auto now = clock.UtcNow();
    EXPECT_EQ(LocalizedValue::TimeAgo(now - span).Value, ago);
    EXPECT_EQ(LocalizedValue::TimeIn(now + span).Value, in);
    if (shortAgo.empty()) continue;
    EXPECT_EQ(LocalizedValue::TimeAgo(now - span, true).Value, shortAgo);
    EXPECT_EQ(LocalizedValue::TimeIn(now + span, true).Value, shortIn);
  }
  auto longAgo = clock.UtcNow() - 24h * 31;
  EXPECT_EQ(LocalizedValue::TimeAgo(longAgo, true).Value, LocalizedValue::MonthAndDay(longAgo).Value);
  // A time in the future, as from a clock that runs ahead, counts as just now.
  EXPECT_EQ(LocalizedValue::TimeAgo(clock.UtcNow() + 1h).Value, "Just now");
}

TEST_F(LocalizationTest, DescribesDurations) {
  Load("en");
  struct Case {
    int seconds;
    std::string_view left, leftShort;
  };
  // 90,061 seconds are 1 day, 1 hour, 1 minute and 1 second. TimeLeft shows the two largest units,
  // even if the second is 0, and TimeLeftShort the largest. Time that has run out shows 0s.
  for (auto& [seconds, left, leftShort] : std::initializer_list<Case>{
           {90061, "1d 1h", "1d"}, {86400, "1d 0h", "1d"}, {86399, "23h 59m", "23h"}, {3600, "1h 0m", "1h"},
           {3599, "59m 59s", "59m"}, {60, "1m 0s", "1m"}, {59, "59s", "59s"}, {0, "0s", "0s"}, {-90000, "0s", "0s"}}) {
    EXPECT_EQ(LocalizedValue::TimeLeft(seconds).Value, left);
    EXPECT_EQ(LocalizedValue::TimeLeftShort(seconds).Value, leftShort);
  }
  EXPECT_EQ(LocalizedValue::HoursMinutesSeconds(59).Value, "0:59");
  EXPECT_EQ(LocalizedValue::HoursMinutesSeconds(3725).Value, "1:02:05");
  EXPECT_EQ(LocalizedValue::HoursMinutes(7260).Value, "2h 1m");
  using namespace std::chrono_literals;
  EXPECT_EQ(LocalizedValue::TimeSpan(29h).Value, "1 day");
  // A month counts as 30 days and a year as 365. After a year the rest stays in days: 400 − 365
  // gives 35 days, not a month and 5 days.
  const std::pair<std::chrono::seconds, std::string> durations[] = {
      {59s, "59 seconds"},        {60s, "1 minute"},          {90s, "1 minute 30 seconds"}, {2h, "2 hours"},
      {45 * 24h, "1 month 15 days"}, {60 * 24h, "2 months"}, {400 * 24h, "1 year 35 days"}};
  for (auto& [span, text] : durations) EXPECT_EQ(DurationText(span), text);
  // The second argument keeps just the largest unit.
  EXPECT_EQ(DurationText(400 * 24h, true), "1 year");
  EXPECT_EQ(LocalizedValue::TimeSpan(3h).Value, "3 hours");
  EXPECT_EQ(LocalizedValue::TimeSpan(0s).Value, "0 seconds");
  EXPECT_EQ(TodayText(), "today");
  Load("pl");
  EXPECT_EQ(TodayText(), "dzisiaj");
  Load("ja");
  EXPECT_EQ(LocalizedValue::TimeSpan(3h).Value, "3時間");
  EXPECT_EQ(LocalizedValue::TimeLeft(90061).Value, "1日 1時間");
  EXPECT_EQ(LocalizedValue::TimeIn(_frames.clock.UtcNow(), true).Value, "<1分");
}

TEST(Culture, WritesDatesWithLatinDigitsAndTheUsualCalendar) {
  // At noon the date is still the 5th in a time zone up to eleven hours away from UTC.
  auto march = Clock::Utc(std::chrono::seconds(1709640000));  // 5 March 2024, noon
  EXPECT_EQ(Culture::Find("en")->FormatDate(march, "dd MMM yy"), "05 Mar 24");
  EXPECT_EQ(Culture::Find("ar-AE")->FormatDate(march, "dd MMM yyyy"), "05 مارس 2024");
  // Czech inflects the month beside a day. LLLL asks for the form that stands alone.
  EXPECT_EQ(Culture::Find("cs")->FormatDate(march, "dd MMMM"), "05 března");
  EXPECT_EQ(Culture::Find("cs")->FormatDate(march, "LLLL yyyy"), "březen 2024");
}

TEST(Culture, KnowsLanguagesAndRegions) {
  // A missing region is filled in with the usual one for the language, and a variant such as POSIX
  // is dropped. Underscores and lower-case regions are accepted.
  EXPECT_EQ(Culture::Find("en")->Name(), "en-US");
  EXPECT_EQ(Culture::Find("en_US_POSIX")->Name(), "en-US");
  EXPECT_EQ(Culture::Find("sr-Latn")->Name(), "sr-Latn-RS");
  EXPECT_EQ(Culture::Find("zh_TW")->RegionCode(), "TW");
  EXPECT_EQ(Culture::Find("pt")->NativeName(), "Português (Brasil)");
  EXPECT_EQ(Culture::Find("pt-pt")->NativeName(), "Português (Portugal)");
  EXPECT_EQ(Culture::Find("fr")->NativeLanguageName(), "Français");
  EXPECT_EQ(Culture::Find("pl")->NativeLanguageName(), "Polski");
  EXPECT_EQ(Culture::Find("de")->RegionName("br"), "Brasilien");
  // An unknown region gives an empty name, but an unknown language gives null, so the result of
  // Find needs a check before use.
  for (auto unknown : {"", "q1", "zz", "usa!"}) EXPECT_EQ(Culture::Find("de")->RegionName(unknown), "") << unknown;
  EXPECT_EQ(Culture::Find("qqq"), nullptr);
  EXPECT_EQ(Culture::Find(""), nullptr);
}

}  // namespace Vaziza::Localization
