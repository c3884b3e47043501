#pragma once
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class SampleBuffer;

// What a real camera has in place of an angle, lengths in one unit. What its sensor sees from side to side fills the
// picture from side to side.
struct CameraLens {
  bool isUsed = false;
  Vector2 sensor{36, 24};
  float focalLength = 50;
  Vector2 shift{};  // of the sensor, in parts of its size
};

// Looks at its scene from where its node is, and draws it in each frame in which it is active.
class SceneCamera final : public Component {
 public:
  Camera settings;  // position and rotation are the node's
  CameraLens lens;  // while it is used, the angle in the settings is what it sees from bottom to top
  float order = 0;  // those with a higher one draw later
  bool draws = true;  // false: it only says what would be seen
  bool isSmooth = true;  // at the edges, where the quality allows it

  Camera Now() const;
  Vector2 LensShift() const;  // in parts of the picture
  void Render();  // at once, active or not

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Ref<SampleBuffer> _samples;  // while edges are smoothed
};

}  // namespace Vaziza::Engine
