#pragma once
#include "core/Module.h"

namespace Vaziza::Localization {

class LocalizationDatabase;

class LocalizationManager : public ModuleOf<LocalizationManager> {
 public:
  // None while the module is not loaded. The program sets it before modules load, with the language that the user has
  // chosen; none: the device's.
  static LocalizationDatabase* Database() { return IsLoaded() ? s_database : nullptr; }
  static void SetDatabase(LocalizationDatabase* database, std::string languageCode = {}) {
    s_database = database;
    s_languageCode = std::move(languageCode);
  }

  // Where the device is at home, not the language that the program shows.
  static std::string LocalLanguageCode();  // "pt"
  static std::string LocalCountryCode();   // "BR"; empty if it names no country
  // In the program's language; none for a code that names no country.
  static std::optional<std::string> TryGetCountryName(std::string_view countryCode);
  static std::string GetCountryFlag(std::string_view countryCode);  // the address of its picture

  // Remembers in which language the user types: the first guess at which people they want to read.
  static void TrySetInputLanguage();

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  inline static LocalizationDatabase* s_database = nullptr;
  inline static std::string s_languageCode;
  inline static std::string s_imageHost = "images.vaziza.example";
};

}  // namespace Vaziza::Localization
