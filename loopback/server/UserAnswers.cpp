/*
 * Answers what clients ask about people: profiles, mini profiles, lists of users, account status,
 * and changes such as a new bio or a block. An account keeps its told facts as JSON in about, and
 * ToldBy supplies a small stand-by record until there is one. Change writes to that record and to
 * the account's plain fields together. Call::Profile turns both into the table that is sent,
 * mixing in live facts such as friends, followers and crew, and suits it to whoever asks.
 */
#include "core/ObjectId.h"
#include "loopback/server/Deleted.h"
#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"

// Profiles, and what belongs to an account.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

// Somebody who tries the client out has told nothing yet.
json ToldBy(const Account& account) {
  if (!account.about.is_null()) return account.about;
  json about{{"joined_at", ObjectId::FromText(account.id).A()}, {"bio", account.bio}};
  if (!account.isNew) about["country_code"] = "NO";
  return about;
}

// Starts from what is told already, lays the request over it, and stores the result whole. A first
// change therefore also fixes the values that ToldBy had made up, such as the country. The fields
// that other code reads straight from the account are set from the same request, so both must be
// kept in step.
void Change(Account& account, const user::UpdateProfileRequest& request) {
  auto about = ToldBy(account);
  // The request's fields are named like the profile's.
  auto changes = JsonTables().Read(&request, "fbs.networking.socket.user.UpdateProfileRequest");
  // These go first, so that a field which the request leaves out doesn't keep its old value
  // through the update below.
  for (auto name : {"hide_newsfeed", "hide_looks", "hide_country", "hide_wishlist", "online_privacy",
                    "current_room_privacy", "pose", "social_links", "bio"}) {
    about.erase(name);
  }
  about["hide_wishlist"] = request.hide_wishlist();
  about["hide_looks"] = request.hide_looks();
  // The name lives in the account's displayName alone and is no part of the record.
  changes.erase("display_name");
  about.update(changes);
  account.about = std::move(about);
  account.displayName = GetString(request.display_name());
  account.bio = GetString(request.bio());
  account.isPrivate = request.hide_newsfeed();
  account.onlinePrivacy = request.online_privacy();
  account.roomPrivacy = request.current_room_privacy();
}

// Blocking ends follows and requests in both directions. Unblocking only lifts the block: what was
// lost with it doesn't come back.
void Block(Account& me, Account& other, bool isBlocked) {
  if (!isBlocked) {
    me.blocks.erase(other.id);
    return;
  }
  me.blocks.insert(other.id);
  for (auto* set : {&me.follows, &me.requests}) set->erase(other.id);
  for (auto* set : {&other.follows, &other.requests}) set->erase(me.id);
}

void AddProfiles(Server& server) {
  server.Answer([](Call& call, const user::GetUserProfileRequest& request) {
    // A username wins over an id if the request has both.
    auto& found = request.username() ? call.Find(request.username(), &Account::username) : call.Find(request.user_id());
    return user::CreateGetUserProfileResponse(call.out, call.Profile(found));
  });
  server.Answer([](Call& call, const user::GetMiniProfileRequest& request) {
    const auto& found = call.Find(request.user_id());
    const auto about = ToldBy(found);
    const auto bio = call.Text(about.value("bio", "")), language = call.Text(about.value("bio_language", ""));
    const auto own = call.server.FindCrewOf(found);
    // An offset of 0 leaves the field out, which is how somebody without a crew is told.
    const auto crew = own.is_null() ? 0 : call.Embed<fbs::crew::Crew>(JsonTables().Write("fbs.crew.Crew", own));
    return user::CreateGetMiniProfileResponse(call.out, bio, crew, call.Status(found), found.hidesBadge, 0, language);
  });
  server.Answer([](Call& call, const user::UpdateProfileRequest& request) {
    Change(*call.account, request);
    return user::CreateUpdateProfileResponse(call.out, call.Profile(*call.account));
  });
  server.Answer([](Call& call, const user::SetDEZuroBadgeRequest& request) {
    call.account->hidesBadge = !request.show();
    return user::CreateSetDEZuroBadgeResponse(call.out);
  });
  server.Answer([](Call& call, const user::BlockUserRequest& request) {
    auto &me = *call.account, &other = call.Find(request.user_id());
    // Comes before the profiles below are written, so that their follower counts already lack the
    // follows that the block ended.
    Block(me, other, request.block());
    call.server.PushTo(other, [&](Call& told) {
      const auto blocker = told.Profile(me);
      return user::CreateUserBlockedEvent(told.out, blocker, told.Profile(other), request.block());
    });
    return user::CreateBlockUserResponse(call.out, call.Profile(other));
  });
}

}  // namespace

