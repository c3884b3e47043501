#pragma once

namespace Vaziza {

enum class ShareContentType;

// Hands texts to other programs. A desktop has no common dialog for that: the text goes to the clipboard, where any
// program finds it, and the user is told so.
class ShareSheet {
 public:
  static void ShareText(const std::string& text, std::optional<ShareContentType> contentType = {});
  static void SendSms(const std::string& phoneNumber, const std::string& message);
};

}  // namespace Vaziza
