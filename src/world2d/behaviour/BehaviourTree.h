#pragma once
#include "engine/Routine.h"

namespace Vaziza::VirtualWorld {

class BehaviourNode;
class Character2D;
class Executor;

enum class BehaviourStatus { Success, Failure, Running, Cancelled };
enum class BehaviourPriority { VeryLow, Low, High };

// What the nodes of one tree share.
struct Blackboard {
  explicit Blackboard(Character2D& self) : Self(self) {}
  void Begin();  // a tick

  Character2D& Self;
  bool IsDirty = false;  // the tree runs again in the next frame
  int RunCount = 0;
  std::deque<BehaviourNode*> Cancelled;  // they have yet to end
  BehaviourNode* Running = nullptr;      // the deepest one of this tick
  BehaviourNode* LastRunning = nullptr;
};

// Something that a character does, or a choice among such things. It reports how that goes in every tick.
//
// A node that starts cancels what ran before, unless that leads to itself, and waits for its end: that is how a walk ends
// a dance.
class BehaviourNode {
 public:
  using Condition = std::function<bool(Blackboard&)>;

  BehaviourNode() = default;
  BehaviourNode(const BehaviourNode&) = delete;
  virtual ~BehaviourNode();

  void Run(Blackboard& blackboard);  // one tick
  BehaviourStatus Status() const { return _status; }
  bool IsDone() const { return _state == State::Done; }
  bool IsRunning() const { return _state != State::None && _state != State::Done; }
  bool IsCancelRequested() const { return _state == State::Cancelling; }
  void AddCondition(Condition condition) { _conditions.push_back(std::move(condition)); }  // for its start

  BehaviourNode* Parent = nullptr;
  BehaviourPriority Priority = BehaviourPriority::High;

 protected:
  friend class BehaviourTree;
  virtual bool DoesCancel() const { return false; }
  virtual bool CheckConditions(Blackboard& blackboard);
  virtual void Update(Blackboard&) {}  // of those that have no routine
  virtual std::optional<Engine::Routine> Begin(Blackboard&) { return std::nullopt; }
  virtual void Reset() {}  // at the end of each run
  void Request(BehaviourStatus status) { _requested = status; }

 private:
  enum class State { None, WaitingForCancel, Running, RunningAsync, Cancelling, Done };
  bool Step(Blackboard& blackboard);  // whether the next state has its turn in this tick
  void Start(Blackboard& blackboard);
  Engine::Routine Follow(Engine::Routine routine);
  bool CancelLast(Blackboard& blackboard);
  bool IsBelow(const BehaviourNode& other) const;
  bool TryEndCancelled();
  void End(BehaviourStatus status);

  std::vector<Condition> _conditions;
  State _state = State::None;
  BehaviourStatus _status = BehaviourStatus::Success, _requested = BehaviourStatus::Success;
  Blackboard* _blackboard = nullptr;  // of its last start
  bool _hasRoutine = false;
  Connection _routine;
};

// When(Make<Animate>("sit"), isAnchored)
template <class N>
std::unique_ptr<N> When(std::unique_ptr<N> node, BehaviourNode::Condition condition) {
  node->AddCondition(std::move(condition));
  return node;
}

class CompositeNode : public BehaviourNode {
 public:
  CompositeNode& Add(std::unique_ptr<BehaviourNode> node);

 protected:
  std::vector<std::unique_ptr<BehaviourNode>> _children;
};

// Does the first thing that can be done. What comes earlier interrupts what comes later.
class Selector final : public CompositeNode {
  void Update(Blackboard& blackboard) override;
};

// Does one after another, as long as they succeed.
class Sequence final : public CompositeNode {
  void Update(Blackboard& blackboard) override;
  void Reset() override { _next = 0; }
  size_t _next = 0;
};

class Decorator : public BehaviourNode {
 public:
  explicit Decorator(std::unique_ptr<BehaviourNode> child) : _child(std::move(child)) { _child->Parent = this; }

 protected:
  bool DoesCancel() const override { return true; }
  void Update(Blackboard& blackboard) override {
    _child->Run(blackboard);
    Request(_child->Status());
  }
  const std::unique_ptr<BehaviourNode> _child;
};

// Does it again only once its conditions have been false: greets each time that somebody comes.
class ConditionToggle final : public Decorator {
 public:
  using Decorator::Decorator;

 private:
  bool DoesCancel() const override { return false; }
  bool CheckConditions(Blackboard& blackboard) override;
  void Reset() override { _isToggled = true; }
  bool _isToggled = false;
};

// Does it at most every so many seconds.
class Cooldown final : public Decorator {
 public:
  Cooldown(float minimum, float maximum, std::unique_ptr<BehaviourNode> child, bool waitsFirst = false)
      : Decorator(std::move(child)), Minimum(minimum), Maximum(maximum), _end(waitsFirst ? -1 : 0) {}

  float Minimum, Maximum;

 private:
  bool CheckConditions(Blackboard& blackboard) override;
  void Reset() override;
  double _end;  // real time; below 0: it begins with the first attempt
};

// What a character does: by itself, or because somebody has told it to.
class BehaviourTree {
 public:
  BehaviourTree(Character2D& self, std::unique_ptr<BehaviourNode> usual);
  ~BehaviourTree();

  void Run();  // one tick
  // False if it does something more important. The newest of equal priority wins.
  bool Execute(std::unique_ptr<BehaviourNode> node, BehaviourPriority priority = BehaviourPriority::High);
  bool IsExecuting() const;  // what it was told, or has yet to begin it
  Blackboard& Shared() { return _blackboard; }

 private:
  Blackboard _blackboard;
  std::unique_ptr<Selector> _root;
  Executor* _executor;
  bool _wasMoving = false;
};

}  // namespace Vaziza::VirtualWorld
