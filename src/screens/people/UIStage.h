#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza {
struct ProfileBackground;
}

namespace Vaziza::UI {

class UIImage;
class UILiveAvatar;

// Where somebody stands on a stage, and how large they are, in units from its upper left corner.
struct StagePlacement {
  static constexpr float FigureHeight = 294;  // in pixels of the skeleton

  Vector2 Feet;
  float Scale = 1;  // units for each pixel of the skeleton
  friend bool operator==(const StagePlacement&, const StagePlacement&) = default;

  static StagePlacement WholeFigure(Vector2 size, float top);
  StagePlacement BesidePet(float width, bool isOnTheRight) const;  // where it stands free of the buttons at its edge
  StagePlacement Near(float top, Vector2 face = {}) const;  // for head and shoulders; where the face is, beside the usual
  StagePlacement ZoomedAt(Vector2 point, float factor) const;
  // Nearer than the whole figure, but not too near, nor beyond the edge of what is behind them. The point stays there.
  StagePlacement Within(const StagePlacement& whole, Vector2 size, Vector2 point = {}) const;
  // How it differs from the whole figure, wherever that stands, and back.
  StagePlacement From(const StagePlacement& whole) const;
  StagePlacement On(const StagePlacement& whole) const;
};

// Somebody stands there, on a tile, before what is behind them. Where the page lets them, two fingers, a double tap or
// the wheel bring them nearer.
class UIStage : public UIView {
  VIEW(UIStage)

 public:
  void ShowBackground(Ref<const ProfileBackground> background);  // none: the usual one
  void Arrive();  // at once where they are to be
  float Progress() const { return _progress; }  // of the way there
  void SetProgress(float progress);

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void LetZoom();  // by fingers and the wheel
  bool IsNearer() const;  // because the user wants it
  virtual void Rest(float) {}  // in so many seconds they are where the page wants them
  virtual void PlaceTile(const StagePlacement& whole);
  void Place(const StagePlacement& placement, float seconds);

  BIND(VisualElement, _backdrop);
  BIND(UIImage, _background);
  BIND(VisualElement, _tile);
  BIND(UILiveAvatar, _avatar);
  StagePlacement _whole, _now;  // or soon
  StagePlacement _nearer;  // than the whole figure, as the user wants it
  Vector2 _size;
  bool _isZoomed = false, _canZoom = false;

 private:
  struct View {
    StagePlacement whole, now;
  };
  void Move(const StagePlacement& placement, float seconds);
  void Zoom(Vector2 panelPosition, float factor, float seconds);
  void OnTap(Vector2 panelPosition);

  View _from, _shown;
  float _progress = 1, _pinchScale = 1;
  Tween _gliding;
  double _lastTap = 0;
};

}  // namespace Vaziza::UI
