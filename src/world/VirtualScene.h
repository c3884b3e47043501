#pragma once
#include "device/IPerformanceManager.h"
#include "engine/ScreenSpace.h"
#include "engine/scene/NodeTemplate.h"
#include "world/VirtualCamera.h"
#include "world/VirtualSceneGroup.h"

namespace Vaziza {

namespace Engine {
class CollisionWorld;
class Image;
class RenderTexture;
class SceneCamera;
}  // namespace Engine
class VirtualSceneSkyboxHandler;
class VirtualSceneTemplate;

// What a designer may set of a virtual scene.
struct VirtualSceneSettings {
  Ref<VirtualSceneGroup> group;
  int renderWidth = 0, renderHeight = 0;  // pixels at first; 0: until an element shows it there is no picture
  PerformanceLevel performanceLevel = PerformanceLevel::Animation;  // while it is shown
  bool blendWithZeroState = true;                                   // see VirtualCamera::Manager
  bool allowPostProcessing = false;                                 // draws into a texture of half floats

  void ReadFields(Engine::DataReader& fields) {
    FIELDS(group, renderWidth, renderHeight, performanceLevel, blendWithZeroState, allowPostProcessing);
  }
};

// A small world with a camera of its own, whose picture an element of the interface shows: a room, an avatar, a card.
// The picture is as large as the element, and there is none while nobody can see it.
//
//   auto& scene = VirtualScene::Instantiate<CardRoom>(*template);
//   scene.SetRenderTarget(_image);
//   ...
//   scene.Dispose();
//
// Whoever keeps one for longer holds a Handle: it reads as none once the scene is disposed.
class VirtualScene : public Engine::Behaviour {
 public:
  explicit VirtualScene(const VirtualSceneSettings& settings = {});
  ~VirtualScene() override;

  // In the group that is given, else in that of the template, else in the default one.
  template <std::derived_from<VirtualScene> T = VirtualScene>
  static T& Instantiate(const VirtualSceneTemplate& prefab, Ref<VirtualSceneGroup> group = nullptr) {
    auto& scene = InstantiateAny(prefab, std::move(group));
    if (auto* typed = dynamic_cast<T*>(&scene)) return *typed;
    RefuseType(scene);
  }

  virtual Engine::SceneCamera* Camera() const;
  virtual void SetCamera(Engine::SceneCamera* camera);  // the picture goes on with it
  void AddStageCamera(float fieldOfView);  // for a few things that stand on nothing, before whatever is behind the picture

  // Shows the scene in the element from now on, or nowhere. Gives the picture as it is now, if there is one.
  Ref<Engine::RenderTexture> SetRenderTarget(const Ref<Engine::Image>& image);
  Ref<Engine::RenderTexture> SetRenderSize(int width, int height);
  Ref<Engine::RenderTexture> RenderTexture() const;
  void SetRenderTexture(Ref<Engine::RenderTexture> texture);  // the camera is enabled exactly while it has one
  int RenderWidth() const;
  int RenderHeight() const;
  // Where in the picture a point of the panel lies. That may have fewer pixels than the element that shows it.
  Engine::DisplayPoint PointAt(Vector2 position) const;
  virtual void Render();  // once, now

  virtual void Dispose();
  Ref<Engine::RenderTexture> DisposeAndReturnRenderTexture();
  bool IsDisposed() const { return _isDisposed; }

  void AddVirtualCamera(VirtualCamera& camera) { _virtualCameras.AddCamera(camera, camera.BlendTime()); }
  void RemoveVirtualCamera(VirtualCamera& camera) { _virtualCameras.RemoveCamera(camera, camera.BlendTime()); }
  void UseVirtualCamera(VirtualCamera& camera) { _virtualCameras.UseCamera(camera, 0.5f); }
  void UpdateVirtualCameras();
  VirtualCamera* PriorityCamera() const { return _virtualCameras.PriorityCamera(); }
  float Zoom() const { return _virtualCameras.Zoom(); }
  const VirtualCamera::State& CameraState() const { return _virtualCameras.BlendedState(); }

  VirtualSceneSkyboxHandler& SkyboxHandler();
  const Ref<VirtualSceneGroup>& Group() const { return _settings.group; }
  bool AllowPostProcessing() const { return _settings.allowPostProcessing; }

 protected:
  virtual void OnRenderSizeChange(const Ref<Engine::RenderTexture>&) {}
  virtual void LetDraw(Engine::SceneCamera& camera, bool draws);  // whether somebody looks through it
  void UpdatePerformanceRequirement(const Engine::SceneCamera& camera);
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  static VirtualScene& InstantiateAny(const VirtualSceneTemplate& prefab, Ref<VirtualSceneGroup> group);
  [[noreturn]] static void RefuseType(VirtualScene& scene);
  void UpdateRenderSize();

  VirtualSceneSettings _settings;
  VirtualCamera::Manager _virtualCameras;
  Engine::Handle<Engine::SceneCamera> _camera;
  Weak<Engine::Image> _renderTarget;
  std::vector<Connection> _watching;  // the element
  std::unique_ptr<VirtualSceneSkyboxHandler> _skyboxHandler;
  int _id = 0;  // in its group; 0: none
  const int _firstFrame;
  bool _isDisposed = false;
};

// Builds a node with a VirtualScene, its camera and all that is in it.
class VirtualSceneTemplate : public Engine::NodeTemplate {
 public:
  VirtualSceneSettings settings;
  // What knows the colliders of such a scene; none: the simple one, for flat rooms.
  virtual std::unique_ptr<Engine::CollisionWorld> MakeCollisions() const;

 protected:
  void ReadFields(Engine::DataReader& fields) override { settings.ReadFields(fields); }
};

}  // namespace Vaziza
