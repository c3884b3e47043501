#pragma once

namespace Vaziza {

// What a world's scripts want to know from the client's servers. The client has questions of its own, and the session
// sends one after the other: so only a few of a world's are under way, and those that wait go with the world. They are
// asked in the user's name, and servers may count: some hundred come quickly, for boards that name many people, and
// then a few a second. What is answered without the servers doesn't count.
class ScriptRequests {
 public:
  explicit ScriptRequests(int atOnce = 4, double aSecond = 5) : _atOnce(atOnce), _aSecond(aSecond) {}
  ScriptRequests(const ScriptRequests&) = delete;
  // Nobody hears of one that fails. Those that the user waits for come before all others.
  void Ask(std::function<Task<>()> ask, bool isUrgent = false);

 private:
  static constexpr int Most = 10'000;
  static constexpr double Quickly = 300;
  Task<> Work();
  bool TakeTurn();

  const int _atOnce;
  const double _aSecond;
  double _turns = Quickly, _lastTurn = 0;
  std::deque<std::function<Task<>()>> _waiting;
  int _underWay = 0;
  Ref<int> _life = std::make_shared<int>();
};

// For what LoadDescriptors answers, which makes one question of all that are wanted at the same time, and for what the
// client knows already.
struct ItemRequests : ScriptRequests {
  ItemRequests() : ScriptRequests(100, 1e6) {}
};

}  // namespace Vaziza
