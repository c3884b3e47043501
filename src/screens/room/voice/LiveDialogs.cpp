/*
 * Holds the dialogs with which a live session is started, extended and ended, and the sheet that
 * leads to the last two. Each dialog asks first, sends its request to the channel manager only
 * after a yes, and schedules a toast only if the request succeeds. The dialogs are coroutines, so
 * whatever they need is looked up while they run and not when the sheet is built.
 */
#include "screens/room/voice/LiveDialogs.h"

#include "commands/Places.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "l10n/strings/screens/room/voice.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "screens/room/RoomPopups.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UICountdownLabel.h"

namespace Vaziza::UI {

using Menu = UIGenericMenu;

namespace {

Task<> AskToExtend() {
  auto& channels = Module::Get<IRoomChannelManager>();
  const auto channel = channels.JoinedChannel();
  const bool isLive = channel && channel->IsLiveBroadcast();
  auto timeLeft = Engine::Make<UICountdownLabel>();
  // If the channel is not live or its end is unknown, the present moment stands in, and the label
  // has no time left to show. The label counts on while the question is open.
  timeLeft->Start({.End = isLive && channel->EndsAt ? *channel->EndsAt : Clock::Current().UtcNow(), .Text = [](int seconds) {
    return Strings::room_voice_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
  }});
  if (!co_await Menu::Confirm({.Title = Strings::extend_live_session,
                               .Icon = Menu::IconType::LiveBroadcast,
                               .Content = timeLeft,
                               .Buttons = {{.Type = Menu::ButtonType::Live25, .Text = Strings::add_one_hour},
                                           Menu::Button::Cancel()}})) {
    // Cancelled: nothing has been sent yet.
    co_return;
  }
  // The length of the extension is not passed along; the hour is only named in the button's text.
  if (co_await channels.ExtendLiveBroadcastTimeAsync()) {
    ScheduleCommand(ShowLiveSessionToast{Strings::live_session_extended});
  }
}

// Asks once more although the sheet's entry was already pressed, since the session ends for
// everybody in the room.
Task<> AskToEnd() {
  if (!co_await Menu::Confirm({.Title = Strings::end_live_session_now,
                               .Icon = Menu::IconType::Destructive,
                               .Content = Engine::Make<UILabel>(Strings::this_will_end_the_live_session),
                               .Buttons = {{.Type = Menu::ButtonType::Destructive, .Text = Strings::end_live_session},
                                           Menu::Button::Cancel()}})) {
    co_return;
  }
  if (co_await Module::Get<IRoomChannelManager>().EndLiveAsync()) {
    ScheduleCommand(ShowLiveSessionToast{Strings::live_session_ended});
  }
}

}  // namespace

Task<> AskToGoLive() {
  if (!co_await Menu::Confirm({.Title = Strings::go_live,
                               .Icon = Menu::IconType::LiveBroadcast,
                               .Content = Engine::Make<UILabel>(Strings::room_will_go_live_for_one_hour),
                               .Buttons = {{.Type = Menu::ButtonType::Live25, .Text = Strings::go_live_for_one_hour},
                                           Menu::Button::Cancel()}})) {
    co_return;
  }
  // Starting uses the same request as extending in AskToExtend; only the texts and the toast
  // differ.
  if (co_await Module::Get<IRoomChannelManager>().ExtendLiveBroadcastTimeAsync()) {
    ScheduleCommand(ShowLiveSessionToast{Strings::live_session_started});
  }
}

void ShowLiveActions(const Ref<Engine::VisualElement>& origin) {
  using Button = UIActionSheet::Button;
  // The actions capture nothing, so they do not depend on this function's locals or on the sheet
  // still being there.
  const Button extend{.Icon = "icon-live-extend", .Title = Strings::extend_live_session,
                      .Action = [] { Async::Run(AskToExtend); }};
  const Button sound{.Icon = "icon-sound-settings", .Title = Strings::sound_settings,
                     .Action = [] { ScheduleCommand(OpenSoundSettings()); }, .HasArrow = true};
  const Button end{.Icon = "icon-voice", .Title = Strings::end_live_session,
                   .Type = UIActionSheet::ButtonType::Destructive, .Action = [] { Async::Run(AskToEnd); }};
  // Read once, when the sheet opens. Those who manage the broadcast get three groups, extend,
  // sound and end, with the destructive entry last and apart; everybody else gets the sound
  // settings alone.
  const bool canManage = Module::Get<IRoomChannelManager>().CanManageLiveBroadcast();
  if (canManage) OpenRoomActions({.Categories = {{{extend}}, {{sound}}, {{end}}}}, origin);
  else OpenRoomActions({.Categories = {{{sound}}}}, origin);
}

}  // namespace Vaziza::UI
