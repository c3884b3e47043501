#pragma once

namespace Vaziza {

namespace Engine {
struct Picture;
}
enum class ShareContentType;

// Hands texts and pictures to other programs. A desktop has no common dialog for that: they go to the clipboard, where
// any program finds them, and the user is told so.
class ShareSheet {
 public:
  static void ShareText(const std::string& text, std::optional<ShareContentType> contentType = {});
  static Task<> SharePicture(Ref<const Engine::Picture> picture);
  static void SendSms(const std::string& phoneNumber, const std::string& message);
};

}  // namespace Vaziza
