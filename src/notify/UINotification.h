#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza {
class Banner;
class Toast;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;

// What notices have in common: they come in, stay for a while and leave. A tap does what they are for, a swipe upwards
// sends them away, and keeps banners away for a while.
class UINotification : public UIView {
  VIEW(UINotification)

 public:
  // Before it is displayed. The connection closes when it has ended, however that came about.
  void SetUp(float movement, float stay, Connection shown);  // seconds; 0: until it is dismissed
  void Dismiss();                                            // leaves now
  bool HasEnded() const { return _state == State::Ended; }
  bool StaysLong() const { return _stay > 10; }

 protected:
  float StayDuration() const { return _stay; }
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

  std::function<void()> OnClick;

 private:
  float InPlace() const { return _inPlace; }  // 1: it is there, 0: as far above as it comes from
  void SetInPlace(float inPlace);
  Tween Move(float inPlace);
  void End();

  enum class State { Waiting, Coming, Staying, Leaving, Ended } _state = State::Waiting;
  float _movement = 0.35f, _stay = 0, _inPlace = 0;
  Tween _moving;
  Connection _shown, _staying;
};

class UIToast final : public UINotification {
  VIEW(UIToast)

 public:
  static Ref<UIToast> Instantiate(const Toast& toast);

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _message);
};

class UIBanner final : public UINotification {
  VIEW(UIBanner)

 public:
  static Ref<UIBanner> Instantiate(const Banner& banner);

 protected:
  void OnDisplayBegin() override;

 private:
  void MakeWay();

  Ref<VisualElement> _timeLeft;
  bool _makesWay = false;
  BIND(Engine::VisualElement, _caller);
  BIND(Engine::VisualElement, _leftColumn);
  BIND(Engine::VisualElement, _rightColumn);
  BIND(Engine::VisualElement, _footerContainer);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _messageLabel);
};

}  // namespace Vaziza::UI
