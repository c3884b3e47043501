#pragma once
#include "engine/device/Preferences.h"

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}

// What the scripts of one world remember about one user until the next visit. Each pair has a file of its own, and
// none grows without end.
class PlayerPrefsService {
 public:
  static constexpr size_t MostBytes = 1 << 20;

  explicit PlayerPrefsService(Lua::ScriptWorld& world) : _world(world) {}

  template <class T>
  T Get(const std::string& key, T otherwise) {
    return Open().Get<T>(key).value_or(std::move(otherwise));
  }
  void Set(const std::string& key, Engine::Preferences::Value value);  // throws once the file is full
  bool Has(const std::string& key) { return Open().Has(key); }
  void Delete(const std::string& key);

 private:
  Engine::Preferences& Open();  // throws while the user isn't in the world
  size_t SizeOf(const std::string& key);

  Lua::ScriptWorld& _world;
  std::optional<Engine::Preferences> _file;
  size_t _size = 0;
};

}  // namespace Vaziza
