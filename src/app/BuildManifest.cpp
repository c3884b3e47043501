/*
 * Reads the manifest of the build; missing keys, or a file that cannot be read or parsed, give
 * "unknown".
 */
#include "app/BuildManifest.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"
#include "base/Resources.h"

namespace Vaziza {

BuildManifest BuildManifest::Load() {
  try {
    auto json = ParseJson(ReadResource("TeamCityBuildManifest.json"));
    return {GetValue<std::string>(json, "scmCommitId", "unknown"),
            GetValue<std::string>(json, "buildNumber", "unknown")};
  } catch (const std::exception&) {
    return {};
  }
}

// Pads numbers to five digits; text that is no number is returned unchanged.
std::string BuildManifest::BuildId() {
  auto text = Load().buildNumber;
  auto number = Parse<int32_t>(text);
  return number ? fmt::format("{:05}", *number) : text;
}

}  // namespace Vaziza
