#pragma once
#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "support/AsyncFrames.h"

namespace Vaziza {

// Frames with a panel of the size of a phone, for views that are bound, laid out and used, but not looked at.
class Views {
 public:
  Views() {
    panel->SetDisplay({390, 844}, 163);
    _updates = frames.loop.Add(Engine::Phase::Interface, "Panel", [this] { panel->Update(); });
  }
  ~Views() { panel->VisualTree()->Clear(); }
  Engine::VisualElement& Root() { return *panel->VisualTree(); }

  AsyncFrames frames;
  Ref<Engine::Panel> panel = Engine::Panel::Create(std::make_shared<Engine::PanelSettings>());

 private:
  Connection _updates;
};

}  // namespace Vaziza
