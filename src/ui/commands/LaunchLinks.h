#pragma once
#include <filesystem>

namespace Vaziza {

// Links with which the system starts the program. One program runs on one folder of data: a second start hands its
// links over to the first and ends.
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
  std::vector<std::string> Take();  // those that came since the last time, the ones of the start first

 private:
  void Connect(const std::filesystem::path& folder);

  std::vector<std::string> _links;
  bool _wereHandedOver = false;
  int _socket = -1;
  std::filesystem::path _address;
};

}  // namespace Vaziza
