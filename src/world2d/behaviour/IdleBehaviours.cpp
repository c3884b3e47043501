/*
 * Builds the trees of what characters do unprompted. The idle ones are Selectors with the rarer
 * breaks first and an endless animation last: a break that falls due cancels the loop, and the
 * loop returns once the break is over.
 */
#include "world2d/behaviour/IdleBehaviours.h"

#include "avatar/CharacterAnimation.h"
#include "engine/Random.h"
#include "world/IPlayer.h"
#include "world/Room.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/characters/Character2D.h"

namespace Vaziza::VirtualWorld {

namespace {

std::unique_ptr<BehaviourNode> BreakAfter(float minimum, float maximum, CharacterAnimationType type) {
  const Animate::Choice random = [type](Character2D& self) {
    const auto animation = self.Rig().GetRandomAnimation(type);
    return animation ? animation->Name() : std::string();
  };
  auto animate = std::make_unique<Animate>(random, Animate::Options{.waitForIdleLoop = true});
  // The last argument makes the pause come first, so no break plays on arrival. A break that falls
  // due while the character faces elsewhere stays due until it faces front.
  return When(std::make_unique<Cooldown>(minimum, maximum, std::move(animate), true),
              [](Blackboard& board) { return board.Self.IsFacingFront(); });
}

// Both pauses begin in the same tick. If both breaks are due, the livelier one wins.
std::unique_ptr<BehaviourNode> Idle(std::unique_ptr<BehaviourNode> livelier, std::string idle) {
  auto all = std::make_unique<Selector>();
  all->Add(std::move(livelier));
  all->Add(BreakAfter(2, 4, CharacterAnimationType::ShortIdleBreak));
  all->Add(std::make_unique<Animate>(std::move(idle), Animate::Options{.loop = true}));
  return all;
}

}  // namespace

std::unique_ptr<BehaviourNode> IdleWithBreaks(std::string idle) {
  return Idle(BreakAfter(8, 15, CharacterAnimationType::IdleBreak), std::move(idle));
}

std::unique_ptr<BehaviourNode> IdleInNewClothes(std::string idle) {
  return Idle(BreakAfter(10, 20, CharacterAnimationType::DressUp), std::move(idle));
}

std::unique_ptr<BehaviourNode> GreetUser() {
  auto greet = std::make_unique<Animate>(
      [](auto&) -> std::string { return Engine::RandomIndex(2) ? "reaction-wave" : "reaction-wink"; }, Animate::Options{});
  auto isNear = [](Blackboard& board) {
    constexpr float range = 4;
    auto* room = board.Self.Room();
    const auto* user = room ? dynamic_cast<Character2D*>(room->LocalPlayer()) : nullptr;
    return user && Length(user->Owner().Position() - board.Self.Owner().Position()) <= range;
  };
  // Drawn when the greeting is about to start. The empty Act succeeds where the draw fails; either
  // way the toggle's run ends, so there is one draw for each approach.
  auto chance = [](auto&) { return Engine::RandomBetween(0, 1) <= 0.75f; };
  auto maybe = std::make_unique<Selector>();
  maybe->Add(When(std::move(greet), chance)).Add(std::make_unique<Act>([] {}));
  return When(std::make_unique<ConditionToggle>(std::move(maybe)), isNear);
}

// Keeps the tree occupied without an animation, and begins again when the time is up.
std::unique_ptr<BehaviourNode> StandStill() { return std::make_unique<Wait>(1000); }

}  // namespace Vaziza::VirtualWorld
