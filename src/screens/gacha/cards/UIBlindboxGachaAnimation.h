#pragma once
#include "screens/gacha/cards/UICardRewardReveal.h"

namespace Vaziza::UI {

class GachaBox;
class IRepeatGachaSpinHandler;

// A blind box: one tears it open, and there are the cards.
class UIBlindboxGachaAnimation : public UICardRewardReveal {
  VIEW(UIBlindboxGachaAnimation)

 public:
  static Ref<UIBlindboxGachaAnimation> Instantiate(GameItems items, Ref<const Shop::Gacha> gacha,
                                                   Ref<IRepeatGachaSpinHandler> repeatHandler);  // may be none

 protected:
  void Bind() override;
  const std::string& SceneName() const override;
  void Begin() override;
  void Finish() override;

 private:
  GachaBox* Box() const;
  float WholeWay() const;
  void Swipe(float way);
  void EndSwipe();
  void OpenBox();
  void Invite();

  BIND(VisualElement, _openBoxSwipePanel);
  BIND(VisualElement, _knob);
  Ref<IRepeatGachaSpinHandler> _repeatHandler;
  float _way = 0;  // of the knob, in units; below 0 once it is open
};

}  // namespace Vaziza::UI
