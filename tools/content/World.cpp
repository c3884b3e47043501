/*
 * Packs a folder of scenes into one archive each and a manifest that names them. The constructor
 * of World reads the places, the global one first, and then AddScripts mixes in scripts.json:
 * shared files go to the global place, components onto the nodes of the scenes. Write checks that
 * the scripts exist, writes the archives and, last of all, the manifest. Trouble in the sources is
 * thrown as an Error, which ends the packing. AddWorlds makes a job of this for each world, and
 * FindOldPictures only compares file times.
 */
#include "content/World.h"

#include <luajit-2.1/lua.hpp>

#include "base/Text.h"
#include "content/Md5.h"

namespace Vaziza::Content {

namespace {

// Newest is the manifest's apiVersion unless scripts.json gives another as "api".
constexpr std::string_view Global = "global", Newest = "1.62.0";
constexpr std::string_view Outputs[] = {"None", "World", "AboveChat", "Hud"};  // where a script's view is shown

struct Place {
  std::string name;
  OrderedJson scene = {{"nodes", OrderedJson::array()}};
  std::vector<ArchiveFile> files{};

  bool Has(std::string_view file) const {
    return std::ranges::find(files, file, &ArchiveFile::name) != files.end();
  }
};

// As src/world3d has it: WorldBundle.cpp and, for sounds, ScriptValues.cpp.
bool IsTooLarge(const ArchiveFile& file) {
  // Sounds are known by their first bytes, not by their names, and may have 2 MiB, other files 4
  // MiB. A file of just that size still passes.
  const size_t most = file.contents.starts_with("OggS") ? 2 << 20 : 4 << 20;
  return file.name != "scene.model" && file.contents.size() > most;
}

// Compiles the script without running it, only to find mistakes in its syntax; what is packed is
// the source text.
std::string ReadScript(const Path& file) {
  auto text = ReadText(file);
  const std::unique_ptr<lua_State, decltype(&lua_close)> machine(luaL_newstate(), lua_close);
  // The chunk name "=" leaves the place in front of the message empty, so the path put before it
  // gives "door.lua:3: ...". Mode "t" refuses bytecode.
  if (machine && luaL_loadbufferx(machine.get(), text.data(), text.size(), "=", "t") != 0) {  // ":3: '=' expected"
    throw Error(file.string() + lua_tostring(machine.get(), -1));
  }
  return text;
}

Place ReadPlace(const Path& folder) {
  Place place{.name = folder.filename().string()};
  for (auto& file : FilesBelow(folder)) {
    // Relative to the place and with slashes, so only a scene.json directly in the folder is the
    // scene; one further down is packed like other files.
    const auto name = file.lexically_relative(folder).generic_string();
    if (name == "scene.json") place.scene = ReadJson(file);
    else if (name == "scene.glb") place.files.push_back({"scene.model", WriteModel(file)});
    else if (file.extension() == ".lua") place.files.push_back({name, ReadScript(file)});
    else if (name != "pictures.json") place.files.push_back({name, ReadText(file)});
  }
  return place;
}

// A path may begin anywhere: the first such place counts, as in the client.
OrderedJson* FindNode(OrderedJson& nodes, std::string_view path) {
  // Without a slash, find gives npos and the name is the whole path.
  const auto name = path.substr(0, path.find('/'));
  for (auto& node : nodes) {
    if (node.value("name", "") != name) continue;
    if (name.size() == path.size()) return &node;
    if (node.contains("children")) {
      // The rest may begin anywhere below, too, so "Hall/Door" also finds a Door deeper inside
      // Hall. If this Hall has none, the next node of that name gets its turn.
      if (auto* found = FindNode(node["children"], path.substr(name.size() + 1))) return found;
    }
  }
  // Nothing fits from this level on, so the whole path is tried one level down.
  for (auto& node : nodes) {
    if (!node.contains("children")) continue;
    if (auto* found = FindNode(node["children"], path)) return found;
  }
  return nullptr;
}

// Where people come in, [x, y, z, degrees]; null if the scene doesn't say.
OrderedJson SpawnOf(const OrderedJson& nodes) {
  for (auto& node : nodes) {
    for (auto& component : node.value("components", OrderedJson::array())) {
      if (component.value("type", "") != "SpawnPoint") continue;
      // A copy, so the angle isn't added to the scene itself. Position [4, 0, 2] and rotation [0,
      // 90, 0] give [4, 0, 2, 90]. Only the nodes of the list itself are looked at, not their
      // children.
      auto spawn = node.value("position", OrderedJson{0, 0, 0});
      spawn.push_back(node.value("rotation", OrderedJson{0, 0, 0}).at(1));
      return spawn;
    }
  }
  return nullptr;
}

void ForEachScript(const OrderedJson& nodes, const std::function<void(const std::string& script)>& call) {
  for (auto& node : nodes) {
    for (auto& component : node.value("components", OrderedJson::array())) {
      // A component that names no script gives "", for which CheckScripts then looks for ".lua".
      if (component.value("type", "") == "LuaBehaviour") call(component.value("script", ""));
    }
    if (node.contains("children")) ForEachScript(node["children"], call);
  }
}

class World {
 public:
  explicit World(Path folder) : _folder(std::move(folder)) {
    // Stands in until the global folder is read, so the front of _places is the global place in
    // any case.
    _places.push_back({.name = std::string(Global)});
    if (!is_directory(_folder)) throw Error(fmt::format("{} is no folder", _folder.string()));
    // A directory is listed in no certain order; the set sorts it, so the manifest keeps its order
    // from run to run.
    std::set<Path> folders;
    for (auto& entry : std::filesystem::directory_iterator(_folder)) {
      if (entry.is_directory()) folders.insert(entry.path());
    }
    for (auto& place : folders) {
      if (place.filename() == Global) _places.front() = ReadPlace(place);
      else if (exists(place / "scene.json")) _places.push_back(ReadPlace(place));
    }
    // Only the global place is there.
    if (_places.size() == 1) throw Error(fmt::format("{}: no folder in it has a scene.json", _folder.string()));
    if (!_places.front().scene.contains("templates")) {
      throw Error(fmt::format("{}/global/scene.json has no templates: people need a figure to come in", _folder.string()));
    }
    // Comes last, because it looks for nodes in the scenes read above.
    if (exists(_folder / "scripts.json")) AddScripts(ReadJson(_folder / "scripts.json"));
  }

