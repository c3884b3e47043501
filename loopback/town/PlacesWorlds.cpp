/*
 * Finds the packed worlds on disk and answers clients' requests about worlds, from profiles and
 * products to reviews and followers. ReadWorlds turns each new folder into a Place in _worlds,
 * with details from the town's files where they have an entry for it. The handlers look a place up
 * with Find and write it out through _tables. What an account thinks of a world lives in _opinions
 * under the account's id and the world's, so following, liking and reviewing share one record. The
 * handlers capture this, so the object has to live as long as the server may call them.
 */
#include "base/Json.h"
#include "loopback/town/Feed.h"
#include "loopback/town/Places.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;
using nlohmann::json;

// Those that somebody has described, and whatever else was packed: who makes a world finds it.
void Places::ReadWorlds() {
  // An id that _worlds already holds is passed over, so calling this again adds no duplicates, but
  // doesn't take up later changes to a world either. A folder counts as a world once it has a
  // manifest.json.
  const auto folder = _rooms.Pictures() / "packed-worlds";
  std::vector<std::string> ids;
  if (exists(folder)) {
    for (auto& entry : std::filesystem::directory_iterator(folder)) {
      const std::string id = entry.path().filename().string();
      if (exists(entry.path() / "manifest.json") && !std::ranges::count(_worlds, id, &Place::id)) ids.push_back(id);
    }
  }
  // A request for a world's profile comes through here each time, so with nothing new the town's
  // files aren't parsed again.
  if (ids.empty()) return;
  std::map<std::string, json> people;
  for (auto& entry : ParseJson(_rooms.Read("town", "people.json"))) {
    if (entry.contains("fbs.user.Profile")) people[entry.at("key")] = entry["fbs.user.Profile"]["user_status"]["user"];
  }
  auto described = ParseJson(_rooms.Read("town", "worlds.json"));
  JsonTables::Refresh(described);
  for (auto& id : ids) {
    Place place{.id = id, .scene = id, .room = nullptr, .world = json::object()};
    const auto known = std::ranges::find(described, id, [](auto& world) { return world.value("world", ""); });
    // A world without an entry gets its id as its name and the present as its date of creation.
    // Its owner and friends stay unset, so readers have to cope with that, as the followers'
    // handler does with value().
    if (known == described.end()) {
      place.world["info"] = {{"room_address", {{"id", id}, {"type", "ThreeD"}, {"display_name", id}}}, {"created_at", SecondsNow()},
                             {"is_version_supported", true}};
    } else {
      place.world = known->at("fbs.world.WorldProfile");
      // The file names owner and friends by their keys in people.json, and at() throws if a key
      // isn't there.
      place.world["owner"] = people.at(known->at("owner"));
      for (const std::string who : known->at("friends")) place.world["active_friends"].push_back(people.at(who));
      ShowPicture(place, id);
      place.news = known->value("news", json::array());
      place.products = known->value("products", json::array());
      for (auto& product : place.products) {
        product["world_id"] = id;
        product["world_name"] = place.world["info"]["room_address"]["display_name"];
        product["image_url"] = _server.Address("/content/" + product["image_url"].get<std::string>());
      }
    }
    _worlds.push_back(std::move(place));
  }
  // Sorting moves places about, so a reference that was taken before ReadWorlds may show another
  // world after it.
  std::ranges::sort(_worlds, {}, &Place::id);
}

// The id is a world's, or a world's and a rented room's with a colon between. For "plaza:r7" the
// info and the count of people are those of r7, though plaza still has to exist. If FindRented
// doesn't know r7, they are plaza's. Without a colon end is npos, and substr(0, npos) is the whole
// text.
json Places::InfoOfWorld(const std::string& ids) {
  const auto end = ids.find(':');
  const auto* rented = end == ids.npos ? nullptr : FindRented(ids.substr(end + 1));
  const auto& place = Find(ids.substr(0, end));
  json info = rented ? *rented : place.world["info"];
  info["active_users"] = _neighbours.countPeople(rented ? ids.substr(end + 1) : place.id);
  return info;
}

// Gives a copy, or a null json if there is no such product, which callers test before they read
// its fields.
json Places::ProductOf(const Place& place, std::string_view id) {
  const auto found = std::ranges::find_if(place.products, [&](auto& product) { return product["product_id"] == id; });
  return found == place.products.end() ? json() : *found;
}

