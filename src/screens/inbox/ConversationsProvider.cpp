/*
 * Fills the list of conversations page by page and keeps it in order as single ones change. For
 * joined conversations it adds two things to the first page: a row for the message requests and
 * the conversation of the user's crew. OrderOf ranks the rows both for the first sort and for
 * PlaceOf, by which Update and FetchRequestsCount later put rows in. While choosing is on, presses
 * change the set of chosen ids instead of opening anything, and the visible cells are bound again
 * to show it.
 */
#include "screens/inbox/ConversationsProvider.h"

#include "commands/People.h"
#include "core/Async.h"
#include "l10n/strings/screens/inbox.h"
#include "net/InBackground.h"
#include "screens/inbox/UIConversationCell.h"
#include "screens/inbox/UIMessageRequestsCell.h"
#include "social/Crew.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIEmptyState.h"

namespace Vaziza::UI {

using Inbox::Conversation;
using Inbox::ConversationType;

namespace {

// Alerts stand above the requests, those above all others. The newest comes first among equals. Who invites to a crew
// doesn't stand where one's own crew does.
std::pair<int, Clock::Utc> OrderOf(const ConversationRow& row) {
  if (!row.Conversation) return {1, {}};
  const bool isInvite = row.Conversation->Type == ConversationType::CrewInvite && !row.Conversation->IsPinnedAlert();
  const int order = isInvite ? (row.Conversation->IsPinned ? 2 : 3) : row.Conversation->Order();
  const auto& last = row.Conversation->LastMessage;
  // Order 0 stays in front and the others move up by one, which leaves 1 to the requests. So an
  // order of 1 becomes 2, a pinned invite gets 3 and any other invite 4.
  return {order == 0 ? 0 : order + 1, last ? last->Received : Clock::Utc()};
}

}  // namespace

Task<ConversationsProvider::Result> ConversationsProvider::FetchPageAsync(PageRequest page) {
  const auto found = co_await Module::Get<Inbox::IInboxManager>().GetConversationsAsync(_filter, page.Cursor);
  std::vector<ConversationRow> rows;
  // Only the first page gets the extra rows, as later ones would repeat them.
  if (_filter == Filter::AllJoined && page.Index == 0) {
    if (found.UnjoinedCount > 0) rows.push_back({nullptr, found.UnjoinedCount, found.UnreadUnjoinedCount});
    const auto crew = co_await FindCrewConversation();
    // Without this check, a crew conversation that the servers already sent on this page would
    // stand there twice.
    const bool isListed = crew && std::ranges::count(found.Conversations, crew->Id, &Conversation::Id) > 0;
    if (crew && !isListed) rows.push_back({crew});
  }
  for (auto& conversation : found.Conversations) rows.push_back({conversation});
  // Only the rank is compared, and the stable sort keeps the order of the servers within a rank.
  // Ranks 2, 1, 2, 0 become 0, 1, 2, 2, with the two 2s as they came.
  if (_filter == Filter::AllJoined) std::ranges::stable_sort(rows, {}, [](auto& row) { return OrderOf(row).first; });
  const auto& all = found.Conversations;
  // The cursor comes from the last conversation that the servers sent, not from the sorted rows,
  // whose last may be a different one. An empty page ends the list.
  co_return PrefetchResult(std::move(rows), !all.empty(), all.empty() ? "" : all.back()->Id);
}

// It may be far down in the list of the servers, and is never there for those who have just joined.
Task<Ref<Conversation>> ConversationsProvider::FindCrewConversation() {
  const auto crew = User::Local() ? User::Local()->Crew : nullptr;
  if (!crew) co_return nullptr;
  // Asked once for each crew and then remembered. A changed crew leads to a new request, and so
  // does an earlier answer of null.
  if (!_crewConversation || _crewId != crew->Id) {
    _crewConversation = co_await Module::Get<Inbox::IInboxManager>().FindCrewConversationAsync(crew->Id);
    _crewId = crew->Id;
  }
  co_return _crewConversation;
}

// The requests have no conversation, so a fixed id stands for them. FetchRequestsCount looks the
// row up by the same word.
std::string ConversationsProvider::IdOf(const ConversationRow& row) const {
  return row.Conversation ? row.Conversation->Id : "requests";
}

// --- Lines

Ref<UIView> ConversationsProvider::AsyncCellForIndex(int index) {
  if (!Items()[index].Conversation) {
    auto cell = UIView::Instantiate<UIMessageRequestsCell>();
    BindPress(*cell, [this] { if (!_isChoosing && OnOpenRequests) OnOpenRequests(); },
              {.effect = PressEffect::Highlight});
    return cell;
  }
  auto cell = UIView::Instantiate<UIConversationCell>();
  cell->OnPress = [this](auto& conversation) { Press(conversation); };
  // A cell can be bound to another conversation later, so it is asked for its current one at the
  // press. While choosing, a press on the user counts as one on the whole line.
  cell->OnUserPress = [this, cell = cell.get()](auto& user) {
    if (_isChoosing) Press(cell->Conversation());
    else ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false});
  };
  cell->OnCrewPress = [this](auto& crew) {
    if (!_isChoosing) ScheduleCommand(RouteToCrewProfile{crew});
  };
  return cell;
}

