/*
 * Leads through a list of rewards one at a time and gathers in _finalRewards what the user ends up
 * with. Instantiate sets the page up, the first display starts ShowReward, and a tap or a button
 * leads from Reveal to ProceedToNextReward, until Finish opens the summary or closes the page.
 * Opened containers and open-all put other rewards in place of the current one. _isOnStage and the
 * animator hold back taps during a reveal, _recycling holds back the end, and _isFinished lets the
 * callback run once at most.
 */
#include "ui/rewards/UIRewardAnimation.h"

#include "base/ColorExtensions.h"
#include "commands/DeepLink.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/UserSignals.h"
#include "device/Palettes.h"
#include "engine/scene/SceneCamera.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "l10n/strings/ui/rewards.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "shop/IItemShop.h"
#include "shop/ShopSignals.h"
#include "ui/StoreReview.h"
#include "ui/UIViewExtensions.h"
#include "ui/UIWorldDocumentInternal.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UITouchAndHoldButton.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UIItemCard.h"
#include "ui/popups/PopupKeys.h"
#include "ui/rewards/RewardScene.h"
#include "ui/rewards/UIBlindboxSpinRewardButtons.h"
#include "ui/rewards/UIContainerRewardButtons.h"
#include "ui/rewards/UIGachaBonusFooter.h"
#include "ui/rewards/UIOpenAllButton.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "ui/texts/UILabel.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRewardAnimation, UINavigationView)

Ref<UIRewardAnimation> UIRewardAnimation::Instantiate(const GameItems& rewards, RewardAnimationOptions options) {
  return Make<UIRewardAnimation>(rewards, std::move(options));
}

Color UIRewardAnimation::BackgroundColor() {
  return ComposeWith(DarkGranite::Blackfish, DarkGranite::Blackfish60);  // things shine at night, in both looks
}

void UIRewardAnimation::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UIRewardAnimation::Bind() {
  BindPress(*_rewardAnimation, [this] { Advance(); }, {.effect = PressEffect::NONE});
  GoOnWithReturn(*_rewardAnimation, [this] { Advance(); });
  BindPress(*_gotItButton, [this] { CloseWithAll(); });
  BindPress(*_infoButton, [this] { ShowInfo(); });
  BindPress(*_selectGiftButton, [this] { SelectGift(); });
  BindPress(*_giftExchangingButton, [this] { ScheduleCommand(OpenGiftExchange{_options.ClaimedGiftables}); });
  BindPress(*_openDeeplinkButton, [this] {
    ScheduleCommand(_deeplinkCommand);
    Close(false);
  });
  _discardButton->OnTouchAndHold.Add([this] { Discard(); }).Keep();
  _listening = Signal::AddListener<Signals::GiftExchanged>([this](auto&) { Close(); });  // on a page above this one
  _containerButtons->IsReady = [this] { return IsIdle(); };
  _containerButtons->OnSkip = [this] { OnProceedingClick(); };
  _containerButtons->OnContainerOpened = [this](const ContainerOpeningInfo& info) { OnContainerOpened(info); };
  _blindboxSpinButtons->SetOnFinished([this] { OnProceedingClick(); });
  _openAll->OnNestedFlowWillStart = [this] { _containerButtons->SetIsLatestFlow(false); };
  _openAll->OnFinishedWithItems = WhileThere(*this, [this](const Rewards& rewards) { OnOpenAllFinished(rewards); });
}

void UIRewardAnimation::SetUp(const GameItems& rewards, RewardAnimationOptions options) {
  _rewards = PrepareRewards(rewards);
  _options = std::move(options);
  const auto link = DeepLinkParser::Parse(_options.DeeplinkUrl);
  if (link) _deeplinkCommand = DeepLinkProcessor::ParseCommand(*link);
  const auto& giftables = _options.ClaimedGiftables;
  // Open-all needs a reward that is no container, and more than one reward or gift entry. Two
  // containers alone don't get it; a container with an ordinary item does, and so does one
  // ordinary item with two entries in ClaimedGiftables.
  const bool hasOrdinary = std::ranges::any_of(_rewards, [](auto& item) { return !GetContainer(*item); });
  _canOpenAll = _options.AllowOpenAll && hasOrdinary && (_rewards.size() > 1 || giftables.size() > 1);
  _openAll->BindItems(_rewards);
  _openAll->SetDisplay(_canOpenAll);
  // For exactly one gift: one entry with one item in it. The size is checked first, as begin() of
  // an empty collection must not be read.
  _giftExchangingContainer->SetDisplay(giftables.size() == 1 && giftables.begin()->second.size() == 1);
  _parentImage->SetDisplay(_options.ParentItem != nullptr);
  if (auto& parent = _options.ParentItem) {
    LoadItemImage(*_parentImage, *parent);
  }
  for (auto* element : {_infoButton.Get().get(), _selectGiftButton.Get().get(), _openDeeplinkButton.Get().get()}) {
    element->SetDisplay(false);
  }
  _discardContainer->SetDisplay(false);
}

