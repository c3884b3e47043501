/*
 * Copies the server's description of an error dialog out of the received buffer into plain values,
 * taking the title, colour and buttons from the rich part but the message from the response around
 * it.
 */
#include "net/RichError.h"

namespace Vaziza {

using flatbuffers::GetString;

namespace {

std::optional<Color> Convert(const fbs::misc::Color* color) {
  // An absent colour stays absent, to be told apart from black.
  if (!color) return std::nullopt;
  return ToColor(Color32{color->r(), color->g(), color->b(), color->a()});
}

}  // namespace

RichError::RichError(const fbs::networking::ErrorResponse& response, const fbs::networking::RichClientError& richError)
    : Title(GetString(richError.title())), Message(GetString(response.message())), Color(Convert(richError.color())) {
  if (!richError.buttons()) return;
  for (auto* button : *richError.buttons()) {
    Buttons.push_back({GetString(button->title()), Convert(button->title_color()), Convert(button->background_color()),
                       GetString(button->deeplink()), GetString(button->external_url()), button->is_cancel()});
  }
}

}  // namespace Vaziza
