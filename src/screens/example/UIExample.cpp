/*
 * Shows the blocked users as a list and lets each be unblocked. The provider waits until the
 * manager has loaded, then hands its whole list over as one page. A press in a cell goes through
 * the page to the manager, and the ExampleChanged that follows makes the provider drop the rows of
 * those who are no longer blocked.
 */
#include "screens/example/UIExample.h"

#include "l10n/strings/screens/example.h"
#include "screens/example/IExampleManager.h"
#include "screens/example/UIExampleCell.h"
#include "social/User.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

VIEW_CLASS(UIExample, UINavigationView)

// Tells the list what to show. Silhouettes while it loads, and the line with "Try again", come by themselves.
class ExampleProvider final : public UICollectionSkeletonAsyncProvider<Ref<User>> {
 public:
  ExampleProvider(IExampleManager& manager, std::function<void(const std::string& userId)> unblock)
      : _manager(manager), _unblock(std::move(unblock)) {}

  void RemoveUnblocked() {
    const auto& blocked = _manager.BlockedUsers();
    // Looks for the same User object, not for an equal Id. This takes rows out but adds none:
    // newcomers appear with the next fetch.
    RemoveItems([&](auto& user) { return std::ranges::find(blocked, user) == blocked.end(); });
  }

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    co_await _manager.LoadBlockedUsers();
    // False means that no page follows, as the manager has already joined them all.
    co_return PrefetchResult(_manager.BlockedUsers(), false);
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIExampleCell>(); }
  void Bind(UIView& cell, int index) override {
    // The callback keeps the id and not the index, which may belong to somebody else once a row
    // above has gone.
    static_cast<UIExampleCell&>(cell).Show(Items()[index], [this, id = Items()[index]->Id] { _unblock(id); });
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIExampleSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 8; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::blocked_users_empty); }

  IExampleManager& _manager;
  const std::function<void(const std::string&)> _unblock;
};

void UIExample::Bind() { NavigationItem().SetTitle(Strings::blocked_users); }

void UIExample::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<ExampleChanged>([this](auto&) { _provider->RemoveUnblocked(); });
  if (_provider) return _provider->Refresh();  // what is there stays until the new list has come
  _provider = std::make_shared<ExampleProvider>(*_manager, [this](auto& userId) { Unblock(userId); });
  _users->SetProvider(_provider);
}

void UIExample::Unblock(const std::string& userId) {
  // The task gets its own copy of the id, since the string referred to belongs to a cell's
  // callback, which may be dropped during the wait.
  RunAsync([this, userId](Ref<AsyncContext>) { return _manager->Unblock(userId); });
}

}  // namespace Vaziza::UI
