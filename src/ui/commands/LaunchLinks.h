#pragma once
#include <filesystem>

namespace Vaziza {

// Links with which the system starts the program. One program runs on one folder of data: a second start hands its link
// over to the first and ends.
//
//   LaunchLinks links(arguments, Folders::Current().persistent);
//   if (links.WereHandedOver()) return 0;
class LaunchLinks {
 public:
  static constexpr std::string_view DeepLinkOptionName = "--deep-link";

  // The arguments without the program's name: an address, as the desktop passes it, or the option and a link.
  LaunchLinks(const std::vector<std::string>& arguments, const std::filesystem::path& folder);
  ~LaunchLinks();
  LaunchLinks(const LaunchLinks&) = delete;
  static LaunchLinks* Current();  // none in tests, and in programs that follow no links

  bool WereHandedOver() const { return _wereHandedOver; }
  std::vector<std::string> Take();  // those that came since the last time, the ones of the start first

  static std::vector<std::string> FindLinks(const std::vector<std::string>& arguments);

 private:
  void Connect(const std::filesystem::path& folder);

  std::vector<std::string> _links;
  bool _wereHandedOver = false;
  int _socket = -1;
  std::filesystem::path _address;
};

}  // namespace Vaziza
