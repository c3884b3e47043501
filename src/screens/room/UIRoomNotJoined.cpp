/*
 * Offers a way into a room while the user is in none. ShowWayBack reads the saved spot and fills
 * the view from it, once at the start and again when a join was canceled. The button then asks for
 * that same room through a signal, or leads home if there is no address.
 */
#include "screens/room/UIRoomNotJoined.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/room.h"
#include "net/Session.h"
#include "rooms/RoomManager.h"
#include "rooms/Settings.h"
#include "screens/room/widgets/UIWidgets.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomNotJoined, UIView)

void UIRoomNotJoined::Bind() {
  ShowWayBack();
  BindPress(*_jumpInButton, [this] {
    RunAsync([this](Ref<AsyncContext>) { return JumpIn(); }, {.modal = false});
  });
  BindPress(*_homeButton, [] { ScheduleCommand(RouteToHomeRoom()); });
}

void UIRoomNotJoined::ShowWayBack() {
  _reconnectInfo = Settings::ReconnectInfo.Get();
  // With nothing saved, an empty one stands in, so that picture, title and button all hide by the
  // same conditions.
  const auto room = _reconnectInfo.value_or(ReconnectInfo());
  _roomThumbnail->SetDisplay(!room.ThumbnailUrl.empty());
  _roomThumbnail->Load(room.ThumbnailUrl);
  // The thumbnail serves as background too when the room has no image of its own.
  _background->Load(room.ImageUrl.empty() ? room.ThumbnailUrl : room.ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  _titleLabel->Parent()->Parent()->SetDisplay(!room.RoomName.empty());  // or nobody knows where the saved spot is
  _jumpInButton->SetDisplay(room.Address.has_value());
  _titleLabel->SetEmojiPrelocalizedText(Strings::reconnect_to_room.Format(room.RoomName));
}

void UIRoomNotJoined::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RoomJoinCanceled>([this](auto&) { ShowWayBack(); });
  // While a room is loading this view may soon be gone, so nothing is fetched for it.
  if (!Module::Get<RoomManager>().IsLoading()) _widgets->Fetch(WidgetCategory::Home);
}

Task<> UIRoomNotJoined::JumpIn() {
  if (auto* session = Session::Instance()) co_await session->WaitForConnection();
  // Looked at only after the wait, during which a canceled join may have replaced the saved spot.
  if (!_reconnectInfo || !_reconnectInfo->Address) {
    ScheduleCommand(RouteToHomeRoom());
    co_return;
  }
  // Optional: without it the request carries null and only the address counts.
  const auto loading = _reconnectInfo->LoadingInfo();
  Signal::Dispatch(Signals::JoinRoomRequest{.Address = std::make_shared<RoomAddress>(*_reconnectInfo->Address),
                                            .LoadingInfo = loading ? std::make_shared<LoadingInfo>(*loading) : nullptr});
}

}  // namespace Vaziza::UI
