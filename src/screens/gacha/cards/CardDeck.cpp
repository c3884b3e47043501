/*
 * Shows rewards as a pile of cards that are turned over and thrown away one by one. Deal starts
 * the routine ShowAll, which runs through the whole sequence and sets _phase at each step. The
 * finger methods and Tap move the top card and set flags such as _isTapped, _isTurned and
 * _isTaken, which the routine polls once a frame. OnUpdate moves the cards and the glow, and
 * reports the end. Card objects are reused: an Index of -1 marks one that is free. Time is counted
 * through Delta, so fast-forward speeds up movements and waits alike.
 */
#include "screens/gacha/cards/CardDeck.h"

#include <numbers>

#include "content/ShippedPictures.h"
#include "core/tween/Easing.h"
#include "device/audio/AVManager.h"
#include "device/audio/ItemRevealSFX.h"
#include "device/audio/PlaySound.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/SceneCamera.h"
#include "items/GameItem.h"
#include "items/GameItemExtensions.h"
#include "items/RarityColors.h"
#include "screens/main/GameMusic.h"

namespace Vaziza::UI {

using Engine::NextFrame;
using Engine::Routine;
using CardType = WorldItemCard::CardRevealType;

namespace {

constexpr float FieldOfView = 30, Sharpness = 1.5f;
constexpr Vector2 CardShare{0.72f, 0.5f}, LyingShare{0.4f, 0.72f};  // of the picture, at most
constexpr int Visible = 3;                 // cards of the deck; the others lie below
constexpr float AngleToReveal = 80, DegreesPerHeight = 800, SecondsOfSwing = 0.1f;
constexpr float DistanceToTake = 0.9f, SpeedToTake = 0.5f;  // units of the world; heights a second
constexpr float FastFactor = 3, SecondsToLook = 0.5f, SecondsToTurn = 0.25f;

// As somebody has put them down
constexpr std::array<GachaBoxCard::Place, Visible> Places{{{{0, 0}, 0, 1.5f}, {{0.13f, -0.05f}, 0.4f, -5}, {{-0.12f, -0.06f}, 0.8f, 6}}};

float Soft(float part) { return (1 - std::cos(part * std::numbers::pi_v<float>)) / 2; }
float Arrive(float part) { return 1 - Easing::Cubic(1 - part); }

// A sound, and then what is heard until somebody stops it.
Routine Hum(Ref<AudioShader> beginning, Ref<AudioShader> loop) {
  PlaySound(beginning);
  const auto clip = beginning ? beginning->GetRandomClip() : nullptr;
  // The loop starts at 99% of the first clip's length, so no gap is heard between the two.
  co_await Engine::Seconds(clip ? clip->Length() * 0.99 : 0);
  auto* audio = AVManager::Instance();
  if (!audio) co_return;
  // Lives in the frame of the routine, so the looping source is stopped when the routine is
  // dropped. The endless wait below keeps that frame alive; without it the loop would end at once.
  const Connection end([source = Engine::Handle(audio->PlaySound(loop, 1, 1, true))] {
    if (auto* audio = AVManager::Instance()) audio->StopAudioSource(source);
  });
  co_await Engine::Until([] { return false; });
}

}  // namespace

// --- The stage

void CardDeck::OnCreated() {
  _settings = GachaBoxCardSettings::Current();
  AddStageCamera(FieldOfView);

  _glow = &AddQuad(Owner(), "Glow", {8, 8}, "Glow");
  _glow->Owner().SetLocalPosition({0, 0, 2});
  const auto addSparks = [&](std::string name) -> Engine::ParticleSystem& {
    auto& sparks = Owner().AddChild(std::move(name)).Add<Engine::ParticleSystem>();
    sparks.texture = ShippedPictures::Find("luck/spark");
    return sparks;
  };
  _sparks = &addSparks("Sparks");
  _sparks->Owner().SetLocalPosition({0, 0, 1});
  _sparks->settings = {.duration = 0.2f, .looping = false, .playOnAwake = false, .rate = 0, .burst = 36, .lifetime = {0.6f, 1.3f},
                       .speed = {3, 7}, .size = {0.12f, 0.36f}, .spin = {-120, 120}, .gravity = 0.25f, .angle = 180, .radius = 0.6f,
                       .sizeOverLifetime = AnimationCurve{{{0, 1}, {1, 0}}}};
  _star = &addSparks("Star");
  _star->settings = {.duration = 1, .looping = true, .playOnAwake = false, .rate = 60, .lifetime = {0.3f, 0.8f}, .speed = {0.1f, 0.6f},
                     .size = {0.1f, 0.4f}, .spin = {-180, 180}, .angle = 180, .radius = 0.08f, .color = {},
                     .sizeOverLifetime = AnimationCurve{{{0, 1}, {1, 0}}}, .staysInWorld = true};
  for (auto* sparks : {_sparks, _star}) sparks->Stop();  // they have begun as they were made
  _sounds = &Owner().Add<ItemRevealSFX>(Engine::DataAsset::Load<ItemRevealSoundSet>("sounds/ItemReveal"));
}

// Picks the visible height, in units, at which a card stays within its share of the picture both
// ways. In a picture of 1000 by 2000, a card of 2 by 3 units would need 3 / 0.5 = 6 for its height
// and 2 / 0.72 * 2, about 5.6, for its width; the larger, 6, wins. The camera then stands 3 /
// tan(15°), about 11.2 units, away.
void CardDeck::OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) {
  const float width = float(picture->Width()), height = float(picture->Height());
  const auto& share = width > height ? LyingShare : CardShare;
  _visible = std::max(WorldItemCard::Size.y / share.y, WorldItemCard::Size.x / share.x * height / width);
  const float distance = _visible / 2 / std::tan(FieldOfView / 2 * DegreesToRadians);
  Camera()->Owner().SetLocalPosition({0, -0.03f * _visible, -distance});
  // Pixels per unit, times 1.5. Cards made later get the same value in Add.
  for (auto* card : _all) card->SetSharpness(height / _visible * Sharpness);
}

