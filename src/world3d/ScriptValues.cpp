/*
 * Turns JSON from a world's files into property values for scripts, guided by the name of a type.
 * Read tries the types in a fixed order: lists, those that JSON alone describes, those found
 * through the callbacks, materials, files in the world's folder, and at last things on a node.
 * ReadAll applies it to what a script declares. The callbacks, the folder and the root may be left
 * empty; the types that depend on them then give none.
 */
#include "world3d/ScriptValues.h"

#include <nlohmann/json.hpp>

#include "avatar/CharacterOutfit.h"
#include "avatar/ClothingCollection.h"
#include "base/Resources.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/audio/AudioShader.h"
#include "engine/AssetFiles.h"
#include "engine/animation/AnimationClip.h"
#include "engine/audio/AudioClip.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/models/Model.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "scripting/TextAsset.h"
#include "world3d/InputActions.h"

namespace Vaziza {

using Lua::LuaPropertyValue;

namespace {

using Value = Ref<LuaPropertyValue>;

// Convert says whether the JSON fits T. If not, the result is none, and Read writes the line in
// the log.
template <class T>
Value ReadPlain(const Json& json) {
  T value{};
  return Convert(json, value) ? LuaPropertyValue::Of(value) : nullptr;
}

// A curve without keys counts as none, unlike a gradient, for which Convert alone decides.
Value ReadCurve(const Json& json) {
  auto curve = std::make_shared<AnimationCurve>();
  return Convert(json, *curve) && !curve->keys.empty() ? LuaPropertyValue::Of(std::move(curve)) : nullptr;
}

Value ReadGradient(const Json& json) {
  auto gradient = std::make_shared<Gradient>();
  return Convert(json, *gradient) ? LuaPropertyValue::Of(std::move(gradient)) : nullptr;
}

// None, with a line in the log, if that fails.
template <class F>
Value TryRead(F read) {
  // Only an Error becomes none; whatever else is thrown while reading goes on to the caller.
  try {
    return LuaPropertyValue::Of(read());
  } catch (const Error& error) {
    Log::Warning("World.Scripts: {}", error.Message());
    return nullptr;
  }
}

Value ReadClip(const Json& json) {
  return TryRead([&] { return Engine::DataAsset::Load<Engine::AnimationClip>(GetValue<std::string>(json)); });
}

// "worlds/Gull" is one of the client's own: what a world brings along doesn't say which files are played.
Value ReadSound(const Json& json) {
  const auto file = ResolveResource("assets", "sounds/" + GetValue<std::string>(json));
  // Checked after resolving, so that what counts is where the name leads and not how it is
  // written.
  if (!file.starts_with("assets/sounds/")) return nullptr;
  // While this is in use, loading finds no files through the world's own reader, which AddTo in
  // WorldBundle has in use while it reads values.
  Engine::AssetFiles none([](auto&) { return std::nullopt; });
  const auto own = none.Use();
  return TryRead([&] {
    // The first folder is dropped: "assets/sounds/worlds/Gull" is loaded as "sounds/worlds/Gull".
    auto sound = Engine::DataAsset::Load<AudioShader>(file.substr(file.find('/') + 1));
    Async::Run([sound] { return AudioShader::PrepareAsync(sound); });  // that of a place is long
    return sound;
  });
}

// Ogg alone: files of some other formats name addresses that would be read, too.
Value ReadRecording(const std::string& path) {
  constexpr size_t largest = 2 << 20;
  // The limit of 2 MiB is for the file as it is stored, before decoding.
  const auto bytes = ReadResource(path);
  if (!bytes.starts_with("OggS") || bytes.size() > largest) return nullptr;
  return TryRead([&] { return Engine::AudioClip::Decode(bytes, std::filesystem::path(path).stem()); });
}

// An action has to be written out as an object; a mere name gives none.
Value ReadAction(const Json& json) {
  if (!json.is_object()) return nullptr;
  return LuaPropertyValue::Of(std::make_shared<Lua::InputActionReference>(Lua::InputAction::Read(json)));
}

// These readers get the JSON and nothing else: no node, folder or callback. That is why a
// ScriptValues without any fields can read them too, as it does for the default values of scripts.
// Read looks here first, so a name in this table is never taken for a kind of component.
const std::map<std::string, Value (*)(const Json&), std::less<>> Plain{
    {"number", ReadPlain<double>},
    {"boolean", ReadPlain<bool>},
    {"string", ReadPlain<std::string>},
    {"Vector2", ReadPlain<Vector2>},
    {"Vector3", ReadPlain<Vector3>},
    {"Vector4", ReadPlain<Vector4>},
    {"Quaternion", ReadPlain<Quaternion>},
    {"Color", ReadPlain<Color>},
    {"AnimationCurve", ReadCurve},
    {"Gradient", ReadGradient},
    {"AnimationClip", ReadClip},
    {"AudioShader", ReadSound},
    {"InputActionReference", ReadAction},
    {"LayerMask",
     [](const Json& json) -> Value {
       // Read as a signed 32-bit number and then wrapped, so that the value has the type LayerMask
       // and is no plain number.
       int32_t value = 0;
       return Convert(json, value) ? LuaPropertyValue::Of(Lua::LayerMask{value}) : nullptr;
     }},
};

// A file of the world, by its path.
const std::map<std::string, Value (*)(const std::string& path), std::less<>> Files{
    {"AudioClip", ReadRecording},
    {"VisualTreeAsset", [](auto& path) { return LuaPropertyValue::Of(Engine::VisualTreeAsset::Load(path)); }},
    {"StyleSheet", [](auto& path) { return LuaPropertyValue::Of(Engine::StyleSheet::Load(path)); }},
    {"TextAsset",
     [](auto& path) {
       const auto name = std::filesystem::path(path).stem().string();
       return LuaPropertyValue::Of(std::make_shared<Lua::TextAsset>(name, ReadResource(path)));
     }},
    {"Texture2D",
     [](auto& path) -> Value {
       constexpr Vector2Int size{512, 512};  // of vector art
       const auto& picture = Engine::InterfaceAssets::Get()->FindPicture(path, size);
       auto texture = std::dynamic_pointer_cast<Engine::Texture2D>(picture.texture);
       return texture ? LuaPropertyValue::Of(std::move(texture)) : nullptr;
     }},
};

// Of a value whose script doesn't say what it takes.
std::string TypeOf(const Json& json) {
  // The first element decides for the whole list: [[1, 2], [3]] is a number[][]. An empty list
  // passes for numbers, and an object or a null inside a list for a string.
  if (json.is_number()) return "number";
  if (json.is_boolean()) return "boolean";
  if (json.is_array()) return (json.empty() ? "number" : TypeOf(json.front())) + "[]";
  return "string";
}

}  // namespace

Value ScriptValues::Read(const Json& json, const std::string& type) const {
  // Comes before everything else and for each element of a list, so that a long or deeply nested
  // list can be stopped midway by an exception.
  mayGoOn();
  // Null means that nothing was given, so it leaves no line in the log.
  if (json.is_null()) return nullptr;
  if (type.empty()) return Read(json, TypeOf(json));
  if (type.ends_with("[]")) {
    // One pair of brackets is taken off for each level: the elements of "Vector3[][]" are read as
    // "Vector3[]".
    const auto element = type.substr(0, type.size() - 2);
    std::vector<Value> values;
    for (size_t i = 0; i < ElementCount(json); ++i) {
      // Elements that give none are left out and later ones move up: [1, null, 3] becomes a list
      // of two. Positions in the file and in the list can therefore differ.
      if (auto value = Read(Element(json, i), element)) values.push_back(std::move(value));
    }
    return LuaPropertyValue::OfList(Lua::DeclaredTypeCode(element), std::move(values));
  }
  Value value;
  if (auto plain = Plain.find(type); plain != Plain.end()) {
    value = plain->second(json);
  } else if (const auto name = GetValue<std::string>(json); type == "ScriptableObject") {
    if (auto shared = findShared ? findShared(name) : nullptr) value = LuaPropertyValue::Of(std::move(shared));
  } else if (type == "ClothingCollection") {
    if (auto clothes = findClothes ? findClothes(name) : nullptr) value = LuaPropertyValue::Of(std::move(clothes));
  } else if (type == "LuaScript") {
    if (auto script = findScript ? findScript(name) : nullptr) value = LuaPropertyValue::Of(std::move(script));
  } else if (type == "CharacterOutfit") {
    if (json.is_object()) {
      value = LuaPropertyValue::Of(std::make_shared<CharacterOutfit>(CharacterOutfit::Parse(WriteJson(json))));
    }
  } else if (type == "Material") {
    // The first two are the materials that the caller passed in, so whoever names them shares
    // them. "lit" is made anew for every value.
    if (materials && name == "card") value = LuaPropertyValue::Of(materials->card);
    else if (materials && name == "air") value = LuaPropertyValue::Of(materials->air);
    else if (materials && name == "lit") value = LuaPropertyValue::Of(std::make_shared<Engine::Material>("Lit"));
  } else if (auto file = Files.find(type); file != Files.end()) {
    // Without a folder no path is tried, and a file that doesn't exist ends in the warning below
    // and not in an exception from its loader.
    if (!folder.empty() && HasResource(folder + name)) value = file->second(folder + name);
  } else if (auto* node = root ? Engine::FindBelow(*root, name) : nullptr) {
    // Any other type is taken for something on the node at that path. Only the node and the kind
    // are noted here; whether the node has such a thing isn't checked.
    value = LuaPropertyValue::OfNode({Lua::DeclaredTypeCode(type), Lua::FindKindNamed(type)}, node);
  }
  // Reached with none by each type that failed, also by unknown ones; the script then goes without
  // this value.
  if (!value) Log::Warning("World.Scripts: {} is no {}", WriteJson(json), type);
  return value;
}

// Tells only whether the type has a name that is known. A value of it can still fail in Read, for
// instance because its file is missing.
bool ScriptValues::Knows(const std::string& type) {
  const auto name = type.ends_with("[]") ? type.substr(0, type.size() - 2) : type;
  const bool isOfWorld = name == "ClothingCollection" || name == "LuaScript" || name == "ScriptableObject";
  return isOfWorld || Plain.contains(name) || Files.contains(name) || Lua::FindKindNamed(name);
}

// Goes by the script's properties, so the result has their order and not that of the file.
// Properties without a usable value are left out of it.
std::vector<Lua::SerializedPropertyValue> ScriptValues::ReadAll(const Json& values,
                                                                const Lua::LuaScript& script) const {
  std::vector<Lua::SerializedPropertyValue> all;
  for (auto& property : script.Properties) {
    if (auto value = Read(Member(values, property->Name), property->LuaType)) all.push_back({property, std::move(value)});
  }
  // The other direction: names in the file that the script doesn't declare, such as misspelt ones,
  // are logged and otherwise ignored.
  for (auto& [name, value] : values.items()) {
    if (std::ranges::none_of(script.Properties, [&](auto& property) { return property->Name == name; })) {
      Log::Warning("World.Scripts: {} takes no {}", script.Name, name);
    }
  }
  return all;
}

}  // namespace Vaziza
