/*
 * Runs the lucky wheel page, from the press to the reward popup. A spin may first need a film,
 * then the server names the prize, and only then does the wheel turn to it, so the animation
 * decides nothing. The page shares its wheel data with whoever opened it and writes the time of
 * the next spin back into it. One flag covers the whole course of a spin and keeps out both a
 * second spin and a refresh that would overwrite its result.
 */
#include "screens/cash/UILuckyWheel.h"

#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "device/Platform.h"
#include "device/audio/PlaySound.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/cash.h"
#include "notify/Settings.h"
#include "notify/UnseenIndicatorsManager.h"
#include "ui/popups/WatchAd.h"
#include "shop/DailyRewards.h"
#include "shop/IDailyRewards.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UILuckyWheelSegment, UIView)
VIEW_CLASS(UILuckyWheelSpinnyPart, UIView)
VIEW_CLASS(UILuckyWheel, UINavigationView)

// --- What turns

Ref<UILuckyWheelSegment> UILuckyWheelSegment::Instantiate(int index, const Ref<const GameItem>& prize) {
  auto segment = UIView::Instantiate<UILuckyWheelSegment>();
  segment->_background->AddToClassList(fmt::format("lucky-wheel-segment__background-{}", index + 1));
  segment->_gradient->AddToClassList(fmt::format("lucky-wheel-segment__gradient-{}", index + 1));
  // Each segment is turned by its place, so index 0 isn't turned and index 2 by two segments. The
  // class names above count from 1.
  segment->Style().SetRotate(Engine::Rotate{{float(UILuckyWheelSpinnyPart::DegreesPerSegment * index)}});
  LoadItemImage(*segment->_thumbnail, *prize);
  segment->_label->SetText(Strings::x_amount, prize->Amount);
  BindPress(*segment->_thumbnail, [prize] { ShowItemInfo({.Item = prize}); });
  return segment;
}

void UILuckyWheelSpinnyPart::SetUpSegments(const std::vector<Ref<const GameItem>>& rewards) {
  // Rewards beyond the number of segments aren't shown; with fewer, the remaining places stay
  // empty.
  const int count = std::min(SegmentCount, int(rewards.size()));
  for (int i = 0; i < count; ++i) _segmentsContainer->Add(UILuckyWheelSegment::Instantiate(i, rewards[i]));
}

// What lies on the wheel gets smaller with it.
void UILuckyWheelSpinnyPart::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // The shorter side counts, so the wheel fits in both directions: 280 by 400 gives a scale of
  // 0.8.
  const float scale = std::min(event.newRect.width, event.newRect.height) / 350;  // as large as the sheet has it
  _segmentsContainer->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

int UILuckyWheelSpinnyPart::PrizeAtPointer() const {
  const float angle = _segmentsContainer->Style().Rotate().Value().angle.value;
  // Rounds to the nearest segment, so 2.4 segments give 2 and 2.6 give 3. Full turns aren't taken
  // off, so the number keeps growing during a spin and serves to notice a change, not as an index
  // into the rewards.
  return int(std::lround(angle / DegreesPerSegment));
}

void UILuckyWheelSpinnyPart::StartSpinAnimation(int wonIndex, std::function<void()> onStopped) {
  constexpr float Duration = 6;
  _spinAnimation.Stop();
  const int target = TargetAngle(std::clamp(wonIndex, 0, SegmentCount - 1));
  _spinAnimation = UIAnimation::Rotate(*_segmentsContainer, float(_angle), float(target), Duration)
                       .EaseInCubicBezier(0.25f, 0, 0.17f, 1)
                       .OnStop([this, onStopped = std::move(onStopped)] {
                         // Ends the ticking before telling the caller, whose coroutine waits for
                         // exactly this call.
                         _ticking.Close();
                         onStopped();
                       });
  // Starts from the segment at rest, so the first tick sounds when the wheel reaches the next one.
  // However many frames a segment takes, it ticks once.
  _ticking = Schedule([this, last = _angle / DegreesPerSegment]() mutable {
    const int now = PrizeAtPointer();
    if (std::exchange(last, now) != now) PlaySound("shop/WheelTick");
  }, {.every = 0});
  // The same position without the full turns: 1830 becomes 30. The next spin starts from there;
  // the animation and the ticking above have already taken the old angle.
  _angle = target % 360;
  UIAnimation::Interactive(_spinAnimation).Play();
}

// --- The page

Ref<UILuckyWheel> UILuckyWheel::Instantiate(Ref<Shop::LuckyWheel> wheel) {
  auto view = UIView::Instantiate<UILuckyWheel>();
  view->_luckyWheel = std::move(wheel);
  view->_wheel->SetUpSegments(view->_luckyWheel->Rewards);
  return view;
}

