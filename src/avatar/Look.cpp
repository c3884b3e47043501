/*
 * Turns looks, poses and saved outfits from the wire into values, and writes poses and saved
 * outfits back. On the wire a pet lies beside the clothes; reading joins the two in one outfit,
 * and writing takes them apart again.
 */
#include "avatar/Look.h"

#include "avatar/IsoDirections.h"
#include "avatar/Pet.h"
#include "items/ProfileBackground.h"
#include "net/WireBuilder.h"

namespace Vaziza {

std::optional<Pose> Pose::Read(const fbs::user::Pose* table) {
  if (!table) return std::nullopt;
  return Pose{flatbuffers::GetString(table->animation_id()), table->frame_time(), KnownDirection(table->face_direction())};
}

flatbuffers::Offset<fbs::user::Pose> Pose::Serialize(WireBuilder& builder) const {
  return fbs::user::CreatePose(builder, builder.Text(AnimationId), FrameTime, FaceDirection);
}

Look Look::Read(const fbs::look::Look& table) {
  return {.Id = flatbuffers::GetString(table.id()),
          .Outfit = Vaziza::Outfit::Read(table.outfit(), table.pet()),
          .Pose = Vaziza::Pose::Read(table.pose()),
          .Pet = PetEntity::ReadNewest(table.pet()),
          .ProfileBackground = Vaziza::ProfileBackground::Read(table.profile_background())};
}

SavedOutfit SavedOutfit::Read(const fbs::user::SavedOutfit& table) {
  SavedOutfit saved{.Id = flatbuffers::GetString(table.id())};
  // A missing list of clothes leaves the outfit at none, even if a pet was sent.
  if (table.outfit()) saved.Outfit = Vaziza::Outfit::Read(table.outfit(), table.pet());
  return saved;
}

flatbuffers::Offset<fbs::user::SavedOutfit> SavedOutfit::Serialize(WireBuilder& builder) const {
  const auto id = builder.Text(Id);
  // None is written as an outfit without clothes or pet.
  const auto outfit = Outfit.value_or(Vaziza::Outfit());
  // FlatBuffers can't nest tables, so this one has to be finished before the one that refers to it
  // is begun.
  const auto clothing = outfit.Serialize(builder);
  return fbs::user::CreateSavedOutfit(builder, id, clothing, PetEntity::Serialize(outfit.Pet(), builder));
}

}  // namespace Vaziza
