/*
 * Fills the town with accounts read from the rooms' JSON files and answers requests about them:
 * follows, friends, blocks, search, suggestions and recent activity. The constructor finds the two
 * locals first, because reading residents and visitors ties them to the locals, and registers the
 * answers once everybody is there. Lists of people mostly come from Where, which filters _all, and
 * are then cut into pages and written into the buffer of the call. Relations are kept as sets of
 * ids on the accounts, so the answers work out followers, requests and friends anew for each call.
 */
#include "loopback/town/People.h"

#include "base/Json.h"
#include "base/SearchText.h"
#include "base/Text.h"
#include "core/ObjectId.h"
#include "loopback/server/Deleted.h"
#include "loopback/town/Pages.h"
#include "loopback/town/Person.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// Shared by the pages counted by number and those that continue after an id, but not by the
// activities, which have their own size.
constexpr size_t PeoplePerPage = 30;

template <class T>
std::span<const T> PageOf(const std::vector<T>& all, size_t first) {
  // A start past the end is pulled back to it, so a page that doesn't exist is empty and the
  // subtraction below can't wrap around.
  const auto begin = std::min(first, all.size());
  return std::span(all).subspan(begin, std::min(PeoplePerPage, all.size() - begin));
}

// What follows the one of that id. Without an id, the beginning.
std::span<Account* const> PageAfter(const std::vector<Account*>& all, const flatbuffers::String* id) {
  // GetString turns a missing id into an empty string. If nobody matches, a missing id gives the
  // first page, while an id that was sent gives an empty one. With 40 accounts and the last one at
  // index 29, the page starts at 30 and holds 10.
  const auto last = std::ranges::find(all, GetString(id), &Account::id);
  return PageOf(all, last == all.end() ? (id ? all.size() : 0) : size_t(last - all.begin()) + 1);
}

}  // namespace

// The locals have to be known before Read, which makes residents and visitors follow, ask or get
// blocked by them. A name without an account is skipped.
People::People(Server& server, const Rooms& rooms, Neighbours neighbours) : _server(server), _neighbours(std::move(neighbours)) {
  for (auto name : {"ada", "ben"}) {
    if (auto* account = server.FindAccount(&Account::username, name)) _locals.push_back(account);
  }
  Read(rooms);
  // The locals join after Read, so that while reading, _all holds residents first and then
  // visitors. That order decides which background a resident gets and whom the visitors follow.
  _all.insert(_all.end(), _locals.begin(), _locals.end());
  // Both have to exist, as they are reached by index. Following each other is entered on both
  // accounts, since a follow is stored with the one who follows.
  if (_locals.size() == 2) {
    _locals[0]->follows.insert(_locals[1]->id);
    _locals[1]->follows.insert(_locals[0]->id);
  }
  AnswerBackgrounds();
  AnswerLists();
  AnswerSearch();
  AnswerActivity();
  AnswerShowcases();
  AnswerWishes();
  AnswerInvitations();
}

// --- Who there is

