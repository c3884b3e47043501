/*
 * Turns JSON files into assets and checks that each member is known and fits. LoadAny looks in the
 * AssetFiles in use, then among the assets still alive, and then reads the program's file; a new
 * asset is made by a Maker, filled through a DataReader and enabled last. Fields that name other
 * assets lead back into LoadAny, so one load may bring in a whole tree. The class table and the
 * cache are shared by all loads.
 */
#include "engine/AssetFiles.h"

#include <cxxabi.h>

#include <nlohmann/json.hpp>

#include "base/Resources.h"

namespace Vaziza::Engine {

namespace {

using Maker = Ref<DataAsset> (*)();

constexpr std::string_view ClassMember = "class";

AssetFiles* s_files = nullptr;  // in use

auto& Classes() {
  // Made on first use, because DATA_CLASS fills it from static objects of other sources, whose
  // order of construction is not fixed.
  static auto* classes = new std::map<std::string, Maker, std::less<>>;
  return *classes;
}

auto& Loaded() {
  static auto* loaded = new std::map<std::string, Weak<DataAsset>>;
  return *loaded;
}

Json ReadJsonFile(const std::string& path) {
  auto text = ReadResource(path);
  try {
    return ParseJson(text);
  } catch (const Error& error) {
    throw Error(fmt::format("{}: {}", path, error.Message()));
  }
}

}  // namespace

void DataReader::ReadFile(const std::string& path, const std::function<void(DataReader&)>& read) {
  auto json = ReadJsonFile(path);
  // The reader keeps a reference to the JSON, not a copy, so json must outlive it.
  DataReader fields(json, path);
  read(fields);
  fields.Finish();
}

DataReader::DataReader(const Json& object, std::string place) : _object(object), _place(std::move(place)) {
  if (!object.is_object()) throw Error(fmt::format("{}: this is no object", _place));
}

void DataReader::Finish() const {
  for (auto& [name, value] : _object.items()) {
    if (!_known.contains(name) && name != ClassMember) throw Error(fmt::format("{}/{}: no such field", _place, name));
  }
}

void DataReader::ReadAll(std::string_view names, std::span<const Field> fields) {
  for (auto name : Split(names, ',')) {
    // The names are the macro's arguments as text: "volume, _echo" splits into "volume" and "
    // _echo", and the latter becomes "echo".
    name.remove_prefix(name.find_first_not_of(" _"));
    _known.emplace(name);
    auto& value = Member(_object, name);
    // A null leaves the default in the target, but its name is already known to Finish.
    if (!value.is_null()) fields.front().read(value, fmt::format("{}/{}", _place, name), fields.front().target);
    fields = fields.subspan(1);
  }
}

void DataReader::Fail(const std::string& place, const Json& value) {
  throw Error(fmt::format("{}: {} does not fit", place, WriteJson(value)));
}

std::vector<std::string> DataReader::MemberNames(const Json& value, const std::string& place) {
  if (!value.is_object()) Fail(place, value);
  std::vector<std::string> names;
  for (auto& [name, member] : value.items()) names.push_back(name);
  return names;
}

size_t DataReader::CountElements(const Json& value, const std::string& place) {
  if (!value.is_array()) Fail(place, value);
  return value.size();
}

Connection AssetFiles::Use() {
  // Restores what was in use before, so nested connections must close in reverse order.
  return Connection([before = std::exchange(s_files, this)] { s_files = before; });
}

Ref<DataAsset> DataAsset::LoadAny(const std::string& name, Maker maker) {
  const auto make = [&](const Json& json, const std::string& path) {
    // An abstract type has no maker of its own; only a "class" member in a program's file can
    // supply one.
    if (!maker) throw Error(fmt::format("{}: the class is missing", path));
    static std::set<std::string> loading;
    // If A refers to B and B to A, both paths are in the set when A comes up again, and the load
    // ends instead of recursing for ever. The connection below removes the path on errors, too.
    if (!loading.insert(path).second) throw Error(fmt::format("{}: this asset refers to itself", path));
    Connection done([&] { loading.erase(path); });
    auto asset = maker();
    asset->_name = name;
    DataReader fields(json, path);
    asset->ReadFields(fields);
    fields.Finish();
    asset->OnEnabled();
    return asset;
  };
  if (s_files) {
    // These files hold their assets strongly, unlike the weak cache below, which lets an asset go
    // with its last user.
    if (auto known = s_files->_loaded.find(name); known != s_files->_loaded.end()) return known->second;
    const auto path = name + ".json";
    if (auto text = s_files->_read(path)) return s_files->_loaded[name] = make(ParseJson(*text), path);
  }

  if (auto loaded = Loaded()[name].lock()) return loaded;
  const auto path = fmt::format("assets/{}.json", name);
  const auto json = ReadJsonFile(path);
  if (auto className = GetValue<std::string>(json, ClassMember); !className.empty()) {
    auto found = Classes().find(className);
    if (found == Classes().end()) throw Error(fmt::format("{}: there is no class '{}'", path, className));
    // The file's class replaces the requested one; Load then checks that the result is of the
    // wanted type.
    maker = found->second;
  }
  auto asset = make(json, path);
  // Entered only once it is complete, so a failed load is tried afresh next time.
  Loaded()[name] = asset;
  return asset;
}

void DataAsset::FailType(const std::string& name, const std::type_info& wanted) {
  // The demangled name is allocated with malloc, hence free. If there is none, the raw name
  // serves.
  std::unique_ptr<char, void (*)(void*)> type(abi::__cxa_demangle(wanted.name(), nullptr, nullptr, nullptr), std::free);
  throw Error(fmt::format("the asset '{}' is no {}", name, type ? type.get() : wanted.name()));
}

// With emplace, the first class registered under a name stays.
DataClass::DataClass(std::string_view name, Maker maker) { Classes().emplace(name, maker); }

}  // namespace Vaziza::Engine
