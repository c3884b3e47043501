#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// Where people sell to each other. Who offers something has given it away until it is sold or taken back; who has sold
// something fetches the gold, less a tax.
class Market {
 public:
  using Later = std::function<void(double seconds, std::function<void()> action)>;
  Market(Server& server, const Rooms& rooms, Belongings& belongings, Later later);
  int CountUnpaid(const Account& account) const;
  nlohmann::json UnpaidOf(const Account& account) const;  // an fbs.user.PinnedActivityMarketplaceClaimable; null: nothing
  std::vector<Goods> OnSale() const;                 // that belongs to nobody meanwhile
  int64_t HeldGold() const;                          // that sellers have not fetched yet, and all taxes so far
  nlohmann::json StatsOf(const std::string& id) const;  // fbs.shop.MarketplaceListingMetadata

 private:
  using Json = nlohmann::json;
  using Status = fbs::shop::MyListingStatus;
  struct Listing {
    std::string id, sellerId;
    Goods item;
    int64_t price = 0;  // in gold
    int64_t createdAt = 0, expiresAt = 0, soldAt = 0;
    bool isSold = false, isPaid = false;
    bool isRenewed = false;  // whoever lives here lists it again, week after week

    int64_t EndsAt() const;
    Status StatusNow() const;
  };
  using Listings = std::vector<const Listing*>;

  void Read(const Rooms& rooms);
  Listing* Find(std::string_view id);
  Listing& FindOwn(const Call& call, std::string_view id);
  Listings ActiveOf(const std::string& itemId) const;  // the cheapest first
  int64_t Pay(Call& call, const std::function<bool(const Listing&)>& isWanted);  // gives the gold
  flatbuffers::Offset<fbs::shop::MarketplaceItem> WriteItem(Call& call, const std::string& itemId);
  flatbuffers::Offset<fbs::shop::MyListing> WriteOwn(Call& call, const Listing& listing);
  flatbuffers::Offset<fbs::item::CurrencyCost> WriteGold(Call& call, int64_t amount);
  void AnswerBuyers();
  void AnswerSearch();
  void AnswerSellers();

  Server& _server;
  Belongings& _belongings;
  const Later _later;
  JsonTables _tables;
  std::deque<Listing> _listings;  // the newest last
  std::vector<std::string> _hot;
  std::vector<Json> _new;  // fbs.shop.MarketplaceGacha
  int64_t _taxes = 0;
};

}  // namespace Vaziza::Loopback