void UIRewardAnimation::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  RegisterBackCallback([this] {
    // An egg is kept: to use it opens its page, from which the way back leads here.
    const bool isEgg = _currentRewardIndex >= 0 && IsHatchable(*ClaimedReward());
    isEgg ? OnProceedingClick() : Advance();
    return true;
  });
  // If the display begins again, the sequence stays where it was and doesn't start over.
  if (_currentRewardIndex >= 0) return;
  if (_rewards.empty()) {
    Log::Error("No rewards for the reward animation.");
    return Close();
  }
  ShowReward(0);
}

void UIRewardAnimation::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  UnregisterBackCallback();
  StoreReview::ShowPromptIfPossible();
  Signal::Dispatch(Signals::AvatarViewUpdateVisibilityRequest{});
}

void UIRewardAnimation::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
  ClearStage();
}

// --- One reward after the other

void UIRewardAnimation::ShowReward(int index) {
  if (index >= std::ssize(_rewards) || !_continueShowingRewards) return Finish();
  // The button splits its items from this index on, so both have to move together.
  _currentRewardIndex = _openAll->CurrentRewardIndex = index;
  BeginReward();
}

void UIRewardAnimation::Reveal() {
  Signal::Dispatch(Signals::CloseMiniProfileRequest{});
  Signal::Dispatch(Signals::AvatarViewDeactivateRequest{});
  Style().SetBackgroundColor(BackgroundColor());
  // Replace reveals a reward again that is already shown, so the old card and scene have to go
  // first.
  ClearStage();
  const auto& reward = ClaimedReward();
  auto card = UIItemCard::Instantiate(reward, UIItemCardOptions::RewardDialog | UIItemCardOptions::NoLightMode);
  try {
    auto& scene = BuildScene(*_rewardAnimation, card, *reward);
    _animator = &scene.Animator();
    _scene = Connection([scene = Engine::Handle(&scene)] {
      if (scene) scene->Dispose();
    });
  } catch (const Error& error) {
    Log::Error("The reward is shown without its scene: {}", error.Message());
    ClearStage();
    // The bare card takes the stage. IsIdle() counts a missing animator as ready, so the user can
    // still go on.
    _rewardAnimation->Add(card);
  }
  _isOnStage = true;
  UpdateButtons();
}

void UIRewardAnimation::UpdateButtons() {
  const auto& reward = ClaimedReward();
  auto* shop = Module::TryGet<IItemShop>();
  _bonusFooter->SetUp(_options.BonusRewardType, [this] { Advance(); });
  const bool isForSomebody = IsGift(*reward) && shop && shop->GiftingUserId();
  _selectGiftButton->SetDisplay(isForSomebody);
  _infoButton->SetDisplay(GetContainer(*reward) != nullptr);
  _containerButtons->BindItem(reward);
  _blindboxSpinButtons->BindItem(reward);
  const bool isUsed = IsImmediatelyOpenable(*reward) || IsHatchable(*reward) || reward->IsBlindBoxSpinCurrency();
  const bool isLast = _currentRewardIndex + 1 == std::ssize(_rewards);
  if (isLast && _options.ClaimedGiftables.empty()) _openAll->SetDisplay(false);  // of several gifts it leads to the exchange
  // With three ordinary rewards and open-all allowed, this comes at index 2. Without open-all it
  // comes at each of them, and CloseWithAll then takes those not shown yet as well.
  _gotItButton->SetDisplay(!_options.BonusRewardType && !isUsed &&  // those have buttons of their own
                           (isLast || !_canOpenAll));               // it would hide what is still to come
  _gotItButton->EnableInClassList("button-primary", !isForSomebody);
  _openDeeplinkButton->SetDisplay(_deeplinkCommand && _rewards.size() == 1);
  UpdateDiscardContainer();
}

RewardScene& UIRewardAnimation::BuildScene(UIImage& stage, const Ref<UIItemCard>& card, const GameItem& reward) {
  const auto prefab = Engine::DataAsset::Load<VirtualSceneTemplate>(Module::Get<Scenes>().rewardAnimation);
  auto& scene = VirtualScene::Instantiate<RewardScene>(*prefab);
  // If a step in here throws, the caller has no hold of the scene yet, so it is disposed before
  // the error goes on. Reveal catches an Error and shows the card alone.
  try {
    scene.Camera()->settings.background = Color::Clear();
    scene.Sounds().Rarity = reward.Rarity;
    scene.Card().Show(card, reward.Rarity);
    scene.SetRenderTarget(std::static_pointer_cast<UIImage>(stage.Share()));
  } catch (...) {
    scene.Dispose();
    throw;
  }
  return scene;
}

