#pragma once
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// A way between two points of the ground that don't touch: a bridge, a jump. Whoever comes to one end may cross it.
class NavLink : public Behaviour {
 public:
  // In the space of its node, or where others stand.
  Vector3 startPoint{0, 0, -2.5f}, endPoint{0, 0, 2.5f};
  Handle<Node> startTransform, endTransform;
  float width = 0;
  float costModifier = -1;  // below 0: that of the area
  int area = NavigationWorld::Walkable;
  int agentTypeID = 0;
  bool bidirectional = true;
  bool autoUpdate = false;  // follows its ends without being asked
  bool activated = true;  // once it is there: SetActivated

  Vector3 Start() const;
  Vector3 End() const;
  bool IsOccupied() const { return _crossing > 0; }
  void SetActivated(bool isActivated) {
    activated = isActivated;
    UpdateLink();
  }
  void UpdateLink();  // takes over where its ends are now
  void Refresh();     // and this whatever else has changed

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class NavMeshAgent;
  friend class NavigationWorld;
  Vector3 _start, _end;  // as the ground knows them
  uint32_t _number = 0;  // by which the ground knows it
  int _crossing = 0;
};

// Scripts know two kinds. Their files differ: this one has points, too.
class NavMeshLink final : public NavLink {
  void ReadFields(ComponentFields& fields) override;
};

class OffMeshLink final : public NavLink {
  void ReadFields(ComponentFields& fields) override;
};

}  // namespace Vaziza::Engine
