#include "screens/worlds/WorldViews.h"

#include "engine/scene/ComponentClass.h"
#include "l10n/Strings.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/RoomInfo.h"
#include "screens/worlds/UIService.h"
#include "scripting/Limits.h"
#include "scripting/LuaBehaviour.h"
#include "scripting/WorldElements.h"
#include "ui/UIWorldDocumentInternal.h"
#include "ui/items/WorldItemCard.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

namespace {

// On what a script shows something: a thing of the world's own, or a wall of two by two metres.
class WorldWall final : public Engine::Component {
 public:
  void Show(const Ref<Engine::VisualElement>& view) {
    if (!_document) _document = &AddDocument();
    const auto& root = _document->Root();
    if (!root) return;
    root->AddToClassList("darkmode");  // the client's widgets have their colours from it, and a wall has one look
    view->Style().SetFlexGrow(1);  // all of the wall is its
    root->Add(view);
  }

 protected:
  void ReadFields(Engine::ComponentFields& fields) override {
    Component::ReadFields(fields);
    FIELDS(_renderer, _size, _clearColor, _clearColorValue);
  }

 private:
  UIWorldDocumentInternal& AddDocument() {
    constexpr Vector2 metres{2, 2};
    auto* shown = _renderer ? _renderer->Get<Engine::Renderer>() : nullptr;
    if (!shown) shown = &AddQuad(Owner(), "Wall", metres, "Card");
    const auto& material = _renderer ? shown->GetMaterial() : nullptr;
    const bool hasPicture = material && material->HasProperty(Engine::Material::MainTextureId());
    constexpr int most = Lua::Limits::TextureSide;
    const Vector2Int size{std::clamp(_size.x, 1, most), std::clamp(_size.y, 1, most)};
    auto& document = shown->Owner().Add<UIWorldDocumentInternal>(size, hasPicture);
    document.SetClearColor(_clearColor, _clearColorValue);
    return document;
  }

  Engine::Handle<Engine::Node> _renderer;  // none: the wall
  Vector2Int _size{256, 256};              // of the picture on it
  bool _clearColor = true;
  Color _clearColorValue = Color::Clear();
  Engine::Handle<UIWorldDocumentInternal> _document;
};
COMPONENT_CLASS_AS(WorldWall, "UIWorldDocument");

void Show(Lua::LuaBehaviour& behaviour) {
  auto& layers = behaviour.World()->Part<Lua::WorldLayers>();
  const auto& view = behaviour.View();
  UIView::BindHierarchy(view.get());
  switch (behaviour.UIOutput()) {
    case Lua::UIOutputType::Hud:  // has the whole screen, and lets through what it doesn't need
      view->Style().Overlay();
      view->SetPicking(Engine::PickingMode::Ignore);
      return layers.hud->Add(view);
    case Lua::UIOutputType::AboveChat: return layers.aboveChat->Add(view);
    case Lua::UIOutputType::World: return behaviour.Owner().GetOrAdd<WorldWall>().Show(view);
    case Lua::UIOutputType::None: return;
  }
}

}  // namespace

void ShowViewsOf(WorldRoom& room) {
  auto& world = room.Client().World();
  if (world.ShowView) return;
  world.ShowView = &Show;
  const auto tell = [name = room.Info()->Name, lastTime = std::make_shared<std::optional<double>>()] {
    constexpr double pause = 30;  // seconds: it may happen again and again
    const double now = Clock::Current().Seconds();
    if (*lastTime && now - **lastTime < pause) return;
    *lastTime = now;
    Notify(Toast::Alert(Strings::world_item_with_description.Format(name, Strings::error)));
  };
  world.UntilEnd(world.VM()->Stopped.Add([tell](auto&) { tell(); }));
  world.UntilEnd(world.Part<UIService>().Stopped.Add(tell));
  world.Part<UIService>().ShareKeys();
}

}  // namespace Vaziza::UI
