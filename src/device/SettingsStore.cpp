/*
 * Opens the two files of settings, one ordinary and one for secrets, and turns typed values into
 * what Engine::Preferences holds and back. Setting<T> resolves its key with GetSettingKey and then
 * uses the overload of ReadSetting or WriteSetting for its type: bool and Clock::Utc end up as
 * int32_t, while ExactTime, lists and records become text. SecretSetting bypasses these overloads
 * and works on both files directly. Values are reached through SettingsStore::Current(), so a
 * store must exist first.
 */
#include "device/SettingsStore.h"

#include "core/Log.h"
#include "device/Settings.h"
#include "engine/device/FileReplacement.h"

namespace Vaziza {

namespace {

// Set once both files are open and cleared before they close. There can be one store at a time,
// since a second would take this pointer over.
SettingsStore* s_store = nullptr;

Engine::Preferences& Values() { return SettingsStore::Current().Values; }

// A local static, because OfUser objects register while globals are still being constructed, and a
// global list might not exist yet.
std::vector<void (*)()>& Forgetters() {
  static std::vector<void (*)()> all;
  return all;
}

// A number of exactly so many digits, taken off the text.
std::optional<int> TakeNumber(std::string_view& text, size_t digits) {
  if (text.size() < digits ||
      !std::ranges::all_of(text.substr(0, digits), [](char c) { return c >= '0' && c <= '9'; })) {
    // The text stays as it was, so the loop over the digits of a fraction can stop at a "Z" and
    // leave it there.
    return std::nullopt;
  }
  auto number = Parse<int>(text.substr(0, digits));
  text.remove_prefix(digits);
  return number;
}

bool TakeSign(std::string_view& text, char sign) {
  if (!text.starts_with(sign)) return false;
  text.remove_prefix(1);
  return true;
}

}  // namespace

SettingsStore::SettingsStore(const std::filesystem::path& folder, std::optional<std::string> passwordOfSecrets)
    : Values(folder / "settings"), Secrets(folder / "secrets", std::move(passwordOfSecrets)) {
  s_store = this;
  Engine::FileReplacement::DeleteUnfinished(folder);  // maybe copies of secrets that are forgotten by now
}
SettingsStore::~SettingsStore() { s_store = nullptr; }

bool SettingsStore::IsOpen() { return s_store != nullptr; }

SettingsStore& SettingsStore::Current() {
  if (!s_store) throw Error("the settings are not open");
  return *s_store;
}

std::string GetSettingKey(std::string_view key) {
  return key.starts_with('.') ? Settings::GetEnvironmentLocalSetting(key.substr(1)) : std::string(key);
}

std::string ToIsoText(ExactTime time) {
  // Floored and not truncated, so that the clock is not negative before 1970: half a second before
  // the epoch is 1969-12-31T23:59:59.5000000Z.
  auto day = std::chrono::floor<std::chrono::days>(time);
  std::chrono::year_month_day date(day);
  std::chrono::hh_mm_ss clock(time - day);
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}Z", int(date.year()), unsigned(date.month()),
                     unsigned(date.day()), clock.hours().count(), clock.minutes().count(), clock.seconds().count(),
                     clock.subseconds().count());
}

// Without a zone it is taken as UTC.
std::optional<ExactTime> ParseIsoText(std::string_view text) {
  auto year = TakeNumber(text, 4);
  auto month = TakeSign(text, '-') ? TakeNumber(text, 2) : std::nullopt;
  auto day = TakeSign(text, '-') ? TakeNumber(text, 2) : std::nullopt;
  auto hour = TakeSign(text, 'T') ? TakeNumber(text, 2) : std::nullopt;
  auto minute = TakeSign(text, ':') ? TakeNumber(text, 2) : std::nullopt;
  auto second = TakeSign(text, ':') ? TakeNumber(text, 2) : std::nullopt;
  if (!year || !month || !day || !hour || !minute || !second) return std::nullopt;
  auto date = std::chrono::year(*year) / *month / *day;
  // ok() refuses days such as 02-30. Second 60 is let through for leap seconds and runs over:
  // 23:59:60 becomes 00:00:00 of the next day.
  if (!date.ok() || *hour > 23 || *minute > 59 || *second > 60) return std::nullopt;
  ExactTime time = std::chrono::sys_days(date) + std::chrono::hours(*hour) + std::chrono::minutes(*minute) +
                   std::chrono::seconds(*second);
  if (TakeSign(text, '.')) {
    // Each digit is worth a tenth of the one before: in ".25" the 2 adds 2,000,000 ticks and the 5
    // adds 500,000. After seven digits the unit is 0, so further ones are consumed but add
    // nothing.
    ExactTime::duration unit = std::chrono::seconds(1);
    while (auto digit = TakeNumber(text, 1)) time += *digit * (unit /= 10);
  }
  // The sign is turned round to get back to UTC: 20:05:09+02:00 is 18:05:09Z.
  int direction = TakeSign(text, '+') ? -1 : TakeSign(text, '-') ? 1 : 0;
  if (direction != 0) {
    auto hours = TakeNumber(text, 2), minutes = TakeSign(text, ':') ? TakeNumber(text, 2) : std::nullopt;
    if (!hours || !minutes) return std::nullopt;
    time += direction * (std::chrono::hours(*hours) + std::chrono::minutes(*minutes));
  } else {
    TakeSign(text, 'Z');
  }
  // Anything left over makes the whole text invalid.
  return text.empty() ? std::optional(time) : std::nullopt;
}

