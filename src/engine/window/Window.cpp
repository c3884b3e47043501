/*
 * Decides which addresses may be opened, and runs the window without a desktop, which lists
 * accepted addresses in `opened` instead of showing them.
 */
#include "engine/window/Window.h"

#include "engine/graphics/GraphicsContext.h"

namespace Vaziza::Engine {

bool CanOpenAddress(std::string_view address) {
  size_t colon = address.find(':');
  if (colon == std::string_view::npos) return false;
  auto scheme = ToLowerAscii(address.substr(0, colon));
  bool isKnown = scheme == "http" || scheme == "https" || scheme == "mailto" || scheme == "tel" ||
                 scheme == "sms";
  // `HTTPS:` passes, as the scheme was lowered first. One space, control character or DEL anywhere
  // refuses the whole address; as unsigned values, bytes above 127 do not count as control
  // characters.
  return isKnown && std::ranges::none_of(address, [](unsigned char c) { return c <= ' ' || c == 127; });
}

ManualWindow::ManualWindow(Vector2Int size, float density) {
  _state.density = density;
  Resize(size);
}

void ManualWindow::Resize(Vector2Int size) {
  _state.size = size;
  // Replaces a safe area that was set through Change().
  _state.safeArea = {0, 0, static_cast<float>(size.x), static_cast<float>(size.y)};
}

void ManualWindow::SetLandscape(bool landscape) {
  if (landscape != (_state.size.x > _state.size.y)) Resize({_state.size.y, _state.size.x});
}

bool ManualWindow::OpenAddress(const std::string& address, std::function<void()>) {
  if (!CanOpenAddress(address)) return false;
  opened.push_back(address);
  return true;
}

std::unique_ptr<GraphicsContext> ManualWindow::CreateGraphicsContext() { return GraphicsContext::WithoutWindow(); }

}  // namespace Vaziza::Engine
