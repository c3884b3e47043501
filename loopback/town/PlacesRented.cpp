/*
 * Keeps the rooms that people rent: creating, changing, renewing, cancelling and deleting them,
 * and what happens when a month is over. Each is a json in _owned, the info of a world with the
 * contract under owned_room; OpenRented adds a place with the contract's id if the model is a
 * furnished room and not a world. EndMonths raises a deed for each room that is due, and the
 * handler in AnswerOwnedRooms passes it to EndMonth, which takes the rent or closes the room.
 * Requests to change an existing room go through RentedBy, which refuses anybody but the owner.
 */
#include "core/ObjectId.h"
#include "loopback/town/Doors.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Person.h"
#include "loopback/town/Places.h"

// Rooms that are rented by the month, furnished like a room of the town, or a world in three dimensions for oneself.
namespace Vaziza::Loopback {

namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;
using nlohmann::json;

// Thirty days whatever the calendar says, which is 2592000 seconds.
constexpr int64_t Month = 30 * 24 * 3600;

// Gold for a month. A new room is refused if the client names another price, so a change here
// counts for new rooms, while existing ones keep their monthly_host_price.
int Places::RentOf(const Place& place) {
  constexpr int price = 50;
  return place.scene == "lemonade-beach" || place.scene == "harbour" ? price : 0;
}

// Points into _owned, so it shouldn't be held across an addition or removal there. It is null if
// no rented room has the id.
json* Places::FindRented(const std::string& id) {
  const auto found = std::ranges::find_if(_owned, [&](auto& info) { return info["owned_room"]["id"] == id; });
  return found == _owned.end() ? nullptr : &*found;
}

json& Places::RentedBy(const Account& account, const flatbuffers::String* id) {
  auto* info = FindRented(GetString(id));
  if (!info) throw Refusal{"There is no such room"};
  if ((*info)["owned_room"]["owner"]["id"] != account.id) throw Refusal{"This is somebody else’s room"};
  return *info;
}

void Places::OpenRented(json& info) {
  // A copy, because info is replaced below and the contract has to be put back into it at the end.
  const json rented = info["owned_room"];
  const auto& place = Find(info["room_address"]["id"].get<std::string>());
  if (place.room.is_null()) {
    info["room_address"]["instance_id"] = rented["id"];
  } else {
    const json name = info["room_address"]["display_name"];
    // The new place is appended to _places, hence the back() afterwards. The reference place may
    // point into the same list and must not be used after this call.
    AddRoom(rented["id"], std::string(place.scene), rented["title"], *OwnerOf(rented));
    _places.back().room["info"].update({{"is_home", false}, {"max_count", rented["max_users"]},
                                         {"access_policy", PolicyOf(rented["access"])}});
    info = _places.back().world["info"];
    info["room_address"]["display_name"] = name;
  }
  info.update({{"owned_room", rented}, {"active_friends", 0}, {"top_friends", json::array()}});
}

void Places::EndMonths(bool areAllOver) {
  for (auto& info : _owned) {
    const auto& rented = info["owned_room"];
    // A room that expires this very second is over. Those already expired raise no second deed,
    // even with areAllOver.
    const bool isOver = areAllOver || rented["expires_at"] <= SecondsNow();
    if (isOver && !rented.value("is_expired", false)) _server.Happen(MonthDeed, rented["id"]);
  }
}

void Places::EndMonth(json& info) {
  auto& rented = info["owned_room"];
  auto& owner = *OwnerOf(rented);
  const uint32_t price = rented["monthly_host_price"];
  const Goods gold(Goods::Type::Gold, price);
  // Rent is taken if renewal is on and the gold is there. At 50 a month an owner with 60 keeps 10
  // and has thirty days from now; one with 40 pays nothing, but the room expires, stops renewing
  // and is emptied.
  const bool goesOn = rented["will_auto_renew"], isPaid = goesOn && Has(owner, {gold});
  if (isPaid) {
    if (price > 0) _neighbours.bring(owner, "rented a room", {.pays = {gold}});
    rented["expires_at"] = SecondsNow() + Month;
  } else {
    rented.update({{"is_expired", true}, {"will_auto_renew", false}, {"expires_at", SecondsNow()}});
    _neighbours.empty(rented["id"]);
  }
  if (!goesOn || price == 0) return;  // there is nothing new in that
  // Info is copied here, after the changes above, so the news carries the new expires_at and
  // is_expired.
  json news{{"id", ObjectId::GenerateNewId().ToString()}, {"user", {{"id", owner.id}}}, {"world", info},
            {"type", isPaid ? "OwnedRoomSubscriptionRenewed" : "OwnedRoomSubscriptionInsufficientFunds"}};
  owner.news.insert(owner.news.begin(), std::move(news));
}

std::optional<Worlds::Rented> Places::LetIntoWorld(Call& call, const std::string& world, const std::string& instance,
                                                    const Entry& entry) {
  const auto* info = FindRented(instance);
  // An instance that belongs to another world is treated like none: the visitor goes through the
  // doors of the world itself, and no rented room is returned.
  if (info && (*info)["room_address"]["id"] != world) info = nullptr;
  const auto& visitor = *call.account;
  // Throws if the visitor isn't let in, so nothing of the room is told before that.
  LetIn(visitor, info ? instance : world, entry);
  if (!info) return {};
  const auto& about = (*info)["owned_room"];
  const auto* owner = OwnerOf(about);
  Worlds::Rented rented{.id = instance, .title = about["title"], .places = about["max_users"], .keepers = {owner->id},
                        .isOfFriend = visitor.IsFriendOf(*owner),
                        .info = WriteWorld(call, *info)};
  for (auto& moderator : about.value("moderators", json::array())) rented.keepers.insert(moderator["id"]);
  return rented;
}

void Places::AnswerOwnedRooms() {
  std::ranges::for_each(_owned, [this](auto& info) { OpenRented(info); });
  _server.LetHappen(MonthDeed, [this](auto& id) {
    // The room may be gone when its deed is handled, and then there is nothing to end.
    if (auto* info = FindRented(id)) EndMonth(*info);
  });
  // What both requests may say of a room. Whatever they leave out stays.
  const auto change = [this](json& about, const auto& request) {
    // A missing text leaves the old one, but an empty text is taken, so a description can be
    // cleared. For the pictures below an empty key counts as missing too.
    const auto put = [&](const char* name, const flatbuffers::String* text) {
      if (text) about[name] = text->str();
    };
    put("title", request.title());
    put("language", request.language());
    put("description", request.description());
    const auto show = [&](const char* name, const flatbuffers::String* key) {
      if (key && key->size() > 0) about[name] = _server.Address("/uploads/" + key->str());
    };
    show("icon_url", request.icon_file_key());
    show("thumbnail_icon_url", request.thumbnail_file_key());
    if (request.access()) about["access"] = _tables.Read(request.access(), "fbs.world.OwnedRoomAccess");
    if (request.max_users() > 0) about["max_users"] = std::min(request.max_users(), MostInside);
    // A plain number or flag can't be told from one left out: 0 for max_users means unchanged,
    // while this flag is set with each request.
    about["requires_18_plus"] = request.requires_18_plus();
    if (!request.moderator_ids()) return;
    // A given list replaces the old one, so an empty list removes all moderators.
    about["moderators"] = json::array();
    for (auto& id : SetOf(request.moderator_ids())) about["moderators"].push_back(PersonOf(_server, id));
  };
  _server.Answer([=, this](Call& call, const world::CreateOwnedRoomRequest& request) {
    const auto& place = Find(GetString(request.world_id()));
    call.ObeyWord(GetString(request.title()));
    if (request.price() != RentOf(place)) throw Refusal{"The price is another now"};
    const auto isTheirs = [&](auto& info) {  // in that world
      return info["owned_room"]["owner"]["id"] == call.account->id &&
             Find(info["room_address"]["id"].template get<std::string>()).scene == place.scene;
    };
    const bool costs = request.price() > 0;
    // This refusal comes before the payment, and the payment before the room exists. The limit
    // counts the account's rooms in the same scene, expired ones included, and holds just where
    // rent is due.
    if (costs && std::ranges::count_if(_owned, isTheirs) >= MostRented) throw Refusal{"You have bought all that you may"};
    if (costs) Exchange(*call.account, "rented a room", {.pays = {{Goods::Type::Gold, request.price()}}});
    json info = place.world["info"];
    // Eight hex digits of the time, then sixteen of the number of rooms: 1700000000 with 3 rooms
    // gives 6553f100 followed by 0000000000000003.
    info["owned_room"] = {{"id", fmt::format("{:08x}{:016x}", SecondsNow(), _owned.size())},
                          {"max_users", MostInside},
                          {"owner", PersonOf(_server, call.account->id)},
                          {"created_at", SecondsNow()},
                          {"expires_at", SecondsNow() + Month},
                          {"will_auto_renew", true},
                          {"monthly_host_price", request.price()}};
    // Has to come before OpenRented, which copies title, max_users and access into the new place.
    change(info["owned_room"], request);
    OpenRented(info);
    _owned.push_back(info);
    return world::CreateCreateOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([=, this](Call& call, const world::UpdateOwnedRoomRequest& request) {
    auto& info = RentedBy(*call.account, request.owned_room_id());
    auto& about = info["owned_room"];
    // A copy, as change overwrites the original and the comparisons below need the old value.
    const json access = about["access"];
    change(about, request);
    // Whoever was invited under the old access needs a new invitation.
    if (about["access"] != access) _invited.erase(GetString(request.owned_room_id()));
    if (request.subcategory_key()) about["subcategory_key"] = request.subcategory_key()->str();
    // Rented worlds have no place of their own and skip this. The policy follows just a change of
    // access, so an access_policy chosen separately survives a new title.
    if (auto* place = TryFind(GetString(request.owned_room_id()))) {
      place->room["info"].update({{"name", about["title"]}, {"max_count", about["max_users"]}});
      if (about["access"] != access) place->room["info"]["access_policy"] = PolicyOf(about["access"]);
      _neighbours.tellChange(place->id);
    }
    return world::CreateUpdateOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::RenewOwnedRoomRequest& request) {
    auto& info = RentedBy(*call.account, request.owned_room_id());
    auto& about = info["owned_room"];
    if (request.price() != about["monthly_host_price"]) throw Refusal{"The price is another now"};
    if (request.price() > 0) Exchange(*call.account, "rented a room", {.pays = {{Goods::Type::Gold, request.price()}}});
    // Time already paid for isn't lost: ten days left become forty, while a room that expired five
    // days ago gets thirty from now.
    about["expires_at"] = std::max(about["expires_at"].get<int64_t>(), SecondsNow()) + Month;
    about.update({{"will_auto_renew", true}, {"is_expired", false}});
    return world::CreateRenewOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::CancelOwnedRoomRequest& request) {
    auto& info = RentedBy(*call.account, request.owned_room_id());
    // The room stays open until expires_at; then EndMonth finds no renewal and closes it without
    // taking gold.
    info["owned_room"]["will_auto_renew"] = false;
    return world::CreateCancelOwnedRoomResponse(call.out, WriteWorld(call, info));
  });
  _server.Answer([this](Call& call, const world::DeleteOwnedRoomRequest& request) {
    Call returned{_server, call.account};  // the answer has no place for the furniture
    Close(returned, RentedBy(*call.account, request.owned_room_id())["owned_room"]["id"]);
    return world::CreateDeleteOwnedRoomResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
