/*
 * Binds the things that stand in a world's scene and react to players: anchors, tap handlers,
 * spawn points, indicators, the story pass and links. Most members go straight to the component.
 * Hand-written functions step in where an argument may be absent, as with the place of a tap, or
 * where a request has to pass a check of the UI service first.
 */
#include "screens/worlds/Indicator.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "world3d/StoryPassWorldComponent.h"
#include "world3d/TapHandler.h"
#include "world3d/characters/Anchor.h"
#include "world3d/characters/Character.h"

namespace Vaziza::Lua {

namespace {

using Vaziza::Anchor;

// Nodes are wrapped in a Transform on the way out and unwrapped on the way in. The positions have
// no setter, so scripts change enterFrom and exitTo instead.
const Bound anchor = Bind<Anchor, NetworkBehaviour>("Anchor")
    .Event<"Entered", &Anchor::Entered>()
    .Event<"Exited", &Anchor::Exited>()
    .Property<"enterFrom", [](Anchor& self) { return Transform{self.EnterFrom()}; },
              [](Anchor& self, Transform node) { self.SetEnterFrom(node.node); }>()
    .Getter<"enterFromPosition", [](Anchor& self) { return WorldPosition(self.EnterFromPosition()); }>()
    .Property<"exitTo", [](Anchor& self) { return Transform{self.ExitTo()}; },
              [](Anchor& self, Transform node) { self.SetExitTo(node.node); }>()
    .Getter<"exitToPosition", [](Anchor& self) { return WorldPosition(self.ExitToPosition()); }>()
    .Getter<"isOccupied", &Anchor::IsOccupied>()
    .Property<"isTappable", &Anchor::IsTappable, &Anchor::SetTappable>()
    .Getter<"occupant", &Anchor::Occupant>()
    .Stored();

// Scripts give the place, or nothing. Whoever forgets the colon hears of it in the log alone.
int Perform(State* state) {
  auto* handler = Convert<TapHandler*>::Get(state, 1);
  if (!handler) throw Error("Perform needs a tap handler");
  // No place arrives as a null pointer and goes on as nullopt. That keeps a tap without a place
  // apart from one at the origin, (0, 0, 0).
  const auto* place = Convert<Vector3>::At(state, 2);
  handler->Perform(place ? std::optional(*place) : std::nullopt);
  return 0;
}
int PushTapped(State* state) {
  // Bound by hand because the number of arguments varies, which a plain event binding would not
  // express.
  return PushEventOf(state, "Tapped", KindFor<TapHandler>, [](void* object, ScriptEvent& to) {
    return static_cast<TapHandler*>(object)->Tapped.Add([&to](const std::optional<Vector3>& place) {
      // Without a place the handlers are called with no argument at all, not with a zero vector.
      if (place) to.Fire(*place);
      else to.Fire();
    });
  });
}

const Bound tapHandler = Bind<TapHandler, WorldBehaviour>("TapHandler")
    .Raw<&PushTapped>(TypeEntry::Getters, "Tapped")
    .Property<"distance", &TapHandler::Distance, &TapHandler::SetDistance>()
    .Getter<"hasAnchors", &TapHandler::HasAnchors>()
    .Getter<"moveTarget", [](TapHandler& self) { return WorldPosition(self.MoveTarget()); }>()
    .Property<"moveTo", &TapHandler::MoveTo, &TapHandler::SetMoveTo>()
    .Method<"GetClosestAnchor", [](TapHandler& self, WorldPosition place) { return self.GetClosestAnchor(place); }>()
    .Raw<&Perform>(TypeEntry::Methods, "Perform")
    .Stored();

// This and the spawn point bring no members of their own; scripts can hold and pass them on.
const Bound indicator = Bind<UI::Indicator, WorldBehaviour>("Indicator").Stored();
const Bound spawnPoint = Bind<SpawnPoint, MonoBehaviourKind>("SpawnPoint").Stored();
// The request is a template argument, so both story pass requests share one check and still become
// plain functions that can be bound.
template <void (StoryPassWorldComponent::*request)(std::string)>
void Request(StoryPassWorldComponent& self, std::string id) {
  // If the UI service does not allow opening now, the request is dropped: no error, and no later
  // attempt.
  if (ScriptWorld::Here().Part<UI::UIService>().MayOpen()) (self.*request)(std::move(id));
}
// Only the two requests go through the check; Dispose works at any time.
const Bound storyPass = Bind<StoryPassWorldComponent, MonoBehaviourKind>("StoryPassWorldComponent")
    .Callback<"onStoryPassOnboardingFinished", &StoryPassWorldComponent::OnStoryPassOnboardingFinished>()
    .Method<"Dispose", &StoryPassWorldComponent::Dispose>()
    .Method<"RequestStoryPassOnboarding", &Request<&StoryPassWorldComponent::RequestStoryPassOnboarding>>()
    .Method<"RequestStoryPassPhoneShow", &Request<&StoryPassWorldComponent::RequestStoryPassPhoneShow>>()
    .Stored();

const Bound deepLinkExecutor = Bind<DeepLinkExecutor, WorldBehaviour>("DeepLinkExecutor").Stored();

}  // namespace

}  // namespace Vaziza::Lua
