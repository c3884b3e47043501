#pragma once
#include "device/SettingsStore.h"

namespace Vaziza {

enum class Appearance { None, System, Dark, Light };
ENUM_NAMES(Appearance, None, System, Dark, Light)

}  // namespace Vaziza

// Who signs in on this device, and what it can show. All other settings stand beside whoever uses them:
// device/SettingsStore.h. Main thread.
namespace Vaziza::Settings {

// Who signs in, where, with what
void RemoteEnvironmentWritten(const std::string& before, const std::string& now);
void UserIdWritten(const Text& before, const Text& now);
void SessionTokenWritten(const Text& now);
SETTING(std::string, RemoteEnvironment, "Vaziza.RemoteEnvironment", "Production", {nullptr, RemoteEnvironmentWritten});
SETTING(Text, LoginUserId, ".Login.UserId", {}, {nullptr, UserIdWritten});
inline constexpr SecretSetting LoginSessionToken{".Login.SessionToken", SessionTokenWritten};
SETTING(Text, LoginUsername, ".Login.Username");
SETTING(bool, FirstUserLogin, ".Vaziza.FirstUserLogin");
inline constexpr SecretSetting DeviceId{"Vaziza.DeviceId", nullptr};  // signs in without a password
bool HasValidLoginInfo();
inline std::string GetUserIdKey() { return "Login.UserId"; }
inline std::string GetSessionTokenKey() { return "Login.SessionToken"; }
inline std::string GetRemoteEnvironmentKey() { return "Vaziza.RemoteEnvironment"; }
std::string GetEnvironmentLocalSetting(std::string_view name);
void ClearUserData();  // of a user who signed out, was suspended or deleted

inline bool PinEnabled = false, ShowEnablePinWarning = false;  // as of the session's begin

SETTING(Vaziza::Appearance, Appearance, "Vaziza.Appearance");

// Nobody asks for these yet
SETTING(Text, VendorId, "Vaziza.AmplitudeId");
SETTING(std::string, SelectedWebcam, "Vaziza.SelectedWebcam");
SETTING(bool, CachingEnabled, ".Vaziza.CachingEnabled", true);
SETTING(bool, ArtBuild, ".Vaziza.ArtBuild");
SETTING(bool, EditorLandscapeUI, "Vaziza.Developer.EditorLandscapeUI");
SETTING(bool, ShouldShowTravelIndicator, "Vaziza.ShouldShowTravelIndicator");

}  // namespace Vaziza::Settings

namespace Vaziza {

// Keeps what the server says about settings for as long as the program runs.
class SettingsModule final : public ModuleOf<SettingsModule> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
};

}  // namespace Vaziza
