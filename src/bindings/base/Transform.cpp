/*
 * Binds the place of a node in its scene: position, rotation, scale, parent and children, and the
 * tweens that move them. The scene has a root node that scripts must not see, so parents pass
 * through ParentOf, which hides it. For top objects a local position therefore means one in the
 * world, and the world's VirtualOffset is added or taken off between script and engine. Most
 * values that scripts set pass through Finite before they reach the node. A Transform is only a
 * node pointer, so null stands for no parent.
 */
#include "base/VectorMath.h"
#include "bindings/base/Finite.h"
#include "core/tween/TweenScene.h"
#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

// Says whose axes a movement or turn follows: those of the world, or those of the object as it is
// turned now.
enum class Space { World, Self };
ENUM_NAMES(Space, World, Self)

namespace {

using Engine::Node;
using Q = Quaternion;

// For scripts the top objects of a scene have no parent; here it is the scene's own node.
Transform ParentOf(Transform self) {
  // Both a missing parent and the scene's root come out as null, so callers need one test for "top
  // object".
  auto* parent = self->Parent();
  return {parent && !ScriptWorld::Here().IsRoot(*parent) ? parent : nullptr};
}
// All refusals come before the first change. No parent means the active scene's root, which
// DetachChildren uses: each call takes the front child away, so its loop comes to an end.
void SetParent(Transform self, Transform parent, bool keepsWorld) {
  auto& world = ScriptWorld::Here();
  if (world.IsRoot(*self.node)) throw Error("a scene has no parent");
  if (!parent && !world.Active()) throw Error("there is no scene to go to");
  auto& target = parent ? *parent.node : world.Active()->Root();
  // Hanging a node below itself or its own descendant would close a ring, and walks such as RootOf
  // and HierarchyCount would not end.
  if (target.IsBelow(*self.node) || &target == self.node) throw Error("nothing stands below itself");
  RequireNodes(world, 0, &target);
  // Has to be read before the move, while the old parents still count.
  const Vector3 size = self->LossyScale();
  self->SetParent(target, keepsWorld);
  if (!keepsWorld) return;
  const Vector3 now = self->LossyScale(), scale = self->LocalScale();
  const auto fit = [](float own, float before, float after) {
    // With a local scale of 2, a world size of 2 before and 6 after the move, the new scale is 2 *
    // (2 / 6), about 0.67, which brings the size back to 2. Each axis is fitted by itself.
    const float fitting = own * (before / after);
    // A size of 0 after the move makes the quotient infinite or no number; the scale then stays as
    // it is.
    return std::isfinite(fitting) ? fitting : own;  // below what has no size nothing fits
  };
  self->SetLocalScale({fit(scale.x, size.x, now.x), fit(scale.y, size.y, now.y), fit(scale.z, size.z, now.z)});
}
// Climbs until ParentOf gives null, so the result is the top object and not the scene's hidden
// root. A top object is its own root.
Transform RootOf(Transform self) {
  while (auto parent = ParentOf(self)) self = parent;
  return self;
}

// Scripts may ask what is gone for its local position, and move it: that is a line in the log, and no error of theirs.
Transform Alive(const OrNil<Transform>& self) {
  // Two cases are caught: no value at all, and a transform whose node is null.
  if (!self || !*self) throw Error("the transform is gone");
  return *self;
}

// What has no parent has its place in the world.
Vector3 LocalPosition(OrNil<Transform> any) {
  const auto self = Alive(any);
  // The offset is taken off again for top objects: with an offset of (1000, 0, 0), a node at
  // (1003, 2, 0) is at (3, 2, 0) for the script.
  return ParentOf(self) ? self->LocalPosition() : self->Position() - ScriptWorld::Here().VirtualOffset;
}
// The counterpart of the subtraction in LocalPosition. Setter and tweens both use it, so that what
// a script writes is what it reads back.
Vector3 InScene(Vector3 position) { return Finite(position) + ScriptWorld::Here().VirtualOffset; }
void SetLocalPosition(OrNil<Transform> any, Vector3 position) {
  const auto self = Alive(any);
  if (ParentOf(self)) self->SetLocalPosition(Finite(position));
  else self->SetPosition(InScene(position));
}

Vector3 Direction(Transform self, Vector3 axis) { return self->Rotation() * axis; }
void Rotate(Transform self, Quaternion by, Space space) {
  // The order decides the axes: a turn on the right happens in the object's own, a turn on the
  // left in those of the world. The product is checked, so a bad angle changes nothing.
  self->SetRotation(Finite(space == Space::Self ? self->Rotation() * by : by * self->Rotation()));
}
void Translate(Transform self, Vector3 by, Space space) {
  // For Self the step is turned along with the object, but not scaled: turned 90 degrees about Y,
  // a step of (0, 0, 1) goes to (1, 0, 0) in the world.
  self->SetPosition(Finite(self->Position() + (space == Space::Self ? self->Rotation() * by : by)));
}
void TranslateRelative(Transform self, Vector3 by, Transform other) {
  // Follows the axes of another object; without one, the step is taken along those of the world.
  self->SetPosition(Finite(self->Position() + (other ? other->Rotation() * by : by)));
}
void LookAt(Transform self, Vector3 point, Vector3 up) {
  // Takes the way from the object to the point, so the position must be set before this is called.
  self->SetRotation(Quaternion::LookRotation(Finite(point) - self->Position(), up));
}
constexpr Vector3 Up{0, 1, 0}, Forward{0, 0, 1}, Right{1, 0, 0};

Quaternion Inverse(Transform self) { return self->Rotation().Inverse(); }
Vector3 Divided(Vector3 v, Vector3 by) {
  // An axis without size would divide by zero; it gives 0 instead, while 6 with a size of 2 gives
  // 3.
  auto part = [](float value, float size) { return size == 0 ? 0 : value / size; };
  return {part(v.x, by.x), part(v.y, by.y), part(v.z, by.z)};
}
// Counts the node itself too: one with two children, one of which has a child, gives 4.
int HierarchyCount(const Node& node) {
  int count = 1;
  for (auto& child : node.Children()) count += HierarchyCount(*child);
  return count;
}

// A tween for those who have given an end, and one for a start and an end.
Tween MovePosition(Transform self, WorldPosition to) { return TweenPosition(*self, Finite<Vector3>(to)); }
// Makes the same choice as SetLocalPosition, so that a tween ends where setting the position at
// once would have put the object.
Tween MoveLocalPosition(Transform self, Vector3 to) {
  return ParentOf(self) ? TweenLocalPosition(*self, Finite(to)) : TweenPosition(*self, InScene(to));
}
// Taking the tween function as a template argument gives each one a plain function to bind, and V
// picks the overload when several share a name.
template <class V, Tween (*make)(Node&, V)>
Tween To(Transform self, V to) { return make(*self, Finite(to)); }
template <class V, Tween (*make)(Node&, V, V)>
Tween FromTo(Transform self, V from, V to) { return make(*self, Finite(from), Finite(to)); }
// Expands to two overloads, one with an end alone and one with a start and an end, in that order.
#define TWEEN(Make, V) &To<V, &Make>, &FromTo<V, &Make>

// Where it was when the script last said that it hasn't changed.
using Seen = std::optional<Matrix4x4>;
// With nothing kept the answer is yes. The whole world matrix is compared, so a moved parent
// counts as a change, and an object that went away and came back to the same matrix does not.
bool HasChanged(Transform self) {
  auto& seen = KeptAs<Seen>("hasChanged");
  return !seen || *seen != self->LocalToWorld();
}
// False keeps the present matrix to compare with; true forgets it, so that HasChanged says yes
// until the script resets it.
void SetChanged(Transform self, bool changed) {
  KeptAs<Seen>("hasChanged") = changed ? std::nullopt : Seen(self->LocalToWorld());
}

const Bound space = BindEnum<Space>("Space");

const Bound transform = Bind<Transform, Engine::Component>("Transform")
    .Property<"position", [](Transform self) { return WorldPosition(self->Position()); },
              [](Transform self, WorldPosition position) { self->SetPosition(Finite<Vector3>(position)); }>()
    .Property<"localPosition", &LocalPosition, &SetLocalPosition>()
    .Property<"rotation", [](Transform self) { return self->Rotation(); },
              [](Transform self, Quaternion rotation) { self->SetRotation(Finite(rotation)); }>()
    .Property<"localRotation", [](Transform self) { return self->LocalRotation(); },
              [](Transform self, Quaternion rotation) { self->SetLocalRotation(Finite(rotation)); }>()
    .Property<"eulerAngles", [](Transform self) { return self->Rotation().EulerAngles(); },
              [](Transform self, Vector3 angles) { self->SetRotation(Quaternion::Euler(Finite(angles))); }>()
    .Property<"localEulerAngles", [](Transform self) { return self->LocalRotation().EulerAngles(); },
              [](Transform self, Vector3 angles) { self->SetLocalRotation(Quaternion::Euler(Finite(angles))); }>()
    .Property<"localScale", [](Transform self) { return self->LocalScale(); },
              [](Transform self, Vector3 scale) { self->SetLocalScale(Finite(scale)); }>()
    .Getter<"lossyScale", [](Transform self) { return self->LossyScale(); }>()
    .Property<"forward", [](Transform self) { return Direction(self, Forward); },
              [](Transform self, Vector3 way) { self->SetRotation(Quaternion::LookRotation(Finite(way))); }>()
    .Property<"up", [](Transform self) { return Direction(self, Up); },
              [](Transform self, Vector3 way) { self->SetRotation(FromToRotation(Up, Finite(way))); }>()
    .Property<"right", [](Transform self) { return Direction(self, Right); },
              [](Transform self, Vector3 way) { self->SetRotation(FromToRotation(Right, Finite(way))); }>()
    .Getter<"localToWorldMatrix", [](Transform self) { return self->LocalToWorld(); }>()
    .Getter<"worldToLocalMatrix", [](Transform self) { return self->LocalToWorld().Inverse().value_or(Matrix4x4()); }>()
    .Property<"parent", &ParentOf, [](Transform self, Transform parent) { SetParent(self, parent, true); }>()
    .Getter<"root", &RootOf>()
    .Getter<"childCount", [](Transform self) { return int(self->Children().size()); }>()
    .Getter<"hierarchyCount", [](Transform self) { return HierarchyCount(*RootOf(self)); }>()
    .Property<"hierarchyCapacity", [](Transform self) {
      // The number set by a script has no effect on the engine, and the answer doesn't fall below
      // the real count: 10 kept and 14 objects there gives 14.
      return std::max(KeptAs<int>("hierarchyCapacity"), HierarchyCount(*RootOf(self)));
    }, [](Transform, int capacity) { KeptAs<int>("hierarchyCapacity") = capacity; }>()
    .Property<"hasChanged", &HasChanged, &SetChanged>()

