#include "commands/LaunchLinks.h"

#include <fcntl.h>
#include <linux/sockios.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <thread>

#include "core/Log.h"

namespace Vaziza {

namespace {

constexpr size_t LongestLink = 8192;

LaunchLinks* s_current = nullptr;

void Close(int& descriptor) {
  if (descriptor >= 0) close(std::exchange(descriptor, -1));
}

void Rest() { std::this_thread::sleep_for(std::chrono::milliseconds(10)); }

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
  StopListening();
  Close(_lock);
  if (s_current == this) s_current = nullptr;
}

void LaunchLinks::StopListening() {
  if (!_address.empty()) unlink(_address.c_str());
  _address.clear();
  Close(_socket);
}

LaunchLinks* LaunchLinks::Current() { return s_current; }

void LaunchLinks::Connect(const std::filesystem::path& folder) {
  std::filesystem::create_directories(folder);
  int opened = open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
  const Connection closing([&] { Close(opened); });
  const auto file = (folder / "links.socket").string();
  sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
  // Addresses are short, paths may be long.
  std::ranges::copy(fmt::format("/proc/self/fd/{}/links.socket", opened), address.sun_path);
  auto* target = reinterpret_cast<const sockaddr*>(&address);
  _socket = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const auto isLate = [end = std::chrono::steady_clock::now() + std::chrono::seconds(10)] {
    return std::chrono::steady_clock::now() > end;
  };
  while (true) {
    if (connect(_socket, target, sizeof address) == 0) {
      Call();
      // Whoever has crashed or is about to end still takes calls for a while, but reads none.
      for (int unread = 0; ioctl(_socket, SIOCOUTQ, &unread) == 0 && unread > 0 && !isLate();) Rest();
      _wereHandedOver = connect(_socket, target, sizeof address) == 0;
      if (_wereHandedOver) return;
      constexpr sockaddr nobody{.sa_family = AF_UNSPEC, .sa_data = {}};
      connect(_socket, &nobody, sizeof nobody);  // or it would listen to that one alone
    }
    if (Occupy(folder)) break;
    if (isLate()) throw Error("another program neither answers nor ends");
    Rest();  // it has just started, or is about to end
  }
  unlink(file.c_str());  // of a program that could not clean up
  if (fchmod(_socket, 0600) != 0 || bind(_socket, target, sizeof address) != 0) {
    throw Error(fmt::format("{}: {}", file, std::generic_category().message(errno)));
  }
  _address = file;
}

// The system gives the folder free when this program has ended, however it does.
bool LaunchLinks::Occupy(const std::filesystem::path& folder) {
  if (_lock < 0) _lock = open((folder / "links.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  return _lock < 0 || flock(_lock, LOCK_EX | LOCK_NB) == 0;
}

// An empty message is a call without a link.
void LaunchLinks::Call() {
  for (auto& link : _links.empty() ? std::vector<std::string>(1) : _links) {
    if (send(_socket, link.data(), link.size(), MSG_NOSIGNAL) < 0) {
      Log::Warning("LaunchLinks: the running program does not answer: {}", std::generic_category().message(errno));
    }
  }
}

void LaunchLinks::Receive() {
  if (_address.empty()) return;
  char buffer[LongestLink];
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
