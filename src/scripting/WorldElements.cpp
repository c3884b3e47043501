/*
 * Counts the interface elements that scripts make, limits their number and nesting, and holds
 * their script values while these are needed. Clone and Insert check the limits before they change
 * a tree, and TakeOver adds to the elements that RequireElements counts. Keep ties functions to an
 * element's value and holds it. Settle runs every 30 frames, or sooner when elements run short,
 * and lets go of values that no longer need holding.
 */
#include "scripting/WorldElements.h"

#include "engine/FrameLoop.h"
#include "engine/MissingArgument.h"
#include "engine/ui/Event.h"
#include "engine/ui/Markup.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

using Engine::VisualElement;

namespace {

constexpr int FramesBetweenSettlings = 30;

// Counts the element itself: 1 for a root, 0 for null. Together with HeightOf, where a leaf is 1,
// it gives the depth after an insertion: a parent at level 3 and a child of height 2 make 5.
int LevelOf(const VisualElement* element) {
  int level = 0;
  for (; element; element = element->PhysicalParent()) ++level;
  return level;
}

int HeightOf(const VisualElement& element) {
  int height = 0;
  for (auto& child : element.PhysicalChildren()) height = std::max(height, HeightOf(*child));
  return height + 1;
}

// What a template makes, with those inside it. A few files that use each other twice can ask for millions.
struct Extent {
  // A double, because templates that each use the next one twice double the number at each step.
  // It can't wrap round to a small number that would pass the limit.
  double elements = 0;
  int levels = 0;
};
using Extents = std::map<const Engine::VisualTreeAsset*, Extent>;
Extent ExtentOf(const Engine::VisualTreeAsset& asset, Extents& known);

Extent ExtentOf(std::span<const Engine::MarkupNode> nodes, Extents& known) {
  Extent all;
  auto add = [&](Extent extent) {
    all.elements += extent.elements;
    all.levels = std::max(all.levels, extent.levels);
  };
  for (auto& node : nodes) {
    auto below = ExtentOf(node.children, known);
    // A node counts itself and what is below it; an instance adds its own elements one level
    // further down. A node with one child and an instance of 5 elements on 3 levels gives 7
    // elements on 4 levels.
    add({below.elements + 1, below.levels + 1});
    if (!node.instance) continue;
    below = ExtentOf(*node.instance, known);
    add({below.elements, below.levels + 1});
  }
  return all;
}

Extent ExtentOf(const Engine::VisualTreeAsset& asset, Extents& known) {
  // Each asset is measured once, however often it is used; otherwise the measuring itself would
  // take as long as the cloning.
  if (auto found = known.find(&asset); found != known.end()) return found->second;
  const auto extent = ExtentOf(asset.TopLevel(), known);
  return known[&asset] = extent;
}

void Gather(VisualElement& element, std::vector<VisualElement*>& found) {
  found.push_back(&element);
  for (auto& child : element.PhysicalChildren()) Gather(*child, found);
}

}  // namespace

WorldElements::WorldElements(ScriptWorld& world)
    : _world(world), _frames(Engine::FrameLoop::Current().Add(Engine::Phase::EndOfFrame, "Elements of scripts", [this] {
        if (--_framesUntilSettling <= 0) Settle();
      })) {}

