#pragma once

namespace Vaziza {

// What a world's scripts want to know from the client's servers. The client has questions of its own, and the session
// sends one after the other: so only a few of a world's are under way, and those that wait go with the world.
class ScriptRequests {
 public:
  explicit ScriptRequests(int atOnce = 4) : _atOnce(atOnce) {}
  ScriptRequests(const ScriptRequests&) = delete;
  void Ask(std::function<Task<>()> ask);  // nobody hears of one that fails

 private:
  static constexpr int Most = 10'000;
  Task<> Work();

  const int _atOnce;
  std::deque<std::function<Task<>()>> _waiting;
  int _underWay = 0;
  Ref<int> _life = std::make_shared<int>();
};

}  // namespace Vaziza
