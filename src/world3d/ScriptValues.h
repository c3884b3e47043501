#pragma once
#include "base/Json.h"
#include "scripting/LuaBehaviour.h"

namespace Vaziza::Engine {
struct ModelMaterials;
}

namespace Vaziza {

class ClothingCollection;

// What the values in a world's files mean: {"speed": 5, "target": "Stage/Spot"}.
struct ScriptValues {
  Engine::Node* root = nullptr;  // where the paths of nodes begin; none: there are only plain values
  const Engine::ModelMaterials* materials = nullptr;
  std::function<Ref<Lua::LuaScriptableObject>(const std::string& name)> findShared{};
  std::string folder{};  // of the world's files
  std::function<Ref<ClothingCollection>(const std::string& name)> findClothes{};
  std::function<Ref<const Lua::LuaScript>(const std::string& name)> findScript{};
  std::function<void()> mayGoOn = [] {};  // asked for each value; throws if they take too much

  // None, with a line in the log, if the value can't be one of that type.
  Ref<Lua::LuaPropertyValue> Read(const Json& json, const std::string& type) const;
  static bool Knows(const std::string& type);
  std::vector<Lua::SerializedPropertyValue> ReadAll(const Json& values, const Lua::LuaScript& script) const;
};

}  // namespace Vaziza
