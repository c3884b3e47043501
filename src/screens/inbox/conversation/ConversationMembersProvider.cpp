/*
 * Lists the people of a conversation without the local user: the first page brings the members,
 * and for a crew each page can add people who are invited but have not answered.
 */
#include "screens/inbox/conversation/ConversationMembersProvider.h"

#include "screens/inbox/conversation/UIConversationInfoUserCell.h"
#include "social/CrewRecords.h"
#include "social/ICrewManager.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/inbox/Conversation.h"

namespace Vaziza::UI {

std::vector<std::string> ConversationMembersProvider::UserIdsOf(const Inbox::Conversation& conversation) {
  auto ids = conversation.MemberIds;
  // With members a, b, c and c invited, a crew yields a and b, as FetchPageAsync gets the invited
  // separately; other types get c back from InvitedIds.
  std::erase_if(ids, [&](auto& id) { return conversation.IsInvited(id); });
  if (conversation.Type != Inbox::ConversationType::Crew) {
    std::ranges::copy(conversation.InvitedIds, std::back_inserter(ids));
  }
  return ids;
}

// Whoever may invite to a crew sees also those who have not answered.
Task<ConversationMembersProvider::Result> ConversationMembersProvider::FetchPageAsync(PageRequest page) {
  std::vector<Ref<User>> users, invited;
  if (page.Index == 0) users = co_await Module::Get<UserManager>().GetBatchUsers(UserIdsOf(*_conversation));
  auto* crews = Module::TryGet<ICrewManager>();
  if (crews && _conversation->Crew && User::Local() && CanInvite(User::Local()->CrewRank)) {
    invited = co_await crews->GetInvitedUsers(_conversation->Crew->Id, page.Cursor);
  }
  for (auto& user : invited) {
    // Noted in the conversation, which BindCell hands to the cells.
    if (!_conversation->IsInvited(user->Id)) _conversation->InvitedIds.push_back(user->Id);
    users.push_back(user);
  }
  std::erase_if(users, [](auto& user) { return user->IsLocal(); });
  // Paging goes on until no invited come. The cursor is taken from them, not from users, which has
  // been filtered.
  co_return PrefetchResult(std::move(users), !invited.empty(), invited.empty() ? "" : invited.back()->Id);
}

std::string ConversationMembersProvider::IdOf(const Ref<User>& user) const { return user->Id; }
Ref<UIView> ConversationMembersProvider::AsyncCellForIndex(int) {
  return UIView::Instantiate<UIConversationInfoUserCell>();
}
void ConversationMembersProvider::BindCell(UIView& cell, int index) {
  UICollectionAsyncProvider::BindCell(cell, index);
  // The handler copies the user, as an index could point to somebody else later.
  static_cast<UIConversationInfoUserCell&>(cell).Show(
      Items()[index], *_conversation,
      [onOptions = _onOptions, user = Items()[index]](auto& origin) { onOptions(user, origin); });
}

}  // namespace Vaziza::UI
