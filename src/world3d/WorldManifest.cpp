/*
 * Reads a world's manifest from JSON and looks up bundles in it. Read keeps the order of the
 * manifest, and the lookups go through the list from the front. A bundle without a name counts as
 * missing for Global and Find, while SceneIndex still counts it.
 */
#include "world3d/WorldManifest.h"

#include <nlohmann/json.hpp>

#include "base/Json.h"

namespace Vaziza {

WorldManifest WorldManifest::Read(std::string_view text) {
  const auto json = ParseJson(text);
  if (!json.is_object()) throw Error("the manifest describes no world");
  WorldManifest manifest{.Version = GetValue<int>(json, "version"),
                         .ApiVersion = GetValue<std::string>(json, "apiVersion"),
                         .Bundles = {}};
  auto& bundles = Member(json, "bundles");
  for (size_t i = 0; i < ElementCount(bundles); ++i) {
    auto& bundle = Element(bundles, i);
    manifest.Bundles.push_back({.Id = GetValue<std::string>(bundle, "id"),
                                .Name = GetValue<std::string>(bundle, "name"),
                                .Md5Hash = GetValue<std::string>(bundle, "md5hash"),
                                .Url = GetValue<std::string>(bundle, "url"),
                                .Type = GetValue<AssetType>(bundle, "type")});
  }
  return manifest;
}

const WorldManifest::BundleInfo* WorldManifest::Global() const {
  // The first bundle of type World decides: if it has no name, a later one isn't looked for.
  auto found = std::ranges::find(Bundles, AssetType::World, &BundleInfo::Type);
  return found != Bundles.end() && found->IsValid() ? &*found : nullptr;
}

const WorldManifest::BundleInfo* WorldManifest::Find(ObjectId sceneId) const {
  auto found = std::ranges::find(Bundles, sceneId.ToString(), &BundleInfo::Id);
  return found != Bundles.end() && found->IsValid() ? &*found : nullptr;
}

int WorldManifest::SceneIndex(ObjectId sceneId) const {
  // Bundles of other types don't count: with the types World, Scene, Scene the last one has the
  // index 1, not 2.
  int index = 0;
  for (auto& bundle : Bundles) {
    if (bundle.Type != AssetType::Scene) continue;
    if (bundle.Id == sceneId.ToString()) return index;
    ++index;
  }
  return -1;
}

Lua::ApiVersion WorldManifest::ApiVersionOrOldest() const {
  // Parts that are absent or no number stay 0, and those after the third are ignored: "1.62" gives
  // 1.62.0.
  int numbers[3] = {};
  const auto parts = Split(ApiVersion, '.');
  for (size_t i = 0; i < std::min(parts.size(), std::size(numbers)); ++i) {
    numbers[i] = Parse<int>(parts[i]).value_or(0);
  }
  return {numbers[0], numbers[1], numbers[2]};
}

}  // namespace Vaziza
