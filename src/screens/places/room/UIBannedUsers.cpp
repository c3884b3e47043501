/*
 * Lists who is banned from a room, page by page, and lets each ban be lifted. An empty world id
 * stands for a room by itself, whose pages are fetched by number; rooms in a world are fetched by
 * cursor and also get a cell for adding somebody. The view makes its provider when it is first
 * displayed and refreshes it each time after that. A lifted ban goes to the server first, then the
 * view is told, and then the user leaves the list.
 */
#include "screens/places/room/UIBannedUsers.h"

#include "l10n/strings/screens/places/room.h"
#include "rooms/RoomProfileManager.h"
#include "screens/places/room/UISimpleUserSearch.h"
#include "screens/places/room/UIRoomInfoMemberCell.h"
#include "social/Moderation.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBannedUsers, UIView)
VIEW_CLASS(UIBannedUserCell, UIView)

class BannedUsersProvider final : public UICollectionAsyncProvider<Ref<User>> {
 public:
  BannedUsersProvider(std::string roomId, std::string worldId)
      : _roomId(std::move(roomId)), _worldId(std::move(worldId)) {}

  std::function<void()> OnLifted;

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    if (_worldId.empty()) {
      // Who was let in again is missing on the server's pages, so others have moved up: one page is asked for twice.
      if (page.Index == 0) _pagesBack = 0;
      else if (_hasLifted) ++_pagesBack;
      // Cleared before the request goes out, so a ban lifted meanwhile counts for the next page.
      // If one is lifted after pages 0 and 1, index 2 asks for page 1 again and index 3 for page
      // 2. Several lifted between two fetches still make one step back.
      _hasLifted = false;
      co_return PrefetchResult(co_await RoomProfileManager::GetBannedUsersAsync(_roomId, page.Index - _pagesBack));
    }
    // No cursor means the first page; an answer without a next page id ends the list.
    const auto cursor = page.Cursor.empty() ? std::nullopt : std::optional(page.Cursor);
    auto answer = co_await GetOwnedRoomBannedUsersAsync(_worldId, _roomId, cursor);
    const std::string next = answer.NextPageId.value_or("");
    co_return PrefetchResult(std::move(answer.Users), !next.empty(), next);
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIBannedUserCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto user = Items()[index];
    static_cast<UIBannedUserCell&>(cell).BindUser(user, [this, user] { Unban(user); });
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  void Unban(const Ref<User>& user) {
    // Holds the provider until the server has answered, even if the view lets go of it before.
    Async::Run([self = std::static_pointer_cast<BannedUsersProvider>(shared_from_this()), user]() -> Task<> {
      if (self->_worldId.empty()) co_await Module::Get<RoomProfileManager>().LiftBanAsync(self->_roomId, user->Id);
      else co_await BanUserAsync(false, self->_worldId, self->_roomId, user->Id);
      if (self->IndexOf(user->Id) < 0) co_return;  // the second of two clicks
      self->_hasLifted = true;
      if (self->OnLifted) self->OnLifted();
      self->RemoveItem(user->Id);
    });
  }

  const std::string _roomId, _worldId;
  bool _hasLifted = false;
  int _pagesBack = 0;
};

Ref<UIBannedUsers> UIBannedUsers::Instantiate(std::string roomId, std::string worldId) {
  auto view = UIView::Instantiate<UIBannedUsers>();
  view->_roomId = std::move(roomId);
  view->_worldId = std::move(worldId);
  if (!view->_worldId.empty()) view->_addCell->Add(UIAddUserCell::Instantiate([self = view.get()] { self->Ban(); }));
  return view;
}

const Ref<UIScrollView>& UIBannedUsers::ScrollView() const { return _collection->ScrollView(); }

void UIBannedUsers::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_provider) return _provider->Refresh();
  _provider = std::make_shared<BannedUsersProvider>(_roomId, _worldId);
  // A running Unban can keep the provider longer than the view lives, so the callback that uses
  // the view is wrapped in WhileThere.
  _provider->OnLifted = WhileThere(*this, [this] {
    if (OnLifted) OnLifted();
  });
  _bannedUsers->SetProvider(_provider);
}

void UIBannedUsers::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The provider's callback looks at OnLifted only when it is called, so clearing it here is
  // enough to silence it.
  OnLifted = nullptr;
}

void UIBannedUsers::Ban() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto user = co_await PickUserAsync();
    // Nobody was picked, or the user is in the list already.
    if (!user || _provider->IndexOf(user->Id) >= 0) co_return;
    co_await BanUserAsync(true, _worldId, _roomId, user->Id);
    // The new ban is fetched from the server instead of being put into the list by hand.
    _provider->Refresh();
  });
}

void UIBannedUserCell::BindUser(const Ref<User>& user, std::function<void()> unban) {
  _userThumbnail->Load(user, fbs::geometry::IsoDirection::BackRight);  // who was sent away has turned round
  _userName->SetEmojiPrelocalizedText(user->ShownName());
  BindPress(*_unbanButton, std::move(unban));
}

}  // namespace Vaziza::UI
