/*
 * Keeps a list of gifts for each account and answers the requests that show, open, exchange and
 * send them. The constructor loads the town's gifts, what containers hold and the links of the
 * gift page, then registers the answers. Handlers reach an account's list through Of, which fills
 * it on first use and drops what has expired. A box sent to somebody else is drawn at once and
 * becomes a gift whose rewards wait until the receiver opens it. Sending and opening both end in
 * ShowWay, which tells the widgets when unopened gifts appear or run out.
 */
#include "loopback/town/Gifts.h"

#include "core/ObjectId.h"
#include "engine/Random.h"
#include "loopback/server/Pin.h"
#include "loopback/server/Widgets.h"
#include "loopback/town/Age.h"
#include "loopback/town/Closet.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Person.h"

namespace Vaziza::Loopback {

namespace inbox = fbs::networking::socket::inbox;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

Gifts::Gifts(Server& server, const Rooms& rooms, Belongings& belongings, HearGift hearGift)
    : _server(server), _belongings(belongings), _hearGift(std::move(hearGift)) {
  auto read = [&](const char* file) {
    auto all = Json::parse(rooms.Read("town", file));
    JsonTables::Refresh(all);
    CompleteAddresses(all, server);
    return all;
  };
  for (auto& entry : read("activity.json")) {
    if (entry.contains("fbs.inbox.Gift")) _town.push_back(entry["fbs.inbox.Gift"]);
  }
  for (auto& entry : read("luck.json")["containers"]) {
    if (entry.contains("fbs.container.ContainerDetails")) {
      _contents[entry["fbs.item.GameItem"]["id"]] = entry["fbs.container.ContainerDetails"];
    }
  }
  for (auto& page : read("shop.json")["pages"]) {
    if (page["page"] == "gifts") _links = page["fbs.shop.ShopPage"]["links"];
  }
  AnswerGifts();
  AnswerBoxes();
  AddWidgetAnswers(server, [this](auto& account) { return CountUnopened(account) > 0; });
}

static int64_t TownAge() { return SecondsNow() - JsonTables::Beginning(); }

// The first call for an account that isn't new copies the town's gifts into its list, so opening
// one marks that account's copy alone. The reference is to the stored list, and each call may
// erase from it, so don't hold iterators across another call.
std::vector<Gifts::Json>& Gifts::Of(const Account& account) {
  const auto [entry, isFirst] = _gifts.try_emplace(account.id);
  if (isFirst && !account.isNew) entry->second = _town;
  // The term in expires_in counts from JsonTables::Beginning(), not from when the gift arrived:
  // 3600 goes once TownAge reaches 3600. Opened gifts stay listed even after their term.
  std::erase_if(entry->second, [](auto& gift) {  // nobody keeps them for ever
    return gift.value("has_expiration", false) && gift["expires_in"] <= TownAge() && !gift.value("redeemed", false);
  });
  return entry->second;
}

int Gifts::CountUnopened(const Account& account) {
  return int(std::ranges::count_if(Of(account), [](auto& gift) { return !gift.value("redeemed", false); }));
}

// The fresh id lets the same gift be sent repeatedly, since paging and redeeming tell gifts apart
// by id alone. New ones go to the front, so the list runs from the newest.
void Gifts::Send(Account& to, Json gift) {
  gift["id"] = ObjectId::GenerateNewId().ToString();
  gift["redeemed"] = false;
  auto& all = Of(to);
  all.insert(all.begin(), gift);
  _server.PushTo(to, [&](Call& call) {
    const std::vector gifts{call.Embed<fbs::inbox::Gift>(_tables.Write("fbs.inbox.Gift", gift))};
    return inbox::CreateNewGiftsEvent(call.out, call.out.CreateVector(gifts));
  });
  ShowWay(to);
}

// The exchange stores the new state and compares it with the old, so widgets hear only of a change
// between none and some. Going from one unopened gift to two tells them nothing.
void Gifts::ShowWay(Account& account) {
  const bool hasSome = CountUnopened(account) > 0;
  if (std::exchange(account.hasGifts, hasSome) != hasSome) TellWidgets(_server, account);
}

// Throws if activity.json held no gifts.
void Gifts::Give(Account& account) { Send(account, _town.at(0)); }

// Only marks the gift and lists its rewards; the caller must hand them over with Exchange. The
// mark is what refuses a second opening. A gift without rewards opens to an empty list.
std::vector<Goods> Gifts::Open(Json& gift) {
  if (gift.value("redeemed", false)) throw Refusal{"It is open already"};
  gift["redeemed"] = true;
  std::vector<Goods> rewards;
  for (auto& item : gift.value("rewards", Json::array())) rewards.emplace_back(item);
  return rewards;
}

void Gifts::AnswerGifts() {
  _server.Answer([this](Call& call, const inbox::GetGiftsRequestV2& request) {
    std::vector<Json> wanted;
    for (auto& gift : Of(*call.account)) {
      // With show_unopened true this keeps gifts whose redeemed is false, and with false the
      // opened ones.
      if (gift.value("redeemed", false) != request.show_unopened()) wanted.push_back(gift);
    }
    const auto page = PageAfter(wanted, GetString(request.last_gift_id()), [](auto& gift) { return gift["id"].template get<std::string>(); });
    std::vector<flatbuffers::Offset<fbs::inbox::Gift>> gifts;
    // These are copies, so what Age and RefreshPeople change stays out of the account's own list.
    for (auto gift : page) {
      Age(gift, TownAge());
      RefreshPeople(_server, gift);
      gifts.push_back(call.Embed<fbs::inbox::Gift>(_tables.Write("fbs.inbox.Gift", gift)));
    }
    // Compares addresses, not contents, so page has to be a view into wanted. The check for an
    // empty page comes first because wanted may be empty too, and back() would then be invalid.
    const bool isEnd = page.empty() || &page.back() == &wanted.back();
    return inbox::CreateGetGiftsResponse(call.out, call.out.CreateVector(gifts), isEnd);
  });
  _server.Answer([this](Call& call, const inbox::RedeemGiftRequest& request) {
    auto& all = Of(*call.account);
    const auto gift = std::ranges::find_if(all, [&](auto& each) { return each["id"] == GetString(request.gift_id()); });
    if (gift == all.end()) throw Refusal{"There is no such gift"};
    const auto rewards = Open(*gift);
    Exchange(*call.account, "opened a gift", {.gets = rewards});
    ShowWay(*call.account);
    return inbox::CreateRedeemGiftResponse(call.out, _belongings.Write(call, rewards));
  });
  _server.Answer([this](Call& call, const inbox::RedeemUnclaimedGiftsRequest&) {
    std::vector<flatbuffers::Offset<inbox::RedeemedGift>> opened;
    for (auto& gift : Of(*call.account)) {
      if (gift.value("redeemed", false)) continue;
      const auto rewards = Open(gift);
      Exchange(*call.account, "opened a gift", {.gets = rewards});
      const auto id = call.Text(gift["id"].get<std::string>());
      const auto written = _belongings.Write(call, rewards);
      opened.push_back(inbox::CreateRedeemedGift(call.out, id, written, gift.contains("wrapping_paper_url")));
    }
    // Stands after the loop because it calls Of, which may erase from the very list being walked.
    ShowWay(*call.account);
    return inbox::CreateRedeemUnclaimedGiftsResponse(call.out, call.out.CreateVector(opened));
  });
  _server.Answer([](Call& call, const inbox::ProcessQueuedRewardsRequest&) {
    return inbox::CreateProcessQueuedRewardsResponse(call.out);
  });
  // For nine tenths of what the shop asks.
  _server.Answer([this](Call& call, const inbox::ExchangeGiftRequest& request) {
    // Nothing changes hands until the Exchange at the end, so one item without a cost refuses the
    // whole request and leaves the rest untouched. Prices are summed by currency key first.
    Deal deal;
    std::map<std::string, Goods> money;
    for (auto* gift : *request.gifts()) {
      for (auto* item : *gift->items_to_exchange()) {
        const auto& given = deal.pays.emplace_back(*item);
        const Json::json_pointer place("/descriptor_metadata/shop_attributes/cost");
        const auto& known = _belongings.ItemOf(given.id);
        if (!known.contains(place)) throw Refusal{"Nobody wants that"};
        const auto price = Goods(known.at(place)).Times(given.amount);
        const auto [sum, isNew] = money.try_emplace(price.Key(), price);
        if (!isNew) sum->second.amount += price.amount;
      }
    }
    for (auto& [name, sum] : money) {
      // Taking the share of the sum rounds down once per currency: three items at 15 make 45 and
      // yield 40, where rounding each would yield 39.
      sum.amount = sum.amount * 9 / 10;
      deal.gets.push_back(sum);
    }
    Exchange(*call.account, "exchanged gifts", deal);
    return inbox::CreateExchangeGiftResponse(call.out, _belongings.Write(call, deal.gets));
  });
}

// --- Boxes

// Whatever can be a gift was drawn twice.
static std::string Opened(std::string picture) {
  // "hat.v2.png" becomes "hat.v2-open.png"; a name without a dot stays as it is.
  if (const auto end = picture.rfind('.'); end != picture.npos) picture.insert(end, "-open");
  return picture;
}

// A gift holds all that it names, a box one thing of it.
std::vector<Goods> Gifts::Unpack(const std::string& containerId) const {
  const auto found = _contents.find(containerId);
  if (found == _contents.end()) return {};
  std::vector<Goods> certain;
  int64_t all = 0;
  for (auto& item : found->second.at("container_items")) {
    if (const int64_t chance = item.value("probability", 0)) all += chance;
    else certain.emplace_back(item["item"]);
  }
  // No weights means that everything is handed out. A single weighted item turns the container
  // into a draw, and the certain ones are then left out.
  if (all == 0) return certain;
  // Weights need not add up to 100. With 70, 25 and 5, a draw of 69 falls below zero at the first
  // item, while 70 leaves 0 there and lands on the second. An item of weight 0 can't be drawn, as
  // it never moves left below zero.
  int64_t left = Engine::RandomIndex(int(all));
  for (auto& item : found->second.at("container_items")) {
    left -= item.value("probability", 0);
    if (left < 0) return {Goods(item["item"])};
  }
  return {};
}

void Gifts::AnswerBoxes() {
  _server.Answer([this](Call& call, const user::UseContainerRequest& request) {
    const Goods box(*request.container());
    call.ObeyWord(_belongings.ItemOf(box.id).value("text", ""));
    const auto receiverId = GetString(request.gift_user_id());
    std::vector<Goods> content;
    for (int64_t i = 0; i < std::clamp<int64_t>(box.amount, 1, 100); ++i) {
      for (auto& goods : Unpack(box.id)) {
        const bool isPet = goods.type == Goods::Type::Pet;
        content.push_back(isPet ? Closet::Born(std::move(goods), _belongings) : std::move(goods));
      }
    }
    if (receiverId.empty()) {
      Exchange(*call.account, "opened a box", {.pays = {box}, .gets = content});
      return user::CreateUseContainerResponse(call.out, _belongings.Write(call, content));
    }
    auto& receiver = call.Reach(request.gift_user_id());
    if (&receiver == call.account) throw Refusal{"That is you"};
    RequirePin(call);
    // The giver pays the box and gets nothing; the content travels as the gift's rewards.
    Exchange(*call.account, "gave it away", {.pays = {box}});
    const auto& about = _belongings.ItemOf(box.id);
    // The sender is built in a buffer of its own, because reading it back as JSON needs a finished
    // one and call.out is still taking the answer.
    Call copy{_server};
    copy.out.Finish(copy.User(*call.account));
    const auto picture = about.value("image_url", "");
    Json gift{{"sender", _tables.Read(flatbuffers::GetRoot<fbs::user::User>(copy.out.GetBufferPointer()), "fbs.user.User")},
              {"title", about.value("text", "")},
              {"icon_url", picture},
              {"icon_opened_url", Opened(picture)},
              {"wrapping_paper_url", picture}};
    for (auto& goods : content) {
      // A copy, so that setting the amount doesn't alter the known item. Money is described by its
      // type alone.
      auto item = goods.IsMoney() ? Json{{"type", EnumNameGameItemType(goods.type)}} : _belongings.ItemOf(goods.id);
      item["amount"] = goods.amount;
      gift["rewards"].push_back(std::move(item));
    }
    Send(receiver, std::move(gift));
    _hearGift(*call.account, receiver);
    const auto none = _belongings.Write(call, std::vector<Goods>());
    return user::CreateUseContainerResponse(call.out, none, _belongings.Write(call, content));
  });
  _server.Answer([this](Call& call, const shop::GetGiftPageRequest&) {  // one has few
    std::vector<flatbuffers::Offset<fbs::container::ContainerItem>> boxes;
    for (auto& [goods, inUse, since] : call.account->owns | std::views::values) {
      if (goods.type != Goods::Type::Container) continue;
      const auto& descriptor = _belongings.ItemOf(goods.id).at("descriptor");
      if (descriptor.value("type", "") != "Gift") continue;
      const auto what = call.Embed<fbs::container::Container>(_tables.Write("fbs.container.Container", descriptor));
      const auto id = call.Text(goods.id);
      // The container and id are written beforehand, since FlatBuffers allows no nested object
      // while a table is being built.
      fbs::container::ContainerItemBuilder box(call.out);
      box.add_container(what);
      box.add_descriptor_id(id);
      if (goods.isBound) box.add_account_bound_amount(uint32_t(goods.amount));
      else box.add_owned_amount(uint32_t(goods.amount));
      boxes.push_back(box.Finish());
    }
    std::vector<flatbuffers::Offset<fbs::shop::ShopPageLink>> links;
    for (auto& link : _links) links.push_back(call.Embed<fbs::shop::ShopPageLink>(_tables.Write("fbs.shop.ShopPageLink", link)));
    return shop::CreateGetGiftPageResponse(call.out, call.out.CreateVector(links), call.out.CreateVector(boxes));
  });
}

}  // namespace Vaziza::Loopback
