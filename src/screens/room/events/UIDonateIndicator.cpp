/*
 * Puts a sign over a bot that follows one order on one track. Show builds the view, fills it
 * through SetUp and hands it to the indicator manager; from then on the listeners made in Bind
 * drive it. New order data runs SetUp again, a backpack change only recounts, and a donation under
 * way leads to Confirm. The count reaches the glow through UpdateAmount and SetReady, where
 * _isReady decides whether anything starts or stops.
 */
#include "screens/room/events/UIDonateIndicator.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "core/tween/TweenStyle.h"
#include "device/Palettes.h"
#include "device/audio/PlaySound.h"
#include "events/EventSignals.h"
#include "items/BackpackManager.h"
#include "items/CollectibleItem.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/room/events.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"
#include "world/IIndicatorManager.h"
#include "world/Room.h"
#include "world/VFXManager.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDonateIndicator, UIView)

using Events::DonateTrack;

constexpr float GlowSize = 2, PulseSize = 2.2f, FarSize = 4.5f;  // times the sign

void UIDonateIndicator::Show(VirtualWorld::Avatar2D& bot, Order order, DonateTrack track) {
  auto view = Instantiate<UIDonateIndicator>();
  view->SetUp(Engine::Handle(&bot), std::move(order), track);
  Module::Get<VirtualWorld::IIndicatorManager>().SetEventIndicator(
      bot, view, WhileThere(*view, [&view = *view] { view.Open(); }));
}

void UIDonateIndicator::Bind() {
  _listening.push_back(Signal::AddListener<Events::DonateInfoUpdated>([this](auto& signal) {
    if (signal.Track == _track) SetUp(signal.Avatar, signal.Order, signal.Track);
  }));
  _listening.push_back(Signal::AddListener<Signals::BackpackUpdated>([this](auto&) {
    // Confirm disables the sign, so a backpack change cannot light it again before the next SetUp.
    if (_order && EnabledInHierarchy()) UpdateAmount();
  }));
  _listening.push_back(Signal::AddListener<Events::DonateOccurring>([this](auto& signal) {
    if (_order && signal.Track == _track) Confirm(signal.OnToastComplete);
  }));
}
void UIDonateIndicator::OnDispose() {
  _listening.clear();
  _timer.Close();
  StopSparkling();
  Tween::Stop(StyleOf(*_backGlow), 0, false);
  _confirmed = {};
}

void UIDonateIndicator::SetUp(Engine::Handle<VirtualWorld::Avatar2D> bot, Order order, DonateTrack track) {
  SetEnabled(true);
  _bot = bot;
  _order = std::move(order);
  _track = track;
  // The running timer reads _order->ExpiresAt, so it must not live on into an order that has none.
  _timer.Close();
  const bool isBonus = track == DonateTrack::Bonus;
  const auto item = _order ? Module::Get<BackpackManager>().GetCollectibleItem(_order->CollectibleId) : nullptr;
  EnableInClassList("donate-indicator--bonus", isBonus);
  _heartsContainer->SetDisplay(!isBonus);
  _timerLabel->SetDisplay(isBonus && _order && _order->ExpiresAt);
  if (!item) return;
  _remoteImage->Load(item->ImageUrl());
  if (!isBonus) ShowHearts();
  if (isBonus && _order->ExpiresAt) {
    _timer = Schedule([this] {
      const auto left = *_order->ExpiresAt - Clock::Current().UtcNow();
      // Whole seconds, cut toward zero and held at 0 once the time is over: 59.9 s left counts as
      // 59.
      const auto seconds = std::max<int64_t>(std::chrono::duration_cast<std::chrono::seconds>(left).count(), 0);
      _timerLabel->SetPrelocalizedText(LocalizedValue::TimeLeft(Saturate<int32_t>(seconds)).Value);
    }, {.every = 0.5});
  }
  UpdateAmount();
}

void UIDonateIndicator::Open() {
  if (!_bot || !_order || !EnabledInHierarchy()) return;
  ScheduleCommand(RouteToDonateEvent{_bot->User(), _order, _track});
}

void UIDonateIndicator::ShowHearts() {
  _heartsContainer->Clear();
  constexpr int hearts = 5;
  for (int i = 0; i < hearts; ++i) {
    // Level counts half hearts. With 5, halves runs 5, 3, 1, -1, -3: two full, one half, two
    // empty.
    const int halves = _order->Level - 2 * i;
    auto heart = Engine::Make<VisualElement>();
    heart->AddToClassList(halves > 1    ? "icon-donate-heart-full"
                          : halves == 1 ? "icon-donate-heart-half-full"
                                        : "icon-donate-heart-empty");
    _heartsContainer->Add(heart);
  }
}

void UIDonateIndicator::UpdateAmount() {
  const auto item = Module::Get<BackpackManager>().GetCollectibleItem(_order->CollectibleId);
  if (!item) return;
  _progressLabel->SetText(Strings::num_out_of, item->Count(), _order->Amount);
  SetReady(item->Count() >= _order->Amount);
}

void UIDonateIndicator::SetReady(bool ready) {
  // Acts on a change only: going from 4 to 5 of 5 plays the sound and lights the glow, a sixth
  // item does nothing. _isReady is new before the tween is stopped, so an OnStop that runs then
  // sees the new state.
  if (std::exchange(_isReady, ready) == ready) return;
  StopSparkling();
  Tween::Stop(StyleOf(*_backGlow));
  _backGlow->SetDisplay(ready);
  if (!ready) return;
  PlaySound(Sounds::DonateReady());
  _sparkles = Sparkle("DonateReady");
  TweenOpacity(*_backGlow, 0, 1).Duration(0.5f).Play();
  // The glow closes in from 4.5 to 2 times the sign, then swings between 2 and 2.2. The test keeps
  // the swing from starting on a sign no longer ready.
  TweenScale(*_backGlow, FarSize, GlowSize).Duration(0.5f).OnStop([this] {
    if (_isReady) TweenScale(*_backGlow, GlowSize, PulseSize).Duration(4).EaseInQuadratic().PingPong().Loop().Play();
  }).Play();
}

Engine::Handle<Engine::ParticleSystem> UIDonateIndicator::Sparkle(const std::string& effect) const {
  constexpr Vector3 middle{0, 0.8f, 0};  // the sign is a high one
  auto* room = _bot ? _bot->Room() : nullptr;
  return room ? VFXManager::Show(effect, *room, _bot->IndicatorCenter() + middle, Tertiary::Tangerine) : nullptr;
}

void UIDonateIndicator::StopSparkling() {
  if (auto* sparkles = std::exchange(_sparkles, nullptr).Get()) sparkles->StopEmitting();
}

// onDone is not called here: it rests in _confirmed, which is closed as the last tween stops, or
// let go in OnDispose.
void UIDonateIndicator::Confirm(std::function<void()> onDone) {
  SetEnabled(false);
  _confirmed = Connection(std::move(onDone));
  // Set directly, since SetReady(false) would hide the glow that fades out here. It also lets the
  // next SetUp light the sign afresh if there is still enough.
  _isReady = false;
  Tween::Stop(StyleOf(*_backGlow), 0, false);
  PlaySound(Sounds::DonateConfirmed());
  StopSparkling();
  Sparkle("DonateConfirmed");
  _backGlow->SetDisplay(true);
  TweenOpacity(*_backGlow, 1, 0).Duration(0.5f).Play();
  TweenScale(*_backGlow, GlowSize, FarSize).Duration(0.5f).OnStop([this] { _confirmed.Close(); }).Play();
}

}  // namespace Vaziza::UI
