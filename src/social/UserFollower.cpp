/*
 * Sends what the local user wants to change about follows, followers, suggestions and blocks, and
 * tells the app the result through signals. Follow, Unfollow and CancelFollowRequest all become a
 * Wish, kept in _wishes under the other user's id and carried out by Send. The remaining requests
 * go through _changes, under keys made of an action and a user id. Follow states change after the
 * servers have answered, so until then WantsToFollow is the way to learn what is under way.
 */
#include "social/UserFollower.h"

#include "commands/AskWhether.h"
#include "core/signals/UserSignals.h"
#include "items/AskServer.h"
#include "l10n/strings/social.h"
#include "net/WireRead.h"
#include "social/UserProfile.h"

namespace Vaziza {

MODULE_CLASS(UserFollower)

namespace feed = fbs::networking::socket::feed;
namespace user = fbs::networking::socket::user;
using feed::FollowOutcomeType;

namespace {

void ShowRefusal(LocalizedString reason) {
  // Nobody awaits this, so a wish counts as answered while the message is still open.
  Async::Run([reason] { return TellUser("", reason, Strings::ok); });
}

// Both profiles count who follows whom.
void TellStale(const Ref<User>& user) {
  Signal::Dispatch(Signals::UserProfileStale{user});
  if (User::Local()) Signal::Dispatch(Signals::UserProfileStale{User::Local()});
}

void Tell(const Ref<User>& user, UserFollowState state) {
  // Stored before the signal goes out, so listeners that read the user see the same state as the
  // signal carries.
  user->FollowState = state;
  Signal::Dispatch(Signals::UserProfileFollowStateUpdated{user, state});
  TellStale(user);
}

}  // namespace

UserFollower::UserFollower() : _wishes([](std::string, Wish wish) { return Send(std::move(wish)); }) {}

Task<> UserFollower::Send(Wish wish) {
  WireBuilder builder;
  const auto id = builder.Text(wish.user->Id), look = builder.Text(wish.lookId);
  auto request = feed::CreateFollowUserRequest(builder, id, wish.follow, wish.from, look);
  const auto outcome = (co_await AskServer<feed::FollowUserResponse>(std::move(builder), request))->outcome();
  using enum UserFollowState;
  switch (outcome) {
    // A refusal leaves FollowState as it was and dispatches nothing; the message is all that
    // happens.
    case FollowOutcomeType::Blocked: ShowRefusal(Strings::follow_failed_blocked); break;
    case FollowOutcomeType::FollowLimitReached: ShowRefusal(Strings::follow_failed_limit); break;
    case FollowOutcomeType::SuccessWithFriendship: Tell(wish.user, Friends); break;
    case FollowOutcomeType::FollowRequestSent: Tell(wish.user, Requested); break;
    // For other outcomes the wish itself decides: follow = true gives Following, follow = false
    // gives None. This is also how an unfollow or a cancelled request ends.
    default: Tell(wish.user, wish.follow ? Following : None);
  }
}

Task<> UserFollower::Want(Ref<User> user, bool follow, ScreenContext from, std::optional<std::string> lookId) {
  // Copied first, because user is moved into the wish within the same call that needs the id.
  const auto id = user->Id;
  return _wishes.Want(id, {std::move(user), follow, from, std::move(lookId)});
}

Task<> UserFollower::Follow(Ref<User> user, ScreenContext from, std::optional<std::string> lookId) {
  return Want(std::move(user), true, from, std::move(lookId));
}

Task<> UserFollower::Unfollow(Ref<User> user, ScreenContext from) {
  const auto name = user->Name.empty() ? std::string(Strings::user) : user->Name;
  const auto text = Strings::this_will_unfollow_user.Format(name);
  // Nothing is sent unless the user confirms. CancelFollowRequest sends the same wish without
  // asking.
  if (co_await AskUser({Strings::unfollow_user, text, Strings::unfollow})) co_await Want(std::move(user), false, from);
}

Task<> UserFollower::CancelFollowRequest(Ref<User> user, ScreenContext from) {
  return Want(std::move(user), false, from);
}

// Has three results: true while a follow is pending, false while an unfollow or a cancelled
// request is, and nullopt when there is no wish, in which case FollowState is what counts.
std::optional<bool> UserFollower::WantsToFollow(const User& user) const {
  const auto wish = _wishes.Wanted(user.Id);
  return wish ? std::optional(wish->follow) : std::nullopt;
}

Task<> UserFollower::RespondToFollowRequest(Ref<User> user, bool accept) {
  // The lambda copies user and accept, since it may run on after this method has returned. The
  // word in the key keeps an answer apart from a removal that concerns the same user.
  return _changes.Once("answer " + user->Id, [=]() -> Task<> {
    WireBuilder builder;
    auto request = feed::CreateRespondToFollowRequestRequest(builder, builder.Text(user->Id), accept);
    co_await AskServer<feed::RespondToFollowRequestResponse>(std::move(builder), request);
    TellStale(user);
  });
}

Task<> UserFollower::RemoveFollowerAsync(Ref<User> user) {
  return _changes.Once("remove " + user->Id, [=]() -> Task<> {
    WireBuilder builder;
    auto request = feed::CreateRemoveFollowerRequest(builder, builder.Text(user->Id));
    co_await AskServer<feed::RemoveFollowerResponse>(std::move(builder), request);
    using enum UserFollowState;
    // Removal takes away the other user's half of the relation: Friends leaves Following, Follower
    // leaves None. Other states have no such half, so the state stays and the profiles are merely
    // marked stale.
    if (user->FollowState == Friends) Tell(user, Following);
    else if (user->FollowState == Follower) Tell(user, None);
    else TellStale(user);
  });
}

Task<> UserFollower::RemoveFriendSuggestionAsync(std::string userId) {
  return _changes.Once("suggestion " + userId, [=]() -> Task<> {
    WireBuilder builder;
    auto request = user::CreateRemoveFriendSuggestionRequest(builder, builder.Text(userId));
    co_await AskServer<user::RemoveFriendSuggestionResponse>(std::move(builder), request);
  });
}

Task<Ref<const UserProfile>> UserFollower::BlockUserAsync(std::string userId, bool block) {
  // Blocking and unblocking share one key because both change the same thing; block is not part of
  // it.
  return _changes.InTurn("block " + userId, [=]() -> Task<Ref<const UserProfile>> {
    WireBuilder builder;
    auto request = user::CreateBlockUserRequest(builder, builder.Text(userId), block);
    auto answer = co_await AskServer<user::BlockUserResponse>(std::move(builder), request);
    auto profile = UserProfile::Read(Needed(answer->profile()));
    // The blocked flag is set before the signals, so listeners that look at the user find the new
    // value.
    profile->UserStatus.User->UpdateBlocked(profile->UserStatus.IsBlocked);
    Signal::Dispatch(Signals::UserBlocked{User::Local(), profile->UserStatus.User, block});
    // Whoever is blocked is not followed any more.
    Signal::Dispatch(Signals::UserProfileFollowStateUpdated{profile->UserStatus.User, profile->UserStatus.FollowState});
    co_return profile;
  });
}

}  // namespace Vaziza
