/*
 * Fills a newest-first list with one conversation: pages from the inbox manager, merged with what
 * the outbox still holds, what came during the fetch, and a streak row made here. Later changes go
 * through Show, Replace and Remove, which redraw the neighbours when a row comes, goes or moves,
 * since LookOf takes a row's date, time and grouping from the rows beside it. Show notes ids in
 * _arrived, and the first page reads that set to keep such rows through a refresh.
 */
#include "screens/inbox/messages/MessagesProvider.h"

#include <ranges>

#include "core/Dates.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "screens/inbox/messages/UIMessageCell.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

using Inbox::Message;
using Inbox::MessageType;
using Streaks::StreakStatus;
using std::chrono::minutes;

namespace {

// A streak row is grouped with whatever came before it. Others need the same known sender in the
// same clock minute, which is not the same as within sixty seconds: 10:04:01 and 10:04:59 go
// together, 10:04:59 and 10:05:00 do not.
bool GoesOn(const Message& message, const Message* before) {
  if (message.Type == MessageType::Streak) return true;
  if (!before || IsNote(*before) || message.RepliedMessage) return false;
  const bool isSameSender = !message.Sender.Id().empty() && message.Sender.Id() == before->Sender.Id();
  return isSameSender && std::chrono::floor<minutes>(message.Received) == std::chrono::floor<minutes>(before->Received);
}

}  // namespace

void MessagesProvider::SetConversation(Ref<Inbox::Conversation> conversation) {
  if (conversation == _conversation) return;
  _conversation = std::move(conversation);
  if (Cells()) RefreshNow();
}

// --- Pages

Task<MessagesProvider::Result> MessagesProvider::FetchPageAsync(PageRequest page) {
  if (!_conversation) co_return std::nullopt;
  auto found = co_await Module::Get<Inbox::IInboxManager>().GetMessagesAsync(_conversation->Id, page.Cursor);
  std::ranges::move(found.Members, std::back_inserter(_people));
  const bool isLast = found.LastMessageId.empty();
  auto& messages = found.Messages;
  // The outbox sees the first page before it is asked for what is pending, as the loop below does
  // not compare ids with the fetched messages.
  if (page.Index == 0) Module::Get<Inbox::Outbox>().TakeArrived(_conversation->Id, messages);
  for (auto& pending : std::views::reverse(Module::Get<Inbox::Outbox>().PendingIn(_conversation->Id))) {
    InsertByTime(messages, pending, isLast);
  }
  if (page.Index == 0) {  // what came while they were on their way
    for (auto& shown : std::views::reverse(Items())) {
      const bool isNew = !shown->IsLocallyGenerated && _arrived.contains(shown->Id) &&
                         std::ranges::find(messages, shown->Id, &Message::Id) == messages.end();
      if (isNew) InsertByTime(messages, shown, isLast);
    }
  }
  const auto streak = StreakMessage();
  // On the first page IndexOf may still find the row of the list that is being replaced, so it is
  // not asked. On later pages it keeps out a second streak row.
  if (streak && (page.Index == 0 || IndexOf(streak->Id) < 0)) InsertByTime(messages, streak, isLast);
  co_return PrefetchResult(std::move(messages), !isLast, found.LastMessageId);
}

// Only into the page that it belongs to: earlier ones come with the next.
void MessagesProvider::InsertByTime(std::vector<Ref<Message>>& messages, const Ref<Message>& message,
                                    bool isLast) const {
  // With 10:05 and 10:02 in the page, 10:03 goes between them, and another 10:02 goes ahead of the
  // one already there. 10:01 is older than both: it is appended on the last page and left out of
  // any other.
  const auto next = std::ranges::find_if(messages, [&](auto& other) { return message->Received >= other->Received; });
  if (next != messages.end() || isLast) messages.insert(next, message);
}

std::string MessagesProvider::IdOf(const Ref<Message>& message) const { return message->Id; }
bool MessagesProvider::IsListed(const Ref<Message>& message) const {
  return message->Type != MessageType::ContactFound || !message->Sender.IsLocal();
}

