/*
 * Provides figures that stand, walk and stroll in a scene, and helpers that load what they wear
 * and how they move. WalkTo sets a destination and a walking movement; OnUpdate carries the figure
 * there frame by frame and then returns it to idle. Once Stroll has set an area, OnUpdate also
 * counts down a patience and lets ChooseNext pick another walk or pastime when it runs out.
 */
#include "ui/gallery/people/GalleryFigure.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterSkeleton.h"
#include "content/IAssetManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneCamera.h"
#include "items/IDescriptors.h"
#include "social/User.h"

namespace Vaziza::UI {

namespace {

constexpr float WalkSpeed = 1.25f;  // at which the feet of the movement stand still on the floor
constexpr std::string_view Pastimes[] = {"idle",  "dance-disco",   "reaction-wave", "laugh",
                                         "idle",  "dance-cool",    "think",         "selfie",
                                         "cheer", "reaction-clap", "drink",         "dance-wild"};

}  // namespace

CharacterOutfit ReadLook(std::string_view name) {
  return CharacterOutfit::Parse(
      Module::Get<IFileManager>().ReadAllText(fmt::format("builtin:///cdn/looks/{}.json", name)));
}

// Without a file manager the looks can't be read, and the user gets no outfit. An empty name falls
// back to the look.
Ref<User> MakeUser(const std::string& look, std::string name) {
  const bool hasLooks = Module::TryGet<IFileManager>() != nullptr;
  return User::Get(look, name.empty() ? look : std::move(name),
                   hasLooks ? std::make_shared<const Outfit>(ReadLook(look).Outfit) : nullptr);
}

// Takes its strings by value, since the coroutine goes on after its caller's temporaries may be
// gone. The skeleton comes first because the movement is loaded for it.
Task<Ref<const CharacterAnimation>> LoadMovement(std::string skeletonId, std::string name) {
  const auto skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(skeletonId);
  co_return co_await CharacterAnimation::LoadAsync(skeleton, name);
}

// True as well when there is no rig below the place.
bool AreDressed(const Engine::Node& place) {
  bool areDressed = true;
  place.ForEachBelow<CharacterRig>([&](CharacterRig& rig) { areDressed &= !rig.IsOutfitLoading(); });
  return areDressed;
}

Task<CharacterOutfit> LoadPet(std::string kind) {
  auto descriptor = std::make_shared<CharacterDescriptor>();  // nobody has told of it
  descriptor->Id = kind;
  // The descriptor is registered before the first wait, so it is known by the time the outfit is
  // returned.
  Module::Get<IDescriptors>().Remember(std::move(descriptor));
  const auto skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(kind);
  co_return CharacterOutfit{Outfit::FromIds(skeleton->DefaultOutfit()), kind};
}

GalleryFigure::GalleryFigure(Engine::SceneCamera& camera, CharacterOutfit outfit, std::optional<ImageQuality> quality,
                             const CharacterRigSettings& settings, Ref<const Engine::Material> material)
    : _camera(&camera), _quality(quality), _settings(settings), _material(std::move(material)),
      _outfit(std::move(outfit)) {}

void GalleryFigure::OnCreated() {
  // The rig doesn't exist before this, so Rig, Wear and WalkTo may be called only on a created
  // figure.
  _rig = &CharacterRig::Instantiate(*this, _settings, nullptr, _quality, _material);
  _rig->PlayAnimation("idle", {.loop = true});
}

void GalleryFigure::Wear(CharacterOutfit outfit) {
  _outfit = std::move(outfit);
  _rig->SetOutfitDirty();
}

// Takes a place in the world. The way is measured along the camera's right and forward axes, so
// the movement fits what the viewer sees and not the axes of the floor.
void GalleryFigure::WalkTo(Vector3 place) {
  const auto& view = _camera->Owner();
  const auto way = place - Owner().Position();
  const float aside = std::abs(Dot(way, view.Rotation() * Vector3{1, 0, 0}));
  const float ahead = std::abs(Dot(Vector3{way.x, 0, way.z}, view.Rotation() * Vector3{0, 0, 1}));
  constexpr float Steep = 2.4f;
  // One direction must outweigh the other 2.4 times to count as straight. With 3 aside and 1 ahead
  // it is "walk"; with 2 and 1 neither test holds, and it is "walk-diagonal".
  const auto* movement = aside > ahead * Steep ? "walk" : ahead > aside * Steep ? "walk-vertical" : "walk-diagonal";
  _destination = place;
  _rig->LookAt(place);
  _rig->PlayAnimation(movement, {.loop = true});
}

// The patience starts at 0, so a figure that stands still chooses something on its next update.
// The same seed gives the same sequence of random numbers.
void GalleryFigure::Stroll(const Rect& area, unsigned seed) {
  _area = area;
  _random.seed(seed);
}

void GalleryFigure::ChooseNext() {
  auto choose = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(_random); };
  if (_random() % 2) {
    const auto max = _area->Max();
    // The area lies in the parent's space, with the y of the rectangle as depth, and WalkTo wants
    // world coordinates.
    WalkTo(Owner().Parent()->ToWorld(Vector3{choose(_area->x, max.x), 0, choose(_area->y, max.y)}));
  } else {
    const std::string name(Pastimes[_random() % std::size(Pastimes)]);
    Async::Run([self = Engine::Handle(this), skeleton = _outfit.SkeletonId, name]() -> Task<> {
      const auto movement = co_await LoadMovement(skeleton, name);
      // While the movement loads, the figure may have gone or set off on a walk, which a pastime
      // must not interrupt.
      if (self && !self->IsMoving()) self->_rig->PlayAnimation(movement, {.loop = true});
    });
    // Runs from now and not from the end of loading, so a slow load shortens the pastime.
    _patience = choose(2, 6);
  }
}

void GalleryFigure::OnUpdate() {
  const float seconds = Engine::FrameLoop::Current().Time().delta;
  if (_destination) {
    const auto way = *_destination - Owner().Position();
    const float length = Length(way), step = WalkSpeed * seconds;
    // The last step lands exactly on the destination instead of passing it. This also covers a
    // length of 0, which would otherwise be divided by.
    Owner().SetPosition(length <= step ? *_destination : Owner().Position() + way * (step / length));
    if (length > step) return;
    _destination.reset();
    _rig->PlayAnimation("idle", {.loop = true});
    _patience = 1;
  }
  // Patience is not used up on the way, as a walking figure has returned above.
  if (_area && (_patience -= seconds) <= 0) ChooseNext();
}

}  // namespace Vaziza::UI
