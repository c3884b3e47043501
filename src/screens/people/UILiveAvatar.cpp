/*
 * Renders a live character, with a pet if there is one, from a scene of its own into an image. The
 * scene exists while the view is displayed: Enter builds it, Leave tears it down. User, pose, held
 * moment, pet and framing are kept as fields, so they can be set at any time, and Enter applies
 * them to the new scene. Later changes go to the character directly, if it is there.
 */
#include "screens/people/UILiveAvatar.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "device/Screen.h"
#include "engine/ui/Image.h"
#include "shop/ShopSignals.h"
#include "social/User.h"
#include "world/Scenes.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/Pet2D.h"
#include "world2d/scenes/AvatarRoom.h"

namespace Vaziza::UI {

using VirtualWorld::AvatarShot;

// The world is measured in units, poses and framings in pixels of the skeleton; the factor below
// turns the latter into the former.
VIEW_CLASS(UILiveAvatar, UIView)

static float UnitsPerPixel() { return Module::Get<ICharacterManager>().HumanoidSkeleton()->Scale(); }

void UILiveAvatar::OnCreated() {
  UIView::OnCreated();
  _picture = Engine::Make<Engine::Image>();
  _picture->AddToClassList("overlay");
  // The picture covers the view, so it lets presses through to what lies below it.
  _picture->SetPicking(Engine::PickingMode::Ignore);
  // The height of the picture decides which quality is needed, so a larger layout may call for
  // better images.
  _picture->RegisterCallback<Engine::GeometryChangedEvent>([this] { ComeNear(); }).Keep();
  AddPhysical(_picture);
}

void UILiveAvatar::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& update) {
    if (_avatar && update.User == _user && update.OutfitChanged()) _avatar->SetOutfit({OutfitWithBody(_user->Outfit)});
  });
  ListenWhileDisplayed<Signals::AvatarViewDeactivateRequest>([this](auto&) { Leave(); });
  ListenWhileDisplayed<Signals::AvatarViewUpdateVisibilityRequest>([this](auto&) { Enter(); });
  // Comes after the listeners. Enter does nothing if a scene is there already, so the visibility
  // request above may arrive at any time.
  Enter();
}

void UILiveAvatar::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  Leave();
}

void UILiveAvatar::Show(const Ref<User>& user) {
  if (std::exchange(_user, user) == user) return;
  // Another user gets a new scene instead of a change of outfit in the old one. When not
  // displayed, the user is just remembered for the next Enter.
  Leave();
  if (IsDisplayed()) Enter();
}

void UILiveAvatar::Play(const Pose& pose) {
  if (std::exchange(_pose, pose) != pose) Move();
}

void UILiveAvatar::Hold(std::optional<float> moment) {
  if (std::exchange(_held, moment) != moment) Move();
}

void UILiveAvatar::Move() {
  if (!_avatar) return;
  // A movement that is still loading would otherwise start later, over the newer pose.
  _movement.Cancel();
  _avatar->Look(_pose.FaceDirection);
  const bool isIdle = _pose.AnimationId == "idle" || _pose.AnimationId.empty();
  // A moment of 0 counts as held too, since the question is whether there is a value. Idle and
  // held at 0.5 therefore goes on below and freezes the idle animation halfway.
  if (isIdle && !_held) return _avatar->SetUsualBehaviour(VirtualWorld::IdleWithBreaks());
  _avatar->SetUsualBehaviour(VirtualWorld::StandStill());
  _movement.Run([this, name = isIdle ? "idle" : _pose.AnimationId](Newest::Turn turn) -> Task<> {
    const auto skeleton = Module::Get<ICharacterManager>().HumanoidSkeleton();
    const auto movement = co_await CharacterAnimation::LoadAsync(skeleton, name);
    // While the animation was loading, a newer pose may have come, or the scene may have gone.
    if (!turn.IsNewest() || !_avatar) co_return;
    // What loops already isn't begun anew.
    _avatar->PlayAnimation(
        movement, {.loop = !_held, .timeScale = _held ? 0.0f : 1.0f, .normalizedTime = _held.value_or(0)});
  });
}

