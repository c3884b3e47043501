/*
 * Passes bytes between clients and a server on this machine, and fails on demand. One thread
 * accepts clients, and each client gets a thread of its own that runs Pass with its own connection
 * to the server. The public methods only set atomics, which these threads look at between short
 * waits.
 */
#include "loopback/server/Relay.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Vaziza::Loopback {

namespace {

constexpr int Moment = 10;  // milliseconds, after which all look whether something has changed

sockaddr_in LocalAddress(uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

// send may take less than it is given, so the rest is tried again. Without MSG_NOSIGNAL, writing
// to somebody who has hung up would end the process.
bool WriteAll(int socket, std::string_view bytes) {
  while (!bytes.empty()) {
    auto written = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

}  // namespace

Relay::Relay(uint16_t serverPort, uint16_t port) : _serverPort(serverPort), _listening(socket(AF_INET, SOCK_STREAM, 0)) {
  const int isAllowed = 1;  // also where clients of the last time are still being hung up on
  setsockopt(_listening, SOL_SOCKET, SO_REUSEADDR, &isAllowed, sizeof(isAllowed));
  auto address = LocalAddress(port);
  socklen_t size = sizeof(address);
  const auto take = [&] { return bind(_listening, reinterpret_cast<sockaddr*>(&address), size) == 0; };
  // Port 0 lets the system choose, and getsockname below tells which port it became.
  if (!take()) address = LocalAddress(0), take();
  if (listen(_listening, 16) != 0 || getsockname(_listening, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
    throw Error("the relay has no port");
  }
  _port = ntohs(address.sin_port);
  _accepting = std::jthread([this] { Accept(); });
}

Relay::~Relay() {
  _ends = true;
  // The accepting thread has to end first, as it alone adds to the connections. Clearing them then
  // joins each of their threads.
  _accepting.join();
  _connections.clear();
  close(_listening);
}

void Relay::Accept() {
  while (!_ends) {
    pollfd waiting{_listening, POLLIN, 0};
    // Waiting in accept itself would keep the destructor's join from returning when no client
    // comes.
    if (poll(&waiting, 1, Moment) <= 0) continue;
    int client = accept(_listening, nullptr, nullptr);
    if (client >= 0) _connections.emplace_back([this, client] { Pass(client); });
  }
}

void Relay::Pass(int client) {
  // HangUp raises the counter, so those who hold an older number leave, and those who come later
  // stay.
  int hangUps = _hangUps;
  int server = socket(AF_INET, SOCK_STREAM, 0);
  auto address = LocalAddress(_serverPort);
  bool isOpen = connect(server, reinterpret_cast<sockaddr*>(&address), sizeof(address)) == 0;
  pollfd ends[] = {{client, POLLIN, 0}, {server, POLLIN, 0}};
  while (isOpen && !_ends && _hangUps == hangUps) {
    // Bytes that wait unread would make poll return at once, and the loop would spin.
    if (_stalls) std::this_thread::sleep_for(std::chrono::milliseconds(Moment));
    if (poll(ends, 2, Moment) <= 0 || _stalls) continue;
    for (int from : {0, 1}) {
      if (!ends[from].revents) continue;
      char buffer[1 << 16];
      auto size = recv(ends[from].fd, buffer, sizeof(buffer), 0);
      std::string_view bytes(buffer, size > 0 ? static_cast<size_t>(size) : 0);
      bool isLast = size <= 0;
      if (from == 1) _said += bytes.size();
      // With 100 left, 70 bytes pass whole and leave 30; of the next 50 only 30 pass, and the
      // connection ends. SIZE_MAX then lifts the limit for later connections. Said counts all 120.
      if (size_t left = _left; from == 1 && left != SIZE_MAX) {
        isLast |= bytes.size() >= left;
        bytes = bytes.substr(0, left);
        _left = isLast ? SIZE_MAX : left - bytes.size();
      }
      isOpen &= WriteAll(ends[1 - from].fd, bytes) && !isLast;
    }
  }
  close(client);
  close(server);
}

}  // namespace Vaziza::Loopback
