#pragma once
#include "core/tween/Tween.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class GameItem;
namespace Shop {
struct LuckyWheel;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// One of the eight prizes, in its place on the wheel
class UILuckyWheelSegment : public UIView {
  VIEW(UILuckyWheelSegment)

 public:
  static Ref<UILuckyWheelSegment> Instantiate(int index, const Ref<const GameItem>& prize);

 private:
  BIND(VisualElement, _background);
  BIND(VisualElement, _gradient);
  BIND(UIImage, _thumbnail);
  BIND(UILabel, _label);
};

// What turns. The pointer stands where the first prize is at rest.
class UILuckyWheelSpinnyPart : public UIView {
  VIEW(UILuckyWheelSpinnyPart)

 public:
  static constexpr int SegmentCount = 8, DegreesPerSegment = 360 / SegmentCount;
  static constexpr int TargetAngle(int wonIndex) { return 7 * 360 - DegreesPerSegment * wonIndex; }

  void SetUpSegments(const std::vector<Ref<const GameItem>>& rewards);
  void StartSpinAnimation(int wonIndex, std::function<void()> onStopped);

 protected:
  void OnDispose() override { _spinAnimation.Stop(); }
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  int PrizeAtPointer() const;  // counted on from turn to turn

  BIND(VisualElement, _segmentsContainer);
  Tween _spinAnimation;
  Connection _ticking;
  int _angle = 0;  // at which it came to rest
};

// The wheel: it turns as soon as it is there, if it may.
class UILuckyWheel : public UINavigationView {
  VIEW(UILuckyWheel)

 public:
  static Ref<UILuckyWheel> Instantiate(Ref<Shop::LuckyWheel> wheel);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Update();
  void LookAnew();
  void Spin();
  Task<> SpinAsync();

  BIND(UILuckyWheelSpinnyPart, _wheel);
  BIND(UIUserThumbnail, _self);
  BIND(UIButton, _spinButton);
  BIND(VisualElement, _spinAdIcon);
  BIND(UILabel, _spinLabel);
  BIND(VisualElement, _closeButton);
  Ref<Shop::LuckyWheel> _luckyWheel;
  bool _isSpinning = false, _hasAutoSpun = false;
};

}  // namespace Vaziza::UI
