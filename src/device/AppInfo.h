#pragma once

namespace Vaziza {

// What this client says of itself to servers and reports. The application fills it in before it loads modules; the
// localization keeps the last two up to date. None of the texts may be empty.
struct AppInfo {
  static AppInfo& Current();

  std::string Version = "1.0.0";
  std::string BuildId = "unknown";
  std::string ProductId = "vaziza";
  std::string OS = "android";  // the family of clients that the servers count us to
  std::string VendorId;        // names this installation: at first what DeviceUtility::GetAID gives
  std::string Language = "en";
  std::optional<std::string> CountryCode;  // two capital letters
};

}  // namespace Vaziza
