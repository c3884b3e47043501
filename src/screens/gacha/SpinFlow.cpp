/*
 * Carries a press on a spin button through question, request and reveal, and round again for blind
 * boxes. Spin shares one SpinOrder with its helpers: MaySpin settles whether to go ahead,
 * AskForSpin brackets the request with LostSpins, and RewardsInTurn splits the result into groups
 * that Reveal shows one after another. For a box, SpinAgain links the open view to the loop in
 * Spin: it changes the order's button, runs MaySpin and wakes the loop for another request. The
 * page may go at any time, so it is looked up through page() when it is needed.
 */
#include "screens/gacha/SpinFlow.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/gacha.h"
#include "net/NetworkExceptions.h"
#include "screens/gacha/LostSpins.h"
#include "screens/gacha/Settings.h"
#include "screens/gacha/UIGachaAnimation.h"
#include "screens/gacha/cards/UIBlindboxGachaAnimation.h"
#include "shop/CanPay.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "ui/StoreReview.h"
#include "ui/UIViewExtensions.h"
#include "ui/UnderWay.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/WatchAd.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "ui/rewards/UIWallet.h"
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
  // The toggle shows the opposite of the setting: a setting of true, which means ask, leaves it
  // off.
  toggle->SetValueWithoutNotify(!Settings::ShowGrabMultiSpinConfirmation.Get());  // who has ticked it may be asked all the same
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
  // Stored whatever the answer was, so ticking the box and then cancelling still turns the
  // question off.
  Settings::ShowGrabMultiSpinConfirmation.Set(!toggle->Value());
  co_return spins;
}

// An ad decides by itself, and a button without a cost passes at once. A price is first checked
// against what the user has; then promo tokens get their own question, and other currencies the
// one about several spins.
Task<bool> MaySpin(Ref<SpinOrder> order, bool isForced = false) {
  const auto& button = order->Button;
  if (button.Type == GachaButton::ButtonType::Ad) {
    co_return co_await WatchAd(Shop::Offerwalls::VideoAdPlacement::Gacha(order->Gacha->Id), Shop::VideoAdSource::Gacha);
  }
  if (!button.Cost) co_return true;
  if (!CanPayOrOffer(button.Cost->Cost)) co_return false;
  if (button.Cost->Cost.Type == fbs::item::CurrencyType::PromoTokens) co_return co_await AskAboutPromoTokens(button);
  // Taken out of the order here, because a box spins again with the same order and the consent
  // must not carry over.
  const bool isConfirmed = std::exchange(order->IsConfirmed, false);  // this spin, not the one after it
  // With 10 spins, no consent yet and the setting on, this is true and the question follows. With
  // 1 spin it is false even if forced. The value also goes to the servers with the request.
  order->WasAsked = button.Spins > 1 && !isConfirmed && (isForced || Settings::ShowGrabMultiSpinConfirmation.Get());
  co_return !order->WasAsked || co_await AskAboutManySpins(button);
}

// --- After it

void PlayDrawSound(int spins) {
  PlaySound(spins < 10 ? Sounds::GachaSpin1x() : Sounds::GachaSpin10x());
  PlaySound(Sounds::DrumRoll());
}

// Whoever promised to call back may go without.
Task<> Until(std::function<void(std::function<void()> done)> begin) {
  // The callback holds copies of the source, and this function lets go of its own before it waits.
  // If the callback is dropped uncalled, no copy is left to keep the wait open, and the
  // cancellation that follows counts as a normal end.
  std::optional<TaskSource<>> source(std::in_place);
  auto end = source->GetTask();
  // Exchanging begin for null destroys it after the call, along with whatever it has captured, so
  // it can't keep a copy of the callback through the wait.
  std::exchange(begin, nullptr)([source = *source] { TaskSource(source).Finish(); });
  source.reset();
  try {
    co_await std::move(end);
  } catch (const AsyncCancelException&) {
    // A cancelled flow has to stop here. Were it swallowed like the other exception, the caller
    // would carry on with its next step.
    throw;
  } catch (const OperationCancelled&) {
  }
}

