#pragma once
#include <filesystem>

namespace Vaziza::Engine {

// A small store that lasts: whole numbers, fractions and texts by exact key. It reaches the disk soon after a change,
// and at the end. Only the user may read the file. Secrets get one of their own, whose values can only be read with a
// password, if there is one. From any thread.
class Preferences {
 public:
  using Value = std::variant<int32_t, float, std::string>;

  explicit Preferences(std::filesystem::path file, std::optional<std::string> password = {});
  ~Preferences();

  template <class T>
  std::optional<T> Get(std::string_view key) const {  // none, too, if a value of another kind is there
    auto value = Find(key);
    auto* found = value ? std::get_if<T>(&*value) : nullptr;
    return found ? std::optional(std::move(*found)) : std::nullopt;
  }
  bool Has(std::string_view key) const { return Find(key).has_value(); }
  void Set(std::string_view key, Value value);
  void Delete(std::string_view key);
  void Save();  // now: it is on the disk when this returns, or the log says why not
  bool IsUnsaved() const;  // the latest attempt has failed

 private:
  struct State;
  std::optional<Value> Find(std::string_view key) const;
  Ref<State> _state;
};

}  // namespace Vaziza::Engine
