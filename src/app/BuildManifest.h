#pragma once

namespace Vaziza {

// Which build this is, as the build writes it into TeamCityBuildManifest.json beside the program.
struct BuildManifest {
  std::string scmCommitId = "unknown", buildNumber = "unknown";

  static BuildManifest Load();   // of sources from no repository: unknown
  static std::string BuildId();  // "00042"
};

}  // namespace Vaziza
