#pragma once
#include "screens/gacha/cards/CardDeck.h"
#include "shop/Gacha.h"

namespace Vaziza {
class ImageAsset;
}

namespace Vaziza::UI {

// A box whose strip one tears off with a finger. Then it opens, goes, and leaves its cards. Until then it can be swung
// about.
class GachaBox final : public CardDeck {
 public:
  using CardDeck::CardDeck;

  void Drop(const Shop::GachaBlindBox& look, std::function<void()> onReady);
  void SetSwipe(float progress);  // 0 to 1: so much of the strip is gone
  void CancelSwipe();
  void Open(ItemRarity highest, std::function<void()> onGone);

  std::function<void()> OnInvitation;           // it has waited for a while, and shows where it opens
  std::function<void(Vector2 way)> OnSwing;     // what lies behind it moves by so much of its size

  void BeginDrag() override;
  void Drag(Vector2 way) override;
  void EndDrag(Vector2 velocity) override;

 protected:
  void OnCreated() override;
  void OnUpdate() override;

 private:
  struct Tab {
    Engine::Node* Node;
    float Torn = 0;  // seconds ago
  };
  Engine::Renderer& AddPatch(Engine::Node& parent, Vector2 at, Vector2 size, float depth, Rect part = {0, 0, 1, 1});
  Task<> LoadPictures(Shop::GachaBlindBox look);
  void Swing(float seconds);
  Engine::Routine Fall(std::function<void()> onReady);
  Engine::Routine GoAway(ItemRarity highest, std::function<void()> onGone);

  Engine::Node* _box = nullptr;
  Engine::Renderer *_front = nullptr, *_shine = nullptr, *_slit = nullptr, *_light = nullptr;
  Engine::Node* _flap = nullptr;
  std::vector<Engine::Renderer*> _sides;
  std::array<Tab, 4> _tabs{};
  std::vector<Ref<ImageAsset>> _pictures;
  Ref<AsyncContext> _loading;
  float _time = 0, _swipe = 0, _shownSwipe = 0, _height = 0, _shake = 0, _opened = 0;
  float _angle = 0, _lift = 0;       // as it hangs in the hand: degrees, units of the world
  Vector2 _tilt, _swung;             // of the device; what OnSwing has heard
  float _waited = 0;                 // for somebody to open it
  int _torn = 0;
  bool _isThere = false, _isHeld = false;
  Connection _feeling;               // for the device's movements
};

}  // namespace Vaziza::UI
