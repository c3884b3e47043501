#pragma once
#include <any>

#include "engine/Handle.h"
#include "scripting/Kind.h"

namespace Vaziza::Lua {

class ScriptEvent;

// An object on its way to a script. It lives as long as its owner, if there is one, or until the engine destroys it;
// everything else has to last as long as the world.
struct Reference {
  const Kind* kind = nullptr;  // the best that is known; what the object really is, is found out
  void* object = nullptr;
  const void* identity = nullptr;  // the whole object, however it was reached
  const std::type_info* type = nullptr;
  Engine::Object* engineObject = nullptr;
  std::shared_ptr<void> owner{};
};

// The objects of the client that a world's scripts have seen. Each is always the same value for them.
class Objects {
 public:
  struct Entry {
    ~Entry();
    bool IsAlive() const { return isEngineObject ? bool(handle) : !isPooled || !pooled.expired(); }

    const Kind* kind = nullptr;
    void* object = nullptr;
    const void* identity = nullptr;
    bool isEngineObject = false, isPooled = false;
    Engine::Handle<Engine::Object> handle;
    std::shared_ptr<void> owner;
    std::weak_ptr<void> pooled;
    ObjectRef* reference = nullptr;
    std::map<std::string_view, std::pair<std::unique_ptr<ScriptEvent>, Connection>> events;
    std::map<std::string_view, std::any> kept;  // settings of a component that change nothing
  };

  explicit Objects(ScriptWorld& world) : _world(world) {}

  void Push(State* state, const Entry& entry) const { lm_Game_PushObjectRef(state, entry.reference); }
  void Push(State* state, Reference reference);  // nil for none, for what is destroyed or belongs to another world
  // For objects whose counterpart is no ordinary one: behaviours. Forget ends it.
  ObjectRef* Add(Reference reference, const std::function<ObjectRef*(int64_t instanceId)>& create);
  void Forget(ObjectRef* reference);
  void Destroy(Entry& entry);  // an asset: there is none for scripts from now on, even if others still have it

  // Null if there is nothing of that kind, it is destroyed, or belongs to another world.
  Entry* At(State* state, int index, const Kind* kind) const;
  void* Get(State* state, int index, const Kind& kind) const;

  static const Kind& KindOf(Reference reference);  // what the object really is, as far as that is bound

  bool Knows(Reference reference) const;  // whether scripts have seen it
  std::vector<Entry*> OfKind(const Kind& kind) const;
  void Drop(int64_t instanceId);  // no script holds it any longer
  void Clear();

 private:
  using Key = std::pair<const void*, const Kind*>;
  struct KeyHash {
    size_t operator()(const Key& key) const { return std::hash<const void*>()(key.first) ^ size_t(key.second) >> 4; }
  };
  void Take(Entry& entry);
  bool IsForeign(const Kind& kind, void* object) const;
  Entry& Make(Reference& reference, const std::function<ObjectRef*(int64_t)>& create);

  ScriptWorld& _world;
  std::unordered_map<Key, std::unique_ptr<Entry>, KeyHash> _entries;
  std::unordered_map<const void*, std::weak_ptr<void>> _destroyed;
  size_t _mostDestroyed = 100;  // before those that have gone are left out
};

}  // namespace Vaziza::Lua
