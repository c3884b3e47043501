/*
 * Keeps, behind the manager's interface, what has to outlast a single request: the last saved
 * machines and the doubtful ones, both by entity, and the tax.
 */
#pragma once
#include "items/Spending.h"
#include "shop/UserGrab.h"

namespace Vaziza {

class UserGrabManager final : public ModuleOf<UserGrabManager, IUserGrabManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<Ref<UserGrab>> GetUserGrabAsync(std::string grabId) override;
  Task<Ref<UserGrab>> EnableUserGrabAsync(bool enable, std::string grabId) override;
  Task<Ref<UserGrab>> ChangeUserGrabAsync(Ref<const UserGrab> grab, std::string entityId, Edit edit) override;
  std::string FindSavedId(const std::string& entityId) const override;
  Task<SpinUserGrabResult> SpinUserGrabAsync(std::string grabId) override;
  Task<Shop::Rewards> ClaimUserGrabAsync(std::string grabId) override;
  Task<std::vector<Ref<const UserGrabSpinRecord>>> GetUserGrabSpinHistoryAsync(std::string grabId,
                                                                               std::string lastSpinId) override;
  Task<int32_t> GetTaxPercentageAsync() override;

 private:
  // A coroutine that takes references: both arguments have to live until it is done, so await it
  // right where they are held.
  Task<Ref<UserGrab>> Save(const UserGrab& grab, const std::string& entityId);

  std::optional<int32_t> _taxPercentage;  // stays, whoever signs in
  std::map<std::string, Ref<const UserGrab>> _saved;  // by their entities, as the servers answered last
  // Entities with a change that is under way or got no answer.
  std::set<std::string> _unsure;
  // One for all actions, so each key needs its prefix: a spin and a claim of the same machine must
  // not share one.
  Spending _spending;
};

}  // namespace Vaziza
