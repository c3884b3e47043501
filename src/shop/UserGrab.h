#pragma once
#include "items/CurrencyDescriptor.h"
#include "shop/Rewards.h"

// Machines that users fill and put into rooms, for others to try their luck.
namespace Vaziza {

class User;

struct RarityProbabilityPair {
  fbs::item::ItemRarity Rarity{};
  uint32_t Probability = 0;  // percent
  friend bool operator==(const RarityProbabilityPair&, const RarityProbabilityPair&) = default;
};
void RecalculateTo100Percent(std::vector<RarityProbabilityPair>& pairs);  // the last one gets what is missing

// One entry for each item, the rarest first, then by name.
Shop::Rewards GroupedByRarityAndName(const Shop::Rewards& items);

struct UserGrab {
  std::string Id{};                                            // empty: not saved yet
  CurrencyCost Cost{CurrencyCost::CurrencyType::Gold, 200};  // of one spin
  std::vector<RarityProbabilityPair> Probabilities{};
  Shop::Rewards Items{};  // what is in it, as GroupedByRarityAndName
  fbs::shop::UserGrabState State = fbs::shop::UserGrabState::Undeployed;
  Ref<Vaziza::User> User{};  // whose it is; none: the servers didn't tell
  Shop::Rewards Earnings{};
  uint64_t Version = 0;  // the higher, the newer
  std::string RoomId{}, Title{}, InstanceId{};

  static Ref<UserGrab> Read(const fbs::shop::UserGrab& table);
  static Ref<UserGrab> Empty(std::string roomId, std::string instanceId, Ref<Vaziza::User> user, std::string title);

  void AddItems(const Shop::Rewards& items);
  void UpdateItemQuantity(const Ref<const GameItem>& item);  // to as much as the item says; 0 takes it out
  void UpdateItemQuantityWithDifference(const ItemKey& key, int32_t change);
  void UpdateProbabilities();  // one for each rarity that is in it: after each change of the items
  bool HasAllProbabilities() const;  // nothing in it is out of reach
  bool CanBeEnabled() const;
};

struct UserGrabSpinRecord {
  std::string SpinId{};
  Ref<Vaziza::User> User{};  // who spun; may be none
  CurrencyCost Cost{};
  Shop::Rewards ItemsWon{};
  Clock::Utc SpunAt{};

  static Ref<const UserGrabSpinRecord> Read(const fbs::shop::UserGrabSpinRecord& table);
};

struct SpinUserGrabResult {
  using FailedReason = fbs::networking::socket::shop::user_grab::SpinUserGrabFailedReason;

  Ref<Vaziza::UserGrab> UserGrab{};  // after the spin; none: there was none
  Shop::Rewards Rewards{};
  std::optional<FailedReason> Error{};
};

struct UserGrabUpdated {  // by somebody who spun, or by its owner; one that is older than what somebody has may still come
  Ref<const UserGrabSpinRecord> SpinRecord;  // may be none
  Ref<Vaziza::UserGrab> UserGrab;
};

class IUserGrabManager {
 public:
  virtual ~IUserGrabManager() = default;
  virtual Task<Ref<UserGrab>> GetUserGrabAsync(std::string grabId) = 0;
  virtual Task<Ref<UserGrab>> EnableUserGrabAsync(bool enable, std::string grabId) = 0;
  // What the owner changes, one after the other, in the machine as the servers have it by then. Things go between it and
  // the inventory.
  using Edit = std::function<void(UserGrab& grab)>;
  virtual Task<Ref<UserGrab>> ChangeUserGrabAsync(Ref<const UserGrab> grab, std::string entityId, Edit edit) = 0;
  // The one that was saved for this piece of furniture; empty: none. The room may hear of it later, or never.
  virtual std::string FindSavedId(const std::string& entityId) const = 0;
  virtual Task<SpinUserGrabResult> SpinUserGrabAsync(std::string grabId) = 0;
  virtual Task<Shop::Rewards> ClaimUserGrabAsync(std::string grabId) = 0;
  // The newest first; after the spin of this id.
  virtual Task<std::vector<Ref<const UserGrabSpinRecord>>> GetUserGrabSpinHistoryAsync(std::string grabId,
                                                                                       std::string lastSpinId) = 0;
  virtual Task<int32_t> GetTaxPercentageAsync() = 0;
};

}  // namespace Vaziza
