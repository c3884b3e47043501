#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "device/Palettes.h"
#include "l10n/Strings.h"
#include "screens/main/CommandTable.h"
#include "shop/ItemCollectionReward.h"
#include "social/StringExtensions.h"
#include "ui/IGame.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIPopup;
using UI::UIRewardAnimation;

namespace {

struct Sequence {
  OpenItemCollectionRewardPopup popup;
  size_t next = 0;
};

Ref<UI::UIView> OpenNext(const Ref<Sequence>& sequence) {
  if (!IGame::Instance || sequence->next == sequence->popup.Rewards.size()) return nullptr;
  const size_t index = sequence->next++;
  auto advance = [=](const UIPopup::CloseDelegate& answer) {
    answer(true);
    if (sequence->next == index + 1) OpenNext(sequence);  // and not again, however often it is asked to close
  };
  auto& reward = *sequence->popup.Rewards[index];
  auto view = UIRewardAnimation::Instantiate(reward.Rewards, {.BonusRewardType = reward.Type});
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
  auto end = command.ExpirationTime;
  auto label = Engine::Make<UI::UILabel>();
  auto refresh = [label = label.get(), end] {
    auto left = std::chrono::duration_cast<std::chrono::seconds>(end - Clock::Current().UtcNow());
    auto time = LocalizedValue::HoursMinutesSeconds(int32_t(std::max<int64_t>(left.count(), 0)));
    auto text = Colored(Boldened(Sized(Strings::super_boost_remaining.Format(time), 17)), UI::Tertiary::Tangerine);
    label->SetText(Strings::super_boosted_for_duration, text);
  };
  refresh();
  auto isOver = [end] { return end < Clock::Current().UtcNow(); };
  label->Schedule(refresh, {.every = 0.5, .until = isOver}).Keep();
  return UI::UIGenericMenu::Open(
      {.Title = Strings::your_tickets_super_boosted,
       .Icon = UI::UIGenericMenu::IconType::SuperBoost,
       .Content = label,
       .Buttons = {{.Type = UI::UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::awesome_exclamation}}});
}

COMMANDS(OnGame<OpenRewardPopup>([](IGame& game, auto& popup) {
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
