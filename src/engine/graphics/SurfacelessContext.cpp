/*
 * Makes an OpenGL ES 3 context through EGL that has no surface at all. The constructor leaves it
 * current on the calling thread, and `Close` undoes everything, both for the destructor and for a
 * constructor that fails halfway.
 */
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "engine/graphics/GraphicsContext.h"

namespace Vaziza::Engine {

namespace {

// Draws in memory alone: no screen, no window system, and Mesa's software renderer where there is no hardware.
class SurfacelessContext final : public GraphicsContext {
 public:
  SurfacelessContext() {
    PrepareDriver();
    _display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!eglInitialize(_display, nullptr, nullptr)) throw Error("there is no graphics device without a window");
    eglBindAPI(EGL_OPENGL_ES_API);
    // The surface type must be given as 0: EGL otherwise asks for configurations that can draw to
    // windows.
    const EGLint wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    if (eglChooseConfig(_display, wanted, &config, 1, &count) && count > 0) {
      _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, version);
    }
    if (_context == EGL_NO_CONTEXT || !eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, _context)) {
      // The destructor doesn't run when the constructor throws, so this has to clean up.
      Close();
      throw Error("the graphics device has no OpenGL ES 3");
    }
  }
  ~SurfacelessContext() override { Close(); }

  bool HasDisplay() const override { return false; }
  void Present() override {}

 private:
  void Close() {
    // The context is released first, because EGL puts off destroying one that is still current.
    eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (_context != EGL_NO_CONTEXT) eglDestroyContext(_display, _context);
    eglTerminate(_display);
    eglReleaseThread();
  }

  EGLDisplay _display = EGL_NO_DISPLAY;
  EGLContext _context = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<GraphicsContext> GraphicsContext::WithoutWindow() { return std::make_unique<SurfacelessContext>(); }

}  // namespace Vaziza::Engine
