#include "screens/people/UILiveAvatar.h"

#include "app/VirtualScene.h"
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/Pet.h"
#include "core/Newest.h"
#include "engine/Random.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UILiveAvatar, UIView)

// Sits there, and looks at whoever looks.
class PetFigure final : public Engine::Component, public ICharacter {
 public:
  PetFigure(Engine::SceneCamera& camera, CharacterOutfit outfit) : _camera(&camera), _outfit(std::move(outfit)) {}

  Engine::Node& CharacterNode() override { return Owner(); }
  Engine::SceneCamera* BillboardCamera() const override { return _camera; }
  bool IsMoving() const override { return false; }
  bool IsIdle() const override { return true; }
  bool IsAnchored() const override { return false; }
  Vector3 Destination() const override { return Owner().Position(); }
  void UpdateAnchor(const Engine::SceneCamera&) override {}
  std::vector<CharacterOutfit> Outfits() const override { return {_outfit}; }

 protected:
  void OnCreated() override {
    auto& rig = CharacterRig::Instantiate(*this, {.hasShadow = false}, nullptr, ImageQuality::High);
    rig.Look(fbs::geometry::IsoDirection::FrontRight);
    rig.PlayAnimation("idle", {.loop = true});
  }

 private:
  Engine::SceneCamera* _camera;
  const CharacterOutfit _outfit;
};

// One avatar before a camera, in front of nothing, with their pet perhaps.
class AvatarScene final : public VirtualScene, public ICharacter {
 public:
  using VirtualScene::VirtualScene;
  static AvatarScene& Instantiate(Ref<User> user) {
    auto& scene = VirtualScene::Instantiate<AvatarScene>(Template());
    scene._user = std::move(user);
    return scene;
  }

  CharacterRig& Rig() const { return *_rig; }
  void ShowPet(const Ref<const PetEntity>& pet) {
    if (_pet) _pet->Destroy();
    _pet = {};
    if (!pet) return _petLoad.Cancel();
    _petLoad.Run([this, pet](Newest::Turn turn) -> Task<> {
      auto outfit = co_await LoadOutfitAsync(pet);
      if (!turn.IsNewest()) co_return;
      _pet = &Owner().AddChild("Pet");
      _pet->SetLocalPosition(Vector3{-80, -8, 0} * _human->Scale());
      _pet->Add<PetFigure>(*Camera(), std::move(outfit));
    });
  }
  void Play(const Pose& pose, std::optional<float> held) {
    _held = held;
    _rig->Look(pose.FaceDirection);
    _isIdle = pose.AnimationId == "idle" || pose.AnimationId.empty();
    if (_isIdle) return Idle();
    _movement.Run([this, name = pose.AnimationId](Newest::Turn turn) -> Task<> {
      const auto movement = co_await CharacterAnimation::LoadAsync(_human, name);
      if (turn.IsNewest()) _rig->PlayAnimation(movement, Options());
    });
  }

  Engine::Node& CharacterNode() override { return *_body; }
  Engine::SceneCamera* BillboardCamera() const override { return Camera(); }
  bool IsMoving() const override { return false; }
  bool IsIdle() const override { return true; }
  bool IsAnchored() const override { return false; }
  Vector3 Destination() const override { return Owner().Position(); }
  void UpdateAnchor(const Engine::SceneCamera&) override {}
  std::vector<CharacterOutfit> Outfits() const override {
    return {{_user && _user->Outfit ? *_user->Outfit : Outfit()}};
  }

 protected:
  void OnCreated() override {
    auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
    constexpr float height = 350, ground = 12;  // in pixels of the skeleton
    const float unit = _human->Scale();
    camera.settings.orthographic = true;
    camera.settings.orthographicSize = height * unit / 2;
    camera.settings.near = -50;
    camera.settings.far = 50;
    camera.settings.clear = Engine::CameraClear::Color;
    camera.settings.background = {0, 0, 0, 0};
    camera.Owner().SetLocalPosition({0, (height / 2 - ground) * unit, 0});
    SetCamera(&camera);
    _body = &Owner().AddChild("Avatar");  // it turns round, the camera does not
    _rig = &CharacterRig::Instantiate(*this, {.hasShadow = false}, nullptr, ImageQuality::High);
    _rig->SetForceFrontDuringFrontOnlyAnimations(true);
  }
  // Nobody stands still for long.
  void OnUpdate() override {
    _patience -= Engine::FrameLoop::Current().Time().delta;
    if (!_isIdle || _patience > 0 || _held) return;
    const auto pause = _rig->GetRandomAnimation(CharacterAnimationType::IdleBreak);
    if (pause) _rig->PlayAnimation(pause, {.onCompleted = [this] { Idle(); }});
    else Idle();
  }

 private:
  class Template final : public VirtualSceneTemplate {
    void Build(Engine::Node& node) const override { node.Add<AvatarScene>(settings); }
  };
  void Idle() {
    if (!_isIdle) return;
    _patience = Engine::RandomBetween(6.0f, 12.0f);
    _rig->PlayAnimation("idle", Options());
  }
  PlayOptions Options() const {
    return {.loop = true, .timeScale = _held ? 0.0f : 1.0f, .normalizedTime = _held.value_or(0)};
  }

  const Ref<const CharacterSkeleton> _human = Module::Get<ICharacterManager>().HumanoidSkeleton();
  Ref<User> _user;
  Engine::Node* _body = nullptr;
  CharacterRig* _rig = nullptr;
  Engine::Handle<Engine::Node> _pet;
  Newest _movement, _petLoad;
  bool _isIdle = true;
  std::optional<float> _held;
  float _patience = 0;  // seconds until it does something else
};

void UILiveAvatar::OnCreated() {
  UIView::OnCreated();
  _picture = Engine::Make<Engine::Image>();
  _picture->AddToClassList("overlay");
  _picture->SetPicking(Engine::PickingMode::Ignore);
  AddPhysical(_picture);
}

void UILiveAvatar::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    if (_scene && update.User == _user && update.OutfitChanged()) _scene->Rig().SetOutfitDirty();
  });
  Enter();
}

void UILiveAvatar::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  Leave();
}

void UILiveAvatar::Show(const Ref<User>& user) {
  if (std::exchange(_user, user) == user) return;
  Leave();
  if (IsDisplayed()) Enter();
}

void UILiveAvatar::Play(const Pose& pose) {
  if (std::exchange(_pose, pose) != pose && _scene) _scene->Play(_pose, _held);
}

void UILiveAvatar::ShowPet(const Ref<const PetEntity>& pet) {
  if (std::exchange(_pet, pet) != pet && _scene) _scene->ShowPet(_pet);
}

void UILiveAvatar::Hold(std::optional<float> moment) {
  if (std::exchange(_held, moment) != moment && _scene) _scene->Play(_pose, _held);
}

float UILiveAvatar::Moment() const { return _scene ? _scene->Rig().AnimationNormalizedTime() : 0; }

void UILiveAvatar::Enter() {
  if (_scene || !_user || !CharacterManager::Instance()) return;  // nobody is drawn without it
  _scene = &AvatarScene::Instantiate(_user);
  _scene->SetRenderTarget(_picture);
  _scene->Play(_pose, _held);
  _scene->ShowPet(_pet);
}

void UILiveAvatar::Leave() {
  if (_scene) _scene->Dispose();
  _scene = {};
}

}  // namespace Vaziza::UI
