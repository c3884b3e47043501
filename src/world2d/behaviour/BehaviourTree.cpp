/*
 * Runs a character's tree of behaviours, one tick at a time. A tick starts at the root Selector,
 * which tries the Executor, holding what the character was told, before its usual behaviour. The
 * nodes of a tree share a Blackboard: it remembers the deepest node that ran in the last tick, so
 * that a node about to start can cancel it, and it queues the cancelled ones until they have
 * ended. A routine goes on between ticks; the tick merely looks whether it has finished.
 */
#include "world2d/behaviour/BehaviourTree.h"

#include "core/Log.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "world2d/characters/Character2D.h"

namespace Vaziza::VirtualWorld {

// IsDirty is cleared before the nodes run, so that a request for another run made during this tick
// still counts. LastRunning climbs from a node that has ended to its nearest running ancestor.
void Blackboard::Begin() {
  IsDirty = false;
  LastRunning = std::exchange(Running, nullptr);
  while (LastRunning && !LastRunning->IsRunning()) LastRunning = LastRunning->Parent;
}

// --- Nodes

BehaviourNode::~BehaviourNode() {
  // The blackboard holds bare pointers, and the Executor destroys nodes in the middle of a tick,
  // so a node strikes itself out.
  if (!_blackboard) return;
  std::erase(_blackboard->Cancelled, this);
  if (_blackboard->Running == this) _blackboard->Running = nullptr;
  if (_blackboard->LastRunning == this) _blackboard->LastRunning = nullptr;
}

void BehaviourNode::Run(Blackboard& blackboard) {
  _blackboard = &blackboard;
  while (Step(blackboard)) {
  }
  // Children return from their own Run before their parent gets here, so the deepest running node
  // is the one recorded.
  if (IsRunning() && !blackboard.Running) blackboard.Running = this;
}

bool BehaviourNode::Step(Blackboard& blackboard) {
  switch (_state) {
    case State::None:
    case State::Done:
      // Conditions count for the start alone: a node already running goes on when they turn false.
      if (!CheckConditions(blackboard)) {
        _status = _requested = BehaviourStatus::Failure;
        return false;
      }
      if (DoesCancel() && CancelLast(blackboard)) {
        _state = State::WaitingForCancel;
        _status = _requested = BehaviourStatus::Running;
      } else {
        Start(blackboard);
      }
      return true;
    case State::WaitingForCancel:
      if (blackboard.Cancelled.empty()) {
        Start(blackboard);
        return true;
      }
      break;
    case State::Running:
      Update(blackboard);
      if (_requested == BehaviourStatus::Running) break;
      End(_requested);
      return false;
    case State::RunningAsync:
      if (_hasRoutine) break;
      End(_requested == BehaviourStatus::Running ? BehaviourStatus::Success : _requested);
      return false;
    case State::Cancelling: break;
  }
  _status = BehaviourStatus::Running;
  return false;
}

void BehaviourNode::End(BehaviourStatus status) {
  _status = _requested = status;
  _state = State::Done;
  Reset();
}

void BehaviourNode::Start(Blackboard& blackboard) {
  _state = State::Running;
  auto routine = Begin(blackboard);
  if (!routine) return;
  // Both are set before the routine is run: should it finish inside that call, the false that
  // Follow writes would otherwise be overwritten, and the node would wait for ever.
  _state = State::RunningAsync;
  _hasRoutine = true;
  _routine = Engine::RunRoutine(Follow(std::move(*routine)));
}

Engine::Routine BehaviourNode::Follow(Engine::Routine routine) {
  try {
    co_await std::move(routine);
  } catch (const std::exception&) {  // the character goes on living
    Log::Error("Behaviour: {}", Describe(std::current_exception()));
    _requested = BehaviourStatus::Failure;
  }
  if (_status == BehaviourStatus::Running) {
    _requested = _state == State::Cancelling ? BehaviourStatus::Cancelled : BehaviourStatus::Success;
  }
  _status = _requested;
  Reset();
  _hasRoutine = false;
  // The node is still RunningAsync or Cancelling here. A tick has to move it to Done, so one is
  // asked for.
  _blackboard->IsDirty = true;
}

bool BehaviourNode::CheckConditions(Blackboard& blackboard) {
  return std::ranges::all_of(_conditions, [&](auto& condition) { return condition(blackboard); });
}

bool BehaviourNode::IsBelow(const BehaviourNode& other) const {
  for (auto* above = Parent; above; above = above->Parent) {
    if (above == &other) return true;
  }
  return false;
}

// Whether something has to end first.
bool BehaviourNode::CancelLast(Blackboard& blackboard) {
  // Climbs from the last running node to the first ancestor shared with this one. If an Animate
  // ran in a Cooldown of the usual Selector and a Move starts in the Executor, then Animate,
  // Cooldown and that Selector are cancelled, in this order; the root above both stays.
  if (blackboard.LastRunning != this) {
    for (auto* node = blackboard.LastRunning; node && !IsBelow(*node); node = node->Parent) {
      if (!node->IsRunning() || node->IsCancelRequested()) continue;
      // This is a mark and no more: a routine runs on until it ends by itself.
      node->_state = State::Cancelling;
      blackboard.Cancelled.push_back(node);
    }
  }
  return !blackboard.Cancelled.empty();
}

bool BehaviourNode::TryEndCancelled() {
  if (IsCancelRequested() && _hasRoutine) return false;
  End(BehaviourStatus::Cancelled);
  return true;
}

// --- Those that choose

CompositeNode& CompositeNode::Add(std::unique_ptr<BehaviourNode> node) {
  node->Parent = this;
  _children.push_back(std::move(node));
  return *this;
}

void Selector::Update(Blackboard& blackboard) {
  // Begins with the first child in each tick, so an earlier one gets its chance while a later one
  // is running.
  for (auto& child : _children) {
    child->Run(blackboard);
    if (child->Status() != BehaviourStatus::Failure) return Request(child->Status());
  }
  Request(BehaviourStatus::Failure);
}

void Sequence::Update(Blackboard& blackboard) {
  for (; _next < _children.size(); ++_next) {
    _children[_next]->Run(blackboard);
    if (_children[_next]->Status() != BehaviourStatus::Success) return Request(_children[_next]->Status());
  }
  Request(IsCancelRequested() ? BehaviourStatus::Cancelled : BehaviourStatus::Success);
}

// Does what it was told last, and forgets all that has ended.
class Executor final : public CompositeNode {
 public:
  // While a High walk is running, a Low node is refused, and destroyed on return, but another High
  // one is accepted and goes to the front.
  bool Execute(std::unique_ptr<BehaviourNode> node, BehaviourPriority priority) {
    for (auto& child : _children) {
      const bool isNext = child == _children.front() && !child->IsDone();  // it may have been told in this frame
      if ((child->IsRunning() || isNext) && child->Priority > priority) return false;
    }
    node->Priority = priority;
    node->Parent = this;
    _children.insert(_children.begin(), std::move(node));
    return true;
  }
  bool IsEmpty() const { return _children.empty(); }

