/*
 * Loads the program's texts for as long as the object lives, by running the localization module on
 * the frames of the test.
 */
#pragma once
#include "core/ModuleLoader.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

// The program's texts, for tests that show some.
class LoadedStrings {
 public:
  explicit LoadedStrings(AsyncFrames& frames, std::string_view language = "en") : _frames(frames) {
    // The database is set before the module loads, and its language is loaded only once the module
    // is ready.
    Localization::LocalizationManager::SetDatabase(database.get());
    Async::Run([this](Ref<AsyncContext> context) { return _loader.LoadModulesAsync(context); });
    _frames.RunUntil([&] { return _loader.IsLoaded(); });
    database->Load(language);
  }
  ~LoadedStrings() {
    Async::Run([this](Ref<AsyncContext>) { return _loader.UnloadModulesAsync(); });
    _frames.RunUntil([&] { return !_loader.IsLoaded(); });
    // Taken back while the database still exists, since the members are destroyed after this body.
    Localization::LocalizationManager::SetDatabase(nullptr);
  }

  std::unique_ptr<Localization::LocalizationDatabase> database = Localization::LocalizationDatabase::CreateForProgram();

 private:
  static std::vector<std::unique_ptr<Module>> Modules() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<Localization::LocalizationManager>());
    return modules;
  }

  AsyncFrames& _frames;
  // Declared after the database, so it is destroyed before it.
  ModuleLoader _loader{{}, Modules()};
};

}  // namespace Vaziza
