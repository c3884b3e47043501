/*
 * Reveals what a machine gave, first playing a box scene chosen by the reward's rarity, and lets a
 * single reward be swapped once on the spot. BeginReward starts the box, taps arrive in Advance,
 * and once the box is open SetDrawing hands the stage to the normal reveal. A swap runs from
 * SetSwapping through Swap, which waits for the answer, to ShowSwapped, which puts the new reward
 * in the old one's place. _isSwapping and _box decide what a tap means at a given moment.
 */
#include "screens/gacha/UIGachaAnimation.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "items/GameItemExtensions.h"
#include "screens/gacha/GachaDrawScene.h"
#include "screens/gacha/UIGachaInfo.h"
#include "screens/gacha/UIGachaItemSwapping.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/popups/PopupKeys.h"
#include "ui/rewards/RewardScene.h"
#include "ui/rewards/UIOpenAllButton.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaAnimation, UIRewardAnimation)

Ref<UIGachaAnimation> UIGachaAnimation::Instantiate(const GameItems& rewards, RewardAnimationOptions options) {
  return Make<UIGachaAnimation>(rewards, std::move(options));
}

void UIGachaAnimation::Bind() {
  UIRewardAnimation::Bind();
  _swapHeader->SetDisplay(false);
  _swapButton->SetDisplay(false);
  BindPress(*_drawAnimation, [this] { Advance(); }, {.effect = PressEffect::NONE});
  GoOnWithReturn(*_drawAnimation, [this] { Advance(); });
  BindPress(*_tapHint, [this] { Advance(); }, {.effect = PressEffect::NONE});
  BindPress(*_swapItemsButton, [this] { SetSwapping(true); });
  BindPress(*_cancel, [this] { SetSwapping(false); });
  BindPress(*_whatCanIGet, [this] {
    const auto& gacha = Options().Gacha;
    ScheduleCommand(OpenModal{.View = UIGachaSwapRates::MakePage(gacha->SwapRewardsId, gacha), .CreateNavController = true});
  });
  _swapButton->OnSwap.Add([this] { Swap(); }).Keep();
  BindPress(*_swapButton, [this] { Advance(); }, {.effect = PressEffect::NONE, .sound = false});  // where it says "Tap!"
}

void UIGachaAnimation::OnDispose() {
  UIRewardAnimation::OnDispose();
  _opening.Close();
  _boxScene.Close();
}

// --- The box

void UIGachaAnimation::BeginReward() {
  // With no scene for this rarity the reward is revealed at once, so a missing prefab costs the
  // box animation but not the reward.
  const bool hasBox = ShowBox();
  SetDrawing(hasBox);
  if (!hasBox) Reveal();
}

bool UIGachaAnimation::ShowBox() {
  ClearStage();
  Style().SetBackgroundColor(BackgroundColor());
  RemoveFromClassList("reveal--lit");
  RemoveRarityClasses(*this);
  // A rarity that orders below Common plays the box for Common.
  const auto rarity = std::max(ClaimedReward()->Rarity, ItemRarity::Common);
  const auto prefab = Scenes::Find(Scenes::Instance()->GetGachaAnimation(rarity));
  if (!prefab) return false;
  auto& scene = VirtualScene::Instantiate<GachaDrawScene>(*prefab);
  // Closing the connection disposes of the scene. It holds a handle and not a reference, because
  // the scene may have gone before the connection is closed.
  _boxScene = Connection([scene = Engine::Handle(&scene)] {
    if (scene) scene->Dispose();
  });
  scene.SetRarity(rarity);
  scene.SetRenderTarget(_drawAnimation.Get());
  _box = &scene.Animator();
  return true;
}

void UIGachaAnimation::SetDrawing(bool isDrawing) {
  EnableInClassList("gacha-animation--drawing", isDrawing);
  _drawAnimation->SetDisplay(isDrawing);
  _rewardAnimation->SetDisplay(!isDrawing);
  // Leaving the drawing state ends the wait for the box and disposes of its scene; _box then tests
  // as none, which sends later taps to the base class.
  if (isDrawing) return;
  _opening.Close();
  _boxScene.Close();
}

