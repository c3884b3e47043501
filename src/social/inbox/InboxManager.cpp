/*
 * Keeps the conversations and messages in use in step with the servers. Pushes arrive through the
 * listeners set at load, answers through the request methods. Both hand conversation records to
 * Take, which updates the one object known for an id, and the rest of the program learns of it by
 * signals. Edited or deleted messages go through OnMessageChanged, which puts them wherever a
 * known conversation shows them. The two maps hold weak references, so an entry is of use only
 * while somebody holds its object. Many of the requests run under a key in _changes, and local
 * state is touched only after the answer has come.
 */
#include "social/inbox/InboxManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "analytics/RoomVisits.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "items/AskServer.h"
#include "l10n/strings/social/inbox.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "social/CrewRecords.h"
#include "social/ILocalUser.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Trades.h"
#include "social/inbox/VoiceCall.h"

namespace Vaziza::Inbox {

namespace inbox = fbs::networking::socket::inbox;
namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

MODULE_CLASS(InboxManager)

namespace {

// Locks every weak entry into a list of its own. Callers dispatch signals while they go through
// it, and a listener that leads to Take may add to the map, which would upset a loop over the map
// itself.
Conversations Held(const auto& known) {  // by whoever shows them
  Conversations held;
  for (auto& [id, weak] : known) {
    if (auto conversation = weak.lock()) held.push_back(std::move(conversation));
  }
  return held;
}

std::optional<std::string_view> UnlessEmpty(const std::string& text) {
  return text.empty() ? std::nullopt : std::optional<std::string_view>(text);
}

// One event tells one thing: who came or went ranks before who was promoted or demoted. One member
// added and two removed gives added = true; only removals give added = false; only demotions give
// promoted = false. The member count is the one after the change, as the caller has taken in the
// answer by then.
void ReportMembersUpdated(const Conversation& conversation, const ConversationChange& change) {
  Analytics::ModifiedDMGroupMember event{std::string(AnalyticsName(conversation.Type)),
                                         int(conversation.MemberIds.size()), conversation.Id};
  if (!change.AddedMemberIds.empty() || !change.RemovedMemberIds.empty()) event.added = !change.AddedMemberIds.empty();
  else event.promoted = !change.PromotedAdminIds.empty();
  Analytics::Log(event);
}

}  // namespace

Task<> InboxManager::LoadAsync(Ref<AsyncContext>) {
  // The push type is deduced from the handler's parameter, so a line below needs only the
  // handler's name. The handler gets the content of the push, not the message around it.
  auto listen = [this]<class Push>(void (InboxManager::*take)(const Push& push)) {
    ListenWhileLoaded<ServerMessage<Push>>([this, take](auto& push) { Guarded([&] { (this->*take)(*push.Content); }); });
  };
  listen(&InboxManager::OnNewMessage);
  listen(&InboxManager::OnTradeUpdated);
  listen(&InboxManager::OnMessageUpdated);
  listen(&InboxManager::OnPinsChanged);
  listen(&InboxManager::OnStreakUpdated);
  // Of several gifts in one push the first alone is announced: three gifts make one NewGift. An
  // empty or absent list announces nothing.
  ListenWhileLoaded<ServerMessage<inbox::NewGiftsEvent>>([](auto& push) {
    const auto* gifts = push.Content->gifts();
    if (gifts && gifts->size() > 0) Signal::Dispatch(Signals::NewGift{std::make_shared<const Gift>(*gifts->Get(0))});
  });
  ListenWhileLoaded<Signals::VoiceCallUpdated>([this](auto& update) {
    const auto conversation = FindKnown(update.Call->ConversationId);
    if (!conversation) return;
    // A reference into the conversation, so the exchange below writes the new id straight into it.
    auto& active = conversation->ActiveVoiceCallId;
    // Two may be under way. Then it is the one that the servers name, unless the user is in the other.
    const bool isOther = !active.empty() && active != update.Call->Id;
    // An ended call never counts as the user's own. With "a" active, the end of "b" is therefore
    // ignored, while a running "b" that the user has joined takes the place of "a".
    const bool isOwn = !update.Call->HasEnded() && User::Local() && update.Call->HasParticipant(User::Local()->Id);
    if (isOther && !isOwn) return;
    const std::string now = update.Call->HasEnded() ? "" : update.Call->Id;
    // An end leaves the id empty. Updates that change nothing, such as another participant joining
    // the active call, send no signal.
    if (std::exchange(active, now) != now) Signal::Dispatch(Signals::ConversationUpdated{conversation});
  });
  // A trade is known by its partner, not by a conversation, so all conversations held are searched
  // for that partner. A change without a Trade means that it is over.
  ListenWhileLoaded<TradeChanged>([this](auto& change) {
    for (auto& conversation : Held(_conversations)) {
      const auto partner = conversation->Partner();
      if (!partner || partner->Id != change.PartnerId) continue;
      const bool isActive = change.Trade != nullptr;
      // Signals only when the flag turns, so the steps within a running trade do not redraw the
      // conversation.
      if (std::exchange(conversation->HasActiveTrade, isActive) != isActive) {
        Signal::Dispatch(Signals::ConversationUpdated{conversation});
      }
    }
  });
  ListenWhileLoaded<Signals::CrewLost>([this](auto& lost) {  // the others talk on without the user
    for (auto& conversation : Held(_conversations)) {
      const bool isTheirs = conversation->Type == ConversationType::Crew && conversation->Crew;
      if (isTheirs && conversation->Crew->Id == lost.Crew->Id) Signal::Announce(Signals::ConversationDeleted{conversation->Id});
    }
  });
  // Only a user who leaves makes this forget. When a session ends in another way, open
  // conversations and known objects stay and are updated again later.
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) Forget();
  });
  co_return;
}

