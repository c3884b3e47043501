#pragma once
#include "core/OpenModule.h"
#include "social/IUniversalReactionManager.h"

namespace Vaziza {

class ISession;
class User;

// How many have reacted to a message with one emoji.
struct ReactionStatus {
  std::string ReactionId{};
  int32_t Count = 0;
  bool LocalUserReacted = false;
};

// Reactions with emojis, in conversations and rooms. An emoji's id are its code points: "2764-FE0F".
class UniversalReactionManager final : public OpenModuleOf<UniversalReactionManager, IUniversalReactionManager> {
 public:
  static constexpr int ReactionsLimit = 21;  // different ones on a message: then it is full

  // All reactions to the message, as they are now.
  Task<std::vector<ReactionStatus>> SetMessageReactionAsync(std::string messageId, std::string reactionId, bool set);

  struct Reactors {
    std::vector<Ref<User>> Users;
    bool HasMore;
  };
  Task<Reactors> GetMessageReactions(std::string messageId, std::string reactionId,
                                     std::optional<std::string> lastUserId = {});
  Task<> SendVWReaction(std::string reactionId, std::string userId, std::string roomId);

  std::vector<std::string> GetTopUsedEmojis(int count) const override;

 private:
  void ReactionSent(const std::string& emojiId);

  INJECT(ISession, _session);
};

}  // namespace Vaziza
