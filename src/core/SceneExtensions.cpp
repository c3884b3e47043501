/*
 * Helpers that place scene nodes, name them by path, clear their children and measure what they
 * show, without any state of their own. GetMaxRendererBounds joins boxes that are already in the
 * world, gathered below the node or given. GetLocalBounds first carries each mesh's box into the
 * node's space.
 */
#include "core/SceneExtensions.h"

#include "base/MathExtensions.h"
#include "engine/scene/Renderer.h"

namespace Vaziza {

void LookAtXZ(Engine::Node& node, Vector3 point) {
  Vector3 direction = point - node.Position();
  direction.y = 0;
  // A point straight above or below leaves no direction once y is 0; dividing by its length of 0
  // must not happen, so the rotation stays.
  if (Dot(direction, direction) < std::numeric_limits<float>::denorm_min()) return;
  node.SetRotation(Quaternion::LookRotation(direction / Length(direction)));
}

void CopyFrom(Engine::Node& node, const Engine::Node& other) {
  node.SetPosition(other.Position());
  node.SetRotation(other.Rotation());
  node.SetLocalScale(other.LocalScale());
}

std::string GetPath(const Engine::Node& node, const Engine::Node* root) {
  std::string path = node.Name();
  for (auto* above = node.Parent(); above && above != root && above->Parent(); above = above->Parent()) {
    path = above->Name() + "/" + path;  // the scene's own root is no part of any path
  }
  return path;
}

bool IsChildOf(const Engine::Node& node, std::span<Engine::Component* const> components) {
  return std::ranges::any_of(components, [&](auto* component) {
    return &component->Owner() == &node || node.IsBelow(component->Owner());
  });
}

void DestroyAllChildren(Engine::Node& node) {
  // Counts down and asks for the size again, in case one Destroy takes out more children than its
  // own.
  for (size_t i = node.Children().size(); i-- > 0;) {
    if (i < node.Children().size()) node.Children()[i]->Destroy();
  }
}

Bounds GetMaxRendererBounds(const Engine::Node& node) {
  std::vector<Bounds> renderers;
  node.ForEachBelow<Engine::Renderer>([&](auto& renderer) { renderers.push_back(renderer.WorldBounds()); });
  return GetMaxRendererBounds(node, renderers);
}

Bounds GetMaxRendererBounds(const Engine::Node& node, std::span<const Bounds> renderers) {
  if (renderers.empty()) return {node.Position(), {}};
  Bounds all = renderers.front();
  for (auto& box : renderers) all.Encapsulate(box);
  return all;
}

Bounds GetLocalBounds(const Engine::Node& node, std::span<const PlacedBounds> meshes) {
  Bounds all;
  auto toLocal = node.LocalToWorld().Inverse().value_or(Matrix4x4());
  for (auto& [owner, box] : meshes) {
    // Read from the right: from the mesh's node into the world, then into the space of node.
    auto matrix = toLocal * owner.LocalToWorld();
    all.Encapsulate(Bounds{matrix.MultiplyPoint3x4(box.center), Abs(matrix.MultiplyVector(box.extents))});
  }
  return all;
}

}  // namespace Vaziza