Task<> Show(Ref<UIView> view) {
  return Until([view](auto done) {
    WhenGone(*view, done);
    ScheduleCommand(OpenModal{.View = view, .Animation = PopupAnimation::FadeIn, .CloseOnBackgroundClick = false});
  });
}

// Whoever has got a bonus, or all that there is, has something else to look at first.
bool IsWorthRepeating(const Shop::GachaSpinResult& result) {
  if (!result.BonusRewards.empty()) return false;
  if (!result.Gacha || result.Gacha->UnseenBlindboxRewards().empty()) return true;
  // Looks for a reward neither won before nor waiting unseen. In a box of 6 with 4 won and 2
  // unseen there is none, so no repeat is offered; with 3 won and 2 unseen there is one.
  return std::ranges::any_of(result.Gacha->Rewards, [&](auto& reward) {
    return !reward.IsWon && !result.Gacha->Blindbox->IsRewardUnseen(*reward.Item);
  });
}

// The same for the same price, or as much of it as the user can still pay.
std::optional<GachaButton> FindRepeatableButton(const GachaButton& last) {
  const auto cost = last.SpinCost();
  if (!cost) return std::nullopt;
  const auto& inventory = Module::Get<IInventoryManager>();
  // The full price comes first, so the same number of spins is kept if it can be paid; a smaller
  // number is the fallback.
  if (inventory.CanPay(last.Cost->Cost)) return last;
  return GachaButton::MaxAffordableSpinButton(*cost, inventory);
}

// The summary of a box offers it again. The button is the one that it has shown, whatever the user has since.
class SpinAgain final : public IRepeatGachaSpinHandler {
 public:
  SpinAgain(Ref<SpinOrder> order, std::optional<GachaButton> button) : _order(std::move(order)), _button(std::move(button)) {}

  std::optional<RepeatableSpin> GetRepeatableSpin() const override {
    if (!_button) return std::nullopt;
    return RepeatableSpin{_button->Spins, _button->SpinCost()->Cost};
  }
  void ConfirmRepeat(UIView&, bool forced, std::function<void()> onConfirmed) override {
    // The order takes the offered button before MaySpin looks at it, since that may have fewer
    // spins than the one pressed first.
    if (_button) _order->Button = *_button;
    Async::Run([order = _order, forced, onConfirmed]() -> Task<> {
      if (co_await MaySpin(order, forced)) onConfirmed();
    });
  }
  void RepeatSpin(std::function<void()> onLoaded) override {
    // Set before OnWanted is called, because the loop in Spin reads it once Reveal returns. The
    // loop doesn't ask MaySpin again, so ConfirmRepeat has to come before this.
    IsWanted = true;
    _onLoaded = std::move(onLoaded);
    if (const auto wanted = std::exchange(OnWanted, nullptr)) wanted();
  }
  void SpinSequenceFinished() override {}
  void SetLoaded() {
    // Emptied before the call, so the loop and its guard can both call this and the view hears of
    // it once.
    if (const auto loaded = std::exchange(_onLoaded, nullptr)) loaded();
  }

  bool IsWanted = false;
  std::function<void()> OnWanted;

 private:
  const Ref<SpinOrder> _order;
  const std::optional<GachaButton> _button;  // none: it can't be had again
  std::function<void()> _onLoaded;
};

