#pragma once
#include "screens/room/widgets/HudWidget.h"
#include "ui/UIView.h"

namespace Vaziza {

struct HudHeadPressed {
  std::string Id;  // of the widget
};

namespace UI {

class UICoachMark;
class UIImage;
class UILabel;

// A widget as a round button with a few words below it. What ends within a day tells so every now and then.
class UIHudHead : public UIView {
  VIEW(UIHudHead)

 public:
  static Ref<UIHudHead> Instantiate(HudWidget widget);

 protected:
  void OnDisplayBegin() override;

 private:
  void SetUp();
  void Update();
  void ShowNews();
  void OnPress();

  BIND(UIImage, _headerImage);
  BIND(VisualElement, _unreadIndicator);
  BIND(VisualElement, _content);
  BIND(UIImage, _gradient);
  BIND(UIImage, _icon);
  BIND(UILabel, _label);
  BIND(VisualElement, _additional);
  BIND(UIImage, _additionalIcon);
  BIND(UILabel, _additionalTextLabel);
  HudWidget _widget;
  Weak<UICoachMark> _coachMark;
  bool _isTimeShown = false;
  double _lastChange = 0, _ignorePressUntil = 0;
};

// A place in markup as large as what stands there, for whoever has to know how large that is.
class UIExpandedHudHead : public UIView {
  VIEW(UIExpandedHudHead)

 public:
  std::function<void(const Rect&)> OnSizeChanged;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
};

}  // namespace UI

}  // namespace Vaziza
