#pragma once
#include "net/Changes.h"

namespace Vaziza {

class User;
struct UserProfile;

// Whom the local user follows, and who may follow them: the one place that changes it. Screens show what
// UserProfileFollowStateUpdated, UserProfileStale and UserBlocked tell, whoever asked for it.
class UserFollower final : public ModuleOf<UserFollower> {
 public:
  using ScreenContext = fbs::feed::ScreenContext;

  UserFollower();

  // If the servers refuse, the user is told why.
  Task<> Follow(Ref<User> user, ScreenContext from = ScreenContext::None, std::optional<std::string> lookId = {});
  Task<> Unfollow(Ref<User> user, ScreenContext from = ScreenContext::None);  // if the user says so once more
  Task<> CancelFollowRequest(Ref<User> user, ScreenContext from = ScreenContext::None);
  std::optional<bool> WantsToFollow(const User& user) const;  // while the servers have not answered yet

  Task<> RespondToFollowRequest(Ref<User> user, bool accept);
  Task<> RemoveFollowerAsync(Ref<User> user);
  Task<> RemoveFriendSuggestionAsync(std::string userId);
  Task<Ref<const UserProfile>> BlockUserAsync(std::string userId, bool block);

 private:
  struct Wish {
    Ref<User> user;
    bool follow;
    ScreenContext from;
    std::optional<std::string> lookId;
    friend bool operator==(const Wish&, const Wish&) = default;
  };
  Task<> Want(Ref<User> user, bool follow, ScreenContext from, std::optional<std::string> lookId = {});
  static Task<> Send(Wish wish);

  Wishes<Wish> _wishes;
  Changes _changes;
};

}  // namespace Vaziza
