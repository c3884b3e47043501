#pragma once
#include "screens/room/widgets/HudWidget.h"
#include "ui/UIView.h"

namespace Vaziza {

struct HudHeadPressed {
  std::string Id;  // of the widget
};

namespace UI {

class UIImage;
class UILabel;

// A widget as a round button with a few words below it. What ends within a day tells so every now and then.
class UIHudHead : public UIView {
  VIEW(UIHudHead)

 public:
  static Ref<UIHudHead> Instantiate(HudWidget widget);
  void Show(HudWidget widget);
  void SetAdditionalText(std::string text) { _additionalTextLabel->SetEmojiPrelocalizedText(std::move(text)); }

 protected:
  void OnDisplayBegin() override;

 private:
  void UpdateTitle();
  void OnPress();

  BIND(UIImage, _headerImage);
  BIND(VisualElement, _content);
  BIND(UIImage, _gradient);
  BIND(UIImage, _icon);
  BIND(UILabel, _label);
  BIND(VisualElement, _additional);
  BIND(UIImage, _additionalIcon);
  BIND(UILabel, _additionalTextLabel);
  HudWidget _widget;
  bool _isTimeShown = false;
  double _lastChange = 0, _ignorePressUntil = 0;
};

}  // namespace UI

}  // namespace Vaziza
