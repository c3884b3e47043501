/*
 * Keeps the user in the room at _address and shows how that is going: joining, the number of
 * people, or the reason for a failure with a button to try again. The address begins as the user's
 * home and changes through Go, which leaves the present room first; Join always goes to the
 * address last stored. A new session goes to the same address again.
 */
#include "screens/first/UIFirstRoom.h"

#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "l10n/Strings.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomManager.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/texts/UILabel.h"
#include "world2d/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFirstRoom, UIView)

void UIFirstRoom::Bind() {
  if (User::Local()) _address = RoomAddress::OfHome(User::Local()->Id);
  _people->SetDisplay(false);
  _joining->SetDisplay(false);
  _notJoined->SetDisplay(false);
  BindPress(*_tryAgain, [this] { Join(); });
}

void UIFirstRoom::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RoomCountsChanged>([this](auto& counts) {
    _people->SetDisplay(true);
    _count->SetPrelocalizedText(fmt::to_string(counts.AvatarCount));
  });
  ListenWhileDisplayed<Signals::RoomUnloaded>([this](auto&) { _people->SetDisplay(false); });
  ListenWhileDisplayed<Signals::SessionBegin>([this](auto&) { Go(_address); });  // a new one begins outside
  // Being displayed again must not join a second time, neither when in a room nor while a join is
  // still running.
  if (!RoomManager::Instance()->Room() && !IsRunningAsync()) Join();
}

// Taken by value because the SessionBegin listener passes _address itself; the copy keeps the move
// below from assigning the member to itself.
void UIFirstRoom::Go(RoomAddress address) {
  _address = std::move(address);
  RoomManager::Instance()->UnloadRoom(false);
  Join();
}

void UIFirstRoom::Join() {
  _joining->SetDisplay(true);
  // Hides the failure of an earlier attempt.
  _notJoined->SetDisplay(false);
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        try {
          co_await RoomManager::Instance()->JoinRoomAsync({.Address = _address});
        } catch (const RoomJoinException& error) {
          _reason->SetPrelocalizedText(error.Message());
          _notJoined->SetDisplay(true);
        }
      },
      {.modal = false, .disable = false, .callback = [this] { _joining->SetDisplay(false); }});
}

}  // namespace Vaziza::UI
