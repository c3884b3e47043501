/*
 * Puts one or two dressed figures into a 2D room, lets them come in and keeps a tap panel over
 * each. The outfits come through Show and stay; the scene, the actors and their panels exist only
 * between Enter and Leave, which follow the display of the view. Enter builds all that and then
 * starts one routine under _entering, which loads the movements, plays the entrances and ends each
 * in BeIdle. Since Leave may clear _actors while that routine waits, what runs after a wait checks
 * the turn or the index first.
 */
#include "screens/gacha/box/UIBlindboxStage.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/OutfitUtils.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/tween/TweenScene.h"
#include "engine/Random.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/Image.h"
#include "screens/profile/UIOutfitInspector.h"
#include "ui/VisualElementExtensions.h"
#include "world/Scenes.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/AvatarRoom.h"

namespace Vaziza::UI {

using fbs::clothing::ClothingGroupType;
using VirtualWorld::AvatarShot;

VIEW_CLASS(UIBlindboxStage, UIView)

// Units of the scene; seconds; milliseconds
constexpr float DistanceOffscreen = 2.2f, MinWalkTime = 1.5f;
constexpr int InitialDelay = 500;

// The first comes from the left.
static Vector3 Offscreen(Vector3 place, size_t index) {
  // With a place at x = 0, the first starts at -2.2 and the second at 2.2.
  return place + Vector3{index == 0 ? -DistanceOffscreen : DistanceOffscreen, 0, 0};
}

void UIBlindboxStage::OnCreated() {
  UIView::OnCreated();
  _picture = Engine::Make<Engine::Image>();
  _picture->AddToClassList("overlay");
  _picture->SetPicking(Engine::PickingMode::Ignore);
  AddPhysical(_picture);
}

// The first box with outfits wins, and later calls change nothing. If the view isn't displayed
// yet, OnDisplayBegin calls Enter instead.
void UIBlindboxStage::Show(const Shop::Gacha& gacha) {
  if (!_outfits.empty() || !gacha.Blindbox) return;
  _title = gacha.Title;
  _outfits = gacha.Blindbox->GachaOutfits;
  // Where one has to look at a face, nobody stands beside it.
  const bool isAlone = !_outfits.empty() && _outfits.front().HighlightedClothingGroup != ClothingGroupType::All;
  if (_outfits.size() > (isAlone ? 1 : 2)) _outfits.resize(isAlone ? 1 : 2);
  if (IsDisplayed()) Enter();
}

void UIBlindboxStage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Enter();
}
void UIBlindboxStage::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  Leave();
}

