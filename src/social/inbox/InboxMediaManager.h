#pragma once
#include "core/Module.h"
#include "social/inbox/MediaUpload.h"

namespace Vaziza::Inbox {

class Conversation;
class IInboxManager;
class Message;

enum class InboxMediaAvailability : int32_t { Available, UnavailableIsMinor, UnavailableIsNotPremium };

// Sends photos, films and GIFs into conversations.
class InboxMediaManager final : public ModuleOf<InboxMediaManager> {
 public:
  InboxMediaAvailability CurrentAvailability() const;

  // The service keeps it: only its address is told.
  Task<Ref<Message>> SendGifAsync(std::string conversationId, Gif gif);
  // All in one message, which is shown as soon as the servers have given places to the files. From then on it is the
  // outbox that tells how they fare.
  Task<> SendAsync(Ref<Conversation> conversation, std::vector<SelectedMedia> media);

 private:
  using Requests = std::vector<MessageMediaRequest>;
  using Tasks = std::vector<Ref<PendingMediaUploadTask>>;
  Task<Tasks> RegisterAsync(Requests requests);

  INJECT(IInboxManager, _inbox);
};

}  // namespace Vaziza::Inbox