void WorldElements::RequireElements(size_t more) {
  // The usual way out, without a look at each element. The size may include elements that have
  // gone, so it can only be too high.
  if (_all.size() + more < _countAgainAt) return;
  auto forget = [this] { std::erase_if(_all, [](auto& element) { return element.expired(); }); };
  forget();
  const size_t all = _all.size() + more, many = Limits::Elements / 2;
  if (all >= many) {  // some may only wait to be let go, which takes until the next frame
    Settle();
    lm_Lua_Collect(_world.GetState());
  }
  RequireAtMost(double(all), Limits::Elements, "elements");
  // With 300 elements the next count comes at 1,000. From half the limit on, it comes when the
  // limit is reached.
  _countAgainAt = all >= many ? size_t(Limits::Elements) : std::clamp<size_t>(2 * all, 1'000, many);
}

void WorldElements::TakeOver(VisualElement& element) {
  _world.TakeOver(element);
  std::vector<VisualElement*> all;
  Gather(element, all);
  // Only weak references are kept, so that counting an element doesn't keep it alive.
  for (auto* each : all) _all.push_back(each->Share());
}

void WorldElements::Clone(const Engine::VisualTreeAsset& asset, const Ref<VisualElement>& target) {
  if (!target) throw Engine::MissingArgument("target");
  Extents known;
  const auto extent = ExtentOf(asset, known);
  // Has to come before the cast below: the number may be larger than a size_t can hold.
  RequireAtMost(extent.elements, Limits::Elements, "elements");
  RequireElements(size_t(extent.elements));
  RequireAtMost(LevelOf(target.get()) + extent.levels, Limits::Levels, "elements inside each other");
  // The target may have had children before; only those that the template adds are taken over.
  const std::vector before(target->Children().begin(), target->Children().end());
  asset.CloneTree(target);
  for (auto& child : target->Children()) {
    if (std::ranges::find(before, child) == before.end()) TakeOver(*child);
  }
}

void WorldElements::Insert(VisualElement& parent, int index, const Ref<VisualElement>& child) {
  if (!child) throw Engine::MissingArgument("child");
  if (parent.IsChildOf(child.get()) || &parent == child.get()) throw Error("an element can't be inside itself");
  RequireAtMost(LevelOf(&parent) + HeightOf(*child), Limits::Levels, "elements inside each other");
  parent.Insert(index, child);
  if (!parent.GetPanel()) {  // otherwise those that have functions have heard of it
    // Outside a panel no attaching is reported, so both are held here until Settle finds out
    // whether they need it.
    Hold(*child);
    Hold(parent);
  }
}

void WorldElements::RequireName(const std::string& name) {
  // A name that is known costs nothing more; a new one is entered only after both limits allow it.
  if (_names.contains(name)) return;
  RequireAtMost(double(name.size()), 200, "letters in a name");
  RequireAtMost(double(_names.size() + 1), Limits::NewNames, "names");
  _names.insert(name);
}

ObjectRef* WorldElements::ValueOf(VisualElement& element) const {
  auto* state = _world.GetState();
  Convert<VisualElement*>::Push(state, &element);
  auto* value = lm_Game_GetObjectRef(state, -1, 0);
  lm_Lua_Pop(state, 1);
  return value;
}

bool WorldElements::IsKeeper(const VisualElement& element) const {
  auto found = _keepers.find(&element);
  // A new element may stand at the address of one that has gone, so an expired entry doesn't
  // count.
  return found != _keepers.end() && !found->second.element.expired();
}

void WorldElements::Keep(VisualElement& element, const ScriptFunction& function) {
  if (!function) return;
  function.KeepWith(ValueOf(element));
  // Registered once for each element, however many functions it gets. The callback holds the value
  // again whenever the element comes to a panel.
  if (!IsKeeper(element)) {
    _keepers[&element] = {element.Share(),
                          element.RegisterCallback<Engine::AttachToPanelEvent>([this, &element] { Hold(element); })};
  }
  Hold(element);
}

void WorldElements::Hold(VisualElement& element) {
  auto& held = _held[&element];
  // True only if this very element is held already. A new entry, or one left by an element that
  // was at the same address, goes on and is held.
  if (held.lock().get() == &element) return;
  held = element.Share();
  lm_Game_HoldValue(ValueOf(element), true);
}

// Looks which of the values that are held need that.
void WorldElements::Settle() {
  _framesUntilSettling = FramesBetweenSettlings;
  std::erase_if(_keepers, [](auto& keeper) { return keeper.second.element.expired(); });
  // A copy, since settling one tree can erase several entries of _held. That is why each is looked
  // up again below.
  std::vector<VisualElement*> all;
  for (auto& [element, weak] : _held) all.push_back(element);
  std::unordered_set<VisualElement*> roots;
  for (auto* element : all) {
    auto found = _held.find(element);
    if (found == _held.end()) continue;
    // Asked before the pointer is used, as the element behind it may be gone.
    if (found->second.expired()) {
      _held.erase(found);
    } else if (!element->GetPanel()) {
      auto* root = element;
      while (root->PhysicalParent()) root = root->PhysicalParent();
      // Several held elements may share a root; the set lets each tree be settled once.
      if (roots.insert(root).second) SettleTree(*root);
    } else if (!IsKeeper(*element)) {
      lm_Game_HoldValue(ValueOf(*element), false);
      _held.erase(found);
    }
  }
}

void WorldElements::SettleTree(VisualElement& root) {
  // Compares all owners of the root with those that scripts account for, through the element and
  // through its style. With two owners and both known to scripts it goes on; a third owner means
  // that somebody else has it.
  const auto owners = root.weak_from_this().use_count();
  auto& objects = _world.GetObjects();
  const int ofScripts = objects.Knows(RefTo(&root)) + objects.Knows(RefTo(&root.Style()));
  if (owners > ofScripts) return;  // the client may show it again
  std::vector<VisualElement*> tree;
  Gather(root, tree);
  if (std::ranges::any_of(tree, [this](auto* element) { return IsKeeper(*element); })) {
    std::vector<ObjectRef*> values;
    for (auto* element : tree) values.push_back(ValueOf(*element));
    // Joined before the holds below end, so that the functions' keepers are tied to the rest of
    // the tree by then.
    lm_Game_JoinValues(values.data(), int(values.size()));
  }
  for (auto* element : tree) {
    if (_held.erase(element)) lm_Game_HoldValue(ValueOf(*element), false);
  }
}

WorldLayers::WorldLayers(ScriptWorld& world) {
  for (auto* layer : {&hud, &aboveChat}) {
    *layer = Engine::Make<VisualElement>();
    (*layer)->SetPicking(Engine::PickingMode::Ignore);
    world.TakeOver(**layer);
  }
  hud->Style().Overlay();
  hud->SetName("hud");
  aboveChat->SetName("above-chat");
  // Captures references of its own, so that the layers can be removed even if this object has gone
  // before.
  world.UntilEnd(Connection([hud = hud, aboveChat = aboveChat] {
    hud->RemoveFromHierarchy();
    aboveChat->RemoveFromHierarchy();
  }));
}

}  // namespace Vaziza::Lua
