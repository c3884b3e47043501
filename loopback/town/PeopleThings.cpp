/*
 * Answers what clients ask about users' belongings: the pieces they show, their wishes, the
 * rewards for inviting friends and coupon codes. At the start, users outside `_locals` get a
 * showcase from their outfits and some wishes by their place in the list; requests then change
 * both, in maps kept by user id. Items are held as JSON and written into replies through
 * `_tables`, while Read turns a client's item into JSON. `_clothes` and `_wishable` have to be
 * filled before the Answer methods run, since prizes are looked up there and wishes are dealt out
 * by a remainder.
 */
#include "base/Json.h"
#include "base/Text.h"
#include "loopback/town/Pages.h"
#include "loopback/town/People.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

// --- What they show of their things: the best of what they wear

void People::AnswerShowcases() {
  for (auto* owner : _all) {
    for (auto& piece : owner->outfit) {
      const auto found = _clothes.find(piece.item);
      // The piece is still JSON text here, so "Common" is looked for anywhere in it, with its
      // capital: "Uncommon" passes, but a name with "Common" in it wouldn't. Locals start with an
      // empty showcase and have what they add themselves.
      if (found == _clothes.end() || found->second.contains("Common") || std::ranges::count(_locals, owner)) continue;
      _showcases[owner->id].push_back(ParseJson(found->second));
    }
  }
  _server.Answer([this](Call& call, const user::GetStorefrontRequest& request) {
    auto& owner = call.Find(request.user_id());
    // A copy, so that `is_pinned` is worked out anew for each reply and never gets into the stored
    // pieces.
    auto items = _showcases[owner.id];
    for (auto& item : items) {
      item["is_pinned"] =
          std::ranges::count(owner.pins[user::ObjectPinType::Showcase], item["id"].get<std::string>()) > 0;
    }
    // Stable, so that the newest still come first among the pinned and among the rest.
    std::ranges::stable_partition(items, [](auto& item) { return item["is_pinned"].template get<bool>(); });
    std::vector<flatbuffers::Offset<fbs::item::GameItem>> shown;
    for (auto& item : items) {
      shown.push_back(call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item)));
    }
    return user::CreateGetStorefrontResponse(call.out, call.out.CreateVector(shown));
  });
  auto remove = [this](Call& call, const fbs::item::GameItem& item) {  // that very pet, not all of its kind
    const auto key = Goods(Read(item)).Key();
    std::erase_if(_showcases[call.account->id], [&](auto& shown) { return Goods(shown).Key() == key; });
  };
  _server.Answer([=, this](Call& call, const user::AddStorefrontListingRequest& request) {
    // Removing first makes a second request for the same piece move it to the front instead of
    // showing it twice.
    remove(call, *request.item());
    auto& shown = _showcases[call.account->id];
    shown.insert(shown.begin(), Read(*request.item()));
    return user::CreateAddStorefrontListingResponse(call.out);
  });
  _server.Answer([=](Call& call, const user::RemoveStorefrontListingRequest& request) {
    remove(call, *request.item());
    return user::CreateRemoveStorefrontListingResponse(call.out);
  });
}

// Clients tell what things are called in their own language, and others read it.
json People::Read(const fbs::item::GameItem& thing) const {
  auto item = _tables.Read(&thing, "fbs.item.GameItem");
  const auto said = _said.find(GetString(thing.id()));
  // `update` replaces whole values by key: where both have one, the house's wins over the
  // client's, and other keys stay. An item the house says nothing of remains as the client sent
  // it.
  if (said != _said.end()) item.update(said->second);
  return item;
}

