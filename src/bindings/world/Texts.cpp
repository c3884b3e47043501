/*
 * Gives world scripts their stored preferences, localized texts, and numbers and times written out
 * as text. The bindings are namespace-level constants that pair a script name with a small
 * function. Preferences and the world's texts are looked up through ScriptWorld::Here() anew at
 * each call, so nothing here holds on to a world. Arguments that a script may leave out arrive as
 * std::optional and get their default here, before the service sees them.
 */
#include "l10n/LocalizationManager.h"
#include "scripting/Binding.h"
#include "world3d/PlayerPrefs.h"
#include "world3d/WorldTexts.h"

namespace Vaziza::Lua {

namespace {

// ---- What a world remembers

PlayerPrefsService& Prefs() { return ScriptWorld::Here().Part<PlayerPrefsService>(); }

const Bound prefs = Bind<PlayerPrefsService>("PlayerPrefs").Class("PlayerPrefsService")
    .Static<"DeleteKey", [](std::string key) { Prefs().Delete(key); }>()
    .Static<"GetFloat", [](std::string key, std::optional<float> otherwise) {
      // value_or keeps the type of the optional, so a float goes to Get here and an int32_t in
      // GetInt, although both write 0.
      return Prefs().Get(key, otherwise.value_or(0));
    }>()
    .Static<"GetInt", [](std::string key, std::optional<int32_t> otherwise) {
      return Prefs().Get(key, otherwise.value_or(0));
    }>()
    .Static<"GetString", [](std::string key, std::optional<std::string> otherwise) {
      return Prefs().Get(key, otherwise.value_or(""));
    }>()
    .Static<"HasKey", [](std::string key) { return Prefs().Has(key); }>()
    .Static<"SetFloat", [](std::string key, float value) { Prefs().Set(key, value); }>()
    .Static<"SetInt", [](std::string key, int32_t value) { Prefs().Set(key, value); }>()
    .Static<"SetString", [](std::string key, LongText value) { Prefs().Set(key, std::string(std::move(value))); }>();

// ---- Its texts

using Text = std::optional<std::string>;
WorldTexts& Texts() { return ScriptWorld::Here().Part<WorldTexts>(); }

// Keeps one value for each argument, with an empty text for a missing one, so that later arguments
// hold their position: "a", nil, "c" becomes "a", "", "c". The pointers spare copies of the
// strings and are not kept.
std::vector<LocalizedValue> Values(std::initializer_list<const Text*> texts) {
  std::vector<LocalizedValue> values;
  for (auto* text : texts) values.emplace_back(text->value_or(""));
  return values;
}

const Bound localizedString = Bind<LocalizedString>("LocalizedString")
    .StaticProperty<"none", [] { return LocalizedString(); }>()
    .Getter<"index", [](LocalizedString& self) { return self.Index; }>()
    .Method<"Format", [](LocalizedString& self, Text a, Text b, Text c, Text d, Text e) {
      return Texts().Format(self, Values({&a, &b, &c, &d, &e}));
    }>()
    .Method<"FormatPlural", [](LocalizedString& self, double count, Text a, Text b, Text c, Text d) {
      return Texts().FormatPlural(self, count, Values({&a, &b, &c, &d}));
    }>()
    .Text<[](LocalizedString& self) { return Texts().Format(self, {}); }>();

const Bound localization = Bind<WorldTexts>("Localization").Class("LocalizationService")
    .Static<"TryGetGlobalString", [](std::string key) {
      LocalizedString found;
      auto* program = Localization::LocalizationManager::Database();
      // Without a database the lookup is skipped and the script gets false and nil.
      const bool isThere = program && program->TryGetString(key, found);
      return std::pair(isThere, isThere ? OrNil<std::string>(found.Format()) : OrNil<std::string>());
    }>()
    .Static<"TryGetString", [](std::string key) {
      LocalizedString found;
      const bool isThere = Texts().TryGetString(key, found);
      // Unlike TryGetGlobalString, this hands back the LocalizedString itself, unformatted, and
      // does so even when the key is not found.
      return std::pair(isThere, found);
    }>()
    .StaticProperty<"locale", &WorldTexts::Locale>();

// ---- Numbers and times as the client writes them

Clock::Utc TimeOf(double seconds) {
  constexpr double most = 1e11;  // some thousand years
  // isfinite has to come first, since clamp lets NaN through, and converting NaN or a number too
  // large for int64_t is undefined. NaN and both infinities become 0, 1e300 becomes 1e11, and 12.9
  // loses its fraction and becomes 12.
  return Clock::Utc(std::chrono::seconds(int64_t(std::isfinite(seconds) ? std::clamp(seconds, -most, most) : 0)));
}
// Makes one script function for each formatter given as the template argument, so that they share
// the limits of TimeOf.
template <auto write>
std::string Date(double time) { return write(TimeOf(time)); }

// Only declared: it serves as a distinct type for Bind, and the entries below are all static, so
// no object of it is needed.
struct ValueTexts;
const Bound values = Bind<ValueTexts>("LocalizedValue").Class("LocalizedValueUtility")
    .Static<"DayAndMonth", &Date<&LocalizedValue::DayAndMonth>>()
    .Static<"DayAndMonthAndFullYear", &Date<&LocalizedValue::DayAndMonthAndFullYear>>()
    .Static<"DayAndMonthAndYear", &Date<&LocalizedValue::DayAndMonthAndYear>>()
    .Static<"HoursMinutes", [](int32_t duration) { return LocalizedValue::HoursMinutes(duration).Value; }>()
    .Static<"HoursMinutesSeconds", [](int32_t duration) { return LocalizedValue::HoursMinutesSeconds(duration).Value; }>()
    .Static<"MonthAndYear", [](double time, std::optional<bool> abbreviated) {
      return LocalizedValue::MonthAndYear(TimeOf(time), abbreviated.value_or(false)).Value;
    }>()
    .Static<"Numeric", [](double value, std::optional<int> decimals, std::optional<bool> abbreviated) {
      // Decimals are held between 0 and 9: 12 becomes 9, -1 becomes 0, and none given means 0.
      return LocalizedValue::Numeric(value, std::clamp(decimals.value_or(0), 0, 9), abbreviated.value_or(false)).Value;
    }>()
    .Static<"TimeAgo", [](double time, std::optional<bool> isShort) {
      return LocalizedValue::TimeAgo(TimeOf(time), isShort.value_or(true)).Value;
    }>()
    .Static<"TimeIn", [](double time, std::optional<bool> isShort) {
      return LocalizedValue::TimeIn(TimeOf(time), isShort.value_or(true)).Value;
    }>()
    .Static<"TimeLeft", [](int32_t seconds) { return LocalizedValue::TimeLeft(seconds).Value; }>()
    .Static<"TimeSpan", [](double seconds) {
      // Passes through TimeOf only for its limits, then takes the distance from the epoch to get a
      // length again: 90.7 becomes 90 seconds.
      return LocalizedValue::TimeSpan(std::chrono::duration_cast<std::chrono::seconds>(TimeOf(seconds).time_since_epoch())).Value;
    }>();

}  // namespace

}  // namespace Vaziza::Lua
