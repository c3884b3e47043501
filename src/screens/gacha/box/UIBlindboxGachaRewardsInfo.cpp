/*
 * Lists a gacha's rewards in three sections and, in RewardsAnimation mode, reveals the unseen ones
 * piece by piece. Setup copies the gacha and fills the sections; PlaySpinSequence then walks them,
 * with FlyIn animating a card and SetSeen marking the piece and queuing it in _seen.
 * SendSeenRewards reports that queue, and Finish then closes the page or refreshes the progress
 * header. Fast-forwarding or leaving the page cuts the walk short, and what is queued by then is
 * still reported.
 */
#include "screens/gacha/box/UIBlindboxGachaRewardsInfo.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "items/Item.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gacha/box.h"
#include "screens/gacha/SpinFlow.h"
#include "screens/gacha/UIBlindboxGachaInfo.h"
#include "screens/gacha/UIGachaWish.h"
#include "screens/gacha/box/UIBlindboxGachaProgressHeader.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/IGachaManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaRewardsInfo, UINavigationView)

static std::optional<Clock::Utc> BecomesTradableAt(const GameItem& item) {
  // No value comes back for a missing descriptor, missing shop attributes, an item that is
  // tradable already or a time that has passed.
  const auto descriptor = item.Descriptor();
  const auto* attributes = descriptor && descriptor->ShopAttributes ? &*descriptor->ShopAttributes : nullptr;
  const bool isLocked = attributes && !item.IsTradable() && attributes->BecomesTradableAt > Clock::Current().UtcNow();
  return isLocked ? std::optional(attributes->BecomesTradableAt) : std::nullopt;
}

constexpr auto CardOptions = UIItemCardOptions::Name | UIItemCardOptions::Rarity | UIItemCardOptions::NoBadges;

Ref<UIBlindboxGachaRewardsInfo> UIBlindboxGachaRewardsInfo::Instantiate(const Ref<const Shop::Gacha>& gacha,
                                                                        GachaRewardsInfoMode mode) {
  auto page = UIView::Instantiate<UIBlindboxGachaRewardsInfo>();
  LogInstantiation(*page, {gacha->Id});
  // The mode has to be set before Setup, which reads it to decide whether the timer is shown.
  page->_mode = mode;
  page->Setup(*gacha);
  return page;
}

void UIBlindboxGachaRewardsInfo::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  // Setup fills these by position: 0 is featured, 1 regular, 2 secret. Only the last has IsSecret
  // set, which keeps its pieces out of the progress count.
  _parts = {Part{&*_featuredRewardsSection, &*_featuredRewards}, Part{&*_gachaRewardsSection, &*_gachaRewards},
            Part{&*_secretRewardsSection, &*_secretRewards, {}, true}};
  for (auto& part : _parts) part.Cells->SetCellLayout(UIItemGrid::MakeLayout());
  _inputBlocker->SetDisplay(false);
  _fastForwardButton->SetDisplay(false);
  BindPress(*_inputBlocker, [] {}, {.effect = PressEffect::NONE, .sound = false});
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_fastForwardButton, [this] { OpenAllRewards(); });
  const auto showInfo = [this] { ScheduleCommand(OpenFullscreen{.View = UIBlindboxGachaInfo::Instantiate(_gacha)}); };
  BindPress(*_infoButton, showInfo);
  BindPress(*_logo, showInfo);
  _swapInfo->OnCount = [this](int duplicates) {
    _swapInfoContainer->SetDisplay(_mode == GachaRewardsInfoMode::Standard && duplicates > 0);
  };
  BindPress(*_closeSwapInfo, [this] {
    const float height = _swapInfoContainer->Layout().height;
    _closeSwapInfoTween = Tween::Group(_swapInfoContainer->Share())
                              .Element(TweenOpacity(*_swapInfoContainer, 1, 0).Duration(0.4f))
                              .Element(TweenTranslate(*_swapInfoContainer, Vector3(), Vector3{0, height, 0}).Duration(0.4f).EaseInBack(0.5f))
                              .OnStop([this] {
                                _swapInfoContainer->SetDisplay(false);
                                _swapInfo->OnCount = nullptr;  // who has closed it knows
                              })
                              .Play();
  });
  _listening.push_back(Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    // A rebuild would replace _gacha and the part lists, and with them the marks of pieces that
    // are seen but not yet confirmed, so updates are skipped while pieces are queued or being
    // reported.
    const bool isOther = !_gacha || update.Gacha->Id != _gacha->Id;
    if (!isOther && _seen.empty() && !_isReporting) Setup(*update.Gacha);
  }));
}

