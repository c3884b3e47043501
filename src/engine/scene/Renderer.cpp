/*
 * Keeps what one renderer shows and puts it into its scene's render list while it is enabled. Each
 * setter of the base class raises _changes, either itself or through UpdateShown, so that a new
 * state can be told from the last. SpriteRenderer builds on that: a sprite and its layout become a
 * mesh of one or more quads, which goes in through SetMesh, while texture and colour go into the
 * property block.
 */
#include "engine/scene/Renderer.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Renderer);
COMPONENT_CLASS(MeshRenderer);
COMPONENT_CLASS(SpriteRenderer);

// _changes and _place are not handed on: they concern this very object and its place in the list
// of its scene.
void Renderer::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  fields.Keep(_mesh, _material, _others, _shown, _properties, _propertiesOf, _bounds, _sortOrder, _priority,
              _facesCamera, _isInWorld, _isHidden);
}

void SpriteRenderer::ReadFields(ComponentFields& fields) {
  Renderer::ReadFields(fields);
  fields.Keep(_sprite, _color, _layout);
}

void Renderer::SetMesh(Ref<Mesh> mesh) {
  _mesh = std::move(mesh);
  ++_changes;
}

void Renderer::SetMaterial(Ref<Material> material) {
  _material = std::move(material);
  UpdateShown();
}

// Index 0 is the main material, and 1 is the first of _others. A block for an index that has no
// material yet is kept, and takes effect once SetMaterials brings one there.
void Renderer::SetProperties(size_t index, const PropertyBlock* properties) {
  if (properties) _propertiesOf[index] = *properties;
  else _propertiesOf.erase(index);
  UpdateShown();
}

// Builds _shown anew from the plain materials each time, so that blocks never pile up on one
// another. With materials {A, B} and a block for 1, _shown is {A, B with the block}; a block for 5
// is passed over. Without any blocks _shown stays empty.
void Renderer::UpdateShown() {
  _shown.clear();
  if (!_propertiesOf.empty()) _shown = Materials();
  for (auto& [index, properties] : _propertiesOf) {
    if (index >= _shown.size() || !_shown[index]) continue;
    _shown[index] = std::make_shared<Material>(_shown[index], properties);
  }
  ++_changes;
}

// There is at least one entry, which may be null, as _material comes first even when it is not
// set.
std::vector<Ref<Material>> Renderer::Materials() const {
  std::vector<Ref<Material>> all{_material};
  all.insert(all.end(), _others.begin(), _others.end());
  return all;
}

void Renderer::SetMaterials(std::vector<Ref<Material>> materials) {
  // One null entry keeps begin() + 1 and front() valid for an empty list.
  if (materials.empty()) materials.push_back(nullptr);
  // The others go first, because SetMaterial runs UpdateShown, which reads them too.
  _others.assign(materials.begin() + 1, materials.end());
  SetMaterial(materials.front());
}

void Renderer::SetSortOrder(int order) {
  _sortOrder = order;
  ++_changes;
}

void Renderer::SetPriority(int priority) {
  _priority = priority;
  ++_changes;
}

void Renderer::SetHidden(bool hidden) {
  _isHidden = hidden;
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
  // Static, since a reference to it leaves the method.
  static constexpr Bounds nothing;
  return _bounds ? *_bounds : _mesh ? _mesh->LocalBounds() : nothing;
}

void Renderer::SetLocalBounds(const Bounds& bounds) {
  _bounds = bounds;
  ++_changes;
}

void Renderer::ResetLocalBounds() {
  _bounds.reset();
  ++_changes;
}

// The shift brings the bit of the owner's layer down to bit 0: for layer 8, a mask of 0x100 gives
// 1. A camera whose draws is false counts as well, and without active cameras the answer is false.
bool Renderer::IsVisible() const {
  if (!IsActive() || _isHidden) return false;
  return std::ranges::any_of(Owner().GetScene().Cameras(), [this](const SceneCamera* camera) {
    return camera->settings.layers >> Owner().Layer() & 1 &&
           camera->Now().Sees(LocalBounds(), _isInWorld ? Matrix4x4() : Owner().LocalToWorld());
  });
}

void Renderer::OnEnabled() { Owner().GetScene().Renderers().Add(*this); }
void Renderer::OnDisabled() { Owner().GetScene().Renderers().Remove(*this); }

