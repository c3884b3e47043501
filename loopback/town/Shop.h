#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// What the town sells, for its own money and for real one, what it gives every day, and who has subscribed. Times run
// for everybody from when their session began, so that nobody comes too late.
class Shop {
 public:
  struct Neighbours {
    std::function<std::string(const std::string& roomId)> ownerOf;  // their id
    std::function<bool(const Account& account, const std::string& product)> beginPass;  // of the season; false: it is none
    std::function<void(const Account& from, const Account& to, nlohmann::json tip)> noteTip;
  };
  Shop(Server& server, const Rooms& rooms, Belongings& belongings, Neighbours neighbours);
  ~Shop();

  void Expire(Account& account);  // the subscription that was paid for
  // What is new on its pages and in their tabs, until somebody has looked at it. By page and tab; a page's own has its name.
  std::map<std::pair<std::string, std::string>, std::vector<std::string>> FindNew(const Account& account);
  static constexpr int GiftsHour = 0, WheelHour = 6;  // in UTC, when their day begins
  bool IsMember(const Account& account) { return !Of(account).plan.empty() || !Of(account).gift.empty(); }

 private:
  using Json = nlohmann::json;
  struct Machine {
    Json record{};           // fbs.shop.Gacha, as it is for them
    const Json* odds = nullptr;  // fbs.item.GameItemProbability, of all that may come
    Clock::Utc filmsSince{};
  };
  struct Customer {
    Clock::Utc since = Clock::Current().UtcNow();  // the first session of their day
    bool hasBegun = false;
    std::set<std::string> boughtSales{};
    std::map<std::string, int> boughtOffers{};  // by day, collection and place
    std::string plan{}, nextPlan{}, gift{};     // products: paid for, from the next bill on, and given by the town
    Clock::Utc billedAt = Clock::Current().UtcNow();  // for the plan
    std::optional<Clock::Utc> cardBoughtAt{}, cardClaimedAt{};
    Clock::Utc freeSpinAt{}, filmSpinAt{}, giftsAt{};  // the last ones
    std::set<int> claimedGifts{};
    std::map<std::string, Machine> machines{};  // by the gacha's id
    std::set<std::string> seen{};  // of what is new
    Clock::Utc nextFreeBox{};                   // one for all machines that give something for nothing

    void WaitForNothing() {  // the clock was ahead
      freeSpinAt = filmSpinAt = giftsAt = nextFreeBox = {};
      cardClaimedAt.reset();
      for (auto& [id, machine] : machines) machine.filmsSince = {};
    }
  };

  Customer& Of(const Account& account);
  bool Bill(Account& account);  // for each month that is over; false: none is
  bool HasCard(const Customer& customer) const;  // that brings something every day
  static Clock::Utc DayBegan(int hour);          // the last time
  Json Now(Json value, const Account& account);  // as much later as their day is old
  Json SalesFor(const Account& account);         // that are left
  Json RewardsOf(const Json& sale, const Account& account);
  const Json* FindSale(const std::string& id) const;
  int CentsOf(const std::string& product) const;  // 0: it isn't for sale
  Json& Collection(const std::string& id);  // refuses if there is none
  int& BoughtToday(const Account& account, const std::string& collectionId, size_t section, size_t offer);
  void TellLimits(Json& collection, const Account& account);  // what one may still buy today
  Goods PriceOf(const fbs::item::GameItem& item);

  template <class Response>
  flatbuffers::Offset<Response> Tell(Call& call, const Json& answer) {
    return call.Embed<Response>(_tables.Write(Response::GetFullyQualifiedName(), answer));
  }
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::shop::IAPSaleV2>>> WriteSales(Call& call);
  flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> WriteItems(Call& call,
                                                                                                const Json& items);
  static std::vector<Goods> GoodsOf(const Json& items);

  void AnswerPages();        // ShopPages.cpp
  void AnswerPurchases();    // ShopPurchases.cpp: with what the game has
  void AnswerPayments();     // ShopPayments.cpp: with real money
  void AnswerMemberships();
  void AnswerDaily();        // ShopDaily.cpp
  void AnswerTips();         // ShopTips.cpp
  void AnswerLuck();         // ShopLuck.cpp
  Machine& MachineOf(const Account& account, const std::string& id);  // refuses if there is none
  Json Show(Machine& machine, const Account& account);                // as it is now
  flatbuffers::Offset<fbs::shop::Gacha> Write(Call& call, Machine& machine);
  std::vector<flatbuffers::Offset<fbs::networking::socket::shop::SpinGachaBonusReward>> WriteBonuses(
      Call& call, const Json& bonuses);
  flatbuffers::Offset<fbs::networking::socket::shop::SpinGachaResponseV2> Spin(
      Call& call, const fbs::networking::socket::shop::SpinGachaRequestV2& request);
  int64_t GoldIn(const std::string& roomId);  // that waits in its jar
  void TellOwner(const std::string& roomId, std::string_view jar);  // what waits there
  flatbuffers::Offset<fbs::networking::socket::shop::BuyIAPResponse> Redeem(
      Call& call, const fbs::networking::socket::shop::BuyIAPRequest& request);

  Server& _server;
  Belongings& _belongings;
  const Neighbours _neighbours;
  JsonTables _tables;
  Json _shop, _cash, _luck;  // the town's files
  std::map<std::string, Customer> _customers;     // by the account's id
  std::map<std::string, std::string> _receipts;   // who has redeemed them, by transaction
  std::map<std::string, std::vector<Json>> _tips;  // by room, the newest first: fbs.room.TipJarRecentTip, and "gold" until it is claimed
};

}  // namespace Vaziza::Loopback