void Places::AnswerWorlds() {
  namespace market = fbs::networking::socket::shop::world;
  _server.Answer([this](Call& call, const market::GetWorldProductRequest& request) {
    const auto product = ProductOf(Find(GetString(request.world_id())), GetString(request.product_id()));
    if (product.is_null()) return market::CreateGetWorldProductResponse(call.out);
    return market::CreateGetWorldProductResponse(
        call.out, call.Embed<fbs::world::WorldProduct>(_tables.Write("fbs.world.WorldProduct", product)));
  });
  _server.Answer([this](Call& call, const market::BuyWorldProductRequest& request) {
    const auto product = ProductOf(Find(GetString(request.world_id())), GetString(request.product_id()));
    // Once the two prices are known to be equal, the amount to pay can be taken from the request.
    // The wallet is written after the exchange, so it shows the new balance.
    if (product.is_null() || product["price"] != request.price()) throw Refusal{"That is not for sale at this price"};
    Exchange(*call.account, "bought something in a world", {.pays = {{Goods::Type::Gold, uint32_t(request.price())}}});
    return market::CreateBuyWorldProductResponse(call.out, call.Wallet());
  });
  _server.Answer([this](Call& call, const world::GetWorldProfileRequest& request) {
    ReadWorlds();  // whoever has just made it looks at it first
    json profile = WorldOf(Find(GetString(request.id())), *call.account);
    // For a rented room the info is the room's, as this account sees it now, and the price comes
    // from that same info, so the two agree. The rest of the profile stays the world's.
    if (const auto* rented = FindRented(GetString(request.owned_room_id()))) {
      profile["info"] = AsNow(*rented, *call.account);
      profile["owned_room_price"] = profile["info"]["owned_room"]["monthly_host_price"];
    }
    return world::CreateGetWorldProfileResponse(
        call.out, call.Embed<fbs::world::WorldProfile>(_tables.Write("fbs.world.WorldProfile", profile)));
  });
  _server.Answer([this](Call& call, const world::GetFollowedWorldsRequestV2& request) {
    std::vector<flatbuffers::Offset<fbs::world::WorldProfile>> followed;
    for (auto* all : {&_places, &_worlds}) {
      for (auto& place : *all) {
        // Whose follows are listed depends on the user in the request, but WorldOf writes each
        // place for the account that asks. The whole list goes on page 0, and later pages are
        // empty.
        const auto opinion = _opinions.find({GetString(request.user_id()), place.id});
        if (request.page() > 0 || opinion == _opinions.end() || !opinion->second.follows) continue;
        followed.push_back(call.Embed<fbs::world::WorldProfile>(
            _tables.Write("fbs.world.WorldProfile", WorldOf(place, *call.account))));
      }
    }
    return world::CreateGetFollowedWorldsResponseV2(call.out, call.out.CreateVector(followed));
  });
  _server.Answer([this](Call& call, const world::FollowWorldRequest& request) {
    // operator[] makes a record where there is none, so a first opinion needs no preparation.
    _opinions[{call.account->id, GetString(request.id())}].follows = request.follow();
    return world::CreateFollowWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::LikeWorldRequest& request) {
    _opinions[{call.account->id, GetString(request.id())}].liked = int(request.status());
    return world::CreateLikeWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const user::SetObjectFavoriteRequest& request) {
    const std::string id = GetString(request.object_id());
    // This comes before operator[], which would otherwise leave a record for an id that is then
    // refused.
    if (!FindRented(id)) Find(id);  // refuses what isn't there
    _opinions[{call.account->id, id}].isFavorite = !request.unfavorite();
    return user::CreateSetObjectFavoriteResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::ReviewWorldRequest& request) {
    const std::string id = GetString(request.id()), text = GetString(request.content());
    call.ObeyWord(text);
    auto& opinion = _opinions[{call.account->id, id}];
    // The like is copied as it is now. Liking later changes just the opinion, and an edit of the
    // review hands the new value to ChangeReview.
    json review{{"text", text},
                {"world", WorldOf(Find(id), *call.account)["info"]},
                {"world_review", {{"like_status", opinion.liked}, {"play_time", CountStay(*call.account, Find(id))}}}};
    opinion.review = _neighbours.feed().AddReview(*call.account, std::move(review), request.post_to_feed());
    return world::CreateReviewWorldResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::EditWorldReviewRequest& request) {
    const auto& opinion = _opinions[{call.account->id, GetString(request.world_id())}];
    _neighbours.feed().ChangeReview(*call.account, GetString(request.review_id()), GetString(request.content()), opinion.liked);
    return world::CreateEditWorldReviewResponse(call.out);
  });
  _server.Answer([this](Call& call, const world::GetWorldReviewsRequest& request) {
    const auto posts = _neighbours.feed().WriteReviews(call, GetString(request.id()));
    bool hasMore = false;
    // Pages count from 0, so page 2 with a size of 10 starts at index 20.
    const auto page = PageOf(posts, size_t(request.page() * request.page_size()), size_t(request.page_size()), hasMore);
    return world::CreateGetWorldReviewsResponse(call.out, call.out.CreateVector(page), hasMore);
  });
  _server.Answer([this](Call& call, const world::GetWorldReleaseNotesRequest& request) {
    const auto& place = Find(GetString(request.id()));
    std::vector<flatbuffers::Offset<fbs::world::WorldReleaseNotes>> notes;
    for (size_t i = 0; i < place.news.size(); ++i) {  // from the last change to the day on which it was made
      const int64_t last = place.world["last_updated_at"], first = place.world["info"]["created_at"];
      // Spreads the notes evenly between both dates. With five notes, first 200 and last 1000,
      // note 1 gets 1000 - 800 * 1 / 4 = 800 and version 1.3, and note 4 gets 200 and 1.0. The max
      // keeps a single note from dividing by zero; it gets the last date.
      const int64_t time = last - (last - first) * int64_t(i) / std::max<int64_t>(int64_t(place.news.size()) - 1, 1);
      const auto version = call.Text(fmt::format("1.{}", place.news.size() - 1 - i));
      notes.push_back(fbs::world::CreateWorldReleaseNotes(call.out, time, version, call.Text(place.news[i].get<std::string>())));
    }
    bool hasMore = false;
    const auto page = PageOf(notes, size_t(request.page() * request.page_size()), size_t(request.page_size()), hasMore);
    return world::CreateGetWorldReleaseNotesResponse(call.out, call.out.CreateVector(page), hasMore);
  });
  _server.Answer([this](Call& call, const world::GetWorldFollowersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> users;
    for (auto& friendHere : Find(GetString(request.id())).world.value("active_friends", json::array())) {
      // Friends without an account on this server are left out, as Status needs one.
      const auto* account = _server.FindAccount(&Account::id, friendHere.value("id", ""));
      if (account && request.page() == 0) users.push_back(call.Status(*account));
    }
    return world::CreateGetWorldFollowersResponse(call.out, call.out.CreateVector(users));
  });
}

}  // namespace Vaziza::Loopback