Task<> MessagesProvider::CatchUp() {
  if (!_conversation || !IsKnown()) co_return;
  auto newest = co_await Module::Get<Inbox::IInboxManager>().GetMessagesAsync(_conversation->Id);
  std::ranges::move(newest.Members, std::back_inserter(_people));
  // If none of the newest page is listed, messages in between may be missing, so all is fetched
  // again; an empty answer counts as such a gap too. Otherwise they go in from the oldest to the
  // newest, so that equal times keep their order.
  const bool isGap = std::ranges::none_of(newest.Messages, [this](auto& each) { return IndexOf(each->Id) >= 0; });
  if (isGap) Refresh();
  else for (auto& message : std::views::reverse(newest.Messages)) Replace(FindShown(*message), message);
}

// What the user did in a trade, and their tips, this device has told by itself, and with an id of its own.
std::string MessagesProvider::FindShown(const Message& message) const {
  const bool isTold = message.Type == MessageType::Trade || message.Type == MessageType::Tip;
  for (auto& shown : std::views::reverse(Items())) {
    if (!isTold || !message.Sender.IsLocal() || IndexOf(message.Id) >= 0) break;
    if (shown->IsLocallyGenerated && shown->Type == message.Type && shown->Content == message.Content) return shown->Id;
  }
  return message.Id;
}

// What only this device says, while it is so: that a streak has begun, or needs a message today.
Ref<Message> MessagesProvider::StreakMessage() const {
  const auto& streak = _conversation->StreakInfo;
  if (!streak || !streak->ShouldShowAsLocalStreakMessage()) return nullptr;
  const bool isKept = streak->Status == StreakStatus::AtRisk && !_conversation->IsLocalUserAtRisk();
  return isKept ? nullptr : std::make_shared<Message>(*streak);
}

void MessagesProvider::UpdateStreak() {
  if (!_conversation || !IsKnown()) return;
  const auto current = StreakMessage();
  // Relies on a streak message having the name of its status as its id. Rows of other statuses go
  // first; the current one stays where it is if it is listed already.
  for (auto status : fbs::streak::EnumValuesStreakStatus()) {
    const std::string id = EnumNameStreakStatus(status);
    if (!current || current->Id != id) Remove(id);
  }
  if (current && IndexOf(current->Id) < 0) Show(current);
}

void MessagesProvider::UpdateCalls() {
  for (size_t i = 0; i < Items().size(); ++i) {
    if (Items()[i]->Type == MessageType::VoiceCall) Update(int(i));
  }
}

// --- Changes

void MessagesProvider::Show(const Ref<Message>& message) {
  // Replace comes back here only for an id that is not listed, so the two cannot call each other
  // without end.
  if (IndexOf(message->Id) >= 0) return Replace(message->Id, message);
  if (!Cells() || !IsListed(message)) return;
  _arrived.insert(message->Id);
  auto& scrollView = *Cells()->Collection()->ScrollView();
  constexpr float tolerance = 4;
  const bool isReading = scrollView.Value() > tolerance;
  const int place = PlaceOf(*message);
  InsertItem(place, message);
  if (isReading) scrollView.AdjustScrollOffset(EstimatedSizeForIndex(place));  // the rest follows when it is measured
  // Both neighbours may look different now: a message at most five minutes older loses its time,
  // unless the new row is a streak. Update ignores the -1 that place 0 gives.
  Update(place - 1);
  Update(place + 1);
}

// After a lost connection answers may come before what others had said until then.
int MessagesProvider::PlaceOf(const Message& message) const {
  int place = 0;
  const bool tellsTime = message.Received > Clock::Utc();  // some ids don't
  if (message.IsLocallyGenerated || !tellsTime) return place;
  // Take a local row, then 10:05 and 10:01. A message of 10:03 passes the local row and 10:05 and
  // gets place 2. One of 10:06 passes only the local row, which does not count, and gets 0.
  for (int i = 0; At(i) && (At(i)->IsLocallyGenerated || At(i)->Received > message.Received); ++i) {
    if (!At(i)->IsLocallyGenerated) place = i + 1;
  }
  return place;
}

