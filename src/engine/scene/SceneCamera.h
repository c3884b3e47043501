#pragma once
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class SampleBuffer;

// Looks at its scene from where its node is, and draws it in each frame in which it is active.
class SceneCamera final : public Component {
 public:
  Camera settings;  // position and rotation are the node's
  float order = 0;  // those with a higher one draw later
  bool draws = true;  // false: it only says what would be seen

  Camera Now() const;
  void Render();  // at once, active or not

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Ref<SampleBuffer> _samples;  // while edges are smoothed
};

}  // namespace Vaziza::Engine
