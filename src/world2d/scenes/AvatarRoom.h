#pragma once
#include "base/EnumNames.h"
#include "world2d/scenes/CharacterRoom.h"

namespace Vaziza::VirtualWorld {

enum class AvatarShot { Default, Face, ZoomedFace, PhotoBooth, Landscape, Pinch, Gacha, Looks, Preview };
ENUM_NAMES(AvatarShot, Default, Face, ZoomedFace, PhotoBooth, Landscape, Pinch, Gacha, Looks, Preview)

// Shows an avatar as large as a page, or two, from as near as the page wants it. Pages share one such scene.
class AvatarRoom final : public CharacterRoom {
 public:
  using Shot = AvatarShot;

  struct Stage {  // what a designer may set
    std::map<std::string, VirtualCameraSettings> cameras{};  // by the names of the shots
    std::vector<Vector3> places{}, placesWithPet{};  // where several stand
    struct OutfitScale {
      std::string clothing{};
      float scale = 1;
      void ReadFields(Engine::DataReader& fields) { FIELDS(clothing, scale); }
    };
    std::vector<OutfitScale> outfitScales{};  // of those who would be too large, or too small
    Vector2 looksBackgroundOffset{};
    struct Framing {
      float zoom = 1;
      Vector3 offset{};
      void ReadFields(Engine::DataReader& fields) { FIELDS(zoom, offset); }
    };
    Framing gachaFace{}, gachaTwoAvatars{};
    void ReadFields(Engine::DataReader& fields) {
      FIELDS(cameras, places, placesWithPet, outfitScales, looksBackgroundOffset, gachaFace, gachaTwoAvatars);
    }
  };

  AvatarRoom(const VirtualSceneSettings& settings, const CharacterRoomSettings& figures, const Stage& stage)
      : CharacterRoom(settings, figures), _stage(stage) {}

  VirtualCamera& CameraOf(Shot shot) const { return *_cameras[size_t(shot)]; }
  void Show(Shot shot);  // the camera goes there
  void ShowFace(Shot shot, std::optional<Vector2> offset);  // of somebody whose face is elsewhere
  void ShowLooks(bool offsetBackground);
  void StartPinching(bool fromHere);  // at once
  void FrameGacha(const Stage::Framing& framing);
  const Stage::Framing& GachaFace() const { return _stage.gachaFace; }
  const Stage::Framing& GachaTwoAvatars() const { return _stage.gachaTwoAvatars; }

  std::optional<Vector3> GetPlace(int index, bool containsPet) const;  // in the world; none: there are not so many
  float GetScaleFor(const Outfit& outfit) const;

 protected:
  void OnCreated() override;

 private:
  const Stage _stage;
  std::vector<VirtualCamera*> _cameras;
};

class AvatarRoomTemplate final : public CharacterRoomTemplate {
 public:
  AvatarRoom::Stage stage;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void Build(Engine::Node& node) const override { node.Add<AvatarRoom>(settings, figures, stage); }
};

}  // namespace Vaziza::VirtualWorld
