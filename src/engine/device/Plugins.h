/*
 * Declares one small interface for each service, with defaults that do nothing, give a neutral
 * value or fail, and the Plugins object that owns one of each. Callers reach them through
 * Plugins::Current and call virtual methods, so a platform only overrides what it has and puts its
 * object into the matching member. Quick questions are answered directly, while those that may
 * wait for a user or a server return a Task, which reports failure as a PluginError.
 */
#pragma once
#include "engine/device/RewardedVideoPlugin.h"
#include "engine/device/StorePlugin.h"

// The phone's services, one class each. As they stand here they belong to a device without the service: they say so at
// once and leave nobody waiting. For the main thread; answers come where they were awaited. What they do with photos
// and videos is in MediaProcessor.h.
namespace Vaziza::Engine {

// These are only referred to below, so their headers can stay out of this one.
struct Picture;
class ScreenFacts;
class Window;

class PluginError : public Error {
 public:
  // The defaults that cannot give a useful answer throw Missing; the status lets a caller tell
  // that from a refusal without reading the message.
  static constexpr int Refused = -1, Missing = -3;  // what the user cancels is OperationCancelled

  PluginError(int status, std::string message) : Error(std::move(message)), status(status) {}
  const int status;
};

struct SplashScreenPlugin {
  virtual ~SplashScreenPlugin() = default;
  virtual void Finish() {}
};

struct ActivityPlugin {
  virtual ~ActivityPlugin() = default;
  virtual void MoveTaskToBack() {}
};

struct ClipboardPlugin {
  virtual ~ClipboardPlugin() = default;
  virtual void SetText(const std::string& /*text*/) {}
  // Taken by value, so that an implementation can move the bytes on instead of copying a whole
  // picture.
  virtual bool SetPicture(std::string /*png*/) { return false; }  // false: it takes none
};

struct WindowPlugin {
  virtual ~WindowPlugin() = default;
  virtual int GetStatusBarHeight() { return 0; }  // pixels
  virtual int GetBottomInsetsHeight() { return 0; }
  virtual void SetUpSystemBars() {}
  virtual void SetStatusBarStyle(bool /*isDark*/) {}
};

struct DeviceInfoPlugin {
  virtual ~DeviceInfoPlugin() = default;
  // 360 is the width of a phone. Android layouts usually count tablets from 600, so this agrees
  // with IsTablet below.
  virtual int GetSmallestScreenWidthDp() { return 360; }
  virtual std::string GetModelName() { return "unknown"; }
  virtual float GetBatteryTemperature() { return 0; }
  virtual bool IsTablet() { return false; }
  virtual bool IsEmulator() { return false; }
  virtual bool IsDarkModeEnabled() { return false; }
  // Belongs to this object: when deviceInfo is replaced, the event goes with the old plug-in, so
  // subscribe after the replacement.
  Event<> darkModeChanged;
};

struct MotionPlugin {
  virtual ~MotionPlugin() = default;
  virtual void SetEnabled(bool /*isEnabled*/) {}  // it costs power
  // None is not the same as a zero vector, which would be a real measurement.
  virtual std::optional<Vector3> GetAcceleration() { return std::nullopt; }  // in g; none without such a sensor
};

struct SecurityPlugin {
  virtual ~SecurityPlugin() = default;
  virtual Task<std::string> GetAdId();  // all zeros: the user is not tracked
  virtual Task<std::string> GetAppSetId();
  // Unlike the two above it answers at once, and a missing identifier is none instead of an empty
  // text.
  virtual std::optional<std::string> GetAndroidId() { return std::nullopt; }
};

struct SnapchatLoginPlugin {
  virtual ~SnapchatLoginPlugin() = default;
  virtual Task<std::string> Login();  // an access token
};

struct WebPlugin {
  virtual ~WebPlugin() = default;
  // The default calls failed before OpenUrl returns, so a caller must be ready for it by then. The
  // callback may be empty, hence the test.
  virtual void OpenUrl(const std::string& /*address*/, std::function<void()> failed = {}) {
    if (failed) failed();
  }
};

struct InstalledAppsPlugin {
  virtual ~InstalledAppsPlugin() = default;
  virtual std::vector<std::string> GetInstalledApps() { return {}; }
  // False means that the link was not opened, and the caller can try another way.
  virtual bool OpenIntentForLink(const std::string& /*address*/, const std::string& /*package*/) { return false; }
};

struct ContactsProviderPlugin {
  struct Contact {
    std::string identifier, name;
    std::vector<std::string> phoneNumbers;
  };
  virtual ~ContactsProviderPlugin() = default;
  // The default drops the callback and returns an empty Connection: changes are not reported, and
  // there is nothing to undo.
  virtual Connection RegisterObserver(std::function<void()> /*changed*/) { return {}; }
  virtual Task<std::vector<Contact>> GetContacts();
};

// The defaults fit together: American English at UTC with offset 0. An empty country code means
// that the country is not known.
struct LocalePlugin {
  virtual ~LocalePlugin() = default;
  virtual std::string GetCultureName() { return "en-US"; }
  virtual std::string GetLanguage() { return "en"; }
  virtual std::string GetNetworkCountryIso() { return ""; }
  virtual Task<std::string> GetGooglePlayCountryCode();
  virtual std::string GetTimezoneName() { return "UTC"; }
  // Whole hours only: a zone at +5:30 cannot be given exactly.
  virtual int GetTimezoneOffsetInHours() { return 0; }
};

struct MediaPickerPlugin {
  virtual ~MediaPickerPlugin() = default;
  virtual Task<std::vector<std::string>> PickMedia(bool allowVideo);  // paths
  // By default this is PickMedia under another name, so a picker that can return several files
  // overrides it too.
  virtual Task<std::vector<std::string>> PickMultipleMedia(bool allowVideo);
};

struct MediaStorePlugin {
  virtual ~MediaStorePlugin() = default;
  virtual Task<> SaveMediaToGallery(std::string path, std::string mimeType);
};

struct ScreenshotTrackerPlugin {
  virtual ~ScreenshotTrackerPlugin() = default;
  // As with contacts, the callback is dropped and the Connection is empty.
  virtual Connection RegisterTracker(std::function<void()> /*taken*/) { return {}; }
};

struct VerifyAgePlugin {
  // Error, which the default gives, is separate from Underage, so a check that could not be made
  // is not taken for one that the user failed.
  enum class Result { Success, Underage, Error, CannotDetermine };
  virtual ~VerifyAgePlugin() = default;
  virtual Task<Result> VerifyAge(std::string address);
};

struct AppSettingsPlugin {
  virtual ~AppSettingsPlugin() = default;
  virtual void OpenPushNotificationSettings() {}
  virtual void OpenAppDetailsSettings() {}
};

struct AppIconPlugin {
  virtual ~AppIconPlugin() = default;
  virtual void SetAppIcon(const Picture& /*icon*/) {}
};

struct AppRatingPlugin {
  virtual ~AppRatingPlugin() = default;
  // Ask this first: without a store OpenPlayStore does nothing and gives no sign of it.
  virtual bool HasStore() { return false; }
  virtual void OpenPlayStore() {}
};

// What another program of ours has left on the device.
struct PreferencesPlugin {
  // Has no defaults, since a device without such files hands out no File at all.
  struct File {
    virtual ~File() = default;
    // Returns a fallback chosen by the caller, where the getters below return none and so keep a
    // missing key apart from an empty value.
    virtual bool GetBoolean(const std::string& key, bool otherwise) = 0;
    virtual std::optional<std::string> GetString(const std::string& key) = 0;
    virtual std::optional<std::vector<std::string>> GetStringArray(const std::string& key) = 0;
    virtual void SetBoolean(const std::string& key, bool value) = 0;
  };
  virtual ~PreferencesPlugin() = default;
  // The default is null, so callers have to test the result before they use it.
  virtual std::unique_ptr<File> GetPreferences(const std::string& /*name*/) { return nullptr; }
};

// All of them, to be replaced one by one.
class Plugins {
 public:
  // Registers this object as the current one; it stays so until it ends or another is made.
  Plugins();
  ~Plugins();
  // Current gives out this object's address, so there must be no copies that callers could mistake
  // for it.
  Plugins(const Plugins&) = delete;
  static Plugins& Current();

