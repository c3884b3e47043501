#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

enum class MoveDirection { All, Horizontal, Vertical };

// What can be done with the piece of furniture that the user has selected. Whoever shows it does it.
class UIFurnitureToolbarComponent : public UIView {
  VIEW(UIFurnitureToolbarComponent)

 public:
  struct Abilities {
    bool CanRotate = false, CanMove = false, CanEditState = false, CanSetTeleportDestination = false;
    bool CanSetCadence = false, CanSetSpeed = false, CanSetParent = false;
    friend bool operator==(const Abilities&, const Abilities&) = default;
  };
  std::function<void()> RotatePressed, MovePressed, ChangeStatePressed, SetTeleportPressed, SetCadencePressed,
      SetSpeedPressed, SetParentPressed, RemovePressed;

  void SetUp(const Abilities& abilities);
  void ShowFurniture(const std::string& furnitureId);  // a picture of it; empty: none
  void UpdateSpeed(int speed, int most = 0);  // of so many; 0: nobody knows of how many
  void UpdateCadence(int cadence, int most = 0);
  void UpdateRotateButton(bool isFree);  // false: there is no room to turn it where it stands
  void UpdateMoveButton(MoveDirection direction);
  void UpdateParent(const std::string& furnitureId);  // the piece that moves this one along; empty: none

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void FitIn();

  BIND(UIImage, _icon);
  BIND(VisualElement, _rotateButton);
  BIND(VisualElement, _moveButton);
  BIND(VisualElement, _moveIcon);
  BIND(UILabel, _moveLabel);
  BIND(VisualElement, _stateButton);
  BIND(VisualElement, _teleportButton);
  BIND(VisualElement, _cadenceButton);
  BIND(UILabel, _cadence);
  BIND(VisualElement, _speedButton);
  BIND(UILabel, _speed);
  BIND(VisualElement, _parentButton);
  BIND(UIImage, _parentImage);
  BIND(VisualElement, _line);
  BIND(VisualElement, _removeButton);
  std::string _furnitureId;
};

}  // namespace Vaziza::UI
