#pragma once
#include "core/OrderedSet.h"
#include "social/inbox/IInboxManager.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

// What lists of conversations have in their lines.
struct ConversationRow {
  Ref<Inbox::Conversation> Conversation{};  // none: the line that leads to the requests
  int RequestsCount = 0, UnreadRequestsCount = 0;
};

// Conversations of one kind, in which several can be chosen. The newest come first, and move there when something is
// said in them.
class ConversationsProvider final : public UICollectionSkeletonAsyncProvider<ConversationRow> {
 public:
  using Filter = Inbox::ConversationFilterType;

  explicit ConversationsProvider(Filter filter) : _filter(filter) {}

  std::function<void(const Ref<Inbox::Conversation>&)> OnOpen;
  std::function<void()> OnOpenRequests;
  std::function<void()> OnAllLoaded;     // no page is left
  std::function<void()> OnCountChanged;
  std::function<void()> OnChosenChanged;

  // While several are chosen a tap chooses a conversation, if there are two in it, and opens nothing.
  bool IsChoosing() const { return _isChoosing; }
  void SetChoosing(bool isChoosing);
  std::vector<std::string> Choices() const;
  std::vector<std::string> Chosen() const { return {_chosen.Items().begin(), _chosen.Items().end()}; }
  void ChooseAll();  // or none, if all are

  void RebindCells();  // times go on
  void Update(const Ref<Inbox::Conversation>& conversation);  // it has changed, or is new
  void Remove(const std::string& conversationId);

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const ConversationRow& row) const override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  void Bind(UIView& cell, int index) override;
  int TypeForCellAtIndex(int index) override { return Items()[index].Conversation ? 0 : 1; }
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 8; }
  Ref<UIView> EmptyCell() override;
  void OnPageInserted(bool replace, int cellsAdded, int pageIndex) override;
  void OnItemInserted(int index) override;
  void OnItemRemoved(int index) override;
  void OnLoadingFinished(bool success) override;

  Task<Ref<Inbox::Conversation>> FindCrewConversation();
  void Press(const Ref<Inbox::Conversation>& conversation);
  void ShowChosen();
  int PlaceOf(const ConversationRow& row) const;
  void CountRequests();
  Task<> FetchRequestsCount();

  const Filter _filter;
  bool _isChoosing = false, _requestsChanged = false;
  OrderedSet<std::string> _chosen;
  Ref<Inbox::Conversation> _crewConversation;
  std::string _crewId;  // whose that is
  Ref<AsyncContext> _counting;
};

}  // namespace Vaziza::UI