// In fast-forward a frame counts three times, so a Wait of 0.6 takes about 0.2 real seconds.
float CardDeck::Delta() const { return Engine::FrameLoop::Current().Time().delta * (_isFast ? FastFactor : 1); }

void CardDeck::OnUpdate() {
  const float seconds = Delta();
  _time += seconds;
  for (auto* card : _all) card->Advance(seconds);
  // Closes the same part of the gap in the same time at any frame rate: about 45% in 0.1 s.
  _light += (_wantedLight - _light) * (1 - std::exp(-6 * seconds));
  static const Engine::PropertyId turn("_Turn");
  auto& look = _glow->Properties();
  look.SetFloat(turn, _time * 0.12f);
  look.SetColor(Engine::Material::MainColorId(), look.GetColor(Engine::Material::MainColorId()).WithAlpha(_light));
  // The end is reported from here and not from ShowAll, because the listener may destroy the deck,
  // and a routine still running with it. The callback is moved out of _listener first, so it is
  // called once and outlives the deck while it runs.
  if (_phase != Phase::Over) return;
  _phase = Phase::Dealing;
  if (const auto end = std::exchange(_listener.OnComplete, nullptr)) end();  // this deck may be gone now
}

// Sets the colour at once but only the goal of the brightness; OnUpdate fades towards it. None
// keeps the last colour and lets it fade out.
void CardDeck::Shine(ItemRarity rarity) {
  _wantedLight = IsHigh(rarity) ? 0.9f : rarity > ItemRarity::Common ? 0.4f : rarity == ItemRarity::Common ? 0.2f : 0;
  if (rarity == ItemRarity::None) return;
  _glow->Properties().SetColor(Engine::Material::MainColorId(), ToColor(rarity).WithAlpha(_light));
}

// --- The cards

void CardDeck::Deal(std::vector<Card> cards, bool isTurnedByHand) {
  // The routines look rewards up by index and hold references to their items, so _rewards must not
  // change while they run.
  _rewards = std::move(cards);
  _isTurnedByHand = isTurnedByHand;
  Run(ShowAll());
}

