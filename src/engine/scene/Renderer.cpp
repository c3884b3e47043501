#include "engine/scene/Renderer.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Renderer);
COMPONENT_CLASS(MeshRenderer);
COMPONENT_CLASS(SpriteRenderer);

void Renderer::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  fields.Keep(_mesh, _material, _others, _properties, _bounds, _sortOrder, _facesCamera, _isInWorld);
}

void SpriteRenderer::ReadFields(ComponentFields& fields) {
  Renderer::ReadFields(fields);
  fields.Keep(_sprite, _color);
}

void Renderer::SetMesh(Ref<Mesh> mesh) {
  _mesh = std::move(mesh);
  ++_changes;
}

void Renderer::SetMaterial(Ref<Material> material) {
  _material = std::move(material);
  ++_changes;
}

std::vector<Ref<Material>> Renderer::Materials() const {
  std::vector<Ref<Material>> all{_material};
  all.insert(all.end(), _others.begin(), _others.end());
  return all;
}

void Renderer::SetMaterials(std::vector<Ref<Material>> materials) {
  if (materials.empty()) materials.push_back(nullptr);
  _others.assign(materials.begin() + 1, materials.end());
  SetMaterial(materials.front());
}

void Renderer::SetSortOrder(int order) {
  _sortOrder = order;
  ++_changes;
}

void Renderer::SetFacesCamera(bool faces) {
  _facesCamera = faces;
  ++_changes;
}

void Renderer::SetInWorld(bool isInWorld) {
  _isInWorld = isInWorld;
  ++_changes;
}

const Bounds& Renderer::LocalBounds() const {
  static constexpr Bounds nothing;
  return _bounds ? *_bounds : _mesh ? _mesh->LocalBounds() : nothing;
}

void Renderer::SetLocalBounds(const Bounds& bounds) {
  _bounds = bounds;
  ++_changes;
}

bool Renderer::IsVisible() const {
  if (!IsActive()) return false;
  return std::ranges::any_of(Owner().GetScene().Cameras(), [this](const SceneCamera* camera) {
    return camera->settings.layers >> Owner().Layer() & 1 &&
           camera->Now().Sees(LocalBounds(), _isInWorld ? Matrix4x4() : Owner().LocalToWorld());
  });
}

void Renderer::OnEnabled() { Owner().GetScene().Renderers().Add(*this); }
void Renderer::OnDisabled() { Owner().GetScene().Renderers().Remove(*this); }

void SpriteRenderer::SetSprite(Sprite sprite) {
  if (!GetMaterial()) SetMaterial(std::make_shared<Material>("Sprite"));
  _sprite = std::move(sprite);
  Properties().SetTexture(Material::MainTextureId(), _sprite.texture);
  SetMesh(_sprite.texture ? _sprite.CreateMesh() : nullptr);
}

void SpriteRenderer::SetColor(const Color& color) {
  _color = color;
  Properties().SetColor(Material::MainColorId(), color);
}

}  // namespace Vaziza::Engine