 private:
  void Update(Blackboard& blackboard) override {
    if (_children.empty()) return Request(BehaviourStatus::Failure);
    auto* current = _children.front().get();
    if (!current->IsDone()) current->Run(blackboard);
    // What it has been told meanwhile lies before it, and has its turn next.
    const auto told = std::ranges::find(_children, current, &std::unique_ptr<BehaviourNode>::get);
    const bool hasNext = told != _children.begin();
    Request(hasNext ? BehaviourStatus::Running : current->Status());
    // The sweep begins at the current node, because those before it have not begun and would count
    // as not running. Cancelled ones stay alive until their routine has ended.
    _children.erase(std::remove_if(told, _children.end(), [](auto& child) { return !child->IsRunning(); }), _children.end());
    if (_children.empty()) Request(BehaviourStatus::Success);
  }
};

// --- Those that hold one other

bool ConditionToggle::CheckConditions(Blackboard& blackboard) {
  // A finished run sets _isToggled. From then on the answer is false, even in the tick that finds
  // the conditions false and clears it; the next time they hold, the node may start.
  const bool areTrue = Decorator::CheckConditions(blackboard);
  if (!_isToggled) return areTrue;
  _isToggled = areTrue;
  return false;
}

bool Cooldown::CheckConditions(Blackboard& blackboard) {
  // With a pause of 2 to 4 seconds, a first attempt at second 10 fails and puts the start at 12 to
  // 14. Later pauses count from the end of a run.
  if (_end < 0) {
    Reset();
    return false;
  }
  return Engine::FrameLoop::Current().Time().realNow >= _end && Decorator::CheckConditions(blackboard);
}

void Cooldown::Reset() { _end = Engine::FrameLoop::Current().Time().realNow + Engine::RandomBetween(Minimum, Maximum); }

// --- The tree

BehaviourTree::BehaviourTree(Character2D& self, std::unique_ptr<BehaviourNode> usual)
    : _blackboard(self), _root(std::make_unique<Selector>()) {
  auto executor = std::make_unique<Executor>();
  _executor = executor.get();
  _root->Add(std::move(executor)).Add(std::move(usual));
}
// Destructors of nodes still write to the blackboard, so the nodes must go while it exists.
BehaviourTree::~BehaviourTree() { _root.reset(); }

void BehaviourTree::Run() {
  constexpr int attempts = 5;
  _blackboard.Begin();
  // Children were queued before their parents and end in that order. The first whose routine is
  // still running holds up the rest.
  while (!_blackboard.Cancelled.empty() && _blackboard.Cancelled.front()->TryEndCancelled()) {
    _blackboard.Cancelled.pop_front();
  }
  // When the last thing it was told has ended, the root succeeds and runs again at once, so the
  // usual behaviour begins in the same tick. The limit stops a tree whose nodes succeed
  // immediately from looping for ever.
  for (int i = 0; i < attempts; ++i) {
    _root->Run(_blackboard);
    if (_blackboard.Self.IsDisposed()) return;
    if (_root->Status() == BehaviourStatus::Running) break;
  }
  const bool isMoving = _blackboard.Self.IsMoving();
  if (std::exchange(_wasMoving, isMoving) && !isMoving) _blackboard.Self.OnMoveFinished();
  ++_blackboard.RunCount;
}

bool BehaviourTree::Execute(std::unique_ptr<BehaviourNode> node, BehaviourPriority priority) {
  const bool isAccepted = _executor->Execute(std::move(node), priority);
  _blackboard.IsDirty |= isAccepted;
  return isAccepted;
}
bool BehaviourTree::IsExecuting() const { return !_executor->IsEmpty(); }

}  // namespace Vaziza::VirtualWorld
