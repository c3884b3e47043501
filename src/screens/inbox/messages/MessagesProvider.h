#pragma once
#include "screens/inbox/messages/MessagePress.h"
#include "ui/lists/UICollectionAsyncProvider.h"

namespace Vaziza::UI {

// The messages of a conversation, the newest first. Those on their way are among them.
class MessagesProvider final : public UICollectionAsyncProvider<Ref<Inbox::Message>> {
 public:
  explicit MessagesProvider(MessagePressHandler onPress) : _onPress(std::move(onPress)) {}

  void SetConversation(Ref<Inbox::Conversation> conversation);  // none: there is nothing yet
  // New ones come to the beginning; what somebody reads further up stays where it is.
  void Show(const Ref<Inbox::Message>& message);
  void Replace(std::string_view id, const Ref<Inbox::Message>& message);
  void Remove(std::string_view id);
  void UpdateStreak();                    // it has changed, or the user has written
  void UpdateCalls();                     // one has begun or ended
  void Highlight(const std::string& id);  // empty: none
  Task<> CatchUp();                       // with what came while there was no connection

  // What was said until then, for those who look into a report.
  std::vector<std::string> ContextOf(const Inbox::Message& message) const;

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  std::string IdOf(const Ref<Inbox::Message>& message) const override;
  bool IsListed(const Ref<Inbox::Message>& message) const override;
  float EstimatedSizeForIndex(int) override { return 52; }
  Ref<UIView> AsyncCellForIndex(int index) override;
  Ref<UIView> EmptyCell() override;
  void BindCell(UIView& cell, int index) override;
  void OnItemUpdated(int index) override;
  void OnCellsInserted(int index, int count) override;

  const Inbox::Message* At(int index) const;
  std::string FindShown(const Inbox::Message& message) const;  // its id here
  int PlaceOf(const Inbox::Message& message) const;  // of one that has just come
  MessageLook LookOf(int index);
  Ref<Inbox::Message> StreakMessage() const;
  void InsertByTime(std::vector<Ref<Inbox::Message>>& messages, const Ref<Inbox::Message>& message, bool isLast) const;
  void Update(int index);

  const MessagePressHandler _onPress;
  Ref<Inbox::Conversation> _conversation;
  std::vector<Ref<User>> _people;                 // whom messages name by their ids
  std::unordered_set<std::string> _arrived;       // while somebody was looking: these begin no day
  std::string _highlighted;
  float _width = 0;  // of the list, when it was last seen
};

}  // namespace Vaziza::UI