// Objects that others still hold live on, but are no longer found by id: the next record with that
// id makes a new object. No signal tells that the active conversation has gone.
void InboxManager::Forget() {
  _open.clear();
  _conversations.clear();
  _changedMessages.clear();
}

// --- The newest of each conversation

namespace {

constexpr size_t MostInAPage = 200;

// An expired entry keeps its key in the map until it is swept here. The sweep runs before new
// entries are added, so the maps do not grow with everything ever seen.
void DropExpired(auto& conversations) {
  std::erase_if(conversations, [](auto& known) { return known.second.expired(); });
}

}  // namespace

// Asked in three places that must agree: Take passes it on to the conversation, OnNewMessage drops
// pushes about calls, and ReadMessages leaves calls out of a page.
bool InboxManager::HasVoiceCalls() const { return _localUser->IsAdult(); }

// While an object for the id is alive, the same one is updated and returned. Comparisons with
// ActiveConversation() go by identity and rely on this. The map holds it weakly, so a new
// conversation lasts only as long as the caller keeps the result.
Ref<Conversation> InboxManager::Take(const fbs::inbox::Conversation& record) {
  const auto id = GetString(record.id());
  // Without this, all records lacking an id would share one entry and overwrite each other.
  if (id.empty()) throw WireError("a conversation has no id");
  auto conversation = FindKnown(id);
  if (!conversation) {
    // Also replaces an entry whose object has expired. The local reference keeps the new object
    // alive, since the map does not.
    _conversations[id] = conversation = std::make_shared<Conversation>(id);
  }
  conversation->Update(record, HasVoiceCalls());
  // The user is looking at it, so whatever count the record brought is out of date. This must
  // follow Update, which may set the count again.
  if (conversation == ActiveConversation()) conversation->UnreadCount = 0;
  return conversation;
}

Ref<Conversation> InboxManager::TakeOptional(const fbs::inbox::Conversation* record) {
  if (!record) return nullptr;
  DropExpired(_conversations);
  auto conversation = Take(*record);
  // The single conversation is passed as a list of one, viewed in place, so it lasts no longer
  // than this call.
  Signal::Dispatch(Signals::ConversationsReceived{{&conversation, 1}});
  return conversation;
}

Conversations InboxManager::TakeAll(const ConversationRecords* records) {
  DropExpired(_conversations);
  // Each record is taken in, even beyond the limit. With 250 records, 200 are announced and
  // returned, and the other 50 expire unless somebody holds them already.
  auto conversations = ReadAll(records, [this](auto& record) { return Take(record); });
  // What is left out comes with the next page, which begins after the last one.
  if (conversations.size() > MostInAPage) conversations.resize(MostInAPage);
  Signal::Dispatch(Signals::ConversationsReceived{conversations});
  return conversations;
}

// Null stands both for an id never seen and for an object that everybody has let go.
Ref<Conversation> InboxManager::FindKnown(const std::string& conversationId) const {
  const auto known = _conversations.find(conversationId);
  return known == _conversations.end() ? nullptr : known->second.lock();
}

