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
  Variant value(g_variant_get_child_value(answer.get(), 0));
  while (g_variant_is_of_type(value.get(), G_VARIANT_TYPE_VARIANT)) value.reset(g_variant_get_variant(value.get()));
  return value;
}

}  // namespace

bool IsDesktopDark() {
  static bool isTold = std::getenv("DBUS_SESSION_BUS_ADDRESS") != nullptr;  // or a bus would be started for it
  if (!isTold) return false;
  const auto scheme = ReadSetting("org.freedesktop.appearance", "color-scheme");
  isTold = scheme && g_variant_is_of_type(scheme.get(), G_VARIANT_TYPE_UINT32);
  return isTold && g_variant_get_uint32(scheme.get()) == 1;
}

}  // namespace Vaziza::Engine
