/*
 * Lets scripts read what a collision message carries: the other collider, its body and object, the
 * impulse, the velocity and the contact points. Everything is a getter apart from GetContact, so
 * scripts can't change a collision. Both BodyOf and NodeOf start from the other collider and give
 * null when it is missing.
 */
#include "scripting/Collision.h"

#include "bindings/physics/RaycastHit.h"
#include "engine/physics/Rigidbody.h"

namespace Vaziza::Lua {

namespace {

using Engine::ContactPoint;

Engine::Rigidbody* BodyOf(Collision& self) { return self.other ? self.other->AttachedRigidbody() : nullptr; }
Engine::Node* NodeOf(Collision& self) {
  // The body's node comes first, so a collider on a child object reports the object that carries
  // the rigidbody. Without a body, the collider's own node is given.
  if (auto* body = BodyOf(self)) return &body->Owner();
  return self.other ? &self.other->Owner() : nullptr;
}

const Bound collision = Bind<Collision>("Collision")
    .Getter<"collider", [](Collision& self) { return self.other; }>()
    .Getter<"rigidbody", &BodyOf>().Getter<"body", &BodyOf>()
    .Getter<"gameObject", &NodeOf>().Getter<"transform", [](Collision& self) { return Transform{NodeOf(self)}; }>()
    .Getter<"impulse", &Collision::impulse>().Getter<"relativeVelocity", &Collision::relativeVelocity>()
    .Getter<"contactCount", [](Collision& self) { return int(self.contacts.size()); }>()
    .Getter<"contacts", &Collision::contacts>()
    .Method<"GetContact", [](Collision& self, int index) {
      // Numbers run from 0 to contactCount - 1. Negative ones are refused before the cast to
      // size_t, which would turn them into huge indexes.
      if (index < 0 || index >= int(self.contacts.size())) throw Error("no contact has that number");
      return self.contacts[size_t(index)];
    }>()
    .Text<[](Collision&) { return "Vaziza.Collision"; }>();

// The colliders of a contact are looked up through FindCollider each time a script reads them.
const Bound contactPoint = Bind<ContactPoint>("ContactPoint")
    .Getter<"point", &ContactPoint::point>().Getter<"normal", &ContactPoint::normal>()
    .Getter<"impulse", &ContactPoint::impulse>().Getter<"separation", &ContactPoint::separation>()
    .Getter<"thisCollider", [](ContactPoint point) { return FindCollider(point.thisCollider); }>()
    .Getter<"otherCollider", [](ContactPoint point) { return FindCollider(point.otherCollider); }>()
    .Text<[](ContactPoint) { return "Vaziza.ContactPoint"; }>();

}  // namespace

}  // namespace Vaziza::Lua