// Several may be seen at a time, and one of them twice.
const Ref<Conversation>& InboxManager::ActiveConversation() const {
  // The method returns a reference, so there must be a lasting empty one to refer to when nothing
  // is open.
  static const Ref<Conversation> none;
  return _open.empty() ? none : _open.back();
}
void InboxManager::SetActiveConversation(Ref<Conversation> conversation) {
  // A copy, not a reference: push_back may move the elements, and a reference to the last one
  // would then dangle.
  const auto before = ActiveConversation();
  _open.push_back(std::move(conversation));
  if (ActiveConversation() != before) Signal::Dispatch(Signals::ActiveConversationChanged());
}
void InboxManager::ClearActiveConversation(const Ref<Conversation>& conversation) {
  const auto before = ActiveConversation();
  // Searched from the back, so the newest of several equal entries goes. With A, B, A open,
  // clearing A leaves A, B and makes B active. With A, B open, clearing A leaves B active, and no
  // signal is sent.
  const auto latest = std::find(_open.rbegin(), _open.rend(), conversation);
  // The base of a reverse iterator lies one element further on, hence the step by one before it.
  // If index 2 of three is found, base() alone would be the end, and next(...).base() is index 2.
  if (latest != _open.rend()) _open.erase(std::next(latest).base());
  if (ActiveConversation() != before) Signal::Dispatch(Signals::ActiveConversationChanged());
}

// Only the active conversation is asked. The pointer leads into it and holds only until its streak
// is replaced, as OnStreakUpdated does, or the conversation goes, so use it at once.
const Streaks::StreakInfo* InboxManager::TryGetStreakInfo(std::string_view streakId) const {
  const auto active = ActiveConversation();
  if (!active || !active->StreakInfo) return nullptr;
  const auto& streak = *active->StreakInfo;
  return streak.ActiveStreakId == streakId ? &streak : nullptr;
}

// --- What the servers tell of their own accord

void InboxManager::OnNewMessage(const inbox::NewMessageEventV2& event) {
  const auto sender = User::Get(Needed(event.sender()));  // whom the message finds while it is read
  const auto* record = event.conversation();
  const auto* last = record ? record->last_message() : nullptr;
  if (last && last->type() == MessageType::VoiceCall && !HasVoiceCalls()) return;
  // Looked up before Take, which updates this same object. Afterwards the old unread count could
  // no longer be read.
  const auto known = record ? FindKnown(GetString(record->id())) : nullptr;
  const bool wasUnread = known && known->IsJoined && known->UnreadCount > 0;
  const auto conversation = record ? Take(*record) : nullptr;
  // Only news about the local user matters here; the same text about another member is an ordinary
  // message. The content begins with a word that says what happened.
  const bool isAboutUser = last && last->type() == MessageType::ConversationUpdated && sender->IsLocal();
  const auto what = isAboutUser ? GetString(last->content()) : "";
  const bool isBanned = what.starts_with("banned");  // others have removed them from their group
  if (isBanned || what.starts_with("left")) {
    // The conversation cannot be null here: the text comes from the last message, and that from a
    // record. Ending early keeps a group just lost from being counted as unread.
    Signal::Dispatch(Signals::ConversationDeleted{conversation->Id});
    if (isBanned && conversation->Type == ConversationType::Group) {  // crews tell it themselves
      Signal::Dispatch(Signals::AlertNotificationSignal{Strings::crew_lost.Format(conversation->From())});
    }
    return;
  }
  if (conversation) {
    // Beginnings hears of the conversation before the listeners of the signal do.
    _beginnings.OnNewMessage(conversation);
    Signal::Dispatch(Signals::NewInboxMessage{conversation});
  }
  // The count was above zero before Take and is zero after it. For the active conversation Take
  // itself sets zero, so that case is left out.
  if (wasUnread && conversation->UnreadCount == 0 && conversation != ActiveConversation()) {  // read on another device
    Signal::Dispatch(Indicators::UnreadConversationViewed{conversation->Id, conversation->IsAlert});
  }
  // The indicator counts conversations, not messages: one that was unread before this message is
  // not counted a second time.
  if (conversation == ActiveConversation() || event.previously_unread()) return;
  if (conversation && !conversation->IsJoined) return;  // requests are counted apart
  Signal::Dispatch(Indicators::NewUnreadConversationReceived{conversation ? conversation->Id : "",
                                                             conversation && conversation->IsAlert});
}

