#pragma once
#include "l10n/LocalizationDatabase.h"

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

// The texts that a world brings along, in the language of the user if it has that.
class WorldTexts {
 public:
  explicit WorldTexts(Lua::ScriptWorld& world) : _world(world) {}

  // A line for each text: "visits = First time here? | {1} times now."
  using File = std::pair<std::string, std::string>;  // the language's code, the text
  // The first language stands in for what others lack. Scripts find the texts in the table Strings.
  void Load(const std::vector<File>& files);

  static std::string Locale();  // the language's code that the client shows
  const Localization::LocalizationDatabase* Database() const { return _database.get(); }  // none: it has no texts
  bool TryGetString(const std::string& key, LocalizedString& result);
  std::string Format(LocalizedString string, std::span<const LocalizedValue> values) const;
  std::string FormatPlural(LocalizedString string, double count, std::span<const LocalizedValue> values) const;

 private:
  Lua::ScriptWorld& _world;
  std::unique_ptr<Localization::LocalizationDatabase> _database;
};

}  // namespace Vaziza
