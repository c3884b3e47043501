#pragma once
#include "engine/ScreenSpace.h"
#include "engine/ui/FocusController.h"

namespace Vaziza::Engine {

class InterfaceAssets;
class PanelPainter;
class PanelPointers;
class PanelWork;
class RenderTexture;

// How a panel is shown. Settings are copied to make others like them; call Panel::ApplySettings after a change.
struct PanelSettings {
  enum class ScaleMode { PhysicalSize, ScreenSize };

  std::string name;
  ScaleMode scaleMode = ScaleMode::PhysicalSize;
  float referenceDpi = 163;                    // a unit is a pixel on a screen of this density
  Vector2Int referenceResolution{1080, 1920};  // for ScreenSize: the panel has this size in units,
  float match = 0;                             // by its width at 0, by its height at 1
  int sortingOrder = 0;                        // higher ones are drawn later and touched first
  Ref<RenderTexture> targetTexture{};          // instead of the screen; such a panel gets no input
  bool clearColor = false;                     // before each drawing
  Color colorClearValue = Color::Clear();
};

// A tree of elements on a screen or in a texture. Its root fills it.
class Panel final : public std::enable_shared_from_this<Panel> {
 public:
  // Shown until the last reference goes; whoever wants elements to hear of that removes them first. Without an
  // interface of the program a panel can still be styled and laid out.
  static Ref<Panel> Create(Ref<PanelSettings> settings);
  ~Panel();
  static std::span<Panel* const> All();

  const Ref<VisualElement>& VisualTree() const { return _root; }
  const Ref<PanelSettings>& Settings() const { return _settings; }
  void SetSettings(Ref<PanelSettings> settings);
  void ApplySettings();
  // Where the panel is shown; the interface keeps it up to date, a test sets it.
  void SetDisplay(Vector2Int pixels, float dpi);

  float ScaledPixelsPerPoint() const { return _scale; }  // pixels per unit
  Rect DisplayRect() const;                              // in pixels
  float GetScaledDisplayWidth() const { return DisplayRect().width / _scale; }
  float GetScaledDisplayHeight() const { return DisplayRect().height / _scale; }
  ScreenSpace Space() const { return {DisplayRect().height, _scale}; }  // from and to pixels from the bottom left
  Vector2 LocalToWorld(Vector2 point) const;
  Vector2 WorldToLocal(Vector2 point) const;

  VisualElement* Pick(Vector2 point) const;                                    // the topmost; none if there is none
  VisualElement* PickAll(Vector2 point, std::vector<VisualElement*>& found) const;  // the topmost first

  FocusController& Focus() { return *_focus; }
  bool Blur(bool immediately = false) { return _focus->Blur(immediately); }

  bool IsDirty() const;     // something changed since the last drawing
  void ValidateLayout();    // styles, layout and the events about them, now; does nothing if nothing has changed
  void Update();            // schedulers, transitions, then ValidateLayout; once in each frame
  void Draw();              // into the current target, or into its texture

  // What the user does. False if it concerns nothing here: a panel below may have use for it.
  bool SendInput(const AnyInput& input);
  VisualElement* CapturingElement(int pointerId) const;

  PanelWork& GetWork() { return *_work; }  // for the toolkit alone
  PanelPointers& GetPointers() { return *_pointers; }

 private:
  explicit Panel(Ref<PanelSettings> settings);

  Ref<InterfaceAssets> _assets;
  Ref<PanelSettings> _settings;
  Ref<VisualElement> _root;
  std::unique_ptr<FocusController> _focus;
  std::unique_ptr<PanelPointers> _pointers;
  std::unique_ptr<PanelWork> _work;
  std::unique_ptr<PanelPainter> _painter;  // from the first drawing on
  Vector2Int _displaySize;
  float _dpi = 163, _scale = 1;
  int _timesTextureDrawn = 0;  // when this panel had drawn into it
};

}  // namespace Vaziza::Engine
