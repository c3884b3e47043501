/*
 * Keeps the list of blocked users in step with the server. It loads them page by page, takes one
 * out once the server has answered an unblock, and empties the list when the session ends. All
 * three go through SetUsers, which puts the new list in place before it sends ExampleChanged, so
 * listeners can read BlockedUsers at once.
 */
#include "screens/example/ExampleManager.h"

#include "core/signals/AppSignals.h"
#include "net/ISession.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

MODULE_CLASS(ExampleManager)

Task<> ExampleManager::LoadAsync(Ref<AsyncContext>) {
  // The next user has blocked others.
  ListenWhileLoaded<Signals::SessionEnd>([this](auto&) { SetUsers({}); });
  co_return;
}

Task<> ExampleManager::LoadBlockedUsers() {
  // Gathered aside, so that the old list stays readable until the last page has come.
  std::vector<Ref<User>> users;
  std::optional<std::string> last;
  do {
    WireBuilder builder;
    auto request = user::CreateGetBlockedUsersRequest(builder, builder.Text(last));
    auto answer = co_await _session->Send<user::GetBlockedUsersResponse>(std::move(builder), request);
    std::ranges::move(User::GetAll(answer->blocked_users()), std::back_inserter(users));
    auto next = OptionalText(answer->last_blocked_id());
    // Last ids a, b and b again end the loop after the third answer, and so does an answer without
    // an id.
    last = next == last ? std::nullopt : std::move(next);  // the same page again: it was the last
  } while (last);
  SetUsers(std::move(users));
}

Task<> ExampleManager::Unblock(std::string userId) {
  WireBuilder builder;
  auto request = user::CreateBlockUserRequest(builder, builder.Text(userId), false);
  co_await _session->Send<user::BlockUserResponse>(std::move(builder), request);
  auto users = _users;  // as they are now, not as they were before the wait
  std::erase_if(users, [&](auto& blocked) { return blocked->Id == userId; });
  SetUsers(std::move(users));
}

void ExampleManager::SetUsers(std::vector<Ref<User>> users) {
  _users = std::move(users);
  Signal::Dispatch(ExampleChanged());
}

}  // namespace Vaziza
