#pragma once
#include "engine/scene/Node.h"

// What scene nodes are asked for beyond their own functions.
namespace Vaziza {

void LookAtXZ(Engine::Node& node, Vector3 point);  // turns about the vertical axis only
void CopyFrom(Engine::Node& node, const Engine::Node& other);  // place and rotation in the world, local scale
std::string GetPath(const Engine::Node& node, const Engine::Node* root = nullptr);  // "arm/hand", below the root
bool IsChildOf(const Engine::Node& node, std::span<Engine::Component* const> components);  // or the node of one
void DestroyAllChildren(Engine::Node& node);
inline Vector3 GetScaledRight(const Engine::Node& node) { return node.LocalToWorld().MultiplyVector({1, 0, 0}); }
inline Vector3 GetScaledUp(const Engine::Node& node) { return node.LocalToWorld().MultiplyVector({0, 1, 0}); }

// Around what renderers cover in the world, those of the node and all below it or the given ones; without any, no size
// at the node's place.
Bounds GetMaxRendererBounds(const Engine::Node& node);
Bounds GetMaxRendererBounds(const Engine::Node& node, std::span<const Bounds> renderers);

struct PlacedBounds {
  const Engine::Node& node;
  Bounds bounds;  // in that node's space: a mesh's
};
// Around meshes, in the space of a node, and around its origin.
Bounds GetLocalBounds(const Engine::Node& node, std::span<const PlacedBounds> meshes);

}  // namespace Vaziza
