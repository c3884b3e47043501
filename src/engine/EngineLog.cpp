#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

using Listener = std::function<void(LogKind, std::string_view)>;

struct Listeners {
  std::mutex lock;
  std::shared_ptr<const std::vector<std::shared_ptr<const Listener>>> list =
      std::make_shared<const std::vector<std::shared_ptr<const Listener>>>();
};

Listeners& All() {
  static auto* listeners = new Listeners;  // logging must work to the very end
  return *listeners;
}

thread_local bool t_writing = false;

}  // namespace

void WriteLog(LogKind kind, std::string_view text) noexcept {
  if (t_writing) return;  // a listener that logs would go round for ever
  t_writing = true;
  try {
    constexpr std::string_view marks[] = {"", "warning: ", "error: ", "exception: "};
    fmt::print(kind == LogKind::Info ? stdout : stderr, "{}{}\n", marks[static_cast<int>(kind)], text);
    if (kind == LogKind::Info) std::fflush(stdout);
    std::unique_lock guard(All().lock);
    auto listeners = All().list;
    guard.unlock();
    for (auto& listener : *listeners) (*listener)(kind, text);
  } catch (...) {
    // Whoever logs, a destructor perhaps, must not fail for it.
  }
  t_writing = false;
}

Connection ListenToLog(Listener listener) {
  auto entry = std::make_shared<const Listener>(std::move(listener));
  auto change = [](auto edit) {
    std::lock_guard guard(All().lock);
    auto list = *All().list;
    edit(list);
    All().list = std::make_shared<const std::vector<std::shared_ptr<const Listener>>>(std::move(list));
  };
  change([&](auto& list) { list.push_back(entry); });
  return Connection([entry, change] { change([&](auto& list) { std::erase(list, entry); }); });
}

}  // namespace Vaziza::Engine
