#pragma once
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"

// What users give each other, by hand or into a jar in a room.
namespace Vaziza {

class User;

// Its page and its owner's news change it in place.
class TipJar {
 public:
  std::string Id{};
  Ref<User> RoomOwner{};  // may be none
  int32_t TippersCount = 0;
  CurrencyCost GoldCollected{};

  static Ref<TipJar> Read(const fbs::room::TipJar& table);
  void ClaimGold();  // it is empty now
  void Update(const fbs::networking::socket::room::tip_jar::TipJarOwnerUpdateEvent& event);
};

struct TipJarRecentTip {
  std::string Id{}, Message{}, MessageLanguage{};
  Ref<User> Tipper{};  // may be none
  Clock::Utc TippedAt{};
  CurrencyCost Item{};

  static Ref<TipJarRecentTip> Read(const fbs::room::TipJarRecentTip& table);
};
struct TipJarRecentTipsResult {
  std::vector<Ref<TipJarRecentTip>> RecentTips;
  bool HasMore = false;
};

struct TipJarTopTipper {
  Ref<Vaziza::User> User;  // may be none
  CurrencyCost TotalTipped;
};
struct TipJarTopTippersResult {
  std::vector<TipJarTopTipper> TopTippers;
  bool HasMore = false;
};

class ITipManager {
 public:
  using TipType = fbs::inbox::TipType;
  struct Jar {
    std::string Id, RoomId, InstanceId{};
  };
  struct Tip {
    Ref<User> Receiver{};             // unless it goes into a jar
    std::string TipJarId{};
    std::string RoomId{}, InstanceId{}, RoomName{};  // where it is given, if in a room
    int32_t RoomUserCount = 0;
    std::string Message{};
    bool IsAnonymous = false;
    Ref<const GameItem> Item;           // what the user gives
    Ref<const GameItem> ReceivedValue;  // what arrives
    TipType Type() const { return TipJarId.empty() ? TipType::User : TipType::TipJar; }
  };

  virtual ~ITipManager() = default;
  virtual Task<std::vector<Ref<const GameItem>>> GetTipOptions() = 0;  // the cheapest first
  virtual Task<> SendTipAsync(Tip tip) = 0;                            // two taps send one
  virtual Task<Ref<TipJar>> GetTipJarAsync(Jar jar) = 0;
  virtual Task<TipJarRecentTipsResult> GetTipJarRecentTipsAsync(Jar jar, int page) = 0;
  virtual Task<TipJarTopTippersResult> GetTopTippersAsync(Jar jar, int page) = 0;
  virtual Task<std::optional<CurrencyCost>> ClaimTipJarAsync(Jar jar, std::string roomName) = 0;  // none: nothing in it
  virtual Task<> DeleteTipAsync(std::string tipId, Jar jar) = 0;  // its message
};

// What it is worth in gold, all of it: 0 for what is neither gold nor sold for it.
int64_t GoldValueMultipliedByAmount(const GameItem& item);

}  // namespace Vaziza
