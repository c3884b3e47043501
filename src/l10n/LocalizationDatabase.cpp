/*
 * Looks up texts by number in the loaded language. Load builds a jump table with one entry for
 * each key, in the order of the keys, so that a LocalizedString's index leads straight to its text
 * and style; Format and FormatPlural read it through Find. Before Load and after Unload the table
 * is empty, and both give an empty text. TryGetString goes from a key to its number and can append
 * further entries.
 */
#include "l10n/LocalizationDatabase.h"

#include "l10n/Culture.h"

namespace Vaziza::Localization {

namespace {

std::string TextOfUnknown(std::string_view key) { return fmt::format("_{}_", ToUpperAscii(key)); }

// Portuguese is told apart by its region. Arabic numbers and dates are those of the Emirates.
Ref<const Culture> CultureOf(const std::string& languageCode) {
  auto culture = Culture::Find(languageCode == "ar" ? "ar-AE" : languageCode);
  if (!culture) throw Error(fmt::format("Missing culture for language code '{}'", languageCode));
  return culture;
}

}  // namespace

// Members are set in the order of the struct: Code is read before the strings are moved from, and
// Culture is found by Code.
Language::Language(Ref<const StringTable> strings)
    : Code(strings->LanguageCode()), Strings(std::move(strings)), Culture(CultureOf(Code)) {
  DisplayName = Culture->LanguageCode() == "pt" ? Culture->NativeName() : Culture->NativeLanguageName();
}

LocalizationDatabase::LocalizationDatabase(std::vector<std::string> keys, StringStyles styles,
                                           std::vector<Localization::Language> languages)
    : _keys(std::move(keys)), _styles(std::move(styles)), _languages(std::move(languages)) {
  // DefaultLanguage takes the first one without checking.
  if (_languages.empty()) throw Error("texts need a default language");
}

const Language& LocalizationDatabase::SystemLanguage() const {
  auto device = Culture::OfDevice();
  auto matches = [&](auto& language) { return language.Code == ToLowerAscii(device->Name()); };
  auto speaks = [&](auto& language) { return language.Culture->LanguageCode() == device->LanguageCode(); };
  auto found = std::ranges::find_if(_languages, matches);
  // A device set to "pt-PT" finds no equal code, but gets "pt-br", if that is there, through the
  // shared language.
  if (found == _languages.end()) found = std::ranges::find_if(_languages, speaks);
  return found != _languages.end() ? *found : DefaultLanguage();
}

void LocalizationDatabase::Load(std::string_view languageCode) {
  Unload();
  auto found = std::ranges::find(_languages, ToLowerAscii(languageCode), &Localization::Language::Code);
  _language = found != _languages.end() ? &*found : &DefaultLanguage();
  for (auto& key : _keys) {
    // The size before the entry is added is the entry's number, so this must come before
    // push_back.
    _indexByKey.emplace(key, _jump.size());
    auto* table = _language->Strings.get();
    auto* entry = table->FindEntry(key);
    if (!entry) {
      // The table changes along with the entry, because Format has an entry formatted by the table
      // it came from.
      table = DefaultLanguage().Strings.get();
      entry = table->FindEntry(key);
    }
    _jump.push_back({table, entry, _styles.FindEntry(key), entry ? "" : TextOfUnknown(key)});
  }
}

void LocalizationDatabase::Unload() {
  _language = nullptr;
  _jump.clear();
  _indexByKey.clear();
}

const LocalizationDatabase::JumpTableEntry* LocalizationDatabase::Find(LocalizedString string) const {
  return string.Index >= 0 && string.Index < std::ssize(_jump) ? &_jump[string.Index] : nullptr;
}

std::string LocalizationDatabase::Format(LocalizedString string, std::span<const LocalizedValue> parameters) const {
  auto* found = Find(string);
  if (!found) return "";
  return found->entry ? found->table->Format(*found->entry, _styles, found->style, parameters) : found->text;
}

std::string LocalizationDatabase::FormatPlural(LocalizedString string, double count,
                                               std::span<const LocalizedValue> parameters) const {
  auto* found = Find(string);
  if (!found) return "";
  return found->entry ? found->table->FormatPlural(*found->entry, _styles, found->style, count, parameters)
                      : found->text;
}

bool LocalizationDatabase::TryGetString(std::string_view key, LocalizedString& result, bool add) {
  auto found = _indexByKey.find(std::string(key));
  if (found != _indexByKey.end()) {
    result = {found->second};
    return true;
  }
  result = LocalizedString::None;
  // The new key is numbered after the last entry: with 500 entries it gets 500. The answer is
  // false this time and true from then on, until Unload forgets the key.
  if (add && _language) {
    result = {static_cast<int32_t>(_jump.size())};
    _jump.push_back({nullptr, nullptr, nullptr, TextOfUnknown(key)});
    _indexByKey.emplace(key, result.Index);
  }
  return false;
}

}  // namespace Vaziza::Localization
