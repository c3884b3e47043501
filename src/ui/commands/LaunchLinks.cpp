/*
 * Lets the first program on a data folder collect the links of later ones through a datagram
 * socket. The constructor tries to connect: if somebody listens, the links are sent there,
 * otherwise the program binds the socket itself. From then on WasCalled and Take drain what has
 * arrived; nothing is read between these calls.
 */
#include "ui/commands/LaunchLinks.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include "core/Log.h"

namespace Vaziza {

namespace {

constexpr size_t LongestLink = 8192;

LaunchLinks* s_current = nullptr;

// Of two programs that start at once, one has to be the first.
struct Lock {
  explicit Lock(const std::filesystem::path& file)
      : descriptor(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (descriptor >= 0) flock(descriptor, LOCK_EX);
  }
  ~Lock() {
    if (descriptor >= 0) close(descriptor);
  }
  const int descriptor;
};

}  // namespace

LaunchLinks::LaunchLinks(std::vector<std::string> links, const std::filesystem::path& folder)
    : _links(std::move(links)) {
  try {
    if (!folder.empty()) Connect(folder);
  } catch (const std::exception& error) {  // links still work at the start
    Log::Warning("LaunchLinks: no links while the program runs: {}", error.what());
  }
  if (!_wereHandedOver) s_current = this;
}

LaunchLinks::~LaunchLinks() {
  if (!_address.empty()) unlink(_address.c_str());  // first: once the socket is closed the next program takes its place
  if (_socket >= 0) close(_socket);
  if (s_current == this) s_current = nullptr;
}

LaunchLinks* LaunchLinks::Current() { return s_current; }

void LaunchLinks::Connect(const std::filesystem::path& folder) {
  auto file = (folder / "links.socket").string();
  sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
  // The path needs room for its final zero: where sun_path has 108 bytes, as on Linux, 107
  // characters fit.
  if (file.size() >= sizeof address.sun_path) throw Error("the path of the data folder is too long");
  std::ranges::copy(file, address.sun_path);
  auto* target = reinterpret_cast<const sockaddr*>(&address);

  std::filesystem::create_directories(folder);
  _socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  // Held through connect, unlink and bind: otherwise two programs could both find nobody, and the
  // second would remove the socket the first has just bound.
  Lock lock(folder / "links.lock");
  if (connect(_socket, target, sizeof address) == 0) return Call();  // somebody listens
  unlink(file.c_str());  // of a program that could not clean up
  if (fchmod(_socket, 0600) != 0 || bind(_socket, target, sizeof address) != 0) {
    throw Error(fmt::format("{}: {}", file, std::generic_category().message(errno)));
  }
  // Set only once bind has succeeded, so that Receive and the destructor leave the socket of
  // another program alone.
  _address = file;
}

// An empty message is a call without a link.
void LaunchLinks::Call() {
  _wereHandedOver = true;
  if (_links.empty()) _links.emplace_back();
  for (auto& link : _links) {
    if (send(_socket, link.data(), link.size(), MSG_NOSIGNAL) < 0) {
      Log::Warning("LaunchLinks: the running program does not answer: {}", std::generic_category().message(errno));
    }
  }
}

void LaunchLinks::Receive() {
  if (_address.empty()) return;
  char buffer[LongestLink];
  // MSG_TRUNC gives the full length even of a message that was cut: one of 9000 bytes counts as a
  // call, but its link is dropped. The loop ends when the non-blocking socket is empty.
  for (ssize_t size; (size = recv(_socket, buffer, sizeof buffer, MSG_TRUNC)) >= 0;) {
    _wasCalled = true;
    if (size > 0 && size_t(size) <= sizeof buffer) _links.emplace_back(buffer, size);
  }
}

bool LaunchLinks::WasCalled() {
  Receive();
  return std::exchange(_wasCalled, false);
}

std::vector<std::string> LaunchLinks::Take() {
  Receive();
  return std::exchange(_links, {});
}

}  // namespace Vaziza
