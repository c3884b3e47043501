/*
 * Builds a virtual scene from its template in a world of its own, fits its picture to the element
 * that shows it and takes the scene down again. New textures pass through SetRenderTexture, which
 * keeps the camera's target, its enabling and the element's texture in step. Events of the element
 * lead to UpdateRenderSize, which makes a texture only for a new size. OnLateUpdate poses the
 * camera from the virtual ones and notices when the element is gone. Dispose gives back the
 * scene's number and destroys its node; the manager drops the world later.
 */
#include "world/VirtualScene.h"

#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "world/VirtualSceneManager.h"
#include "world/VirtualSceneSkyboxHandler.h"

namespace Vaziza {

VirtualScene::VirtualScene(const VirtualSceneSettings& settings)
    : _settings(settings), _firstFrame(Engine::FrameLoop::Current().Time().frame) {
  _virtualCameras.SetBlendWithZeroState(settings.blendWithZeroState);
}

// Defined here, where VirtualSceneSkyboxHandler is complete: the header only declares it, and
// unique_ptr needs the whole type to delete it.
VirtualScene::~VirtualScene() = default;

VirtualScene& VirtualScene::InstantiateAny(const VirtualSceneTemplate& prefab, Ref<VirtualSceneGroup> group) {
  auto& manager = Module::Get<VirtualSceneManager>();
  if (!group) group = prefab.settings.group ? prefab.settings.group : manager.defaultGroup;
  const int id = group->AllocId();
  // Gives the number back if something below throws. The scene's _id is still 0 then, so its
  // Dispose does not release the number a second time.
  Connection releasing([&] { group->ReleaseId(id); });
  auto collisions = prefab.MakeCollisions();
  auto world = collisions ? std::make_unique<Engine::Scene>(prefab.Name(), Engine::FrameLoop::Current(), std::move(collisions))
                          : std::make_unique<Engine::Scene>(prefab.Name());
  // With the default step of (5, 0, 0), number 1 stands at the group's origin and number 3 at 10
  // along x from it.
  world->Root().SetLocalPosition(group->GetOrigin(id));
  auto* scene = prefab.Instantiate(world->Root()).Get<VirtualScene>();
  if (!scene) throw Error(fmt::format("the template '{}' builds no VirtualScene", prefab.Name()));
  // From here on the number belongs to the scene. This comes before group is moved away, since the
  // releasing function refers to that variable.
  releasing.Keep();
  manager._worlds.push_back({std::move(world), scene});
  scene->_settings.group = std::move(group);
  scene->_id = id;
  if (prefab.settings.renderWidth > 0 && prefab.settings.renderHeight > 0) {
    scene->SetRenderSize(prefab.settings.renderWidth, prefab.settings.renderHeight);
  }
  scene->UpdateVirtualCameras();
  return *scene;
}

void VirtualScene::RefuseType(VirtualScene& scene) {
  scene.Dispose();
  throw Error(fmt::format("the template '{}' builds another kind of scene", scene.Owner().Name()));
}

Engine::SceneCamera* VirtualScene::Camera() const { return _camera.Get(); }
// The camera before loses its texture and stops drawing. The new one draws only if it brings a
// texture or UpdateRenderSize makes one for a shown element; without an element the old texture is
// not handed on.
void VirtualScene::SetCamera(Engine::SceneCamera* camera) {
  if (auto* before = _camera.Get(); before && before != camera) {
    before->settings.target = nullptr;
    LetDraw(*before, false);
  }
  _camera = camera;
  if (camera) LetDraw(*camera, camera->settings.target != nullptr);
  UpdateRenderSize();
}
void VirtualScene::AddStageCamera(float fieldOfView) {
  auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings.fieldOfView = fieldOfView;
  camera.settings.near = 1;
  camera.settings.far = 100;
  camera.settings.clear = Engine::CameraClear::Color;
  // Clear, so that what lies behind the element shows through around the things.
  camera.settings.background = Color::Clear();
  SetCamera(&camera);
}

void VirtualScene::LetDraw(Engine::SceneCamera& camera, bool draws) { camera.SetEnabled(draws); }

Ref<Engine::RenderTexture> VirtualScene::RenderTexture() const {
  auto* camera = Camera();
  return camera ? camera->settings.target : nullptr;
}

int VirtualScene::RenderWidth() const {
  auto texture = RenderTexture();
  return texture ? texture->Width() : 0;
}
int VirtualScene::RenderHeight() const {
  auto texture = RenderTexture();
  return texture ? texture->Height() : 0;
}

void VirtualScene::SetRenderTexture(Ref<Engine::RenderTexture> texture) {
  auto* camera = Camera();
  if (camera && texture == camera->settings.target) return;
  if (camera) {
    camera->settings.target = texture;
    LetDraw(*camera, texture != nullptr);
    // A new scene draws itself from the next frame on, but an element shows the picture in this one.
    if (texture && Engine::FrameLoop::Current().Time().frame == _firstFrame) Render();
  } else {
    // Without a camera nobody would draw into the texture, so the element gets none either.
    texture = nullptr;
  }
  if (auto image = _renderTarget.lock()) image->SetTexture(std::move(texture));
}

Ref<Engine::RenderTexture> VirtualScene::SetRenderSize(int width, int height) {
  const int most = Engine::GraphicsDevice::Current().MaxTextureSize();
  const auto format = AllowPostProcessing() ? Engine::TextureFormat::RgbaHalf : Engine::TextureFormat::Rgba32;
  // Each side is cut by itself: 5000 x 1000 with a limit of 4096 becomes 4096 x 1000, and the
  // element stretches it back.
  SetRenderTexture(Engine::RenderTexture::Create(std::min(width, most), std::min(height, most), true, format));
  return RenderTexture();
}

Ref<Engine::RenderTexture> VirtualScene::SetRenderTarget(const Ref<Engine::Image>& image) {
  // For none, the watches are asked and not the weak pointer: that reads as none as well once the
  // element has gone, and then the watches and the texture must still be cleared.
  if (image ? image == _renderTarget.lock() : _watching.empty()) return RenderTexture();
  _watching.clear();
  // While _renderTarget is still the old element, so that this one loses the picture too.
  SetRenderTexture(nullptr);
  _renderTarget = image;
  if (!image) return nullptr;
  _watching.push_back(image->RegisterCallback<Engine::GeometryChangedEvent>([this] { UpdateRenderSize(); }));
  _watching.push_back(image->RegisterCallback<Engine::AttachToPanelEvent>([this] { UpdateRenderSize(); }));
  _watching.push_back(image->RegisterCallback<Engine::DetachFromPanelEvent>([this] { SetRenderTexture(nullptr); }));
  _watching.push_back(Signal::AddListener<Signals::PerformanceSettingChanged>([this](auto&) { UpdateRenderSize(); }));
  image->SetScaling(Engine::ScaleMode::StretchToFill);  // the picture may have fewer pixels
  UpdateRenderSize();
  return RenderTexture();
}

void VirtualScene::UpdateRenderSize() {
  const auto image = _renderTarget.lock();
  if (!image) return;
  const bool isShown = image->GetPanel() && image->IsHierarchyDisplayed();
  const auto layout = isShown ? image->Layout() : Rect();
  if (!(layout.width > 0 && layout.height > 0)) return SetRenderTexture(nullptr);  // not-a-number before a layout

  auto* performance = Module::TryGet<IPerformanceManager>();
  const float scale = image->ScaledPixelsPerPoint() * (performance ? performance->RenderScale() : 1);
  // Rounds up to whole pixels: 100.5 points at 2 pixels per point and a render scale of 0.75 are
  // 150.75, so 151. A product of 150.0002 stays 150.
  auto pixels = [&](float length) {
    return Saturate<int>(std::ceil(length * scale - 0.001f));  // less what rounding has added
  };
  const Vector2Int size{pixels(layout.width), pixels(layout.height)};
  if (size == Vector2Int{RenderWidth(), RenderHeight()}) return;  // it has only moved
  OnRenderSizeChange(SetRenderSize(size.x, size.y));
}

Engine::DisplayPoint VirtualScene::PointAt(Vector2 position) const {
  const auto image = _renderTarget.lock();
  const auto picture = RenderTexture();
  if (!image || !picture) return {};
  const Vector2 point = image->WorldToLocal(position), size = image->Layout().Size();
  // The picture counts its rows from the bottom, the element from the top. In an element of 200 x
  // 100 with a picture of 400 x 200, the local point (50, 25) becomes (100, 150).
  return {point.x / size.x * float(picture->Width()), (1 - point.y / size.y) * float(picture->Height())};
}

void VirtualScene::Render() {
  if (auto* camera = Camera()) camera->Render();
}

void VirtualScene::UpdateVirtualCameras() {
  if (auto* camera = Camera()) _virtualCameras.UpdateCamera(*camera);
}

void VirtualScene::UpdatePerformanceRequirement(const Engine::SceneCamera& camera) {
  auto* performance = Module::TryGet<IPerformanceManager>();
  const bool isSeen = camera.IsActive() && (camera.settings.target || Screen::IsShowingVW());
  // Asked for anew in each frame by OnLateUpdate. A scene set to LowPower asks for nothing.
  if (performance && isSeen && _settings.performanceLevel != PerformanceLevel::LowPower) {
    performance->SetRequirement(_settings.performanceLevel);
  }
}

void VirtualScene::OnLateUpdate() {
  UpdateVirtualCameras();
  if (!_watching.empty() && _renderTarget.expired()) SetRenderTarget(nullptr);  // the element is gone
  auto* camera = Camera();
  if (!camera) return;
  UpdatePerformanceRequirement(*camera);
  // The texture stays the same object while its pixels change, so the element has to be told to
  // paint again.
  if (auto image = _renderTarget.lock(); image && camera->IsActive()) image->MarkDirtyRepaint();
}

VirtualSceneSkyboxHandler& VirtualScene::SkyboxHandler() {
  if (!_skyboxHandler) _skyboxHandler = std::make_unique<VirtualSceneSkyboxHandler>(*this);
  return *_skyboxHandler;
}

void VirtualScene::Dispose() {
  // Set before anything else, because destroying the node leads back here through OnDestroyed, and
  // the number must be released only once.
  if (std::exchange(_isDisposed, true)) return;
  SetRenderTarget(nullptr);
  // Still needed after the line above, which returns early if no element was ever set, though
  // renderWidth and renderHeight may have made a texture.
  SetRenderTexture(nullptr);
  if (_id != 0) _settings.group->ReleaseId(_id);
  Owner().Destroy();
}

Ref<Engine::RenderTexture> VirtualScene::DisposeAndReturnRenderTexture() {
  // Held here first, as Dispose takes it from the camera.
  auto texture = RenderTexture();
  Dispose();
  return texture;
}

void VirtualScene::OnDestroyed() { Dispose(); }

std::unique_ptr<Engine::CollisionWorld> VirtualSceneTemplate::MakeCollisions() const { return nullptr; }

}  // namespace Vaziza
