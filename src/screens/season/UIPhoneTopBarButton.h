#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICoachMark;

// Opens the season's telephone, and tells whether something waits there. Free XP can be taken beside it.
class UIPhoneTopBarButton : public UIView {
  VIEW(UIPhoneTopBarButton)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Update();
  void ShowCoachMark(bool isShown);
  void ClaimFreeXp();

  BIND(VisualElement, _indicator);
  Ref<UICoachMark> _coachMark;  // none: there is nothing to take
};

}  // namespace Vaziza::UI
