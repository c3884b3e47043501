#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/IsoDirections.h"
#include "content/ImageQuality.h"
#include "world/Room.h"

namespace Vaziza {
struct CharacterBackground;
}

namespace Vaziza::Engine {
class MeshRenderer;
}

namespace Vaziza::VirtualWorld {

class Avatar2D;

// What a designer may set of a scene for figures.
struct CharacterRoomSettings {
  ImageQuality quality = ImageQuality::Standard;  // of those who don't ask for another one
  Vector2 backdropSize{6, 12}, backdropCenter{0, 1.2f};  // of the picture behind them; without a size there is none
  bool fitsBackdrop = false;  // cameras show as much as the picture fills
  float minZoom = 0;          // then, too
  Vector2Int floor{7, 3};     // tiles on which pets and others can walk; none: they stay where they are put
  void ReadFields(Engine::DataReader& fields) {
    FIELDS(quality, backdropSize, backdropCenter, fitsBackdrop, minZoom, floor);
  }
};

// A scene with one or a few figures, before a picture or a colour. They belong to nobody, and nobody else is there.
//
//   auto& scene = VirtualScene::Instantiate<AvatarRoom>(*Scenes::Find(Module::Get<Scenes>().avatar));
//   scene.AddCharacter({outfit}).SetUsualBehaviour(IdleWithBreaks());
//   scene.MarkLoaded();
//   scene.SetRenderTarget(_image);
class CharacterRoom : public Room {
 public:
  CharacterRoom(const VirtualSceneSettings& settings, const CharacterRoomSettings& figures)
      : Room(settings), _figures(figures) {}

  // In the middle, unless it has a place, in the space of the scene. It looks at the viewer, from the left.
  Avatar2D& AddCharacter(CharacterOutfit outfit, Vector3 place = {}, std::optional<ImageQuality> quality = {});

  Task<> WaitUntilSeen();  // everybody is dressed, and has been drawn

  // None: the last one stays. The colour goes on around a picture. It fades in.
  void SetBackground(Ref<const CharacterBackground> background, std::optional<Color> around = {}, float seconds = 0);
  const Ref<const CharacterBackground>& Background() const { return _background; }
  void OffsetBackground(Vector2 offset);
  float GetBackgroundZoom() const;  // at which the picture fills the view from side to side
  Bounds GetBackgroundBounds() const;
  void SetFitsBackdropOffset(bool fits);  // cameras look at its middle, not at the figures
  std::optional<float> ForcedBackgroundCameraAspect;

  IPlayer* LocalPlayer() const override { return nullptr; }
  std::vector<IPlayer*> Players() const override { return {}; }
  bool CanDesign() const override { return false; }
  bool CanModerate() const override { return false; }
  void BuildNavigation() override;
  void Dispose() override;

 protected:
  friend class CharacterRoomTemplate;
  void OnCreated() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>&) override { FitBackdrop(); }
  void UpdateWorldBounds() override;
  void FitBackdrop();

 private:
  void SetFade(float fade);
  CharacterRoomSettings _figures;
  Ref<const CharacterBackground> _background;
  Engine::MeshRenderer* _backdrop = nullptr;
  bool _fitsBackdropOffset = false;
  float _fade = 1;  // from the last background to this one
  Tween _fading;
};

class CharacterRoomTemplate : public VirtualSceneTemplate {
 public:
  CharacterRoomSettings figures;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void Build(Engine::Node& node) const override { Furnish(node.Add<CharacterRoom>(settings, figures)); }
  void Furnish(CharacterRoom& room) const;

 private:
  VirtualCameraSettings camera;
};

}  // namespace Vaziza::VirtualWorld
