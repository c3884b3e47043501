/*
 * Keeps a table of slots through which handles find objects, and a map for lookup by instance id.
 * An object takes a slot when it is constructed and gives it back when it is destroyed. A handle
 * holds the slot's number and generation, and reads as none once the generation has moved on.
 */
#include "engine/Handle.h"

namespace Vaziza::Engine {

namespace {

struct Slot {
  Object* object = nullptr;
  uint32_t generation = 1;
};

struct Slots {
  std::vector<Slot> all = std::vector<Slot>(1);  // number 0 is none
  std::vector<uint32_t> free;
  std::unordered_map<int32_t, Object*> byId;
  int32_t lastId = 0;
};

Slots& TheSlots() {
  static auto* slots = new Slots;  // objects may outlive static variables
  return *slots;
}

}  // namespace

Object::Object() {
  auto& slots = TheSlots();
  if (slots.free.empty()) {
    _index = static_cast<uint32_t>(slots.all.size());
    slots.all.emplace_back();
  } else {
    _index = slots.free.back();
    slots.free.pop_back();
  }
  slots.all[_index].object = this;
  _generation = slots.all[_index].generation;
  _id = ++slots.lastId;
  slots.byId.emplace(_id, this);
}

Object::~Object() {
  Invalidate();
  // Given back only here, not in Invalidate: until the destructor has run, _index must still lead
  // to this object's own slot.
  TheSlots().free.push_back(_index);
}

void Object::Invalidate() {
  auto& slots = TheSlots();
  auto& slot = slots.all[_index];
  if (!std::exchange(slot.object, nullptr)) return;
  ++slot.generation;
  slots.byId.erase(_id);
}

Object* Object::WithInstanceId(int32_t id) {
  auto& objects = TheSlots().byId;
  auto found = objects.find(id);
  return found == objects.end() ? nullptr : found->second;
}

Object* Object::Find(uint32_t index, uint32_t generation) {
  auto& slot = TheSlots().all[index];
  return slot.generation == generation ? slot.object : nullptr;
}

}  // namespace Vaziza::Engine
