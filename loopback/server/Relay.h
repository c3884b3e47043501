#pragma once
#include <thread>

namespace Vaziza::Loopback {

// Stands between a client and a server on this machine and passes on what they say, until it is told to fail.
class Relay {
 public:
  explicit Relay(uint16_t serverPort, uint16_t port = 0);  // any other, if that one is taken
  ~Relay();

  uint16_t Port() const { return _port; }
  size_t Said() const { return _said; }           // by the server so far, in bytes
  void CutAfter(size_t bytes) { _left = bytes; }  // of what the server says from now on; then both are hung up on
  void HangUp() { ++_hangUps; }                   // on all who are connected
  void Stall(bool stalls) { _stalls = stalls; }   // nothing passes, nobody is told

 private:
  void Accept();
  void Pass(int client);

  const uint16_t _serverPort;
  uint16_t _port = 0;
  int _listening;
  std::atomic<size_t> _left = SIZE_MAX, _said = 0;
  std::atomic<int> _hangUps = 0;
  std::atomic<bool> _stalls = false, _ends = false;
  std::vector<std::jthread> _connections;
  std::jthread _accepting;
};

}  // namespace Vaziza::Loopback