void InboxManager::OnTradeUpdated(const inbox::TradeUpdateEventV2& event) {
  // Of a trade update only the message matters here. It is treated like any other, unread count
  // and signals included.
  if (event.message_event()) OnNewMessage(*event.message_event());
}

void InboxManager::OnMessageUpdated(const inbox::MessageUpdatedEvent& event) {
  OnMessageChanged(std::make_shared<Message>(Needed(event.message())));
}

// Whoever holds a message while it is edited, say, holds what it was before the others reacted to it.
Ref<Message> InboxManager::NewestOf(const Ref<Message>& message) const {
  // An entry may be missing or expired. Then the message passed in is the newest one known, so the
  // result is null only if the argument was.
  const auto changed = _changedMessages.find(message->Id);
  const auto newest = changed == _changedMessages.end() ? nullptr : changed->second.lock();
  return newest ? newest : message;
}

// Lists of conversations show the last one, conversations what was pinned.
void InboxManager::OnMessageChanged(const Ref<Message>& message) {
  // The sweep comes first, then the new entry. The entry is weak, so it lasts only while a
  // conversation or a listener keeps the message.
  DropExpired(_changedMessages);
  _changedMessages[message->Id] = message;
  Signal::Dispatch(Signals::MessageChanged{message});
  for (auto& conversation : Held(_conversations)) {
    bool isShown = false;
    // Both places are checked, as the last message may also be the pinned one. Both then get the
    // new object, and the conversation is still announced once.
    for (auto* shown : {&conversation->LastMessage, &conversation->LatestPinnedMessage}) {
      if (!*shown || (*shown)->Id != message->Id) continue;
      *shown = message;
      isShown = true;
    }
    if (isShown) Signal::Dispatch(Signals::ConversationUpdated{conversation});
  }
}

void InboxManager::OnPinsChanged(const inbox::PinnedMessageUpdatedEvent& event) {
  const auto id = GetString(event.conversation_id());
  // Done before the conversation is looked up, so that a message shown elsewhere changes even when
  // its conversation is not known here.
  if (event.message()) OnMessageChanged(std::make_shared<Message>(*event.message()));
  const auto conversation = FindKnown(id);
  if (!conversation) return;
  // A pin makes its own message the latest. After an unpin the event names the one to show
  // instead: with M1 and M2 pinned, taking M2 off may name M1, and if none is named the field is
  // cleared.
  const auto* latest = event.pinned() ? event.message() : event.updated_most_recently_pinned_message();
  conversation->LatestPinnedMessage = latest ? std::make_shared<Message>(*latest) : nullptr;
  Signal::Dispatch(Signals::ConversationUpdated{conversation});
}

void InboxManager::OnStreakUpdated(const inbox::ConversationStreakUpdatedEvent& event) {
  Signals::StreakInfoUpdated signal{.ConversationId = GetString(event.conversation_id())};
  if (event.streak_info()) signal.StreakInfo.emplace(*event.streak_info());
  if (auto conversation = FindKnown(signal.ConversationId)) {
    // Puts the new streak in and hands the old one to the signal, so listeners can compare the
    // two. If the conversation is not known, Previous stays empty and the signal is sent all the
    // same. An event without a streak clears the one held.
    signal.Previous = std::exchange(conversation->StreakInfo, signal.StreakInfo);
  }
  Signal::Dispatch(signal);
}

// --- Conversations

Task<GetConversationsResult> InboxManager::GetConversationsAsync(ConversationFilterType filter,
                                                                 std::string lastConversationId) {
  WireBuilder builder;
  // An empty id means that there is no page before this one, and is sent as no id at all. Texts
  // and vectors must be written before the table that refers to them, as FlatBuffers does not
  // allow nesting; all requests here are built in that order.
  auto request = inbox::CreateGetConversationsRequestV2(builder, filter, builder.Text(UnlessEmpty(lastConversationId)));
  const auto answer = co_await AskServer<inbox::GetConversationsResponse>(std::move(builder), request);
  co_return GetConversationsResult{TakeAll(answer->conversations()), answer->unjoined_count(),
                                   answer->unread_unjoined_count()};
}

Task<Ref<Conversation>> InboxManager::GetConversationAsync(std::string conversationId) {
  WireBuilder builder;
  auto request = inbox::CreateGetConversationRequest(builder, builder.Text(conversationId));
  const auto answer = co_await _session->Send<inbox::GetConversationResponse>(std::move(builder), request);
  // Null if the answer has no conversation. That is a result, not an error.
  co_return TakeOptional(answer->conversation());
}

