#pragma once
#include "engine/graphics/Sprite.h"
#include "screens/start/PlazaCharacter.h"
#include "world/IRoom.h"
#include "world/VirtualScene.h"

namespace Vaziza::Plaza {

// The square where newcomers arrive: pictures one behind the other, and people among them. Whoever is picked comes
// before a lens that leaves all else soft. What lies over rooms takes it for one, in which nothing happens.
class PlazaCreatorRoom final : public VirtualScene, public VirtualWorld::IRoom {
 public:
  enum class Shot { Plaza, Person, Face, Figure };  // the last one from head to foot in what is free

  static constexpr float Nearest = -30;     // along the view
  static constexpr float FocusTime = 0.7f;  // seconds in which the camera reaches somebody
  static float DepthOf(float y) { return 40 - y * 0.02f; }

  static Task<Engine::Handle<PlazaCreatorRoom>> InstantiateAsync(bool isLying);
  using VirtualScene::VirtualScene;

  void Populate(std::vector<Outfit> outfits);  // one for each place, as far as they go
  Task<> WaitForOutfitsToLoad();  // of those who are seen; but not for long

  // Whoever sent the newcomer here stands alone at first, and has gone when the others are seen. Gives the place of what
  // they say.
  Engine::Node& AddFriend(Outfit outfit);
  void Arrive();                 // from near, once all is there
  void Focus(Shot shot);         // on who is selected
  void SetFree(Rect part);       // of the view: who is selected stands there
  void RemoveSelectedCharacterFocus();
  PlazaCharacter* SelectedCharacter() const { return _selected; }
  void Select(PlazaCharacter& character);
  const std::vector<PlazaCharacter*>& Characters() const { return _characters; }
  // Points are parts of the view's size, from its top left.
  bool HandleTapOnCharacter(Vector2 point);  // whether one is selected now; birds fly away
  Rect BoundOf(const PlazaCharacter& character) const;
  void Pan(Vector2 way);
  void Zoom(float factor, Vector2 point);
  void SetPanning(bool isPanning) { _isPanning = isPanning; }  // by itself, here and there

  // For the characters
  Engine::Sprite Picture(const std::string& name) const;
  Vector3 ToScene(Vector2 point, float depth) const;
  const Place* FindOpenPlace(const PlazaCharacter& character) const;

  Engine::SceneCamera* Camera() const override { return VirtualScene::Camera(); }
  VirtualWorld::IPlayer* LocalPlayer() const override { return nullptr; }
  Ref<RoomInfo> Info() const override { return nullptr; }
  Ref<EmoteItem> LoopingEmote() const override { return nullptr; }
  std::vector<Ref<const RoomBoost>> Boosts() const override { return {}; }
  std::vector<VirtualWorld::IPlayer*> Players() const override { return {}; }
  const std::string& OwnedRoomId() const override { return _ownedRoomId; }
  float IndicatorOpacity() const override { return 1; }
  bool SendChat(const Ref<User>&, const Ref<User>&, std::string) override { return false; }
  void PlayEmote(const Ref<EmoteItem>&, bool, bool) override {}
  void StopEmote(bool) override {}
  void SidebarPlayerTapped(VirtualWorld::IPlayer&) override {}

 protected:
  void OnCreated() override;
  void OnUpdate() override;

 private:
  struct Pictures;
  class Template;
  struct View {  // in pixels of the picture
    Vector2 Center;
    float Height = 0;
  };
  struct Layer {
    Engine::SpriteRenderer* Renderer;
    float Factor;  // how far it goes with the camera
  };
  struct Bird {
    Engine::Node* Node;
    Vector2 At, Speed{};
    bool IsFlying = false;
  };

  void Build();
  Engine::SpriteRenderer& Add(const std::string& picture, Vector2 at, float depth, float size = 1);
  View Rest() const;
  View Wanted() const;
  View Clamped(View view) const;
  Vector2 ToPicture(const View& view, Vector2 point) const;
  float Aspect() const;
  void StartMove(float seconds);  // of the camera, to where it is wanted
  void MoveCamera(float seconds);
  void Drift(float seconds);
  void FillWithSoft();
  void Fade();

  Ref<const Pictures> _pictures;
  float _unit = 0;    // of the world, for a pixel
  Rect _restView;     // that a phone shows
  Rect _panRange;     // how far the camera may go from there
  std::vector<Place> _places;
  std::vector<Layer> _layers;
  std::vector<Engine::SpriteRenderer*> _things;
  std::vector<Bird> _birds;
  std::vector<PlazaCharacter*> _characters;
  std::optional<Place> _friendsPlace;
  PlazaCharacter* _friend = nullptr;
  Engine::SpriteRenderer *_soft = nullptr, *_tile = nullptr;
  PlazaCharacter* _selected = nullptr;
  PlazaCharacter* _last = nullptr;  // who still goes back

  Shot _shot = Shot::Plaza;
  Rect _free{0, 0, 1, 1};
  View _from, _now;
  float _blend = 1, _blendTime = 0;  // how far the camera has come, and how long it takes
  float _focus = 0;                  // 1: nobody is seen but who is selected
  Vector2 _pan, _panTarget;          // from where the plaza rests
  float _zoom = 1, _pause = 0;
  bool _isPanning = false;
  const std::string _ownedRoomId{};
};

}  // namespace Vaziza::Plaza
