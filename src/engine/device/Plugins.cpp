/*
 * Holds the answers of services that a device lacks, and the pointer behind Plugins::Current.
 * Where a harmless value exists the task returns it; otherwise Miss throws a PluginError with the
 * status Missing.
 */
#include "engine/device/Plugins.h"

namespace Vaziza::Engine {

namespace {

Plugins* s_current = nullptr;

// Ends the task at once. What follows only makes a coroutine of the caller.
[[noreturn]] void Miss(std::string message) { throw PluginError(PluginError::Missing, std::move(message)); }

}  // namespace

Task<std::string> SecurityPlugin::GetAdId() { co_return "00000000-0000-0000-0000-000000000000"; }
Task<std::string> SecurityPlugin::GetAppSetId() { co_return ""; }
Task<std::string> LocalePlugin::GetGooglePlayCountryCode() { co_return ""; }
Task<VerifyAgePlugin::Result> VerifyAgePlugin::VerifyAge(std::string) { co_return Result::Error; }

Task<std::string> SnapchatLoginPlugin::Login() {
  Miss("Signing in with Snapchat is not supported on this platform");
  co_return "";
}
Task<std::vector<ContactsProviderPlugin::Contact>> ContactsProviderPlugin::GetContacts() {
  Miss("Failed to load contacts");
  co_return {};
}
Task<std::vector<std::string>> MediaPickerPlugin::PickMedia(bool) {
  Miss("Nothing here lets the user choose files");
  co_return {};
}
// Goes through the virtual PickMedia, so a subclass that overrides only that one serves both
// calls.
Task<std::vector<std::string>> MediaPickerPlugin::PickMultipleMedia(bool allowVideo) { return PickMedia(allowVideo); }
Task<> MediaStorePlugin::SaveMediaToGallery(std::string, std::string) {
  Miss("There is no gallery");
  co_return;
}
Task<std::vector<StorePlugin::Product>> StorePlugin::Register(std::vector<Definition>) {
  Miss("Nothing is sold here");
  co_return {};
}

// The object made last is the current one.
Plugins::Plugins() { s_current = this; }
Plugins::~Plugins() {
  // An older object that ends after a newer one was made must not unset the newer one.
  if (s_current == this) s_current = nullptr;
}
Plugins& Plugins::Current() {
  // Calling this before a Plugins object exists, or after the current one has ended, throws.
  if (!s_current) throw Error("there are no plug-ins");
  return *s_current;
}

}  // namespace Vaziza::Engine
