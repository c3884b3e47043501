/*
 * Ties entities to the room and parent entity they find above them in the node tree, and takes
 * them out again. Instantiate builds the node, places it and then calls Identify, which files the
 * entity in its room through Resolve. Parent and Room look again while they have no result.
 * Dispose runs Leave, which disposes of what is below first, and then destroys the node.
 */
#include "world/Entity.h"

#include "core/tween/Tween.h"
#include "engine/scene/Collider.h"
#include "engine/scene/NodeTemplate.h"
#include "world/Room.h"

namespace Vaziza::VirtualWorld {

namespace {

// Begins at the parent node, so an entity on the node itself is not taken for its own parent.
Entity* ParentOf(const Engine::Node& node) {
  auto* parent = node.Parent();
  return parent ? parent->GetAbove<Entity>() : nullptr;
}

}  // namespace

Entity& Entity::Instantiate(const Engine::NodeTemplate& prefab, Engine::Node& parent, Vector3 worldPosition,
                            Quaternion worldRotation, ObjectId id, std::string ownerId) {
  auto& node = prefab.Instantiate(parent);
  auto* entity = node.Get<Entity>();
  if (!entity) {
    node.Destroy();
    throw Error(fmt::format("the template '{}' builds no entity", prefab.Name()));
  }
  node.SetPosition(worldPosition);
  node.SetRotation(worldRotation);
  entity->Identify(id, std::move(ownerId));
  return *entity;
}

void Entity::Identify(ObjectId id, std::string ownerId) {
  // The id has to be set before Resolve, since the room's collection files the entity under it.
  _id = id;
  _ownerId = std::move(ownerId);
  if (!id.IsEmpty()) Owner().SetName(id.ToString());
  try {
    Resolve(false);
  } catch (...) {  // its id is taken
    Owner().Destroy();
    throw;
  }
}

Entity* Entity::Parent() {
  if (!_parent) Resolve(true);
  return _parent.Get();
}

Room* Entity::Room() {
  if (!_room) Resolve(true);
  return _room.Get();
}

// Without "again" an entity that has a room is left as it is. If the room turns out to be the
// same, only the parent is updated and those below are not visited.
void Entity::Resolve(bool again) {
  if (_isDisposed || (!again && _room)) return;
  auto* parent = ParentOf(Owner());
  _parent = parent;
  auto* room = parent ? parent->Room() : Owner().GetAbove<VirtualWorld::Room>();
  if (_room == room) return;
  if (_room) _room->RemoveEntity(*this);
  // Stays null until Add has succeeded: if the id is taken, Add throws and the entity does not
  // claim a room that never accepted it.
  _room = nullptr;
  if (room) {
    room->Entities().Add(*this);
    _room = room;
  }
  // Those below it come along.
  for (auto& child : Owner().Children()) {
    child->ForEachBelow<Entity>([](Entity& entity) { entity.Resolve(true); }, true);
  }
  OnRoomChanged();
}

// Skips ancestors whose bounds have no extent, and gives null if none is left.
Entity* Entity::GetParentEntityWithBounds() {
  auto* entity = Parent();
  while (entity && entity->LocalBounds.extents == Vector3()) entity = entity->Parent();
  return entity;
}

void Entity::SetIndicatorHeight(float height) {
  _indicatorHeight = height;
  if (_indicators) IndicatorTransform();
}

void Entity::AnimateIndicatorHeight(float height, float seconds) {
  if (Approximately(height, _indicatorHeight)) return;
  TweenOf<&Entity::_indicatorHeight, &Entity::SetIndicatorHeight>(*this, height).Duration(seconds).AutoStop().Play();
}

Engine::Node& Entity::IndicatorTransform() {
  if (!_indicators) _indicators = &Owner().AddChild("Indicators");
  auto* box = Owner().Get<Engine::BoxCollider>();
  const Vector3 center = box ? box->LocalBounds().center : Vector3();
  _indicators->SetLocalPosition({center.x, IndicatorHeight(), center.z});
  return *_indicators;
}

void Entity::Leave() {
  // Set first, so that a call from within OnDispose returns here and Resolve no longer files the
  // entity in a room.
  if (std::exchange(_isDisposed, true)) return;
  Tween::Stop(*this);
  // Collected before anything is disposed of, as that destroys nodes of the tree being walked. An
  // entity may go along with one above it; its handle is then empty and is skipped.
  std::vector<Engine::Handle<Entity>> below;
  for (auto& child : Owner().Children()) {
    child->ForEachBelow<Entity>([&](Entity& entity) { below.emplace_back(&entity); }, true);
  }
  for (auto& entity : below) {
    if (entity) entity->Dispose();
  }
  Guarded([this] { OnDispose(); });
  if (_room) _room->RemoveEntity(*this);
}

void Entity::Dispose() {
  if (_isDisposed) return;
  Leave();
  Owner().Destroy();
}

// Entities with an empty id are listed but not indexed, so there can be many. The index is tried
// first, so a duplicate id throws before the list changes.
void EntityCollection::Add(Entity& entity) {
  if (!entity.Id().IsEmpty() && !_byId.emplace(entity.Id(), &entity).second) {
    throw Error(fmt::format("entity '{}' with id '{}' already exists in the collection", entity.Owner().Name(),
                            entity.Id().ToString()));
  }
  _entities.push_back(&entity);
  ++_changes;
}

void EntityCollection::Remove(Entity& entity) {
  ++_changes;
  // The pointer is compared too, so an entity refused for a duplicate id cannot remove the
  // rightful holder.
  if (auto found = _byId.find(entity.Id()); found != _byId.end() && found->second == &entity) _byId.erase(found);
  const auto last = std::find(_entities.rbegin(), _entities.rend(), &entity);  // the newest go first
  if (last != _entities.rend()) _entities.erase(std::next(last).base());
}

void EntityCollection::DisposeAll() {
  // Disposing of one entity can take others with it, hence the check for empty. The count taken at
  // the start ends the loop even if disposal adds new entities.
  for (size_t count = _entities.size(); count > 0 && !_entities.empty(); --count) _entities.back()->Dispose();
}

}  // namespace Vaziza::VirtualWorld