// Needs the call's account, since the country and the deactivated flag depend on who is asking.
// Status and the stored record are written to the buffer before the builder opens, because nothing
// nested may be written while it is open.
flatbuffers::Offset<fbs::user::Profile> Call::Profile(const Account& user) {
  auto about = ToldBy(user);
  if (auto crew = server.FindCrewOf(user); !crew.is_null()) about["crew"] = std::move(crew);
  const auto bytes = JsonTables().Write("fbs.user.Profile", about);
  const auto* told = flatbuffers::GetRoot<fbs::user::Profile>(bytes.data());
  const Embedded stored(out, bytes);
  const auto status = Status(user);
  // With true it counts followers that have a record, with false those that have none. If 50 are
  // told, 3 with a record follow and 2 without, the sum below is max(50, 3) + 2 + 1 = 53; if only
  // 2 are told, it is 3 + 2 + 1 = 6.
  const auto countFollowers = [&](bool livesHere) {
    return server.CountAccounts([&](auto& other) {
      return other.follows.contains(user.id) && other.record.empty() != livesHere;
    });
  };
  fbs::user::ProfileBuilder profile(out);
  profile.add_user_status(status);
  profile.add_bio(stored.Part(told->bio()));
  profile.add_bio_language(stored.Part(told->bio_language()));
  profile.add_num_friends(server.CountAccounts([&](auto& other) { return user.IsFriendOf(other); }));
  // Those who live here are among those of whom is told. Everybody follows themselves.
  profile.add_num_followers(std::max(told->num_followers(), countFollowers(true)) + countFollowers(false) + 1);
  profile.add_num_following(uint32_t(user.follows.size()));
  profile.add_crew(stored.Part(told->crew()));
  profile.add_joined_at(told->joined_at());
  profile.add_hide_newsfeed(told->hide_newsfeed());
  profile.add_hide_looks(told->hide_looks());
  profile.add_online_privacy(told->online_privacy());
  profile.add_current_room_privacy(told->current_room_privacy());
  profile.add_hide_country(told->hide_country());
  // A hidden country is still shown to its owner.
  if (&user == account || !told->hide_country()) profile.add_country_code(stored.Part(told->country_code()));
  profile.add_pose(stored.Part(told->pose()));
  // Somebody who has blocked the asker looks deactivated to them, just like a deleted account.
  profile.add_is_deactivated(told->is_deactivated() || user.username == DeletedName || user.blocks.contains(account->id));
  profile.add_social_links(stored.Part(told->social_links()));
  profile.add_hide_subscription_status(user.hidesBadge);
  profile.add_hide_wishlist(told->hide_wishlist());
  profile.add_tags(stored.Part(told->tags()));
  return profile.Finish();
}

void AddUserAnswers(Server& server) {
  AddProfiles(server);
  server.Answer([](Call& call, const user::GetBatchUsersRequest& request) {
    std::vector<flatbuffers::Offset<fbs::user::User>> users;
    for (auto* id : *request.user_ids()) {
      // Unknown ids are passed over, so the answer can be shorter than the request and can't be
      // matched to it by position.
      if (auto* found = call.server.FindAccount(&Account::id, id->str())) users.push_back(call.User(*found));
    }
    return user::CreateGetBatchUsersResponse(call.out, call.out.CreateVector(users));
  });
  server.Answer([](Call& call, const user::GetUserAccountStatusRequest&) {
    // Either answer about the age counts here, also that of a minor; accounts that aren't new
    // count without one.
    const bool isAgeVerified = call.account->isOfAge.has_value() || !call.account->isNew;
    return user::CreateGetUserAccountStatusResponse(call.out,
                                                    fbs::user::CreateUserAccountStatus(call.out, false, isAgeVerified));
  });
}

}  // namespace Vaziza::Loopback
