/*
 * Copies a crew from its wire record into a shared object that holders can read but not change. An
 * absent record gives null, an absent flag stays none, and absent texts become empty.
 */
#include "social/Crew.h"

#include "commands/People.h"

namespace Vaziza {

Ref<const Crew> Crew::Read(const fbs::crew::Crew* crew) {
  if (!crew) return nullptr;
  return std::make_shared<Crew>(Crew{.Id = flatbuffers::GetString(crew->id()),
                                     .Name = flatbuffers::GetString(crew->name()),
                                     .Flag = crew->flag() ? std::optional(CrewFlag::Read(*crew->flag())) : std::nullopt,
                                     .MembersCount = crew->num_members(),
                                     .MaxMembers = crew->max_members(),
                                     .IsPublic = crew->open()});
}

}  // namespace Vaziza