void UIBlindboxGachaRewardsInfo::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _collection->ScrollView()}));
  if (!_gacha || _mode != GachaRewardsInfoMode::RewardsAnimation) return;
  // The first showing plays. A later one plays again only if the last run was cut off, and
  // exchange clears that mark, so one interruption leads to one replay.
  if (!_hasFlipped || std::exchange(_wasInterrupted, false)) PlaySpinSequence();
}

// Whatever was looked at counts, also if the page goes in the middle of it.
void UIBlindboxGachaRewardsInfo::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  _sequence.Cancel();
  _wasInterrupted |= std::exchange(_isPlaying, false);  // the window may only have turned
  if (_seen.empty()) return;
  Async::Run([self = std::static_pointer_cast<UIBlindboxGachaRewardsInfo>(Share())] { return self->SendSeenRewards(); });
}

void UIBlindboxGachaRewardsInfo::OnDispose() {
  UINavigationView::OnDispose();
  // Cleared before the announcement below, so that the page does not answer its own GachaUpdated
  // with a Setup.
  _listening.clear();
  _openCardTween.Stop(false);
  _closeSwapInfoTween.Stop(false);
  if (_hasFlipped) Signal::Announce(Shop::GachaUpdated{_gacha});
}

// --- What there is

void UIBlindboxGachaRewardsInfo::Setup(const Shop::Gacha& gacha) {
  // A copy, because SetSeen marks pieces on it and the caller's gacha must stay as it is.
  _gacha = std::make_shared<Shop::Gacha>(gacha);
  const bool isStandard = _mode == GachaRewardsInfoMode::Standard;
  if (gacha.Blindbox) _logo->Load(gacha.Blindbox->LogoUrl, {.resizeMode = ImageResizeMode::ScaleToFit});
  _progressHeader->Setup(gacha);
  _swapInfo->Setup(_gacha);
  _timerContainer->SetDisplay(gacha.ExpirationTime && isStandard);
  if (gacha.ExpirationTime) {
    _countdown.Start(*_timer, {.End = gacha.ExpirationTime, .Text = [](int seconds) {
      return Strings::ends_in.Format(LocalizedValue::TimeLeft(seconds));
    }});
  }
  _wishButton->SetUp(_gacha);
  ShowTradability();
  ShowRewards(_parts[0], gacha.FeaturedRewards());
  ShowRewards(_parts[1], gacha.RegularRewards());
  ShowRewards(_parts[2], gacha.SecretRewards);
  _rewardsTitle->SetDisplay(!_parts[0].Rewards.empty());
}

// All of it may be locked until the same day.
void UIBlindboxGachaRewardsInfo::ShowTradability() {
  std::set<std::optional<Clock::Utc>> days;
  for (auto& reward : _gacha->RegularRewards()) days.insert(BecomesTradableAt(*reward.Item));
  // Three items with one common unlock time give one entry, and the note shows. If one of them is
  // not locked, its empty optional makes a second entry and the note is hidden, as it is when none
  // is locked or there are no regular rewards.
  const bool isLocked = days.size() == 1 && days.begin()->has_value();
  _tradabilityContainer->SetDisplay(isLocked);
  if (isLocked) _tradabilityInfoLabel->SetText(Strings::items_become_tradable_in, FormatTradable(**days.begin()));
}

