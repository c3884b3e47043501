#pragma once
#include "engine/DataAsset.h"

namespace Vaziza::Engine {

// Assets that come with something else than the program: with a world, say. While the connection of Use is open, names
// mean these files first. They can't choose a class for themselves.
class AssetFiles {
 public:
  using Read = std::function<std::optional<std::string>(const std::string& path)>;
  explicit AssetFiles(Read read) : _read(std::move(read)) {}
  Connection Use();
  const std::map<std::string, Ref<DataAsset>>& Loaded() const { return _loaded; }

 private:
  friend class DataAsset;
  const Read _read;
  std::map<std::string, Ref<DataAsset>> _loaded;
};

}  // namespace Vaziza::Engine
