/*
 * Passes on what an animator reports. WorldAwake connects to two of its signals: one brings
 * notices about states, which Tell sends out as script events, the other brings clip events, whose
 * function names go to Call. Both run scripts that may destroy components, this one included, so
 * they work from handles and copies taken beforehand.
 */
#include "engine/animation/Animator.h"
#include "engine/scene/ComponentClass.h"
#include "scripting/Binding.h"
#include "scripting/LuaBehaviour.h"
#include "scripting/Turn.h"

namespace Vaziza::Lua {

// Tells scripts what the animator of its node does, and calls the functions that clips name: only those of scripts on
// the same node.
class AnimationEventHandler final : public WorldBehaviour {
 public:
  using Clip = Ref<Engine::AnimationClip>;
  Vaziza::Event<const Clip&> stateEnter, stateUpdate, stateExit, stateMove, stateIk;

  void WorldAwake() override {
    // Without an animator on the node at this moment nothing is connected, and one added later
    // isn't noticed by itself.
    auto* animator = Owner().Get<Engine::Animator>();
    if (!animator) return;
    _following = animator->stateChanged.Add([this](auto& notice) { Tell(notice); });
    _listening = animator->told.Add([this](auto& event) { Call(event.functionName); });
  }

 private:
  using StateEvent = Engine::Animator::StateEvent;
  void Tell(const Engine::Animator::Notice& notice) {
    const Engine::Handle<AnimationEventHandler> self = this;  // scripts may destroy it
    // Copied, because the notice may not outlive the scripts that the first send runs.
    const auto clip = notice.clip;
    const auto layer = notice.layer;
    // The first state was there before anybody could hear of it.
    if (_entered.insert(layer).second && notice.event != StateEvent::Enter) stateEnter.SendToAll(clip);
    // Update, Move and Ik are left out once the scripts' turn is over, while Enter and Exit still
    // get through. self is tested first, since World() may not be called on a destroyed handler.
    const bool isEachFrame = notice.event != StateEvent::Enter && notice.event != StateEvent::Exit;
    if (!self || (isEachFrame && Turn::IsOver(World()))) return;
    switch (notice.event) {
      case StateEvent::Enter: return stateEnter.SendToAll(clip);
      case StateEvent::Update: return stateUpdate.SendToAll(clip);
      case StateEvent::Exit: return stateExit.SendToAll(clip);
      case StateEvent::Move: return stateMove.SendToAll(clip);
      case StateEvent::Ik: return stateIk.SendToAll(clip);
    }
  }
  void Call(const std::string& function) {
    // Collected before anything is called: a script that adds or removes components would upset a
    // loop over Components().
    std::vector<Engine::Handle<LuaBehaviour>> scripts;
    for (auto& component : Owner().Components()) {
      if (auto* script = dynamic_cast<LuaBehaviour*>(component.get())) scripts.push_back(script);
    }
    const auto name = function;
    for (auto& script : scripts) {
      // Asked right before each call, as an earlier script may have destroyed this one. The loop
      // uses only locals, so the handler itself may be gone by then.
      if (script) script->CallFunction(name);
    }
  }

  // If the first notice of layer 0 is an Update, scripts get StateEnter and then StateUpdate; the
  // next Update brings only StateUpdate.
  std::set<int> _entered;  // layers
  Connection _following, _listening;
};
COMPONENT_CLASS(AnimationEventHandler);

namespace {

const Bound handler = Bind<AnimationEventHandler, WorldBehaviour>("AnimationEventHandler")
    .Event<"StateEnter", &AnimationEventHandler::stateEnter>()
    .Event<"StateExit", &AnimationEventHandler::stateExit>()
    .Event<"StateIK", &AnimationEventHandler::stateIk>()
    .Event<"StateMove", &AnimationEventHandler::stateMove>()
    .Event<"StateUpdate", &AnimationEventHandler::stateUpdate>();

}  // namespace

}  // namespace Vaziza::Lua
