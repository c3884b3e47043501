#pragma once
#include "core/Module.h"
#include "social/inbox/MediaUpload.h"

namespace Vaziza::Inbox {

class Conversation;
struct MessageParts;

enum class InboxMediaAvailability : int32_t { Available, UnavailableIsMinor, UnavailableIsNotPremium };

// Sends photos, films and GIFs into conversations.
class InboxMediaManager final : public ModuleOf<InboxMediaManager> {
 public:
  InboxMediaAvailability CurrentAvailability() const;

  // For the message that brings it. The service keeps it: only its address is told.
  Task<MessageParts> RegisterGifAsync(Gif gif);
  // All in one message. The outbox tells how they fare.
  void Send(const Ref<Conversation>& conversation, std::vector<SelectedMedia> media);
};

}  // namespace Vaziza::Inbox
