/*
 * Lets users sell single things to each other for gold, less a tax. Read fills _listings from the
 * town's file before the three Answer methods register their requests. Offering a thing takes it
 * from the seller's account, buying gives it to the buyer and marks the listing sold, and the gold
 * waits until the seller collects it through Pay. Whether a listing is active or expired isn't
 * stored but worked out from the clock by StatusNow. Searches, pages and statistics build on
 * ActiveOf, which puts the cheapest first.
 */
#include "loopback/town/Market.h"

#include "base/Text.h"
#include "core/ObjectId.h"
#include "loopback/server/Pin.h"
#include "loopback/town/Pages.h"

namespace Vaziza::Loopback {

namespace notification = fbs::networking::socket::notification;
namespace shop = fbs::networking::socket::shop;
namespace market = shop::marketplace;
using flatbuffers::GetString;

namespace {

constexpr int64_t Tax = 10, Week = 7 * 24 * 3600;  // the tax as art/town has it

// As clients do it: in few digits.
int64_t AfterTax(int64_t price) {
  // Up to 2^24 a float holds every whole number exactly; above that whole numbers do the sum. A
  // price of 15 gives 13.5 and so 13. What is shown and what is paid both come from here, so a
  // change to the formula shifts both together, but may part them from what clients reckon.
  constexpr int64_t limit = 1 << 24;
  if (price > limit) return price * (100 - Tax) / 100;
  return int64_t(std::floor((100 - float(Tax)) / 100 * float(price)));
}

}  // namespace

int64_t Market::Listing::EndsAt() const {
  // A renewed listing moves on by whole weeks until its end lies ahead. If it ran out 10 days ago,
  // 10 / 7 + 1 makes 2 weeks, and it ends 4 days from now. At the very second of its end it
  // already gets another week.
  const auto past = SecondsNow() - expiresAt;
  return isRenewed && past >= 0 ? expiresAt + (past / Week + 1) * Week : expiresAt;
}

Market::Status Market::Listing::StatusNow() const {
  // Sold comes before the clock, so a sold listing can't expire while its gold is waiting.
  if (isSold) return isPaid ? Status::Collected : Status::Uncollected;
  return EndsAt() > SecondsNow() ? Status::Active : Status::Expired;
}

Market::Market(Server& server, const Rooms& rooms, Belongings& belongings, Later later)
    : _server(server), _belongings(belongings), _later(std::move(later)) {
  Read(rooms);
  AnswerBuyers();
  AnswerSearch();
  AnswerSellers();
}

void Market::Read(const Rooms& rooms) {
  auto all = Json::parse(rooms.Read("town", "market.json"));
  CompleteAddresses(all, _server);
  const int64_t start = JsonTables::Beginning();
  const auto add = [&](const Json& record, std::string sellerId, const Json& item) {
    Listing listing{.id = record["id"], .sellerId = std::move(sellerId), .item = Goods(item)};
    // A listing is for one piece, whatever amount the file tells.
    listing.item.amount = 1;
    listing.price = record["price"]["amount"];
    // Times in the file count from the town's beginning, not from 1970.
    listing.createdAt = start + record.value("created_at", int64_t());
    listing.expiresAt = start + record.value("expires_at", int64_t());
    const auto status = record.value("status", "Active");
    listing.isPaid = status == "Collected";
    // Paid implies sold; StatusNow looks at isPaid only within isSold.
    listing.isSold = listing.isPaid || status == "Uncollected";
    // The file's end serves as the time of sale here, and it may still lie ahead; UnpaidOf allows
    // for that.
    if (listing.isSold) listing.soldAt = listing.expiresAt;
    _listings.push_back(std::move(listing));
  };
  const auto* ada = _server.FindAccount(&Account::username, "ada");
  for (auto& entry : all["items"]) {
    const auto& item = entry["fbs.shop.MarketplaceItem"]["item"];
    if (entry.value("hot", false)) _hot.push_back(item["id"]);
    for (auto& listing : entry["listings"]) {
      const std::string seller = listing["seller"];
      const bool isOwn = seller == JsonTables::Reader;
      // Without that account there is nobody to own these listings, so they are left out.
      if (isOwn && !ada) continue;
      add(listing["fbs.shop.Listing"], isOwn ? ada->id : seller, item);
      // Listings of the others renew themselves each week and so don't run out. The reader's own
      // do expire, as a user's would.
      _listings.back().isRenewed = !isOwn;
    }
  }
  if (ada) {
    for (auto& entry : all["mine"]) add(entry["fbs.shop.MyListing"], ada->id, entry["fbs.shop.MyListing"]["item"]);
  }
  for (auto& entry : all["new"]) _new.push_back(entry["fbs.shop.MarketplaceGacha"]);
}

// --- What there is

Market::Listing* Market::Find(std::string_view id) {
  const auto found = std::ranges::find(_listings, id, &Listing::id);
  return found == _listings.end() ? nullptr : &*found;
}

Market::Listing& Market::FindOwn(const Call& call, std::string_view id) {
  auto* listing = Find(id);
  // An unknown id and somebody else's get the same answer.
  if (!listing || listing->sellerId != call.account->id) throw Refusal{"That is not yours"};
  return *listing;
}

Market::Listings Market::ActiveOf(const std::string& itemId) const {
  Listings found;
  for (auto& listing : _listings) {
    if (listing.item.id == itemId && listing.StatusNow() == Status::Active) found.push_back(&listing);
  }
  // Stable, so among equal prices the one earlier in _listings stays in front. Callers take
  // front() as the cheapest. The pointers lead into _listings and are meant for use at once, not
  // for keeping.
  std::ranges::stable_sort(found, {}, &Listing::price);
  return found;
}

int Market::CountUnpaid(const Account& account) const {
  return int(std::ranges::count_if(_listings, [&](auto& each) {
    return each.sellerId == account.id && each.isSold && !each.isPaid;
  }));
}

Market::Json Market::UnpaidOf(const Account& account) const {
  const Listing* last = nullptr;
  int64_t gold = 0;
  for (auto& listing : _listings) {
    if (listing.sellerId != account.id || listing.StatusNow() != Status::Uncollected) continue;
    // Taxed one by one, as Pay does it: two sales at 15 make 13 + 13 = 26, not the 27 that a tax
    // on the sum would leave.
    gold += AfterTax(listing.price);
    if (!last || listing.soldAt > last->soldAt) last = &listing;
  }
  if (!last) return nullptr;
  // The last field is at most 0, as a time in the past, even if soldAt came from an end that still
  // lies ahead.
  return {{"last_item", _belongings.ItemOf(last->item.id)},
          {"uncollected_listings_count", CountUnpaid(account)},
          {"uncollected_sum", {{"amount", gold}, {"type", "Gold"}}},
          {"last_update_in", std::min(last->soldAt - SecondsNow(), int64_t())}};
}

std::vector<Goods> Market::OnSale() const {
  std::vector<Goods> all;
  for (auto& listing : _listings) {
    // Expired ones count too, since their things stay with the market until the seller takes them
    // back.
    if (!listing.isSold) all.push_back(listing.item);
  }
  return all;
}

int64_t Market::HeldGold() const {
  // A sale holds the full price until it is paid out, then only its tax: sold at 100, it counts
  // 100 here, and after Pay has given the seller 90, the 10 in _taxes.
  int64_t gold = _taxes;
  for (auto& listing : _listings) {
    if (listing.isSold && !listing.isPaid) gold += listing.price;
  }
  return gold;
}

Market::Json Market::StatsOf(const std::string& id) const {
  const auto listings = ActiveOf(id);
  Json stats{{"listings_count", listings.size()}};
  // Leaves before front() and the division, neither of which bears an empty list. Clients then get
  // a count of 0 and no prices.
  if (listings.empty()) return stats;
  int64_t sum = 0;
  for (auto* listing : listings) sum += listing->price;
  stats["floor_prices"] = {{{"type", "Gold"}, {"amount", listings.front()->price}}};
  // Rounded down: 10 and 15 have an average of 12.
  stats["avg_prices"] = {{{"type", "Gold"}, {"amount", sum / int64_t(listings.size())}}};
  return stats;
}

flatbuffers::Offset<fbs::item::CurrencyCost> Market::WriteGold(Call& call, int64_t amount) {
  return fbs::item::CreateCurrencyCost(call.out, int32_t(amount), fbs::item::CurrencyType::Gold);
}

flatbuffers::Offset<fbs::shop::MarketplaceItem> Market::WriteItem(Call& call, const std::string& itemId) {
  Goods item(_belongings.ItemOf(itemId));
  item.amount = 1;
  const auto written = _belongings.Write(call, item);
  const auto listings = ActiveOf(itemId);
  std::vector<flatbuffers::Offset<fbs::item::CurrencyCost>> prices;
  // No price at all tells that nobody is selling it now.
  if (!listings.empty()) prices.push_back(WriteGold(call, listings.front()->price));
  return fbs::shop::CreateMarketplaceItem(call.out, written, call.out.CreateVector(prices));
}

// --- Buyers

void Market::AnswerBuyers() {
  _server.Answer([this](Call& call, const market::GetListingsRequest& request) {
    const auto listings = ActiveOf(GetString(request.item()->id()));
    std::vector<flatbuffers::Offset<fbs::shop::Listing>> page;
    // Pages count from 0. If there were 20 to a page and 45 listings, page 2 would hold the last
    // 5, and 40 + 20 < 45 being false would end the list. A page past the end is empty.
    const size_t first = request.page() * PageSize;
    for (size_t i = first; i < std::min(first + PageSize, listings.size()); ++i) {
      const auto& listing = *listings[i];
      const auto id = call.Text(listing.id);
      const auto item = _belongings.Write(call, listing.item);
      const auto* seller = _server.FindAccount(&Account::id, listing.sellerId);
      const auto from = seller ? call.User(*seller) : 0;
      page.push_back(fbs::shop::CreateListing(call.out, id, WriteGold(call, listing.price), item, from, listing.createdAt,
                                              listing.EndsAt()));
    }
    return market::CreateGetListingsResponse(call.out, call.out.CreateVector(page), first + PageSize < listings.size());
  });
  _server.Answer([this](Call& call, const market::GetListingMetadataRequest& request) {
    return call.Embed<market::GetListingMetadataResponse>(_tables.Write(
        "fbs.networking.socket.shop.marketplace.GetListingMetadataResponse", StatsOf(GetString(request.item()->id()))));
  });
  _server.Answer([this](Call& call, const market::BuyListingRequest& request) {
    auto* listing = Find(GetString(request.listing_id()));
    // Somebody may have been quicker, or the listing may have run out since the page was shown.
    // That is an empty answer, not a refusal.
    if (!listing || listing->StatusNow() != Status::Active) return market::CreateBuyListingResponse(call.out);
    if (listing->sellerId == call.account->id) throw Refusal{"That is your own"};
    call.ObeyWord(_belongings.ItemOf(listing->item.id).value("text", ""));
    // Paid before it is marked: if this throws, the listing stays for sale.
    Exchange(*call.account, "bought it from somebody",
             {.pays = {{Goods::Type::Gold, listing->price}}, .gets = {listing->item}});
    // The seller has no gold yet. The listing is Uncollected from here on, and HeldGold counts its
    // price until Pay.
    listing->isSold = true;
    listing->soldAt = SecondsNow();
    if (const auto* seller = _server.FindAccount(&Account::id, listing->sellerId)) {
      _server.PushTo(*seller, [](Call& push) { return notification::CreateMarketplaceItemSoldEvent(push.out); });
    }
    const auto item = _belongings.Write(call, listing->item);
    return market::CreateBuyListingResponse(
        call.out, market::CreateBuyListingResult(call.out, WriteGold(call, listing->price), item));
  });
  // What the shop knows of a thing, whoever has it.
  _server.Answer([this](Call& call, const shop::GetItemDetailsRequest& request) {
    const Goods asked(*request.item());
    const auto owned = call.account->owns.find(asked.Key());
    // If the account has the thing, its own copy is described, otherwise the thing as the request
    // gave it.
    Goods item = owned == call.account->owns.end() ? asked : owned->second.goods;
    item.amount = asked.amount;  // as it was asked for
    const auto written = asked.id.empty() || asked.IsMoney() ? flatbuffers::Offset<fbs::item::GameItem>() : _belongings.Write(call, item);
    const auto stats = call.Embed<fbs::shop::MarketplaceListingMetadata>(
        _tables.Write("fbs.shop.MarketplaceListingMetadata", StatsOf(asked.id)));
    const auto contents = _belongings.WriteContents(call, item);
    // The builder opens the table, and FlatBuffers allows no other table or string to be written
    // until Finish. So contents, item and statistics all come before it.
    shop::GetItemDetailsResponseBuilder details(call.out);
    details.add_container_details(contents);
    details.add_item(written);
    if (!asked.IsMoney()) details.add_marketplace_metadata(stats);
    return details.Finish();
  });
}

void Market::AnswerSearch() {
  // Shared by three requests. They capture it by value, since they are called long after
  // AnswerSearch has returned and its locals are gone.
  const auto write = [this](Call& call, const std::vector<std::string>& ids, size_t pageIndex) {
    std::vector<flatbuffers::Offset<fbs::shop::MarketplaceItem>> page;
    const size_t first = pageIndex * PageSize;
    for (size_t i = first; i < std::min(first + PageSize, ids.size()); ++i) page.push_back(WriteItem(call, ids[i]));
    return std::pair(call.out.CreateVector(page), first + PageSize < ids.size());
  };
  _server.Answer([=, this](Call& call, const market::GetMarketplaceItemsRequest& request) {
    const auto query = ToLower(GetString(request.name()));
    call.ObeyWord(query);
    std::vector<std::string> rarities;
    for (unsigned i = 0; request.rarity() && i < request.rarity()->size(); ++i) {
      const auto rarity = fbs::item::ItemRarity(request.rarity()->Get(i));
      // None is no filter: a request that names only None gets things of all rarities.
      if (rarity != fbs::item::ItemRarity::None) rarities.emplace_back(EnumNameItemRarity(rarity));
    }
    // Left empty, as when no filter is ticked, it lets every type through.
    std::set<Goods::Type> types;
    using enum Goods::Type;
    if (request.clothes_filter()) types.insert(Clothing);
    if (request.furniture_filter()) types.insert(Furniture);
    if (request.emotes_filter()) types.insert(Emote);
    if (request.pets_filter()) types.insert(Pet);
    if (request.profile_backgrounds_filter()) types.insert(ProfileBackground);
    if (request.sets_filter()) types.insert(Set);

    std::vector<std::pair<const Listing*, std::string>> found;  // the cheapest of each
    for (auto& listing : _listings) {
      const auto& id = listing.item.id;
      // The first listing of a thing speaks for all of them, so each thing is found at most once.
      if (std::ranges::count(found, id, [](auto& each) { return each.second; }) > 0) continue;
      const auto all = ActiveOf(id);
      if (all.empty() || (!types.empty() && !types.contains(listing.item.type))) continue;
      const auto& about = _belongings.ItemOf(id);
      const auto rarity = RarityNameOf(about);
      if (!rarities.empty() && std::ranges::count(rarities, rarity) == 0) continue;
      if (!call.IsCalled(about, query)) continue;
      // The price limits look at the cheapest offer only. A thing sold at 5 and at 50 isn't found
      // from 10 upwards.
      const int64_t price = all.front()->price;
      if (request.min_price() && price < request.min_price()->amount()) continue;
      if (request.max_price() && price > request.max_price()->amount()) continue;
      found.emplace_back(all.front(), id);
    }
    // Dates are those of the cheapest listing, not of the newest one for that thing. Any unknown
    // order means newest first.
    std::ranges::stable_sort(found, [&](auto& a, auto& b) {
      switch (request.sort_by()) {
        case market::SortOption::OldestFirst: return a.first->createdAt < b.first->createdAt;
        case market::SortOption::LowestPriceFirst: return a.first->price < b.first->price;
        case market::SortOption::HighestPriceFirst: return a.first->price > b.first->price;
        default: return a.first->createdAt > b.first->createdAt;
      }
    });
    std::vector<std::string> ids;
    for (auto& each : found) ids.push_back(each.second);
    const auto [items, hasMore] = write(call, ids, request.page());
    return market::CreateGetMarketplaceItemsResponse(call.out, items, hasMore);
  });
  _server.Answer([this](Call& call, const market::GetFeaturedContentRequest&) {
    std::vector<flatbuffers::Offset<fbs::shop::MarketplaceItem>> hot;
    for (auto& id : _hot) hot.push_back(WriteItem(call, id));
    std::vector<flatbuffers::Offset<fbs::shop::MarketplaceGacha>> gachas;
    for (auto& gacha : _new) gachas.push_back(call.Embed<fbs::shop::MarketplaceGacha>(_tables.Write("fbs.shop.MarketplaceGacha", gacha)));
    const auto items = call.out.CreateVector(hot);
    return market::CreateGetFeaturedContentResponse(call.out, items, call.out.CreateVector(gachas));
  });
  _server.Answer([=, this](Call& call, const market::GetHotItemsRequest& request) {
    const auto [items, hasMore] = write(call, _hot, request.page());
    return market::CreateGetHotItemsResponse(call.out, items, hasMore);
  });
  _server.Answer([=, this](Call& call, const market::GetNewlyAvailableItemsRequest& request) {
    const auto id = GetString(request.grab_id());
    const auto gacha = std::ranges::find_if(_new, [&](auto& each) { return each["id"] == id; });
    if (gacha == _new.end()) throw Refusal{"There is no such machine"};
    // Each machine shows its own seven of the hot items: the third, at index 2, those from 14 to
    // 20. The bounds are cut to the size of _hot, so a late one may show fewer or none.
    const auto first = size_t(gacha - _new.begin()) * 7;  // nobody remembers what was in which
    const std::vector<std::string> ids(_hot.begin() + std::ptrdiff_t(std::min(first, _hot.size())),
                                       _hot.begin() + std::ptrdiff_t(std::min(first + 7, _hot.size())));
    const auto about = call.Embed<fbs::shop::MarketplaceGacha>(_tables.Write("fbs.shop.MarketplaceGacha", *gacha));
    return market::CreateGetNewlyAvailableItemsResponse(call.out, about, write(call, ids, 0).first);
  });
}

// --- Sellers

flatbuffers::Offset<fbs::shop::MyListing> Market::WriteOwn(Call& call, const Listing& listing) {
  const auto id = call.Text(listing.id);
  const auto item = _belongings.Write(call, listing.item);
  // Wrapped in a table of its own, so that a listing not yet sold can leave it out instead of
  // telling 0.
  const auto soldAt = listing.isSold ? fbs::misc::CreateNullableInt(call.out, int32_t(listing.soldAt)) : 0;
  return fbs::shop::CreateMyListing(call.out, id, WriteGold(call, listing.price), item, listing.StatusNow(), soldAt,
                                    listing.expiresAt);
}

int64_t Market::Pay(Call& call, const std::function<bool(const Listing&)>& isWanted) {
  int64_t gold = 0;
  for (auto& listing : _listings) {
    if (listing.sellerId != call.account->id || listing.StatusNow() != Status::Uncollected || !isWanted(listing)) continue;
    // Marked at once, so the same sale can't be collected twice.
    listing.isPaid = true;
    gold += AfterTax(listing.price);
    // The tax is what remains after the seller's share, so no gold is lost in rounding: 15 splits
    // into 13 and 2.
    _taxes += listing.price - AfterTax(listing.price);
  }
  Exchange(*call.account, "sold it to somebody", {.gets = {{Goods::Type::Gold, gold}}});
  return gold;
}

void Market::AnswerSellers() {
  _server.Answer([this](Call& call, const market::GetMyListingsRequest& request) {
    using enum fbs::shop::MyListingFilter;
    const auto query = GetString(request.query());
    std::vector<flatbuffers::Offset<fbs::shop::MyListing>> page;
    size_t count = 0;
    int64_t unpaid = 0;
    const size_t first = request.page() * PageSize;
    // New listings are added at the end, so going backwards shows the latest first.
    for (auto& listing : _listings | std::views::reverse) {
      if (listing.sellerId != call.account->id) continue;
      const auto status = listing.StatusNow();
      // Added up before the filter and the query, so the sum covers all sales that wait and not
      // just this page.
      if (status == Status::Uncollected) unpaid += AfterTax(listing.price);
      const bool fits = request.status() == All || (request.status() == Active && status == Status::Active) ||
                        (request.status() == Sold && listing.isSold) ||
                        (request.status() == Expired && status == Status::Expired);
      if (!fits || !call.IsCalled(_belongings.ItemOf(listing.item.id), query)) continue;
      if (count >= first && count < first + PageSize) page.push_back(WriteOwn(call, listing));
      // Counts on past the page, because the total tells whether there are more.
      ++count;
    }
    const auto listings = call.out.CreateVector(page);
    return market::CreateGetMyListingsResponse(call.out, listings, uint32_t(CountUnpaid(*call.account)),
                                               WriteGold(call, unpaid), first + PageSize < count);
  });
  _server.Answer([this](Call& call, const market::CreateListingRequest& request) {
    const int64_t price = request.price()->amount();
    if (price < 1 || request.price()->type() != fbs::item::CurrencyType::Gold) throw Refusal{"That is no price"};
    // The pin is asked for before anything leaves the account.
    RequirePin(call);
    // With an expired listing the market still has the thing, so only price and times are set anew
    // and nothing is taken from the account.
    auto* listing = request.expired_listing_id() ? &FindOwn(call, GetString(request.expired_listing_id())) : nullptr;
    if (listing && listing->StatusNow() != Status::Expired) throw Refusal{"That is still for sale"};
    if (!listing) {
      Goods offered(*request.item());
      if (offered.isBound || offered.IsMoney()) throw Refusal{"That can't be sold"};
      offered.amount = 1;
      const auto given = Exchange(*call.account, "offered it", {.pays = {offered}});
      // The listing keeps the thing that Exchange handed over, and gives that very one to the
      // buyer or back to the seller.
      listing = &_listings.emplace_back(
          Listing{.id = ObjectId::GenerateNewId().ToString(), .sellerId = call.account->id, .item = given.front()});
    }
    listing->price = price;
    listing->createdAt = SecondsNow();
    listing->expiresAt = SecondsNow() + Week;
    // Somebody wants everything that costs no more than in the shop, but leaves other users time to find it.
    const auto cost = _belongings.ItemOf(listing->item.id).value(Json::json_pointer("/descriptor_metadata/shop_attributes/cost/amount"), int64_t());
    auto* buyer = _server.FindAccount(&Account::username, "priya.compound.interest");
    if (buyer && price <= cost) {
      const bool hasCompany = _server.SignedIn().size() > 1;
      // Only the id goes along, not the pointer, since the listing may be sold or withdrawn by
      // then. The buy request looks it up again and answers with nothing if it is gone.
      _later(hasCompany ? 300 : 20, [this, buyer, id = listing->id] {
        _server.Do(*buyer, [&](Call& other) { return market::CreateBuyListingRequest(other.out, other.Text(id)); });
      });
    }
    return market::CreateCreateListingResponse(call.out, WriteOwn(call, *listing));
  });
  _server.Answer([this](Call& call, const market::RemoveListingRequest& request) {
    auto& listing = FindOwn(call, GetString(request.listing_id()));
    // Too late to withdraw: the buyer has the thing, and the seller has the gold to collect.
    if (listing.isSold) return market::CreateRemoveListingResponse(call.out);
    Exchange(*call.account, "took it back", {.gets = {listing.item}});
    const auto item = _belongings.Write(call, listing.item);
    // Comes last, because listing refers to the very entry that goes here, and the item had to be
    // written from it first.
    std::erase_if(_listings, [&](auto& each) { return &each == &listing; });
    return market::CreateRemoveListingResponse(call.out, item);
  });
  _server.Answer([this](Call& call, const market::CollectListingsPaymentRequest& request) {
    const auto ids = SetOf(request.listing_ids());
    const auto gold = Pay(call, [&](auto& listing) { return request.all_uncollected() || ids.contains(listing.id); });
    // If nothing was waiting, the field is left out rather than telling a price of 0.
    return market::CreateCollectListingsPaymentResponse(call.out, gold > 0 ? WriteGold(call, gold) : 0);
  });
  _server.Answer([this](Call& call, const market::RelistAllItemsRequest&) {
    int count = 0;
    for (auto& listing : _listings) {
      // Only what has run out is offered again, at its old price. Its new createdAt also brings it
      // to the front when buyers sort by the newest.
      if (listing.sellerId != call.account->id || listing.StatusNow() != Status::Expired) continue;
      listing.createdAt = SecondsNow();
      listing.expiresAt = SecondsNow() + Week;
      ++count;
    }
    return market::CreateRelistAllItemsResponse(call.out, count, count);
  });
}

}  // namespace Vaziza::Loopback
