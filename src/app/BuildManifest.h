#pragma once

namespace Vaziza {

// Which build this is, as the packaging writes it into TeamCityBuildManifest.json beside the program.
struct BuildManifest {
  std::string scmCommitId = "unknown", buildNumber = "unknown";

  static BuildManifest Load();   // of a build that nobody packaged: unknown
  static std::string BuildId();  // "00042"
};

}  // namespace Vaziza
