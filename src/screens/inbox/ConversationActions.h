#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::Engine {
class VisualElement;
}
namespace Vaziza::Inbox {
class Conversation;
struct ConversationChange;
}

// What lists, conversations and their information offer to do with one. Each asks what it has to know, shows that one
// waits, and tells how it went.
namespace Vaziza::UI {

Connection ShowWaiting();  // over all of the screen: the page where it began may close meanwhile
void TellFailed();
Task<> ChangeConversation(Ref<Inbox::Conversation> conversation, Inbox::ConversationChange change);
void PinConversation(Ref<Inbox::Conversation> conversation, bool pin);
// Muting asks for how long, beside the origin.
void MuteConversation(Ref<Inbox::Conversation> conversation, bool mute, const Ref<Engine::VisualElement>& origin);
void DeleteConversation(Ref<Inbox::Conversation> conversation, bool ask);
// Several. The question counts them; tells whether they are gone.
Task<bool> DeleteConversations(std::vector<std::string> ids, LocalizedString question);
// A group. In a list the conversation goes from under one's finger, and the question says so.
void LeaveConversation(Ref<Inbox::Conversation> conversation, bool isInList);

}  // namespace Vaziza::UI
