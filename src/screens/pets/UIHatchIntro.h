#pragma once
#include "core/tween/Tween.h"
#include "items/GameItem.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;

// Somebody moves in: two taps crack the egg, the third opens it.
class UIHatchIntro : public UIView {
  VIEW(UIHatchIntro)

 public:
  static void Ask(Ref<const GameItem> egg);  // now or later
  static void Open(Ref<const GameItem> egg);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  enum class State { Initial, TappedOnce, TappedTwice, Hatched };
  void OnPress();
  void Stir();
  void Wobble(float degrees);
  void Hatch();
  Task<Ref<const GameItem>> OpenEgg();
  void ShowPet(const Ref<const GameItem>& pet);
  void GoOn();

  BIND(VisualElement, _floor);
  BIND(VisualElement, _imageContainer);
  BIND(UIImage, _containerImage);
  BIND(VisualElement, _crack1);
  BIND(VisualElement, _crack2);
  BIND(UIImage, _petImage);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _subtitleLabel);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _nextButton);
  Ref<const GameItem> _egg, _pet;
  State _state = State::Initial;
  std::function<void()> _goOn;  // with Return, once it has hatched
  Tween _wobble;
};

}  // namespace Vaziza::UI
