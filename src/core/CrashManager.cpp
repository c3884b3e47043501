/*
 * Hands log lines and metadata to the registered handlers through one shared Hub. Load starts
 * listening to Log, AddHandler drops what comes outside Load and Unload, and Unload stops the
 * listening and empties the list.
 */
#include "core/CrashManager.h"

namespace Vaziza {

namespace {

struct Hub {
  std::mutex lock;
  bool loaded = false;
  std::vector<Ref<ICrashReportHandler>> handlers;
  Connection listening;
};

Hub& TheHub() {
  static auto* hub = new Hub;
  return *hub;
}

void ForEach(const std::function<void(ICrashReportHandler&)>& action) {
  std::unique_lock guard(TheHub().lock);
  // Copied so that the handlers run without the lock: one that logs from SetMetaData comes back
  // here and would lock the mutex twice.
  auto handlers = TheHub().handlers;
  guard.unlock();
  for (auto& handler : handlers) action(*handler);
}

}  // namespace

void CrashManager::Load() {
  auto& hub = TheHub();
  std::lock_guard guard(hub.lock);
  hub.loaded = true;
  hub.listening = Log::ListenToLines([](LogLevel level, std::string_view message) {
    ForEach([&](ICrashReportHandler& handler) { handler.Log(level, message); });
  });
}

void CrashManager::Unload() {
  auto& hub = TheHub();
  hub.listening.Close();
  // Declared before the guard, so the references are released after the lock is.
  std::vector<Ref<ICrashReportHandler>> handlers;
  std::lock_guard guard(hub.lock);
  hub.loaded = false;
  handlers.swap(hub.handlers);
}

void CrashManager::AddHandler(Ref<ICrashReportHandler> handler) {
  std::lock_guard guard(TheHub().lock);
  if (TheHub().loaded) TheHub().handlers.push_back(std::move(handler));
}

void CrashManager::EndAppStartup() {
  ForEach([](ICrashReportHandler& handler) { handler.EndAppStartup(); });
}

void CrashManager::SetMetaData(std::string_view key, std::string_view value) {
  ForEach([&](ICrashReportHandler& handler) { handler.SetMetaData(key, value); });
}

}  // namespace Vaziza
