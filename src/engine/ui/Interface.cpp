#include "engine/ui/Interface.h"

#include "engine/FrameLoop.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/EditOverlay.h"
#include "engine/ui/InterfaceAssets.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"

namespace Vaziza::Engine {

namespace {

constexpr float ComfortableDpi = 163;  // of a screen whose density is 1

// Counted: what they show may close others.
std::vector<Ref<Panel>> PanelsByOrder() {
  std::multimap<int, Ref<Panel>> sorted;
  for (auto* panel : Panel::All()) sorted.emplace(panel->Settings()->sortingOrder, panel->shared_from_this());
  std::vector<Ref<Panel>> panels;
  for (auto& [order, panel] : sorted) panels.push_back(panel);
  return panels;
}

}  // namespace

Interface::Interface(FrameLoop& loop, Window& window, InputQueue& input)
    : _window(window), _input(input), _size(window.Now().size) {
  EditOverlay::Current().SetWindow(&window);
  _phases.push_back(loop.Add(Phase::Input, "Interface", [this] { SendInput(); }));
  _phases.push_back(loop.Add(Phase::Interface, "Interface", [this] { Update(); }));
  _phases.push_back(loop.InsertBefore(Phase::Draw, "BeforeScenes", "InterfaceTextures", &DrawTextures));
  _phases.push_back(loop.Add(Phase::Draw, "Interface", [this] { Draw(); }));
}

Interface::~Interface() {
  EditOverlay::Current().Hide();
  EditOverlay::Current().SetWindow(nullptr);
}

void Interface::SendInput() {
  if (_input.Events().empty()) return;
  const auto panels = PanelsByOrder();
  for (auto& panel : panels) Fit(*panel);  // places are those of the window as it is now
  for (auto& event : _input.Events()) {
    auto* pointer = std::get_if<PointerInput>(&event);
    auto captor = std::ranges::find_if(
        panels, [&](auto& panel) { return pointer && panel->CapturingElement(pointer->pointer); });
    try {
      if (captor != panels.end()) {
        (*captor)->SendInput(event);
        continue;
      }
      for (auto panel = panels.rbegin(); panel != panels.rend(); ++panel) {
        if (!(*panel)->Settings()->targetTexture && (*panel)->SendInput(event)) break;
      }
    } catch (...) {
      ReportError(std::current_exception());
    }
  }
}

void Interface::Fit(Panel& panel) {
  const auto& window = _window.Now();
  panel.SetDisplay(window.size, window.density * ComfortableDpi);
}

void Interface::Update() {
  for (size_t i = 0; i < Panel::All().size(); ++i) {
    const auto panel = Panel::All()[i]->shared_from_this();
    Fit(*panel);
    panel->Update();
  }
}

// Scenes show them in this same frame. Those that lie over the picture of a camera have to wait for that.
void Interface::DrawTextures() {
  if (std::ranges::none_of(Panel::All(), &Panel::IsDirty)) return;
  for (auto& panel : PanelsByOrder()) {
    const auto& settings = *panel->Settings();
    if (settings.targetTexture && settings.clearColor && panel->IsDirty()) panel->Draw();
  }
}

void Interface::Draw() {
  if (Panel::All().empty()) return;
  const int exposures = _window.Now().exposures;
  // Some displays take on the window's size only once a picture has been shown: the one after that fits.
  constexpr int picturesUntilItFits = 2;
  if (const Vector2Int size = _window.Now().size; std::exchange(_size, size) != size) _picturesToDraw = picturesUntilItFits;
  bool isScreenDirty = std::exchange(_exposures, exposures) != exposures || GraphicsDevice::Current().IsDisplayDrawn();
  if (_picturesToDraw > 0) {
    --_picturesToDraw;
    isScreenDirty = true;
  }
  if (!isScreenDirty && std::ranges::none_of(Panel::All(), &Panel::IsDirty)) return;
  const auto panels = PanelsByOrder();
  for (auto& panel : panels) {
    if (!panel->Settings()->targetTexture) isScreenDirty |= panel->IsDirty();
    else if (panel->IsDirty()) panel->Draw();
  }
  if (!isScreenDirty) return;
  // Scenes clear the display before they draw; without any it is the interface's own.
  if (!GraphicsDevice::Current().IsDisplayDrawn()) GraphicsDevice::Current().Clear(Color::Black());
  for (auto& panel : panels) {
    if (!panel->Settings()->targetTexture) panel->Draw();
  }
  InterfaceAssets::Get()->Trim();
}

}  // namespace Vaziza::Engine
