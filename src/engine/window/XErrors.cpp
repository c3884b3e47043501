#include "engine/window/XErrors.h"

#include "engine/EngineLog.h"

#include <X11/Xlib.h>  // last: its macros are called like much of ours

namespace Vaziza::Engine {

void LiveWithXErrors() {
  XSetErrorHandler([](Display* display, XErrorEvent* error) {
    char text[256];
    XGetErrorText(display, error->error_code, text, sizeof text);
    LogWarning(fmt::format("the display refused request {}: {}", error->request_code, text));
    return 0;
  });
}

}  // namespace Vaziza::Engine