// Both Show and OnDisplayBegin come here, in either order. Whichever is first may find no outfits
// and go; the check of _scene keeps a second call from building a second room.
void UIBlindboxStage::Enter() {
  const auto* scenes = Scenes::Instance();
  const auto stage = scenes && CharacterManager::Instance() ? Scenes::Find(scenes->avatar) : nullptr;
  if (_scene || _outfits.empty() || !stage) return;
  _scene = &VirtualScene::Instantiate<VirtualWorld::AvatarRoom>(*stage);
  // An empty skeleton id counts as humanoid. One pet is enough to change the places asked for both
  // figures.
  const bool hasPet = std::ranges::any_of(_outfits, [](auto& outfit) {
    return !outfit.SkeletonId.empty() && outfit.SkeletonId != CharacterSkeleton::HumanoidId;
  });
  for (size_t i = 0; i < _outfits.size(); ++i) {
    const auto& outfit = _outfits[i];
    const auto place = _outfits.size() > 1 ? _scene->GetPlace(int(i), hasPet) : std::nullopt;
    // Each further figure gets a z smaller by 0.01, so two at the same place don't share a depth.
    Actor actor{.Place = place.value_or(_scene->Owner().Position()) - Vector3{0, 0, 0.01f * float(i)}};
    CharacterOutfit worn{outfit.Outfit};
    if (!outfit.SkeletonId.empty()) worn.SkeletonId = outfit.SkeletonId;
    auto& character = _scene->AddCharacter(worn, {}, ImageQuality::High);
    character.SetUsualBehaviour(VirtualWorld::StandStill());
    // Nobody is seen before they come in.
    character.Owner().SetPosition(_haveComeIn ? actor.Place : Offscreen(actor.Place, i));
    actor.Character = &character;
    actor.Panel = Engine::Make<VisualElement>();
    actor.Panel->AddToClassList("box-stage__panel");
    // The lambda keeps its own copy of the outfit, so a tap doesn't depend on the loop's
    // reference.
    BindPress(*actor.Panel, [this, outfit] { Inspect(outfit); });
    Add(actor.Panel);
    _actors.push_back(std::move(actor));
  }
  if (_outfits.front().HighlightedClothingGroup != ClothingGroupType::All) _scene->FrameGacha(_scene->GachaFace());
  else if (_outfits.size() > 1) _scene->FrameGacha(_scene->GachaTwoAvatars());
  _scene->Show(AvatarShot::Gacha);
  _scene->MarkLoaded();
  _scene->SetRenderTarget(_picture);
  PlacePanels();
  // _haveComeIn is set before the first wait. So an entrance that is cut short by Leave isn't
  // played again: the next time they stand in their places from the start and go straight to
  // BeIdle.
  _entering.Run([this](Newest::Turn turn) -> Task<> {
    const bool comesIn = !std::exchange(_haveComeIn, true);
    co_await LoadMovements();
    if (comesIn) co_await Async::Delay(InitialDelay);
    if (!turn.IsNewest()) co_return;
    std::vector<Task<>> entrances;
    for (size_t i = 0; i < _actors.size(); ++i) {
      if (comesIn) entrances.push_back(ComeIn(i));
      else BeIdle(i);
    }
    for (auto& each : entrances) co_await std::move(each);
  });
}

// The routine is cancelled before the actors go, and the walks stop before the scene with their
// nodes is disposed of. A second call, as when OnDispose follows OnDisplayEnd, finds nothing left
// to do.
void UIBlindboxStage::Leave() {
  _entering.Cancel();
  for (auto& actor : _actors) {
    actor.Walk.Stop(false);
    actor.Panel->RemoveFromHierarchy();
  }
  _actors.clear();
  if (_scene) _scene->Dispose();
  _scene = {};
}

// --- What they do

// What can't be had is left out: then they walk, and stand there.
Task<> UIBlindboxStage::LoadMovements() {
  const auto load = [](Ref<const CharacterSkeleton> skeleton, std::string id) -> Task<Ref<const CharacterAnimation>> {
    try {
      co_return co_await CharacterAnimation::LoadAsync(skeleton, id);
    } catch (const Error& error) {
      Log::Error("Failed to load emote asset for {}: {}", id, error.what());
    }
    co_return nullptr;
  };
  for (size_t i = 0; i < _actors.size(); ++i) {
    const auto character = _actors[i].Character;
    // A new character may have no skeleton yet, and animations are loaded for a skeleton. This
    // asks 300 times, 10 ms apart, so about 3 seconds for each figure; after that it is skipped
    // and keeps null animations.
    for (int tries = 0; tries < 300 && character && !character->Rig().Skeleton(); ++tries) co_await Async::Delay(10);
    if (!character || !character->Rig().Skeleton()) continue;
    const auto skeleton = character->Rig().Skeleton();
    const auto& [worn, pose, entrance, isDynamic, skeletonId, highlighted] = _outfits[i];
    auto idling = co_await load(skeleton, pose ? pose->AnimationId : "idle");
    auto entering = co_await load(skeleton, entrance ? entrance->AnimationId : "walk");
    if (i >= _actors.size()) co_return;  // they have left
    _actors[i].Idle = std::move(idling);
    _actors[i].Entrance = std::move(entering);
  }
}

