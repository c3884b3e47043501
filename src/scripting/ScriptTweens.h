#pragma once
#include "core/tween/Tween.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// The tweens that a world's scripts have. They end with the world, without a further call, and scripts can stop none
// but these. Whatever gives a script a Tween enters it here.
class ScriptTweens {
 public:
  ~ScriptTweens() { StopAll(false); }

  struct Entry {
    Tween tween;
    int id = 0;      // that the script has given it
    int levels = 1;  // of collections inside each other
  };
  Entry& Of(Tween tween) {
    if (_entries.size() >= _mostBeforeSweep) Sweep();
    return _entries.try_emplace(tween.InstanceId(), tween).first->second;
  }
  void StopAll(bool callbacks) {
    Stop([](auto&) { return true; }, callbacks);
  }
  void StopId(int id, bool callbacks) {
    Stop([&](auto& entry) { return id != 0 && entry.id == id; }, callbacks);
  }

 private:
  void Stop(const auto& isMeant, bool callbacks) {  // what has been played; a callback may start others
    std::vector<Tween> stopping;
    for (auto& [instance, entry] : _entries) {
      if (isMeant(entry) && (entry.tween.IsPlaying() || entry.tween.IsPaused())) stopping.push_back(entry.tween);
    }
    for (auto tween : stopping) {
      if (tween.IsValid()) tween.Stop(callbacks);
    }
  }
  void Sweep() {
    std::erase_if(_entries, [](auto& entry) { return !entry.second.tween.IsValid(); });
    _mostBeforeSweep = std::max<size_t>(64, _entries.size() * 2);
  }

  std::map<uint32_t, Entry> _entries;  // by their instances
  size_t _mostBeforeSweep = 64;
};

template <>
struct Convert<Tween> {
  static const Kind& GetKind() { return KindFor<Tween>; }
  static Tween* At(State* state, int index) {
    Struct* found = nullptr;
    return KindFor<Tween>.code && lm_Lua_GetStruct(state, index, KindFor<Tween>.code, &found)
               ? reinterpret_cast<Tween*>(found + 1)
               : nullptr;
  }
  static Tween Get(State* state, int index) {
    auto* found = At(state, index);
    if (!found) throw WrongValue();
    return *found;
  }
  static int Push(State* state, Tween tween) {
    ScriptWorld::Of(state).Part<ScriptTweens>().Of(tween);
    if (auto* made = lm_Lua_CreateStruct(state, KindFor<Tween>.code)) new (made + 1) Tween(tween);
    return 1;
  }
};

}  // namespace Vaziza::Lua
