/*
 * Ties commands about conversations, calls and emoji to the code that carries them out, so whoever
 * sends one needs to know only the command.
 */
#include "commands/People.h"
#include "core/Async.h"
#include "screens/calls/CallOpener.h"
#include "screens/inbox/ConversationOpener.h"
#include "screens/inbox/pickers/UIEmojiPicker.h"
#include "screens/main/CommandTable.h"

namespace Vaziza {

using UI::ConversationOpener;

COMMANDS(On<RouteToConversation>([](auto& command) {
           // The id is copied, as the command comes by reference and the task may run on after the
           // handler has returned.
           Async::Run([id = command.ConversationId] { return ConversationOpener::OpenById(id); });
         }),
         On<RouteToConversationWithUser>([](auto& command) {
           Async::Run([command] { return ConversationOpener::OpenWithUser(command); });
         }),
         On<OpenConversation>([](auto& command) {
           // The command holds its view weakly; once that is gone, nothing is opened.
           if (const auto view = command.View.lock()) {
             ConversationOpener::OpenWith(*view, {command.Receiver}, {command.InitialMessage, command.Popup, command.Disable,
                                                                      false, command.OnFinished});
           }
         }),
         On<OpenEmojiPicker>([](auto& command) { UI::UIEmojiPicker::Open(command.OnEmojiSelected); }),
         On<RouteToVoiceCall>([](auto& call) { UI::OpenVoiceCall(call); }))

}  // namespace Vaziza