// Outfit, character and animation are copied out first, because _actors may be cleared during the
// waits. With DynamicEntry the figure walks in from the side while the animation loops; otherwise
// it appears in its place and plays the animation once.
Task<> UIBlindboxStage::ComeIn(size_t index) {
  const auto outfit = _outfits[index];
  const auto character = _actors[index].Character;
  const auto entrance = _actors[index].Entrance;
  if (!character) co_return;
  const float cycle = entrance ? entrance->Duration() : 1;
  const bool comesFromLeft = index == 0;
  if (outfit.DynamicEntry) {
    // A short animation is repeated in whole cycles until MinWalkTime is reached, so the walk ends
    // where a cycle ends. A cycle of 0.6 s gives ceil(1.5 / 0.6) = 3 cycles, or 1.8 s; one of 2 s
    // is played once. The lower bound of 0.1 keeps a cycle of 0 from dividing by zero.
    const float duration = cycle < MinWalkTime ? cycle * std::ceil(MinWalkTime / std::max(cycle, 0.1f)) : cycle;
    const Vector3 end = _actors[index].Place;
    character->Look(comesFromLeft ? IsoDirection::FrontRight : IsoDirection::FrontLeft);
    if (entrance) character->PlayAnimation(entrance, {.loop = true});
    _actors[index].Walk = TweenPosition(character->Owner(), Offscreen(end, index), end).Duration(duration).EaseInOutSine().Play();
    co_await Async::Delay(int(1000 * duration));
  } else {
    character->Owner().SetPosition(_actors[index].Place);
    if (outfit.Pose) character->Look(outfit.Pose->FaceDirection);
    if (entrance) character->PlayAnimation(entrance, {.loop = false});
    co_await Async::Delay(int(1000 * cycle));
  }
  if (index < _actors.size()) BeIdle(index);
}

void UIBlindboxStage::BeIdle(size_t index) {
  // The names bind by position, so they must follow the order of the fields in Actor.
  auto& [character, place, idle, entrance, panel, walk] = _actors[index];
  if (!character) return;
  // A walk still under way would move the figure again after it has been put in its place.
  walk.Stop(false);
  character->Owner().SetPosition(place);
  if (_outfits[index].Pose) character->Look(_outfits[index].Pose->FaceDirection);
  // A random starting point keeps two figures with the same animation from moving in step.
  if (idle) character->PlayAnimation(idle, {.loop = true, .normalizedTime = Engine::RandomBetween(0, 1)});
}

// Cuts the entrance short. Figures whose movements haven't been loaded are still put in place,
// without an animation.
void UIBlindboxStage::StandStill() {
  _entering.Cancel();
  for (size_t i = 0; i < _actors.size(); ++i) BeIdle(i);
}

// --- Taps

void UIBlindboxStage::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  if (_scene) Schedule([this] { PlacePanels(); }).Keep();
}

// Lays each panel over the place where its figure will stand, not where it is now, so a tap works
// there during the walk too. Enter may call this before there is a layout; OnGeometryChanged then
// makes up for it.
void UIBlindboxStage::PlacePanels() {
  const auto* eye = _scene ? _scene->Camera() : nullptr;
  const auto area = Layout();
  if (!eye || !(area.width > 0)) return;
  const auto camera = eye->Now();
  for (auto& actor : _actors) {
    // A figure counts as 2 units tall. Viewport y grows upwards but the style's top grows
    // downwards, hence 1 - head.y. In an area 600 high, feet at 0.2 and head at 0.7 give a panel
    // 300 high and 135 wide, with its top at 180.
    const auto feet = camera.WorldToViewport(actor.Place), head = camera.WorldToViewport(actor.Place + Vector3{0, 2, 0});
    const float height = (head.y - feet.y) * area.height, width = 0.45f * height;
    auto& style = actor.Panel->Style();
    style.SetLeft(feet.x * area.width - width / 2);
    style.SetTop((1 - head.y) * area.height);
    style.SetWidth(width);
    style.SetHeight(height);
  }
}

void UIBlindboxStage::Inspect(const Shop::GachaOutfit& outfit) const {
  ScheduleCommand(OpenPopup{.View = UIOutfitInspector::Instantiate(outfit.Outfit, _title),
                            .Config = PopupConfig::ExpandedBottomSheet()});
}

}  // namespace Vaziza::UI
