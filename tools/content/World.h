#pragma once
#include "content/Content.h"

namespace Vaziza::Content {

// Packs a world as clients load it (src/world3d/WorldManifest.h): manifest.json and a bundle for each scene. The folder
// has one for each scene, with scene.json, scene.glb and scripts; what "global" has is there for all of them. A
// scripts.json beside them may say what scripts are given, and hang them on nodes (art/worlds/docs.md).
//
// Gives the files that are too large for clients, which leave them out.
std::vector<std::string> PackWorld(const Path& folder, const Path& output);

// The places in it whose scene.json has changed since scene.glb was made of it (art/worlds/draw --make).
std::vector<std::string> FindOldPictures(const Path& folder);

}  // namespace Vaziza::Content
