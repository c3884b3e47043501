#pragma once
#include "screens/inbox/messages/MessagePress.h"

namespace Vaziza::UI {

class UIMessageComposer;

// What the local user may do with a message.
struct MessageRights {
  bool Reply = false, React = false, Copy = false, Edit = false, Delete = false, Pin = false, Unpin = false,
       Report = false;

  static MessageRights Of(const Inbox::Message& message, const Inbox::Conversation* conversation);
};

// Offers all of it, beside the message. The context is what was said before, for reports.
void ShowMessageActions(const MessagePress& press, const Ref<Inbox::Conversation>& conversation,
                        UIMessageComposer& composer, std::vector<std::string> context);
void React(const Ref<Inbox::Message>& message, const std::string& reactionId);  // empty: lets the user choose one

}  // namespace Vaziza::UI
