/*
 * Lists the people who watch a room, page by page, under a title with their number. Instantiate
 * sets the title and the provider from the RoomInfo; the provider then fetches users by page and
 * binds each to a recycled cell. While the page is displayed, a changed spectator count renews
 * both title and list. A press on a cell is only dispatched as a signal, so whoever listens
 * decides what opens.
 */
#include "screens/room/info/UISpectators.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomRequests.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UISpectators, UINavigationView)
VIEW_CLASS(UISpectatorCell, UIRecyclableCell)

class SpectatorsProvider final : public UICollectionAsyncProvider<Ref<User>> {
 public:
  explicit SpectatorsProvider(std::string roomId) : _roomId(std::move(roomId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto answer = co_await GetSpectatorsListAsync(_roomId, page.Index);
    // The server's HasMore alone tells whether another page follows; the page index is all that is
    // sent besides the room id.
    co_return PrefetchResult(std::move(answer.Users), answer.HasMore);
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UISpectatorCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UISpectatorCell&>(cell).Show(Items()[index]);
  }
  const std::string _roomId;
};

Ref<UISpectators> UISpectators::Instantiate(const RoomInfo& room) {
  auto view = UIView::Instantiate<UISpectators>();
  view->_count = room.SpectatorCount;
  view->_title->SetPluralText(Strings::num_spectators, room.SpectatorCount);
  view->_provider = std::make_shared<SpectatorsProvider>(room.Id);
  view->_cells->SetProvider(view->_provider);
  return view;
}

void UISpectators::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _cells->Collection()->ScrollView()}));
  ListenWhileDisplayed<Signals::RoomCountsChanged>([this](auto& counts) {
    // Stores the new count and compares the old one in one step. With 3 shown, another 3 ends
    // here, while a 5 changes the title and fetches the list anew. One person leaving as another
    // comes therefore refreshes nothing.
    if (std::exchange(_count, counts.SpectatorCount) == counts.SpectatorCount) return;
    _title->SetPluralText(Strings::num_spectators, _count);
    _provider->Refresh();
  });
}

void UISpectatorCell::Show(const Ref<User>& user) {
  // The press keeps its own Ref, so the user outlives the reference passed in.
  BindPress(*this, [user] { Signal::Dispatch(Signals::RoomUserClicked{user}); });
  _thumbnail->Load(user);
  SetNameWithBadgeText(*_displayName, user->ShownName(), NonOwnerNameBadgeOf(*user, false));
  _username->SetPrelocalizedText(user->Handle());
}

void UISpectatorCell::PrepareForReuse() {
  _thumbnail->Unload();
  UIRecyclableCell::PrepareForReuse();
}

}  // namespace Vaziza::UI
