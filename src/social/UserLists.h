#pragma once
#include "social/UserStatus.h"

// Looks for users. Lists come in pages; the servers say how long those are.
namespace Vaziza {

class Post;

template <class T>
struct UserPage {
  std::vector<T> Users;
  bool HasMore;
};

// --- Who follows whom. The next page begins after the last user of this one, and an empty page ends the list.
Task<std::vector<UserStatus>> GetFollowsAsync(std::string userId, bool isFollowers,
                                              std::optional<std::string> lastUserId = {});
Task<std::vector<Ref<User>>> GetFollowRequests(std::optional<std::string> lastUserId = {});  // to the local user

// --- Those who follow each other
Task<UserPage<UserStatus>> GetFriendsAsync(std::string userId, int page);
Task<UserPage<Ref<User>>> GetOnlineFriendsAsync(int page);

// --- Whom the local user has blocked
struct BlockedUsers {
  std::vector<Ref<User>> Users;
  std::optional<std::string> LastUserId;  // to ask for the next page with; none: there is no more
};
Task<BlockedUsers> GetBlockedUsers(std::optional<std::string> lastUserId = {});

// --- Search
struct UserSuggestion {
  Vaziza::UserStatus UserStatus;
  std::vector<Ref<Post>> Posts{};
};
struct UserSearchResult {
  std::vector<UserStatus> Recent{}, SearchResult{};
  std::vector<UserSuggestion> Suggested{};
  bool HasMore = false;
};
Task<UserSearchResult> SearchUsersAsync(std::optional<std::string> query, int page);
Task<std::vector<Ref<User>>> AutocompleteUsers(std::string searchString,
                                               std::optional<std::vector<std::string>> amongUserIds = {});
Task<std::vector<UserStatus>> GetRecentUsersAsync();

// --- Suggestions
struct FriendSuggestion {
  Vaziza::UserStatus UserStatus;
  std::optional<std::string> ContactName{};  // in the phone book
  std::vector<std::string> FollowedBy{}, Mutuals{};  // some of their names
  uint32_t FollowedByCount = 0, MutualsCount = 0;    // all of them

  static FriendSuggestion Read(const fbs::user::FriendSuggestion& suggestion);
  // Lists of contacts show the names of the phone book first. None of the texts has tags.
  std::string ToName(bool isContactNamePrimary) const;
  std::string ToCaption(bool isContactNamePrimary) const;
};
struct FriendSuggestions {
  std::vector<FriendSuggestion> Users;
  std::optional<std::string> NextPageId;  // none: there is no more
};
using fbs::networking::socket::user::FriendSuggestionType;
Task<FriendSuggestions> FindFriendsAsync(std::optional<std::string> query, std::optional<std::string> pageId,
                                         FriendSuggestionType type);
Task<UserPage<UserSuggestion>> GetSuggestedFollowersAsync(int page);

}  // namespace Vaziza
