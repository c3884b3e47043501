#include "screens/worlds/WorldViews.h"

#include "scripting/LuaBehaviour.h"
#include "scripting/ScriptWorld.h"
#include "ui/UIWorldDocumentInternal.h"

namespace Vaziza::UI {

WorldViews::WorldViews(Lua::ScriptWorld& world) {
  for (auto* layer : {&Hud, &AboveChat}) {
    *layer = Engine::Make<Engine::VisualElement>();
    (*layer)->SetPicking(Engine::PickingMode::Ignore);
    world.TakeOver(**layer);
  }
  Hud->SetName("_hud");
  Hud->AddToClassList("overlay");
  world.UntilEnd(Connection([hud = Hud, aboveChat = AboveChat] {
    hud->RemoveFromHierarchy();
    aboveChat->RemoveFromHierarchy();
  }));
  world.ShowView = [this](auto& behaviour) { Show(behaviour); };
}

WorldViews& WorldViews::Of(Lua::ScriptWorld& world) { return world.Part<WorldViews>(); }

void WorldViews::Show(Lua::LuaBehaviour& behaviour) {
  const auto& view = behaviour.View();
  switch (behaviour.UIOutput()) {
    case Lua::UIOutputType::Hud: return Hud->Add(view);
    case Lua::UIOutputType::AboveChat: return AboveChat->Add(view);
    case Lua::UIOutputType::World: {
      auto& wall = behaviour.Owner().GetOrAdd<UIWorldDocumentInternal>();
      if (const auto& root = wall.Root()) root->Add(view);
      return;
    }
    case Lua::UIOutputType::None: return;
  }
}

}  // namespace Vaziza::UI
