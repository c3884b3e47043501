#pragma once
#include "content/Asset.h"
#include "scripting/ScriptWorld.h"

namespace Vaziza {

// What a world is made of. tools/pack-world.cpp writes such files, worlds' servers name their addresses.
struct WorldManifest {
  struct BundleInfo {
    std::string Id;       // of a scene: as its server calls it
    std::string Name;     // of the scene in it
    std::string Md5Hash;  // nobody checks it: each content has an address of its own
    std::string Url;
    AssetType Type = AssetType::Unknown;

    bool IsValid() const { return !Name.empty(); }
  };

  static WorldManifest Read(std::string_view text);  // throws if it is none

  // The scene that all others share; none if the world has no such scene.
  const BundleInfo* Global() const;
  const BundleInfo* Find(ObjectId sceneId) const;  // none: there is no such scene
  int SceneIndex(ObjectId sceneId) const;          // among those that are not shared; -1 for none
  Lua::ApiVersion ApiVersionOrOldest() const;      // 0.0.0 if the world doesn't say

  int Version = 0;
  std::string ApiVersion;  // "1.62.0"
  std::vector<BundleInfo> Bundles;
};

}  // namespace Vaziza
