#pragma once
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

// What people send each other, and boxes that somebody opens or gives away.
class Gifts {
 public:
  using HearGift = std::function<void(const Account& from, const Account& to)>;
  Gifts(Server& server, const Rooms& rooms, Belongings& belongings, HearGift hearGift);
  void Give(Account& account);  // something from the town
  int CountUnopened(const Account& account);

 private:
  using Json = nlohmann::json;
  std::vector<Json>& Of(const Account& account);  // the newest first: fbs.inbox.Gift
  void Send(Account& to, Json gift);
  void ShowWay(Account& account);  // to them, over the room: as long as one waits
  std::vector<Goods> Unpack(const std::string& containerId) const;
  static std::vector<Goods> Open(Json& gift);
  void AnswerGifts();
  void AnswerBoxes();

  Server& _server;
  Belongings& _belongings;
  const HearGift _hearGift;
  JsonTables _tables;
  std::vector<Json> _town;                            // what everybody finds who has lived here for a while
  Json _links;                                        // where there are boxes to buy: fbs.shop.ShopPageLink
  std::map<std::string, Json> _contents;              // of boxes, by their ids: fbs.container.ContainerDetails
  std::map<std::string, std::vector<Json>> _gifts;  // by account
};

}  // namespace Vaziza::Loopback
