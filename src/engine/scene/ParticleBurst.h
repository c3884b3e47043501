#pragma once
#include "engine/scene/NodeTemplate.h"

namespace Vaziza::Engine {

// Soft dots that fly out of the node, fall and fade, facing whatever camera sees them. Its nodes have a ParticleSystem
// and, where there is a screen, a Renderer, whose properties may tint them all.
class ParticleBurst final : public NodeTemplate {
 public:
  int count = 24;
  float duration = 0;            // seconds from the first to the last that comes out
  float lifetime = 0.8f;         // seconds that each may last
  float speed = 2, gravity = 3;  // in world units; negative gravity lets them rise
  float size = 0.15f;            // across
  std::vector<Color> colors;     // in turns; none: white

 protected:
  void ReadFields(DataReader& fields) override;
  void Build(Node& node) const override;
};

}  // namespace Vaziza::Engine
