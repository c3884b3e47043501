/*
 * Supplies lists of people page by page, from whichever fetch function it is given. The factories
 * choose that function, the text for an empty list and whether followers can be removed. Bind then
 * fills the reused lines, and somebody the user blocks drops out of the list at once. Removing a
 * follower runs as a task that may outlast the provider.
 */
#include "screens/people/UsersProvider.h"

#include "commands/People.h"
#include "commands/Toasts.h"
#include "l10n/strings/screens/people.h"
#include "screens/people/BlockPrompt.h"
#include "screens/people/UIUserListCell.h"
#include "social/UserFollower.h"
#include "social/UserLists.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

UsersProvider::UsersProvider(LocalizedString emptyText, FetchPage fetch)
    : _emptyText(emptyText),
      _fetch(std::move(fetch)),
      _listening(WhenUserBlocks([this](auto& blocked) { RemoveItem(blocked->Id); })) {}

Ref<UsersProvider> UsersProvider::Friends(const Ref<User>& user) {
  const auto text = user->IsLocal() ? Strings::friends_empty : Strings::other_user_friends_empty;
  auto friends = std::make_shared<UsersProvider>(text, [id = user->Id](PageRequest page) -> Task<Result> {
    // This list is paged by number, whereas FetchFollows goes on from the last person received.
    auto friends = co_await GetFriendsAsync(id, page.Index);
    co_return PrefetchResult(std::move(friends.Users), friends.HasMore);
  });
  friends->_canFindMore = user->IsLocal();
  return friends;
}

Ref<UsersProvider> UsersProvider::Friends(std::vector<Ref<User>> friends) {
  // The people are known already, so the request is ignored and one page without a successor holds
  // them all.
  return std::make_shared<UsersProvider>(Strings::friends_empty, [friends](PageRequest) -> Task<Result> {
    std::vector<UserStatus> statuses;
    for (auto& each : friends) {
      statuses.push_back(
          {.User = each, .IsFollower = true, .IsFollowedByMe = true, .FollowState = UserFollowState::Friends});
    }
    co_return PrefetchResult(std::move(statuses), false);
  });
}

static UsersProvider::FetchPage FetchFollows(std::string userId, bool isFollowers) {
  return [=](UsersProvider::PageRequest page) -> Task<UsersProvider::Result> {
    // The first page has no last person and sends no id; if a page ended with the user "b", the
    // next request sends "b".
    const auto last = page.Last.User ? std::optional(page.Last.User->Id) : std::nullopt;
    co_return PrefetchResult(co_await GetFollowsAsync(userId, isFollowers, last));
  };
}

Ref<UsersProvider> UsersProvider::Followers(const Ref<User>& user) {
  const auto text = user->IsLocal() ? Strings::followers_empty : Strings::other_user_followers_empty;
  auto followers = std::make_shared<UsersProvider>(text, FetchFollows(user->Id, true));
  // Only the local user's own list lets followers be removed.
  followers->_canRemove = followers->_canFindMore = user->IsLocal();
  return followers;
}

Ref<UsersProvider> UsersProvider::Following(const Ref<User>& user) {
  const auto text = user->IsLocal() ? Strings::following_empty : Strings::other_user_following_empty;
  return std::make_shared<UsersProvider>(text, FetchFollows(user->Id, false));
}

Ref<UIView> UsersProvider::AsyncCellForIndex(int) { return UIView::Instantiate<UIUserListCell>(); }
Ref<UIView> UsersProvider::SkeletonCell() { return UIView::Instantiate<UIUserSkeletonCell>(); }

Ref<UIView> UsersProvider::EmptyCell() {
  auto empty = UIEmptyState::Instantiate(_emptyText);
  if (_canFindMore) empty->AddButton(Strings::find_friends, [] { ScheduleCommand(RouteToFindFriends()); });
  return empty;
}

void UsersProvider::Bind(UIView& cell, int index) {
  auto& line = static_cast<UIUserListCell&>(cell);
  const auto& status = Items()[size_t(index)];
  line.Show(status, _canRemove ? [this, user = status.User] { RemoveFollower(user); } : std::function<void()>());
  // Set on every bind, because a reused line may still show the loading sign of the person it held
  // before.
  line.ShowRemoving(_leaving.contains(status.User->Id));
  line.OnPress = OnPress;
}

void UsersProvider::RemoveFollower(const Ref<User>& user) {
  // Holds the provider weakly, so the page can close during the question or the request. The
  // removal then still completes, and only the updates to the list are skipped.
  Async::Run([user, weak = weak_from_this()]() -> Task<> {
    const auto name = user->ShownName();
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = Strings::remove_user_question.Format(name),
         .User = user,
         .Content = UILabel::PreLocalized(Strings::we_wont_tell_follower_removal.Format(name)),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::remove},
                     UIGenericMenu::Button::Cancel()}});
    if (!isSure) co_return;
    auto mark = [user, weak](bool isLeaving) {
      if (const auto self = std::static_pointer_cast<UsersProvider>(weak.lock())) self->SetLeaving(user->Id, isLeaving);
    };
    mark(true);
    // Clears the mark on every way out, also when the request throws, so the line does not stay
    // disabled.
    const Connection end([mark] { mark(false); });
    co_await Module::Get<UserFollower>().RemoveFollowerAsync(user);
    ScheduleCommand(ShowConfirmationToast{Strings::removed_user.Format(name)});
    if (const auto self = std::static_pointer_cast<UsersProvider>(weak.lock())) self->RemoveItem(user->Id);
  });
}

void UsersProvider::SetLeaving(const std::string& userId, bool isLeaving) {
  if (isLeaving) _leaving.insert(userId);
  else _leaving.erase(userId);
  // The person may have left the list meanwhile, through a block for instance; the index is then
  // negative and there is no line to update.
  if (const int index = IndexOf(userId); index >= 0) TellUpdated(index);
}

}  // namespace Vaziza::UI
