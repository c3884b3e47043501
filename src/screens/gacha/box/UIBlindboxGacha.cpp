/*
 * Runs the page of one blind box, from showing its state to spinning and coming back. Show() takes
 * in each new state of the gacha and spreads it over the parts of the page, be it from SetUp() or
 * from an update signal. Spin() locks the page and hands the order to the spin flow, which reaches
 * the page again through ISpinPage; Return() unlocks it and then either shows unseen rewards or
 * may ask for a new wish. While _isSpinning is set, the collection stays as it was, so that it
 * doesn't give away the result.
 */
#include "screens/gacha/box/UIBlindboxGacha.h"

#include "commands/PopupCommands.h"
#include "content/ImageAsset.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "device/audio/AVManager.h"
#include "items/RarityColors.h"
#include "l10n/strings/screens/gacha/box.h"
#include "screens/gacha/UIBlindboxGachaInfo.h"
#include "screens/gacha/UIGachaButtons.h"
#include "screens/gacha/UIGachaWish.h"
#include "screens/gacha/box/UIBlindboxGachaBonusRewards.h"
#include "screens/gacha/box/UIBlindboxGachaRewards.h"
#include "screens/gacha/box/UIBlindboxGachaRewardsInfo.h"
#include "screens/gacha/box/UIBlindboxStage.h"
#include "screens/gacha/cards/UIBlindboxGachaVideoPreview.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/main/GameMusic.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "social/StringExtensions.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGacha, UINavigationView)

Ref<UIBlindboxGacha> UIBlindboxGacha::Instantiate(Ref<const Shop::Gacha> gacha, IGachaManager::Drop drop) {
  auto page = UIView::Instantiate<UIBlindboxGacha>();
  LogInstantiation(*page, {gacha->Id});
  page->_drop = std::move(drop);
  page->SetUp(std::move(gacha));
  return page;
}

Ref<UIBlindboxGacha> UIBlindboxGacha::Instantiate(const std::string& gachaId, Shop::GachaButton button) {
  auto page = UIView::Instantiate<UIBlindboxGacha>();
  page->RunAsync([self = page.get(), gachaId, button](Ref<AsyncContext>) -> Task<> {
    // A guard: if the coroutine ends before Keep(), closing it takes the user off a page that has
    // nothing to show.
    Connection leave([self] {
      if (!self->IsDisposed()) ClosePopupOrNavigateBack(*self);
    });
    const auto gacha = co_await Module::Get<IGachaManager>().GetGachaAsync(gachaId);
    // The page may have been disposed of during the wait, so this comes before anything else
    // touches it.
    if (self->IsDisposed() || !gacha || !gacha->IsBlindbox()) co_return;
    leave.Keep();
    self->SetUp(gacha);
    // Counts as confirmed already, so the spin starts without a further press on this page.
    self->Spin(button, true);
  });
  return page;
}

void UIBlindboxGacha::SetUp(Ref<const Shop::Gacha> gacha) {
  // Must come first, as it sets _gacha, which the rest of the set-up reads.
  Show(std::move(gacha));
  const auto& box = *_gacha->Blindbox;
  // Those on the stage stand on its ground, also where a wide window cuts the rest off.
  _background->Load(box.BackgroundUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Bottom});
  if (_gacha->BackgroundColor) _background->Style().SetBackgroundColor(*_gacha->BackgroundColor);
  _logo->Load(box.LogoUrl, {.resizeMode = ImageResizeMode::ScaleToFit});
  _avatarContainer->Show(*_gacha);
  LoadBoxPictures();
}

// So that nobody waits for them once the box has dropped.
void UIBlindboxGacha::LoadBoxPictures() {
  _loadingBox.Run([this, box = *_gacha->Blindbox](Newest::Turn turn) -> Task<> {
    // The background and the intro video depend on the orientation at the time of asking; turning
    // the screen later doesn't load the other one here.
    const std::array urls{box.BoxBackground(Screen::IsLandscape()), box.BoxImageUrl, box.BoxReflectionMaskUrl, box.BoxTopTabUrl,
                          box.BoxFlapUrl};
    for (auto& url : urls) {
      if (url.empty()) continue;
      auto picture = co_await ImageAsset::LoadAsync(url);
      // After a cancel or a newer run, a picture that comes late must not get into the list.
      if (!turn.IsNewest()) co_return;
      _boxPictures.push_back(std::move(picture));
    }
  });
}