// Takes a free card or makes one, and hands it back face down (Turn 180) and a whole visible
// height below the centre. The caller puts it into _deck and gives it a Home.
GachaBoxCard* CardDeck::Add(int index) {
  auto free = std::ranges::find(_all, -1, &GachaBoxCard::Index);
  if (free == _all.end()) {
    free = _all.insert(free, &Owner().AddChild("Card").Add<GachaBoxCard>());
    // Before there is a picture the sharpness can't be known; OnRenderSizeChange sets it then.
    if (const auto picture = RenderTexture()) (*free)->SetSharpness(float(picture->Height()) / _visible * Sharpness);
  }
  auto& card = **free;
  const auto& reward = _rewards[size_t(index)];
  card.Init(reward.Item, UIItemCardOptions::BoxCard3D | UIItemCardOptions::NoLightMode, reward.Type);
  card.Index = index;
  card.Turn = 180;
  card.Scale = 1;
  card.Sways = false;
  card.PutAt({{0, -_visible}, 0.3f, 20});
  card.Owner().SetActive(true);
  return &card;
}

// Fills the pile up and moves every card one place forward. Of five rewards, once card 0 has been
// thrown, the deck holds 1 and 2 and _next is 3: card 3 joins at the back, and card 1 gets the top
// place.
void CardDeck::Arrange() {
  while (_deck.size() < Visible && _next < std::ssize(_rewards)) {
    auto* card = Add(_next++);
    if (_phase != Phase::Dealing) card->PutAt(Places.back());  // it has lain there all the time
    _deck.push_back(card);
  }
  for (size_t i = 0; i < _deck.size(); ++i) _deck[i]->Home = Places[i];
}

// --- What fingers do

void CardDeck::BeginDrag() {
  // In the other phases the card isn't held, and Drag and EndDrag then do nothing.
  if (auto* card = Top()) card->IsHeld = _phase == Phase::Covered || _phase == Phase::Open || _phase == Phase::ByHand;
}

void CardDeck::Drag(Vector2 way) {
  auto* card = Top();
  if (!card || !card->IsHeld) return;
  if (_phase == Phase::ByHand) {
    // A tenth of the picture's height turns the card by 80 degrees.
    card->Turn -= way.x * DegreesPerHeight;
    return;
  }
  // Parts of the height become units of the world. The second card follows by 6% of the way and
  // the third by 3%.
  card->Drag = card->Drag + way * _visible;
  for (size_t i = 1; i < _deck.size(); ++i) _deck[i]->Drag = card->Drag * (0.06f / float(i));  // they feel it
}

void CardDeck::EndDrag(Vector2 velocity) {
  auto* card = Top();
  if (!card || !std::exchange(card->IsHeld, false)) return;
  if (_phase == Phase::Covered) {
    _isTapped = true;
  } else if (_phase == Phase::ByHand) {
    _handSpeed = -velocity.x * DegreesPerHeight;
    const float covered = _rewards[size_t(card->Index)].Type == CardType::Secret ? 0 : 180;
    // Counts where the card would be after another 0.1 s at the finger's speed. An ordinary card
    // turned from 180 to 130 has come only 50 degrees, but at -400 degrees a second 40 more are
    // added, and 90 is enough.
    _isTurned = std::abs(card->Turn - covered + _handSpeed * SecondsOfSwing) >= AngleToReveal;
    if (!_isTurned && _listener.OnUnturned) _listener.OnUnturned();
  } else if (_phase == Phase::Open) {
    const float speed = std::hypot(velocity.x, velocity.y);
    // Either a fast flick or a long way takes the card. A slow release after a long way throws it
    // straight to its side; a flick throws it along its own direction, where the speed is at least
    // 0.5 and can be divided by.
    if (speed < SpeedToTake && std::abs(card->Drag.x) < DistanceToTake) return;
    _direction = speed < SpeedToTake ? Vector2{card->Drag.x < 0 ? -1.0f : 1.0f, 0} : velocity / speed;
    Take();
  }
}

// What a tap does depends on the phase. During Kept it does nothing, so a revealed secret isn't
// taken by accident.
void CardDeck::Tap() {
  if (_phase == Phase::Covered) _isTapped = true;
  else if (_phase == Phase::Open) Take();
  else if (_phase != Phase::ByHand) return;
  else if (_rewards[size_t(Top()->Index)].Type == CardType::Secret) _isTurned = true;
  else if (_listener.OnUnturned) _listener.OnUnturned();  // it has to be turned
}