  std::vector<std::string> Write(const Path& output) const {
    std::vector<std::string> tooLarge;
    auto bundles = OrderedJson::array();
    for (auto& place : _places) {
      // Throws before the archive of this place is written. Those of earlier places may be there
      // already, but no manifest that names them.
      CheckScripts(place);
      std::vector files{ArchiveFile{"scene.json", place.scene.dump()}};
      files.insert(files.end(), place.files.begin(), place.files.end());
      for (auto& file : files) {
        // Only reported: the file is packed all the same.
        if (IsTooLarge(file)) tooLarge.push_back(place.name == Global ? file.name : place.name + '/' + file.name);
      }
      const auto archive = WriteArchive(files);
      const auto hash = Md5::Hash(archive);
      // Clients keep what they have from an address for good.
      const auto file = fmt::format("{}-{}.zip", place.name, hash.substr(0, 8));
      WriteFile(output / file, archive);
      // The id comes from the name alone and stays when the contents change; the hash and the file
      // name change with them.
      bundles.push_back({{"id", Md5::Hash(place.name).substr(0, 24)},
                         {"name", place.name},
                         {"md5hash", hash},
                         {"url", file},
                         {"type", place.name == Global ? "World" : "Scene"}});
      auto spawn = SpawnOf(place.scene.value("nodes", OrderedJson::array()));
      if (!spawn.is_null()) bundles.back()["spawn"] = std::move(spawn);
    }
    const OrderedJson manifest{{"version", 1}, {"apiVersion", _version}, {"bundles", bundles}};
    // Written after all archives, so whatever it names is there.
    WriteFile(output / "manifest.json", manifest.dump(2) + '\n');
    return tooLarge;
  }