    .Method<"SetParent", [](Transform self, Transform parent) { SetParent(self, parent, true); }, &SetParent>()
    .Method<"Find", [](Transform self, std::string path) { return Transform{self->Find(path)}; }>()
    .Method<"GetChild", [](Transform self, int index) {
      auto children = self->Children();
      // With three children, 0 to 2 are accepted. A negative index has to be caught before the
      // cast below.
      if (index < 0 || index >= int(children.size())) throw Error("no child has that number");
      return Transform{children[size_t(index)].get()};
    }>()
    .Method<"IsChildOf", [](Transform self, Transform parent) {
      if (!parent) throw NullUse();
      // An object counts as its own child here, and children of children count too.
      return self.node == parent.node || self->IsBelow(*parent);
    }>()
    .Method<"DetachChildren", [](Transform self) {
      while (!self->Children().empty()) SetParent({self->Children().front().get()}, {}, true);
    }>()
    .Method<"GetSiblingIndex", [](Transform self) { return self->SiblingIndex(); }>()
    .Method<"SetSiblingIndex", [](Transform self, int index) { self->SetSiblingIndex(std::max(index, 0)); }>()
    .Method<"SetAsFirstSibling", [](Transform self) { self->SetSiblingIndex(0); }>()
    .Method<"SetAsLastSibling", [](Transform self) { self->SetSiblingIndex(INT_MAX); }>()