void UILiveAvatar::ShowPet(const Ref<const PetEntity>& pet, bool isOnTheRight) {
  // Worked out beforehand, so that the side is stored even when the pet differs and the second
  // half of the condition is skipped.
  const bool hasMoved = std::exchange(_isPetOnTheRight, isOnTheRight) != isOnTheRight;
  if (std::exchange(_pet, pet) != pet || hasMoved) PlacePet();
}

void UILiveAvatar::PlacePet() {
  if (!_avatar) return;
  _avatar->SetPet(_pet, true);
  auto* pet = _avatar->Pet();
  if (!pet) return;
  // 80 skeleton pixels to the side and 8 below the character's origin, turned into units and then
  // from the scene's own space into the world's.
  pet->Owner().SetPosition(_scene->Owner().ToWorld(Vector3{_isPetOnTheRight ? 80.0f : -80.0f, -8, 0} * UnitsPerPixel()));
  pet->Rig().SetRenderShadow(false);
}

float UILiveAvatar::Moment() const { return _avatar ? _avatar->Rig().AnimationNormalizedTime() : 0; }

void UILiveAvatar::Enter() {
  const auto* scenes = Scenes::Instance();
  const auto stage = scenes && CharacterManager::Instance() ? Scenes::Find(scenes->avatar) : nullptr;
  // With a scene there already, nobody to show or no stage loaded, nothing happens; a later call
  // can still succeed.
  if (_scene || !_user || !stage) return;
  _scene = &VirtualScene::Instantiate<VirtualWorld::AvatarRoom>(*stage);
  _avatar = &_scene->AddCharacter({OutfitWithBody(_user->Outfit)}, {}, SeenQuality());
  _avatar->Rig().SetRenderShadow(false);
  _avatar->Rig().SetForceFrontDuringFrontOnlyAnimations(true);
  // The camera is set before the picture becomes the target, so the first image has the right
  // framing already.
  PlaceCamera();
  _scene->MarkLoaded();
  _scene->SetRenderTarget(_picture);
  Move();
  PlacePet();
}

void UILiveAvatar::PlayOnce(std::string animationId) {
  // Unlike Play, this isn't remembered for a character who comes later.
  if (!_avatar) return;
  _avatar->Execute(std::make_unique<VirtualWorld::Animate>(std::move(animationId), VirtualWorld::Animate::Options{}));
}

bool UILiveAvatar::IsDressing() const { return _avatar && _avatar->Rig().IsOutfitLoading(); }

void UILiveAvatar::Frame(const Framing& framing) {
  if (std::exchange(_framing, framing) != framing && _scene) PlaceCamera();
}

// In ordinary windows a quarter of the pixels do. They are there sooner, and still there when one comes back to the page.
ImageQuality UILiveAvatar::SeenQuality() const {
  // A picture 700 high at a display scale of 2, framing 350, gives 4 display pixels for each one.
  // Before the layout the height gives nothing above Low, and ComeNear raises the quality later.
  const float pixels = _picture->Layout().height * Screen::DisplayScale() / _framing.Height;  // for each of the skeleton's
  return pixels > float(ImageQuality::Low) ? ImageQuality::High : ImageQuality::Low;
}

void UILiveAvatar::ComeNear() {
  // Goes up and not down again, so shrinking the view loads nothing anew.
  if (_avatar && SeenQuality() == ImageQuality::High) _avatar->Rig().SetQuality(ImageQuality::High);
}

void UILiveAvatar::PlaceCamera() {
  ComeNear();
  const auto [height, ground, center] = _framing;
  // Both shots get the same framing, so it doesn't matter which of them the scene uses.
  for (auto shot : {AvatarShot::Default, AvatarShot::Landscape}) {
    auto& camera = _scene->CameraOf(shot);
    auto state = camera.SaveState();
    state.Zoom = height * UnitsPerPixel();
    // The camera looks at the middle of the frame: with a height of 350 and the ground at 12, that
    // is 163 pixels above the feet.
    state.Offset = Vector3{center, height / 2 - ground, 0} * UnitsPerPixel();
    camera.BlendTo(state, 0);
  }
}

void UILiveAvatar::Leave() {
  _movement.Cancel();
  // The character goes with its scene, so its handle is just cleared. Without a scene nothing is
  // left to do, which lets the calls on hiding, on a new user and on disposal overlap.
  if (_scene) _scene->Dispose();
  _scene = {};
  _avatar = {};
}

}  // namespace Vaziza::UI
