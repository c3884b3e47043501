#pragma once
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

class GraphicsContext;
class Window;

// What shaders know of the viewer.
struct GraphicsView {
  Matrix4x4 viewProjection{};
  Vector3 cameraPosition{};
  Quaternion cameraRotation{};
  float cameraSize = 1;  // half the visible height at the target, in world units
  friend bool operator==(const GraphicsView&, const GraphicsView&) = default;
};

// The one graphics device that the interface and the scenes share. It draws into the window; a window that is none on
// any screen gets a display in memory, and the software renderer where there is no other.
class GraphicsDevice {
 public:
  explicit GraphicsDevice(Window& window);
  ~GraphicsDevice();
  GraphicsDevice(const GraphicsDevice&) = delete;

  static GraphicsDevice& Current();  // throws if there is none
  static bool Exists();              // a client without a screen has none
  static inline Vector2Int UnseenDisplay{1080, 1920};  // what cameras look at then

  int MaxTextureSize() const { return _maxTextureSize; }
  bool HasHalfFloatTargets() const { return _hasHalfFloatTargets; }
  PropertyBlock& Globals() { return _globals; }  // for all shaders whose material and renderer don't set them
  const Ref<Texture2D>& White() const { return _white; }

  // What is drawn into now; none: the display. TargetScope changes it.
  RenderTexture* Target() const { return _target; }
  Vector2Int TargetSize() const { return _target ? _target->Size() : DisplaySize(); }
  Vector2Int DisplaySize() const;

  void Clear(std::optional<Color> color, bool depth = true);
  void SetViewport(const Rect& part);  // of the target, 0..1 from the bottom left, until there is another target
  void Draw(const GraphicsView& view, const Mesh& mesh, const Material& material, const Matrix4x4& transform = {},
            const PropertyBlock* properties = nullptr, MeshRange range = {});
  void Draw(const GraphicsView& view, const Mesh& mesh, const Material& material, const Matrix4x4& transform,
            const PropertyBlock* properties, std::span<const MeshRange> ranges);
  void Flush();  // what has been drawn until now is worked on meanwhile
  void Fill(const Material& material, const GraphicsView& view = {}, const PropertyBlock* properties = nullptr);
  // Fills the target with the material, which has the source as its main texture.
  void Copy(const Ref<Texture>& source, const Ref<RenderTexture>& target, const Material& material);
  Picture ReadPixels() const;  // of the target

  void Present();          // shows the finished frame, if there is a new one
  bool IsDisplayDrawn() const { return _isDisplayDrawn; }  // since the last one was shown
  void DestroyReleased();  // at the end of a frame: what went on other threads meanwhile

 private:
  friend class GraphicsObject;
  friend class InterfaceRenderer;
  friend class RenderTexture;
  friend class SampleBuffer;
  friend class Shader;
  friend class TargetScope;

  struct Drawn {  // by the last call, so that the next one repeats nothing
    const ShaderProgram* program = nullptr;
    uint64_t material = 0, properties = 0, globals = 0;
    GraphicsView view;
    Vector2Int targetSize;
    friend bool operator==(const Drawn&, const Drawn&) = default;
  };

  void SetTarget(RenderTexture* target);
  void ClearBound(std::optional<Color> color, bool depth);
  void Use(const Shader& shader, const ShaderProgram& program);
  void Apply(const ShaderProgram& program, const GraphicsView& view, const Material& material,
             const PropertyBlock* own);

  Window& _window;
  std::unique_ptr<GraphicsContext> _context;
  std::shared_ptr<GraphicsReleases> _releases = std::make_shared<GraphicsReleases>();
  int _maxTextureSize = 0;
  bool _hasHalfFloatTargets = false;
  std::map<std::string, Ref<Shader>, std::less<>> _shaders;
  PropertyBlock _globals;
  Ref<Texture2D> _white;
  Ref<Mesh> _unitQuad;
  Ref<RenderTexture> _display;  // of a window without a screen
  RenderTexture* _target = nullptr;
  struct {
    RenderTexture* target = nullptr;
    uint32_t framebuffer = 0;  // in place of its own
  } _sampled;
  bool _isDisplayDrawn = false;
  bool _isWhole = true;  // what the viewport shows
  Drawn _drawn;
};

// Draws into a texture, or the display, as long as it lives.
class [[nodiscard]] TargetScope {
 public:
  explicit TargetScope(Ref<RenderTexture> target);
  ~TargetScope();
  TargetScope(const TargetScope&) = delete;

 private:
  Ref<RenderTexture> _target;
  RenderTexture* _previous;
};

}  // namespace Vaziza::Engine