Task<> Reveal(SpinRewards rewards, Ref<const Shop::Gacha> gacha, Ref<SpinAgain> again = nullptr) {
  if (!gacha->IsBlindbox()) {
    co_return co_await Show(UIGachaAnimation::Instantiate(rewards.Items, {.Gacha = gacha, .BonusRewardType = rewards.For}));
  }
  // Bonuses leave here, which is why RevealBonuses can do without a handler: it sets the type for
  // its groups. Drawn contents of a box go on and need one, as OnWanted is set on it below.
  if (rewards.For) co_return co_await Show(UICardRewardReveal::Instantiate(rewards.Items, {.Gacha = gacha, .BonusRewardType = rewards.For}));
  const auto* wished = gacha->WishedReward();
  if (wished && std::ranges::any_of(rewards.Items, [&](auto& item) { return item->Id == wished->Item->Id; })) {
    Signal::Announce(Shop::GachaWishedItemWon{gacha->Id, std::make_shared<const Shop::GachaReward>(*wished)});
  }
  const auto box = UIBlindboxGachaAnimation::Instantiate(rewards.Items, gacha, again);
  // Ends when the box has gone or when RepeatSpin calls OnWanted. In the second case the box may
  // still be open while the next request runs.
  co_await Until([&](auto done) {  // or somebody wants more
    WhenGone(*box, done);
    again->OnWanted = done;
    ScheduleCommand(OpenModal{.View = box, .Animation = PopupAnimation::FadeIn, .CloseOnBackgroundClick = false});
  });
}

// What was in a blind box counts for the collection once it has been seen.
Task<Ref<Shop::Gacha>> Collect(Ref<const Shop::Gacha> gacha) {
  const auto unseen = gacha->UnseenBlindboxRewards();
  // Null tells Spin that there is no newer state to put on the page.
  if (unseen.empty()) co_return nullptr;
  const auto opened = co_await Module::Get<IGachaManager>().OpenBlindboxGachaRewardsAsync(
      gacha->Id, IGachaManager::Items(unseen.begin(), unseen.end()));
  co_await RevealBonuses(opened, gacha);
  co_return opened.UpdatedGacha;
}

Task<> TellThatBoxIsComplete() {
  co_await UIGenericMenu::Confirm({.Title = Strings::blind_box_complete,
                                   .Icon = UIGenericMenu::IconType::Alert,
                                   .Content = UILabel::PreLocalized(Strings::blind_box_complete_desc),
                                   .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::okay}}});
}

// The servers are asked once, and what came of it is shown, now or when the user is back.
Task<Ref<const Shop::GachaSpinResult>> AskForSpin(Ref<const SpinOrder> order) {
  // Held until this function is left, by answer or exception, so IsUnderWay covers the request but
  // not the reveal.
  const Connection end = BeginOnce(KeyOfSpin(*order->Gacha));
  auto& lost = Module::Get<LostSpins>();
  // The record must be written before the request, or a lost answer would leave nothing to compare
  // with.
  lost.Begin(*order->Gacha);
  try {
    co_return co_await Module::Get<IGachaManager>().RequestSpinGachaAsync(order->Gacha->Id, order->Button, order->Drop, order->WasAsked);
  } catch (const ServerErrorException&) {  // they have refused
    // A refusal is a known outcome, so the record can go. Other failures leave open whether the
    // spin took place, and the record stays for LookFor. After a success, Spin calls End once the
    // rewards have been shown.
    lost.End(true);
    throw;
  } catch (...) {
    lost.End(false);
    throw;
  }
}

}  // namespace

std::string KeyOfSpin(const Shop::Gacha& gacha) { return "spin " + gacha.Id; }

Task<> Reveal(GameItems rewards) { return Show(UIRewardAnimation::Instantiate(rewards, {})); }

Task<> RevealBonuses(Shop::BlindboxOpenRewardResult opened, Ref<const Shop::Gacha> gacha) {
  // Groups are shown one by one, and the message about the complete box waits for the last of
  // them.
  for (auto& bonus : opened.BonusRewards) {
    if (!bonus.Rewards.empty()) co_await Reveal({{bonus.Rewards.begin(), bonus.Rewards.end()}, bonus.Type}, gacha);
  }
  if (opened.HasKompuReward()) co_await TellThatBoxIsComplete();
}

