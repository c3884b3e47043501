/*
 * A press splits the items, from the current one on, into those that can be used at once and those
 * that are kept. The usable ones run through a nested UIRewardAnimation, and what it reports is
 * joined with the kept ones for OnFinishedWithItems. Until CurrentRewardIndex is set, a press does
 * nothing.
 */
#include "ui/rewards/UIOpenAllButton.h"

#include "commands/PopupCommands.h"
#include "items/GameItemExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/UIPopup.h"
#include "ui/rewards/UIRewardAnimation.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOpenAllButton, UIView)

void UIOpenAllButton::Bind() {
  BindPress(*this, [this] { OnOpenAll(); });
}

void UIOpenAllButton::OnOpenAll() {
  if (CurrentRewardIndex < 0) return;
  SetDisplay(false);
  Rewards kept;
  GameItems usable;
  for (size_t i = CurrentRewardIndex; i < _items.size(); ++i) {
    if (IsImmediatelyUsable(*_items[i])) usable.push_back(_items[i]);
    else kept.push_back({_items[i]});
  }
  // Holds copies, as the nested page calls it later. With items A, B, C, index 1 and a box B that
  // gives X and Y, the result is C, X, Y, and just X and Y are marked.
  auto finish = [finished = OnFinishedWithItems, kept](Rewards rewards) {
    for (auto& reward : rewards) reward.IsFromContainer = true;
    rewards.insert(rewards.begin(), kept.begin(), kept.end());
    if (finished) finished(rewards);
  };
  if (usable.empty()) return finish({});
  if (OnNestedFlowWillStart) OnNestedFlowWillStart();
  ScheduleCommand(OpenModal{.View = UIRewardAnimation::Instantiate(usable, {.AllowOpenAll = false,
                                                                            .ShowSummary = false,
                                                                            .OnFinishedWithItems = finish}),
                            .Animation = UIPopup::Animation::FadeIn,
                            .CloseOnBackgroundClick = false});
}

}  // namespace Vaziza::UI
