/*
 * Answers whether a network can be used, from the native plugin if that keeps track of it and
 * otherwise from the system's list of interfaces. That list is read at most about once a second
 * and the answer is shared by all callers under a lock; CanReach lets addresses of this machine
 * through without asking.
 */
#include "net/NetworkReachability.h"

#include <ifaddrs.h>
#include <net/if.h>

#include "device/INativePluginManager.h"

namespace Vaziza {

namespace {

bool HasInterface() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return true;  // not known: the attempt will tell
  Connection end([&] { freeifaddrs(all); });
  for (auto* each = all; each; each = each->ifa_next) {
    constexpr unsigned needed = IFF_UP | IFF_RUNNING;
    // The mask includes IFF_LOOPBACK but the value compared with doesn't, so a loopback interface
    // fails the test even when it is up and running.
    bool hasAddress = each->ifa_addr && (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6);
    if (hasAddress && (each->ifa_flags & (needed | IFF_LOOPBACK)) == needed) return true;
  }
  return false;
}

}  // namespace

bool NetworkReachabilityProvider::IsNetworkReachable() {
  auto* plugins = Module::TryGet<INativePluginManager>();
  if (plugins && plugins->TracksNetworkReachability()) return plugins->IsNetworkReachable();
  static std::mutex s_lock;
  static double s_askAgain = 0;
  static bool s_isReachable = false;
  std::lock_guard guard(s_lock);
  double now = Clock::Current().Seconds();
  // Asked at 100, the next look is due at 101. If another clock then says 5, that is less than
  // 100, and it looks again at once instead of keeping the old answer for 96 seconds.
  if (now >= s_askAgain || now < s_askAgain - 1) {  // the clock may have been exchanged
    s_isReachable = HasInterface();
    s_askAgain = now + 1;
  }
  return s_isReachable;
}

bool NetworkReachabilityProvider::CanReach(std::string_view address) {
  auto begin = address.find("://");
  auto host = begin == address.npos ? address : address.substr(begin + 3);
  auto isHost = [&](std::string_view name) {
    // The name has to end where the host ends: "localhost:8080" matches, "localhost.example"
    // doesn't.
    return host.starts_with(name) &&
           (host.size() == name.size() || std::string_view(":/?").contains(host[name.size()]));
  };
  return isHost("127.0.0.1") || isHost("localhost") || isHost("[::1]") || IsNetworkReachable();
}

}  // namespace Vaziza
