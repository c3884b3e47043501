#pragma once
#include "screens/feed/create/MediaAsset.h"
#include "screens/inbox/conversation/UIConversationActionsDrawer.h"

namespace Vaziza::Inbox {
class Conversation;
struct MessageParts;
}

namespace Vaziza::UI {

// What can be sent besides words: to a conversation, or to one that has not begun (none).
UIConversationActionsDrawer::States AttachmentsFor(const Inbox::Conversation* conversation, bool hasOneReceiver);

void TellMinor();     // why there are no photos and films for them
bool MayPickMedia();  // otherwise the user is told why not
void SendPickedMedia(const Ref<Inbox::Conversation>& conversation, const MediaAssets& assets);
std::optional<Inbox::MessageParts> InviteHere();  // to where the user is now; none: that is nowhere

}  // namespace Vaziza::UI
