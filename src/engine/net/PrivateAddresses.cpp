/*
 * Tells whether an address or a host lies in a private, local or otherwise special range, for IPv4
 * and IPv6. Both public tests come down to IsPrivate, which takes IPv4 in host byte order. They
 * don't consult the switch that Refuse sets; callers ask AreRefused themselves.
 */
#include "engine/net/PrivateAddresses.h"

#include <arpa/inet.h>
#include <netinet/in.h>

namespace Vaziza::Engine::PrivateAddresses {

namespace {

std::atomic<bool> s_areRefused = false;

bool IsPrivate(uint32_t address) {
  // Equal leading bits cancel out. For 12 bits, 0xAC140101 ^ 0xAC100000 is 0x00040101, and shifted
  // by 20 it is 0: inside. `bits` must be at least 1, as a shift by 32 is undefined.
  auto isIn = [&](uint32_t net, int bits) { return (address ^ net) >> (32 - bits) == 0; };
  return isIn(0, 8) || isIn(0x0A000000, 8) || isIn(0x7F000000, 8) || isIn(0xA9FE0000, 16) || isIn(0xAC100000, 12) ||
         isIn(0xC0A80000, 16);
}

bool IsPrivate(const in6_addr& address) {
  auto* bytes = address.s6_addr;
  const auto last = uint32_t(bytes[12]) << 24 | uint32_t(bytes[13]) << 16 | uint32_t(bytes[14]) << 8 | bytes[15];
  if (IN6_IS_ADDR_V4MAPPED(&address) || IN6_IS_ADDR_V4COMPAT(&address)) return IsPrivate(last);
  // The eight bytes not listed are zero and compared as well.
  constexpr uint8_t translated[12] = {0, 0x64, 0xFF, 0x9B};  // of networks that have the new kind alone
  if (std::equal(std::begin(translated), std::end(translated), bytes)) return IsPrivate(last);
  return IN6_IS_ADDR_UNSPECIFIED(&address) || IN6_IS_ADDR_LOOPBACK(&address) || IN6_IS_ADDR_LINKLOCAL(&address) ||
         (bytes[0] & 0xFE) == 0xFC;
}

// It looks names up by itself, and often stands in the user's own network.
bool HasProxy() {
  for (auto* name : {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"}) {
    if (const char* value = std::getenv(name); value && *value) return true;
  }
  return false;
}

}  // namespace

// The environment is read at this call only.
void Refuse(bool refuse) { s_areRefused = refuse && !HasProxy(); }
bool AreRefused() { return s_areRefused; }

bool Contain(const sockaddr& address) {
  if (address.sa_family == AF_INET) {
    return IsPrivate(ntohl(reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr));
  }
  return address.sa_family == AF_INET6 && IsPrivate(reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
}

bool ContainHost(std::string_view host) {
  if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
  const std::string text(host);
  in_addr old{};
  in6_addr address{};
  if (inet_pton(AF_INET, text.c_str(), &old) == 1) return IsPrivate(ntohl(old.s_addr));
  if (inet_pton(AF_INET6, text.c_str(), &address) == 1) return IsPrivate(address);
  // Other names pass here, and OpenSocket judges what they resolve to.
  return !host.contains('.') || host.ends_with(".local");
}

}  // namespace Vaziza::Engine::PrivateAddresses
