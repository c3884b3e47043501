/*
 * Moves the view of an avatar's scene by switching cameras on and off. OnCreated makes a camera
 * for each name of a shot and has to run first, since the other methods take cameras from that
 * list by the number of the shot. The stage supplies their settings, and the places and scales of
 * figures.
 */
#include "world2d/scenes/AvatarRoom.h"

#include "device/Screen.h"

namespace Vaziza::VirtualWorld {

using enum AvatarRoom::Shot;

void AvatarRoom::OnCreated() {
  CharacterRoom::OnCreated();
  // The order matters: CameraOf and Show use the number of a shot as an index, so Face, which is
  // 1, must be the second camera.
  for (auto [name, shot] : NamesOf(Default)) {
    const auto known = _stage.cameras.find(std::string(name));
    auto& node = Owner().AddChild(fmt::format("{}Camera", name));
    auto& camera = node.Add<VirtualCamera>(known == _stage.cameras.end() ? VirtualCameraSettings() : known->second);
    camera.LookAt = &Owner();
    _cameras.push_back(&camera);
  }
  Show(Default);
}

// The default one stays on: the others come before it, and go back to it.
void AvatarRoom::Show(Shot shot) {
  for (size_t i = 0; i < _cameras.size(); ++i) {
    const auto other = Shot(i);
    // On a wide screen the landscape camera is on as well, except during the gacha shot.
    const bool isLandscape = other == Landscape && Screen::IsLandscape() && shot != Gacha;
    _cameras[i]->SetEnabled(other == shot || other == Default || isLandscape);
  }
  FitBackdrop();
}

void AvatarRoom::ShowFace(Shot shot, std::optional<Vector2> offset) {
  auto& camera = CameraOf(shot);
  const auto usual = camera.Settings().offset;
  // Added to the offset in the settings: a usual y of 1 and an offset of 0.5 give 1.5. Without an
  // offset the override goes.
  camera.SetOffsetOverride(offset ? std::optional(usual + Vector3{offset->x, offset->y, 0}) : std::nullopt);
  Show(shot);
}

void AvatarRoom::ShowLooks(bool offsetBackground) {
  Show(Looks);
  if (offsetBackground) OffsetBackground(_stage.looksBackgroundOffset);
}

void AvatarRoom::StartPinching(bool fromHere) {
  auto& pinch = CameraOf(Pinch);
  // Unlike in Show, the default camera goes off too. The blend time is 0 just for the switch, then
  // each camera has its usual one back.
  for (auto* camera : _cameras) {
    if (camera == &pinch) continue;
    camera->SetOverrideBlendTime(0);
    camera->SetEnabled(false);
    camera->SetOverrideBlendTime(std::nullopt);
  }
  pinch.SetOverrideBlendTime(std::nullopt);
  if (fromHere) pinch.BlendTo(CameraState(), 0);
  pinch.SetEnabled(true);
}

void AvatarRoom::FrameGacha(const Stage::Framing& framing) {
  auto& camera = CameraOf(Gacha);
  camera.ZoomScaled(framing.zoom, 1, 0);
  camera.SetOffset(framing.offset);
}

std::optional<Vector3> AvatarRoom::GetPlace(int index, bool containsPet) const {
  const auto& places = containsPet ? _stage.placesWithPet : _stage.places;
  if (index < 0 || index >= int(places.size())) return std::nullopt;
  return Owner().ToWorld(places[size_t(index)]);
}

// The first entry in the designer's order that is worn decides; scales are not multiplied.
float AvatarRoom::GetScaleFor(const Outfit& outfit) const {
  for (auto& [clothing, scale] : _stage.outfitScales) {
    const auto& worn = outfit.Clothing();
    if (std::ranges::find(worn, clothing, &ClothingEntity::DescriptorId) != worn.end()) return scale;
  }
  return 1;
}

DATA_CLASS(AvatarRoomTemplate)

void AvatarRoomTemplate::ReadFields(Engine::DataReader& fields) {
  CharacterRoomTemplate::ReadFields(fields);
  FIELDS(stage);
}

}  // namespace Vaziza::VirtualWorld
