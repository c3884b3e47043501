/*
 * Lets the user open, hatch or postpone a won container and tells the owner what came out. Opening
 * waits for the container, shows the contents in a modal view and reports them when that has
 * finished. Hatching only opens the item's screen; its result arrives through the signals about
 * pet names. _isLatestFlow ties the two together, so that those signals are reported only by the
 * flow they belong to.
 */
#include "ui/rewards/UIContainerRewardButtons.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/GameItemExtensions.h"
#include "items/IContainers.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/popups/UIPopup.h"
#include "ui/rewards/UIRewardAnimation.h"

namespace Vaziza::UI {

VIEW_CLASS(UIContainerRewardButtons, UIView)

void UIContainerRewardButtons::Bind() {
  BindPress(*_openContainerButton, [this] { OpenContainer(); });
  BindPress(*_hatchButton, [this] { Hatch(); });
  BindPress(*_laterButton, [this] {
    if (OnSkip) OnSkip();
  });
  // Naming a pet and declining to name it both end the hatching, so both signals lead to
  // OnPetNamed.
  _petRenamed = Signal::AddListener<Signals::PetRenamed>([this](auto& signal) { OnPetNamed(signal.RenamedItem); });
  _petRenameSkipped =
      Signal::AddListener<Signals::PetRenameSkipped>([this](auto& signal) { OnPetNamed(signal.PetItem); });
  BindItem(nullptr);
}

void UIContainerRewardButtons::OnDispose() {
  _item = nullptr;
  _petRenamed.Close();
  _petRenameSkipped.Close();
}

void UIContainerRewardButtons::BindItem(Ref<const GameItem> item) {
  _item = std::move(item);
  SetDisplay(_item && GetContainer(*_item));
  // Binding nothing is what enables the open button again after a container was opened. Binding
  // the next item directly leaves it disabled.
  if (!_item) return _openContainerButton->SetEnabled(true);
  const bool isOpenable = IsImmediatelyOpenable(*_item), isHatchable = IsHatchable(*_item);
  _openContainerButton->SetDisplay(isOpenable);
  _hatchButton->SetDisplay(isHatchable);
  // Later appears only beside something that could be done now.
  _laterButton->SetDisplay(isOpenable || isHatchable);
}

void UIContainerRewardButtons::Use() {
  if (!_item) return;
  // Hatching goes first for a container that allows both.
  if (IsHatchable(*_item)) Hatch();
  else if (IsImmediatelyOpenable(*_item)) OpenContainer();
}

void UIContainerRewardButtons::OpenContainer() {
  // The state of the button also serves as the lock against opening twice. It is checked here
  // because Use comes this way without a press.
  if (!_item || !IsReady() || !_openContainerButton->EnabledSelf()) return;
  _openContainerButton->SetEnabled(false);
  // The callable owns a reference to the view, because OpenAsync goes on using its members after
  // waiting.
  Async::Run([self = std::static_pointer_cast<UIContainerRewardButtons>(Share())] { return self->OpenAsync(); });
}

// The button stays disabled once the container is open. What was in it is shown wherever the user is by then.
Task<> UIContainerRewardButtons::OpenAsync() {
  // Undoes the disabling if the coroutine ends early, for example by an exception while the
  // container is opened. Keep at the end gives this up.
  Connection enable([this] { _openContainerButton->SetEnabled(true); });
  // A copy of its own, since _item may be cleared or replaced during the wait.
  const auto container = _item;
  auto opened = co_await Module::Get<IContainers>().UseContainerAsync(container);
  // While the contents are shown, pets named there belong to that nested flow, and OnPetNamed must
  // not report them here. The finished callback takes the flow back before it reports the rewards.
  _isLatestFlow = false;
  const Finished finished = WhileThere(*this, [this](const Rewards& rewards) {
    _isLatestFlow = true;
    if (OnContainerOpened) OnContainerOpened({.Items = rewards});
  });
  // A custom reveal gets only the rewards and the callback. The default one also learns what to
  // offer for sale and which container it was, and shows no summary of its own.
  const Ref<UIView> nested =
      MakeReveal ? MakeReveal(opened.Rewards, finished)
                 : UIRewardAnimation::Instantiate(opened.Rewards, {.AllowOpenAll = false,
                                                                   .PromptSellItemIds = std::move(opened.PromptSellItemIds),
                                                                   .ParentItem = container,
                                                                   .ShowSummary = false,
                                                                   .OnFinishedWithItems = finished});
  ScheduleCommand(OpenModal{.View = nested, .Animation = UIPopup::Animation::FadeIn, .CloseOnBackgroundClick = false});
  enable.Keep();
}

void UIContainerRewardButtons::Hatch() {
  // Unlike opening, this doesn't disable its button.
  if (!_item || !IsReady()) return;
  ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = _item, .Container = _item}, _hatchButton.Get());
}

void UIContainerRewardButtons::OnPetNamed(const Ref<const GameItem>& pet) {
  if (!_isLatestFlow || !OnContainerOpened) return;
  // Reported as a single reward that can't be swapped, marked as hatched.
  OnContainerOpened({.Items = {{.Item = pet, .IncludeInSwapping = false}}, .IsHatched = true});
}

}  // namespace Vaziza::UI