// Only leaves a mark for ShowAll. WaitForTap clears it again, so on a covered card it turns the
// card over instead of taking it.
void CardDeck::Take(bool isTold) {
  if (!Top()) return;
  _isTold = isTold;
  _isTaken = true;
}

// The flags end a wait for a tap or on an open card, whichever is going on. From then on ShowAll
// throws cards that aren't secrets without turning them, and doesn't report them as taken.
void CardDeck::LeaveSecrets() {
  _leavesOthers = true;
  _isTapped = _isTaken = true;
  _isTold = false;
}

void CardDeck::SetFastForward(bool isFast) { _isFast = isFast; }

// --- What happens, one after the other

Routine CardDeck::Wait(float seconds) const {
  for (float time = 0; time < seconds; time += Delta()) co_await NextFrame();
}

// The last step gets exactly 1, however long the last frame was. With seconds of 0 the step isn't
// called at all, so nothing is divided by zero and the value stays as it was.
Routine CardDeck::Over(float seconds, std::function<void(float part)> step) const {
  for (float time = 0; time < seconds;) {
    co_await NextFrame();
    time += Delta();
    step(std::min(time / seconds, 1.0f));
  }
}

void CardDeck::Tell(const std::function<void(int)>& listener, int index) const {
  if (listener) listener(index);
}
void CardDeck::Tell(Moment moment, int index) const {
  if (_listener.OnMoment) _listener.OnMoment(moment, index);
}

Routine CardDeck::ShowAll() {
  PlaySound(Sounds::BlindboxCardFlip());
  // With five rewards this adds 2, then 1, then 0, each in front of the others, and leaves _next
  // at 3. With one reward it adds just card 0.
  while (_deck.size() < std::min<size_t>(Visible, _rewards.size())) {  // from below, the top one last
    auto* card = Add(int(std::min<size_t>(Visible, _rewards.size()) - _deck.size()) - 1);
    _deck.insert(_deck.begin(), card);
    card->Home = Places[size_t(card->Index)];
    ++_next;
    Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactLight);
    co_await Wait(0.12f);
  }
  co_await Wait(0.4f);
  while (auto* top = Top()) {
    auto& card = *top;
    const int index = card.Index;
    const auto type = _rewards[size_t(index)].Type;
    const auto& item = *_rewards[size_t(index)].Item;
    // A mark left from the card before must not take this one.
    _isTaken = false;
    _direction = {1, 0};
    if (!_leavesOthers || type == CardType::Secret) {
      _phase = _isTurnedByHand ? Phase::ByHand : Phase::Covered;
      Tell(_listener.OnCovered, index);
      if (_isTurnedByHand) co_await WaitForHand(card, 180);
      else co_await WaitForTap(SecondsToTurn);
      // Fast-forward stops here, before the card is turned, so that a secret or a wish is seen at
      // normal speed.
      if (type != CardType::Standard) _isFast = false;
      // Asked again because LeaveSecrets may have been called during the wait above.
      if (!_leavesOthers || type == CardType::Secret) {
        if (type == CardType::Secret) co_await RevealSecret(card);
        else if (type == CardType::Wish) co_await RevealWish(card);
        else co_await TurnOver(card, _isTurnedByHand || IsHigh(item.Rarity));
        if (IsImmediatelyUsable(item)) _isFast = false;
        _phase = type == CardType::Secret ? Phase::Kept : Phase::Open;
        card.Sways = true;
        Tell(_listener.OnRevealed, index);
        // Stays until the card is taken. In fast-forward it goes by itself after 0.5 counted
        // seconds, about 0.17 real ones.
        for (float shown = 0; !_isTaken && !(_isFast && shown >= SecondsToLook); shown += Delta()) co_await NextFrame();
      }
    }
    // Whether to tell is read and set back to true, so an untold Take holds for one card.
    const bool isTold = std::exchange(_isTold, true) && (!_leavesOthers || type == CardType::Secret);
    _phase = Phase::Turning;
    _wantedLight = 0;
    // The card has to leave _deck before Arrange, which counts the pile and gives out the places
    // by position.
    _deck.erase(_deck.begin());
    card.Throw(_direction);
    Arrange();
    _hum.Close();
    _music.Close();
    if (type != CardType::Standard) Tell(Moment::SpecialLeaves, index);
    if (isTold) Tell(_listener.OnTaken, index);
    co_await Wait(0.2f);
  }
  co_await Wait(0.25f);  // one sees the last one go
  // The last thing the routine does; the next OnUpdate sees it and tells the listener.
  _phase = Phase::Over;
}

