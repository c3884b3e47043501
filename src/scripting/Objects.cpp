/*
 * Gives each client object that scripts see one lasting counterpart. Push first finds the most
 * derived bound kind of an object, then looks for an entry under identity and kind, and makes one
 * if there is none alive. The entry's address is the instance id of its counterpart, which is how
 * At, Forget and Drop get from a script's value back to the entry. Entries leave through Take or
 * Clear, and their end disposes the counterpart.
 */
#include "scripting/Objects.h"

#include "scripting/ScriptEvent.h"
#include "scripting/ScriptWorld.h"

namespace Vaziza::Lua {

namespace {

// The way from a class down to what the object really is, as far as that is bound. The same for all of its class.
using Way = std::vector<const Kind*>;

// Goes depth first and keeps the first branch that fits. A kind that is only a step counts only if
// something real is found below it; otherwise it is taken off again and its next sibling is tried.
bool Descend(const Kind& from, void* object, Way& way) {
  for (auto* kind : from.derived) {
    auto* whole = kind->down ? kind->down(object) : nullptr;
    if (!whole) continue;
    way.push_back(kind);
    if (Descend(*kind, whole, way) || !kind->isStep) return true;
    way.pop_back();
  }
  return false;
}

// The way found for the first object of a type is used for all later ones of that type, so it may
// depend on nothing but the type.
const Way& FindWay(const Kind& from, void* object, const std::type_info& type) {
  static std::map<std::pair<const std::type_info*, const Kind*>, Way> ways;  // several types may have one name
  auto [found, isNew] = ways.try_emplace({&type, &from});
  if (isNew) Descend(from, object, found->second);
  return found->second;
}

void Specify(Reference& reference) {
  if (!reference.type) return;
  for (auto* kind : FindWay(*reference.kind, reference.object, *reference.type)) {
    // Each step has to go through down, since the address of a derived object can differ from that
    // of its base.
    reference.object = kind->down(reference.object);
    reference.kind = kind;
  }
}

}  // namespace

const Kind& Objects::KindOf(Reference reference) {
  Specify(reference);
  return *reference.kind;
}

Objects::Entry::~Entry() {
  // Members would end only after this body, when the reference is already disposed; so the events
  // are cleared by hand.
  events.clear();
  lm_Game_DisposeObject(reference);
}

// Climbs towards the base kinds, and the first that can tell decides. An object of which no kind
// can tell is not foreign.
bool Objects::IsForeign(const Kind& kind, void* object) const {
  for (auto* known = &kind; known && object; known = known->base) {
    if (known->isIn) return !known->isIn(_world, object);
    object = known->up ? known->up(object) : nullptr;
  }
  return false;
}

Objects::Entry& Objects::Make(Reference& reference, const std::function<ObjectRef*(int64_t)>& create) {
  auto entry = std::make_unique<Entry>();
  entry->kind = reference.kind;
  entry->object = reference.object;
  entry->identity = reference.identity;
  entry->isEngineObject = reference.engineObject != nullptr;
  entry->handle = reference.engineObject;
  for (auto* kind = reference.kind; kind; kind = kind->base) entry->isPooled |= kind->isPooled;
  if (entry->isPooled) entry->pooled = reference.owner;
  else entry->owner = std::move(reference.owner);
  // The entry is on the heap, so the address given away as its id stays valid when it moves into
  // the map and when the map grows.
  entry->reference = create(reinterpret_cast<int64_t>(entry.get()));
  auto& place = _entries[{reference.identity, reference.kind}];
  place = std::move(entry);  // one that was at this address before has gone
  return *place;
}

void Objects::Push(State* state, Reference reference) {
  if (!reference.object || (reference.engineObject && !Engine::Handle<Engine::Object>(reference.engineObject))) {
    lm_Lua_PushNil(state);
    return;
  }
  // Before the search, because the kind is part of the key: one object reached once as its base
  // and once as itself would otherwise become two values.
  Specify(reference);
  // Foreign elements are there for scripts, and answer nothing; foreign nodes are not even there.
  const auto destroyed = _destroyed.find(reference.identity);
  if ((reference.engineObject && IsForeign(*reference.kind, reference.object)) ||
      (destroyed != _destroyed.end() && !destroyed->second.expired())) {
    lm_Lua_PushNil(state);
    return;
  }
  auto found = _entries.find({reference.identity, reference.kind});
  auto* entry = found != _entries.end() && found->second->IsAlive() ? found->second.get() : nullptr;
  if (!entry) {
    entry = &Make(reference, [&](int64_t id) { return lm_Game_CreateObject(state, reference.kind->Code(), id, 0); });
  }
  lm_Game_PushObjectRef(state, entry->reference);
}

ObjectRef* Objects::Add(Reference reference, const std::function<ObjectRef*(int64_t)>& create) {
  return Make(reference, create).reference;
}

void Objects::Forget(ObjectRef* reference) {
  if (reference) Take(*reinterpret_cast<Entry*>(reference->instanceId));
}

void Objects::Destroy(Entry& entry) {
  if (_destroyed.size() >= _mostDestroyed) {
    std::erase_if(_destroyed, [](auto& each) { return each.second.expired(); });
    // If 80 of 100 remain, the next sweep comes at 160; if 30 remain, at 100 again. This way a
    // sweep doesn't follow each single addition.
    _mostDestroyed = std::max<size_t>(100, 2 * _destroyed.size());
  }
  _destroyed[entry.identity] = entry.owner;
  Take(entry);
}

bool Objects::Knows(Reference reference) const {
  Specify(reference);
  return _entries.contains({reference.identity, reference.kind});
}

std::vector<Objects::Entry*> Objects::OfKind(const Kind& kind) const {
  std::vector<Entry*> found;
  for (auto& [key, entry] : _entries) {
    if (entry->kind->Is(kind) && entry->IsAlive()) found.push_back(entry.get());
  }
  return found;
}

void Objects::Clear() {
  // The map is empty before the first entry ends, so whatever their ends call finds no
  // half-cleared map.
  auto all = std::exchange(_entries, {});
}

void Objects::Take(Entry& entry) {
  auto found = _entries.find({entry.identity, entry.kind});
  // Another entry may have taken this key since; that one has to stay.
  if (found == _entries.end() || found->second.get() != &entry) return;
  auto last = std::move(found->second);  // its end may push and drop others
  _entries.erase(found);
}

Objects::Entry* Objects::At(State* state, int index, const Kind* kind) const {
  auto code = kind ? kind->Code() : 0;
  if (kind && !code) return nullptr;  // nobody has bound it
  auto* reference = lm_Game_GetObjectRef(state, index, code);
  auto* entry = reference ? reinterpret_cast<Entry*>(reference->instanceId) : nullptr;
  return entry && entry->IsAlive() && !IsForeign(*entry->kind, entry->object) ? entry : nullptr;
}

void* Objects::Get(State* state, int index, const Kind& kind) const {
  auto* entry = At(state, index, &kind);
  return entry ? entry->kind->Cast(entry->object, kind) : nullptr;
}

void Objects::Drop(int64_t instanceId) {
  auto* entry = reinterpret_cast<Entry*>(instanceId);
  // The kept settings would go with the entry, so it stays for as long as the component lives.
  if (!entry->kept.empty() && entry->isEngineObject && entry->IsAlive()) return;
  for (auto& [name, event] : entry->events) {
    if (event.first->HasConnections() && entry->IsAlive()) return;  // somebody waits for it all the same
  }
  Take(*entry);
}

}  // namespace Vaziza::Lua
