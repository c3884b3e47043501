#pragma once
#include "world2d/scenes/CharacterRoom.h"

// Scenes with one figure, ready to be shown: it is dressed, and has been drawn.
namespace Vaziza::VirtualWorld {

// Somebody in new clothes, who turns round and is pleased with them.
class ClosetRoom final : public CharacterRoom {
 public:
  enum class Shot { Default, Face, Hair, Pet };
  static Task<Engine::Handle<ClosetRoom>> InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit,
                                                           std::string animation = "idle");
  using CharacterRoom::CharacterRoom;

  Avatar2D& Character() const { return *_character; }
  void Show(Shot shot);

 protected:
  friend class ClosetRoomTemplate;
  std::array<Engine::Handle<VirtualCamera>, 3> _cameras;  // of all shots but the default one

 private:
  Engine::Handle<Avatar2D> _character;
};

class ClosetRoomTemplate final : public CharacterRoomTemplate {
 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void Build(Engine::Node& node) const override;

 private:
  VirtualCameraSettings faceCamera, hairCamera, petCamera;
};

// Somebody who stands as still as whoever made the scene wants it: in one moment of an emote, above all.
class PoseScene final : public CharacterRoom {
 public:
  static Task<Engine::Handle<PoseScene>> InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit);
  using CharacterRoom::CharacterRoom;

  Avatar2D& Character() const { return *_character; }

 private:
  Engine::Handle<Avatar2D> _character;
};

class PoseSceneTemplate final : public CharacterRoomTemplate {
 protected:
  void Build(Engine::Node& node) const override { Furnish(node.Add<PoseScene>(settings, figures)); }
};

}  // namespace Vaziza::VirtualWorld
