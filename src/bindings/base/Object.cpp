/*
 * Binds what all objects share: finding, naming, copying and destroying them. Two sorts meet here,
 * scene objects (nodes and their components) and assets, which the object registry knows by their
 * entries. Scene objects are copied and destroyed through their node or component, whereas an
 * asset can be destroyed only if it belongs to the current world. A destruction is checked when it
 * is asked for and carried out by a function that may run later. Names given to assets are kept
 * beside them, for one world alone.
 */
#include <filesystem>

#include "bindings/base/Finite.h"
#include "bindings/base/ObjectName.h"
#include "bindings/drawing/Meshes.h"
#include "device/audio/AudioShader.h"
#include "engine/animation/AnimationClip.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/LineRenderer.h"
#include "scripting/AssetNotes.h"
#include "scripting/Binding.h"
#include "scripting/Doomed.h"
#include "scripting/SceneQueries.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

// One result of a search: at most one of the two is set, and both stay empty if nothing was found.
struct Found {
  SceneObject inScene;
  AnyObject asset;  // otherwise
};

}  // namespace

// A specialisation can't stand in an unnamed namespace inside the template's own, hence the break
// between the two. It also has to come before the bindings below that return Found.
template <>
struct Convert<Found> {
  static const Kind& GetKind() { return KindFor<AnyObject>; }
  static int Push(State* state, const Found& found) {
    // Each sort goes through its own conversion; the asset's also serves the empty result.
    return found.inScene ? Convert<SceneObject>::Push(state, found.inScene) : Convert<AnyObject>::Push(state, found.asset);
  }
};

