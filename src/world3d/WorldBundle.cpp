/*
 * Builds a world's scene from an unpacked bundle and supplies its scripts, files and shared
 * objects. The constructor checks sizes before it parses anything; Build then prepares the world
 * and adds the scene's nodes, and Instantiate adds one template later. Both go through AddTo,
 * which creates nodes first and fills in their scripts afterwards, so that values may refer to any
 * of those nodes. What a bundle lacks is looked for in the shared bundle, if it has one.
 * RequireRoom is asked throughout and ends the work by throwing.
 */
#include "world3d/WorldBundle.h"

#include <nlohmann/json.hpp>

#include "avatar/ClothingCollection.h"
#include "base/Usage.h"
#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "engine/scene/LineRenderer.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/Markup.h"
#include "rooms/JoinErrors.h"
#include "scripting/Limits.h"
#include "scripting/WorldElements.h"
#include "world3d/ScriptValues.h"

namespace Vaziza {

using Lua::LuaBehaviour;

namespace {

// The line "local speed, target = ..." says what a script takes, in that order.
std::vector<std::string> NamesOfValues(std::string_view code) {
  for (auto line : Split(code, '\n')) {
    // The comment is cut off first, so "local speed, target = ... -- from the scene" still gives
    // "speed" and "target".
    line = Trim(line.substr(0, line.find("--")));
    const auto end = line.find('=');
    // Only a right side of exactly "..." counts, and the first such line ends the search. A script
    // without one takes no values.
    if (end == line.npos || Trim(line.substr(end + 1)) != "...") continue;
    if (line.starts_with("local ")) line.remove_prefix(6);
    std::vector<std::string> names;
    for (auto name : Split(line.substr(0, line.find('=')), ',')) names.emplace_back(Trim(name));
    return names;
  }
  return {};
}

constexpr uint64_t MostBytes = 200 << 20;     // of all files of a bundle; the largest place has three quarters of it
constexpr uint64_t MostBytesOfText = 4 << 20;  // in memory it becomes forty times as much

struct Hanging {  // a script on a node, as the file has it
  std::string script;
  Json values;
  Lua::UIOutputType output;
};

// Scripts come once all nodes are there: what the scene's file says of them is taken out.
void TakeScripts(Json& nodes, std::vector<Hanging>& found) {
  if (!nodes.is_array()) return;
  for (auto& node : nodes) {
    if (!node.is_object()) continue;
    if (auto components = node.find("components"); components != node.end() && components->is_array()) {
      for (auto& component : *components) {
        if (GetValue<std::string>(component, "type") != "LuaBehaviour") continue;
        // A node's own scripts come before those of its children. AddTo pairs this list by
        // position with the behaviours it finds in the tree, so both have to run in the same
        // order.
        found.push_back({GetValue<std::string>(component, "script"), Member(component, "values"),
                         GetValue<Lua::UIOutputType>(component, "output")});
        // An empty behaviour stays behind to keep the place; AddTo fills it later.
        component = {{"type", "LuaBehaviour"}};
      }
    }
    if (auto children = node.find("children"); children != node.end()) TakeScripts(*children, found);
  }
}

// Kept as a part of the world, so all bundles that work for the same world draw on one allowance.
struct WorkOfFrame {
  int frame = -1;
  double begin = 0, took = 0;  // from when on something was asked for in it, and for how long
  bool wasLong = false;        // one of them
};

}  // namespace

WorldBundle::WorldBundle(const std::string& path, Ref<const WorldBundle> shared)
    : _shared(std::move(shared)), _files(path), _assets([this](auto& file) { return ReadText(file); }) {
  // Sizes are compared before any content is read, since parsing is what takes the memory.
  if (_files.Size() > MostBytes) throw WorldTooLargeException("its files unpack to too much");
  for (auto* file : {"scene.json", "scripts.json"}) {
    if (_files.SizeOf(file) > MostBytesOfText) throw WorldTooLargeException(fmt::format("{} unpacks to too much", file));
  }
  if (!_files.IsWhole()) throw Error("a part of it is damaged");
  const auto scene = _files.ReadAllText("scene.json");
  if (!scene) throw Error("there is no scene in the file");
  _scene = std::make_unique<Json>(ParseJson(*scene));
  const auto declared = _files.ReadAllText("scripts.json");
  // Without a scripts.json of its own, a bundle points to the very declarations of the shared one.
  // FindShared compares these pointers to see whether both mean the same objects.
  _declared = !declared && _shared ? _shared->_declared : std::make_shared<Json>(ParseJson(declared.value_or("{}")));
}
WorldBundle::~WorldBundle() = default;

void WorldBundle::RequireRoom(Lua::ScriptWorld& world) {
  // Seconds of work. Sample worlds take a tenth of one, with all checks one and a half.
  constexpr double longest = 5, usual = 2.5;
  if (lm_Lua_IsTooLarge(world.GetState())) throw WorldTooLargeException("its files take too much memory");
  auto& [frame, begin, took, wasLong] = world.Part<WorkOfFrame>();
  const double now = SecondsWorked();
  const int thisFrame = Engine::FrameLoop::Current().Time().frame;
  // The first call in a new frame closes the account of the previous one and starts from zero.
  if (std::exchange(frame, thisFrame) != thisFrame) {
    // One frame may take up to 5 seconds. If it took 3, this is set when the next frame asks, and
    // from then on every frame has to manage with 2.5.
    wasLong |= took > usual;
    begin = now;
  }
  // Counts all work since the first call in this frame, including what was done between the calls.
  took = now - begin;
  if (took > (wasLong ? usual : longest)) throw WorldTooLargeException("its files take too long");
}

std::optional<std::string> WorldBundle::ReadText(const std::string& file) const {
  if (file.starts_with('*')) return std::nullopt;  // would be any file that ends so
  auto text = _files.ReadAllText(file, MostBytesOfText);
  // The bundle's own file goes before one of the same name in the shared bundle.
  return text || !_shared ? text : _shared->ReadText(file);
}

void WorldBundle::Build(Lua::WorldScene& scene, const Engine::ModelMaterials& materials) const {
  const auto looks = _files.ReadAllBytes("scene.model");
  auto& world = scene.World();
  for (auto& material : {materials.card, materials.air, materials.sky}) world.TakeOver(material);  // each world has its own
  // The world holds the bundle weakly here; once the bundle is gone, its files simply aren't
  // found.
  const auto folder = world.AddFiles([files = weak_from_this(), &world](const std::string& path) -> std::optional<std::string> {
    RequireRoom(world);
    auto bundle = files.lock();
    return bundle ? bundle->ReadText(path) : std::nullopt;
  });
  // Has to be set before AddTo, which takes the folder for values that name files.
  scene.Folder = folder;
  world.UntilEnd(Connection([] {  // once nothing shows its pictures any more
    Engine::FrameLoop::Current().Posted().Post([] { Engine::InterfaceAssets::ForgetStrangers(); });
  }));
  if (!_shared) {  // also those that hang nowhere: AddComponent(Coin)
    for (auto& [name, declared] : Member(*_declared, "scripts").items()) {
      // Names without a script file give none and aren't registered.
      if (auto script = FindScript(name)) world.VM()->RegisterScriptType(std::move(script));
    }
  }
  scene.CreateView = [folder, &world](const std::string& name) -> Ref<Engine::VisualElement> {
    RequireRoom(world);
    const auto container = Engine::Make<Engine::VisualElement>();
    const auto markup = Engine::VisualTreeAsset::Load(fmt::format("{}views/{}.xml", folder, name));
    world.Part<Lua::WorldElements>().Clone(*markup, container);
    if (container->ChildCount() == 0) throw Error(fmt::format("{}.xml shows nothing", name));
    // Only the first element of the markup becomes the view. It is taken out of the container, and
    // the style sheets that hang on the container have to move along or they would no longer
    // apply.
    const auto view = container->ElementAt(0);
    view->RemoveFromHierarchy();
    for (auto& sheet : container->StyleSheets()) view->AddStyleSheet(sheet);
    return view;
  };
  // A bundle without scene.model is built without a model.
  AddTo(scene, Member(*_scene, "nodes"), looks ? Engine::Model::Read(*looks) : nullptr, materials);
}

Engine::Node* WorldBundle::Instantiate(ObjectId id, Lua::WorldScene& scene,
                                       const Engine::ModelMaterials& materials) const {
  auto& templates = Member(*_scene, "templates");
  // The bundle's own templates go first. If none has this id, the shared bundle does the whole
  // work, with its own assets and scripts.
  for (size_t i = 0; i < ElementCount(templates); ++i) {
    auto& node = Element(templates, i);
    if (GetValue<std::string>(node, "id") != id.ToString()) continue;
    AddTo(scene, Json::array({node}), nullptr, materials);
    // AddTo appends to the root, so the node just added is the last child.
    return scene.Root().Children().back().get();
  }
  if (_shared) return _shared->Instantiate(id, scene, materials);
  Log::Error("GameClient: Could not find asset for prefab {}", id.ToString());
  return nullptr;
}

// The nodes are a copy on purpose: TakeScripts cuts the scripts out of them, while _scene has to
// stay whole for the next Instantiate of the same template.
void WorldBundle::AddTo(Lua::WorldScene& scene, Json nodes, const Ref<const Engine::Model>& model,
                        const Engine::ModelMaterials& materials) const {
  auto& root = scene.Root();
  std::vector<Hanging> scripts;
  TakeScripts(nodes, scripts);
  // Children from here on are new. Earlier ones already have their scripts and mustn't be paired
  // again.
  const size_t before = root.Children().size();
  const auto text = WriteJson({{"nodes", std::move(nodes)}});
  const auto mayGoOn = [&world = scene.World()] { RequireRoom(world); };
  Engine::SceneFile(text, model, &_assets).AddTo(root, materials, mayGoOn);

  std::vector<LuaBehaviour*> behaviours;
  size_t points = 0;  // lines are made anew in every frame
  for (size_t i = before; i < root.Children().size(); ++i) {
    auto& added = *root.Children()[i];
    added.ForEachBelow<LuaBehaviour>([&](auto& behaviour) { behaviours.push_back(&behaviour); }, true);
    added.ForEachBelow<Engine::BandRenderer>([&](auto& band) { points += band.PositionCount(); }, true);
  }
  // The sum is for the nodes of this call, not for the whole world.
  if (points > size_t(Lua::Limits::AllLinePoints)) throw WorldTooLargeException("its lines have too many points");
  // Pairing goes by position, so with unequal numbers scripts would land on the wrong nodes.
  if (behaviours.size() != scripts.size()) throw Error("the scene's scripts are not where they belong");
  ScriptValues values{.root = &root, .materials = &materials, .folder = scene.Folder};
  const auto assets = _assets.Use();
  values.mayGoOn = mayGoOn;
  // These functions refer to values and to this bundle, so values mustn't outlive this call.
  // Through findShared the values of a shared object may name further shared objects.
  values.findShared = [&](const std::string& name) { return FindShared(name, values); };
  values.findClothes = [&](const std::string& name) { return FindClothes(name); };
  values.findScript = [&](const std::string& name) { return FindScript(name); };
  for (size_t i = 0; i < scripts.size(); ++i) {
    const auto script = FindScript(scripts[i].script);
    if (!script) {
      Log::Error("World.Scripts: there is no script {}", scripts[i].script);
      // The behaviour stays on its node without a script, and the others are still filled.
      continue;
    }
    // The scene file could only make an empty behaviour. A temporary one is made with script and
    // values, and its fields are copied onto that on the node.
    LuaBehaviour described(script, values.ReadAll(scripts[i].values, *script), scripts[i].output);
    Engine::ComponentFields::Copy(described, *behaviours[i], {});
  }
  for (auto& [name, asset] : _assets.Loaded()) scene.World().TakeOver(asset);
}

Ref<const Lua::LuaScript> WorldBundle::FindScript(const std::string& name) const {
  // Also finds names noted as missing, so a script that doesn't exist is looked up in the files
  // only once.
  if (auto known = _scripts.find(name); known != _scripts.end()) return known->second;
  const auto code = _files.ReadAllText(name + ".lua", MostBytesOfText);
  // Not noted here: the shared bundle keeps its own scripts, so all scenes get the same object
  // from it.
  if (!code && _shared) return _shared->FindScript(name);
  return _scripts[name] = code ? ReadScript(name, *code) : nullptr;
}

Ref<const Lua::LuaScript> WorldBundle::ReadScript(const std::string& name, const std::string& code) const {
  auto script = std::make_shared<Lua::LuaScript>();
  auto& declared = Member(Member(*_declared, "scripts"), name);
  script->Name = name;
  script->Type = GetValue<Lua::LuaScriptType>(declared, "type");
  // An unknown type is only reported; the script is read all the same.
  if (const auto type = GetValue<std::string>(declared, "type"); !type.empty() && !ParseEnum<Lua::LuaScriptType>(type)) {
    Log::Warning("World.Scripts: {} can't be a {}", name, type);
  }
  script->Code = code;
  // The code decides which properties there are and in what order; scripts.json only describes
  // them, as in "speed": ["number", 5, {"Min": "0"}] with type, default and attributes. One that
  // is described but not named in the code is left out.
  for (auto& name : NamesOfValues(code)) {
    auto& described = Member(Member(declared, "properties"), name);
    const auto type = GetValue<std::string>(Element(described, 0));
    if (!type.empty() && !ScriptValues::Knows(type)) {
      Log::Warning("World.Scripts: {} of {} can't be a {}: there is no such type", name, script->Name, type);
    }
    // The default is read without root, folder or callbacks, so it can only be a plain value; the
    // path of a node gives none here. Index is the position in the line with "...".
    Lua::LuaProperty property{.Name = name,
                              .LuaType = type,
                              .TypeCode = Lua::DeclaredTypeCode(type),
                              .Index = int(script->Properties.size()),
                              .DefaultValue = ScriptValues().Read(Element(described, 1), type)};
    if (auto& attributes = Element(described, 2); attributes.is_object()) {
      for (auto& [attribute, parameter] : attributes.items()) {
        property.Attributes.push_back({attribute, {GetValue<std::string>(parameter)}});
      }
    }
    script->Properties.push_back(std::make_shared<Lua::LuaProperty>(std::move(property)));
  }
  return script;
}

Ref<Lua::LuaScriptableObject> WorldBundle::FindShared(const std::string& name, const ScriptValues& values) const {
  // What all scenes know is one thing in all of them.
  if (_shared && _declared == _shared->_declared) return _shared->FindShared(name, values);
  // An object that is still being read is found here as none, see below.
  if (auto known = _sharedObjects.find(name); known != _sharedObjects.end()) return known->second;
  auto& described = Member(Member(*_declared, "assets"), name);
  if (described.is_null()) return _shared ? _shared->FindShared(name, values) : nullptr;
  const auto script = FindScript(GetValue<std::string>(described, "script"));
  if (!script) return nullptr;
  constexpr int deepest = 100;
  // Ends long chains of objects that name one another before they use up the stack. Nothing is
  // noted for the name, so a later request from less deep can still succeed.
  if (_depth == deepest) return nullptr;
  ++_depth;
  // Counts back down on every way out, also when reading the values throws.
  const Connection end([this] { --_depth; });
  // If A names B and B names A, the second request for A finds this entry and gets none, so B is
  // finished without it, and then A.
  _sharedObjects[name] = nullptr;  // what leads back to itself ends there
  auto given = values.ReadAll(Member(described, "values"), *script);
  // Replaces the none from above, so later requests get this one object and share its state.
  return _sharedObjects[name] = std::make_shared<Lua::LuaScriptableObject>(name, script, std::move(given));
}

// {"Costumes": {"items": [{"Id": "dress-galaxy", "Color": 3}]}}
Ref<ClothingCollection> WorldBundle::FindClothes(const std::string& name) const {
  if (auto known = _clothes.find(name); known != _clothes.end()) return known->second;
  auto& described = Member(Member(*_declared, "assets"), name);
  if (described.is_null()) return _shared ? _shared->FindClothes(name) : nullptr;
  auto clothes = Engine::DataAsset::Create<ClothingCollection>();
  Engine::DataReader reader(described, name);
  clothes->ReadFields(reader);
  reader.Finish();
  // Noted only once it has been read completely; if reading throws, the next request starts
  // afresh.
  return _clothes[name] = std::move(clothes);
}

}  // namespace Vaziza
