/*
 * Draws a camera into a texture when a script asks, and reads that texture's pixels back. Read
 * throws until a Draw has made the texture.
 */
#include "bindings/drawing/LastPicture.h"

#include "engine/FrameLoop.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Lua {

void LastPicture::Draw(Engine::SceneCamera& camera) {
  constexpr int mostInFrame = 4;
  if (_isDrawing) throw Error("a camera is drawing");
  const int frame = int(Engine::FrameLoop::Current().Time().frame);
  if (std::exchange(_frame, frame) != frame) _drawnInFrame = 0;
  // The fifth call in a frame throws; a new frame number starts the count again.
  if (++_drawnInFrame > mostInFrame) throw Error("cameras have drawn enough in this frame");
  if (!Engine::GraphicsDevice::Exists()) return;
  _isDrawing = true;
  // Clears the mark on the early return and on an error too, or no later Draw would get through.
  const Connection end([this] { _isDrawing = false; });
  auto now = camera.Now();
  const auto size = now.PixelSize();
  if (size.x < 1 || size.y < 1) return;
  if (!_texture || _texture->Size() != size) _texture = Engine::RenderTexture::Create(size.x, size.y, true);
  // The texture has just the size of the camera's part, measured before this, so the copy fills
  // all of it.
  now.target = _texture;
  now.viewport = {0, 0, 1, 1};
  camera.Owner().GetScene().Draw(now);
}

Engine::Picture LastPicture::Read() const {
  if (!_texture) throw Error("no camera of this world has drawn a picture: Camera.Render does");
  Engine::TargetScope target(_texture);
  return Engine::GraphicsDevice::Current().ReadPixels();
}

}  // namespace Vaziza::Lua
