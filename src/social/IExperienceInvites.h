#pragma once

namespace Vaziza {

struct ExperienceInvite;
struct RoomAddress;

// Links lead into rooms by the ids of invites.
class IExperienceInvites {
 public:
  virtual ~IExperienceInvites() = default;
  virtual Task<std::string> CreateExperienceInvite(RoomAddress address) = 0;  // its id
  virtual Task<Ref<const ExperienceInvite>> GetExperienceInvite(std::string inviteId) = 0;  // none: it is gone
};

}  // namespace Vaziza
