#pragma once
#include "avatar/Look.h"
#include "screens/people/UIStage.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

// A look is not a picture: somebody really stands there, on the tile, before their background.
class UILookStage : public UIStage {
  VIEW(UILookStage)

 public:
  using UIStage::LetZoom;
  void Show(const Look& look);  // what is the same goes on as it was
  void Hold(std::optional<float> moment);  // at a part of the movement, from 0 to 1; none: it goes on
  float Moment() const;
  void Clear();
  StagePlacement Nearness() const { return IsNearer() ? _nearer : StagePlacement(); }  // than others see them
  void SetNearness(const StagePlacement& nearness);

 protected:
  void Bind() override;
  void Rest(float seconds) override;
  void PlaceTile(const StagePlacement& whole) override;

 private:
  BIND(VisualElement, _who);  // sheets say by it where they stand
  Ref<User> _model;  // wears it
  std::string _shownBackground;
};

}  // namespace Vaziza::UI
