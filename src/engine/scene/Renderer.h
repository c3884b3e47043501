#pragma once
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class RenderList;

// Something to see in a scene. It counts as visible by its bounds, even before it has a mesh.
class Renderer : public Component {
 public:
  const Ref<Mesh>& GetMesh() const { return _mesh; }
  // Shared with whoever has it. What this renderer alone shall have goes into its properties.
  const Ref<Material>& GetMaterial() const { return _material; }
  void SetMaterial(Ref<Material> material);
  // For meshes that have parts, one for each of them.
  std::vector<Ref<Material>> Materials() const;
  void SetMaterials(std::vector<Ref<Material>> materials);
  PropertyBlock& Properties() { return _properties; }
  void SetProperties(size_t index, const PropertyBlock* properties);  // over that material alone; null: none

  int SortOrder() const { return _sortOrder; }  // goes before the distance from the viewer
  void SetSortOrder(int order);
  int Priority() const { return _priority; }  // the higher, the later, among those with the same order and queue
  void SetPriority(int priority);
  bool IsHidden() const { return _isHidden; }  // there, and not drawn
  void SetHidden(bool hidden);
  bool FacesCamera() const { return _facesCamera; }  // whichever draws it, whatever its node's rotation
  void SetFacesCamera(bool faces);

  const Bounds& LocalBounds() const;  // the mesh's, until they are set by hand
  void SetLocalBounds(const Bounds& bounds);
  void ResetLocalBounds();
  Bounds WorldBounds() const { return _isInWorld ? LocalBounds() : Owner().ToWorld(LocalBounds()); }
  bool IsVisible() const;  // to any camera of the scene, as things stand now

 protected:
  void SetMesh(Ref<Mesh> mesh);
  bool IsInWorld() const { return _isInWorld; }
  void SetInWorld(bool isInWorld);  // its corners stand there, wherever the node is
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  friend class RenderList;
  void UpdateShown();
  Ref<Mesh> _mesh;
  Ref<Material> _material;
  std::vector<Ref<Material>> _others;  // all but the first
  std::vector<Ref<Material>> _shown;   // all, if some have properties of their own here
  PropertyBlock _properties;
  std::map<size_t, PropertyBlock> _propertiesOf;  // single materials
  std::optional<Bounds> _bounds;
  int _sortOrder = 0, _priority = 0;
  bool _facesCamera = false, _isInWorld = false, _isHidden = false;
  uint32_t _changes = 0;
  size_t _place = 0;  // in the list of its scene
};

class MeshRenderer final : public Renderer {
 public:
  using Renderer::SetMesh;
};

// Shows a sprite upright, with its pivot where the node is.
class SpriteRenderer final : public Renderer {
 public:
  const Sprite& GetSprite() const;
  const Ref<const Sprite>& SharedSprite() const { return _sprite; }  // none: there is nothing to see
  void SetSprite(Sprite sprite) { SetSprite(std::make_shared<const Sprite>(std::move(sprite))); }
  void SetSprite(Ref<const Sprite> sprite);
  const Color& GetColor() const { return _color; }
  void SetColor(const Color& color);

  // How it fills an area that is not its own size, and whether it is mirrored.
  enum class DrawMode : int32_t { Simple, Sliced, Tiled };  // scripts know the numbers
  struct Layout {
    DrawMode mode = DrawMode::Simple;
    Vector2 size{1, 1};  // for all but the first
    bool flipX = false, flipY = false;
    bool isWhole = false;  // tiled by whole ones alone,
    float wholeFrom = 0.5f;  // and this part of one is enough for another
    friend bool operator==(const Layout&, const Layout&) = default;
  };
  const Layout& GetLayout() const { return _layout; }
  void SetLayout(const Layout& layout);

 protected:
  void ReadFields(ComponentFields& fields) override;

 private:
  Ref<Mesh> MakeMesh() const;
  Ref<const Sprite> _sprite;
  Color _color = Color::White();
  Layout _layout;
};

}  // namespace Vaziza::Engine
