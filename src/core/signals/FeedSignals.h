/*
 * Plain data for changes of posts, comments and conversations, without logic. Some signals carry a
 * shared reference to the model, others no more than its id, so that a receiver has to find the
 * object by itself.
 */
#pragma once
#include "core/signals/Types.h"

// The feed and the inbox.
namespace Vaziza::Signals {

struct PostCreated {  // by the local user
  Ref<Vaziza::Post> Post;
};
struct PostUpdated {
  Ref<Vaziza::Post> Post;
};
// The signal does not say which of the two happened.
struct PostPinned {  // or unpinned
  Ref<Vaziza::Post> Post;
};
struct PostDeleted {
  Ref<Vaziza::Post> Post;
};
struct CommentCreated {
  Ref<Vaziza::Comment> Comment;
};
struct CommentUpdated {
  Ref<Vaziza::Comment> Comment;
};
struct CommentPinned {  // or unpinned
  Ref<Vaziza::Comment> Comment;
};
struct CommentDeleted {
  Ref<Vaziza::Comment> Comment;
};
struct FeedNotification {
  Ref<Vaziza::User> User;
  Ref<Vaziza::Post> Post;
  Ref<Vaziza::Comment> Comment;
  fbs::networking::socket::feed::FeedNotificationType Type;
};
struct PostNotInterestedSubmitted {
  std::string PostId;
};
struct ProfilePostHiddenStatusChanged {
  std::string PostId;
};
struct ScrollToBeginning {};  // lists of pinned creations

// Unless the sender asks for more, neither a forced refresh nor a scroll is wanted.
struct InvalidateConversations {
  bool ForceRefresh = false;
  bool ShouldScrollToBeginning = false;
};
struct ConversationDeleted {  // or left
  std::string ConversationId;
};
struct ConversationMembersChanged {
  Ref<Inbox::Conversation> Conversation;
};

}  // namespace Vaziza::Signals
