/*
 * Shows one machine with its rewards, guarantees, progress and buttons, and serves as the page for
 * the spin flow. Show replaces the whole state and is the way in for the first machine, for
 * GachaUpdated signals, for a refresh and for the result of a spin. Spin locks the page and hands
 * over to UI::Spin, which calls Leave, Show and Return back on it. _isSpinning ties this together:
 * it blocks a second press and keeps a late refresh from interfering.
 */
#include "screens/gacha/UIGacha.h"

#include "commands/Shop.h"
#include "core/Async.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "items/InventorySignals.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RarityColors.h"
#include "l10n/Duration.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SwappableRewards.h"
#include "screens/gacha/UIGachaBadges.h"
#include "screens/gacha/UIGachaButtons.h"
#include "screens/gacha/UIGachaLimitedTimeKompuBanner.h"
#include "screens/gacha/UIGachaProgressReward.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIHint.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGacha, UINavigationView)

namespace {

class GachaRewardsProvider final : public UICollectionProvider {
 public:
  explicit GachaRewardsProvider(Ref<const Shop::Gacha> gacha) : _gacha(std::move(gacha)) {}
  void Bind() override {
    if (!_gacha->Rewards.empty()) AddCells(int(_gacha->Rewards.size()));
  }
  Ref<UIView> CellForIndex(int) override { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& reward = _gacha->Rewards[size_t(index)];
    card.BindLegacyGachaItem(reward);
    // The item is captured by itself, so the handler doesn't depend on the provider, which Show
    // replaces.
    card.OnPress = [item = reward.Item] {
      ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = item, .Details = ItemInfoConfiguration::GachaItemInfo()});
    };
  }

 private:
  const Ref<const Shop::Gacha> _gacha;
};

}  // namespace

Ref<UIGacha> UIGacha::Instantiate(Ref<const Shop::Gacha> gacha, IGachaManager::Drop drop) {
  auto page = UIView::Instantiate<UIGacha>();
  LogInstantiation(*page, {gacha->Id});
  page->_drop = std::move(drop);
  page->_gachaCells->SetCellLayout(UIItemGrid::MakeLayout());
  page->Show(std::move(gacha));
  return page;
}

bool UIGacha::DuplicatesView(const UINavigationView& other) const {
  const auto* page = dynamic_cast<const UIGacha*>(&other);
  // Compared by id, since a newer state of the same machine is another object.
  return page && page->_gacha && _gacha && page->_gacha->Id == _gacha->Id;
}

void UIGacha::Bind() {
  AddToClassList("gacha");
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_infoButton, [this] { ScheduleCommand(RouteToGachaInfo{_gacha}); });
  BindPress(*_gachaSwap, [this] { OpenSwapping(_gacha); });
  _limitedTimeKompuBanner->OnPress = [this] {
    // The loop returns in its first pass, so the first reward is opened; without one, nothing
    // happens.
    for (auto& reward : GetProgress(*_gacha, GachaProgress::Info::BonusType::LimitedTimeKompu)) return reward.ShowInfo();
  };
  _buttons->OnButtonClicked = [this](auto& button) { Spin(button); };
  // Set up here rather than for the time of display, so a page that is covered still takes the new
  // state. LostSpins announces this signal too.
  _listening = Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    if (_gacha && update.Gacha->Id == _gacha->Id) Show(update.Gacha);
  });
}

void UIGacha::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _gachaCells->Collection()->ScrollView()}));
  if (!_gacha) return;
  _buttons->Update(_gacha);  // as the user can pay by now
  _gachaWallet->Configure(WalletFor(*_gacha));
  // The window has turned: what was won stands before the page now, and no longer covers it.
  if (Screen::IsLandscape() && !_sliding.IsValid()) _contentContainer->Style().SetTranslate(Engine::Translate::None());
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { UpdateSwapping(); });
  WhileDisplayed(Schedule([this, hasStarted = _gacha->HasStarted()]() mutable {
    // The exchange gives the previous value and stores the present one, so this holds just once,
    // at the change from false to true. A machine that had started when the page was displayed
    // doesn't trigger it.
    if (!std::exchange(hasStarted, _gacha->HasStarted()) && hasStarted) Refresh(true);
  }, {.every = 1}));
  if (_gacha->IsSwappable()) Refresh(false);
}

// What begins now may be other than was said before; and it has to be known what can be swapped.
void UIGacha::Refresh(bool hasBegun) {
  LoadWhileThere(*this, "UIGacha.Refresh", [this, hasBegun]() -> Task<> {
    auto& manager = Module::Get<IGachaManager>();
    // Loads the rarities and containers on which HasWonAnySwappableRewards depends, so it has to
    // finish before either update below.
    co_await LoadOwnedSwappableRewards(_gacha);  // boxes aren't known before
    const auto gacha = hasBegun ? co_await manager.GetGachaAsync(_gacha->Id) : nullptr;
    // During the wait the page may have been disposed, or a spin begun. The spin flow brings its
    // own new state through Show, which an older answer must not overwrite.
    if (IsDisposed() || _isSpinning) co_return;
    if (gacha) Show(gacha);
    else UpdateSwapping();
  });
}

void UIGacha::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
  _sliding.Stop();
}

// --- What there is

