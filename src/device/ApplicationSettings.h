#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

enum class LandscapeMode { Automatic, Always, Never };
ENUM_NAMES(LandscapeMode, Automatic, Always, Never)

// What a designer sets of the application: assets/Application.json.
struct ApplicationSettings final : Engine::DataAsset {
  std::vector<std::string> styles{"src/ui/Root.css", "src/ui/Icons.css", "src/ui/Look.css",
                                  "src/ui/Pages.css"};     // the first has the screen's variables
  std::string className;                                   // of the root element, besides its own
  LandscapeMode landscapeMode = LandscapeMode::Automatic;  // as the device likes it
  float scrollWheelRate = 15;
  std::string modules = "loaders/Application";
  std::string pushNotifications;  // where they come from; none: there are none

 protected:
  void ReadFields(Engine::DataReader& fields) override;
};

}  // namespace Vaziza
