#pragma once
#include "core/ObjectId.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {
class NodeTemplate;
}

namespace Vaziza::VirtualWorld {

class Entity;
class Room;

// What floats over an entity and can be tapped. A component of the entity's node.
class IIndicatorBinding {
 public:
  virtual ~IIndicatorBinding() = default;
  virtual bool HasTapAction() const = 0;
  virtual std::string ClickActionLink() const = 0;  // empty: none
  virtual void Act(const Entity& entity) const = 0;  // once the user's avatar is there
};

// Whatever lives in a room and can be found, tapped, moved and removed: avatars, pets, furniture, the places on it
// where people sit, the tiles of the floor. It finds its room by itself, from where its node is in the tree.
class Entity : public Engine::Component {
 public:
  // Builds a node from the template and gives it an identity. It is in the room as soon as this returns.
  static Entity& Instantiate(const Engine::NodeTemplate& prefab, Engine::Node& parent, Vector3 worldPosition,
                             Quaternion worldRotation, ObjectId id, std::string ownerId = {});
  template <std::derived_from<Entity> T>  // without a template; called after its id, if it has one
  static T& Instantiate(Engine::Node& parent, ObjectId id = {}, std::string ownerId = {}, std::string name = {}) {
    auto& entity = parent.AddChild(std::move(name)).template Add<T>();
    entity.Identify(id, std::move(ownerId));
    return entity;
  }
  static ObjectId GenerateId() { return ObjectId::GenerateFromGuid(); }

  ObjectId Id() const { return _id; }  // empty: nobody looks for it
  const std::string& OwnerId() const { return _ownerId; }
  Entity* Parent();            // the nearest above it; may be none
  VirtualWorld::Room* Room();  // that it is in; may be none
  bool IsDisposed() const { return _isDisposed; }

  Bounds LocalBounds;
  Bounds WorldBounds() const { return {LocalBounds.center + Owner().Position(), LocalBounds.extents}; }
  Entity* GetParentEntityWithBounds();  // none if none of those above has a size

  // Whether a ray that met its bounds really hits what is seen of it; the details tell holes from what is painted.
  virtual bool RaycastMesh(const Ray&, bool /*detailed*/) { return false; }
  // Those that have one are hit in this order, however far away they are.
  virtual std::optional<int> HitOrder() const { return std::nullopt; }

  // Signs and speech bubbles follow a point over the entity.
  virtual float IndicatorHeight() const { return _indicatorHeight; }
  void SetIndicatorHeight(float height);
  void AnimateIndicatorHeight(float height, float seconds);
  Engine::Node& IndicatorTransform();
  Vector3 IndicatorCenter() { return IndicatorTransform().Position() + Vector3{0, 0.5f, 0}; }
  IIndicatorBinding* IndicatorBinding() const { return Owner().Get<IIndicatorBinding>(); }
  bool HasIndicatorAction() const {
    auto* binding = IndicatorBinding();
    return binding && binding->HasTapAction();
  }

  // Leaves the room with all entities below it. The node is gone at the end of the frame.
  void Dispose();

 protected:
  virtual void OnRoomChanged() {}
  virtual void OnDispose() {}  // while it is still in its room

  void OnStart() override { Resolve(false); }
  void OnParentChanged() override { Resolve(true); }
  void OnDestroyed() override { Leave(); }

 private:
  void Identify(ObjectId id, std::string ownerId = {});
  void Resolve(bool again);
  void Leave();

  ObjectId _id;
  std::string _ownerId;
  float _indicatorHeight = 1.5f;
  Engine::Handle<Engine::Node> _indicators;
  Engine::Handle<Entity> _parent;
  Engine::Handle<VirtualWorld::Room> _room;
  bool _isDisposed = false;
};

// The entities of a room, in the order in which they came.
class EntityCollection {
 public:
  void Add(Entity& entity);  // throws if another one has its id
  void Remove(Entity& entity);
  void DisposeAll();  // the newest first

  // None if there is none, or it is of another kind.
  template <class T = Entity>
  T* TryGet(ObjectId id) const {
    auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : dynamic_cast<T*>(found->second);
  }
  template <class T>
  std::vector<T*> OfType() const {  // a list of its own: the room may change meanwhile
    std::vector<T*> result;
    for (auto* entity : _entities) {
      if (auto* typed = dynamic_cast<T*>(entity)) result.push_back(typed);
    }
    return result;
  }
  auto begin() const { return _entities.begin(); }
  auto end() const { return _entities.end(); }
  size_t Count() const { return _entities.size(); }
  size_t Changes() const { return _changes; }  // how often somebody came or went

 private:
  std::vector<Entity*> _entities;
  std::unordered_map<ObjectId, Entity*> _byId;
  size_t _changes = 0;
};

}  // namespace Vaziza::VirtualWorld
