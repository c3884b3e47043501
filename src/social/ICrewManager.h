#pragma once

namespace Vaziza {

class User;

// What the servers know of crews.
class ICrewManager {
 public:
  virtual ~ICrewManager() = default;
  // A page of those who have not answered yet, after that user; empty when there are no more.
  virtual Task<std::vector<Ref<User>>> GetInvitedUsers(std::string crewId, std::string lastInviteeId) = 0;
  virtual Task<> SendCrewInvite(std::string userId) = 0;  // to the local user's crew
};

}  // namespace Vaziza