    .Method<"Translate", [](Transform self, Vector3 by) { Translate(self, by, Space::Self); }, &Translate,
            &TranslateRelative,
            [](Transform self, float x, float y, float z) { Translate(self, {x, y, z}, Space::Self); },
            [](Transform self, float x, float y, float z, Space space) { Translate(self, {x, y, z}, space); },
            [](Transform self, float x, float y, float z, Transform other) {
              TranslateRelative(self, {x, y, z}, other);
            }>()
    .Method<"Rotate", [](Transform self, Vector3 angles) { Rotate(self, Q::Euler(angles), Space::Self); },
            [](Transform self, Vector3 angles, Space space) { Rotate(self, Q::Euler(angles), space); },
            [](Transform self, Vector3 axis, float angle) { Rotate(self, Q::AngleAxis(angle, axis), Space::Self); },
            [](Transform self, Vector3 axis, float angle, Space space) {
              Rotate(self, Q::AngleAxis(angle, axis), space);
            },
            [](Transform self, float x, float y, float z) { Rotate(self, Q::Euler({x, y, z}), Space::Self); },
            [](Transform self, float x, float y, float z, Space space) { Rotate(self, Q::Euler({x, y, z}), space); }>()
    .Method<"RotateAround", [](Transform self, WorldPosition point, Vector3 axis, float angle) {
      auto turn = Quaternion::AngleAxis(angle, axis);
      // The arm from the point to the object is turned and put back on the point: around (1, 0,
      // 0), a quarter turn about Y takes an object from (2, 0, 0) to (1, 0, -1).
      self->SetPosition(Finite(point + turn * (self->Position() - point)));
      // The object turns by the same amount, so it keeps the same side towards the point.
      self->SetRotation(Finite(turn * self->Rotation()));
    }>()
    .Method<"LookAt", [](Transform self, Transform target) { if (target) LookAt(self, target->Position(), Up); },
            [](Transform self, Transform target, Vector3 up) { if (target) LookAt(self, target->Position(), up); },
            [](Transform self, WorldPosition point) { LookAt(self, point, Up); },
            [](Transform self, WorldPosition point, Vector3 up) { LookAt(self, point, up); }>()

