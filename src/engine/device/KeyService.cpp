/*
 * Looks up the program's password in the desktop's key service, and makes and stores a random one
 * if there is none yet. One cancellable, fired by a timer, limits the lookup and the store
 * together.
 */
#include "engine/device/KeyService.h"

#include <libsecret/secret.h>
#include <openssl/rand.h>

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

namespace {

constexpr double Patience = 30;  // seconds
// Lookup and store must use the same pair, or the next start would not find what this one stored.
constexpr const char *Attribute = "application", *Application = "vaziza";
const SecretSchema Schema{
    "vaziza.Secrets", SECRET_SCHEMA_NONE, {{Attribute, SECRET_SCHEMA_ATTRIBUTE_STRING}}, 0, {}, {}, {}, {}, {}, {}, {}};

}  // namespace

std::optional<std::string> ReadPasswordOfSecrets() {
  if (!std::getenv("DBUS_SESSION_BUS_ADDRESS")) return std::nullopt;  // or a bus would be started for it
  std::shared_ptr<GCancellable> patience(g_cancellable_new(), g_object_unref);
  auto limit = Clock::Current().After(Patience, [patience] { g_cancellable_cancel(patience.get()); });

  GError* error = nullptr;
  std::optional<std::string> password;
  if (auto* found = secret_password_lookup_sync(&Schema, patience.get(), &error, Attribute, Application, nullptr)) {
    password = found;
    secret_password_free(found);
  } else if (!error) {
    std::string random(32, 0);
    if (RAND_bytes(reinterpret_cast<unsigned char*>(random.data()), 32) != 1) throw Error("there is no randomness");
    // 32 bytes become 64 hex digits, which are plain text.
    const auto made = ToHex(random);
    if (secret_password_store_sync(&Schema, SECRET_COLLECTION_DEFAULT, "Vaziza", made.c_str(), patience.get(), &error,
                                   Attribute, Application, nullptr)) {
      password = made;
    }
  }
  if (!password) LogInfo("No key service: secrets are protected by the permissions of their file alone");
  g_clear_error(&error);
  return password;
}

}  // namespace Vaziza::Engine
