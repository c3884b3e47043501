#pragma once
#include "ui/rewards/UIRewardAnimation.h"

namespace Vaziza::UI {

class GachaAnimator;
class UIGachaSwapButton;

// What a machine has given, in boxes that one opens. A single thing can be swapped at once.
class UIGachaAnimation : public UIRewardAnimation {
  VIEW(UIGachaAnimation)

 public:
  static Ref<UIGachaAnimation> Instantiate(const GameItems& rewards, RewardAnimationOptions options);

 protected:
  void Bind() override;
  void OnDispose() override;
  void BeginReward() override;
  void Advance() override;
  void UpdateButtons() override;

 private:
  bool ShowBox();
  void SetDrawing(bool isDrawing);
  void SetSwapping(bool isSwapping);
  void Swap();
  void ShowSwapped();

  BIND(UIImage, _drawAnimation);
  BIND(VisualElement, _tapHint);
  BIND(VisualElement, _swapHeader);
  BIND(VisualElement, _whatCanIGet);
  BIND(VisualElement, _cancel);
  BIND(UIButton, _swapItemsButton);
  BIND(UIGachaSwapButton, _swapButton);
  Connection _boxScene, _opening;
  Engine::Handle<GachaAnimator> _box;  // none: there is none, or it is gone
  Ref<const GameItem> _received;       // for the one that was given back
  bool _isSwapping = false, _hasSwapped = false;
};

}  // namespace Vaziza::UI