void UIBlindboxGachaRewardsInfo::ShowRewards(Part& part, std::vector<Shop::GachaReward> rewards) {
  part.Rewards = std::move(rewards);
  part.Section->SetDisplay(!part.Rewards.empty());
  part.Cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIItemCardRecyclable::Instantiate(CardOptions); },
      [this, &part](UIView& cell, int index) { BindReward(static_cast<UIItemCardRecyclable&>(cell), part, size_t(index)); }));
  if (!part.Rewards.empty()) {
    part.Cells->Provider()->PerformUpdates([&] { part.Cells->Provider()->AddCells(int(part.Rewards.size())); });
  }
}

void UIBlindboxGachaRewardsInfo::BindReward(UIItemCardRecyclable& card, const Part& part, size_t index) const {
  // A copy for the press handler. It keeps the IsWon of this moment, so a card has to be bound
  // again after SetSeen for its details to follow.
  auto reward = part.Rewards[index];
  card.BindGachaItem(reward, _gacha->Blindbox && _gacha->Blindbox->IsRewardUnseen(*reward.Item), part.IsSecret);
  card.OnPress = [reward, isSecret = part.IsSecret] {
    ItemInfoConfiguration::GachaItemInfo about;
    if (isSecret) about = {ItemInfoConfiguration::GachaItemInfo::BonusType::SecretReward, reward.IsWon ? 1 : 0, 1};
    ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = reward.Item, .Details = about});
  };
}

// --- What was won takes its place

void UIBlindboxGachaRewardsInfo::PlaySpinSequence() {
  _hasFlipped = _isPlaying = true;
  _inputBlocker->SetDisplay(true);
  _sequence.Run([this](Newest::Turn turn) -> Task<> {
    // The turn is checked after each delay, because OnDisplayEnd or OpenAllRewards may have
    // cancelled the sequence meanwhile. With 4 unseen pieces the delays add up to 500 + 4 * (300 +
    // 550) = 3900 ms.
    co_await Async::Delay(500);
    if (!turn.IsNewest()) co_return;
    _fastForwardButton->SetDisplay(true);
    for (auto& part : _parts) {
      for (int i = 0; i < int(part.Rewards.size()); ++i) {
        const auto item = part.Rewards[size_t(i)].Item;
        if (!_gacha->Blindbox->IsRewardUnseen(*item)) continue;
        // Scrolling comes first and gets 300 ms, because FlyIn needs a visible cell to land on.
        _collection->ScrollTo(*part.Cells, i, 0.4f * _collection->Layout().height);
        co_await Async::Delay(300);
        if (!turn.IsNewest()) co_return;
        // The 550 ms wait outlasts the 0.3 s flight, so a card lands before the next scroll. By
        // then SetSeen has set IsWon in the list, and the landing binds the cell as won.
        FlyIn(part, i);
        SetSeen(*item, !part.IsSecret);
        co_await Async::Delay(550);
        if (!turn.IsNewest()) co_return;
      }
    }
    _fastForwardButton->SetDisplay(false);
    // Has to be false before the report, or Finish would return early and leave the input blocker
    // up.
    _isPlaying = false;
    co_await SendSeenRewards();
  });
}

// A card comes up from below, and lies down where it belongs. One that can't be seen is only counted.
void UIBlindboxGachaRewardsInfo::FlyIn(const Part& part, int index) {
  const auto cell = part.Cells->GetVisibleCell(index);
  if (!cell) return;
  auto reward = part.Rewards[size_t(index)];
  reward.SetIsWon(true);
  const auto card = UIItemCardRecyclable::Instantiate(CardOptions);
  card->BindGachaItem(reward, false, false);
  // Both bounds are in world space, so subtracting the page's origin gives a position inside the
  // page. A cell at (120, 600) with height 200 on a page at (0, 100) gives an end of (120, 500)
  // and a start of (120, 800).
  const auto place = cell->WorldBound(), page = WorldBound();
  card->AddToClassList("blindbox-flying-card");
  card->Style().SetWidth(place.width);
  card->Style().SetHeight(place.height);
  card->SetPicking(Engine::PickingMode::Ignore);
  Add(card);
  _openCardTween.Stop();
  const Vector3 end{place.x - page.x, place.y - page.y, 0};
  _openCardTween = TweenTranslate(*card, end + Vector3{0, 1.5f * place.height, 0}, end)
                       .Duration(0.3f)
                       .EaseOutCubic()
                       .OnStop([this, card, cell, &part, index] {
                         card->RemoveFromHierarchy();
                         card->Dispose();
                         auto& there = static_cast<UIItemCardRecyclable&>(*cell);
                         BindReward(there, part, size_t(index));
                         there.Card().PlayGlowAnimation(0.3f);
                         PlaySound(Sounds::BlindboxRewardFlipComplete());
                       })
                       .Play();
}