void People::Read(const Rooms& rooms) {
  // Comes before the people, who are given their backgrounds from this list.
  _backgrounds = ReadBackgrounds(rooms, _server);
  for (auto& entry : ParseJson(rooms.Read("town", "items.json"))) {
    auto& item = entry["fbs.item.GameItem"];
    // Kept for items of every kind, which is why it stands before the check that lets only clothes
    // through.
    _said[item["id"]] = {{"text", item["text"]},
                         {"sub_text", item["sub_text"]},
                         {"descriptor_metadata", item["descriptor_metadata"]}};
    if (entry.value("kind", "") != "clothes") continue;
    CompleteAddresses(item, _server);
    // Dumped after the addresses are completed, so the stored text already contains them.
    _clothes[item["id"]] = item.dump();
  }
  for (auto& entry : ParseJson(rooms.Read("town", "people.json"))) {
    if (!entry.contains("fbs.user.Profile")) continue;
    // Backgrounds are dealt out in turn by the number of people so far, so there must be at least
    // one. With four of them, the fifth resident (index 4) gets the first again.
    entry["fbs.user.Profile"]["user_status"]["user"]["profile_background"] =
        _backgrounds[_all.size() % _backgrounds.size()];
    AddResident(std::move(entry));
  }
  auto shop = ParseJson(rooms.Read("town", "shop.json"));
  JsonTables::Refresh(shop);
  CompleteAddresses(shop, _server);
  for (auto& entry : shop["wishes"]) _wishable.push_back(std::move(entry["fbs.shop.WishListItem"]));
  // A copy, because AddPerson appends the visitors to _all. Looping over _all below would let
  // visitors count as residents.
  const auto residents = _all;
  for (size_t i = 0; auto& entry : ParseJson(rooms.Read("town", "visitors.json"))) {
    auto& visitor = AddPerson(entry.at("fbs.user.User"));
    // By position in the file: visitors 0 and 1 have asked to follow the locals, 2 to 44 follow
    // them, and from 45 on an empty id is inserted instead of a local's.
    constexpr size_t asking = 2, following = 45;  // of those who pass through
    for (auto* local : _locals)
      (i < asking ? visitor.requests : visitor.follows).insert(i < following ? local->id : "");
    // Well-known residents are followed by every visitor. The number comes from the profile that
    // AddResident left in about; one without it counts as 0, and exactly 5000 isn't enough.
    for (auto* resident : residents) {
      if (resident->about.value("num_followers", 0) > 5000) visitor.follows.insert(resident->id);
    }
    ++i;
  }
  auto activities = ParseJson(rooms.Read("town", "activity.json"));
  JsonTables::Refresh(activities);
  CompleteAddresses(activities, _server);
  // The smallest "ago" comes first, an entry without one counts as 0, and entries with equal
  // values keep the order of the file.
  auto ago = [](const json& entry) { return entry.value("ago", 0); };
  std::stable_sort(activities.begin(), activities.end(), [&](auto& a, auto& b) { return ago(a) < ago(b); });
  for (auto& entry : activities) {
    // Kept as text, because the answer puts the reader's name in place of {me} before it parses
    // them.
    if (entry.contains("fbs.user.Activity")) _activities.push_back(entry["fbs.user.Activity"].dump());
    else if (entry.contains("fbs.user.PinnedActivity")) _pinned.push_back(entry["fbs.user.PinnedActivity"].dump());
  }
}

// Turns one entry of the people file into an account. The flags in the entry are seen from the
// locals' side; here they become ids in the follows and blocks of whichever account does the
// following or blocking.
void People::AddResident(json entry) {
  JsonTables::Refresh(entry);
  auto& profile = entry["fbs.user.Profile"];
  const auto& status = profile["user_status"];
  auto& account = AddPerson(status["user"]);
  account.isPrivate = profile.value("hide_newsfeed", false);
  for (auto& id : entry["follows"]) account.follows.insert(id.get<std::string>());
  for (auto* local : _locals) {
    if (status.value("is_follower", false)) account.follows.insert(local->id);
    if (status.value("is_following", false)) local->follows.insert(account.id);
    if (status.value("is_blocked", false)) local->blocks.insert(account.id);
  }
  // Has to come after the loop above, which may have entered him as a follower: that is taken back
  // and becomes an open request.
  if (entry["key"] == "george") {  // has asked, and waits
    for (auto* local : _locals) account.follows.erase(local->id), account.requests.insert(local->id);
  }
  // Returns the setting itself, not a yes or no. Whatever isn't "Friends", a missing value
  // included, means everyone.
  const auto isForFriends = [&](const char* setting) {
    return profile.value(setting, "Everyone") == "Friends" ? fbs::user::PrivacySetting::Friends : fbs::user::PrivacySetting::Everyone;
  };
  account.onlinePrivacy = isForFriends("online_privacy");
  account.roomPrivacy = isForFriends("current_room_privacy");
  // Without an active room the account's room isn't set here; the answer about online friends
  // passes over people whose room is empty.
  if (status.contains("active_room")) account.room = _tables.Write("fbs.room.RoomAddress", status["active_room"]);
  // Erased only now, because status refers to this part of the profile and is read up to the line
  // before. What remains is moved into about.
  profile.erase("user_status");  // which the account knows
  profile.erase("crew");
  account.about = std::move(profile);
}

// Makes an account from a user's JSON and enters it in _all. Username, id and the descriptor_id of
// each piece of the outfit must be present, or at() throws; the display name, outfit and palette
// may be missing.
Account& People::AddPerson(const json& user) {
  auto& account = _server.AddAccount(user.at("username"), "");
  account.id = user.at("id");
  account.displayName = user.value("display_name", "");
  for (auto& piece : user.value("outfit", json::object()).value("entities", json::array())) {
    account.outfit.push_back({piece.at("descriptor_id"), int8_t(piece.value("active_palette", 0))});
  }
  // The user as read is kept in written form too, and UserOf hands it out as it is instead of
  // building it from the account.
  account.record = _tables.Write("fbs.user.User", user);
  account.lastSeen = {};  // that is in their record, until they do something
  account.about = json::object();
  // Only the address is kept, so the account has to stay where it is for as long as this list is
  // used.
  _all.push_back(&account);
  return account;
}

