#pragma once
#include "commands/People.h"

// The ways into a call.
namespace Vaziza::UI {

void OpenVoiceCall(RouteToVoiceCall call);             // begins one if it names only a conversation
// Once they have been read; later at once. They close if this call ends meanwhile.
void AfterCallRules(std::function<void()> goOn, const std::string& callId = {});
bool IsInCallWithOthers();
// Before the user goes into a room: whose conversation is invited there, or an empty text. None: the user stays.
Task<std::optional<std::string>> AskCallToComeAlong(std::string roomName);

}  // namespace Vaziza::UI