// What somebody looks for among wishes.
static bool IsWanted(const Call& call, const json& wish,
                     const fbs::networking::socket::shop::GetWishListRequest& request) {
  const auto& item = wish["item"];
  if (!call.IsCalled(item, GetString(request.name()))) return false;
  const std::pair<const void*, const char*> kinds[] = {{request.clothes_filter(), "Clothing"},
                                                       {request.furniture_filter(), "Furniture"},
                                                       {request.emotes_filter(), "Emote"},
                                                       {request.pets_filter(), "Pet"}};
  // A filter counts by being there, whatever is in it. With none, all types pass; with clothes and
  // pets, an item has to be "Clothing" or "Pet".
  const bool hasKinds = std::ranges::any_of(kinds, [](auto& kind) { return kind.first != nullptr; });
  const bool isOfKind = std::ranges::any_of(kinds, [&](auto& kind) { return kind.first && item["type"] == kind.second; });
  if (hasKinds && !isOfKind) return false;
  const auto rarity = RarityNameOf(item);
  const auto* rarities = request.rarity();
  // A missing or empty list of rarities means that any will do.
  bool isRare = !rarities || rarities->size() == 0;
  for (unsigned i = 0; rarities && i < rarities->size(); ++i) {
    isRare |= rarity == EnumNameItemRarity(fbs::item::ItemRarity(rarities->Get(i)));
  }
  // A wish without a price counts as 0, so a minimum above 0 leaves it out. Both limits are
  // inclusive: from 100 to 200, prices of 100 and 200 pass.
  const int price = wish.value(json::json_pointer("/min_price/amount"), 0);
  return isRare && !(request.min_price() && price < request.min_price()->amount()) &&
         !(request.max_price() && price > request.max_price()->amount());
}

// Everybody wants something else.
void People::AnswerWishes() {
  namespace shop = fbs::networking::socket::shop;
  for (size_t i = 0; i < _all.size(); ++i) {
    if (std::ranges::count(_locals, _all[i])) continue;
    // Gives 3 to 7 wishes, the same after each start. The user at 2 gets 5, from the places 26,
    // 55, 84, 113 and 142, each taken modulo the size of `_wishable`.
    for (size_t k = 0; k < 3 + i % 5; ++k) _wishes[_all[i]->id].push_back(_wishable[(i * 13 + k * 29) % _wishable.size()]);
  }
  auto write = [this](Call& call, const json& wish) {
    return call.Embed<fbs::shop::WishListItem>(_tables.Write("fbs.shop.WishListItem", wish));
  };
  _server.Answer([=, this](Call& call, const shop::GetWishListRequest& request) {
    std::vector<json> found;
    for (auto& wish : _wishes[call.Find(request.user_id()).id]) {
      if (IsWanted(call, wish, request)) found.push_back(wish);
    }
    // The rank is the position in the enum's own list of values, not the name's spelling. A name
    // that isn't among them ranks behind all of them.
    auto rarityOf = [](const json& wish) {
      const auto name = RarityNameOf(wish["item"]);
      return std::ranges::find(fbs::item::EnumValuesItemRarity(), name, fbs::item::EnumNameItemRarity) -
             std::begin(fbs::item::EnumValuesItemRarity());
    };
    // The stored list has the newest first, so that order needs no sorting. The sorts by rarity
    // are stable and keep the newest first among equals. All of this has to precede PageAfter,
    // which looks for the last item in the order the client has seen.
    if (request.sort_by() == shop::SortOption::OldestFirst) std::ranges::reverse(found);
    if (request.sort_by() == shop::SortOption::RarityFirst) std::ranges::stable_sort(found, std::greater(), rarityOf);
    if (request.sort_by() == shop::SortOption::RarityLast) std::ranges::stable_sort(found, {}, rarityOf);
    const auto idOf = [](const json& wish) { return wish["id"].get<std::string>(); };
    const auto page = PageAfter(found, GetString(request.last_item_id()), idOf);
    std::vector<flatbuffers::Offset<fbs::shop::WishListItem>> wishes;
    for (auto& wish : page) wishes.push_back(write(call, wish));
    // Compares addresses, not contents, and so relies on `page` being a view into `found`. Were it
    // a copy, the last page would claim that more follows.
    const bool hasMore = !page.empty() && &page.back() != &found.back();
    return shop::CreateGetWishListResponse(call.out, call.out.CreateVector(wishes), hasMore);
  });
  _server.Answer([this](Call& call, const shop::LoadWishListRequest&) {
    std::vector<flatbuffers::Offset<shop::WishListItemSimple>> wishes;
    for (auto& wish : _wishes[call.account->id]) {
      wishes.push_back(shop::CreateWishListItemSimple(call.out, call.Text(wish["item"]["id"].get<std::string>())));
    }
    return shop::CreateLoadWishListResponse(call.out, call.out.CreateVector(wishes));
  });
  _server.Answer([=, this](Call& call, const shop::SetWishListItemRequest& request) {
    auto& wishes = _wishes[call.account->id];
    auto item = Read(*request.item());
    const auto id = item["id"];
    // Wishing again for the same item takes out the old wish first, so it moves to the front with
    // a new time. With `remove` set, that is all there is to do.
    std::erase_if(wishes, [&](auto& wish) { return wish["item"]["id"] == id; });
    if (request.remove()) return shop::CreateSetWishListItemResponse(call.out);
    const auto known = std::ranges::find_if(_wishable, [&](auto& wish) { return wish["item"]["id"] == id; });
    // A wish known to the house brings its other details, such as a price. One made here has an id
    // and an item alone, and IsWanted then takes its price as 0. `id` is a copy, so it outlives
    // the move of `item`.
    json wish = known == _wishable.end() ? json{{"id", id}, {"item", std::move(item)}} : *known;
    wish["added_at"] = SecondsNow();
    wishes.insert(wishes.begin(), wish);
    return shop::CreateSetWishListItemResponse(call.out, write(call, wish));
  });
}