void People::Add(Account& account) {
  // Somebody entered twice would show up twice in every list that Where makes.
  if (!std::ranges::count(_all, &account)) _all.push_back(&account);
}

std::string People::UserOf(const Account& account) {
  // People from the files have a record and get it back unchanged. For others a User is written
  // with a Call of its own, so the result is a finished buffer with the User at its root.
  if (!account.record.empty()) return account.record;
  Call call{_server};
  call.out.Finish(call.User(account));
  return BytesOf(call.out);
}

People::Accounts People::Where(const std::function<bool(const Account&)>& isLike) const {
  // Deleted accounts are left out here, so the callers needn't check. The order of _all is kept,
  // which the pages that continue after an id rely on.
  Accounts found;
  std::ranges::copy_if(_all, std::back_inserter(found),
                       [&](auto* each) { return each->username != DeletedName && isLike(*each); });
  return found;
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::user::UserStatus>>> People::WriteAll(
    Call& call, const Accounts& accounts) {
  // The statuses are written before the vector, since a FlatBuffers vector of offsets can only
  // refer to what is already in the buffer.
  std::vector<flatbuffers::Offset<fbs::user::UserStatus>> all;
  for (auto* account : accounts) all.push_back(call.Status(*account));
  return call.out.CreateVector(all);
}

// --- What is behind them

void People::AnswerBackgrounds() {
  _server.Answer([this](Call& call, const user::SetProfileBackgroundRequest& request) {
    auto background = _tables.Read(request.profile_background(), "fbs.profileBackground.ProfileBackground");
    for (auto& known : _backgrounds) {
      // A background known by its id replaces the one that was sent. An unknown one is stored as
      // sent, and none at all clears the account's background.
      if (!background.is_null() && known["id"] == background["id"]) background = known;  // with its pictures
    }
    call.account->background =
        background.is_null() ? "" : _tables.Write("fbs.profileBackground.ProfileBackground", background);
    return user::CreateSetProfileBackgroundResponse(call.out);
  });
}

// --- Who follows whom

void People::AnswerLists() {
  _server.Answer([this](Call& call, const feed::GetFollowsRequest& request) {
    const auto& whose = call.Find(request.user_id());
    const auto all = Where([&](auto& other) {
      // Followers aren't stored anywhere: they are found by asking whether the others' follows
      // contain this id. The other direction reads the person's own set.
      return request.is_followers() ? other.follows.contains(whose.id) : whose.follows.contains(other.id);
    });
    const auto page = PageAfter(all, request.last_user_id());
    return feed::CreateGetFollowsResponse(call.out, WriteAll(call, {page.begin(), page.end()}));
  });
  _server.Answer([this](Call& call, const feed::GetFriendsRequest& request) {
    const auto& whose = call.Find(request.user_id());
    const auto all = Where([&](auto& other) { return whose.IsFriendOf(other); });
    // Counts pages from 0. With 65 friends, page 1 holds 30 to 59 and reports more, as 60 < 65;
    // page 2 starts at 60, holds 5 and reports none.
    const size_t first = request.page() * PeoplePerPage;
    const auto page = PageOf(all, first);
    return feed::CreateGetFriendsResponse(call.out, WriteAll(call, {page.begin(), page.end()}),
                                          first + page.size() < all.size());
  });
  _server.Answer([this](Call& call, const user::GetOnlineFriendsRequest& request) {
    // Online means being in a room, and the friend's own privacy setting has to let the caller see
    // it.
    const auto all = Where([&](auto& other) { return call.account->IsFriendOf(other) && !other.room.empty() && other.Shows(other.onlinePrivacy, call.account); });
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* each : PageOf(all, request.page() * PeoplePerPage)) users.push_back(call.User(*each));
    return user::CreateGetOnlineFriendsResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([this](Call& call, const feed::GetFollowRequestsRequest& request) {
    const auto& me = *call.account;
    const auto all = Where([&](auto& other) {
      // A request is stored with the one who asks. The caller's own are looked up in their set,
      // those to the caller in everybody else's.
      return request.to_others() ? me.requests.contains(other.id) : other.requests.contains(me.id);
    });
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* each : PageAfter(all, request.last_user_id())) users.push_back(call.User(*each));
    return feed::CreateGetFollowRequestsResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([this](Call& call, const user::GetBlockedUsersRequest& request) {
    const auto all = Where([&](auto& other) { return call.account->blocks.contains(other.id); });
    const auto page = PageAfter(all, request.last_blocked_id());
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* each : page) users.push_back(call.User(*each));
    // If the page isn't empty, neither is the whole list, so back() may be used on both. The id to
    // continue after is left out once the page ends with the last person.
    const bool hasMore = !page.empty() && page.back() != all.back();
    const auto last = hasMore ? call.Text(page.back()->id) : 0;
    return user::CreateGetBlockedUsersResponse(call.out, call.out.CreateVector(users), last);
  });
}

// --- Search and suggestions

People::Accounts People::FindByName(const Account& me, const std::string& text) const {
  // Both sides are brought into the same search form, and a match anywhere in the username or
  // display name counts. A text that comes out empty matches everybody. People who have blocked
  // the caller are left out, the caller is not.
  const auto wanted = ToSearchText(text);
  return Where([&](auto& each) {
    const bool isCalled = ToSearchText(each.username).contains(wanted) || ToSearchText(each.displayName).contains(wanted);
    return isCalled && !each.blocks.contains(me.id);
  });
}

People::Accounts People::StrangersTo(const Account& me) const {
  // Leaves out the caller and whoever they follow, have asked, have dismissed or are kept apart
  // from.
  auto all = Where([&](auto& other) {
    return &other != &me && !me.follows.contains(other.id) && !me.IsApartFrom(other) &&
           !me.requests.contains(other.id) && !me.dismissed.contains(other.id);
  });
  // Those who already follow the caller come first; within both groups the order stays, so that
  // pages fit together.
  std::ranges::stable_partition(all, [&](auto* other) { return other->follows.contains(me.id); });
  return all;
}

People::Accounts People::ContactsOf(const Account& me) const {
  auto all = StrangersTo(me);
  // The minimum matters: resize would fill a shorter list up with null pointers.
  all.resize(std::min<size_t>(all.size(), 3));
  return all;
}

static std::string ContactName(const Account& account) { return account.displayName + " from work"; }

void People::AnswerSearch() {
  auto recent = [this](const Account& me) {  // and friends with whom they haven't written
    Accounts all;
    for (auto& id : _neighbours.partnersOf(me)) {
      // These ids don't go through Where, so a missing or deleted account has to be sorted out
      // here.
      auto* other = _server.FindAccount(&Account::id, id);
      if (other && other->username != DeletedName && !me.IsApartFrom(*other)) all.push_back(other);
    }
    for (auto* each : Where([&](auto& other) { return me.IsFriendOf(other); })) {
      // Friends already listed as partners aren't added again and keep their earlier place.
      if (!std::ranges::count(all, each)) all.push_back(each);
    }
    return all;
  };
  // Copies recent, because it is a local variable that is gone when this method returns, while the
  // answer is called later.
  _server.Answer([=, this](Call& call, const feed::SearchUsersRequest& request) {
    const auto text = GetString(request.text());
    if (!text.empty()) {
      const auto all = FindByName(*call.account, text);
      // A negative page is raised to 0 before the multiplication; as a size_t it would become a
      // huge number.
      const size_t first = size_t(std::max(request.page(), 0)) * PeoplePerPage;
      const auto page = PageOf(all, first);
      return feed::CreateSearchUsersResponse(call.out, WriteAll(call, {page.begin(), page.end()}), 0, 0,
                                             first + page.size() < all.size());
    }
    std::vector<flatbuffers::Offset<fbs::feed::UserSuggestion>> suggested;
    const auto others = StrangersTo(*call.account);  // few or none for those who follow nearly everybody
    for (auto* each : others | std::views::take(8)) {
      const auto posts = call.out.CreateVector(_neighbours.postsOf(call, each->id));
      suggested.push_back(fbs::feed::CreateUserSuggestion(call.out, call.Status(*each), posts));
    }
    auto known = recent(*call.account);
    known.resize(std::min<size_t>(known.size(), 4));
    const auto written = WriteAll(call, known);
    return feed::CreateSearchUsersResponse(call.out, 0, written, call.out.CreateVector(suggested));
  });
  _server.Answer([=, this](Call& call, const user::GetRecentUsersRequest&) {
    return user::CreateGetRecentUsersResponse(call.out, WriteAll(call, recent(*call.account)));
  });
  _server.Answer([this](Call& call, const user::AutocompleteUsersRequest& request) {
    auto found = FindByName(*call.account, GetString(request.search_string()));
    // Ids in the request narrow the result down to those people; without any, the search isn't
    // limited.
    if (const auto among = SetOf(request.user_ids()); !among.empty()) {
      std::erase_if(found, [&](auto* each) { return !among.contains(each->id); });
    }
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* each : PageOf(found, 0)) users.push_back(call.User(*each));
    return user::CreateAutocompleteUsersResponse(call.out, call.out.CreateVector(users));
  });
  _server.Answer([=, this](Call& call, const user::FindFriendsRequest& request) {
    const auto text = GetString(request.query());
    const auto& me = *call.account;
    // Contacts are at most three, also when a text is searched for, in which case the cut is made
    // below and not by ContactsOf.
    const bool isOfContacts = request.type() == user::FriendSuggestionType::Contact;
    auto all = !text.empty() ? FindByName(me, text) : isOfContacts ? ContactsOf(me) : StrangersTo(me);
    if (isOfContacts) all.resize(std::min<size_t>(all.size(), 3));
    std::vector<flatbuffers::Offset<fbs::user::FriendSuggestion>> found;
    // Here the page is the id of the last person shown, as returned in next, not a number.
    const auto page = PageAfter(all, request.page());
    for (auto* each : page) {
      // Whom the user follows and who follows that one.
      std::vector<std::string> names;
      uint32_t count = 0;
      for (auto* other :
           Where([&](auto& other) { return me.follows.contains(other.id) && other.follows.contains(each->id); })) {
        // Counts everybody but names only the first two: with five such people, names holds 2 and
        // count is 5.
        if (++count <= 2) names.push_back(other->displayName);
      }
      const auto status = call.Status(*each);
      const auto followedBy = call.out.CreateVectorOfStrings(names);
      const auto contact = isOfContacts ? call.Text(ContactName(*each)) : 0;
      found.push_back(fbs::user::CreateFriendSuggestion(call.out, status, contact, followedBy, count));
    }
    const bool hasMore = !page.empty() && page.back() != all.back();
    const auto next = hasMore ? call.Text(page.back()->id) : 0;
    return user::CreateFindFriendsResponse(call.out, call.out.CreateVector(found), next);
  });
  _server.Answer([](Call& call, const user::RemoveFriendSuggestionRequest& request) {
    // StrangersTo leaves this id out from now on.
    call.account->dismissed.insert(GetString(request.user_id()));
    return user::CreateRemoveFriendSuggestionResponse(call.out);
  });
}

// --- What has happened

void People::AnswerActivity() {
  // News and the town's activities form one list, the reader's own news first, and pages are cut
  // from it by index. Pinned entries go with the first page only, and for the locals only.
  _server.Answer([this](Call& call, const user::GetActivitiesRequestV2& request) {
    const bool isLocal = std::ranges::count(_locals, call.account) > 0;  // others have just moved in
    constexpr int pageSize = 12;
    const auto& me = *call.account;
    std::vector<json> ofTown;
    for (auto& each : _activities) {
      if (!isLocal) break;
      auto activity = ParseJson(Replace(each, "{me}", me.username));
      // Tested only for locals, so _locals has a front. Of the two, just the first gets activities
      // about expired listings or a room they own.
      const bool isOfBelongings = activity.contains("expired_listings_metadata") ||
                                  activity.value("world", json::object()).contains("owned_room");
      if (!isOfBelongings || &me == _locals.front()) ofTown.push_back(std::move(activity));  // the others own nothing yet
    }
    const int own = int(me.news.size());
    const int first = std::max(request.page(), 0) * pageSize, count = own + int(ofTown.size());
    std::vector<flatbuffers::Offset<fbs::user::Activity>> activities;
    // Page 0 covers indexes 0 to 12 and page 1 covers 12 to 24. Entries skipped below make a page
    // shorter but don't move the next one.
    for (int i = first; i < std::min(first + pageSize + 1, count); ++i) {  // the next page begins with the last one
      // A copy, so the changes below don't reach the stored news.
      auto activity = i < own ? me.news[size_t(i)] : ofTown[size_t(i - own)];
      const auto& other = *_server.FindAccount(&Account::id, activity["user"].value("id", ""));
      // The buffer from UserOf lasts only until the end of this statement, so it is read into JSON
      // right here.
      if (i < own) activity["user"] = _tables.Read(flatbuffers::GetRoot<fbs::user::User>(UserOf(other).data()), "fbs.user.User");
      activity.erase("seen");
      // What is told of posts and people changes them everywhere: it has to be what they are now.
      if (activity.contains("post")) {
        // If the post can't be had as it is now, the saved one stays.
        if (auto post = _neighbours.postNow(me, activity["post"].value("id", "")); !post.is_null()) activity["post"] = std::move(post);
      }
      RefreshPeople(_server, activity);
      const bool isRequest = activity["type"] == "FollowRequest";
      activity["is_follower"] = other.follows.contains(me.id);
      activity["is_following"] = me.follows.contains(other.id);
      // A request that was granted is told as a new follower. One that is neither granted nor
      // still open is left out.
      if (isRequest && other.follows.contains(me.id)) activity["type"] = "Followed";
      else if (isRequest && !other.requests.contains(me.id)) continue;
      activities.push_back(call.Embed<fbs::user::Activity>(_tables.Write("fbs.user.Activity", activity)));
    }
    // Marks all news as seen, not just this page, and does so after the entries were copied.
    // call.lasts is set only if a mark has changed.
    for (auto& each : call.account->news) {
      if (each.value("seen", false)) continue;
      each["seen"] = true;
      call.lasts = true;
    }
    const auto requests = Where([&](auto& other) { return other.requests.contains(me.id); });
    std::vector<flatbuffers::Offset<fbs::user::PinnedActivity>> pinned;
    for (auto& each : _pinned) {
      if (first > 0 || !isLocal) break;
      auto entry = ParseJson(each);
      if (entry["data_type"] == "PinnedActivityFollowRequestsCount") {
        // Without open requests the entry is dropped; otherwise it gets their number and shows the
        // first who asked.
        if (requests.empty()) continue;
        entry["data"]["count"] = requests.size();
        entry["data"]["follower"] = PersonOf(_server, requests[0]->id);
      } else if (entry["data_type"] == "PinnedActivityContactsFound") {
        // The same people as in the answer about contacts, so number and name agree with that
        // list.
        const auto contacts = ContactsOf(me);
        if (contacts.empty()) continue;
        entry["data"]["count"] = contacts.size();
        entry["data"]["contact"] = {{"user_status", {{"user", PersonOf(_server, contacts[0]->id)}}},
                                    {"contact_name", ContactName(*contacts[0])}};
      } else if (entry["data_type"] == "PinnedActivityExpiringSubscription") {
        if (!_neighbours.isMember(me)) continue;
      } else if (entry["data_type"] == "PinnedActivityMarketplaceClaimable") {
        entry["data"] = _neighbours.soldBy(me);
        if (entry["data"].is_null()) continue;
      } else if (entry["data_type"] == "PinnedActivityExpiringGrabCurrency") {
        auto& currency = entry["data"]["currency"];
        // The amount becomes what this account has left, and with nothing left the entry is
        // dropped.
        const auto left = CountFree(me, currency);
        if (left < 1) continue;
        currency["amount"] = left;
      }
      if (entry["data"].contains("is_new")) {
        const std::string about = entry["data_type"];
        const bool areRequests = about == "PinnedActivityFollowRequestsCount";
        // emplace reports true only the first time, so an entry is new once per reader and kind.
        // Requests are judged person by person below.
        bool isNew = !areRequests && _seen.emplace(me.id, about).second;
        // Goes through everyone who has asked, even after a new one was found, so that they are
        // all remembered. If two were seen and a third asks, the entry is new once more. For other
        // kinds areRequests stops the emplace.
        for (auto* each : requests) isNew |= areRequests && _seen.emplace(me.id, each->id).second;
        entry["data"]["is_new"] = isNew;
        if (isNew) call.lasts = true;
      }
      pinned.push_back(call.Embed<fbs::user::PinnedActivity>(_tables.Write("fbs.user.PinnedActivity", entry)));
    }
    // These get an entry for each machine and aren't among the pinned ones read from the file; an
    // empty array keeps them off later pages.
    const auto machines = first > 0 || !isLocal ? json::array() : _neighbours.earnedBy(me);
    for (auto& machine : machines) {
      const json entry{{"data_type", "PinnedActivityGrabToClaim"}, {"data", machine}};
      pinned.push_back(call.Embed<fbs::user::PinnedActivity>(_tables.Write("fbs.user.PinnedActivity", entry)));
    }
    const auto all = call.out.CreateVector(activities);
    return user::CreateGetActivitiesResponseV2(call.out, all, call.out.CreateVector(pinned), first + pageSize < count);
  });
}

}  // namespace Vaziza::Loopback
