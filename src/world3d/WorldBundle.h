#pragma once
#include "base/Json.h"
#include "content/NativeZipArchive.h"
#include "core/ObjectId.h"
#include "engine/AssetFiles.h"
#include "engine/models/Model.h"
#include "scripting/WorldScene.h"

namespace Vaziza {

class ClothingCollection;
struct ScriptValues;

// A scene as it is downloaded: scene.json, what it looks like, its scripts and what these name. scripts.json says of
// scripts what they are and take, {"scripts": {"Bell": {"type": "UI", "properties": {"pitch": ["number", 1]}}}};
// without it they run on the client. What they take,
// and in which order, says their line "local pitch = ...".
class WorldBundle : public std::enable_shared_from_this<WorldBundle> {
 public:
  // What the bundle of the global scene has is there for all others. Throws if there is no scene in it, if anything in it
  // is damaged, and a WorldTooLargeException if it wants too much. On any thread.
  explicit WorldBundle(const std::string& path, Ref<const WorldBundle> shared = nullptr);
  ~WorldBundle();
  // No file is too large by itself, but all that a world asks for at once may be: a thousand times the same picture.
  // Throws then.
  static void RequireRoom(Lua::ScriptWorld& world);

  // Makes what stands there; none of it has begun.
  void Build(Lua::WorldScene& scene, const Engine::ModelMaterials& materials) const;
  // Makes a copy of what the list "templates" has under that id; none, with a line in the log, if it has nothing.
  Engine::Node* Instantiate(ObjectId id, Lua::WorldScene& scene, const Engine::ModelMaterials& materials) const;

  Ref<const Lua::LuaScript> FindScript(const std::string& name) const;  // null if there is none
  std::optional<std::string> ReadText(const std::string& file) const;  // of up to 4 MB; also pictures and sounds
  const Json& Declared() const { return *_declared; }                  // what scripts.json says

 private:
  Ref<const Lua::LuaScript> ReadScript(const std::string& name, const std::string& code) const;
  Ref<Lua::LuaScriptableObject> FindShared(const std::string& name, const ScriptValues& values) const;
  Ref<ClothingCollection> FindClothes(const std::string& name) const;
  void AddTo(Lua::WorldScene& scene, Json nodes, const Ref<const Engine::Model>& model,
             const Engine::ModelMaterials& materials) const;

  const Ref<const WorldBundle> _shared;
  const NativeZipArchive _files;
  std::unique_ptr<const Json> _scene;
  Ref<const Json> _declared;
  mutable Engine::AssetFiles _assets;  // animators and their clips: "animators/Door" is animators/Door.json
  mutable std::map<std::string, Ref<const Lua::LuaScript>> _scripts;
  mutable std::map<std::string, Ref<Lua::LuaScriptableObject>> _sharedObjects;
  mutable std::map<std::string, Ref<ClothingCollection>> _clothes;
  mutable int _depth = 0;  // of shared objects that name each other
};

}  // namespace Vaziza