void MessagesProvider::Replace(std::string_view id, const Ref<Message>& message) {
  const int index = IndexOf(id);
  if (index < 0) return Show(message);
  if (id != message->Id && IndexOf(message->Id) >= 0) return Remove(id);  // it was told in another way, too
  // LookOf asks _arrived by id, so the new id must inherit the mark, or the row could suddenly
  // begin a day.
  if (_arrived.contains(std::string(id))) _arrived.insert(message->Id);
  // What was sent late stands where its time belongs: above what came meanwhile, below what is still on its way.
  int place = index;
  while (place > 0 && !Items()[size_t(place) - 1]->IsLocallyGenerated &&
         Items()[size_t(place) - 1]->Received < message->Received) {
    --place;
  }
  // Say the row is at 2, a 10:04 message at 1 and a local one at 0: coming back as 10:05 with a
  // new id, it moves to 1. Removing it leaves smaller indices as they were, so the place still
  // holds. With the same id the row stays put.
  if (id != message->Id && place < index) {
    Remove(id);
    InsertItem(place, message);
    Update(place - 1);
    return Update(place + 1);
  }
  UpdateItem(index, [&](const Ref<Message>&) { return message; });
}

void MessagesProvider::Remove(std::string_view id) {
  const int index = IndexOf(id);
  if (index < 0) return;
  RemoveItem(index);
  // After the removal, index is the older neighbour and index - 1 the newer one.
  Update(index - 1);
  Update(index);
}

void MessagesProvider::Highlight(const std::string& id) {
  for (auto& each : {std::exchange(_highlighted, id), id}) Update(IndexOf(each));
}

std::vector<std::string> MessagesProvider::ContextOf(const Message& message) const {
  constexpr size_t most = 10;
  const int index = IndexOf(message.Id);
  if (index < 0) return {message.FormattedSupportMessage()};  // pinned long ago
  std::vector<std::string> lines;
  for (size_t i = size_t(index); i < Items().size() && lines.size() < most; ++i) {
    lines.push_back(Items()[i]->FormattedSupportMessage());
  }
  return lines;
}

// --- Cells

const Message* MessagesProvider::At(int index) const {
  return index >= 0 && index < int(Items().size()) ? Items()[index].get() : nullptr;
}

MessageLook MessagesProvider::LookOf(int index) {
  const auto& message = *Items()[index];
  const auto *before = At(index + 1), *after = At(index - 1);
  constexpr minutes pause(5);
  if (const float width = Cells()->Collection()->Layout().width; width > 0) _width = width;  // another page may hide it
  const bool beginsDay = !before || LocalDate(before->Received) != LocalDate(message.Received);
  // The time stands at the end of a run: 10:00 shows none if 10:05 follows, but does if 10:06
  // follows. An arrived message gets no date, even as the first of its day.
  return {.Conversation = _conversation,
          .IsGrouped = GoesOn(message, before),
          .HasDate = beginsDay && !_arrived.contains(message.Id),
          .HasTime = !after || after->Type == MessageType::Streak || after->Received - message.Received > pause,
          .IsHighlighted = message.Id == _highlighted,
          .Width = _width};
}

Ref<UIView> MessagesProvider::AsyncCellForIndex(int) {
  auto cell = UIView::Instantiate<UIMessageCell>();
  cell->OnPress = _onPress;
  return cell;
}

Ref<UIView> MessagesProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::no_messages_yet); }

void MessagesProvider::BindCell(UIView& cell, int index) {
  UICollectionAsyncProvider::BindCell(cell, index);
  static_cast<UIMessageCell&>(cell).Show(Items()[index], LookOf(index));
}

void MessagesProvider::Update(int index) {
  if (At(index)) OnItemUpdated(index);
}

void MessagesProvider::OnItemUpdated(int index) {
  if (!Cells()) return;
  if (!Cells()->IsHierarchyDisplayed()) return RebuildCell(index);  // it has to be measured once it is seen again
  if (const auto cell = Cells()->GetVisibleCell(index)) BindCell(*cell, index);
  UpdateCellIgnoreVisibility(index);
}

// The last one of the page before was the oldest that was known.
void MessagesProvider::OnCellsInserted(int index, int) {
  // With 30 rows listed, row 29 was drawn as if it began a day. Once a page is inserted at 30, its
  // date and grouping can be told, and its size may change.
  if (const auto cell = Cells()->GetVisibleCell(index - 1)) {
    BindCell(*cell, index - 1);
    Cells()->UpdateCells(index - 1, 1);
  }
}

}  // namespace Vaziza::UI
