#pragma once
#include "bindings/drawing/PropertyValues.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Renderer.h"
#include "scripting/AssetNotes.h"

namespace Vaziza::Lua {

// What a material has for scripts alone.
struct MaterialNotes {
  PropertyValues values;  // matrices and arrays: no shader here reads them
  std::set<std::string> keywords;  // that its shader doesn't know
  std::map<std::string, std::string> tags;
  std::set<std::string> disabledPasses;
  bool doubleSidedGI = false, enableInstancing = false;
  const Engine::Renderer* owner = nullptr;  // whose own copy it is
};
inline MaterialNotes& NotesOf(const Ref<Engine::Material>& material) {
  return AssetNotes<Engine::Material, MaterialNotes>::Of(material);
}

Ref<Engine::Material> CopyMaterial(const Ref<Engine::Material>& material);  // for scripts to change

}  // namespace Vaziza::Lua
