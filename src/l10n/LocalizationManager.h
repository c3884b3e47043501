#pragma once
#include "core/Module.h"

namespace Vaziza::Localization {

class LocalizationDatabase;

class LocalizationManager : public ModuleOf<LocalizationManager> {
 public:
  // None while the module is not loaded. The program sets it before modules load.
  static LocalizationDatabase* Database() { return IsLoaded() ? s_database : nullptr; }
  static void SetDatabase(LocalizationDatabase* database) { s_database = database; }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  inline static LocalizationDatabase* s_database = nullptr;
};

}  // namespace Vaziza::Localization