// --- Friends who came because somebody invited them

void People::AnswerInvitations() {
  namespace invite = user::invite;
  struct Prize {
    const char* item;
    uint16_t friends;
  };
  // The highest step is 5 friends, as many as there are names in `recruited`.
  static constexpr Prize prizes[] = {{"hat-bucket", 1}, {"jacket-bomber", 3}, {"hat-crown", 5}};
  static constexpr std::array recruited{"amina.eight.wheels", "malik_carries", "ann_ashore", "mila.1979",
                                        "priya.compound.interest"};
  static constexpr std::array pending{"otto_in_armour"};

  for (auto* account : _all) {
    // Counts the steps that have been reached: 3 recruits give 2, for the steps at 1 and 3. A
    // claim later takes one off.
    account->unclaimed =
        uint8_t(std::ranges::count_if(prizes, [&](auto& prize) { return prize.friends <= account->recruits; }));
  }
  auto users = [this](Call& call, std::span<const char* const> names) {
    std::vector<flatbuffers::Offset<fbs::user::User>> all;
    // The account is dereferenced unchecked, so the names above must all belong to accounts that
    // the server has before a client asks.
    for (auto name : names) all.push_back(call.User(*_server.FindAccount(&Account::username, name)));
    return call.out.CreateVector(all);
  };
  auto thing = [this](Call& call, const std::string& item) {
    // `at` throws for an item that isn't in `_clothes`, so all prizes and gifts named here have to
    // be among the town's clothes.
    return call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", ParseJson(_clothes.at(item))));
  };
  auto status = [=](Call& call) {
    std::vector<flatbuffers::Offset<invite::ReferralReward>> rewards;
    for (auto& [item, friends] : prizes) {
      const auto id = call.Text(item);
      const auto reward = thing(call, item);
      const bool isClaimed = call.account->claimed.contains(item);
      rewards.push_back(invite::CreateReferralReward(call.out, id, reward, friends, isClaimed));
    }
    return invite::CreateReferralStatus(call.out, call.account->recruits, call.out.CreateVector(rewards));
  };
  _server.Answer([=](Call& call, const invite::GetInviteStatusRequest&) {
    return invite::CreateGetInviteStatusResponse(call.out, status(call));
  });
  _server.Answer([=](Call& call, const invite::GetUserInvitesRequest&) {
    // `first` doesn't check its count: `recruits` must not exceed the number of names in
    // `recruited`.
    const auto here = users(call, std::span(recruited).first(call.account->recruits));
    return invite::CreateGetUserInvitesResponse(call.out, here, users(call, pending));
  });
  _server.Answer([=](Call& call, const invite::GetInviteGiftsRequest&) {
    std::vector<flatbuffers::Offset<invite::InviteGift>> gifts;
    for (auto item : {"hat-cap", "top-hoodie", "shoes-skates"}) {
      gifts.push_back(invite::CreateInviteGift(call.out, call.out.CreateVector(std::vector{thing(call, item)})));
    }
    return invite::CreateGetInviteGiftsResponse(call.out, call.out.CreateVector(gifts));
  });
  _server.Answer([](Call& call, const invite::CreateInviteLinkRequest&) {
    const auto link = "https://vaziza.example/referral?code=" + call.account->username;
    return invite::CreateCreateInviteLinkResponse(call.out, call.Text(link));
  });
  namespace http = fbs::networking::http;
  _server.Answer([=, this](Call& call, const http::GetReferralInfoRequest& request) {
    auto* inviter = _server.FindAccount(&Account::username, GetString(request.referral_code()));
    // An unknown code is no error: the reply simply names nobody.
    if (!inviter) return http::CreateGetReferralInfoResponse(call.out);
    const auto user = call.User(*inviter);
    return http::CreateGetReferralInfoResponse(call.out, user, thing(call, "hat-cap"));
  });
  _server.Answer([=, this](Call& call, const invite::ClaimReferralRewardRequest& request) {
    const auto item = GetString(request.id());
    const auto prize = std::ranges::find(prizes, item, &Prize::item);
    // The insertion stands last, so a prize that is unknown or not yet earned is refused without
    // being marked as claimed. For one claimed before, `insert` reports false, and that is refused
    // too.
    if (prize == std::end(prizes) || prize->friends > call.account->recruits || !call.account->claimed.insert(item).second) {
      throw Refusal{.message = "There is nothing to claim"};
    }
    --call.account->unclaimed;
    Exchange(*call.account, "invited friends", {.gets = {ParseJson(_clothes.at(item))}});
    // Taken after the insertion above, so that the reply already shows this prize as claimed.
    const auto now = status(call);
    return invite::CreateClaimReferralRewardResponse(call.out, now, thing(call, item));
  });
  namespace shop = fbs::networking::socket::shop;
  _server.Answer([=, this](Call& call, const shop::RedeemCouponCodeRequest& request) {
    using enum shop::RedeemCouponCodeResponseCode;
    // Codes are compared in capitals, so "lamp-2026" works as well.
    const auto code = ToUpperAscii(GetString(request.code()));
    if (code == "LAMP-2025") return shop::CreateRedeemCouponCodeResponse(call.out, Expired);
    if (code != "LAMP-2026") return shop::CreateRedeemCouponCodeResponse(call.out, NotEligible);
    // Codes share the set with the claimed prizes. They don't clash, since codes are in capitals
    // and the prizes' names in small letters.
    if (!call.account->claimed.insert(code).second) {
      return shop::CreateRedeemCouponCodeResponse(call.out, AlreadyRedeemed);
    }
    Exchange(*call.account, "redeemed a code", {.gets = {ParseJson(_clothes.at("hat-cap"))}});
    const auto rewards = call.out.CreateVector(std::vector{thing(call, "hat-cap")});
    return shop::CreateRedeemCouponCodeResponse(call.out, Success,
                                                shop::CreateRedeemCouponCodeSuccessResponse(call.out, rewards));
  });
}

}  // namespace Vaziza::Loopback