// A tap has three possible targets, tried in order: the swap in progress, which ignores it until
// the state has reached Spun, then the box, then the ordinary reward animation.
void UIGachaAnimation::Advance() {
  if (_isSwapping) {
    if (_swapButton->State() >= SwapState::Spun) ShowSwapped();
    return;
  }
  if (!_box) return UIRewardAnimation::Advance();
  if (!_box->Tap()) return;
  AddToClassList("gacha-animation--opening");
  _opening = Schedule([this] {
    // Keeps looking until the box is open. A box that has gone counts as open too, so the reveal
    // cannot get stuck waiting for it.
    if (_box && !_box->IsOpen()) return;
    RemoveFromClassList("gacha-animation--opening");
    SetDrawing(false);
    Reveal();
  }, {.every = 0});
}

// --- Another one in place of this one

void UIGachaAnimation::UpdateButtons() {
  UIRewardAnimation::UpdateButtons();
  SetRarityClass(*this, ClaimedReward()->Rarity);
  AddToClassList("reveal--lit");
  const auto& reward = *ClaimedReward();
  const auto& gacha = Options().Gacha;
  // One reward plus a bonus does not count as alone, so it gets neither the button to accept nor
  // the one to swap.
  const bool isAlone = AllRewards().size() == 1 && !Options().BonusRewardType;
  const bool canBeUsed = IsImmediatelyOpenable(reward) || IsHatchable(reward);
  _gotItButton->SetDisplay(isAlone && !canBeUsed);
  _swapItemsButton->SetDisplay(
      isAlone && !_hasSwapped && gacha && gacha->IsSwappable() &&
      IsSwappableInGacha(reward, Module::Get<IGachaManager>().KnownSwappableRarities(gacha->SwapRewardsId)));
}

void UIGachaAnimation::SetSwapping(bool isSwapping) {
  // Asking for the current state does nothing, which keeps the fade from playing again.
  if (!IsIdle() || _isSwapping == isSwapping) return;
  _isSwapping = isSwapping;
  _actions->SetDisplay(!isSwapping);
  _swapHeader->SetDisplay(isSwapping);
  _swapButton->SetDisplay(isSwapping);
  _swapButton->Update(isSwapping);
  UIAnimation::FadeIn(isSwapping ? *_swapHeader : *_actions, 0.3f).Play();
  Style().SetBackgroundColor(isSwapping ? UIGachaItemSwapping::BackgroundColor(false) : BackgroundColor());
}

void UIGachaAnimation::Swap() {
  _swapHeader->SetDisplay(false);
  _hasSwapped = true;
  if (auto* animator = Animator()) animator->SetSpinning(true);
  // The request can outlast the page, so the coroutine holds a watch on it and asks for the page
  // again after waiting, instead of capturing this.
  Async::Run([there = Watch(*this), gacha = Options().Gacha, given = ClaimedReward()]() -> Task<> {
    const auto page = [&] { return std::static_pointer_cast<UIGachaAnimation>(there()); };
    // Brings the page back from the swap if the coroutine ends before Keep() is reached, as it
    // does on an empty answer.
    Connection failed([&] {
      const auto self = page();
      if (!self) return;
      if (auto* animator = self->Animator()) animator->SetSpinning(false);
      self->SetSwapping(false);
      self->UpdateButtons();
    });
    const auto received = co_await Module::Get<IGachaManager>().SwapGachaRewardsAsync(gacha->SwapRewardsId, gacha->Id, {given});
    if (received.empty()) co_return;
    failed.Keep();
    const auto self = page();
    if (!self) co_return;
    self->_received = received.front();
    self->_swapButton->SetAnswered();
  });
}

void UIGachaAnimation::ShowSwapped() {
  // Cleared before the replacement is revealed, since Advance would otherwise go on treating taps
  // as part of the swap.
  _isSwapping = false;
  _swapButton->SetDisplay(false);
  _actions->SetDisplay(true);
  Replace(CurrentRewardIndex(), _received);  // and reveals it
}

}  // namespace Vaziza::UI
