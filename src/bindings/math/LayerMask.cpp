/*
 * Translates between layer names and numbers using the current world's table, where the index of a
 * name is its layer number and also its bit in a mask.
 */
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

int FindLayer(const std::string& name) {
  auto& names = ScriptWorld::Here().LayerNames;
  auto found = std::ranges::find(names, name);
  // An empty name is no layer, even if a slot has no name.
  return name.empty() || found == names.end() ? -1 : int(found - names.begin());
}

const Bound layerMask = Bind<LayerMask>("LayerMask")
    .Static<"GetMask", [](OrNil<Array<WorldLayer>> names) {
      if (!names) throw WrongValue();
      uint32_t mask = 0;
      for (auto& name : *names) {
        // Unknown names add nothing; layers 1 and 3 give 2 | 8 = 10.
        if (int layer = FindLayer(name); layer >= 0) mask |= 1u << layer;
      }
      return int(mask);
    }>()
    .Static<"NameToLayer", [](WorldLayer name) { return FindLayer(name); }>()
    .Static<"LayerToName", [](int layer) -> WorldLayer {
      return layer >= 0 && layer < 32 ? ScriptWorld::Here().LayerNames[size_t(layer)] : "";
    }>()
    .Field<"value", &LayerMask::value>()
    .Text<[](LayerMask) { return "Vaziza.LayerMask"; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