void UIBlindboxGachaRewardsInfo::SetSeen(const GameItem& item, bool counts) {
  _seen.push_back(std::make_shared<GameItem>(item));
  _gacha->SetItemInBlindboxSeen(item);
  for (auto& part : _parts) {
    for (auto& reward : part.Rewards) {
      if (reward.Item->Id == item.Id) reward.SetIsWon(true);
    }
  }
  // Secret pieces stop here: they are marked and queued like the rest but do not move the
  // progress.
  if (!counts) return;
  _progressHeader->IncrementProgress();
  _progressHeader->UpdateCollectedLabel(*_gacha);
}

void UIBlindboxGachaRewardsInfo::OpenAllRewards() {
  _sequence.Cancel();
  _isPlaying = false;
  _fastForwardButton->SetDisplay(false);
  for (auto& item : _gacha->UnseenBlindboxRewards()) SetSeen(*item, !_gacha->IsSecretReward(*item));
  for (auto& part : _parts) {
    // Cells out of sight need nothing now: they are bound from the updated part.Rewards when they
    // come into view.
    for (auto& [cell, index] : part.Cells->VisibleCells()) BindReward(static_cast<UIItemCardRecyclable&>(*cell), part, size_t(index));
  }
  Async::Run([self = std::static_pointer_cast<UIBlindboxGachaRewardsInfo>(Share())] { return self->SendSeenRewards(); });
}

// --- What comes of it

Task<> UIBlindboxGachaRewardsInfo::SendSeenRewards() {
  const auto self = std::static_pointer_cast<UIBlindboxGachaRewardsInfo>(Share());
  // While a report is on its way a second call does nothing, so requests of this page do not
  // overlap. With nothing to send, the page goes straight to its end.
  if (_seen.empty() || _isReporting) {
    if (!_isReporting) Finish();
    co_return;
  }
  _isReporting = true;
  // Emptied before the wait, so that pieces seen during it gather in a fresh list. If a request
  // with 3 pieces fails and a 4th was seen meanwhile, the 3 go back in front and the queue holds 4
  // in their order.
  const auto seen = std::exchange(_seen, {});
  Shop::BlindboxOpenRewardResult result;
  try {
    result = co_await Module::Get<IGachaManager>().OpenBlindboxGachaRewardsAsync(_gacha->Id, {seen.begin(), seen.end()});
  } catch (const Error& error) {  // they count the next time
    Log::Error("Failed to send unseen rewards request for gacha {}: {}", _gacha->Id, error.what());
    _seen.insert(_seen.begin(), seen.begin(), seen.end());
    _isReporting = false;
    _inputBlocker->SetDisplay(false);
    co_return;
  }
  _isReporting = false;
  if (result.UpdatedGacha) _gacha = result.UpdatedGacha;
  co_await RevealBonuses(result, _gacha);
  Finish();
}

void UIBlindboxGachaRewardsInfo::Finish() {
  // The page may have been disposed during the request, or a replay may have begun that will call
  // this itself when it is through.
  if (IsDisposed() || _isPlaying) return;
  _inputBlocker->SetDisplay(false);
  if (_mode == GachaRewardsInfoMode::RewardsAnimation) ClosePopupOrNavigateBack(*this);
  else _progressHeader->Setup(*_gacha);
}

}  // namespace Vaziza::UI