    .Method<"TransformPoint", [](Transform self, Vector3 point) { return WorldPosition(self->ToWorld(point)); }>()
    .Method<"InverseTransformPoint", [](Transform self, WorldPosition point) { return self->ToLocal(point); }>()
    .Method<"TransformDirection", &Direction>()
    .Method<"InverseTransformDirection", [](Transform self, Vector3 way) { return Inverse(self) * way; }>()
    .Method<"TransformVector", [](Transform self, Vector3 way) { return self->LocalToWorld().MultiplyVector(way); }>()
    .Method<"InverseTransformVector", [](Transform self, Vector3 way) {
      // Undoes rotation first and size second, the reverse of the way out; an axis without size
      // gives 0.
      return Divided(Inverse(self) * way, self->LossyScale());
    }>()
    .Method<"GetPositionAndRotation", [](Transform self) {
      return std::pair(WorldPosition(self->Position()), self->Rotation());
    }>()
    .Method<"SetPositionAndRotation", [](Transform self, WorldPosition position, Quaternion rotation) {
      // The position is in the world even for a child, so no offset or parent comes into it here.
      self->SetPosition(Finite<Vector3>(position));
      self->SetRotation(Finite(rotation));
    }>()
    .Method<"GetLocalPositionAndRotation", [](Transform self) {
      return std::pair(self->LocalPosition(), self->LocalRotation());
    }>()
    .Method<"SetLocalPositionAndRotation", [](Transform self, Vector3 position, Quaternion rotation) {
      self->SetLocalPosition(Finite(position));
      self->SetLocalRotation(Finite(rotation));
    }>()

    .Method<"TweenPosition", &MovePosition, [](Transform self, WorldPosition from, WorldPosition to) {
      return TweenPosition(*self, Finite<Vector3>(from), Finite<Vector3>(to));
    }>("__TweenPosition")
    .Method<"TweenPositionTo", &MovePosition>()
    .Method<"TweenLocalPosition", &MoveLocalPosition, [](Transform self, Vector3 from, Vector3 to) {
      // Start and end are both shifted for a top object; shifting one alone would stretch the way
      // by the offset.
      return ParentOf(self) ? TweenLocalPosition(*self, Finite(from), Finite(to))
                            : TweenPosition(*self, InScene(from), InScene(to));
    }>("__TweenLocalPosition")
    .Method<"TweenLocalPositionTo", [](OrNil<Transform> self, Vector3 to) {
      // Accepts a transform that is gone, as localPosition does, and lets Alive report it before
      // ParentOf would touch the missing node.
      return MoveLocalPosition(Alive(self), to);
    }>()
    .Method<"TweenRotation", TWEEN(TweenRotation, Quaternion), TWEEN(TweenRotation, Vector3)>("__TweenRotation")
    .Method<"TweenLocalRotation", TWEEN(TweenLocalRotation, Quaternion), TWEEN(TweenLocalRotation, Vector3)>(
        "__TweenLocalRotation")
    .Method<"TweenLocalScale", TWEEN(TweenLocalScale, Vector3), TWEEN(TweenLocalScale, float)>("__TweenLocalScale")
    .Method<"TweenLocalScaleTo", &To<Vector3, &TweenLocalScale>>()
    .Method<"TweenLookAt", [](Transform self, Vector3 way) { return TweenLookAt(*self, way); },
            [](Transform self, Vector3 way, Vector3 up) { return TweenLookAt(*self, way, up); }>("__TweenLookAt")
    .Stored();
#undef TWEEN

}  // namespace

}  // namespace Vaziza::Lua
