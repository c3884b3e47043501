#pragma once
#include "engine/Handle.h"
#include "engine/scene/Node.h"

namespace Vaziza::VirtualWorld {

// A sign that tells the user where to go. It vanishes when they come into the collider beside it.
class MoveIndicator final : public Engine::Component {
 protected:
  void ReadFields(Engine::ComponentFields& fields) override;
  void OnStart() override;

 private:
  Engine::Handle<Engine::Node> _root;  // what vanishes; none: its own node
};

}  // namespace Vaziza::VirtualWorld
