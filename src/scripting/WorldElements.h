#pragma once
#include <unordered_set>

#include "engine/ui/VisualElement.h"
#include "scripting/ScriptFunction.h"
#include "scripting/ScriptWorld.h"

namespace Vaziza::Engine {
class VisualTreeAsset;
}

namespace Vaziza::Lua {

// The elements of a world's scripts: how many there are, and the functions that hang on them.
//
// Such a function often refers to its element, and the element holds the function: a circle through both memories, which
// neither collector sees. So the function is kept by the element's script value, and that value is held while the
// element stands on a panel, or while the client holds its tree. The values of any other tree keep each other: they live
// and die together.
class WorldElements {
 public:
  explicit WorldElements(ScriptWorld& world);
  static WorldElements& Here() { return ScriptWorld::Here().Part<WorldElements>(); }

  // An element that a script makes.
  template <class T, class... A>
  Ref<T> Make(A&&... arguments) {
    RequireElements(1);
    auto element = Engine::Make<T>(std::forward<A>(arguments)...);
    TakeOver(*element);
    return element;
  }
  void TakeOver(Engine::VisualElement& element);  // with all inside it
  void Clone(const Engine::VisualTreeAsset& asset, const Ref<Engine::VisualElement>& target);

  void Insert(Engine::VisualElement& parent, int index, const Ref<Engine::VisualElement>& child);
  void Keep(Engine::VisualElement& element, const ScriptFunction& function);  // as long as it can be called
  void RequireName(const std::string& name);  // names of elements, classes and properties are never forgotten

 private:
  struct Keeper {
    Weak<Engine::VisualElement> element;
    Connection attaching;
  };
  void RequireElements(size_t more);
  ObjectRef* ValueOf(Engine::VisualElement& element) const;
  bool IsKeeper(const Engine::VisualElement& element) const;
  void Hold(Engine::VisualElement& element);
  void Settle();
  void SettleTree(Engine::VisualElement& root);

  ScriptWorld& _world;
  std::vector<Weak<Engine::VisualElement>> _all;
  size_t _countAgainAt = 1'000;
  std::unordered_map<const Engine::VisualElement*, Keeper> _keepers;  // that have functions
  std::unordered_map<Engine::VisualElement*, Weak<Engine::VisualElement>> _held;
  std::unordered_set<std::string> _names;
  int _framesUntilSettling = 0;
  Connection _frames;
};

// Where a world's interface stands on the client's panel: whoever shows the world puts these two where they belong.
struct WorldLayers {
  explicit WorldLayers(ScriptWorld& world);
  Ref<Engine::VisualElement> hud, aboveChat;
};

}  // namespace Vaziza::Lua
