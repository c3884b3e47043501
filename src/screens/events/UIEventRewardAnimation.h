#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

struct EventRewardAnimationConfiguration;
class UIButton;
class UIContainerRewardButtons;
class UIImage;
class UILabel;

// What an event has brought, while the user was doing something else: the best of it, and how many tickets.
class UIEventRewardAnimation : public UINavigationView {
  VIEW(UIEventRewardAnimation)

 public:
  static Ref<UIEventRewardAnimation> Instantiate(Ref<const GameItem> reward,
                                                 const EventRewardAnimationConfiguration& configuration);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void Advance();

  BIND(UIImage, _rewardAnimation);
  BIND(VisualElement, _ticketsContainer);
  BIND(UILabel, _ticketsAmount);
  BIND(UILabel, _topTitle);
  BIND(UILabel, _bottomTitle);
  BIND(UILabel, _bottomDescription);
  BIND(UIButton, _infoButton);
  BIND(UIContainerRewardButtons, _containerButtons);
  BIND(UIButton, _gotItButton);
  Ref<const GameItem> _item;
  Connection _scene;  // disposes it
};

}  // namespace Vaziza::UI
