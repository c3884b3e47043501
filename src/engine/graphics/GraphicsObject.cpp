/*
 * Deletes graphics objects at once on the thread that made their queue, and keeps those released
 * on other threads until Destroy or Close runs.
 */
#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza::Engine {

void GraphicsReleases::Release(GraphicsObject* object) {
  if (!IsHere()) {
    std::lock_guard guard(_lock);
    if (_open) {
      _released.push_back(object);
      return;
    }
  }
  delete object;
}

void GraphicsReleases::Destroy() {
  std::vector<GraphicsObject*> released;
  {
    // Only the swap holds the lock, so other threads can go on releasing while the destructors
    // run.
    std::lock_guard guard(_lock);
    released.swap(_released);
  }
  for (auto* object : released) delete object;
}

void GraphicsReleases::Close() {
  Destroy();
  std::lock_guard guard(_lock);
  _open = false;
  // What came in between dies without its device, as all that is still referred to.
  for (auto* object : std::exchange(_released, {})) delete object;
}

GraphicsObject::GraphicsObject(bool needsDevice) {
  if (needsDevice || GraphicsDevice::Exists()) {
    _releases = GraphicsDevice::Current()._releases;
  } else {
    // A queue of its own, closed from the start: Release then deletes on whichever thread comes
    // last.
    _releases = std::make_shared<GraphicsReleases>();
    _releases->Close();
  }
  if (!_releases->IsHere()) throw Error("graphics objects are made on the main thread");
}

}  // namespace Vaziza::Engine
