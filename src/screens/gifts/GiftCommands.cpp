/*
 * Connects three gift commands to their pages: picking a gift for a user, sending a chosen
 * container, and exchanging what gifts held. Each handler builds its page from the command's
 * fields and schedules it to open fullscreen.
 */
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "screens/gifts/UIGiftExchange.h"
#include "screens/gifts/UIGiftPicker.h"
#include "screens/gifts/UISendGift.h"
#include "screens/main/CommandTable.h"

namespace Vaziza {

COMMANDS(On<RouteToGiftPicker>([](auto& command) {
           ScheduleCommand(OpenFullscreen{.View = UI::UIGiftPicker::Instantiate(command.UserId)});
         }),
         On<OpenSendGift>([](auto& command) {
           ScheduleCommand(OpenFullscreen{.View = UI::UISendGift::Instantiate(command.UserId, command.Container)});
         }),
         On<OpenGiftExchange>([](auto& command) {
           ScheduleCommand(OpenFullscreen{.View = UI::UIGiftExchange::Instantiate(command.Giftables)});
         }))

}  // namespace Vaziza