  // Each member starts with its default, so callers need no test for null as long as nobody stores
  // null here. Assigning another plug-in destroys the one before: don't keep references to a
  // plug-in across a replacement.
  std::unique_ptr<SplashScreenPlugin> splashScreen = std::make_unique<SplashScreenPlugin>();
  std::unique_ptr<ActivityPlugin> activity = std::make_unique<ActivityPlugin>();
  std::unique_ptr<ClipboardPlugin> clipboard = std::make_unique<ClipboardPlugin>();
  std::unique_ptr<WindowPlugin> window = std::make_unique<WindowPlugin>();
  std::unique_ptr<DeviceInfoPlugin> deviceInfo = std::make_unique<DeviceInfoPlugin>();
  std::unique_ptr<MotionPlugin> motion = std::make_unique<MotionPlugin>();
  std::unique_ptr<SecurityPlugin> security = std::make_unique<SecurityPlugin>();
  std::unique_ptr<SnapchatLoginPlugin> snapchatLogin = std::make_unique<SnapchatLoginPlugin>();
  std::unique_ptr<WebPlugin> web = std::make_unique<WebPlugin>();
  std::unique_ptr<InstalledAppsPlugin> installedApps = std::make_unique<InstalledAppsPlugin>();
  std::unique_ptr<ContactsProviderPlugin> contacts = std::make_unique<ContactsProviderPlugin>();
  std::unique_ptr<LocalePlugin> locale = std::make_unique<LocalePlugin>();
  std::unique_ptr<MediaPickerPlugin> mediaPicker = std::make_unique<MediaPickerPlugin>();
  std::unique_ptr<MediaStorePlugin> mediaStore = std::make_unique<MediaStorePlugin>();
  std::unique_ptr<ScreenshotTrackerPlugin> screenshotTracker = std::make_unique<ScreenshotTrackerPlugin>();
  std::unique_ptr<VerifyAgePlugin> verifyAge = std::make_unique<VerifyAgePlugin>();
  std::unique_ptr<AppSettingsPlugin> appSettings = std::make_unique<AppSettingsPlugin>();
  std::unique_ptr<AppIconPlugin> appIcon = std::make_unique<AppIconPlugin>();
  std::unique_ptr<AppRatingPlugin> appRating = std::make_unique<AppRatingPlugin>();
  std::unique_ptr<StorePlugin> store = std::make_unique<StorePlugin>();
  std::unique_ptr<RewardedVideoPlugin> rewardedVideo = std::make_unique<RewardedVideoPlugin>();
  std::unique_ptr<PreferencesPlugin> preferences = std::make_unique<PreferencesPlugin>();
};

// Puts in what a Linux desktop has of them.
void UseDesktop(Plugins& plugins, Window& window, Ref<const ScreenFacts> screen);

}  // namespace Vaziza::Engine
