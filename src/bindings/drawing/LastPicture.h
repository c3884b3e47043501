#pragma once
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Lua {

// What a camera of the world drew when a script told it to. The screen is drawn anyway.
class LastPicture {
 public:
  void Draw(Engine::SceneCamera& camera);
  Engine::Picture Read() const;  // throws if there is none

 private:
  Ref<Engine::RenderTexture> _texture;
  int _frame = -1, _drawnInFrame = 0;
  bool _isDrawing = false;
};

}  // namespace Vaziza::Lua
