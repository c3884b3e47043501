/*
 * Opens the popups that tell of rewards and of an active boost. The rewards of a collection come
 * one after another: OpenNext shows one in a modal, and the request to close that modal opens the
 * next. Their place in the list is kept in a Sequence that the callbacks share. The other two
 * commands open a single view each.
 */
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "device/Palettes.h"
#include "l10n/strings/screens/main.h"
#include "screens/main/CommandTable.h"
#include "shop/ItemCollectionReward.h"
#include "social/StringExtensions.h"
#include "ui/IGame.h"
#include "ui/UIViewExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/texts/UICountdownLabel.h"

namespace Vaziza {

using UI::UIPopup;
using UI::UIRewardAnimation;

namespace {

// Holds a copy of the command, because the later rewards are opened long after the handler has
// returned. It lives as long as a callback refers to it.
struct Sequence {
  OpenItemCollectionRewardPopup popup;
  size_t next = 0;
};

Ref<UI::UIView> OpenNext(const Ref<Sequence>& sequence) {
  // Ends the chain after the last reward, and opens nothing at all for an empty list.
  if (!IGame::Instance || sequence->next == sequence->popup.Rewards.size()) return nullptr;
  const size_t index = sequence->next++;
  // Captures by value, so the callback has its own Ref to the sequence and its own index.
  auto advance = [=](const UIPopup::CloseDelegate& answer) {
    answer(true);
    // While the first reward is shown, index is 0 and next is 1, so closing it opens the second
    // and next becomes 2. Asked again, the same callback compares 2 with 1 and does nothing.
    if (sequence->next == index + 1) OpenNext(sequence);  // and not again, however often it is asked to close
  };
  auto& reward = *sequence->popup.Rewards[index];
  auto view = UIRewardAnimation::Instantiate(reward.Rewards, {.BonusRewardType = reward.Type});
  // Only the first modal fades in; the others take its place without an animation.
  return IGame::Instance->OpenModal({.View = std::move(view),
                                     .ShouldClose = advance,
                                     .Animation = index == 0 ? UIPopup::Animation::FadeIn : UIPopup::Animation::None,
                                     .ShouldBeQueued = sequence->popup.ShouldBeQueued});
}

}  // namespace

static Ref<UI::UIView> OpenItemCollectionRewards(const OpenItemCollectionRewardPopup& command) {
  return OpenNext(std::make_shared<Sequence>(command));
}

static Ref<UI::UIView> OpenActiveSuperBoostDialog(const OpenActiveSuperBoostPopup& command) {
  const auto timeLeft = Engine::Make<UI::UICountdownLabel>();
  // At the end the label looks for the menu around it and closes that. The callback keeps a plain
  // pointer, since a Ref to the label stored in the label itself would keep it alive.
  timeLeft->Start({.End = command.ExpirationTime, .Text = [](int seconds) {
    const auto left = Strings::super_boost_remaining.Format(LocalizedValue::HoursMinutesSeconds(seconds));
    return Strings::super_boosted_for_duration.Format(Colored(Boldened(Sized(left, 17)), UI::Tertiary::Tangerine));
  }, .OnEnd = [label = timeLeft.get()] { ClosePopupOrNavigateBack(*label->GetFirstAncestor<UI::UIGenericMenu>()); }});
  return UI::UIGenericMenu::Open(
      {.Title = Strings::your_tickets_super_boosted,
       .Icon = UI::UIGenericMenu::IconType::SuperBoost,
       .Content = timeLeft,
       .Buttons = {{.Type = UI::UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::awesome_exclamation}}});
}

COMMANDS(OnGame<OpenRewardPopup>([](IGame& game, auto& popup) {
           // All rewards go into one animation here, not into a modal each as for a collection.
           return game.OpenModal({.View = UIRewardAnimation::Instantiate(
                                      popup.Rewards, {.AllowOpenAll = popup.AllowOpenAll,
                                                      .ClaimedGiftables = popup.ClaimedGiftables,
                                                      .PromptSellItemIds = popup.PromptSellItemIds,
                                                      .DeeplinkUrl = popup.DeeplinkUrl}),
                                  .Animation = UIPopup::Animation::FadeIn,
                                  .ShouldBeQueued = popup.ShouldBeQueued});
         }),
         On<OpenItemCollectionRewardPopup>(OpenItemCollectionRewards),
         On<OpenActiveSuperBoostPopup>(OpenActiveSuperBoostDialog))

}  // namespace Vaziza
