#pragma once
#include "core/OpenModule.h"
#include "items/Spending.h"
#include "social/CrewRecords.h"
#include "social/ICrewManager.h"

namespace Vaziza {

// Asks the servers about crews, and holds what the pages of each crew show: what changes on one is seen on all. Which
// crew the local user is in, and as what, the servers say themselves.
class CrewManager final : public OpenModuleOf<CrewManager, ICrewManager> {
 public:
  static constexpr int CreationPrice = 200;  // in gold
  std::vector<Color> FlagColors{};           // that flags are made of

  Task<Ref<const CrewProfile>> GetCrewProfile(std::string crewId);
  Task<Ref<const CrewProfile>> GetCachedCrewProfileAsync(std::string crewId);  // as it was when it was last asked for
  Task<CrewMembers> GetCrewMembers(std::string crewId);                        // whoever leads first
  Task<std::vector<Ref<const CrewProfile>>> FindCrewsAsync(std::string query);
  struct UsersPage {
    std::vector<Ref<User>> Users;
    bool HasMore;
  };
  Task<UsersPage> GetJoinRequests(int page);
  Task<std::vector<Ref<User>>> GetInvitedUsers(std::string crewId, std::string lastInviteeId) override;
  Task<std::vector<CrewEventResult>> GetCrewEventResultsAsync(std::string crewId);
  Task<CrewEventDetails> GetCrewEventDetailsAsync(std::string crewId, CrewEventResult result, std::string lastMemberId,
                                                  int lastMemberNumber);

  Task<> JoinCrewAsync(Ref<const Crew> crew);  // or asks to
  Task<bool> LeaveCrew();                      // false: nobody else could lead it
  Task<> DisbandCrew();
  Task<Ref<const Crew>> CreateCrew(CrewConfiguration configuration);
  Task<> UpdateCrewAsync(Ref<const CrewProfile> profile, CrewConfiguration configuration);
  Task<> SendCrewInvite(std::string userId) override;
  Task<> CancelCrewInvite(std::string userId, std::string crewId);
  Task<> ChangeCrewMemberRank(std::string userId, CrewRank rank);  // NONE: they are out

  Ref<const CrewData> DataOf(const std::string& crewId) const;  // none before somebody has loaded it
  void UpdateCrewData(const std::string& crewId, const std::function<void(CrewData& data)>& update);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }
  void ReadFields(Engine::DataReader& fields) override;

 private:
  using CrewUpdatedEvent = fbs::networking::socket::crew::CrewUpdatedEvent;
  void OnCrewUpdated(const CrewUpdatedEvent& event);
  void SetCrewOfLocalUser(Ref<const Crew> crew);
  void SetCrewOfLocalUser(Ref<const Crew> crew, CrewRank atLeast);
  Task<> LookAtOwnCrew();
  template <class T>
  Task<T> OrLookAtCrew(Task<T> change);  // if its answer gets lost, it may have been made all the same
  void Forget();

  std::map<std::string, Ref<const CrewData>> _crewData;
  std::map<std::string, Ref<const CrewProfile>> _crewProfileCache;
  Changes _changes;
  Spending _spending;
};

}  // namespace Vaziza