bool UIBlindboxGacha::DuplicatesView(const UINavigationView& other) const {
  const auto* page = dynamic_cast<const UIBlindboxGacha*>(&other);
  // Pages are the same if their gacha has the same Id, whatever their drop. One that still waits
  // for its gacha matches none.
  return page && page->_gacha && _gacha && page->_gacha->Id == _gacha->Id;
}

void UIBlindboxGacha::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  const auto showInfo = [this] {
    // Presses can come before the gacha has been fetched, when the page was opened by id.
    if (_gacha) ScheduleCommand(OpenFullscreen{.View = UIBlindboxGachaInfo::Instantiate(_gacha)});
  };
  BindPress(*_playVideoButton, [this] {
    ScheduleCommand(OpenFullscreen{.View = UIBlindboxGachaVideoPreview::Instantiate(_gacha)});
  });
  BindPress(*_infoButton, showInfo);
  BindPress(*_logo, showInfo);
  BindPress(*_closeButton, [this] {
    // Leaving is held back during a spin, which still has to come back to this page.
    if (!_isSpinning) ClosePopupOrNavigateBack(*this);
  });
  _buttons->OnButtonClicked = [this](auto& button) { Spin(button); };
  _listening.push_back(Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    // The signal tells of any gacha, so those of other pages are passed over.
    if (!_gacha || update.Gacha->Id != _gacha->Id) return;
    Show(update.Gacha);
    if (IsDisplayed() && !_isSpinning) PromptForWish();
  }));
  _listening.push_back(Signal::AddListener<Shop::GachaWishedItemWon>([this](auto& won) {
    // Just remembered here; the prompt follows on the next update, display or return from a spin.
    if (_gacha && won.GachaId == _gacha->Id) _wasWishGranted = true;
  }));
  _listening.push_back(Signal::AddListener<Signals::LowMemoryWarning>([this](auto&) {
    // Cancelled before the list is cleared, or a load still under way would fill it again.
    _loadingBox.Cancel();
    _boxPictures.clear();
  }));
}

void UIBlindboxGacha::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!_gacha) return;
  _buttons->Update(_gacha);  // as the user can pay by now
  _wallet->Configure(WalletFor(*_gacha));
  auto* sound = AVManager::Instance();
  const auto& url = _gacha->Blindbox->BackgroundMusicUrl;
  // With _music set, the page has started its music before, and being displayed again doesn't
  // restart it. The connection is taken before PlayMusic() and held until OnDispose() closes it.
  if (sound && !url.empty() && !_music) {
    _music = Connection(GameMusic::Remember());
    sound->PlayMusic(url);
  }
  if (!_isSpinning) PromptForWish();
}

void UIBlindboxGacha::OnDispose() {
  UINavigationView::OnDispose();
  _listening.clear();
  _music.Close();
  _fading.Stop();  // who waits for its end goes on
}

// --- What there is

void UIBlindboxGacha::Show(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  const bool hasLogo = !_gacha->Blindbox->LogoUrl.empty();
  _logo->SetDisplay(hasLogo);
  _name->SetEmojiPrelocalizedText(_gacha->Title);
  _buttons->Update(_gacha);
  // Held back during a spin, as the new state may already hold the reward; Return() catches up
  // once it has been revealed.
  if (!_isSpinning) ShowCollection();  // which tells whether there is something new in the box
  _compactBonusRewards->Setup(*_gacha);
  _wishButton->SetUp(_gacha);
  _playVideoButton->SetDisplay(!_gacha->Blindbox->IntroVideo(Screen::IsLandscape()).empty());
  ShowPity();
  _wallet->Configure(WalletFor(*_gacha));
}

void UIBlindboxGacha::ShowCollection() {
  _rewards->Setup(_gacha, [this] {
    // Chosen when the callback runs, not when it is set, so it goes by the unseen rewards of that
    // moment.
    ShowRewards(_gacha->UnseenBlindboxRewards().empty() ? GachaRewardsInfoMode::Standard : GachaRewardsInfoMode::RewardsAnimation);
  });
}

// What comes within ten spins is told by a button.
void UIBlindboxGacha::ShowPity() {
  // A copy, as the gacha is const and its own order must stay. Sorted by falling rarity, the first
  // one above ten spins is the rarest: if the rarest comes at 10 and a lesser one at 30, the one
  // at 30 is told. If none is left, the container is hidden.
  auto rewards = _gacha->PityRewards;
  std::ranges::stable_sort(rewards, std::greater(), &Shop::GachaPityReward::Rarity);
  const auto next = std::ranges::find_if(rewards, [](auto& reward) { return reward.AwardedAtSpins > 10; });
  _pityContainer->SetDisplay(next != rewards.end());
  if (next == rewards.end()) return;
  const auto rarity = Boldened(WithRarityColor(std::string(ToLocalizedString(next->Rarity)), next->Rarity));
  // Where there are featured rewards, the text speaks of them and leaves the rarity out.
  if (!_gacha->FeaturedRewards().empty()) _pityText->SetText(Strings::featured_item_guaranteed_within);
  else _pityText->SetPrelocalizedText(Strings::guaranteed_within.Format(rarity));
  _pityCount->SetText(Strings::within_spins, next->SpinsToNextRemaining());
}