void UIRewardAnimation::ClearStage() {
  // From here to the next Reveal IsIdle() is false, so a second tap can't skip a reward.
  _isOnStage = false;
  _scene.Close();
  ClearAndDisposeChildren(*_rewardAnimation);
}

RewardAnimator* UIRewardAnimation::Animator() const { return _animator.Get(); }

bool UIRewardAnimation::IsIdle() const {
  return _isOnStage && (!_animator || _animator->CurrentState() == RewardAnimator::Loop);
}

void UIRewardAnimation::Advance() {
  if (_currentRewardIndex < 0) return;
  // A container or an egg is used, not passed by; the sequence then goes on from
  // OnContainerOpened.
  if (IsImmediatelyOpenable(*ClaimedReward()) || IsHatchable(*ClaimedReward())) _containerButtons->Use();
  else OnProceedingClick();
}

void UIRewardAnimation::OnProceedingClick() {
  if (IsIdle()) ProceedToNextReward(true);
}

// includeCurrent is false when other rewards have already been added in place of the current one.
// It is added before ShowReward, which may go straight to Finish, where _finalRewards is read.
void UIRewardAnimation::ProceedToNextReward(bool includeCurrent) {
  ClearStage();
  _containerButtons->BindItem(nullptr);
  _blindboxSpinButtons->BindItem(nullptr);
  if (includeCurrent) _finalRewards.push_back({ClaimedReward()});
  ShowReward(_currentRewardIndex + 1);
}

void UIRewardAnimation::AddFinalRewards(const Rewards& rewards) {
  _finalRewards.insert(_finalRewards.end(), rewards.begin(), rewards.end());
}

void UIRewardAnimation::OnContainerOpened(const ContainerOpeningInfo& info) {
  // A hatching that brings nothing, or that comes after open-all has ended the sequence, is
  // ignored. Any other container counts as opened even when it was empty, and the next reward
  // follows.
  if (info.IsHatched && (!_continueShowingRewards || info.Items.empty())) return;
  Rewards rewards = info.Items;
  // What has hatched keeps its flags; the contents of other containers are taken out of swapping.
  if (!info.IsHatched) {
    for (auto& reward : rewards) {
      reward.IncludeInSwapping = false;
      reward.IsFromContainer = true;
    }
  }
  AddFinalRewards(rewards);
  ProceedToNextReward(false);  // the container is gone
}

void UIRewardAnimation::OnOpenAllFinished(const Rewards& rewards) {
  // The list already covers the reward on the stage and those after it. With five rewards and a
  // press at index 2, _finalRewards holds what came of 0 and 1 and now gets what came of 2 to 4.
  // The flag has to be cleared before ProceedToNextReward, or index 3 would be shown next.
  _containerButtons->SetIsLatestFlow(true);
  AddFinalRewards(rewards);
  _continueShowingRewards = false;
  ProceedToNextReward(false);
}

// --- The end

void UIRewardAnimation::Finish() {
  // A reward that is being recycled may still turn into currency. The end is put off until the
  // last answer, when Discard calls this again.
  _waitsForRecycling = _recycling > 0;
  if (_waitsForRecycling) return;
  // Who leaves in the middle of a container has nothing left to look at, nor has who got a single thing out of one.
  const bool isSingle = _rewards.size() == 1 && _finalRewards.size() == 1 && _options.ClaimedGiftables.empty();
  // One box with one thing in it counts 1 and 1, and the page just closes. The same box with three
  // things counts 1 and 3 and may get a summary.
  const bool hasSummary = _options.ShowSummary && !_finalRewards.empty() && !isSingle;
  if (hasSummary && ShouldShowSummary(_rewards, _finalRewards)) OpenSummary();
  else CloseAfterAll();
}

void UIRewardAnimation::OpenSummary() {
  // For a bonus reward no machine is passed on, so the id stays empty and the summary offers no
  // swapping.
  const auto gacha = _options.BonusRewardType ? nullptr : _options.Gacha;
  const auto swapRewardsId = gacha ? gacha->SwapRewardsId : std::string();
  auto summary = UIRewardsSummary::Instantiate(
      _finalRewards, {.Gacha = gacha,
                      .SwapRewardsId = swapRewardsId,
                      .SwappableRarities = gacha ? Module::Get<IGachaManager>().KnownSwappableRarities(swapRewardsId)
                                                 : std::vector<ItemRarity>(),
                      .Giftables = _options.ClaimedGiftables,
                      .OnFinished =
                          [weak = Weak<VisualElement>(Share())] {
                            if (auto self = weak.lock()) static_cast<UIRewardAnimation&>(*self).CloseAfterAll();
                          },
                      .DeeplinkCommand = _deeplinkCommand});
  ScheduleCommand(OpenModal{.View = summary, .Animation = UIPopup::Animation::FadeIn});
}

