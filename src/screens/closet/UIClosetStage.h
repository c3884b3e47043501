#pragma once
#include "avatar/IsoDirections.h"
#include "avatar/Outfit.h"
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {
class PetEntity;
class User;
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
};

// Whom one dresses stands there, before their own background. Two fingers, a double tap or the wheel bring them nearer.
class UIClosetStage : public UIView {
  VIEW(UIClosetStage)

 public:
  void Show(const Outfit& outfit);
  void ShowPetAlone(const Ref<const PetEntity>& pet);  // none: whom it belongs to is there again
  void ShowBackground(Ref<const ProfileBackground> background);  // none: the usual one
  void Look(IsoDirection direction);
  void SetNear(bool isNear);  // the camera goes to the head

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Rest(float seconds);  // where the page wants them
  void FindFace(const Outfit& outfit);
  void Place(const StagePlacement& placement, float seconds);
  void Zoom(Vector2 panelPosition, float factor, float seconds);
  void OnTap(Vector2 panelPosition);
  void PlayOnceDressed();

  BIND(VisualElement, _backdrop);
  BIND(UIImage, _background);
  BIND(VisualElement, _tile);
  BIND(UILiveAvatar, _avatar);
  BIND(UIImage, _pet);
  Ref<User> _model;
  Newest _findingFace;
  Connection _dressing;
  Vector2 _face;  // in pixels of the skeleton, from the usual place upwards
  StagePlacement _whole, _now;
  Vector2 _size;
  bool _hasPet = false, _isPetAlone = false, _isNear = false, _isZoomed = false;
  float _pinchScale = 1;
  double _lastTap = 0;
};

}  // namespace Vaziza::UI