const Sprite& SpriteRenderer::GetSprite() const {
  static const Sprite none;
  return _sprite ? *_sprite : none;
}

void SpriteRenderer::SetSprite(Ref<const Sprite> sprite) {
  // A material that was set before stays; only a renderer without one gets the sprite material.
  if (!GetMaterial()) SetMaterial(std::make_shared<Material>("Sprite"));
  // Has to come before the next two lines, as GetSprite and MakeMesh read _sprite.
  _sprite = std::move(sprite);
  Properties().SetTexture(Material::MainTextureId(), GetSprite().texture);
  SetMesh(GetSprite().texture ? MakeMesh() : nullptr);
}

void SpriteRenderer::SetLayout(const Layout& layout) {
  if (_layout == layout) return;
  _layout = layout;
  if (GetSprite().texture) SetMesh(MakeMesh());
}

// Needs _sprite to be set. The default layout takes the sprite's own mesh; any other gets a grid
// of quads, which has a single cell unless the mode is Tiled.
Ref<Mesh> SpriteRenderer::MakeMesh() const {
  auto& sprite = *_sprite;
  if (_layout == Layout()) return sprite.CreateMesh();
  // A region of 200 by 100 pixels at 100 per unit is 2 by 1. With the pivot at {0.5, 0.5}, low is
  // then {-1, -0.5}, which puts the pivot at the origin.
  const Vector2 whole = Vector2{sprite.region.width, sprite.region.height} / sprite.pixelsPerUnit;
  const bool isSimple = _layout.mode == DrawMode::Simple;
  const Vector2 size = isSimple ? whole : _layout.size, low = -(sprite.pivot * size);
  // A tiled one repeats, and the last ones are cut, unless whole ones shall fit.
  constexpr float most = 100;
  // Gives the length of one tile along an axis. Where more than 100 would be needed, one is
  // stretched over all: about 100 by 100 quads have some 40,000 corners, which uint16_t indices
  // can still count.
  const auto step = [&](float one, float all) {
    if (_layout.mode != DrawMode::Tiled || !(one > 0) || !(all / one <= most)) return all;
    if (!_layout.isWhole) return one;
    // For a length of 3.6, tiles of 1 and wholeFrom 0.5, floor(3.6 + 1 - 0.5) is 4, so each is 0.9
    // long; for 3.4 it is 3, and they are stretched. At least one remains.
    return all / std::max(1.0f, std::floor(all / one + 1 - std::clamp(_layout.wholeFrom, 0.0f, 1.0f)));
  };
  const Vector2 tile{step(whole.x, size.x), step(whole.y, size.y)};
  const Rect uv = sprite.Uv();
  std::vector<MeshVertex> corners;
  std::vector<uint16_t> indices;
  const auto add = [&](Vector2 from, Vector2 to) {
    // How much of a tile is there: 1 for a full one, 0.5 for the last one when tiles of 1 fill
    // 2.5. The texture is cut by the same part instead of being squeezed.
    const Vector2 part{(to.x - from.x) / tile.x, (to.y - from.y) / tile.y};
    for (auto side : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
      const Vector2 at{low.x + (side.x > 0 ? to.x : from.x), low.y + (side.y > 0 ? to.y : from.y)};
      // Mirroring turns positions around the pivot and leaves the texture coordinates alone, so
      // the whole area is flipped and not each tile in its place.
      corners.push_back({{_layout.flipX ? -at.x : at.x, _layout.flipY ? -at.y : at.y, 0},
                         {uv.x + uv.width * part.x * side.x, uv.y + uv.height * part.y * side.y}});
    }
    const auto first = uint16_t(corners.size() - 4);
    for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(first + corner));
  };
  // Written this way round, it turns NaN away as well. Beyond it both tile lengths are above zero,
  // without which the loops would not get on.
  if (!(size.x > 0) || !(size.y > 0)) return nullptr;
  for (float y = 0; y < size.y; y += tile.y) {
    for (float x = 0; x < size.x; x += tile.x) add({x, y}, {std::min(x + tile.x, size.x), std::min(y + tile.y, size.y)});
  }
  return Mesh::Create(corners, indices, CpuCopy::Keep);
}

void SpriteRenderer::SetColor(const Color& color) {
  _color = color;
  Properties().SetColor(Material::MainColorId(), color);
}

}  // namespace Vaziza::Engine