void UIRewardAnimation::Close(bool invokeCallbacks) {
  // The first call wins, whichever way it comes; later ones neither report nor navigate back
  // again.
  if (std::exchange(_isFinished, true)) return;
  // The callback or the navigation may drop the last reference while this still runs.
  const auto self = Share();
  if (invokeCallbacks && _options.OnFinishedWithItems) _options.OnFinishedWithItems(_finalRewards);
  ClosePopupOrNavigateBack(*this);
}

// Whoever has opened this page tells of all that was in there.
void UIRewardAnimation::CloseWithAll() {
  // Takes the reward on the stage and those after it as they are, unopened containers included. At
  // index 1 of three it adds 1 and 2 to what came of 0.
  for (size_t i = std::max(_currentRewardIndex, 0); i < _rewards.size(); ++i) _finalRewards.push_back({_rewards[i]});
  Close();
}

// Who leaves earlier is on the way to something else.
void UIRewardAnimation::CloseAfterAll() {
  if (_isFinished) return;
  const auto self = Share();  // closing may let go of it
  Close();
  ShowYouGotAGiftPopup(_rewards);
}

// --- What else can be done with a reward

void UIRewardAnimation::UpdateDiscardContainer() {
  const auto& reward = ClaimedReward();
  const auto* shop = Module::TryGet<IItemShop>();
  const bool isOffered = std::ranges::count(_options.PromptSellItemIds, reward->Id) > 0;
  const auto price = isOffered && shop ? shop->GetRecyclePrice(*reward) : std::nullopt;
  _discardContainer->SetDisplay(price.has_value());
  if (!price) return;
  // Without an inventory the reward's own amount stands. Otherwise later rewards with the same id
  // are taken off the count, so that it stops at the one on the stage: 7 in the inventory and 2
  // still to come show 5.
  int64_t owned = reward->Amount;
  if (const auto* inventory = Module::TryGet<IInventoryManager>()) {
    owned = inventory->GetItemCount(reward->Key());
    for (size_t i = _currentRewardIndex + 1; i < _rewards.size(); ++i) {
      if (_rewards[i]->Id == reward->Id) owned -= _rewards[i]->Amount;
    }
  }
  _discardContainer->SetEnabled(true);
  _ownedLabel->SetText(Strings::amount_owned, owned);
  _discardButton->ShowCaption(false);
  _discardButton->SetText(Strings::recycle_item);
  _discardButton->SetCurrency(price->MultipliedBy(reward->Amount));
  _discardButton->ResetProgress();
}

void UIRewardAnimation::Discard() {
  _discardContainer->SetEnabled(false);
  ++_recycling;
  // The index is copied, as the user may be at another reward when the answer comes. Holding self
  // keeps the page and its counter alive until then.
  Async::Run([self = std::static_pointer_cast<UIRewardAnimation>(Share()),
              index = _currentRewardIndex]() -> Task<> {
    // Counts down on each way out of the task, after Replace, so that a Finish that has waited
    // sees the currency.
    const Connection end([&] {
      if (--self->_recycling == 0 && self->_waitsForRecycling && !self->IsDisposed()) self->Finish();
    });
    const auto currency = co_await Module::Get<IItemShop>().RecycleAsync(self->_rewards[index]);
    if (currency && !self->IsDisposed()) self->Replace(index, currency);
  });
}

// The user may have gone on meanwhile.
void UIRewardAnimation::Replace(int index, const Ref<const GameItem>& other) {
  // The old reward may be among the final ones already. It is found there as the same object, not
  // by its id, so another reward of the same kind stays.
  const auto gone = std::exchange(_rewards[static_cast<size_t>(index)], other);
  for (auto& reward : _finalRewards) {
    if (reward.Item == gone) reward.Item = other;
  }
  // The button has a list of its own and would still hand on the old reward.
  _openAll->BindItems(_rewards);
  if (_currentRewardIndex == index && _isOnStage) Reveal();
}

void UIRewardAnimation::SelectGift() {
  Async::Run([self = std::static_pointer_cast<UIRewardAnimation>(Share())]() -> Task<> {
    auto& shop = Module::Get<IItemShop>();
    const auto userId = shop.GiftingUserId();
    if (!userId || !IsGift(*self->ClaimedReward())) co_return;
    const auto container = co_await shop.FindOwnedContainerAsync(self->ClaimedReward());
    // The user may have left during the search; then nothing is closed or sent.
    if (!container || self->IsDisposed()) co_return;
    self->Close();
    ScheduleCommand(OpenSendGift{*userId, container});
  });
}

void UIRewardAnimation::ShowInfo() {
  ShowItemInfo({.Item = ClaimedReward()}, _infoButton.Get());
}

}  // namespace Vaziza::UI
