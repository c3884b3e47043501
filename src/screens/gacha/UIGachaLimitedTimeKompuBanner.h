#pragma once
#include "core/tween/Tween.h"
#include "shop/Gacha.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// One more reward for who has everything in time. It comes when that time begins, and goes at its end.
class UIGachaLimitedTimeKompuBanner : public UIView {
  VIEW(UIGachaLimitedTimeKompuBanner)

 public:
  std::function<void()> OnPress;
  void Update(std::optional<Shop::GachaLimitedTimeKompu> kompu);
  static std::string TimerText(std::chrono::seconds left);  // "49:05:09"

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnWillDispose() override;

 private:
  void Tick();
  void Slide(bool isIn);

  BIND(VisualElement, _content);
  BIND(UILabel, _remainingTimeLabel);
  BIND(VisualElement, _rotatingContainer);
  BIND(UIImage, _itemImage);
  BIND(VisualElement, _effectsIcon);
  std::optional<Shop::GachaLimitedTimeKompu> _kompu;
  Tween _rotation, _sliding;
  bool _isIn = false;
};

}  // namespace Vaziza::UI
