#pragma once
#include "ui/lists/UICollectionAsyncProvider.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

// All who belong to a conversation, but for the local user. Those who were only invited come last.
class ConversationMembersProvider final : public UICollectionAsyncProvider<Ref<User>> {
 public:
  using OnOptions = std::function<void(const Ref<User>& user, const Ref<Engine::VisualElement>& origin)>;
  ConversationMembersProvider(Ref<Inbox::Conversation> conversation, OnOptions onOptions)
      : _conversation(std::move(conversation)), _onOptions(std::move(onOptions)) {}

  static std::vector<std::string> UserIdsOf(const Inbox::Conversation& conversation);

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const Ref<User>& user) const override;
  Ref<UIView> AsyncCellForIndex(int) override;
  void BindCell(UIView& cell, int index) override;

  const Ref<Inbox::Conversation> _conversation;
  const OnOptions _onOptions;
};

}  // namespace Vaziza::UI
