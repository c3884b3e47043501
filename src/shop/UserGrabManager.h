#pragma once
#include "items/Spending.h"
#include "shop/UserGrab.h"

namespace Vaziza {

class UserGrabManager final : public ModuleOf<UserGrabManager, IUserGrabManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<Ref<UserGrab>> GetUserGrabAsync(std::string grabId) override;
  Task<Ref<UserGrab>> EnableUserGrabAsync(bool enable, std::string grabId) override;
  Task<Ref<UserGrab>> UpdateUserGrabAsync(Ref<const UserGrab> grab, std::string entityId) override;
  Task<SpinUserGrabResult> SpinUserGrabAsync(std::string grabId) override;
  Task<Shop::Rewards> ClaimUserGrabAsync(std::string grabId) override;
  Task<std::vector<Ref<const UserGrabSpinRecord>>> GetUserGrabSpinHistoryAsync(std::string grabId,
                                                                               std::string lastSpinId) override;
  Task<int32_t> GetTaxPercentageAsync() override;

 private:
  std::optional<int32_t> _taxPercentage;  // stays, whoever signs in
  Spending _spending;
};

}  // namespace Vaziza
