/*
 * Marks a spot in a 3D world with a picture that turns to the camera and can bob up and down.
 * WorldStart() builds the sign once, and Follow() moves its face in each late update.
 */
#include "screens/worlds/Indicator.h"

#include "base/Resources.h"
#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "engine/scene/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/InterfaceAssets.h"
#include "scripting/WorldScene.h"
#include "ui/items/WorldItemCard.h"
#include "world3d/GameClient.h"

namespace Vaziza::UI {

COMPONENT_CLASS(Indicator);

void Indicator::ReadFields(Engine::ComponentFields& fields) {
  WorldBehaviour::ReadFields(fields);
  FIELDS(_picture, _size, _height, _interactable, _animated);
}

void Indicator::WorldStart() {
  auto& sign = Owner().AddChild("Indicator");
  sign.SetLocalPosition({0, _height, 0});
  if (_interactable) sign.Add<Engine::SphereCollider>().SetSphere({{}, _size});  // as wide as a finger
  sign.SetLayer(_interactable ? Lua::ScriptWorld::Tappable : Lua::ScriptWorld::IgnoreRaycast);
  _face = &sign.AddChild("Face");
  _following = Engine::FrameLoop::Current().Add(Engine::Phase::LateUpdate, "Indicators", [this] { Follow(); });
  const auto picture = _picture.empty() ? "assets/pictures/Marker.svg" : Scene()->Folder + _picture;
  // Without a picture the sign has no image, but its collider and its callback are already in
  // place, so it can still be tapped.
  if (!HasResource(picture)) return Log::Warning("World.Indicator: there is no {}", _picture);
  constexpr Vector2Int pixels{128, 128};  // of vector art
  auto& image = AddQuad(*_face, "Image", {_size, _size}, "Sprite");
  image.Owner().SetLocalPosition({0, _size / 2, 0});
  image.GetMaterial()->SetMainTexture(Engine::InterfaceAssets::Get()->FindPicture(picture, pixels).texture);
}

// It faces the user, and goes up and down.
void Indicator::Follow() {
  auto* camera = World() ? GameClient::MainCameraOf(*World()) : nullptr;
  if (!_face || !camera || !IsActive()) return;
  // Height is 0.25 * (1 - cos(time * pi)) / 2: 0 at second 0, 0.125 at 0.5, 0.25 at 1, and 0 again
  // at 2, where the time wraps without a jump.
  constexpr float way = 0.25f, pi = std::numbers::pi_v<float>;  // a second each way
  const auto time = float(std::fmod(Clock::Current().Seconds(), 2.0));
  _face->SetRotation(camera->Owner().Rotation());
  _face->SetLocalPosition({0, _animated ? way * (1 - std::cos(time * pi)) / 2 : 0, 0});
}

}  // namespace Vaziza::UI
