/*
 * Presents one reward with its texts and, for a container, the buttons to open it. Instantiate
 * fills everything from the item and the configuration, then OnDisplayBegin builds the scene in
 * which the card appears. Taps on the page or the picture go through Advance, which either uses
 * the container or leaves the page. The connection to the scene is kept until OnDispose, so a page
 * that is covered for a while keeps its scene.
 */
#include "screens/events/UIEventRewardAnimation.h"

#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "items/GameItemExtensions.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/LocalizedString.h"
#include "shop/ShopSignals.h"
#include "ui/EventConstants.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/rewards/RewardScene.h"
#include "ui/rewards/UIContainerRewardButtons.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventRewardAnimation, UINavigationView)

Ref<UIEventRewardAnimation> UIEventRewardAnimation::Instantiate(Ref<const GameItem> reward,
                                                                const EventRewardAnimationConfiguration& configuration) {
  auto page = UIView::Instantiate<UIEventRewardAnimation>();
  // A stack of containers is cut to one, so three of them still show as a single item here. The
  // lines below read page->_item, as reward may have been moved from.
  page->_item = GetContainer(*reward) ? reward->WithAmount(1) : std::move(reward);  // one after the other is opened
  page->_ticketsContainer->SetDisplay(configuration.TicketsAmount > 0);
  page->_ticketsAmount->SetPrelocalizedText(LocalizedValue(configuration.TicketsAmount));
  page->_topTitle->SetDisplay(!configuration.TopTitle.empty());
  page->_topTitle->SetPrelocalizedText(configuration.TopTitle);
  page->_bottomTitle->SetDisplay(configuration.BottomTitle.has_value());
  page->_bottomTitle->SetPrelocalizedText(configuration.BottomTitle.value_or(""));
  page->_bottomDescription->SetPrelocalizedText(configuration.BottomDescription.value_or(""));
  page->_infoButton->SetDisplay(GetContainer(*page->_item) != nullptr);
  page->_containerButtons->BindItem(page->_item);
  page->_gotItButton->SetDisplay(!GetContainer(*page->_item));
  return page;
}

void UIEventRewardAnimation::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*this, [this] { Advance(); }, {.effect = PressEffect::NONE});
  BindPress(*_rewardAnimation, [this] { Advance(); }, {.effect = PressEffect::NONE});
  BindPress(*_gotItButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_infoButton, [this] { ShowItemInfo({.Item = _item}, _infoButton.Get()); });
  _containerButtons->OnSkip = [this] { ClosePopupOrNavigateBack(*this); };
  _containerButtons->OnContainerOpened = [this](const ContainerOpeningInfo& info) {
    if (!info.Items.empty()) {
      // Nothing is summed up for an empty opening; the page closes in either case.
      ScheduleCommand(OpenModal{.View = UIRewardsSummary::Instantiate(info.Items, {}), .Animation = PopupAnimation::FadeIn});
    }
    ClosePopupOrNavigateBack(*this);
  };
}

void UIEventRewardAnimation::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // _scene is still set when the page comes back to display, which keeps it from building a second
  // one; without an item there is nothing to build.
  if (!_item || _scene) return;
  Signal::Dispatch(Signals::AvatarViewDeactivateRequest{});
  Style().SetBackgroundColor(UIRewardAnimation::BackgroundColor());
  auto card = UIItemCard::Instantiate(_item, UIItemCardOptions::RewardDialog | UIItemCardOptions::NoLightMode |
                                                 UIItemCardOptions::HideNameAndStars);
  try {
    auto& scene = UIRewardAnimation::BuildScene(*_rewardAnimation, card, *_item);
    // Disposed through a handle that is checked first, since the scene may be gone before the
    // connection closes.
    _scene = Connection([scene = Engine::Handle(&scene)] {
      if (scene) scene->Dispose();
    });
  } catch (const Error& error) {
    Log::Error("The reward is shown without its scene: {}", error.Message());
    _rewardAnimation->Add(card);
  }
}

void UIEventRewardAnimation::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  Signal::Dispatch(Signals::AvatarViewUpdateVisibilityRequest{});
}

void UIEventRewardAnimation::OnDispose() {
  UINavigationView::OnDispose();
  _scene.Close();
}

void UIEventRewardAnimation::Advance() {
  // An item that can be opened or hatched is handed to the container buttons, and the page stays
  // until OnContainerOpened or OnSkip closes it.
  if (_item && (IsImmediatelyOpenable(*_item) || IsHatchable(*_item))) _containerButtons->Use();
  else ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
