#pragma once
#include "avatar/CharacterAnimationType.h"
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterOutfit.h"
#include "avatar/IsoDirections.h"
#include "base/Transform2D.h"
#include "content/Asset.h"
#include "content/ImageQuality.h"
#include "content/NativeImage.h"
#include "engine/graphics/Mesh.h"

namespace fbs::content {
struct BonePhysics;
}

namespace Vaziza {

namespace Engine {
class Material;
}
class CharacterAnimation;
class CharacterDrawing;
class CharacterSkeleton;
class ClothingPaletteMap;

// One side of an outfit, ready to be moved: a texture with all that is drawn of it, the triangles that carry it, and
// the bones that these follow. It is shared by all who wear the same.
class CharacterAsset final : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Character};

  // The material is that of characters, unless another one is given; it has to have a name.
  static Task<Ref<CharacterAsset>> LoadAsync(CharacterOutfit outfit, CharacterSide side, ImageQuality quality,
                                             Ref<const ClothingPaletteMap> colors = nullptr,
                                             Ref<const Engine::Material> material = nullptr);
  static ObjectId GetCacheId(const CharacterOutfit& outfit, CharacterSide side, ImageQuality quality,
                             const ClothingPaletteMap* colors = nullptr, const Engine::Material* material = nullptr);

  struct Vertex {
    Vector3 position;  // at rest
    Vector2 uv;
    std::array<float, 4> bones, weights;
    static constexpr Engine::VertexField Layout[] = {{Engine::VertexAttribute::Position, 3},
                                                     {Engine::VertexAttribute::Uv, 2},
                                                     {Engine::VertexAttribute::Uv1, 4},
                                                     {Engine::VertexAttribute::Uv2, 4}};
  };
  struct Bone {
    uint64_t RuntimeId;
    int Parent;  // -1: it has none; others stand before it
    Vector2 Position, Scale;
    float Rotation, Length;
    float Size;  // of the body's size: children grow along
    const fbs::content::BonePhysics* Physics;
    Transform2D BindPose;
  };
  struct Slot {
    uint64_t RuntimeId;
    int SortOrder;
    bool IsVisible;
    size_t FirstIndex, IndexCount;
  };

  CharacterAsset(const CharacterDrawing& drawing, CharacterSide side, ImageQuality quality,
                 Ref<const Engine::Material> material);
  void OnAfterLoad() override;

  CharacterSide Side() const { return _side; }
  // The outfit's own, then those of clothes that bring one; none of them where one could not be used.
  std::span<const Ref<const CharacterSkeleton>> Skeletons() const { return _skeletons; }
  std::span<const Bone> Bones() const { return _bones; }
  std::span<const Slot> Slots() const { return _slots; }
  std::span<const Vertex> Vertices() const { return _vertices; }
  std::span<const uint16_t> Indices() const { return _indices; }
  const Ref<Engine::Material>& GetMaterial() const { return _material; }  // none if nothing is drawn
  int FindBone(uint64_t runtimeId) const;                                 // -1: there is none
  int FindSlot(uint64_t runtimeId) const;

  float Offset() const { return _offset; }  // upwards, of shoes and the like
  // Of one of the skeletons, as clothes have changed them.
  std::span<const CharacterAttribute> Attributes(size_t skeleton = 0) const { return _attributes[skeleton]; }
  // That clothes bring along, in place of the skeleton's or among them. None if they have none of that type.
  Ref<const CharacterAnimation> GetRandomAnimation(CharacterAnimationType type) const;

 private:
  struct AnimationEffect {
    CharacterAnimationType Type;
    bool Replaces;
    std::vector<std::string> Names;
  };
  Task<> LoadAnimationsAsync();
  void AddBones();
  void AddEffects(const CharacterDrawing& drawing);
  void Draw(const CharacterDrawing& drawing, ImageQuality quality);

  const CharacterSide _side;
  std::vector<Ref<const CharacterSkeleton>> _skeletons;
  std::vector<Bone> _bones;
  std::vector<Slot> _slots;
  std::vector<Vertex> _vertices;
  std::vector<uint16_t> _indices;
  std::vector<std::vector<CharacterAttribute>> _attributes;  // of each skeleton
  std::vector<AnimationEffect> _effects;
  std::map<CharacterAnimationType, std::vector<Ref<const CharacterAnimation>>> _animations;
  float _offset = 0;
  NativeImage _image;  // on its way to the material
  const Ref<const Engine::Material> _original;
  Ref<Engine::Material> _material;
};

}  // namespace Vaziza
