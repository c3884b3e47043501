/*
 * Connects the commands for reporting, moderating and age checks with the screens that serve them.
 * Each report command wraps its target in a ReportSubject first, so one form serves them all.
 */
#include "commands/Account.h"
#include "commands/PopupCommands.h"
#include "commands/Posts.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "screens/main/CommandTable.h"
#include "screens/safety/AgePrompts.h"
#include "screens/safety/Moderate.h"
#include "screens/safety/Report.h"
#include "social/ReportSubject.h"

namespace Vaziza {

COMMANDS(On<ReportPost>([](auto& command) { OpenReport(ReportSubject::FromPost(*command.Post)); }),
         On<ReportComment>([](auto& command) { OpenReport(ReportSubject::FromComment(*command.Comment)); }),
         On<ReportUser>([](auto& command) {
           // Sent as a signal instead of being opened here, which leaves it to the listeners where
           // the report appears.
           Signal::Dispatch(Signals::OpenReport{ReportSubject::FromUser(*command.User)});
         }),
         On<ReportRoomUserVoice>([](auto& command) {
           OpenReport(ReportSubject::FromRoomVoicePlayer(*command.User, *command.RoomInfo));
         }),
         On<ReportWorldUserVoice>([](auto& command) {
           OpenReport(ReportSubject::FromWorldVoiceUser(*command.User, *command.WorldInfo));
         }),
         On<OpenRequires18PlusMenu>([](auto&) { Async::Run([] { return UI::UIRequires18PlusMenu::Open(); }); }),
         On<Moderate>([](auto& command) { ScheduleCommand(OpenFullscreen{.View = MakeModeration(command)}); }))

}  // namespace Vaziza
