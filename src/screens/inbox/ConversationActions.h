#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::Engine {
class VisualElement;
}
namespace Vaziza::Inbox {
class Conversation;
}

// What lists, conversations and their information offer to do with one. Each asks what it has to know, and tells how it
// went.
namespace Vaziza::UI {

void TellFailed();
void PinConversation(Ref<Inbox::Conversation> conversation, bool pin);
// Muting asks for how long, beside the origin.
void MuteConversation(Ref<Inbox::Conversation> conversation, bool mute, const Ref<Engine::VisualElement>& origin);
void DeleteConversation(Ref<Inbox::Conversation> conversation, bool ask);
// Several. The question counts them; tells whether they are gone.
Task<bool> DeleteConversations(std::vector<std::string> ids, LocalizedString question);
// A group. In a list the conversation goes from under one's finger, and the question says so.
void LeaveConversation(Ref<Inbox::Conversation> conversation, bool isInList);

}  // namespace Vaziza::UI
