/*
 * Asks the desktop's settings portal over D-Bus whether it is dark. IsDark gives the last answer
 * at once and starts AskAsync, which leaves the blocking call to a worker. The callback runs when
 * a new answer differs from the last.
 */
#include "engine/device/DesktopLook.h"

#include <gio/gio.h>

namespace Vaziza::Engine {

namespace {

template <auto Release>
struct Releaser {
  void operator()(auto* object) const { Release(object); }
};
using Variant = std::unique_ptr<GVariant, Releaser<g_variant_unref>>;

Variant ReadSetting(const char* group, const char* name) {
  constexpr int patience = 500;  // milliseconds
  std::unique_ptr<GDBusConnection, Releaser<g_object_unref>> bus(g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
  if (!bus) return nullptr;
  Variant answer(g_dbus_connection_call_sync(
      bus.get(), "org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop", "org.freedesktop.portal.Settings",
      "Read", g_variant_new("(ss)", group, name), G_VARIANT_TYPE("(v)"), G_DBUS_CALL_FLAGS_NONE, patience, nullptr,
      nullptr));
  if (!answer) return nullptr;
  // The answer is a tuple around a variant that may hold further ones; the loop opens them until a
  // plain value is left.
  Variant value(g_variant_get_child_value(answer.get(), 0));
  while (g_variant_is_of_type(value.get(), G_VARIANT_TYPE_VARIANT)) value.reset(g_variant_get_variant(value.get()));
  return value;
}

std::optional<bool> ReadIsDark() {  // none: the desktop doesn't tell
  const auto scheme = ReadSetting("org.freedesktop.appearance", "color-scheme");
  if (!scheme || !g_variant_is_of_type(scheme.get(), G_VARIANT_TYPE_UINT32)) return std::nullopt;
  return g_variant_get_uint32(scheme.get()) == 1;
}

Task<std::optional<bool>> ReadIsDarkOn(WorkerPool& worker) {
  co_await SwitchTo(worker);
  co_return ReadIsDark();
}

}  // namespace

bool DesktopLook::IsDark() {
  (void)AskAsync();
  return _isDark;
}

Task<> DesktopLook::AskAsync() {
  // _isTold changes only after a question, so one without an answer ends the asking for good.
  if (!_isTold || _isAsking || !std::getenv("DBUS_SESSION_BUS_ADDRESS")) co_return;  // or a bus would be started for it
  _isAsking = true;
  const auto answer = co_await ReadIsDarkOn(_worker);
  _isAsking = false;
  _isTold = answer.has_value();
  const bool isDark = answer.value_or(false);
  // The new value is stored before the callback runs, so IsDark called from there already returns
  // it. No answer counts as not dark.
  if (std::exchange(_isDark, isDark) != isDark) _changed();
}

}  // namespace Vaziza::Engine
