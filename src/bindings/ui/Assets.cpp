/*
 * Lets scripts read templates of elements, style sheets and text assets. Apart from a template's
 * content hash, their properties can't be set. CloneTree leaves the work to the WorldElements of
 * the world that is running, with the element that the script names as target.
 */
#include <filesystem>

#include "base/Resources.h"
#include "bindings/base/ObjectName.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "scripting/Binding.h"
#include "scripting/TextAsset.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

using Template = Engine::VisualTreeAsset;

const Bound visualTreeAsset = Bind<Template, ScriptableObjectKind>("VisualTreeAsset")
    .Text<[](Template& asset) { return NameOr(asset.Name()) + " (VisualTreeAsset)"; }>()
    .Getter<"name", [](Template& asset) { return NameOr(asset.Name()); }>()
    .Property<"contentHash", &Template::ContentHash, [](Template& asset, int32_t hash) {
      // Checked before the hash is touched, so a refused call leaves the template as it was.
      if (!IsOutside(asset.Path())) throw Error("others use this template");
      asset.SetContentHash(hash);
    }>()
    .Getter<"importedWithErrors", &Template::ImportedWithErrors>()
    .Getter<"importedWithWarnings", [](Template&) { return false; }>()
    .Getter<"stylesheets", &Template::StyleSheets>()
    .Getter<"templateDependencies", &Template::TemplateDependencies>()
    .Method<"CloneTree", [](Template& asset, Ref<Engine::VisualElement> target) {
      WorldElements::Here().Clone(asset, target);
    }>()
    .Stored();

std::string NameOfSheet(Engine::StyleSheet& sheet) {
  // The name is the file's, without its folder and last ending: ui/Main.uss gives Main, and
  // ui/Main.dark.uss gives Main.dark.
  return NameOr(std::filesystem::path(sheet.Path()).stem().string());
}
const Bound styleSheet = Bind<Engine::StyleSheet, ScriptableObjectKind>("StyleSheet")
    .Text<[](Engine::StyleSheet& sheet) { return NameOfSheet(sheet) + " (StyleSheet)"; }>()
    .Getter<"name", &NameOfSheet>()
    .Stored();

const Bound textAsset = Bind<TextAsset, AnyObject>("TextAsset")
    .Text<&TextAsset::Text>()
    .Getter<"name", [](TextAsset& asset) { return NameOr(asset.Name()); }>()
    .Getter<"text", &TextAsset::Text>()
    .Getter<"dataSize", [](TextAsset& asset) { return double(asset.Data().size()); }>()
    .Getter<"bytes", [](TextAsset& asset) {
      // Read as uint8_t, as a signed char would turn the byte 255 into -1. Each byte becomes a
      // double, so the list takes eight times the memory of the data.
      return std::vector<double>(reinterpret_cast<const uint8_t*>(asset.Data().data()),
                                 reinterpret_cast<const uint8_t*>(asset.Data().data()) + asset.Data().size());
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
