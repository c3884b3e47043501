/*
 * Answers questions about the display through the panel of the root element, and passes on changes
 * of focus, pause and the visible world. The root is held weakly, so each question looks it up
 * again and has an answer for when it is gone. Renderers of the virtual world are kept in one list
 * and switched together, whichever element shows the world.
 */
#include "device/Screen.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/ui/StyleSheet.h"

namespace Vaziza {

using Engine::VisualElement;

namespace {

auto& VirtualWorldRenderers() {
  // Allocated and never destroyed, so a connection that ends while the program exits still finds
  // the list.
  static auto* renderers = new std::vector<Engine::SceneRenderer*>;
  return *renderers;
}

void Show(Engine::SceneRenderer& renderer, bool show) {
  // Works through the layer masks: all bits set or none. Masks a renderer had before are
  // overwritten, not restored.
  renderer.opaqueLayers = renderer.transparentLayers = show ? ~0u : 0;
}

}  // namespace

Ref<Engine::Panel> Screen::Panel() {
  auto root = Root();
  return root ? root->GetPanel() : nullptr;
}

float Screen::DisplayScale() {
  auto panel = Panel();
  // One pixel per unit without a panel, while width and height are then zero.
  return panel ? panel->ScaledPixelsPerPoint() : 1;
}
float Screen::DisplayWidth() {
  auto panel = Panel();
  return panel ? panel->GetScaledDisplayWidth() : 0;
}
float Screen::DisplayHeight() {
  auto panel = Panel();
  return panel ? panel->GetScaledDisplayHeight() : 0;
}
// Rounds and then limits: 2.6 gives 3, 4 gives 3 as well, and 0.4 gives 1. Without a root it is 1.
int Screen::DisplayResolutionTier() { return std::clamp(SaturateRounded<int>(DisplayScale()), 1, 3); }

void Screen::SetScreenSize(Engine::StyleSheet& sheet, float width, float height) {
  const std::pair<std::string_view, float> variables[] = {
      {"--screen-width", width}, {"--screen-height", height},
      {"--screen-width-neg", -width}, {"--screen-height-neg", -height},
      {"--half-screen-width", width / 2}, {"--half-screen-height", height / 2},
      {"--third-screen-height", height / 3},
      {"--half-screen-width-neg", -width / 2}, {"--half-screen-height-neg", -height / 2},
      {"--sheet-height", std::min(560.0f, 0.75f * height)}, {"--stage-height", 0.43f * height}};
  for (auto& [name, value] : variables) sheet.SetVariable(name, value);
}

bool Screen::Blur(const VisualElement* parent, bool immediately) {
  auto panel = Panel();
  auto focused = panel ? panel->Focus().FocusedElement() : nullptr;
  // A focused element implies a panel, so the last call needs no check of its own. Focus outside
  // the parent stays where it is.
  return focused && (!parent || parent->Contains(focused.get())) && panel->Blur(immediately);
}

void Screen::BlurImmediately(const VisualElement* parent, std::function<void()> onFinish) {
  Blur(parent, true);
  // Runs in the next render frame even if nothing had the focus, so callers can rely on it to go
  // on.
  if (onFinish) Async::RunNextRenderFrame(std::move(onFinish));
}

void Screen::SetPaused(bool paused) {
  // The new state is stored before the signal, so listeners that ask IsPaused() get it. Repeating
  // a state signals nothing.
  if (std::exchange(s_isPaused, paused) == paused) return;
  Log::Info("Application.{}", paused ? "Paused" : "Resumed");
  Signal::Dispatch(Signals::AppPauseChanged{paused});
}
void Screen::SetFocus(bool focus) {
  if (std::exchange(s_hasFocus, focus) == focus) return;
  Log::Info("Application.{}", focus ? "Focused" : "Unfocused");
  Signal::Dispatch(Signals::AppFocusChanged{focus});
}

// --- The world behind the interface

void Screen::ShowVirtualWorld(const VisualElement* container, bool show) {
  // If A shows the world, B shows it too and A then hides it, B keeps it: only the latest
  // container can hide. Containers are compared by address and not used otherwise.
  if (!show && container != s_virtualWorldContainer) return;
  s_virtualWorldContainer = show ? container : nullptr;
  for (auto* renderer : VirtualWorldRenderers()) Show(*renderer, IsShowingVW());
}

Connection Screen::AddVirtualWorldRenderer(Engine::SceneRenderer& renderer) {
  // The list holds a bare pointer, so the renderer has to live until its connection ends. A late
  // one takes on the present state at once.
  VirtualWorldRenderers().push_back(&renderer);
  Show(renderer, IsShowingVW());
  return Connection([&renderer] { std::erase(VirtualWorldRenderers(), &renderer); });
}

}  // namespace Vaziza