void UIGacha::Show(Ref<const Shop::Gacha> gacha) {
  // Replaced first, because the updates below read the member.
  _gacha = std::move(gacha);
  UpdateHead();
  UpdateGuarantees();
  _progressRewards->Update(*_gacha);
  _limitedTimeKompuBanner->Update(_gacha->LimitedTimeKompu);
  UpdateSwapping();
  _gachaWallet->Configure(WalletFor(*_gacha));
  _buttons->Update(_gacha);
  _gachaCells->SetProvider(std::make_shared<GachaRewardsProvider>(_gacha));
}

void UIGacha::UpdateHead() {
  const auto& banner = _gacha->BannerImageUrl;
  const bool hasBanner = !banner.empty();
  if (_gacha->BackgroundColor) _banner->Style().SetBackgroundColor(*_gacha->BackgroundColor);
  // A banner fills the space and may be cropped; without one, the primary image is shown whole.
  _banner->Load(hasBanner ? banner : _gacha->PrimaryImageUrl,
                {.resizeMode = hasBanner ? ImageResizeMode::ScaleToFill : ImageResizeMode::ScaleToFit,
                 .cropArea = ImageCropArea::Top});
  _title->SetEmojiPrelocalizedText(_gacha->Title);
  // Show runs more than once on a page, so the former hint has to go before a new one is added.
  ClearAndDisposeChildren(*_hint);
  const auto hint = _gacha->Hint();
  _hint->SetDisplay(hint.has_value());
  if (hint) _hint->Add(UIHint::Instantiate(&*hint));
  const auto& films = _gacha->AdSpin;
  EnableInClassList("gacha-ad-spin", films.has_value());
  _freeRemaining->SetDisplay(films.has_value());
  if (films) {
    // The used spins are capped before subtracting: 7 used of 5 leaves 0, not -2.
    _freeRemaining->SetText(Strings::spin_times_per_period, films->MaxSpinsInPeriod,
                            DurationText(std::chrono::seconds(films->SpinsRenewalPeriod)),
                            films->MaxSpinsInPeriod - std::min(films->UsedSpinsInPeriod, films->MaxSpinsInPeriod));
  }
}

// What comes within ten spins is told by a button.
void UIGacha::UpdateGuarantees() {
  ClearAndDisposeChildren(*_guaranteedRewards);
  auto rewards = _gacha->PityRewards;
  // Sorts a copy, so the guarantee that comes next stands first and the machine itself stays
  // unchanged.
  std::ranges::stable_sort(rewards, {}, &Shop::GachaPityReward::SpinsToNextRemaining);
  for (auto& reward : rewards) {
    // Judged by the full distance, not by what remains: a reward due at 50 spins stays listed when
    // 3 are left.
    if (reward.AwardedAtSpins <= 10) continue;
    auto row = Engine::Make<VisualElement>();
    row->AddToClassList("fact");
    auto what = Engine::Make<UILabel>(), when = Engine::Make<UILabel>();
    what->AddToClassList("grow");
    what->SetText(Strings::guaranteed_within, WithRarityColor(std::string(ToLocalizedString(reward.Rarity)), reward.Rarity));
    when->AddToClassList("fact__end");
    when->SetText(Strings::within_spins, reward.SpinsToNextRemaining());
    row->Add(what);
    row->Add(when);
    _guaranteedRewards->Add(row);
  }
}

void UIGacha::UpdateSwapping() {
  _badges->Update(_gacha);
  _gachaSwap->SetDisplay(HasWonAnySwappableRewards(*_gacha));
}

// --- A spin

void UIGacha::Spin(const Shop::GachaButton& button) {
  // A press while a spin runs ends here. Return clears the flag, and the flow calls that even if
  // the user declines.
  if (std::exchange(_isSpinning, true)) return;
  _buttons->SetEnabled(false);
  // The flow can outlast the page, so it gets a weak pointer and a fresh lookup with each call.
  // The result shares ownership with the page, which therefore stays alive while the flow uses it.
  const auto page = [weak = Weak<VisualElement>(Share())]() -> Ref<ISpinPage> {
    const auto self = std::static_pointer_cast<UIGacha>(weak.lock());
    return self && !self->IsDisposed() ? Ref<ISpinPage>(self, self.get()) : nullptr;
  };
  Async::Run([order = SpinOrder{_gacha, button, _drop}, page] { return UI::Spin(order, page); });
}

Engine::VisualElement& UIGacha::Buttons() { return *_buttons; }

void UIGacha::Leave(std::function<void()> gone) {
  // Return reads this class to tell whether the page has been moved away.
  AddToClassList("gacha__animating");
  // Moves the content up by the page's own height, whatever the window's size.
  _sliding = TweenTranslate(*_contentContainer, Vector3{0, -WorldBound().height, 0})
                 .Duration(1)
                 .EaseInBack(0.2f)
                 .OnStop(std::move(gone));
  UIAnimation::Interactive(_sliding).Play();
}

void UIGacha::Return(bool hasRevealed) {
  _isSpinning = false;
  _buttons->ComeBack(hasRevealed);
  // Without a Leave, as in a wide window or after a declined question, there is nothing to slide
  // back.
  if (!ClassListContains("gacha__animating")) return;
  // Both tweens move the same container, so the old one has to stop before the new one starts.
  _sliding.Stop();
  // The class stays until the content is back in place. The handler holds a bare pointer to the
  // page, so the tween must not outlive it; OnDispose stops it.
  _sliding = TweenTranslate(*_contentContainer, Vector3()).Duration(0.5f).OnStop([this] {
    RemoveFromClassList("gacha__animating");
  });
  UIAnimation::Interactive(_sliding).Play();
}

}  // namespace Vaziza::UI
