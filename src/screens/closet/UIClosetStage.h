#pragma once
#include "avatar/IsoDirections.h"
#include "avatar/Outfit.h"
#include "core/Newest.h"
#include "screens/people/UIStage.h"

namespace Vaziza {
class PetEntity;
class User;
}

namespace Vaziza::UI {

// Whom one dresses stands there, before their own background.
class UIClosetStage : public UIStage {
  VIEW(UIClosetStage)

 public:
  void Show(const Outfit& outfit);
  void ShowPetAlone(const Ref<const PetEntity>& pet);  // none: whom it belongs to is there again
  void Look(IsoDirection direction);
  void SetNear(bool isNear);  // the camera goes to the head

 protected:
  void Bind() override;
  void Rest(float seconds) override;

 private:
  void FindFace(const Outfit& outfit);
  void PlayOnceDressed();

  BIND(UIImage, _pet);
  Ref<User> _model;
  Newest _findingFace;
  Connection _dressing;
  Vector2 _face;  // in pixels of the skeleton, from the usual place upwards
  bool _hasPet = false, _isPetAlone = false, _isNear = false;
};

}  // namespace Vaziza::UI