 private:
  void AddScripts(const OrderedJson& json) {
    _version = json.value("api", _version);
    auto& shared = _places.front();
    // What goes into the global bundle is not the scripts.json of the folder: the lists of the
    // places are left out, as they end up in the scenes, and the texts are added.
    OrderedJson declared{{"scripts", OrderedJson::object()}, {"assets", json.value("assets", OrderedJson::object())},
                         {"texts", OrderedJson::array()}};
    for (auto& [name, script] : json.value("scripts", OrderedJson::object()).items()) {
      // The source may lie anywhere in the world, by default at scripts/NAME.lua; in the bundle it
      // is NAME.lua.
      const auto source = _folder / script.value("file", "scripts/" + name + ".lua");
      shared.files.push_back({name + ".lua", ReadScript(source)});
      // Refers to the copy in declared, so erasing "file" leaves the source json as it is.
      auto& entry = declared["scripts"][name] = script;
      entry.erase("file");
      if (script.value("type", "") == "UI" && !exists(_folder / "views" / (name + ".xml"))) {
        throw Error(fmt::format("scripts.json: {} is a UI, but there is no views/{}.xml", name, name));
      }
    }
    // A misspelt place would otherwise be passed over in silence, as the loop at the end asks only
    // for the names it knows.
    for (auto& [name, scripts] : json.items()) {
      const bool isPlace = std::ranges::find(_places, name, &Place::name) != _places.end();
      if (!isPlace && name != "api" && name != "scripts" && name != "assets") {
        throw Error(fmt::format("scripts.json: there is no place {}", name));
      }
    }
    for (auto* folder : {"animators", "sounds", "texts", "views"}) {
      if (!exists(_folder / folder)) continue;
      for (auto& file : FilesBelow(_folder / folder)) {
        const auto name = file.lexically_relative(_folder).generic_string();
        shared.files.push_back({name, ReadText(file)});
        // Compares the characters; two plain pointers would compare addresses.
        if (folder != std::string_view("texts")) continue;
        for (auto line : Split(shared.files.back().contents, '\n')) {
          if (Trim(line).empty() || line.starts_with('#') || line.contains('=')) continue;
          throw Error(fmt::format("{}: there is no = in \"{}\"", name, line));
        }
        auto& texts = declared["texts"];  // English comes first: it stands where another language lacks something
        // With de, en and fr read in turn, the list becomes en, de, fr.
        texts.insert(file.stem() == "en" ? texts.begin() : texts.end(), name);
      }
    }
    // Only now, when all the texts are in the list.
    shared.files.push_back({"scripts.json", declared.dump()});
    for (auto& place : _places) {
      for (auto& [path, scripts] : json.value(place.name, OrderedJson::object()).items()) {
        // If the scene has no nodes, this makes a null: the search finds nothing in it, and adding
        // a node turns it into a list.
        auto& nodes = place.scene["nodes"];
        auto* node = FindNode(nodes, path);
        if (!node) {
          if (place.name != Global) throw Error(fmt::format("scripts.json: {} has no node {}", place.name, path));
          // The whole path becomes the name of one new node, slashes included. Adding it may move
          // the others, so a pointer from an earlier search must not be kept.
          node = &nodes.emplace_back(OrderedJson{{"name", path}});  // where scripts are that belong to no place
        }
        for (auto script : scripts) {
          // No output counts as "None" here, but isn't written into the component.
          if (const auto output = script.value("output", "None"); std::ranges::find(Outputs, output) == std::end(Outputs)) {
            throw Error(fmt::format("scripts.json: the output of {} can't be {}, but {}", path, output,
                                    fmt::join(Outputs, ", ")));
          }
          // Marks it as ForEachScript expects, so CheckScripts covers these scripts, too. A node
          // without components gets its list with the first one.
          script["type"] = "LuaBehaviour";
          (*node)["components"].push_back(std::move(script));
        }
      }
    }
  }

  void CheckScripts(const Place& place) const {
    auto check = [&](const std::string& script) {
      const auto file = script + ".lua";
      // A script may lie in the place itself or in the global one. AddScripts must have run, since
      // it adds files there.
      if (!place.Has(file) && !_places.front().Has(file)) {
        throw Error(fmt::format("{}/scene.json: there is no {}", place.name, file));
      }
    };
    for (auto* list : {"nodes", "templates"}) {
      if (place.scene.contains(list)) ForEachScript(place.scene[list], check);
    }
  }

  const Path _folder;
  std::vector<Place> _places;  // the global one first
  std::string _version{Newest};
};

}  // namespace

std::vector<std::string> PackWorld(const Path& folder, const Path& output) {
  try {
    return World(folder.lexically_normal()).Write(output);
  } catch (const nlohmann::json::exception& error) {
    throw Error(fmt::format("{}: {}", folder.string(), error.what()));
  }
}

std::vector<std::string> FindOldPictures(const Path& folder) {
  constexpr auto atOnce = std::chrono::seconds(2);  // whoever copies a folder writes both, one after the other
  std::vector<std::string> places;
  for (auto& scene : FilesBelow(folder, ".json")) {
    const auto picture = scene.parent_path() / "scene.glb";
    if (scene.filename() != "scene.json" || !exists(picture)) continue;
    // A scene written 1 second after its picture counts as copied along with it, one written 3
    // seconds after as changed.
    if (last_write_time(scene) > last_write_time(picture) + atOnce) {
      places.push_back(scene.parent_path().lexically_relative(folder).generic_string());
    }
  }
  return places;
}

void AddWorlds(const Folders& folders, std::vector<Job>& jobs) {
  const auto sources = FilesBelow(folders.Art / "worlds");
  for (auto& entry : std::filesystem::directory_iterator(folders.Art / "worlds")) {
    const auto folder = entry.path();
    if (!exists(folder / "scripts.json")) continue;
    const auto result = folders.Results / "packed-worlds" / folder.filename();
    std::vector<Path> own;  // worlds lend each other scripts
    for (auto& file : sources) {
      // Scripts of all worlds count, but other files only from this one. The slash keeps "park"
      // from taking in "park2".
      if (file.extension() == ".lua" || file.string().starts_with(folder.string() + '/')) own.push_back(file);
    }
    // The folder is a result as well, because the names of the archives depend on their hashes and
    // can't be listed beforehand. The job runs later, so it holds copies of both paths.
    jobs.push_back({own, {result, result / "manifest.json"}, [=] {  // the manifest comes last, or never
                      // Archives of earlier contents have other names and would pile up.
                      remove_all(result);
                      PackWorld(folder, result);
                    }});
  }
}

}  // namespace Vaziza::Content
