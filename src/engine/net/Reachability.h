#pragma once

namespace Vaziza::Engine {

// Whether this machine has a network. Looks now and then, in the frames; the answer is a flag that any thread may read.
class Reachability {
 public:
  Reachability();
  static bool IsReachable() { return s_isReachable; }
  // A server on this machine can be reached without any network.
  void SetServer(std::string_view address);

 private:
  void Look();

  static std::atomic<bool> s_isReachable;
  bool _isServerHere = false;
  double _lookedAt = 0;
  Connection _looking;
};

}  // namespace Vaziza::Engine
