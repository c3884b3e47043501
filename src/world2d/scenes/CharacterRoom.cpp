/*
 * Shows figures through an orthographic camera, before a plane that carries a picture or a colour.
 * OnCreated builds the camera, the plane and the floor; the plane is optional, so the methods for
 * the background check for it. SetBackground moves what was shown into the second set of the
 * material's values and fades from there to the new one. FitBackdrop then adapts the camera that
 * has priority, as it does when the render size changes.
 */
#include "world2d/scenes/CharacterRoom.h"

#include "content/ImageAsset.h"
#include "core/Async.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "world2d/NavGrid.h"
#include "world2d/Subfloor.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/CharacterBackground.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr float BackdropDepth = 20;  // behind all that happens there
const Engine::PropertyId Around("_Around"), LastMap("_LastMap"), LastColor("_LastColor"), LastAround("_LastAround"),
    Fade("_Fade");

// Twice as large as the picture: a colour goes on around it.
Ref<Engine::Mesh> MakeBackdrop(Vector2 size) {
  // The corners lie a whole size from the middle, not half. With a width of 6 the mesh runs from
  // -6 to 6, and as the texture coordinates run from -0.5 to 1.5, the picture fills -3 to 3.
  const Engine::MeshVertex corners[] = {{{-size.x, -size.y, 0}, {-0.5f, -0.5f}}, {{-size.x, size.y, 0}, {-0.5f, 1.5f}},
                                        {{size.x, size.y, 0}, {1.5f, 1.5f}}, {{size.x, -size.y, 0}, {1.5f, -0.5f}}};
  return Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}});
}

}  // namespace

void CharacterRoom::OnCreated() {
  Room::OnCreated();
  auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings = {.orthographic = true, .near = -50, .far = 50, .clear = Engine::CameraClear::Color,
                     .background = Color::Clear()};
  SetCamera(&camera);
  if (_figures.backdropSize.x > 0) {
    auto& node = Owner().AddChild("Backdrop");
    node.SetLocalPosition({_figures.backdropCenter.x, _figures.backdropCenter.y, BackdropDepth});
    _backdrop = &node.Add<Engine::MeshRenderer>();
    _backdrop->SetMesh(MakeBackdrop(_figures.backdropSize));
    _backdrop->SetMaterial(std::make_shared<Engine::Material>("FigureBackdrop"));
    _backdrop->SetSortOrder(std::numeric_limits<int>::min());
    // Hidden until SetBackground has something to show on it.
    node.SetActive(false);
  }
  const auto [width, depth] = _figures.floor;
  if (width > 0 && depth > 0) Owner().Add<NavGrid>();
  for (int x = 0; x < width; ++x) {
    for (int z = 0; z < depth; ++z) {
      auto& tile = Entity::Instantiate<Subfloor>(Owner(), Entity::GenerateId()).Owner();
      // Centred by whole numbers: a width of 7 gives x from -3 to 3, a width of 4 gives -2 to 1.
      tile.SetLocalPosition({float(x - width / 2), 0, float(z - depth / 2)});
    }
  }
  UpdateWorldBounds();
  BuildNavigation();
}

// The fade calls SetFade, which uses the backdrop, so it stops before the room is taken down.
void CharacterRoom::Dispose() {
  _fading.Stop(false);
  _background = nullptr;
  Room::Dispose();
}

void CharacterRoom::BuildNavigation() {
  if (auto* ways = NavManager()) ways->Build();
}

void CharacterRoom::UpdateWorldBounds() { WorldBounds = {Owner().Position(), {5, 5, 5}}; }

Avatar2D& CharacterRoom::AddCharacter(CharacterOutfit outfit, Vector3 place, std::optional<ImageQuality> quality) {
  return Avatar2D::Instantiate(*this, std::move(outfit), Owner().ToWorld(place), quality.value_or(_figures.quality));
}

Task<> CharacterRoom::WaitUntilSeen() {
  // The scene may be gone after a yield, so the handle is checked before any member is used.
  const Engine::Handle self(this);
  for (int frames = 0; frames < 2; ++frames) {
    co_await Async::Yield();
    if (!self) throw AsyncCancelException();
    // The loop makes this 1 again, so one quiet frame after a busy one ends the wait. If nobody is
    // dressing from the start, it takes two.
    if (IsAnybodyDressing()) frames = 0;
  }
}

