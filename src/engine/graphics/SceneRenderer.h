#pragma once
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderSettings.h"

namespace Vaziza::Engine {

class DrawingPace;
class PropertyBlock;
struct GraphicsView;

// One thing to draw. It refers to what its owner holds while a list of them is drawn.
struct Renderable {
  const Mesh* mesh = nullptr;  // none: not drawn yet
  const Material* material = nullptr;
  std::span<const Ref<Material>> others{};         // of the mesh's second part, and so on
  const PropertyBlock* properties = nullptr;  // its own, over the material's
  Matrix4x4 transform{};
  Bounds bounds{};  // before the transform
  int layer = 0;
  int sortOrder = 0, priority = 0;
  uint64_t stamp = 0;  // another one once any of this has changed; 0: it may have, at any time
};

// Draws what a camera sees: first surfaces without blending, near ones first, then the others, far ones first, unless
// their materials are queued otherwise. Sort orders and priorities go before distance in both, and sort orders from
// `Backdrop` on come before all.
//
// Large meshes are drawn without the pieces that nobody could see.
//
// What hasn't changed for some frames, while a camera rests, is kept as a smooth picture with its depth, and only the
// rest is drawn over it. Things with textures don't count: those may change at any time.
//
// Pictures with four corners that follow each other and share a material are drawn by one call. Their corners lie in a
// common mesh, which is written again only when one of them has changed, or their order.
class SceneRenderer {
 public:
  static constexpr int Backdrop = -1'000'000;

  uint32_t opaqueLayers = ~0u, transparentLayers = ~0u;
  RenderSettings settings;
  Ref<Material> sky;      // for cameras without one of their own
  Ref<DrawingPace> pace;  // none: it may take any time

  void Draw(const Camera& camera, std::span<const Renderable> renderables);

 private:
  struct Item {
    const Renderable* renderable;
    const Material* material;
    MeshRange range;
    enum class Kind { Backdrop, Opaque, Transparent } kind;
    int sortOrder, queue, priority;
    float distance;
    bool isQuad = false;
  };
  void GatherItems(const Camera& camera, const Matrix4x4& sight, std::span<const Renderable> renderables);
  bool IsQuad(const Renderable& renderable) const;
  void GatherQuads();
  size_t PutStillFirst();
  uint64_t StampOfStill(const GraphicsView& view, const Camera& camera, size_t count) const;
  bool IsKept(const Camera& camera, uint64_t stamp) const;
  void KeepStill(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t count, Color background,
                 uint64_t stamp);
  void RefineStill(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t count,
                   Color background);
  void DrawSmoothly(const Ref<RenderTexture>& picture, const Camera& camera, const GraphicsView& view,
                    const Matrix4x4& sight, size_t count, Color background);
  void DrawItems(const Camera& camera, const GraphicsView& view, const Matrix4x4& sight, size_t begin, size_t end);
  void ApplySettings() const;
  void ChoosePieces(const Camera& camera, const Matrix4x4& toScreen, const Renderable& renderable);

  // Kept from frame to frame.
  std::vector<Item> _items;
  std::vector<MeshRange> _ranges;
  std::vector<uint64_t> _quadStamps, _lastQuadStamps;
  std::vector<MeshVertex> _corners;
  Ref<Mesh> _quads;
  std::array<uint64_t, 4> _newestStamps{};  // of the last frames, the oldest first
  struct {
    Ref<RenderTexture> picture;
    uint64_t stamp = 0, lastStamp = 0;  // of what is in it, and of what there was in the last frame
    int fineQuarters = 0;
  } _still;
};

}  // namespace Vaziza::Engine
