/*
 * Asks the servers for lists of users and turns the answers into the app's own types. The
 * functions share no state: each writes its request into a WireBuilder of its own, hands it to
 * AskServer and reads the answer that comes back. Where a list is paged, the caller keeps the
 * place, as a page number, the id of the last user or the id of the next page. FriendSuggestion
 * also chooses the name and the caption to show for a suggested user.
 */
#include "social/UserLists.h"

#include "core/RichText.h"
#include "items/AskServer.h"
#include "l10n/strings/social.h"
#include "net/WireRead.h"
#include "social/IPosts.h"

namespace Vaziza {

namespace feed = fbs::networking::socket::feed;
namespace user = fbs::networking::socket::user;

namespace {

// 255 is the most a uint8_t holds. Page 256 would be sent as 0 and bring the first page again, so
// lists numbered this way report no more pages once they reach 255.
constexpr int LastPage = 255;  // numbers of pages travel in one byte

UserSuggestion ReadSuggestion(const fbs::feed::UserSuggestion& suggestion) {
  return {UserStatus::Read(Needed(suggestion.user())), ReadPosts(suggestion.posts())};
}

// Serves both SearchUsersAsync and GetSuggestedFollowersAsync, which read different parts of the
// same answer. The query is written into the builder before the task is returned, so nothing
// refers to the local variables afterwards.
Task<Received<feed::SearchUsersResponse>> Search(std::optional<std::string> query, int page) {
  WireBuilder builder;
  auto request = feed::CreateSearchUsersRequest(builder, builder.Text(query), page);
  return AskServer<feed::SearchUsersResponse>(std::move(builder), request);
}

// Quotes one or two of the names, whatever the servers promised; none if there are none.
std::optional<std::string> Quote(const std::vector<std::string>& names, uint32_t count, LocalizedString one,
                                 LocalizedString two, LocalizedString more) {
  auto name = [&](size_t i) { return RichTextUtils::RemoveAllTags(names[i]); };
  // The count and the list can disagree, so both are checked. With no names there is nothing to
  // quote, even if count is 5; past this line name(0) is valid.
  if (names.empty() || count == 0) return std::nullopt;
  // For Ann and Bob with a count of 5 this gives Ann and 4, the rest of the five without her.
  if (count > 2) return more.Format(name(0), std::to_string(count - 1));
  // A count of 2 with a single name falls back to the text for one, since name(1) would read past
  // the end.
  return count == 2 && names.size() > 1 ? two.Format(name(0), name(1)) : one.Format(name(0));
}

}  // namespace

Task<std::vector<UserStatus>> GetFollowsAsync(std::string userId, bool isFollowers,
                                              std::optional<std::string> lastUserId) {
  WireBuilder builder;
  // Written in a statement of their own because C++ leaves the order of function arguments open;
  // this way the id is always written before the last user's id.
  const auto id = builder.Text(userId), last = builder.Text(lastUserId);
  auto request = feed::CreateGetFollowsRequest(builder, id, last, isFollowers);
  auto answer = co_await AskServer<feed::GetFollowsResponse>(std::move(builder), request);
  co_return ReadAll(answer->follows(), UserStatus::Read);
}

Task<std::vector<Ref<User>>> GetFollowRequests(std::optional<std::string> lastUserId) {
  WireBuilder builder;
  auto request = feed::CreateGetFollowRequestsRequest(builder, builder.Text(lastUserId));
  co_return User::GetAll((co_await AskServer<feed::GetFollowRequestsResponse>(std::move(builder), request))->users());
}

Task<UserPage<UserStatus>> GetFriendsAsync(std::string userId, int page) {
  WireBuilder builder;
  auto request = feed::CreateGetFriendsRequest(builder, builder.Text(userId), uint8_t(page));
  auto answer = co_await AskServer<feed::GetFriendsResponse>(std::move(builder), request);
  // At page 254 has_more passes through unchanged; at page 255 it becomes false whatever the
  // servers say.
  co_return UserPage<UserStatus>{ReadAll(answer->friends(), UserStatus::Read), answer->has_more() && page < LastPage};
}

Task<UserPage<Ref<User>>> GetOnlineFriendsAsync(int page) {
  WireBuilder builder;
  auto request = user::CreateGetOnlineFriendsRequest(builder, uint8_t(page));
  auto answer = co_await AskServer<user::GetOnlineFriendsResponse>(std::move(builder), request);
  co_return UserPage<Ref<User>>{User::GetAll(answer->friends()), answer->has_more() && page < LastPage};
}

Task<BlockedUsers> GetBlockedUsers(std::optional<std::string> lastUserId) {
  WireBuilder builder;
  auto request = user::CreateGetBlockedUsersRequest(builder, builder.Text(lastUserId));
  auto answer = co_await AskServer<user::GetBlockedUsersResponse>(std::move(builder), request);
  co_return BlockedUsers{User::GetAll(answer->blocked_users()), OptionalText(answer->last_blocked_id())};
}

Task<UserSearchResult> SearchUsersAsync(std::optional<std::string> query, int page) {
  auto answer = co_await Search(std::move(query), page);
  co_return UserSearchResult{ReadAll(answer->recent(), UserStatus::Read), ReadAll(answer->result(), UserStatus::Read),
                             ReadAll(answer->suggested(), ReadSuggestion), answer->has_more()};
}

Task<UserPage<UserSuggestion>> GetSuggestedFollowersAsync(int page) {
  // Takes the suggestions and leaves out the recent users and results that the answer may also
  // hold.
  auto answer = co_await Search("", page);
  co_return UserPage<UserSuggestion>{ReadAll(answer->suggested(), ReadSuggestion), answer->has_more()};
}

Task<std::vector<Ref<User>>> AutocompleteUsers(std::string searchString,
                                               std::optional<std::vector<std::string>> amongUserIds) {
  WireBuilder builder;
  const auto text = builder.Text(searchString);
  // Offset 0 leaves the field out of the request, which differs from an empty list: that one is
  // written as a vector without entries.
  const auto among = amongUserIds ? builder->CreateVectorOfStrings(*amongUserIds) : 0;
  auto request = user::CreateAutocompleteUsersRequest(builder, text, among);
  co_return User::GetAll((co_await AskServer<user::AutocompleteUsersResponse>(std::move(builder), request))->results());
}

Task<std::vector<UserStatus>> GetRecentUsersAsync() {
  WireBuilder builder;
  auto request = user::CreateGetRecentUsersRequest(builder);
  auto answer = co_await AskServer<user::GetRecentUsersResponse>(std::move(builder), request);
  co_return ReadAll(answer->users(), UserStatus::Read);
}

Task<FriendSuggestions> FindFriendsAsync(std::optional<std::string> query, std::optional<std::string> pageId,
                                         FriendSuggestionType type) {
  WireBuilder builder;
  const auto text = builder.Text(query), page = builder.Text(pageId);
  auto request = user::CreateFindFriendsRequest(builder, text, page, type);
  auto answer = co_await AskServer<user::FindFriendsResponse>(std::move(builder), request);
  co_return FriendSuggestions{ReadAll(answer->results(), FriendSuggestion::Read),
                              OptionalText(answer->next_page_id())};
}

FriendSuggestion FriendSuggestion::Read(const fbs::user::FriendSuggestion& suggestion) {
  // The user status is required, while a missing contact name stays nullopt; ToName and ToCaption
  // depend on that difference.
  return {.UserStatus = UserStatus::Read(Needed(suggestion.user_status())),
          .ContactName = OptionalText(suggestion.contact_name()),
          .FollowedBy = Texts(suggestion.followed_by()),
          .Mutuals = Texts(suggestion.mutuals()),
          .FollowedByCount = suggestion.followed_by_count(),
          .MutualsCount = suggestion.mutuals_count()};
}

// Without a contact name this is the user's own name. With one, it is the contact name if that is
// primary and the handle otherwise, because ToCaption then shows the contact name.
std::string FriendSuggestion::ToName(bool isContactNamePrimary) const {
  const auto& user = *UserStatus.User;
  return RichTextUtils::RemoveAllTags(!ContactName ? user.Name : isContactNamePrimary ? *ContactName : user.Handle());
}

// Complements ToName. Say the contact is Mum and the handle ann: if contact names are primary, the
// name is Mum and the caption ann; if not, the name is ann and the caption mentions Mum. Without a
// contact name, and if those are not primary, followers are tried first, then mutual friends, then
// the plain text for suggestions.
std::string FriendSuggestion::ToCaption(bool isContactNamePrimary) const {
  if (isContactNamePrimary) return UserStatus.User->Handle();
  if (ContactName) return Strings::contact_name.Format(RichTextUtils::RemoveAllTags(*ContactName));
  if (auto followers = Quote(FollowedBy, FollowedByCount, Strings::followed_by, Strings::followed_by_two,
                             Strings::followed_by_plus_more)) {
    return *followers;
  }
  return Quote(Mutuals, MutualsCount, Strings::friends_with, Strings::friends_with_two,
               Strings::friends_with_plus_more)
      .value_or(Strings::suggested);
}

}  // namespace Vaziza
