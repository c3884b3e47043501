/*
 * Finds out whether a network is there by scanning the machine's interfaces, and publishes the
 * answer in an atomic flag. The constructor looks at once and adds a callback to the input phase,
 * which looks again when a second has passed. Naming a server looks right away too, since a local
 * one makes the scan needless.
 */
#include "engine/net/Reachability.h"

#include <ifaddrs.h>
#include <net/if.h>

#include "engine/FrameLoop.h"

namespace Vaziza::Engine {

std::atomic<bool> Reachability::s_isReachable = false;

namespace {

bool HasNetwork() {
  ifaddrs* list = nullptr;
  if (getifaddrs(&list) != 0) return false;
  bool found = false;
  for (auto* each = list; each && !found; each = each->ifa_next) {
    bool isUp = (each->ifa_flags & IFF_UP) && (each->ifa_flags & IFF_RUNNING) && !(each->ifa_flags & IFF_LOOPBACK);
    // An interface may have no address at all, so the pointer is tested before its family.
    found = isUp && each->ifa_addr && (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6);
  }
  freeifaddrs(list);
  return found;
}

}  // namespace

Reachability::Reachability() {
  Look();
  _looking = FrameLoop::Current().Add(Phase::Input, "Reachability", [this] {
    if (Clock::Current().Seconds() - _lookedAt >= 1) Look();
  });
}

void Reachability::SetServer(std::string_view address) {
  auto host = address.substr(std::min(address.find("//") + 2, address.size()));
  _isServerHere = host.starts_with("127.") || host.starts_with("localhost") || host.starts_with("[::1]");
  Look();
}

void Reachability::Look() {
  _lookedAt = Clock::Current().Seconds();
  s_isReachable = _isServerHere || HasNetwork();
}

}  // namespace Vaziza::Engine