// One request serves both searches. By members, the crew id is left out; by crew, the member list
// is empty.
Task<Ref<Conversation>> InboxManager::Find(std::vector<std::string> memberIds, std::optional<std::string> crewId) {
  WireBuilder builder;
  const auto members = builder->CreateVectorOfStrings(memberIds);
  auto request = inbox::CreateFindConversationRequest(builder, members, builder.Text(crewId));
  const auto answer = co_await _session->Send<inbox::FindConversationResponse>(std::move(builder), request);
  co_return TakeOptional(answer->conversation());
}
Task<Ref<Conversation>> InboxManager::FindConversationAsync(std::vector<std::string> otherMemberIds) {
  return Find(std::move(otherMemberIds), std::nullopt);
}
Task<Ref<Conversation>> InboxManager::FindCrewConversationAsync(std::string crewId) {
  return Find({}, std::move(crewId));
}

Task<SearchConversationsResult> InboxManager::SearchConversations(std::string query) {
  WireBuilder builder;
  auto request = inbox::CreateSearchConversationsRequest(builder, builder.Text(query));
  const auto answer = co_await _session->Send<inbox::SearchConversationsResponse>(std::move(builder), request);
  // Each list is taken in by itself, so each has its own limit of 200 and its own
  // ConversationsReceived signal. A conversation in two lists is the same object in both.
  co_return SearchConversationsResult{TakeAll(answer->search_results()), TakeAll(answer->trades()),
                                      TakeAll(answer->group_conversations())};
}

Task<Ref<Conversation>> InboxManager::CreateConversationAsync(std::vector<std::string> otherMemberIds,
                                                              std::string message, MessageType type) {
  // Holds all that tells one creation from another, such as "create u1 u2 1 hello". It must be
  // made before the ids and the message are moved into the task below. The order of the ids
  // counts: "u2 u1" is another key.
  const auto key = fmt::format("create {} {} {}", fmt::join(otherMemberIds, " "), int(type), message);
  return _changes.Once(key, [this, ids = std::move(otherMemberIds), message = std::move(message),
                             type]() -> Task<Ref<Conversation>> {
    WireBuilder builder;
    const auto members = builder->CreateVectorOfStrings(ids);
    auto request = inbox::CreateCreateConversationRequest(builder, members, type, builder.Text(UnlessEmpty(message)));
    const auto answer = co_await _session->Send<inbox::CreateConversationResponse>(std::move(builder), request);
    // Needed gives a reference, so TakeOptional gets a record and returns a conversation. It is
    // used in place of Take for its sweep and its signal.
    auto conversation = TakeOptional(&Needed(answer->conversation()));
    Signal::Dispatch(Signals::NewConversationCreated{conversation});
    co_return conversation;
  });
}

Task<> InboxManager::UpdateConversationAsync(Ref<Conversation> conversation, ConversationChange change) {
  return _changes.InTurn("update " + conversation->Id, [this, conversation, change = std::move(change)]() -> Task<> {
    // Requests state all of it, so what is not to change is said as it is now.
    const bool isMuted = change.Mute ? change.Mute->count() > 0 : conversation->IsMuted;
    const int duration = change.Mute ? int(change.Mute->count()) : 0;  // 0: a mute goes on as it does
    WireBuilder builder;
    const auto id = builder.Text(conversation->Id);
    // A new name is sent even if it is empty, whereas a conversation that has no name and keeps it
    // so sends none.
    const auto name = builder.Text(change.Name ? *change.Name : UnlessEmpty(conversation->Name));
    const auto added = builder->CreateVectorOfStrings(change.AddedMemberIds),
               removed = builder->CreateVectorOfStrings(change.RemovedMemberIds),
               promoted = builder->CreateVectorOfStrings(change.PromotedAdminIds),
               demoted = builder->CreateVectorOfStrings(change.DemotedAdminIds);
    auto request = inbox::CreateConversationUpdateRequest(builder, id, isMuted, name, added, removed, promoted, demoted,
                                                          duration, change.Pin.value_or(conversation->IsPinned));
    const auto answer = co_await _session->Send<inbox::ConversationUpdateResponse>(std::move(builder), request);
    // Writes the answer into the object that the map knows by this id, so that the signals and the
    // report below tell of the new state.
    Take(Needed(answer->conversation()));
    Signal::Dispatch(Signals::ConversationUpdated{conversation});
    const bool changesMembers = !change.AddedMemberIds.empty() || !change.RemovedMemberIds.empty() ||
                                !change.PromotedAdminIds.empty() || !change.DemotedAdminIds.empty();
    if (!changesMembers) co_return;
    // Sent in addition to ConversationUpdated, for those who care about members alone. A new name,
    // a mute or a pin ends above.
    Signal::Dispatch(Signals::ConversationMembersChanged{conversation});
    ReportMembersUpdated(*conversation, change);
  });
}