// --- What is behind them

void CharacterRoom::SetBackground(Ref<const CharacterBackground> background, std::optional<Color> around, float seconds) {
  // The same object again changes nothing, even with another colour or time.
  if (background == _background) return;
  _fading.Stop();
  const auto last = std::exchange(_background, background);
  // Without a new background the material keeps the last one. The next has no predecessor then,
  // and appears without a fade.
  if (!background || !Camera()) return;
  auto& camera = Camera()->settings;
  const Color color = around.value_or(background->Tint);
  const bool isSolid = background->Tint.a >= 1;
  // An opaque backdrop paints over the view, so the camera need not clear it. Otherwise the camera
  // lays the colour beneath.
  camera.clear = isSolid && _backdrop ? Engine::CameraClear::Nothing : Engine::CameraClear::Color;
  camera.background = color;
  if (!_backdrop) return;
  _backdrop->Owner().SetActive(background->Tint.a > 0);
  if (background->Tint.a <= 0) return;
  auto& material = *_backdrop->GetMaterial();
  // Copy what is shown now before the lines below overwrite it; the fade starts from these values.
  material.SetTexture(LastMap, material.MainTexture());
  material.SetColor(LastColor, material.MainColor());
  material.SetColor(LastAround, material.GetColor(Around));
  material.SetMainTexture(background->Picture ? background->Picture->Texture() : nullptr);
  material.SetMainColor(background->Tint);
  material.SetColor(Around, color);
  // Complete at once, unless there was an earlier background and a time to fade in.
  SetFade(1);
  if (last && seconds > 0) {
    _fading = TweenOf<&CharacterRoom::_fade, &CharacterRoom::SetFade>(*this, 0, 1).Duration(seconds).AutoStop().Play();
  }
  FitBackdrop();
}

// Needs the backdrop: SetBackground returns before it gets here if there is none.
void CharacterRoom::SetFade(float fade) {
  _fade = fade;
  _backdrop->GetMaterial()->SetFloat(Fade, fade);
}

// Relative to where the backdrop is now, so offsets add up.
void CharacterRoom::OffsetBackground(Vector2 offset) {
  if (!_backdrop) return;
  auto& node = _backdrop->Owner();
  node.SetLocalPosition(node.LocalPosition() + Vector3{offset.x, offset.y, 0});
}

float CharacterRoom::GetBackgroundZoom() const {
  if (!_backdrop || !Camera()) return 0;
  return _figures.backdropSize.x / ForcedBackgroundCameraAspect.value_or(Camera()->Now().Aspect());
}

Bounds CharacterRoom::GetBackgroundBounds() const {
  if (!_backdrop) return {};
  const Vector2 size = _figures.backdropSize;
  return {_backdrop->Owner().Position(), {size.x / 2, size.y / 2, 0}};
}

void CharacterRoom::SetFitsBackdropOffset(bool fits) {
  _fitsBackdropOffset = fits;
  FitBackdrop();
}

void CharacterRoom::FitBackdrop() {
  auto* camera = PriorityCamera();
  if (!_figures.fitsBackdrop || !_backdrop || !RenderTexture() || !camera) return;
  // A width of 6 at an aspect of 0.5 gives a zoom of 12, at an aspect of 2 only 3; minZoom is the
  // lower limit.
  camera->SetZoom(std::max(GetBackgroundZoom(), _figures.minZoom));
  const Vector3 usual = camera->Settings().offset;
  const float middle = _backdrop->Owner().LocalPosition().y;
  camera->SetOffsetOverride(Vector3{0, _fitsBackdropOffset ? middle : usual.y, usual.z});
}

// --- The template

DATA_CLASS(CharacterRoomTemplate)

void CharacterRoomTemplate::ReadFields(Engine::DataReader& fields) {
  VirtualSceneTemplate::ReadFields(fields);
  FIELDS(figures, camera);
}

void CharacterRoomTemplate::Furnish(CharacterRoom& room) const {
  auto& node = room.Owner().AddChild("AvatarCamera");
  room.AvatarCamera = &node.Add<VirtualCamera>(camera);
  room.AvatarCamera->LookAt = &room.Owner();
}

}  // namespace Vaziza::VirtualWorld