namespace {

// What files and scripts of this world brought, and nobody else has.
std::vector<AnyObject> FindAssets(ScriptWorld& world, TypeArgument type) {
  std::vector<AnyObject> found;
  // Nodes and components are left to FindObjects, which searches the scene; here they would be
  // counted as assets.
  if (!type.kind || type.kind->Is(KindFor<Engine::Node>) || type.kind->Is(KindFor<Engine::Component>)) return found;
  for (auto* entry : world.GetObjects().OfKind(*type.kind)) {
    if (world.MayChange(entry->identity)) found.push_back({entry});
  }
  return found;
}

// The scene comes first, and one match there is enough; assets are looked at only when it has
// none. Leaving out the flag means the same as false.
Found FindOne(TypeArgument type, std::optional<bool> inactive) {
  auto& world = ScriptWorld::Here();
  auto found = FindObjects(world, type, inactive.value_or(false), 1);
  if (!found.empty()) return {found.front(), {}};
  auto assets = FindAssets(world, type);
  return {{}, assets.empty() ? AnyObject() : assets.front()};
}

// An unknown type gives no list, while a known type without objects gives an empty one. Here
// assets come first, the reverse of FindOne, and if there are any the scene isn't searched.
std::optional<std::vector<Found>> FindAll(TypeArgument type, bool inactive) {
  if (!IsKnown(type)) return {};
  auto& world = ScriptWorld::Here();
  std::vector<Found> all;
  for (auto& asset : FindAssets(world, type)) all.push_back({{}, asset});
  if (!all.empty()) return all;
  for (auto& object : FindObjects(world, type, inactive)) all.push_back({object, {}});
  return all;
}

// Others may use the same asset: what a world calls it is said in that world alone.
std::optional<std::string>& GivenName(const Objects::Entry& entry) {
  struct Lasting {
    Ref<int> life = std::make_shared<int>();
  };
  // The note is tied to the asset's owner. An asset without one borrows a life from the world's
  // own part, so that its note has something to last with.
  Ref<void> owner = entry.owner;
  if (!owner) owner = ScriptWorld::Here().Part<Lasting>().life;
  // This Ref points at the asset but shares the owner's count, so it doesn't try to free the asset
  // itself.
  return AssetNotes<void, std::optional<std::string>>::Of(Ref<void>(owner, const_cast<void*>(entry.identity)));
}

std::string NameOfFile(AnyObject object) {
  if (auto* clip = object.As<Engine::AudioClip>()) return clip->name;
  const Engine::DataAsset* asset = object.As<Engine::AnimationClip>();
  if (!asset) asset = object.As<AudioShader>();
  // Only the last part of the path is a name: "sounds/ui/Click" gives "Click". What is neither
  // clip, animation nor shader gives an empty string, and NameOf goes on from there.
  return asset ? std::filesystem::path(asset->Name()).filename().string() : "";  // it comes without an ending
}
std::string NameOf(AnyObject object) {  // other assets that have a name say so themselves
  if (auto* node = object.As<Engine::Node>()) return node->Name();
  // The world's name wins over that of the file, and the name of the kind is the last resort, so
  // an asset's name isn't empty unless the world made it so.
  if (auto& given = GivenName(*object.entry)) return *given;
  const auto name = NameOfFile(object);
  return name.empty() ? object.entry->kind->Name() : name;
}
void Rename(AnyObject object, std::string name) {
  GivenName(*object.entry) = std::move(name);
}

// How the object goes. Throws if it isn't the world's to destroy.
std::function<void()> Destruction(AnyObject any) {
  // Destroying nothing is allowed, and gives a function that does nothing.
  if (!any) return [] {};
  auto& world = ScriptWorld::Here();
  auto& objects = world.GetObjects();
  // Goes through the script's stack because the conversion to a scene object reads from there.
  objects.Push(CallingState, *any.entry);
  const auto object = Convert<SceneObject>::Get(CallingState, -1);
  // An asset may have to wait for its end, so a reference keeps the script's object until then. It
  // has to be taken before the pop; scene objects need none, as handles follow them.
  const int asset = object ? 0 : lm_Lua_Ref(CallingState, -1);
  lm_Lua_Pop(CallingState, 1);
  // Tested again inside the function, because the component may go by other means during the wait.
  if (Engine::Handle<Engine::Component> component = object.component.component) {
    return [component] { if (component) component->Destroy(); };
  }
  if (Engine::Handle<Engine::Node> node = object.node) {
    // A transform has no component object behind it, so it passes the test above and is refused
    // here, as is the scene's root.
    if (object.component || world.IsRoot(*node)) throw Error("a place can't be destroyed by itself");
    return [node] { if (node) node->Destroy(); };
  }
  if (!world.MayChange(any.entry->identity)) throw Error("others may use it: a world destroys only what is its own");
  // Gives its reference back as it runs, so this function must not run twice.
  return [&objects, state = world.GetState(), asset] {
    lm_Lua_PushRef(state, asset);
    lm_Lua_Unref(state, asset);
    auto* entry = objects.At(state, -1, nullptr);
    lm_Lua_Pop(state, 1);
    if (entry) objects.Destroy(*entry);
  };
}

// Destruction runs now and only its result waits, so a script sees a refusal at its own call, not
// seconds later.
void Destroy(AnyObject object, float seconds) {
  ScriptWorld::Here().Part<Doomed>().Add(seconds, Destruction(object));
}
void DestroyNow(AnyObject object) { Destruction(object)(); }

// Room for all nodes and line points of the copy is asked for before copying, so a refusal leaves
// no partial copy behind. The copy goes below the active scene's root, whatever parent the source
// had.
SceneObject Instantiate(SceneObject source, const std::optional<Engine::Pose>& pose) {
  auto& world = ScriptWorld::Here();
  if (!source || !world.Active()) return {};  // without a scene there is no copy either
  RequireNodes(world, int(FindComponents(*source.node, {0, &KindFor<Transform>}, Where::Below, true).size()));
  double points = 0;
  source.node->ForEachBelow<Engine::LineRenderer>([&](auto& line) { points += double(line.PositionCount()); }, true);
  RequireLinePoints(points);
  auto& copy = source.node->CopyTo(world.Active()->Root(), pose);
  world.Active()->Load(copy);
  if (!source.component) return {{}, &copy};
  auto all = ComponentsOf(*source.node), copies = ComponentsOf(copy);
  for (size_t i = 0; i < all.size() && i < copies.size(); ++i) {
    // The copy has its components in the same order, so the place leads to the counterpart: for a
    // source's third component the script gets the copy's third.
    if (all[i].component == source.component.component) return {copies[i], &copy};
  }
  return {};
}

const Bound object = Bind<AnyObject>("Object")
    .Static<"Destroy", [](AnyObject object) { Destroy(object, 0); }, &Destroy>()
    .Static<"DestroyImmediate", &DestroyNow, [](AnyObject object, bool) { DestroyNow(object); }>()
    .Static<"Instantiate", [](SceneObject source) { return Instantiate(source, {}); },
            [](SceneObject source, WorldPosition at) { return Instantiate(source, Engine::Pose{Finite<Vector3>(at)}); },
            [](SceneObject source, WorldPosition at, Quaternion turned) {
              return Instantiate(source, Engine::Pose{Finite<Vector3>(at), Finite(turned)});
            }>("__Static_Instantiate")
    .Static<"FindAnyObjectByType", &FindOne>().Static<"FindFirstObjectByType", &FindOne>()
    .Static<"FindObjectOfType", [](TypeArgument type) { return FindOne(type, false); },
            [](TypeArgument type, bool inactive) { return FindOne(type, inactive); }>("__Static_FindObjectOfType")
    .Static<"FindObjectsOfType", [](TypeArgument type) { return FindAll(type, false); },
            &FindAll>("__Static_FindObjectsOfType")
    .Operator<"__eq", [](AnyObject a, AnyObject b) { return a.entry == b.entry; }>()
    .Text<[](AnyObject object) { return NameOf(object) + " (" + object.entry->kind->Name() + ")"; }>()
    .Property<"name", &NameOf, &Rename>()
    .Stored();

}  // namespace

// Stack slot 1 holds the object whose member was called, so this works only during such a call. If
// the slot holds no known object, the given name is returned unchanged.
std::string NameOr(std::string own) {
  const auto* entry = ScriptWorld::Here().GetObjects().At(CallingState, 1, nullptr);
  return entry ? GivenName(*entry).value_or(std::move(own)) : own;
}

}  // namespace Vaziza::Lua
