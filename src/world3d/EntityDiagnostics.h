#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

// What a script says of the state of one of its objects, as a tree of values for whoever looks for a mistake.
class EntityDiagnostics {
 public:
  using Value = std::variant<std::monostate, std::string, double, bool, Engine::Handle<Engine::Node>, Vector3, Quaternion,
                             Ref<EntityDiagnostics>>;
  struct Entry {
    int Id = 0;  // counts up, whatever tree it is in
    std::string Key{};
    Vaziza::EntityDiagnostics::Value Value{};
    friend bool operator==(const Entry&, const Entry&) = default;
    std::string ToString() const;
  };

  explicit EntityDiagnostics(std::string path) : Path(std::move(path)) {}

  const std::string Path;  // "root/door/lock"
  std::vector<Entry> Children;

  void Push(std::string key, Value value);
  Ref<EntityDiagnostics> PushChild(const std::string& key);
  std::string ToString() const;  // "{open: True, lock: {turns: 2}}"
};

}  // namespace Vaziza
