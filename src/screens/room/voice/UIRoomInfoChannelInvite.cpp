/*
 * Opens a sheet for picking people, then sends the whole choice to the channel in one update. The
 * picker supplies the list's cells and also holds the choice, so the search, the add button and
 * the request all go through it. Open sets the channel right after instantiation, and the picker's
 * filter reads it when called, not when it is made.
 */
#include "screens/room/voice/UIRoomInfoChannelInvite.h"

#include "rooms/voice/IRoomChannelManager.h"
#include "screens/people/PeoplePicker.h"
#include "screens/room/RoomPopups.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomInfoChannelInvite, UIView)

void UIRoomInfoChannelInvite::Open(Ref<RoomChannel> channel) {
  auto view = UIView::Instantiate<UIRoomInfoChannelInvite>();
  view->_channel = std::move(channel);
  OpenRoomSheet(view, {.IsExpanded = true});
}

void UIRoomInfoChannelInvite::Bind() {
  _people = std::make_shared<PeoplePicker>(PeoplePicker::Rules{
      .IsListed = [this](auto& user) { return std::ranges::count(_channel->AllowedUserIds, user.Id) == 0; },
      .OnPick = [this] { _addButton->SetDisplay(!_people->Picked().empty()); }});
  _userCells->SetProvider(_people);
  _searchText->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto& change) {
    _people->Search(std::string(Trim(change.newValue)));
  }).Keep();
  // Nobody is picked yet, and OnPick has not run to hide the button.
  _addButton->SetDisplay(false);
  BindPress(*_addButton, [this] { AddUsers(); });
}

void UIRoomInfoChannelInvite::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _userCells->Collection()->ScrollView()}));
  _searchText->Focus();
}

void UIRoomInfoChannelInvite::AddUsers() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto& channels = Module::Get<IRoomChannelManager>();
    // The access policy goes along as it stands. If the update throws, the sheet stays open with
    // the choice in it.
    co_await channels.UpdateChannel(_channel->Id, _channel->AccessPolicy, _people->PickedIds(), {}, true);
    ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
