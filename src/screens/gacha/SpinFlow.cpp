#include "screens/gacha/SpinFlow.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/Settings.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "l10n/Strings.h"
#include "shop/CanPay.h"
#include "shop/Gacha.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/WatchAd.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using BonusType = fbs::networking::socket::shop::GachaBonusRewardType;
using Shop::GachaButton;

namespace {

// --- Before the spin

Task<bool> AskAboutPromoTokens(GachaButton button) {
  return UIGenericMenu::Confirm(
      {.Title = Strings::promo_token_draw_alert_title,
       .Icon = UIGenericMenu::IconType::AccountBound,
       .Content = Engine::Make<UILabel>(Strings::promo_token_draw_alert_description),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                    .Text = Strings::draw_for_amount.Format(button.Cost->DisplayName(true))},
                   UIGenericMenu::Button::Cancel()}});
}

Task<bool> AskAboutManySpins(GachaButton button) {
  auto content = Engine::Make<Engine::VisualElement>();
  content->AddToClassList("gacha-multi-spin-content");
  auto question = Engine::Make<UILabel>();
  question->SetText(Strings::are_you_sure_you_want_to_draw_n_times, button.Spins);
  content->Add(question);
  auto row = Engine::Make<Engine::VisualElement>();
  row->AddToClassList("gacha-multi-spin-checkbox");
  auto toggle = Engine::Make<UISwitchToggle>();
  row->Add(toggle);
  auto label = Engine::Make<UILabel>(Strings::grab_multiple_spin_dont_ask_me_again);
  BindPress(*label, [toggle = toggle.get()] { toggle->SetValue(!toggle->Value()); }, {.effect = PressEffect::NONE});
  row->Add(label);
  content->Add(row);
  const bool spins = co_await UIGenericMenu::Confirm(
      {.Title = Strings::confirm_multiple_draws,
       .Content = content,
       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary,
                                               Strings::draw_amount.Format(button.Spins), button.Cost->Cost, nullptr),
                   UIGenericMenu::Button::Cancel()}});
  if (toggle->Value()) Settings::ShowGrabMultiSpinConfirmation.Set(false);
  co_return spins;
}

Task<bool> MaySpin(Ref<SpinOrder> order) {
  const auto& button = order->Button;
  if (button.Type == GachaButton::ButtonType::Ad) {
    co_return co_await WatchAd(Shop::Offerwalls::VideoAdPlacement::Gacha(order->Gacha->Id), Shop::VideoAdSource::Gacha);
  }
  if (!button.Cost) co_return true;
  if (!CanPayOrOffer(button.Cost->Cost)) co_return false;
  if (button.Cost->Cost.Type == fbs::item::CurrencyType::PromoTokens) co_return co_await AskAboutPromoTokens(button);
  order->WasAsked = button.Spins > 1 && Settings::ShowGrabMultiSpinConfirmation.Get();
  co_return !order->WasAsked || co_await AskAboutManySpins(button);
}

// --- After it

void PlaySpinSound(int spins) {
  PlaySound(spins < 10 ? Sounds::GachaSpin1x() : Sounds::GachaSpin10x());
  PlaySound(Sounds::DrumRoll());
}

// Whoever promised to call back may go without.
Task<> Until(std::function<void(std::function<void()> done)> begin) {
  std::optional<TaskSource<>> source(std::in_place);
  auto end = source->GetTask();
  std::exchange(begin, nullptr)([source = *source] { TaskSource(source).Finish(); });
  source.reset();
  try {
    co_await std::move(end);
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const OperationCancelled&) {
  }
}

// Until boxes are opened by hand, what was in them counts for the collection as soon as it has been shown.
Task<Ref<Shop::Gacha>> Collect(Ref<const Shop::Gacha> gacha) {
  const auto unseen = gacha->UnseenBlindboxRewards();
  if (unseen.empty()) co_return nullptr;
  const auto opened = co_await Module::Get<IGachaManager>().OpenBlindboxGachaRewardsAsync(
      gacha->Id, IGachaManager::Items(unseen.begin(), unseen.end()));
  for (auto& bonus : opened.BonusRewards) {
    if (!bonus.Rewards.empty()) co_await Reveal({bonus.Rewards.begin(), bonus.Rewards.end()});
  }
  co_return opened.UpdatedGacha;
}

}  // namespace

Task<> Reveal(GameItems rewards) {
  return Until([rewards = std::move(rewards)](auto done) {
    const auto view = UIRewardAnimation::Instantiate(rewards, {});
    WhenGone(*view, done);
    ScheduleCommand(OpenModal{.View = view, .Animation = PopupAnimation::FadeIn});
  });
}

std::vector<GameItems> RewardsInTurn(const Shop::GachaSpinResult& result) {
  std::vector<GameItems> all{{result.Rewards.begin(), result.Rewards.end()}};
  for (auto type : {BonusType::SpinProgress, BonusType::Progress, BonusType::Kompu, BonusType::LimitedTimeKompu}) {
    const auto bonus = result.BonusRewardItems(type);
    all.emplace_back(bonus.begin(), bonus.end());
  }
  std::erase_if(all, [](auto& rewards) { return rewards.empty(); });
  return all;
}

Task<> Spin(SpinOrder order, std::function<Ref<ISpinPage>()> page) {
  const Connection end([page] {
    if (const auto there = page()) there->Return();
  });
  const auto asked = std::make_shared<SpinOrder>(std::move(order));
  if (!co_await MaySpin(asked)) co_return;
  const auto result = co_await Module::Get<IGachaManager>().RequestSpinGachaAsync(asked->Gacha->Id, asked->Button,
                                                                                  asked->Drop, asked->WasAsked);
  const auto rewards = RewardsInTurn(*result);
  if (!rewards.empty()) {
    PlaySpinSound(asked->Button.Spins);
    if (page()) co_await Until([page](auto done) { page()->Leave(done); });
  }
  if (const auto there = page(); there && result->Gacha) there->Show(result->Gacha);
  for (auto& each : rewards) co_await Reveal(each);
  if (!result->Gacha || !result->Gacha->IsBlindbox()) co_return;
  const auto collected = co_await Collect(result->Gacha);
  if (const auto there = page(); there && collected) there->Show(collected);
}

}  // namespace Vaziza::UI