std::vector<SpinRewards> RewardsInTurn(const Shop::GachaSpinResult& result) {
  // The drawn items come first and have no type; the bonuses follow in the order of the list
  // below. Empty groups are then removed, so an empty result means that there is nothing to show.
  std::vector<SpinRewards> all{{{result.Rewards.begin(), result.Rewards.end()}}};
  for (auto type : {BonusType::SpinProgress, BonusType::Progress, BonusType::Kompu, BonusType::LimitedTimeKompu}) {
    const auto bonus = result.BonusRewardItems(type);
    all.push_back({{bonus.begin(), bonus.end()}, type});
  }
  std::erase_if(all, [](auto& rewards) { return rewards.Items.empty(); });
  return all;
}

Task<> Spin(SpinOrder order, std::function<Ref<ISpinPage>()> page) {
  bool hasRevealed = false;
  // Runs on every way out, including a refused question or an exception, so the page gets its
  // Return. It refers to hasRevealed, which must be declared before it to outlive it.
  const Connection end([page, &hasRevealed] {
    if (const auto there = page()) there->Return(hasRevealed);
  });
  if (IsUnderWay(KeyOfSpin(*order.Gacha))) co_return;
  const auto asked = std::make_shared<SpinOrder>(std::move(order));
  if (!co_await MaySpin(asked)) co_return;
  for (auto again = std::make_shared<SpinAgain>(asked, std::nullopt);;) {
    // If the request fails in a repeated round, the box that asked for it would otherwise wait on.
    // After a success, SetLoaded has run already and this does nothing.
    const Connection loaded([again] { again->SetLoaded(); });  // whatever comes of it: somebody may be waiting
    const bool isBox = asked->Gacha->IsBlindbox();
    if (isBox) PlaySound(Sounds::BlindboxPurchase());
    // Taken before the request and closed after the last reveal, so it spans the answer as well as
    // the showing.
    Connection surprise = UIWallet::KeepSurprise();
    Connection waiting;
    if (const auto there = page()) waiting = ShowLoadingSoon(there->Buttons());
    const auto result = co_await AskForSpin(asked);
    waiting.Close();
    const auto rewards = RewardsInTurn(*result);
    if (!rewards.empty() && !isBox) PlayDrawSound(asked->Button.Spins);
    const bool isCovered = !Screen::IsLandscape();  // wide windows show what was won in the middle, before the page
    // In a repeated round the box is told that the answer is there, and the page isn't sent away a
    // second time.
    if (again->IsWanted) again->SetLoaded();
    else if (!rewards.empty() && isCovered && page()) co_await Until([page](auto done) { page()->Leave(done); });
    if (const auto there = page(); there && result->Gacha) there->Show(result->Gacha);
    // A new handler for this round's view, with its own IsWanted. The old one had to be told
    // first, in the step above.
    again = std::make_shared<SpinAgain>(asked, IsWorthRepeating(*result) ? FindRepeatableButton(asked->Button) : std::nullopt);
    for (auto& each : rewards) co_await Reveal(each, asked->Gacha, again);
    hasRevealed |= !rewards.empty();
    surprise.Close();
    // Comes after the reveals: if the program ends while they are shown, the record is still there
    // for the next start.
    Module::Get<LostSpins>().End(true);
    // The next round then starts from this state, and Begin records its spin count. The reveals
    // above still used the machine from before the spin.
    if (result->Gacha) asked->Gacha = result->Gacha;
    // Collecting waits for the last round, so a repeat goes straight to the next request.
    if (again->IsWanted) continue;
    if (isBox && !result->BonusRewardItems(BonusType::Kompu).empty()) co_await TellThatBoxIsComplete();
    else StoreReview::ShowPromptIfPossible();
    // Other machines have nothing to collect, and a page that collects does so itself. If the page
    // has gone, it is done here.
    if (!result->Gacha || !result->Gacha->IsBlindbox() || (page() && page()->Collects())) co_return;
    const auto collected = co_await Collect(result->Gacha);
    if (const auto there = page(); there && collected) there->Show(collected);
    co_return;
  }
}

}  // namespace Vaziza::UI
