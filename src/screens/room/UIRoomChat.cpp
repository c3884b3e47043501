/*
 * Connects the general chat of UIChat with an isometric room. A tip signal becomes a line of the
 * chat: the people are looked up among the players of the room, the text is put together, and a
 * ChatEvent goes out by the same signals by which others may listen. The remaining overrides
 * answer what the base class leaves open, such as how a message is reported or what a press on a
 * name does.
 */
#include "screens/room/UIRoomChat.h"

#include "commands/People.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/room.h"
#include "net/ISession.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "rooms/Settings.h"
#include "screens/chat/ChatHistory.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/IRoom.h"
#include "world/Room.h"
#include "world/RoomTip.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomChat, UIChat)

using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::IPlayer;

Ref<UIRoomChat> UIRoomChat::Instantiate(VirtualWorld::IRoom& room) {
  auto chat = UIView::Instantiate<UIRoomChat>();
  chat->SetRoom(&room);
  return chat;
}

void UIRoomChat::Bind() {
  UIChat::Bind();
  Listen<Signals::RoomTip>([this](auto& tip) { OnTip(tip); });
}

void UIRoomChat::ShowWorldControls(bool show, bool extendArea) {
  UIChat::ShowWorldControls(show, extendArea);
  _chatBarParent->SetDisplay(show);
}

// Tips of items that aren't currency are passed over here, as are those that come while the chat
// has no room.
void UIRoomChat::OnTip(const Signals::RoomTip& tip) {
  if (!Room() || !tip.Item->IsCurrency()) return;
  // Holds its own list of the players, taken once for both lookups. Players without a user are
  // skipped, and an unknown id gives null.
  auto find = [players = Room()->Players()](const std::string& id) -> IPlayer* {
    const auto found = std::ranges::find_if(players, [&](auto* player) { return player->User() && player->User()->Id == id; });
    return found == players.end() ? nullptr : *found;
  };
  auto* from = find(tip.SenderId);
  // Only a missing sender ends it here, since the line needs a name to stand under.
  if (!from) return Log::Warning("Not found sender or receiver for tip event");
  const auto amount = tip.Item->DisplayName(true);
  Signal::Dispatch(ChatEvent{.From = from,
                             .FromName = from->Name(),
                             .To = tip.IsForJar ? nullptr : find(tip.ReceiverId),
                             .Type = ChatMessageType::Tip,
                             .Message = tip.Message.empty()
                                            ? Strings::big_tip_amount.Format(amount)
                                            : Strings::big_tip_message_with_amount.Format(tip.Message, amount),
                             .ReceivedAt = Clock::Current().UtcNow()});
}

Ref<IReportSubject> UIRoomChat::CreateChatReportSubject(const std::string& userId, const std::string& message,
                                                        const std::string& roomId) {
  return ReportSubject::CreateVWMessageSubject(userId, message, roomId);
}

void UIRoomChat::OnUserClicked(const ChatHistoryMessage& line) { ScheduleCommand(OpenMiniProfile{line.From}); }

void UIRoomChat::OnJoinRoomClicked() {
  // Set before the request goes out, so that whoever handles it already finds the user willing to
  // be seen.
  Settings::HiddenSpectator.Set(false);
  if (!Room() || !Room()->Info()) return;
  Signal::Dispatch(Signals::JoinRoomRequest{std::make_shared<RoomAddress>(Room()->Info()->Address)});
}

void UIRoomChat::OnUnheard() {
  if (auto* rooms = RoomManager::Instance()) rooms->ReturnIfGone();
}

}  // namespace Vaziza::UI
