#pragma once

namespace Vaziza {

struct RichErrorButton {
  std::string Title;
  std::optional<Color> TitleColor, BackgroundColor;
  std::string Deeplink, ExternalUrl;  // where it leads, one of them
  bool IsCancel = false;              // only closes
};

// How the server wants an error to be shown.
struct RichError {
  std::string Title, Message;
  std::optional<Vaziza::Color> Color;
  std::vector<RichErrorButton> Buttons;

  RichError() = default;
  RichError(const fbs::networking::ErrorResponse& response, const fbs::networking::RichClientError& richError);
};

}  // namespace Vaziza