Task<bool> InboxManager::JoinConversationAsync(Ref<Conversation> conversation) {
  return _changes.Once("join " + conversation->Id, [this, conversation]() -> Task<bool> {
    WireBuilder builder;
    auto request = inbox::CreateJoinConversationRequest(builder, builder.Text(conversation->Id));
    try {
      co_await _session->Send<inbox::JoinConversationResponse>(std::move(builder), request);
    } catch (const Error&) {
      co_return false;
    }
    // Nothing is read from the answer, so the change is made by hand. From here on new messages
    // count as unread and no longer as a request. If the request fails, the conversation stays as
    // it was.
    conversation->IsJoined = true;
    if (conversation == ActiveConversation()) conversation->UnreadCount = 0;
    Signal::Dispatch(Signals::ConversationUpdated{conversation});
    co_return true;
  });
}

template <class Response, class Write>
Task<bool> InboxManager::TryLeave(std::string conversationId, Write write) {
  return _changes.Once("leave " + conversationId, [this, conversationId, write]() -> Task<bool> {
    WireBuilder builder;
    auto request = write(builder, builder.Text(conversationId));
    try {
      co_await _session->Send<Response>(std::move(builder), request);
    } catch (const NoAnswerException&) {
      Signal::Announce(Signals::InvalidateConversations{.ForceRefresh = true});  // it may be gone
      co_return false;
    } catch (const Error&) {
      co_return false;
    }
    // The object stays in the map while somebody holds it. Those who list conversations drop it on
    // this signal.
    Signal::Dispatch(Signals::ConversationDeleted{conversationId});
    co_return true;
  });
}
Task<bool> InboxManager::LeaveConversationAsync(std::string conversationId) {
  return TryLeave<inbox::LeaveConversationResponse>(std::move(conversationId), inbox::CreateLeaveConversationRequest);
}
Task<bool> InboxManager::DeleteConversationAsync(std::string conversationId) {
  return TryLeave<inbox::DeleteConversationResponse>(std::move(conversationId), inbox::CreateDeleteConversationRequest);
}

Task<> InboxManager::BatchDeleteConversationsAsync(std::vector<std::string> conversationIds) {
  // One key for all batches, whichever ids they hold. Failures are thrown, unlike in TryLeave,
  // which turns them into false.
  return _changes.InTurn("delete several", [this, ids = std::move(conversationIds)]() -> Task<> {
    WireBuilder builder;
    auto request = inbox::CreateBatchDeleteConversationsRequest(builder, builder->CreateVectorOfStrings(ids));
    try {
      co_await _session->Send<inbox::BatchDeleteConversationsResponse>(std::move(builder), request);
    } catch (const NoAnswerException&) {
      Signal::Announce(Signals::InvalidateConversations{.ForceRefresh = true});
      throw;
    }
    for (auto& id : ids) Signal::Dispatch(Signals::ConversationDeleted{id});
    // After each id has been announced, lists are told once to look again, here without
    // ForceRefresh.
    Signal::Dispatch(Signals::InvalidateConversations());
  });
}

Task<bool> InboxManager::MarkAllConversationsAsReadAsync() {
  return _changes.Once("read all", [this]() -> Task<bool> {
    WireBuilder builder;
    auto request = inbox::CreateMarkAllReadRequest(builder);
    try {
      co_await _session->Send<inbox::MarkAllReadResponse>(std::move(builder), request);
    } catch (const Error&) {
      co_return false;
    }
    // Changes only the counts and sends no signal for each conversation. The caller learns from
    // the result that it is done.
    for (auto& known : _conversations) {
      const auto conversation = known.second.lock();
      if (conversation && conversation->IsJoined) conversation->UnreadCount = 0;  // requests are looked at one by one
    }
    co_return true;
  });
}

// --- Messages

