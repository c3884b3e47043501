#pragma once
#include <filesystem>

namespace Vaziza {

// Links with which the system starts the program. One program runs on one folder of data: a second start calls the
// first one, hands its links over and ends. If the first one is ending itself, the second waits for that.
//
//   LaunchLinks links({"vaziza://inbox"}, Folders::Current().persistent);
//   if (links.WereHandedOver()) return 0;
class LaunchLinks {
 public:
  // Without a folder this program is on its own.
  LaunchLinks(std::vector<std::string> links, const std::filesystem::path& folder);
  ~LaunchLinks();
  LaunchLinks(const LaunchLinks&) = delete;
  static LaunchLinks* Current();  // none in tests, and in programs that follow no links

  bool WereHandedOver() const { return _wereHandedOver; }
  bool WasCalled();                 // since the last time: the user wants to see the program
  std::vector<std::string> Take();  // those that came since the last time, the ones of the start first
  void StopListening();             // the program ends: who starts it now wants a new one

 private:
  void Connect(const std::filesystem::path& folder);
  bool Occupy(const std::filesystem::path& folder);
  void Call();
  void Receive();

  std::vector<std::string> _links;
  bool _wereHandedOver = false, _wasCalled = false;
  int _socket = -1, _lock = -1;
  std::filesystem::path _address;
};

}  // namespace Vaziza
