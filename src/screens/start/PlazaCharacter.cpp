/*
 * Drives one person on the plaza through a cycle: idle, wait, emote, walk to an open place,
 * perhaps sit there and get up again. OnUpdate counts a timer down and starts the next state, Walk
 * moves the feet frame by frame, and changes of seat run as routines that wait for animations.
 * They share the position, the size and the current place, which Stand carries over to the scene
 * node, so it has to follow a change of them. Being selected halts the cycle.
 */
#include "screens/start/PlazaCharacter.h"

#include <nlohmann/json.hpp>

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Async.h"
#include "device/PerformanceSettings.h"
#include "engine/Random.h"
#include "engine/scene/Renderer.h"
#include "screens/start/PlazaManager.h"
#include "screens/start/PlazaScene.h"
#include "world2d/AvatarManager.h"

namespace Vaziza::Plaza {

namespace {

constexpr float Height = 290;      // of people, in pixels where the size is 1
constexpr float WalkSpeed = 95;    // at which the feet stand still on the ground
constexpr float SeatedFeet = 80;   // below the seat
constexpr Vector2 StepFromSeat{44, 100};

float Draw(Vector2 range) { return Engine::RandomBetween(range.x, range.y); }

}  // namespace

// Depth falls back to the y of At, which therefore has to be declared before it. Without "walks",
// or with null there, Walks is true.
Place::Place(const Json& json)
    : At(GetValue<Vector2>(json, "at")),
      Size(GetValue<float>(json, "size", 1)),
      Depth(GetValue<float>(json, "depth", At.y)),
      Looks(GetValue<std::string>(json, "looks") == "front-left" ? IsoDirection::FrontLeft : IsoDirection::FrontRight),
      IsSeat(!GetValue<std::string>(json, "seat").empty()),
      Walks(GetBool(json, "walks", true) || Member(json, "walks").is_null()) {}

// A seat at {500, 600} of size 0.5 that looks front right gives {522, 650}: 44 and 100, halved.
// For other places it is At itself.
Vector2 Place::WayTo() const {
  if (!IsSeat) return At;
  return At + Vector2{Looks == IsoDirection::FrontLeft ? -StepFromSeat.x : StepFromSeat.x, StepFromSeat.y} * Size;
}

PlazaCharacter::PlazaCharacter(PlazaCreatorRoom& room, const Place& place, Vaziza::Outfit outfit)
    : _room(room), _place(&place), _walks(place.Walks), _outfit{std::move(outfit)}, _at(place.At), _size(place.Size) {}

void PlazaCharacter::OnCreated() {
  auto& shadow = Owner().AddChild("Shadow");
  // A little further back than the body, so that it is drawn behind it.
  shadow.SetLocalPosition({0, 0, 0.01f});
  _shadow = &shadow.Add<Engine::SpriteRenderer>();
  _shadow->SetSprite(_room.Picture("shadow"));
  _body = &Owner().AddChild("Body");
  _rig = &CharacterRig::Instantiate(*this, {.hasShadow = false}, nullptr, PerformanceSettings::PlazaWorldRenderQuality);
  _rig->SetForceFrontDuringFrontOnlyAnimations(true);
  Stand();
  _rig->Look(_place->Looks);
  if (_place->IsSeat) {
    Sit();
  } else {
    Idle();
    // Has to follow Idle, which draws a time of its own.
    _stateTimer = Engine::RandomBetween(0, 3);  // they don't all begin at once
  }
}

Engine::SceneCamera* PlazaCharacter::BillboardCamera() const { return _room.Camera(); }

float PlazaCharacter::Height() const { return Plaza::Height * _size; }

// At {100, 400} with size 1 this is 116 wide and goes from y 110 to 408, 8 pixels below the feet.
// On a seat the feet are lower than _at.
Rect PlazaCharacter::Bound() const {
  const float feet = _at.y + (_state == CharacterState::Sitting ? SeatedFeet * _size : 0);
  return {_at.x - Height() * 0.2f, feet - Height(), Height() * 0.4f, Height() + 8};
}

void PlazaCharacter::Stand() {
  const bool isOnSeat = _state == CharacterState::Sitting || IsChangingSeat();
  // The exact comparison works because Walk and Slide end by assigning the target itself. On the
  // way to a place its depth doesn't count yet.
  const float depth = isOnSeat || _at == _place->At ? std::max(_place->Depth, _at.y) : _at.y;
  const bool isNearest = _state == CharacterState::Selected;
  Owner().SetLocalPosition(_room.ToScene(_at, isNearest ? PlazaCreatorRoom::Nearest : PlazaCreatorRoom::DepthOf(depth)));
  Owner().SetLocalScale({_size, _size, 1});
  _shadow->Owner().SetActive(!isOnSeat);
}

void PlazaCharacter::SetOutfit(Vaziza::Outfit outfit) {
  _outfit = {std::move(outfit)};
  _rig->SetOutfitDirty();
}

void PlazaCharacter::SetVisibility(float visibility) {
  Owner().SetActive(visibility > 0);
  _rig->Properties().SetColor(Engine::Material::MainColorId(), {1, 1, 1, visibility});
  _shadow->SetColor({1, 1, 1, visibility});
}

void PlazaCharacter::SetSelected(bool selected) {
  _rig->SetQuality(selected ? ImageQuality::Ultra : PerformanceSettings::PlazaWorldRenderQuality);
  // Halfway onto a seat nobody can stand, so the feet go back to the ground before it. This must
  // precede the change of _state, which IsChangingSeat reads.
  if (IsChangingSeat()) _at = _place->WayTo();
  // Otherwise the routine would go on and overwrite the state set below.
  _changingSeat.Close();
  if (selected) {
    _state = CharacterState::Selected;
    _rig->Look(IsoDirection::FrontRight);
    _rig->PlayAnimation("reaction-wave", {.onCompleted = [self = Engine::Handle(this)] {
                          if (self && self->_state == CharacterState::Selected) {
                            self->_rig->PlayAnimation("idle", {.loop = true});
                          }
                        }});
    Stand();
  } else if (_place->IsSeat && _at == _place->At) {
    // Who is still exactly on the seat sits again; who was picked while walking or changing seats
    // idles where the feet are.
    Sit();
  } else {
    Idle();
  }
}

void PlazaCharacter::Turn() { _rig->Look(Clockwise(_rig->FacingDirection())); }

void PlazaCharacter::Idle() {
  _state = CharacterState::Idle;
  _stateTimer = Draw(PlazaManager::Tuning().idleTimeRange);
  _rig->PlayAnimation("idle", {.loop = true});
  Stand();
}

void PlazaCharacter::OnUpdate() {
  if (_state == CharacterState::Selected) return;
  const float seconds = Engine::FrameLoop::Current().Time().delta;
  _stateTimer -= seconds;
  if (_state == CharacterState::Moving) return Walk(seconds);
  if (_stateTimer > 0) return;
  switch (_state) {
    case CharacterState::Idle:
      _state = CharacterState::WaitingToEmote;
      _stateTimer = PlazaManager::Tuning().delayWhenIdleToEmoteTime;
      break;
    case CharacterState::WaitingToEmote: PlayRandomEmote(); break;
    case CharacterState::Emoting: _walks ? Move() : Idle(); break;
    case CharacterState::Sitting:
      // Who doesn't walk stays seated, with a timer that has run out and has no effect.
      if (_walks) _changingSeat = Engine::RunRoutine(GetUp());
      break;
    default: break;
  }
}

void PlazaCharacter::PlayRandomEmote() {
  _state = CharacterState::Emoting;
  // Keeps OnUpdate from moving on while the emote loads and plays; its end sets the real delay.
  _stateTimer = std::numeric_limits<float>::max();
  const auto& emotes = Module::Get<VirtualWorld::AvatarManager>().PlazaItems().EmoteIds;
  const auto& name = emotes[Engine::RandomIndex(emotes.size())];
  Async::Run([self = Engine::Handle(this), name]() -> Task<> {
    const auto emote = co_await CharacterAnimation::LoadAsync(Module::Get<ICharacterManager>().HumanoidSkeleton(), name);
    // During the load the character may have been destroyed or selected.
    if (!self || self->_state != CharacterState::Emoting) co_return;
    self->_rig->PlayAnimation(emote, {.onCompleted = [self] {
                                if (!self || self->_state != CharacterState::Emoting) return;
                                self->_rig->PlayAnimation("idle", {.loop = true});
                                self->_stateTimer = Draw(PlazaManager::Tuning().delaytoMoveAfterEmoteRange);
                              }});
  });
}

void PlazaCharacter::Move() {
  const auto* place = _room.FindOpenPlace(*this);
  if (!place) return Idle();
  // Set before the first step, so that FindOpenPlace counts the target as taken at once.
  _place = place;
  _state = CharacterState::Moving;
  const auto way = place->WayTo() - _at;
  const bool isRight = way.x > 0, isFront = way.y > 0;
  _rig->Look(isFront ? (isRight ? IsoDirection::FrontRight : IsoDirection::FrontLeft)
                     : (isRight ? IsoDirection::BackRight : IsoDirection::BackLeft));
  // A way of {100, 20} has slope 0.2 and is walked sideways, {100, 30} diagonally, {20, 100}
  // vertically. The 1 avoids a division by zero.
  const float slope = std::abs(way.y) / std::max(std::abs(way.x), 1.0f);
  _rig->PlayAnimation(slope < 0.25f ? "walk" : slope > 1.5f ? "walk-vertical" : "walk-diagonal", {.loop = true});
  Stand();
}

// What is further away is smaller, and slower.
void PlazaCharacter::Walk(float seconds) {
  const auto way = _place->WayTo() - _at;
  const float length = Length(way), step = WalkSpeed * _size * seconds;
  // Also catches a way of length 0, by which the lines below would divide.
  if (length <= step) {
    _at = _place->WayTo();
    _size = _place->Size;
    _rig->Look(_place->Looks);
    if (!_place->IsSeat) return Idle();
    _changingSeat = Engine::RunRoutine(SitDown());
    return;
  }
  _at = _at + way * (step / length);
  // Takes the same share of what is left as the step does, so the size fits when the feet arrive.
  _size += (_place->Size - _size) * step / length;
  Stand();
}

// --- Seats

void PlazaCharacter::Sit() {
  _state = CharacterState::Sitting;
  _stateTimer = Draw(PlazaManager::Tuning().sitTimeRange);
  _rig->Look(_place->Looks);
  _rig->PlayAnimation("sit-idle", {.loop = true});
  Stand();
}

Engine::Routine PlazaCharacter::SitDown() {
  _state = CharacterState::SittingDown;
  co_await Play("sit-IN");
  // Play starts the animation when called, not when awaited, so the body slides while it plays.
  // The last part waits for both.
  const auto isDown = Play("sit-LOOP");
  co_await Slide(_place->At, 0.466f);
  co_await isDown;
  co_await Play("sit-OUT");
  Sit();
}

Engine::Routine PlazaCharacter::GetUp() {
  // Has to change before the first wait, or OnUpdate would find the sitter's timer run out again
  // and start another routine.
  _state = CharacterState::GettingUp;
  co_await Play("sit-stand-IN");
  const auto isUp = Play("sit-stand-LOOP");
  co_await Slide(_place->WayTo(), 0.533f);
  co_await isUp;
  co_await Play("sit-stand-OUT");
  Move();
}

Engine::Routine PlazaCharacter::Slide(Vector2 to, float seconds) {
  const auto from = _at;
  for (float part = 0; part < 1; part += Engine::FrameLoop::Current().Time().delta / seconds) {
    _at = Lerp(from, to, part);
    Stand();
    co_await Engine::NextFrame();
  }
  // The last part drawn is below 1, and Stand and SetSelected compare positions exactly.
  _at = to;
  Stand();
}

Engine::Routine::Wait PlazaCharacter::Play(const char* animation) {
  // Shared, because the animation may end after the waiting routine has been closed.
  auto isDone = std::make_shared<bool>(false);
  _rig->PlayAnimation(animation, {.onCompleted = [isDone] { *isDone = true; }});
  return Engine::Until([isDone] { return *isDone; });
}

}  // namespace Vaziza::Plaza
