/*
 * Shows the chat of a 3D world, with the scripts' layer above it and a countdown in slow mode. The
 * layer belongs to the world and moves from one chat view to the next, so it is taken over on
 * display and let go on disposal. The slow mode signal, the timer's ticks and Instantiate lead to
 * ShowSlowMode, which reads the ChatService afresh and starts or stops the timer.
 */
#include "screens/worlds/UIWorldChat.h"

#include "commands/AppCommandScheduler.h"
#include "commands/People.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/screens/worlds.h"
#include "rooms/RoomInfo.h"
#include "screens/chat/ChatHistory.h"
#include "scripting/WorldElements.h"
#include "social/ReportSubject.h"
#include "ui/texts/UILabel.h"
#include "world3d/ChatService.h"
#include "world3d/ChatSignals.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldChat, UIChat)

Ref<UIWorldChat> UIWorldChat::Instantiate(WorldRoom& room) {
  auto chat = UIView::Instantiate<UIWorldChat>();
  chat->_aboveChat->Add(room.Client().World().Part<Lua::WorldLayers>().aboveChat);
  chat->SetRoom(&room);
  // Comes after SetRoom, since the service is found through Room().
  chat->ShowSlowMode();
  return chat;
}

void UIWorldChat::Bind() {
  UIChat::Bind();
  SetPicking(Engine::PickingMode::Ignore);
  Listen<Signals::SlowModeChangedEvent>([this](auto&) { ShowSlowMode(); });
  _slowMode->SetDisplay(false);
  _ticks = _ticking.OnTick.Add([this] { ShowSlowMode(); });
}

// When the window turns, one chat takes the place of another: what scripts show goes on.
void UIWorldChat::OnDisplayBegin() {
  UIChat::OnDisplayBegin();
  auto* room = dynamic_cast<WorldRoom*>(Room());
  if (!room) return;
  const auto& above = room->Client().World().Part<Lua::WorldLayers>().aboveChat;
  // Adding the layer here takes it from the chat that held it, so this is done only when it stands
  // elsewhere.
  if (above->Parent() != _aboveChat.Get().get()) _aboveChat->Add(above);
}
void UIWorldChat::OnWillDispose() {
  // The layer has to leave before the view is disposed of: it is the world's, and another chat may
  // show it.
  _aboveChat->Clear();
  UIChat::OnWillDispose();
}

// What scripts show above the chat ends below the client's buttons at the top. In wide windows those are at the other end:
// a line of it has room beside them, above the emotes.
void UIWorldChat::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIChat::OnGeometryChanged(event);
  const auto panel = GetPanel();
  if (!panel) return;
  constexpr float buttons = 62;                        // and what is around them
  const float tabs = Screen::IsLandscape() ? 10 : 90;  // below the chat
  constexpr float line = 54;
  const float room = panel->GetScaledDisplayHeight() - Screen::SafeArea().Top - tabs - _chatContainer->Layout().height;
  // In landscape, a display of 400 with no safe area and a chat of 280 leaves a room of 110. Less
  // the buttons that is 48, so the line of 54 wins. In a room of 40 no line fits, and the height
  // becomes 0, not -22.
  const float least = Screen::IsLandscape() && room >= line ? line : 0;
  _aboveChat->Style().SetMaxHeight(std::max(room - buttons, least));
}

ChatService* UIWorldChat::Service() const {
  auto* room = dynamic_cast<WorldRoom*>(Room());
  return room ? &room->Client().World().Part<ChatService>() : nullptr;
}

void UIWorldChat::ShowSlowMode() {
  const auto* chat = Service();
  const bool isSlow = chat && chat->SlowModeEnabled();
  // Rounded up, so that 0.2 seconds left still count as 1 and the send button stays off until the
  // wait is over.
  const int seconds = isSlow ? int(std::ceil(chat->SlowModeTimeLeft())) : 0;
  _slowMode->SetDisplay(isSlow);
  _chatContainer->EnableInClassList("chat--waits", seconds > 0);
  SetSendButtonEnabled(seconds <= 0);
  // Ticks come through here too, so the timer is started only when slow mode begins.
  if (isSlow && !_isTicking) _ticking.Start();
  if (!isSlow) _ticking.Stop();
  _isTicking = isSlow;
  if (!isSlow) return;
  // 75 seconds read 1:15 and 5 seconds 0:05.
  if (seconds <= 0) _slowModeLabel->SetText(Strings::slow_mode_enabled);
  else if (seconds < 3600) _slowModeLabel->SetPrelocalizedText(fmt::format("{}:{:02}", seconds / 60, seconds % 60));
  else _slowModeLabel->SetPrelocalizedText(LocalizedValue::HoursMinutesSeconds(seconds).Value);
}

void UIWorldChat::ShowWorldControls(bool show, bool extendArea) {
  UIChat::ShowWorldControls(show, extendArea);
  _chatContainer->SetDisplay(show);
  EnableInClassList("world-chat--hidden", extendArea && !show);
}

Ref<IReportSubject> UIWorldChat::CreateChatReportSubject(const std::string& userId, const std::string& message,
                                                         const std::string& roomId) {
  return ReportSubject::CreateVWMessageSubject(userId, message, roomId);
}

void UIWorldChat::OnUserClicked(const ChatHistoryMessage& line) { ScheduleCommand(OpenMiniProfile{line.From}); }

void UIWorldChat::OnJoinRoomClicked() {
  if (!Room() || !Room()->Info()) return;
  Signal::Dispatch(Signals::JoinRoomRequest{std::make_shared<RoomAddress>(Room()->Info()->Address)});
}

}  // namespace Vaziza::UI
