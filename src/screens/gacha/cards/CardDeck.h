#pragma once
#include "engine/scene/ParticleSystem.h"
#include "screens/gacha/cards/GachaBoxCard.h"
#include "screens/gacha/cards/GachaBoxCardSettings.h"

namespace Vaziza {
class ItemRevealSFX;
}

namespace Vaziza::UI {

// Rewards as cards, the first on top. Each is turned over and then taken, by a tap or with the finger. Secrets and
// wishes have a moment of their own.
class CardDeck : public VirtualScene {
 public:
  struct Card {
    Ref<const GameItem> Item;
    WorldItemCard::CardRevealType Type = WorldItemCard::CardRevealType::Standard;
  };
  enum class Moment { SecretRises, SecretWaits, SecretSpins, SecretIsKnown, WishComes, WishIsKnown, SpecialLeaves };
  struct Listener {
    std::function<void(int index)> OnCovered{};           // the next one is on top
    std::function<void(int index)> OnRevealed{};          // one sees what it is
    std::function<void(int index)> OnTaken{};
    std::function<void(Moment moment, int index)> OnMoment{};
    std::function<void()> OnUnturned{};                   // a finger gave up too early
    std::function<void()> OnComplete{};                   // nothing is left; the deck may go
  };
  using VirtualScene::VirtualScene;

  void SetListener(Listener listener) { _listener = std::move(listener); }
  void Deal(std::vector<Card> cards, bool isTurnedByHand);

  // Movements are parts of the picture's height, to the right and up.
  virtual void BeginDrag();
  virtual void Drag(Vector2 way);
  virtual void EndDrag(Vector2 velocity);  // a second
  void Tap();                      // turns the top card over, or takes it
  void Turn() { _isTurned = true; }  // where it takes a finger, but somebody has keys
  void Take(bool isTold = true);   // the top card leaves, whatever it waits for
  void LeaveSecrets();             // all others leave at once
  void SetFastForward(bool isFast);       // as long as nothing special comes
  bool IsCovered() const { return _phase == Phase::Covered; }
  bool CanBeTurned() const { return _phase == Phase::ByHand; }  // with the finger alone
  bool CanBeTaken() const { return _phase == Phase::Open; }  // by a tap; secrets wait for Take
  bool IsKnown() const { return _phase == Phase::Open || _phase == Phase::Kept; }  // what lies on top

 protected:
  void OnCreated() override;
  void OnUpdate() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) override;
  float Delta() const;  // seconds since the last frame, as the deck counts them
  float VisibleHeight() const { return _visible; }
  const GachaBoxCardSettings& Settings() const { return *_settings; }

  // Steps of what happens, one after the other
  Engine::Routine Wait(float seconds) const;
  Engine::Routine Over(float seconds, std::function<void(float part)> step) const;

 private:
  enum class Phase { Dealing, Covered, Turning, ByHand, Open, Kept, Over };
  GachaBoxCard* Add(int index);
  void Arrange();
  GachaBoxCard* Top() const { return _deck.empty() ? nullptr : _deck.front(); }
  void Tell(const std::function<void(int)>& listener, int index) const;
  void Tell(Moment moment, int index) const;

  Engine::Routine ShowAll();
  Engine::Routine WaitForTap(float patience);
  Engine::Routine WaitForHand(GachaBoxCard& card, float covered);
  Engine::Routine TurnOver(GachaBoxCard& card, bool isRare);
  Engine::Routine Pop(GachaBoxCard& card, float scale, float up, float rest, float down);
  Engine::Routine RevealSecret(GachaBoxCard& card);
  Engine::Routine Spin(GachaBoxCard& card);
  Engine::Routine RevealWish(GachaBoxCard& card);
  void Silence();  // all but the secret
  void Shine(ItemRarity rarity);

  Ref<const GachaBoxCardSettings> _settings;
  Listener _listener;
  std::vector<Card> _rewards;
  std::vector<GachaBoxCard*> _deck, _all;  // the top one first; those that fly or wait for their next use
  int _next = 0;                           // reward that has no card yet
  Phase _phase = Phase::Dealing;
  bool _isTurnedByHand = false, _isFast = false, _leavesOthers = false;
  bool _isTapped = false, _isTurned = false, _isTaken = false, _isTold = true;
  Vector2 _direction;
  float _handSpeed = 0, _visible = 1;
  Engine::Renderer* _glow = nullptr;
  float _light = 0, _wantedLight = 0, _time = 0;
  Engine::ParticleSystem *_sparks = nullptr, *_star = nullptr;
  ItemRevealSFX* _sounds = nullptr;
  Connection _music;  // plays on once the secret has left
  Connection _hum;    // of the secret
};

}  // namespace Vaziza::UI
