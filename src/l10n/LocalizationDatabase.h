#pragma once
#include "l10n/LocalizedString.h"
#include "l10n/StringTable.h"

namespace Vaziza::Localization {

class Culture;

struct Language {
  explicit Language(Ref<const StringTable> strings);  // throws if nobody knows the language

  std::string Code;         // "pt-br"
  std::string DisplayName;  // in the language itself
  Ref<const StringTable> Strings;
  Ref<const Localization::Culture> Culture;
  bool IsRTL() const { return Strings->IsRTL(); }
};

// All texts of the program, or of one world, in the language that was loaded. What a language lacks appears in the
// default one.
class LocalizationDatabase {
 public:
  // The keys come in the order of their numbers.
  LocalizationDatabase(std::vector<std::string> keys, StringStyles styles,
                       std::vector<Localization::Language> languages);
  LocalizationDatabase(const LocalizationDatabase&) = delete;
  static std::unique_ptr<LocalizationDatabase> CreateForProgram();

  std::span<const std::string> Keys() const { return _keys; }
  std::span<const Localization::Language> Languages() const { return _languages; }  // the default one first
  const Localization::Language& DefaultLanguage() const { return _languages.front(); }
  const Localization::Language& SystemLanguage() const;  // the device's, if there are texts in it
  const Localization::Language* Language() const { return _language; }  // none before Load

  void Load(std::string_view languageCode);  // the default language if there are no texts in that one
  void Unload();

  std::string Format(LocalizedString string, std::span<const LocalizedValue> parameters) const;
  std::string FormatPlural(LocalizedString string, double count, std::span<const LocalizedValue> parameters) const;
  // A key that nobody knows gives false; with `add` it gets a number all the same, and a text that shows it: _KEY_.
  bool TryGetString(std::string_view key, LocalizedString& result, bool add = false);

 private:
  // Where the text of a number is found, once a language is loaded.
  struct JumpTableEntry {
    const StringTable* table;  // none: the text is the key's own
    const StringTable::Entry* entry;
    const StringStyles::Entry* style;
    std::string text;
  };
  const JumpTableEntry* Find(LocalizedString string) const;

  std::vector<std::string> _keys;
  StringStyles _styles;
  std::vector<Localization::Language> _languages;
  const Localization::Language* _language = nullptr;
  std::vector<JumpTableEntry> _jump;
  std::unordered_map<std::string, int32_t> _indexByKey;
};

}  // namespace Vaziza::Localization
