#pragma once

namespace Vaziza {

struct ExperienceInvite;

// Links lead into rooms by the ids of invites.
class IExperienceInvites {
 public:
  virtual ~IExperienceInvites() = default;
  virtual Task<Ref<const ExperienceInvite>> GetExperienceInvite(std::string inviteId) = 0;  // none: it is gone
};

}  // namespace Vaziza
