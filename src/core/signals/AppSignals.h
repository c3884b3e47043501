#pragma once
#include "core/signals/Types.h"

// The application, the session and the settings.
namespace Vaziza::Signals {

struct ModulesLoaded {};    // all of them
struct ModulesUnloaded {};  // all of them

struct ScreenSizeChanged {  // both sides did; for layouts there are geometry events
  int Width, Height;        // in pixels
};
struct AppPauseChanged {  // to the background, or back
  bool IsPaused;
};
struct AppFocusChanged {
  bool HasFocus;
};
struct NativeApplicationStateChanged {
  NativeApplicationState State;
};
struct LowMemoryWarning {};
struct RootGeometryChanged {};  // of the interface's root element
struct WindowCloses {           // whoever has changes that aren't saved says how to ask about them
  std::function<Task<bool>()>* MayClose;
};
struct DisplayedUIViewChanged {
  std::string Name;
};
struct UserInterfaceReady {     // the main screen's
  bool IsReady;
};

struct SessionMetadata {  // the first message of a session, with what each service tells in it
  Ref<const fbs::networking::socket::system::SessionMetadataEvent> MetaData;
  Ref<const fbs::user::Inventory> Inventory;
  Ref<const fbs::user::UserSessionMetadata> User;
  Ref<const fbs::inbox::InboxSessionMetadata> Inbox;
  Ref<const fbs::crew::CrewSessionMetadata> Crew;
  Ref<const fbs::events::EventSessionMetadata> Event;
  Ref<const fbs::room::RoomSessionMetadata> Room;
  Ref<const fbs::feed::FeedSessionMetadata> Feed;
};
struct SessionBegin {  // right after SessionMetadata
  bool FirstSession;   // of this user on this device
};
struct SessionEnd {
  bool Background = false;
  std::exception_ptr Exception{};    // what ended it, if anything did
  bool IsFailedAutoRestore = false;  // a lost connection could not be restored: a new session begins

  bool Logout() const;    // the user signed out, or was
  bool UserLeft() const;  // that, a suspension or a deletion: whoever comes next must find nothing of this user
};
struct SessionConnectionLost {  // it may still recover
  std::exception_ptr Exception;
};
struct SessionConnectionRestored {
  Ref<const Vaziza::LostConnection> LostConnection;
};
struct SwitchAccount {  // the user wants to sign in with another one
  Ref<const LoginCredentials> Credentials;
};

struct SynchronizedSettingValueChanged {  // one that other programs of this client share
  std::string Key, Value;
};
struct PerformanceSettingChanged {};  // quality, render scale, frame rates
struct SoundVolumeChanged {
  float Volume;
};
struct MusicVolumeChanged {
  float Volume;
};
struct VideoVolumeChanged {
  float Volume;
};
struct AutoTranslateVwChatsChanged {};
struct AppearanceChanged {
  bool IsDark;
};
struct PushNotificationsPermissionChanged {
  bool PermissionGranted;
};
struct PushNotificationsNativeTokenAssigned {
  std::string Token;
};

struct AlertNotificationSignal {  // to show as a notification
  std::string Message;
};
struct GenericError {  // for the main screen to show
  std::string ErrorMessage;
};

struct RegistrationStatusUpdated {
  Ref<Vaziza::RegistrationStatus> Status;
};
struct RegistrationCompleted {};
struct RegistrationLoading {};  // the scene of the first run
struct RegistrationLoaded {};
struct RegistrationUnloaded {};
struct GameLoading {};  // the main screen
struct GameLoaded {};
struct GameUnloaded {};
struct LoadingStarted {};  // the loading screen opened

}  // namespace Vaziza::Signals
