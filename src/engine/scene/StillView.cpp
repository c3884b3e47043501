/*
 * Replaces the still layer of a resting camera with a stored picture. Before each draw phase
 * Prepare compares what the picture depends on with the last frame. A change brings the camera
 * back to drawing everything; after enough equal frames Draw makes the picture, which is then
 * copied into the target each frame before the camera draws the other layers over it.
 */
#include "engine/scene/StillView.h"

#include "engine/FrameLoop.h"
#include "engine/graphics/FramebufferCopy.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(StillView);

namespace {

constexpr int Patience = 4;  // frames: a camera that has just stopped may go on
constexpr int Finer = 2;

}  // namespace

void StillView::OnEnabled() {
  auto& loop = FrameLoop::Current();
  // Ahead of the scene's own entry, so that the copy and the changed settings are there when its
  // cameras draw.
  _frames.push_back(loop.InsertBefore(Phase::Draw, "Scene", "StillView", [this] {
    if (auto* camera = Owner().Get<SceneCamera>(); camera && camera->IsActive() && camera->settings.target)
      Prepare(*camera);
  }));
}

void StillView::OnDisabled() {
  _frames.clear();
  Release();
  _picture.reset();
}

// The camera draws everything again.
void StillView::Release() {
  // Does nothing unless the picture stands in, so it can be called at any time.
  if (!std::exchange(_isStanding, false)) return;
  if (auto* camera = Owner().Get<SceneCamera>()) {
    camera->settings.layers |= 1u << Layer;
    camera->settings.clear = CameraClear::Sky;
  }
}

void StillView::Prepare(SceneCamera& camera) {
  const auto& settings = Owner().GetScene().Drawing().settings;
  Sight sight{camera.Now().ViewProjection(), camera.settings.target->Size(), 0, settings.fogEndDistance};
  // The light of a place is in its materials.
  Owner().GetScene().Root().ForEachBelow<MeshRenderer>([&](MeshRenderer& renderer) {
    if (renderer.Owner().Layer() != Layer || !renderer.GetMaterial()) return;
    // Multiplying before adding makes the sum depend on the order too, so a material that changes,
    // comes, goes or swaps places gives another number. Overflow just wraps around.
    sight.light = sight.light * 31 + renderer.GetMaterial()->Stamp() + uint64_t(renderer.InstanceId());
  });
  if (sight != _last) {
    _last = sight;
    _restingFor = 0;
    _picture.reset();
    return Release();
  }
  // The frame with the change sets 0, the next three return here, and the fourth equal one draws.
  // After Forget the count goes on, so a resting camera gets its new picture at once.
  if (++_restingFor < Patience) return;
  if (!_picture) Draw(camera);
  // The depth comes along, so that what moves can still disappear behind what stands still.
  CopyWithDepth(_picture, camera.settings.target);
  // Only after Draw, whose Release would undo these settings again.
  camera.settings.layers &= ~(1u << Layer);
  camera.settings.clear = CameraClear::Nothing;
  _isStanding = true;
}

// Once as large as it is, for its depth, and over that once larger, for its colours.
void StillView::Draw(SceneCamera& camera) {
  // Has to come before Now: while the picture stands, the settings say to clear nothing, and the
  // view would take that over.
  Release();
  const auto size = camera.settings.target->Size();
  auto& scene = Owner().GetScene();
  auto view = camera.Now();
  view.layers = 1u << Layer;
  const auto large = RenderTexture::Create(size.x * Finer, size.y * Finer, true);
  view.target = large;
  scene.Draw(view);
  _picture = RenderTexture::Create(size.x, size.y, true);
  view.target = _picture;
  scene.Draw(view);
  // Comes last, as it puts the smoothed colours over those of the draw at normal size.
  GraphicsDevice::Current().Copy(large, _picture, Material("Smaller"));
}

}  // namespace Vaziza::Engine
