/*
 * Binds the panel an element is shown in, so scripts can read its scale, convert points and pick
 * elements, with the tree they get depending on the world that asks.
 */
#include "engine/ui/Panel.h"

#include "scripting/Binding.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

// Of the client's own panel a world sees the layer that is its own.
Ref<VisualElement> TreeOf(Panel& panel) {
  auto& world = ScriptWorld::Here();
  // A root that belongs to the calling world is returned as it is; for any other the world's hud
  // layer takes its place, so the client's root is not handed out.
  return world.Has(*panel.VisualTree()) ? panel.VisualTree() : world.Part<WorldLayers>().hud;
}

const Bound panel = Bind<Panel>("IPanel")
    .Getter<"isDirty", &Panel::IsDirty>()
    .Getter<"scaledPixelsPerPoint", &Panel::ScaledPixelsPerPoint>()
    .Getter<"visualTree", &TreeOf>()
    .Method<"GetScaledDisplayHeight", &Panel::GetScaledDisplayHeight>()
    .Method<"GetScaledDisplayWidth", &Panel::GetScaledDisplayWidth>()
    .Method<"LocalToWorld", &Panel::LocalToWorld>().Method<"WorldToLocal", &Panel::WorldToLocal>()
    .Method<"Pick", &Panel::Pick>()
    .Method<"PickAll", [](Panel& panel, Vector2 point, std::vector<VisualElement*>) { return panel.Pick(point); }>();

}  // namespace

}  // namespace Vaziza::Lua
