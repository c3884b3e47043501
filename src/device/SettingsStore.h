#pragma once
#include "base/EnumNames.h"
#include "engine/device/Preferences.h"

// What settings are made of. They stand beside whoever uses them, in Settings.h of their folder:
//
//   namespace Vaziza::Settings {
//   SETTING(bool, ShownHint, "Vaziza.Feed.ShownHint");            // whoever signs in next finds it as it is,
//   USER_SETTING(Text, LastPostId, "Vaziza.Feed.LastPostId");     // or nothing of it: it belongs to the one before
//   }
//
//   if (!Settings::ShownHint.Get()) ...
namespace Vaziza {

// The files behind the settings. The program opens them before anything asks for a setting, and closes them last.
class SettingsStore {
 public:
  explicit SettingsStore(const std::filesystem::path& folder, std::optional<std::string> passwordOfSecrets = {});
  ~SettingsStore();
  SettingsStore(const SettingsStore&) = delete;
  static SettingsStore& Current();  // throws while they are not open
  static bool IsOpen();
  bool IsUnsaved() const { return Values.IsUnsaved() || Secrets.IsUnsaved(); }  // the disk may be full
  void Save() {  // now: the system may end the program without a word
    Values.Save();
    Secrets.Save();
  }

  Engine::Preferences Values, Secrets;
};

// To the tenth of a microsecond, as texts and other clients keep it.
using ExactTime = std::chrono::sys_time<std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>;
std::string ToIsoText(ExactTime time);  // "2024-03-07T18:05:09.1234567Z"
std::optional<ExactTime> ParseIsoText(std::string_view text);

// How each type is kept. Reading is false if there is nothing, or nothing that makes sense.
bool ReadSetting(const std::string& key, bool& value);
bool ReadSetting(const std::string& key, int32_t& value);
bool ReadSetting(const std::string& key, float& value);
bool ReadSetting(const std::string& key, std::string& value);
bool ReadSetting(const std::string& key, Clock::Utc& value);                // in whole seconds
bool ReadSetting(const std::string& key, ExactTime& value);                 // as a text
bool ReadSetting(const std::string& key, std::vector<std::string>& value);  // parted by commas
void WriteSetting(const std::string& key, bool value);
void WriteSetting(const std::string& key, int32_t value);
void WriteSetting(const std::string& key, float value);
void WriteSetting(const std::string& key, const std::string& value);
void WriteSetting(const std::string& key, Clock::Utc value);
void WriteSetting(const std::string& key, ExactTime value);
void WriteSetting(const std::string& key, const std::vector<std::string>& value);
void DeleteSetting(const std::string& key);

// Enumerations by name, or by number if there is a function IsKeptAsNumber for them.
template <NamedEnum E>
bool ReadSetting(const std::string& key, E& value) {
  std::optional<E> read;
  if constexpr (requires { IsKeptAsNumber(value); }) {
    int32_t number = 0;
    if (ReadSetting(key, number) && !NameOf(E(number)).empty()) read = E(number);
  } else {
    std::string name;
    if (ReadSetting(key, name)) read = ParseEnum<E>(name);
  }
  value = read.value_or(value);
  return read.has_value();
}
template <NamedEnum E>
void WriteSetting(const std::string& key, E value) {
  if constexpr (requires { IsKeptAsNumber(value); }) {
    WriteSetting(key, static_cast<int32_t>(value));
  } else {
    WriteSetting(key, std::string(NameOf(value)));
  }
}

// Records as JSON, in the form that two functions beside them know: std::string ToJsonText(const R&), and
// void ReadJsonText(std::string_view, R&), which throws if it makes no sense of a text. That is logged, and the record
// counts as none.
bool ReadJsonSetting(const std::string& key, const std::function<void(std::string_view text)>& read);
template <class R>
  requires requires(R record) { ReadJsonText(std::string_view(), record); }
bool ReadSetting(const std::string& key, R& value) {
  return ReadJsonSetting(key, [&](std::string_view text) { ReadJsonText(text, value); });
}
template <class R>
  requires requires(R record) { ToJsonText(record); }
void WriteSetting(const std::string& key, const R& value) {
  WriteSetting(key, ToJsonText(value));
}

// None, if nothing is kept.
template <class T>
bool ReadSetting(const std::string& key, std::optional<T>& value) {
  if (!ReadSetting(key, value.emplace())) value.reset();
  return true;
}
template <class T>
void WriteSetting(const std::string& key, const std::optional<T>& value) {
  value ? WriteSetting(key, *value) : DeleteSetting(key);
}

// One value that lasts. Every Get asks the store. A key that begins with a dot means another value in each remote
// environment: ".FirstRun" is "Vaziza.Production.FirstRun".
std::string GetSettingKey(std::string_view key);
template <class T>
class Setting {
  // What costs nothing while the program starts.
  static constexpr bool isText = std::is_same_v<T, std::string>, isSimple = std::is_trivially_destructible_v<T>;
  using Default = std::conditional_t<isText, std::string_view, std::conditional_t<isSimple, T, std::monostate>>;

 public:
  struct Rules {
    T (*adjust)(T value) = nullptr;                           // what is set, or found, to what may be
    void (*written)(const T& before, const T& now) = nullptr;  // at each Set, also of the same value
  };

  constexpr explicit Setting(std::string_view key, Default otherwise = {}, Rules rules = {})
      : _key(key), _otherwise(otherwise), _rules(rules) {}

  T Get() const {
    T value{};
    if (!ReadSetting(GetSettingKey(_key), value)) {
      if constexpr (isText || isSimple) {
        value = T(_otherwise);
      } else {
        value = T{};
      }
    }
    return _rules.adjust ? _rules.adjust(std::move(value)) : value;
  }
  void Set(T value) const {
    if (_rules.adjust) value = _rules.adjust(std::move(value));
    auto before = _rules.written ? std::optional<T>(Get()) : std::nullopt;
    WriteSetting(GetSettingKey(_key), value);
    if (before) _rules.written(*before, value);
  }

 private:
  std::string_view _key;
  Default _otherwise;
  Rules _rules;
};

// A text that no log, report or ordinary file may hold.
class SecretSetting {
 public:
  using Text = std::optional<std::string>;
  constexpr SecretSetting(std::string_view key, void (*written)(const Text& now)) : _key(key), _written(written) {}
  Text Get() const;
  void Set(const Text& value) const;

 private:
  std::string_view _key;
  void (*_written)(const Text& now);
};

namespace Settings {

using Text = std::optional<std::string>;
using Texts = std::vector<std::string>;
using Time = std::optional<Clock::Utc>;

struct OfUser {
  explicit OfUser(void (*forget)());
};
void ForgetUser();  // all that is theirs but how they sign in: device/Settings.h does both

#define SETTING(Type, Name, ...) inline constexpr Setting<Type> Name{__VA_ARGS__}
#define USER_SETTING(Type, Name, Key) \
  SETTING(Type, Name, Key);           \
  inline const OfUser Name##OfUser{[] { Name.Set({}); }}

}  // namespace Settings

}  // namespace Vaziza
