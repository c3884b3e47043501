#pragma once
#include "avatar/Outfit.h"

namespace Vaziza {

struct ProfileBackground;

// A moment of an animation.
struct Pose {
  std::string AnimationId{};
  float FrameTime = 0;
  fbs::geometry::IsoDirection FaceDirection = fbs::geometry::IsoDirection::FrontRight;

  static std::optional<Pose> Read(const fbs::user::Pose* table);
  flatbuffers::Offset<fbs::user::Pose> Serialize(WireBuilder& builder) const;
  friend bool operator==(const Pose&, const Pose&) = default;
};

// How somebody showed themselves.
struct Look {
  std::string Id{};
  Vaziza::Outfit Outfit{};
  std::optional<Vaziza::Pose> Pose{};
  Ref<const PetEntity> Pet{};  // if it is the user's, as it is now
  Ref<const Vaziza::ProfileBackground> ProfileBackground{};

  static Look Read(const fbs::look::Look& table);
};

// An outfit that the user has kept.
struct SavedOutfit {
  std::string Id{};
  std::optional<Vaziza::Outfit> Outfit{};

  static SavedOutfit Read(const fbs::user::SavedOutfit& table);
  flatbuffers::Offset<fbs::user::SavedOutfit> Serialize(WireBuilder& builder) const;
};

}  // namespace Vaziza