void UIBlindboxGacha::ShowRewards(GachaRewardsInfoMode mode) {
  ScheduleCommand(OpenFullscreen{.View = UIBlindboxGachaRewardsInfo::Instantiate(_gacha, mode), .Config = PopupConfig::FullscreenSheet()});
}

// --- A spin

void UIBlindboxGacha::Spin(const Shop::GachaButton& button, bool isConfirmed) {
  // Sets the flag and tests its old value in one step, so a second press during a spin does
  // nothing.
  if (std::exchange(_isSpinning, true)) return;
  _buttons->SetEnabled(false);
  _wishButton->SetEnabled(false);
  // The flow asks for the page anew each time instead of holding it, and gets null once the page
  // is gone or disposed of.
  const auto page = [there = Watch(*this)]() -> Ref<ISpinPage> {
    const auto self = std::static_pointer_cast<UIBlindboxGacha>(there());
    // ISpinPage is a private base, so the pointer is converted here, where it is accessible; the
    // result shares ownership with self.
    return self && !self->IsDisposed() ? Ref<ISpinPage>(self, self.get()) : nullptr;
  };
  Async::Run([order = SpinOrder{_gacha, button, _drop, isConfirmed}, page] { return UI::Spin(order, page); });
}

Engine::VisualElement& UIBlindboxGacha::Buttons() { return *_buttons; }

// The ground stays: the box stands before the same one.
void UIBlindboxGacha::Leave(std::function<void()> gone) {
  _fading = Tween::Group(Share());
  for (auto& part : Children()) {
    if (part.get() == &*_background) continue;
    _fading.Element(TweenOpacity(*part, 1, 0).Duration(0.75f))
        .Element(TweenTranslate(*part, Vector3(), Vector3{0, 50, 0}).Duration(0.75f));
  }
  // Runs when the fade is played out, but also when Return() or OnDispose() stops it early, so the
  // one who waits isn't left hanging.
  _fading.OnStop(std::move(gone));
  UIAnimation::Interactive(_fading).Play();
}

void UIBlindboxGacha::Return(bool hasRevealed) {
  // Cleared before the rest, since the wish prompt below gives up while a spin is on.
  _isSpinning = false;
  if (hasRevealed) ShowCollection();
  _buttons->ComeBack(hasRevealed);
  _wishButton->SetEnabled(true);
  // Stopped before opacity and place are reset, or a running fade would overwrite them.
  _fading.Stop();
  for (auto& part : Children()) {
    part->Style().SetOpacity(1);
    part->Style().SetTranslate(Engine::Translate::None());
  }
  _avatarContainer->StandStill();
  // Unseen rewards go before a wish, so the two never open on top of each other. Without a reveal,
  // neither opens while some are unseen.
  if (_gacha->UnseenBlindboxRewards().empty()) PromptForWish();
  else if (hasRevealed) ShowRewards(GachaRewardsInfoMode::RewardsAnimation);  // older ones can wait
}

// Whoever got what they had wished for may have another wish.
void UIBlindboxGacha::PromptForWish() {
  const bool mayWish = _wasWishGranted && _gacha->CanSelectWishReward() && !_gacha->WishedReward();
  if (!mayWish || !_gacha->UnseenBlindboxRewards().empty()) return;
  // Each call starts a new turn that outdates the last, so several updates in a row lead to one
  // prompt.
  _wishing.Run([this](Newest::Turn turn) -> Task<> {
    co_await Async::Delay(1500);
    // Checked again after the delay, in which the user may have left, spun or wished. The flag is
    // still set then, so a later call can try again.
    if (!turn.IsNewest() || !IsDisplayed() || _isSpinning || _gacha->WishedReward()) co_return;
    _wasWishGranted = false;
    ScheduleCommand(OpenPopup{.View = UIGachaSelectWish::Instantiate(_gacha), .Config = PopupConfig::ExpandedBottomSheet()});
  });
}

}  // namespace Vaziza::UI
