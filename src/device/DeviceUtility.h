#pragma once

namespace Vaziza {

// What the operating system tells of the device and does for the looks of the program. These answers are those of a
// desktop with Linux; another platform, or the application that owns the window, puts its own object in their place.
class Device {
 public:
  using Text = std::optional<std::string>;

  virtual ~Device() = default;
  static Device& Current();
  static void SetCurrent(std::unique_ptr<Device> device);  // none: the desktop

  virtual std::string OperatingSystem();   // in words, with its version
  virtual std::string Model();
  virtual std::string Name();              // which its user gave it
  virtual std::string UniqueIdentifier();  // the same in every run of this user on this device
  virtual Vector2Int ScreenSize() { return {}; }  // in pixels

  virtual float GetBatteryTemperature() { return 0; }  // without a battery
  virtual bool IsTablet() { return true; }  // large enough for a layout in landscape
  virtual bool IsEmulator() { return false; }
  virtual bool IsDarkModeEnabled() { return false; }
  virtual void SetStatusBarStyle(bool) {}
  virtual Text GetAndroidId() { return {}; }
  virtual Task<Text> GetAdId();  // may take for ever: the user is asked
  virtual Task<Text> GetAppSetId();
};

class DeviceUtility {
 public:
  static float GetBatteryTemperature() { return Device::Current().GetBatteryTemperature(); }
  static bool IsTablet() { return Device::Current().IsTablet(); }
  static bool IsEmulator() { return Device::Current().IsEmulator(); }
  static Task<Device::Text> GetGAID();  // for advertisers; none if the user does not let them follow
  static Task<Device::Text> GetASID() { return Device::Current().GetAppSetId(); }
  static std::string GetAID();        // the Android id, or else the unique identifier
  static std::string GetDeviceId();   // the vendor id
  static Device::Text GetIDFV() { return {}; }  // those of another family of devices
  static Device::Text GetIDFA() { return {}; }
  static std::string_view Platform() { return "Android"; }  // the family of clients that the servers count us to
};

class NativeSystemAppearance {
 public:
  static bool IsDark() { return Device::Current().IsDarkModeEnabled(); }
  static void ChangeStatusBarStyle(bool darkAppearance) { Device::Current().SetStatusBarStyle(darkAppearance); }
};

}  // namespace Vaziza