MessagePage InboxManager::ReadMessages(
    const flatbuffers::Vector<flatbuffers::Offset<fbs::inbox::Message>>* records) {
  MessagePage page;
  page.Messages = ReadAll<Message>(records);
  if (!HasVoiceCalls()) {
    std::erase_if(page.Messages, [](auto& message) { return message->Type == MessageType::VoiceCall; });
  }
  // Taken from the records, not from the filtered messages. If a page ends in a voice call that
  // was removed, the next page must still begin after it; and a page of nothing but calls would
  // otherwise have no id to go on from.
  if (records && records->size() > 0) page.LastMessageId = GetString(records->Get(records->size() - 1)->id());
  return page;
}

Task<MessagePage> InboxManager::GetMessagesAsync(std::string conversationId, std::string lastMessageId) {
  WireBuilder builder;
  const auto conversation = builder.Text(conversationId), last = builder.Text(UnlessEmpty(lastMessageId));
  auto request = inbox::CreateGetMessagesRequest(builder, conversation, last);
  const auto answer = co_await _session->Send<inbox::GetMessagesResponse>(std::move(builder), request);
  auto members = User::GetAll(answer->members());  // before the messages, which find them
  auto page = ReadMessages(answer->messages());
  page.Members = std::move(members);
  co_return page;
}

Task<MessagePage> InboxManager::GetPinnedMessagesAsync(std::string conversationId) {
  WireBuilder builder;
  auto request = inbox::CreateGetPinnedMessagesRequest(builder, builder.Text(conversationId));
  const auto answer = co_await _session->Send<inbox::GetPinnedMessagesResponse>(std::move(builder), request);
  // Goes through the same filter for voice calls. Members stays empty, as nothing fills it here.
  co_return ReadMessages(answer->messages());
}

Task<Ref<Message>> InboxManager::SendMessageAsync(std::string conversationId, std::string content, MessageParts parts) {
  WireBuilder builder;
  const auto id = builder.Text(conversationId), text = builder.Text(content),
             url = builder.Text(UnlessEmpty(parts.MediaUrl)), room = builder.Text(UnlessEmpty(parts.RoomId)),
             world = builder.Text(UnlessEmpty(parts.WorldId));
  // An offset of 0 leaves the field out, so a message without media carries no list rather than an
  // empty one.
  const auto media = parts.MediaIds.empty() ? 0 : builder->CreateVectorOfStrings(parts.MediaIds);
  const auto answered = builder.Text(UnlessEmpty(parts.ReplyToMessageId));
  auto request =
      inbox::CreateSendMessageRequest(builder, id, parts.Type, text, url, room, world, media, answered);
  const auto answer = co_await _session->Send<inbox::SendMessageResponse>(std::move(builder), request);
  // Reached only once the server has answered; a failed send throws above and reports nothing.
  Signal::Dispatch(Analytics::MessageSent());
  if (parts.Type == MessageType::RoomInvite) Signal::Dispatch(Signals::RoomInviteSent{conversationId});
  auto message = std::make_shared<Message>(Needed(answer->message()));
  // Looked up after the wait, since the conversation may have been let go or updated meanwhile.
  const auto conversation = FindKnown(conversationId);
  const auto last = conversation ? conversation->LastMessage : nullptr;
  // If an answer received at 11 is already the last message, one's own received at 10 must not
  // replace it. At equal times the sent one wins.
  if (conversation && (!last || last->Received <= message->Received)) {  // somebody may have answered already
    conversation->LastMessage = message;
    Signal::Dispatch(Signals::ConversationUpdated{conversation});
  }
  co_return message;
}

Task<bool> InboxManager::UpdateMessageAsync(Ref<Message> message, std::string content) {
  // Editing, deleting and reacting use the same key for a message, so they wait for each other.
  return _changes.InTurn("message " + message->Id, [this, message, content = std::move(content)]() -> Task<bool> {
    WireBuilder builder;
    const auto id = builder.Text(message->Id), text = builder.Text(content);
    auto request = inbox::CreateUpdateMessageRequest(builder, id, text);
    try {
      co_await _session->Send<inbox::UpdateMessageResponse>(std::move(builder), request);
    } catch (const Error&) {
      co_return false;
    }
    // Asked for after the wait, because a push may have brought a newer object meanwhile. Changing
    // the one passed in would bring back old reactions.
    const auto newest = NewestOf(message);
    newest->Update(content);
    OnMessageChanged(newest);
    co_return true;
  });
}

