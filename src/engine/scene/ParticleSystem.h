#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Sparks, smoke, confetti.
class ParticleSystem : public Component {
 public:
  virtual void Play() = 0;
  virtual bool IsPlaying() const = 0;  // until the last particle is gone
  virtual void Stop() = 0;             // with all particles, at once
};

}  // namespace Vaziza::Engine