void ConversationsProvider::Bind(UIView& cell, int index) {
  const auto& row = Items()[index];
  if (row.Conversation) {
    static_cast<UIConversationCell&>(cell).BindConversation(row.Conversation, _chosen.Contains(row.Conversation->Id));
  } else {
    static_cast<UIMessageRequestsCell&>(cell).Show(row.RequestsCount, row.UnreadRequestsCount);
  }
}

void ConversationsProvider::RebindCells() {
  if (!Cells()) return;
  // Goes over a copy, so that binding can't upset the loop if it changes which cells are visible.
  for (auto& [cell, index] : std::vector(Cells()->VisibleCells())) BindCell(*cell, index);
}

Ref<UIView> ConversationsProvider::SkeletonCell() { return UIView::Instantiate<UIConversationSkeletonCell>(); }
Ref<UIView> ConversationsProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::no_messages_yet); }

// Here and in the next two methods the base class goes first, so that whoever listens to
// OnCountChanged finds the change already handled.
void ConversationsProvider::OnPageInserted(bool replace, int cellsAdded, int pageIndex) {
  UICollectionSkeletonAsyncProvider::OnPageInserted(replace, cellsAdded, pageIndex);
  if (OnCountChanged) OnCountChanged();
}
void ConversationsProvider::OnItemInserted(int index) {
  UICollectionSkeletonAsyncProvider::OnItemInserted(index);
  if (OnCountChanged) OnCountChanged();
}
void ConversationsProvider::OnItemRemoved(int index) {
  UICollectionSkeletonAsyncProvider::OnItemRemoved(index);
  if (OnCountChanged) OnCountChanged();
}

void ConversationsProvider::OnLoadingFinished(bool success) {
  UICollectionSkeletonAsyncProvider::OnLoadingFinished(success);
  if (success && IsDone() && OnAllLoaded) OnAllLoaded();
}

// --- Choosing

void ConversationsProvider::Press(const Ref<Conversation>& conversation) {
  if (!_isChoosing) {
    if (OnOpen) OnOpen(conversation);
    return;
  }
  // Only direct conversations can be chosen. Choices has the same rule, and ChooseAll relies on
  // that when it compares counts.
  if (conversation->Type != ConversationType::Direct) return;
  if (_chosen.Contains(conversation->Id)) _chosen.Remove(conversation->Id);
  else _chosen.Add(conversation->Id);
  ShowChosen();
}

void ConversationsProvider::ShowChosen() {
  RebindCells();
  if (OnChosenChanged) OnChosenChanged();
}

// The choice starts empty both when choosing begins and when it ends.
void ConversationsProvider::SetChoosing(bool isChoosing) {
  _isChoosing = isChoosing;
  _chosen.Clear();
  ShowChosen();
}

std::vector<std::string> ConversationsProvider::Choices() const {
  std::vector<std::string> all;
  for (auto& row : Items()) {
    if (row.Conversation && row.Conversation->Type == ConversationType::Direct) all.push_back(row.Conversation->Id);
  }
  return all;
}

