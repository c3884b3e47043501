#pragma once
#include "commands/Events.h"
#include "screens/season/ISeasonPhone.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UISeasonCurrentLevel;

// The season comes on a telephone inside the telephone: with a clock of its own, the level that one has reached, and
// pages on top of each other.
class UISeasonPhoneContainer : public UIView, public ISeasonPhone {
  VIEW(UISeasonPhoneContainer)

 public:
  using Page = RouteToSeasonPhone::StoryPhonePage;

  static Ref<UISeasonPhoneContainer> Instantiate(Page page);
  std::function<void()> OnClose;  // none: whatever it lies in closes

  void PushPageIfNeeded(Page page);
  void Push(Ref<UIView> page) override;
  void Pop() override;
  Connection Disable() override;
  void ResetStack();  // to the lowest page
  Ref<UIView> CurrentView() const { return _views.empty() ? nullptr : _views.back(); }
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void RemoveTop();
  void Show(bool isShown);  // the page on top
  void Update();
  void ShowInfo();

  BIND(UILabel, _timeLabel);
  BIND(UISeasonCurrentLevel, _currentLevel);
  BIND(VisualElement, _infoButton);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _seasonPassHeader);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _timerLabel);
  BIND(UIButton, _activateContainer);
  BIND(UILabel, _activateLabel);
  BIND(VisualElement, _content);
  BIND(VisualElement, _bottomBar);
  BIND(VisualElement, _back);
  std::vector<Ref<UIView>> _views;  // from bottom to top
  Countdown _timeLeft;
};

}  // namespace Vaziza::UI