Routine CardDeck::WaitForTap(float patience) {
  _phase = Phase::Covered;
  _isTapped = false;
  const auto goesOn = [&] { return _isTapped || _isTaken || _leavesOthers; };  // who leaves the others wants this one
  for (float waited = 0; !goesOn() && !(_isFast && waited >= patience); waited += Delta()) co_await NextFrame();
  // What ended this wait must not also take the card once it is open.
  _isTaken = false;
  _phase = Phase::Turning;
}

// Until it has been turned far enough. Otherwise it comes back.
Routine CardDeck::WaitForHand(GachaBoxCard& card, float covered) {
  _phase = Phase::ByHand;
  _isTurned = false;
  while (!_isTurned) {
    co_await NextFrame();
    // While the card is held, Drag alone sets the angle.
    if (!card.IsHeld && !_isTurned) card.Turn = covered + (card.Turn - covered) * std::exp(-9 * Delta());
  }
  _phase = Phase::Turning;
}

Routine CardDeck::TurnOver(GachaBoxCard& card, bool isRare) {
  const auto& item = *_rewards[size_t(card.Index)].Item;
  _sounds->Rarity = item.Rarity;
  _sounds->FlipSound();
  // Goes on the way the finger began: from 200 to 360, from 130 or an untouched 180 to 0.
  const float from = card.Turn, to = from > 180 ? 360 : 0;
  if (!isRare) {
    co_await Over(_settings->commonFlipTime, [&card, from, to](float part) { card.Turn = std::lerp(from, to, Soft(part)); });
  } else {
    co_await Over(_settings->rareFlipTime, [&card, from, to](float part) { card.Turn = std::lerp(from, to, part * part * part); });
    Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactHeavy);
    const float way = to > from ? 360 : -360;  // once more, and everybody has seen it
    co_await Over(_settings->rareFlipTime * 2, [&card, to, way](float part) { card.Turn = to + way * Arrive(part); });
  }
  // 360 looks the same as 0, but later steps reckon from 0.
  card.Turn = 0;
  // A secret gets no reveal sound, glow or sparks here, since its item isn't shown yet;
  // RevealSecret brings its own.
  if (_rewards[size_t(card.Index)].Type == CardType::Secret) co_return;
  _sounds->RevealSound();
  Shine(item.Rarity);
  if (isRare) _sparks->Play();
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
  co_await Pop(card, _settings->revealScale, isRare ? _settings->scaleUpTime : _settings->commonScaleUpTime, 0,
               isRare ? _settings->scaleDownTime : _settings->commonScaleDownTime);
}

// Grows to the given scale, rests and comes back to 1. With the present scale and an up time of 0,
// as RevealSecret passes them, it just shrinks.
Routine CardDeck::Pop(GachaBoxCard& card, float scale, float up, float rest, float down) {
  const float from = card.Scale;
  co_await Over(up, [&card, from, scale](float part) { card.Scale = std::lerp(from, scale, Arrive(part)); });
  if (rest > 0) co_await Wait(rest);
  co_await Over(down, [&card, scale](float part) { card.Scale = std::lerp(scale, 1.0f, Soft(part)); });
}

void CardDeck::Silence() {
  auto* audio = AVManager::Instance();
  if (!audio || !audio->IsPlayingOrStarting()) return;
  // The music has to be remembered before it is stopped. ShowAll closes _music when the card
  // leaves.
  _music = Connection(GameMusic::Remember());
  audio->StopMusic(true);
}