void UILuckyWheel::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_spinButton, [this] { Spin(); });
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UILuckyWheel::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (User::Local()) _self->Load(User::Local());
  if (auto* indicators = Indicators::UnseenIndicatorsManager::Instance()) indicators->LuckyWheelViewed();
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 0.5}));
  WhileDisplayed(WhenInventoryIsLoaded([this] { LookAnew(); }));
  // The first display spins by itself, later ones don't. The flag is used up even if no spin is
  // open at that moment.
  if (!std::exchange(_hasAutoSpun, true)) Spin();
  Update();
}

void UILuckyWheel::OnDispose() {
  UINavigationView::OnDispose();
  // The question about notifications waits until the page is left, and is asked only where they
  // are supported and the prompt hasn't been shown.
  if (Platform::Current().SupportsPushNotifications && !Settings::ShownPushNotificationsPrompt.Get()) {
    ScheduleCommand(RequestPushNotificationsPermission());
  }
}

void UILuckyWheel::Update() {
  if (!_luckyWheel) return;
  const auto& next = _luckyWheel->NextSpin;
  const bool isOpen = next.IsOpen();
  // Open isn't enough: during the film, the request and the turning the button stays off.
  _spinButton->SetEnabled(isOpen && !_isSpinning);
  _spinAdIcon->SetDisplay(isOpen && !next.IsFree());
  _spinButton->EnableInClassList("lucky-wheel__spin--waiting", !isOpen);
  if (isOpen) _spinLabel->SetText(next.ToLocalizedLabel());
  else _spinLabel->SetPrelocalizedText(LocalizedValue::TimeLeft(SecondsUntil(next.Time)).Value);
}

// It may have been spun, though nobody heard what came of it.
void UILuckyWheel::LookAnew() {
  LoadWhileThere(*this, "UILuckyWheel.LookAnew", [this]() -> Task<> {
    const auto wheel = co_await Module::Get<IDailyRewards>().GetLuckyWheel();
    // An answer that arrives during a spin may be older than the spin's own result, so it is
    // dropped.
    if (!_isSpinning) _luckyWheel->NextSpin = wheel->NextSpin;
  });
}

void UILuckyWheel::Spin() {
  if (_isSpinning || !_luckyWheel || !_luckyWheel->NextSpin.IsOpen()) return;
  // Set before the coroutine starts, so a second press finds it and leaves.
  _isSpinning = true;
  Async::Run([this, self = Share()]() -> Task<> {
    // Runs at every way out of the coroutine, including a refused film or an exception; otherwise
    // the button would stay off for good. The captured self keeps the view alive until then, even
    // if it is closed.
    const Connection end([this, self] {
      _isSpinning = false;
      if (!IsDisposed()) Update();
    });
    co_await SpinAsync();
  });
  Update();
}

// Whoever closes it while it turns has what they won all the same.
Task<> UILuckyWheel::SpinAsync() {
  const auto wheel = _luckyWheel;
  // Fixed before the film, because others who share the wheel may write NextSpin while it plays.
  const auto type = wheel->NextSpin.Type;
  if (!wheel->NextSpin.IsFree() &&
      !co_await WatchAd(Shop::Offerwalls::VideoAdPlacement::LuckyWheel(), Shop::VideoAdSource::LuckyWheel)) {
    // Nothing has been asked of the server yet, so the spin is still there.
    co_return;
  }
  const Connection surprise = UIWallet::KeepSurprise();
  Connection waiting;
  if (!IsDisposed()) waiting = ShowLoadingSoon(*_spinButton);
  const auto result = co_await Module::Get<IDailyRewards>().SpinLuckyWheel(type);
  waiting.Close();
  // Written before the turning and even if the page is gone, so the view that opened it knows the
  // new time at once.
  wheel->NextSpin = result.NextSpin;
  // A closed page has nothing to turn and goes straight to the reward. Otherwise the coroutine
  // waits here until the wheel stands still.
  if (!IsDisposed()) {
    TaskSource<> stopped;
    auto end = stopped.GetTask();
    _wheel->StartSpinAnimation(result.WonRewardIndex, [stopped] { TaskSource(stopped).Finish(); });
    co_await std::move(end);
    if (!IsDisposed()) PlaySound("shop/WheelWon");
  }
  // Comes last so the popup doesn't give away the prize while the wheel turns.
  if (result.WonReward) ScheduleCommand(OpenRewardPopup{.Rewards = {result.WonReward}});
}

}  // namespace Vaziza::UI
