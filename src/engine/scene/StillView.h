#pragma once
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class SceneCamera;

// Beside a camera: as long as it rests, what never moves is a picture, drawn once and smoothly, and only the rest is
// drawn in each frame. Fine lines far away would fall into dots otherwise, and frames take half the time.
class StillView final : public Component {
 public:
  static constexpr int Layer = 8;  // of what never moves: its own, without colliders

  // Somebody has changed what is on that layer.
  void Forget() { _picture.reset(); }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct Sight {  // what the picture depends on
    Matrix4x4 view;
    Vector2Int size;
    uint64_t light = 0;
    float fogEnd = 0;
    friend bool operator==(const Sight&, const Sight&) = default;
  };
  void Prepare(SceneCamera& camera);
  void Draw(SceneCamera& camera);
  void Release();

  Sight _last;
  int _restingFor = 0;  // frames
  bool _isStanding = false;
  Ref<RenderTexture> _picture;
  std::vector<Connection> _frames;
};

}  // namespace Vaziza::Engine
