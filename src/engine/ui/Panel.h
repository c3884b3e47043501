#pragma once
#include "engine/ScreenSpace.h"
#include "engine/ui/FocusController.h"

namespace Vaziza::Engine {

class Interface;
class RenderTexture;

// How a panel is shown. Settings are copied to make others like them; call Panel::ApplySettings after a change.
struct PanelSettings {
  enum class ScaleMode { PhysicalSize, ScreenSize };

  std::string name;
  ScaleMode scaleMode = ScaleMode::PhysicalSize;
  float referenceDpi = 163;                    // a unit is a pixel on a screen of this density
  Vector2Int referenceResolution{1080, 1920};  // for ScreenSize: this much always fits, in units
  float match = 0;                             // between the width, 0, and the height, 1
  int sortingOrder = 0;                        // higher ones are drawn later and touched first
  Ref<RenderTexture> targetTexture{};          // instead of the screen; such a panel gets no input
  bool clearColor = false;                     // before each drawing
  Color colorClearValue = Color::Clear();
};

// A tree of elements on a screen or in a texture. Its root fills it.
class Panel final : public std::enable_shared_from_this<Panel> {
 public:
  // Shown until the last reference goes. Without an interface of the program it can still be styled and laid out.
  static Ref<Panel> Create(Ref<PanelSettings> settings);
  ~Panel();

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

  void SendInput(const AnyInput& input);

 private:
  friend struct ElementInternals;
  friend class VisualElement;
  struct Pointers;
  struct Work;
  explicit Panel(Ref<PanelSettings> settings);

  Ref<PanelSettings> _settings;
  Ref<VisualElement> _root;
  std::unique_ptr<FocusController> _focus;
  std::unique_ptr<Pointers> _pointers;
  std::unique_ptr<Work> _work;
  Vector2Int _displaySize;
  float _dpi = 163, _scale = 1;
};

}  // namespace Vaziza::Engine
