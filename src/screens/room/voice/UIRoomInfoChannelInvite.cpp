#include "screens/room/voice/UIRoomInfoChannelInvite.h"

#include "l10n/Strings.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/inbox/UIPickUserCell.h"
#include "screens/room/RoomPopups.h"
#include "social/User.h"
#include "social/UserLists.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionSearchProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoChannelInvite, UIView)

class ChannelInviteProvider final : public UICollectionSearchProvider<Ref<User>> {
 public:
  explicit ChannelInviteProvider(UIRoomInfoChannelInvite& sheet) : _sheet(sheet) {}

 private:
  Task<Result> SearchPageAsync(std::string text, PageRequest page) override {
    const auto found = co_await SearchUsersAsync(text, page.Index);
    std::vector<Ref<User>> users;
    for (auto& status : found.SearchResult) users.push_back(status.User);
    co_return PrefetchResult(std::move(users), found.HasMore);
  }
  bool IsListed(const Ref<User>& user) const override {
    return std::ranges::find(_sheet._channel->AllowedUserIds, user->Id) == _sheet._channel->AllowedUserIds.end();
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIPickUserCell>(); }
  Ref<UIView> EmptyCell() override {
    return Text().empty() ? nullptr : UIEmptyState::Instantiate(Strings::no_matching_results);
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionSearchProvider::BindCell(cell, index);
    const auto user = Items()[index];
    static_cast<UIPickUserCell&>(cell).Show(user, _sheet._selectedUsers.contains(user),
                                            [this, user] { _sheet.OnUserSelected(user); });
  }

  UIRoomInfoChannelInvite& _sheet;
};

void UIRoomInfoChannelInvite::Open(Ref<RoomChannel> channel) {
  auto view = UIView::Instantiate<UIRoomInfoChannelInvite>();
  view->_channel = std::move(channel);
  OpenRoomSheet(view, {.IsExpanded = true});
}

void UIRoomInfoChannelInvite::Bind() {
  _provider = std::make_shared<ChannelInviteProvider>(*this);
  _userCells->SetProvider(_provider);
  _searchText->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    _provider->Search(std::string(Trim(change.newValue)));
  }).Keep();
  _addButton->SetDisplay(false);
  BindPress(*_addButton, [this] { AddUsers(); });
}

void UIRoomInfoChannelInvite::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _userCells->Collection()->ScrollView()}));
  _searchText->Focus();
}

void UIRoomInfoChannelInvite::OnUserSelected(const Ref<User>& user) {
  if (!_selectedUsers.erase(user)) _selectedUsers.insert(user);
  _addButton->SetDisplay(!_selectedUsers.empty());
  _provider->RebindCells();
}

void UIRoomInfoChannelInvite::AddUsers() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    std::vector<std::string> ids;
    for (auto& user : _selectedUsers) ids.push_back(user->Id);
    auto& channels = Module::Get<IRoomChannelManager>();
    co_await channels.UpdateChannel(_channel->Id, _channel->AccessPolicy, std::move(ids), {}, true);
    ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