Task<bool> InboxManager::DeleteMessageAsync(Ref<Message> message) {
  return _changes.InTurn("message " + message->Id, [this, message]() -> Task<bool> {
    WireBuilder builder;
    auto request = inbox::CreateDeleteMessageRequest(builder, builder.Text(message->Id));
    try {
      co_await _session->Send<inbox::DeleteMessageResponse>(std::move(builder), request);
    } catch (const Error&) {
      Log::Exception(std::current_exception());
      co_return false;
    }
    // As with an edit, the newest object is changed and then passed on, so the conversation's last
    // and pinned message show the deletion too.
    const auto newest = NewestOf(message);
    newest->Delete();
    OnMessageChanged(newest);
    co_return true;
  });
}

Task<bool> InboxManager::PinMessageAsync(std::string messageId, bool pin) {
  return _changes.InTurn("pin " + messageId, [this, messageId, pin]() -> Task<bool> {
    WireBuilder builder;
    auto request = inbox::CreatePinMessageRequest(builder, builder.Text(messageId), pin);
    const auto answer = co_await _session->Send<inbox::PinMessageResponse>(std::move(builder), request);
    // Only tells whether it worked. What the conversation shows as pinned is not touched here;
    // OnPinsChanged sets that. Errors are thrown.
    co_return answer->success();
  });
}

Task<> InboxManager::ToggleReactionAsync(Ref<Message> message, std::string reactionId) {
  return _changes.InTurn("message " + message->Id, [this, message, reactionId]() -> Task<> {
    // A copy, so that the iterator found in it does not depend on the message.
    const auto known = NewestOf(message)->Reactions;
    const auto status = std::ranges::find(known, reactionId, &ReactionStatus::ReactionId);
    // No entry counts as not reacted, so the first toggle sets the reaction. An entry made by
    // others alone does too; one that includes the user takes it back.
    const bool hasReacted = status != known.end() && status->LocalUserReacted;
    auto reactions =
        co_await Module::Get<UniversalReactionManager>().SetMessageReactionAsync(message->Id, reactionId, !hasReacted);
    // Looked up again, as the message may have been replaced during the wait. The reactions in the
    // answer replace the whole list.
    const auto newest = NewestOf(message);
    newest->Reactions = std::move(reactions);
    Signal::Dispatch(Signals::MessageChanged{newest});
  });
}

void InboxManager::UpdateTypingIndicator(const Conversation& conversation, bool isTyping) {
  const auto& self = User::Local();
  if (!self) return;
  auto others = conversation.MemberIds;
  // With members 1, 2 and 3 and the user being 2, the event goes to 1 and 3. Its receivers are
  // listed in the event itself.
  std::erase(others, self->Id);
  WireBuilder builder;
  const auto id = builder.Text(conversation.Id), name = builder.Text(self->Name);
  const auto receivers = builder->CreateVectorOfStrings(others);
  const auto event = inbox::CreateTypingIndicatorEvent(builder, id, name, receivers, isTyping);
  // Posted without waiting for an answer, so a lost indicator goes unnoticed.
  _session->Post(std::move(builder), event);
}

// --- What goes to the user service

Task<> InboxManager::RestoreStreakAsync(Ref<Conversation> conversation, std::optional<CurrencyCost> price) {
  return _spending.Once("restore " + conversation->Id, [conversation, price]() -> Task<> {
    // Checked when the task runs: the streak may have gone since the call. Then nothing is sent
    // and nothing is spent.
    if (!conversation->StreakInfo) co_return;
    WireBuilder builder;
    const auto streak = builder.Text(conversation->StreakInfo->ActiveStreakId);
    // Without a price the offset is 0 and the request has no cost field. The conversation is not
    // changed here; a new streak comes by OnStreakUpdated.
    const auto cost = price ? price->Serialize(builder) : 0;
    auto request = user::streak::CreateRestoreStreakRequest(builder, streak, cost);
    co_await AskServer<user::streak::RestoreStreakResponse>(std::move(builder), request);
  });
}

Task<> InboxManager::SetPushTokenAsync(std::string subscriptionId) {
  WireBuilder builder;
  auto request = user::CreateSetPushTokenRequest(builder, builder.Text(subscriptionId));
  auto telling = _session->Send<user::SetPushTokenResponse>(std::move(builder), request);
  co_await InBackground("InboxManager.SetPushToken", std::move(telling));
}

}  // namespace Vaziza::Inbox
