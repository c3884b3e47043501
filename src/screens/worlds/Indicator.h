#pragma once
#include "scripting/WorldBehaviour.h"

namespace Vaziza::UI {

// A sign above a thing that one can tap.
class Indicator final : public Lua::WorldBehaviour {
 public:
  void WorldStart() override;

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;

 private:
  void Follow();
  std::string _picture;              // a file of the world; none: the client's own
  float _size = 0.35f, _height = 1;  // metres; how far above
  bool _interactable = true, _animated = true;
  Engine::Handle<Engine::Node> _face;  // what moves; what is tapped stands still, or the physics would follow it
  Connection _following;
};

}  // namespace Vaziza::UI
