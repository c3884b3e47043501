/*
 * Turns the text files of a world into a localization database and offers its texts to scripts as
 * a global Lua table. Load takes each file apart with Table, gathers the keys of all languages,
 * loads the user's language and only then fills the table. Until it has been given at least one
 * file there is no database: lookups fail and formatting gives an empty text.
 */
#include "world3d/WorldTexts.h"

#include <unordered_set>

#include "base/Text.h"
#include "l10n/Culture.h"
#include "l10n/LocalizationManager.h"
#include "l10n/Settings.h"
#include "scripting/Convert.h"

namespace Vaziza {

namespace {

using Localization::StringTable;

// The texts of one language, taken apart as the client's own are.
class Table {
 public:
  // Parts and strings are flat lists that refer to each other by index. "visits = First time here?
  // | {1} times now." as the first line gives the entry visits with first string 0 and 2 forms.
  // String 0 is one constant; string 1 is parameter 1 followed by the constant " times now."
  explicit Table(std::string_view file) {
    for (auto line : Split(file, '\n')) {
      // Only the first sign divides the line, so a text may contain others.
      const auto sign = line.find('=');
      if (line.starts_with('#') || sign == std::string_view::npos) continue;
      const auto forms = Split(line.substr(sign + 1), '|');
      // The number of strings is taken before the forms are added and is therefore the index of
      // the first one. A text without plural forms is noted with 0, not 1.
      entries.push_back({std::string(Trim(line.substr(0, sign))), int32_t(strings.size()),
                         forms.size() > 1 ? int32_t(forms.size()) : 0});
      for (auto form : forms) Add(Trim(form));
    }
  }
  // Moves everything out of the table, so whoever needs the entries has to read them before, as
  // Load does.
  StringTable Make(const std::string& language) && {
    return {"strings-" + language, false, std::move(constants), std::move(parts), std::move(strings), std::move(entries)};
  }

  std::vector<StringTable::Entry> entries;

 private:
  void Add(std::string_view text) {
    const auto first = int32_t(parts.size());
    while (!text.empty()) {
      const auto brace = text.find('{');
      // The length is checked before the two characters behind the brace are read. Only a single
      // digit from 1 to 7 makes a value: {0} and {12} stay plain text.
      const bool isValue = brace != std::string_view::npos && brace + 2 < text.size() && text[brace + 1] >= '1' &&
                           text[brace + 1] <= '7' && text[brace + 2] == '}';
      const auto end = isValue ? brace : text.size();
      if (end > 0) {
        parts.push_back({StringTable::PartType::Constant, int32_t(constants.size())});
        constants.emplace_back(text.substr(0, end));
      }
      if (isValue) parts.push_back({StringTable::PartType::Param, text[brace + 1] - '0'});
      text.remove_prefix(isValue ? brace + 3 : text.size());
    }
    // An empty text becomes a range of 0 parts, so the indices of the strings after it still fit.
    strings.push_back({first, int32_t(parts.size()) - first});
  }

  std::vector<std::string> constants;
  std::vector<StringTable::Part> parts;
  std::vector<StringTable::Range> strings;
};

}  // namespace

std::string WorldTexts::Locale() {
  const auto chosen = SettingsStore::IsOpen() ? Settings::Language.Get().value_or("") : "";
  return chosen.empty() ? Localization::LocalizationManager::LocalLanguageCode() : chosen;
}

void WorldTexts::Load(const std::vector<File>& files) {
  std::vector<std::string> keys;
  std::unordered_set<std::string> known;
  std::vector<Localization::Language> languages;
  for (auto& [language, text] : files) {
    Table table(text);
    for (auto& entry : table.entries) {
      // Keys keep the order in which they are first met, and one that several languages have is
      // listed once.
      if (known.insert(entry.Id).second) keys.push_back(entry.Id);
    }
    languages.emplace_back(std::make_shared<const StringTable>(std::move(table).Make(language)));
  }
  if (languages.empty()) return;
  _database = std::make_unique<Localization::LocalizationDatabase>(std::move(keys), Localization::StringStyles(),
                                                                   std::move(languages));
  _database->Load(Locale());
  auto* state = _world.GetState();
  Lua::Convert<std::string>::Push(state, "Strings");
  Lua::lm_Lua_NewTable(state);
  for (auto& key : _database->Keys()) {
    LocalizedString string;
    _database->TryGetString(key, string);
    Lua::Convert<std::string>::Push(state, key);
    Lua::Convert<LocalizedString>::Push(state, string);
    // Key and value lie on top of the table, which is therefore at -3. Setting takes both off
    // again, so after the loop only the name "Strings" and the table are left for RegisterGlobals.
    Lua::lm_Lua_SetTable(state, -3);
  }
  Lua::lm_Lua_RegisterGlobals(state, 1);
}

bool WorldTexts::TryGetString(const std::string& key, LocalizedString& result) {
  return _database && _database->TryGetString(key, result, true);
}

std::string WorldTexts::Format(LocalizedString string, std::span<const LocalizedValue> values) const {
  return _database ? _database->Format(string, values) : "";
}

std::string WorldTexts::FormatPlural(LocalizedString string, double count, std::span<const LocalizedValue> values) const {
  return _database ? _database->FormatPlural(string, count, values) : "";
}

}  // namespace Vaziza