bool ReadSetting(const std::string& key, int32_t& value) {
  auto found = Values().Get<int32_t>(key);
  value = found.value_or(value);
  return found.has_value();
}
bool ReadSetting(const std::string& key, bool& value) {
  int32_t number = 0;
  if (!ReadSetting(key, number)) return false;
  // Numbers other than 1 are false, yet the setting counts as found, so its default is not used.
  value = number == 1;
  return true;
}
bool ReadSetting(const std::string& key, float& value) {
  auto found = Values().Get<float>(key);
  value = found.value_or(value);
  return found.has_value();
}
bool ReadSetting(const std::string& key, std::string& value) {
  auto found = Values().Get<std::string>(key);
  if (found) value = std::move(*found);
  return found.has_value();
}
bool ReadSetting(const std::string& key, Clock::Utc& value) {
  int32_t seconds = 0;
  // A negative number counts as nothing kept.
  if (!ReadSetting(key, seconds) || seconds < 0) return false;
  value = Clock::Utc(std::chrono::seconds(seconds));
  return true;
}
bool ReadSetting(const std::string& key, ExactTime& value) {
  std::string text;
  auto time = ReadSetting(key, text) ? ParseIsoText(text) : std::nullopt;
  value = time.value_or(value);
  return time.has_value();
}
bool ReadSetting(const std::string& key, std::vector<std::string>& value) {
  std::string text;
  // An empty list is written as an empty text, so it is not found afterwards.
  if (!ReadSetting(key, text) || text.empty()) return false;
  // Parts are added to what the list already holds, so it should come in empty.
  for (auto part : Split(text, ',')) value.emplace_back(part);
  return true;
}
bool ReadJsonSetting(const std::string& key, const std::function<void(std::string_view)>& read) {
  std::string text;
  if (!ReadSetting(key, text) || text.empty()) return false;
  try {
    read(text);
    return true;
  } catch (const Error& error) {
    Log::Error("Settings.Read: {} is damaged: {}", key, error.Message());
    return false;
  }
}

void WriteSetting(const std::string& key, bool value) { Values().Set(key, value ? 1 : 0); }
void WriteSetting(const std::string& key, int32_t value) { Values().Set(key, value); }
void WriteSetting(const std::string& key, float value) { Values().Set(key, value); }
void WriteSetting(const std::string& key, const std::string& value) { Values().Set(key, value); }
void WriteSetting(const std::string& key, Clock::Utc value) {
  auto seconds = std::chrono::duration<double>(value.time_since_epoch()).count();
  // Fractions are dropped, 9.8 becoming 9, and a time too far off stays at the limit of
  // 2,147,483,647 seconds instead of wrapping.
  WriteSetting(key, Saturate<int32_t>(std::trunc(seconds)));
}
void WriteSetting(const std::string& key, ExactTime value) { WriteSetting(key, ToIsoText(value)); }
void WriteSetting(const std::string& key, const std::vector<std::string>& value) {
  // No entry may contain a comma: the single entry "a,b" would be read back as two.
  WriteSetting(key, fmt::format("{}", fmt::join(value, ",")));
}
void DeleteSetting(const std::string& key) { Values().Delete(key); }

// An ordinary file had the secrets once: they are taken out of it.
SecretSetting::Text SecretSetting::Get() const {
  auto key = GetSettingKey(_key);
  auto& [values, secrets] = SettingsStore::Current();
  if (auto secret = secrets.Get<std::string>(key)) return secret;
  auto misplaced = values.Get<std::string>(key);
  if (misplaced) {
    // Saved among the secrets before it leaves the ordinary file, so that a program killed in
    // between has two copies and not none.
    secrets.Set(key, *misplaced);
    secrets.Save();
    values.Delete(key);
  }
  return misplaced;
}

void SecretSetting::Set(const Text& value) const {
  auto key = GetSettingKey(_key);
  auto& [values, secrets] = SettingsStore::Current();
  // Get falls back on the ordinary file, so a copy left there would bring a deleted secret back.
  values.Delete(key);
  value ? secrets.Set(key, *value) : secrets.Delete(key);
  // At once, and with whose it is: a program that is killed now neither forgets a log-in nor a log-out.
  values.Save();
  secrets.Save();
  // Called after both saves, so a Get from in there already finds the new value.
  if (_written) _written(value);
}

Settings::OfUser::OfUser(void (*forget)()) { Forgetters().push_back(forget); }
void Settings::ForgetUser() {
  // Each is the Set({}) of one USER_SETTING, so the store must be open.
  for (auto* forget : Forgetters()) forget();
}

}  // namespace Vaziza