void ConversationsProvider::ChooseAll() {
  const auto all = Choices();
  // With three direct conversations loaded, three chosen ones are all cleared, while two or none
  // lead to all three being chosen. Those on pages not loaded yet don't count.
  const bool areAllChosen = _chosen.Count() == int(all.size());
  _chosen.Clear();
  if (!areAllChosen) std::ranges::for_each(all, [this](auto& id) { _chosen.Add(id); });
  ShowChosen();
}

// --- Changes

int ConversationsProvider::PlaceOf(const ConversationRow& row) const {
  const auto order = OrderOf(row);
  const auto next = std::ranges::find_if(Items(), [&](auto& other) {
    const auto otherOrder = OrderOf(other);
    return other.Conversation != row.Conversation &&
           (otherOrder.first > order.first || (otherOrder.first == order.first && otherOrder.second < order.second));
  });
  return int(next - Items().begin());
}

// What changed may be a request, or have been one until now. How many there are is known to the servers alone.
void ConversationsProvider::CountRequests() {
  // The flag is set even while a count is running, and that count then goes round once more.
  // Several changes during one request thus lead to a single further one.
  _requestsChanged = _filter == Filter::AllJoined;
  if (!_requestsChanged || (_counting && !_counting->IsCompleted())) return;
  _counting = Async::Run([this, self = shared_from_this()] {
    return InBackground("ConversationsProvider.CountRequests", FetchRequestsCount());
  });
}

Task<> ConversationsProvider::FetchRequestsCount() {
  // The flag is cleared before the request, so a change that comes during the wait sets it again
  // and isn't lost.
  while (std::exchange(_requestsChanged, false)) {
    const auto found = co_await Module::Get<Inbox::IInboxManager>().GetConversationsAsync(_filter, "");
    // Looked up after the wait, because rows may have moved meanwhile. A count of zero removes the
    // row, an existing row is updated, and a missing one is inserted only if the list is known.
    const int index = IndexOf("requests");
    const ConversationRow row{nullptr, found.UnjoinedCount, found.UnreadUnjoinedCount};
    if (found.UnjoinedCount == 0 && index >= 0) RemoveItem(index);
    else if (index >= 0) UpdateItem(index, [&](auto) { return row; });
    else if (found.UnjoinedCount > 0 && IsKnown()) InsertItem(PlaceOf(row), row);
    RebindCells();
  }
}

void ConversationsProvider::Update(const Ref<Conversation>& conversation) {
  if (!IsKnown()) return;
  if (IndexOf(conversation->Id) < 0) CountRequests();
  const ConversationRow row{conversation};
  const int index = IndexOf(conversation->Id), place = PlaceOf(row);
  if (index < 0) {
    // A conversation that isn't listed is inserted only under the filter that fits its IsJoined.
    // Under other filters, only those already there are moved or redrawn.
    const bool belongsHere = _filter == (conversation->IsJoined ? Filter::AllJoined : Filter::Unjoined);
    // At the very end of a list with more pages to come, the row is left out, as it may belong
    // further down among those not loaded.
    const bool isOnLaterPage = place == int(Items().size()) && !IsDone();
    if (belongsHere && !isOnLaterPage) InsertItem(place, row);
  } else if (place != index && place != index + 1) {
    // Taking the row out shifts those behind it by one: from index 2 to place 5 it moves to 4, but
    // from 5 to place 2 it moves to 2. Places 2 and 3 both mean that a row at index 2 already
    // stands right and only needs redrawing.
    MoveItem(index, place > index ? place - 1 : place);
  } else {
    RebindCells();
  }
}

void ConversationsProvider::Remove(const std::string& conversationId) {
  // Dropped from the choice even if it isn't listed, since a leftover id would upset the count in
  // ChooseAll.
  _chosen.Remove(conversationId);
  if (OnChosenChanged) OnChosenChanged();
  if (!RemoveItem(conversationId) && IsKnown()) CountRequests();
}

}  // namespace Vaziza::UI
