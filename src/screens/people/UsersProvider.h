#pragma once
#include "l10n/LocalizedString.h"
#include "social/UserStatus.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

// Any list of people:
//
//   _cells->SetProvider(UsersProvider::Friends(user));
//   _cells->SetProvider(std::make_shared<UsersProvider>(Strings::likes_empty, [=](auto page) ->
//   Task<UsersProvider::Result> {
//     co_return PrefetchResult(co_await GetLikes(postId, page.Last.User ? page.Last.User->Id : ""));
//   }));
class UsersProvider final : public UICollectionSkeletonAsyncProvider<UserStatus> {
 public:
  using FetchPage = std::function<Task<Result>(PageRequest page)>;
  UsersProvider(LocalizedString emptyText, FetchPage fetch);

  static Ref<UsersProvider> Friends(const Ref<User>& user);
  static Ref<UsersProvider> Friends(std::vector<Ref<User>> friends);  // these, of the local user
  static Ref<UsersProvider> Followers(const Ref<User>& user);  // the local user may remove their own
  static Ref<UsersProvider> Following(const Ref<User>& user);

  std::function<void(const Ref<User>& user)> OnPress;  // instead of the profile

 private:
  Task<Result> FetchPageAsync(PageRequest page) override { return _fetch(std::move(page)); }
  std::string IdOf(const UserStatus& status) const override { return status.User ? status.User->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override;
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 9; }
  Ref<UIView> EmptyCell() override;
  void RemoveFollower(const Ref<User>& user);
  void SetLeaving(const std::string& userId, bool isLeaving);

  const LocalizedString _emptyText;
  const FetchPage _fetch;
  bool _canRemove = false, _canFindMore = false;
  std::unordered_set<std::string> _leaving;  // followers who are being removed
  const Connection _listening;
};

}  // namespace Vaziza::UI