// Nobody knows what it is before they have turned it themselves.
Routine CardDeck::RevealSecret(GachaBoxCard& card) {
  const int index = card.Index;
  const auto& item = *_rewards[size_t(index)].Item;
  co_await TurnOver(card, false);
  Silence();
  PlaySound(_settings->secretRisingCardSound);
  Tell(Moment::SecretRises, index);
  // Ends at 1.08, where the scaling up after the spin begins; change both together.
  co_await Over(_settings->secretBackgroundFadeTime, [&card](float part) { card.Scale = std::lerp(1.0f, 1.08f, Soft(part)); });
  _hum = Engine::RunRoutine(Hum(_settings->secretPreRevealSound, _settings->secretPreRevealLoopSound));
  Tell(Moment::SecretWaits, index);
  card.Sways = true;
  co_await WaitForHand(card, 0);
  card.Sways = false;
  _hum.Close();
  Tell(Moment::SecretSpins, index);
  card.SetCardWhite(true);
  co_await Spin(card);

  co_await Over(_settings->secretScaleUpTime, [this, &card](float part) {
    card.Scale = std::lerp(1.08f, _settings->secretScaleUpScale, Arrive(part));
  });
  // The mystery is taken off while the card is still white, so the change itself isn't seen.
  card.SetCardAsMystery(false);
  card.SetCardWhite(false);
  PlaySound(_settings->rareCardReveal);
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactHeavy);
  Shine(item.Rarity);
  _sparks->Play();
  co_await Wait(_settings->secretPostScaleUpWaitTime);
  Tell(Moment::SecretIsKnown, index);
  co_await Pop(card, card.Scale, 0, 0, _settings->secretScaleDownTime);
  _hum = Engine::RunRoutine(Hum(_settings->secretPostRevealSound, _settings->secretPostRevealLoopSound));
}

// Faster and faster, and it stops with its front to us.
Routine CardDeck::Spin(GachaBoxCard& card) {
  const auto& how = *_settings;
  const float slowing = how.secretRevealFlipAcceleration * how.secretRevealDecelerationMod, way = _handSpeed < 0 ? -1 : 1;
  const float begin = card.Turn * way, end = 360.0f * float(how.revealFlipCount);
  float speed = std::min(std::abs(_handSpeed), how.secretRevealMaxSpeed), turned = std::max(begin, 0.0f), soundIn = how.secretSpinSoundWaitDelay;
  while (turned < end) {
    co_await NextFrame();
    const float seconds = Delta(), before = soundIn;
    soundIn -= seconds;
    if (before > 0 && soundIn <= 0) PlaySound(how.secretSpinningSound);
    // Speed squared over twice the slowing is the way needed to stop. At 720 degrees a second and
    // a slowing of 360 that is 720 degrees, so braking begins two turns before the end.
    const bool slows = speed * speed / (2 * slowing) >= end - turned;
    // Never below 60 degrees a second, or the card might stop short of the end and the loop would
    // not finish.
    speed = slows ? std::max(speed - slowing * seconds, 60.0f)
                  : std::min(speed + how.secretRevealFlipAcceleration * seconds, how.secretRevealMaxSpeed);
    const int round = int(turned / 360);
    turned += speed * seconds;
    if (int(turned / 360) != round) Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactHeavy);
    card.Turn = turned * way;
  }
  // The last frame may have gone a little past the end.
  card.Turn = 0;
}

// A shooting star has brought it.
Routine CardDeck::RevealWish(GachaBoxCard& card) {
  const int index = card.Index;
  co_await TurnOver(card, IsHigh(_rewards[size_t(index)].Item->Rarity));
  Tell(Moment::WishComes, index);
  PlaySound(_settings->shootingStarSound);
  _star->Play();
  const Vector2 from{-0.45f * _visible, 0.5f * _visible};
  co_await Over(1, [this, from](float part) {
    // The star speeds up on its way from the upper left to the centre: after half the time three
    // quarters of the way are still left.
    const float left = 1 - part * part;
    _star->Owner().SetLocalPosition({from.x * left, from.y * left, -0.5f});
  });
  _star->StopEmitting();
  _sparks->Play();
  Taptic::PlayHapticFeedback(HapticFeedbackType::ImpactMedium);
  Tell(Moment::WishIsKnown, index);
}

// --- Its template

namespace {

class CardDeckTemplate final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<CardDeck>(settings); }
};
DATA_CLASS(CardDeckTemplate)

}  // namespace

}  // namespace Vaziza::UI
