/*
 * Shows the local user's friends as cells that load page by page. The first Refresh makes the
 * provider and hands it to the cells; later ones make the same provider load anew. A press travels
 * from the cell through the provider's callback to OnUserClicked of the list.
 */
#include "screens/people/UIFriendsList.h"

#include "commands/People.h"
#include "net/Session.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFriendsList, UIView)
VIEW_CLASS(UIFriendCell, UIRecyclableCell)

namespace {

class FriendsProvider final : public UICollectionAsyncProvider<UserStatus> {
 public:
  explicit FriendsProvider(std::function<void(const Ref<User>&)> onPress) : _onPress(std::move(onPress)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The local user is looked up after this wait, not before, since the connection settles who
    // that is. Without one there is no page to give.
    if (auto* session = Session::Instance()) co_await session->WaitForConnection();  // whose friends, it tells
    if (!User::Local()) co_return std::nullopt;
    auto friends = co_await GetFriendsAsync(User::Local()->Id, page.Index);
    co_return PrefetchResult(std::move(friends.Users), friends.HasMore);
  }
  std::string IdOf(const UserStatus& status) const override { return status.User ? status.User->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override {
    auto cell = UIView::Instantiate<UIFriendCell>();
    // Set before the cell is bound, and the same for all cells, since the cell passes its own user
    // along.
    cell->OnPress = _onPress;
    return cell;
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UIFriendCell&>(cell).Show(Items()[index].User);
  }
  Ref<UIView> LoadingCell() override { return nullptr; }

  const std::function<void(const Ref<User>&)> _onPress;
};

}  // namespace

void UIFriendsList::Bind() {
  BindPress(*_addFriends, [] { ScheduleCommand(RouteToFindFriends()); });
}

void UIFriendsList::Refresh() {
  if (_provider) return _provider->Refresh();
  // OnUserClicked is read at the press, so it may be set or replaced after the first Refresh
  // without a new provider.
  _provider = std::make_shared<FriendsProvider>([this](auto& user) { if (OnUserClicked) OnUserClicked(user); });
  _friends->SetProvider(_provider);
}

void UIFriendsList::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnUserClicked = nullptr;
}

void UIFriendCell::Bind() {
  BindPress(*this, [this] { if (OnPress) OnPress(_user); });
}

void UIFriendCell::Show(const Ref<User>& user) {
  // Kept for the press handler: a reused cell then reports whom it shows now, not whom it showed
  // first.
  _user = user;
  _thumbnail->Load(user);
  _name->SetEmojiPrelocalizedText(user->ShownName());
}

void UIFriendCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnPress = nullptr;
}

}  // namespace Vaziza::UI
