/*
 * Begins conversations under a key made from the other members. A first text waits in _letters
 * while Begin takes its turn for that key and Obtain finds or creates the conversation. The text
 * then has gone out with the creation or goes through the Outbox; on failure GiveBack puts it into
 * the draft. _unanswered remembers attempts whose outcome is unknown, and _begun hands the
 * conversation to the turns queued behind.
 */
#include "social/inbox/Beginnings.h"

#include "core/signals/AppSignals.h"
#include "net/NetworkExceptions.h"
#include "social/Settings.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"

namespace Vaziza::Inbox {

// "b", "a" and "a", "b" both give "a b", so the order of the members does not matter.
std::string PlaceOf(std::vector<std::string> otherMemberIds) {
  std::ranges::sort(otherMemberIds);
  return fmt::format("{}", fmt::join(otherMemberIds, " "));
}

Beginnings::Beginnings(IInboxManager& inbox)
    : _inbox(inbox), _listening(Signal::AddListener<Signals::SessionEnd>([this](auto& end) {
        if (!ErrorAs<ConnectionException>(end.Exception)) OnSessionEnd(end.UserLeft());
      })) {}

// When the user has left, the words are dropped without reaching a draft. Otherwise each round
// takes out at least the front letter, whose place is copied because GiveBack still reads it after
// erasing the letter.
void Beginnings::OnSessionEnd(bool hasUserLeft) {
  if (hasUserLeft) {
    _letters.clear();
    _unanswered.clear();
    _begun.clear();
  }
  while (!_letters.empty()) GiveBack(std::string(_letters.front().Place));
}

// One after another: what is said soon after the first words belongs to the same conversation.
Task<Ref<Conversation>> Beginnings::Begin(std::vector<std::string> userIds, MessageType type, std::string text) {
  const auto place = PlaceOf(userIds);
  if (!_changes.IsRunning(place)) _begun.erase(place);  // who asks now has looked for it
  Ref<Message> letter;
  if (type == MessageType::Text && !text.empty()) {
    letter = std::make_shared<Message>(text, nullptr);
    letter->Delivery = Delivery::Sending;
    _letters.push_back({place, letter});
    Signal::Dispatch(Signals::MessagePending{place, letter});
  }
  return _changes.InTurn(place, [=, this]() -> Task<Ref<Conversation>> {
    // A turn before this one may have failed and given back all letters of the place, this one
    // too; its text is in the draft now and must not be sent as well.
    if (letter && !std::ranges::count(_letters, letter, &Letter::Message)) throw AsyncCancelException();
    try {
      const bool isSaid = !_begun[place] && co_await Obtain(place, userIds, type, text);
      const auto conversation = _begun[place];
      // Take comes before isSaid, so the letter stops waiting even if its text is said already. If
      // "Hi" began the conversation it is not sent again, while "there" in the next turn goes
      // through the Outbox.
      if (letter && Take(letter) && !isSaid) Module::Get<Outbox>().SendText(conversation, text);
      co_return conversation;
    } catch (...) {
      if (letter) GiveBack(place);
      throw;
    }
  });
}

// Without an answer it may be there all the same. True: it has that text.
Task<bool> Beginnings::Obtain(std::string place, std::vector<std::string> userIds, MessageType type, std::string text) {
  const auto now = Clock::Current().UtcNow();
  if (type == MessageType::Tip) _unanswered.emplace(place, now);  // the servers may have begun one to tell of it
  // An earlier entry stays, with the time of the first attempt, and makes this one look before it
  // creates.
  const auto [known, isFirst] = _unanswered.emplace(place, now);
  const auto since = known->second;
  auto conversation = isFirst ? nullptr : co_await _inbox.FindConversationAsync(userIds);
  bool isSaid = false;
  if (!conversation) {
    // Kept for later because co_await is not allowed inside a catch block.
    std::exception_ptr unanswered;
    try {
      conversation = co_await _inbox.CreateConversationAsync(userIds, text, type);
      isSaid = true;
    } catch (const NoAnswerException&) {
      unanswered = std::current_exception();
    }
    if (unanswered) conversation = co_await _inbox.FindConversationAsync(userIds);
    if (unanswered && !conversation) std::rethrow_exception(unanswered);
  }
  if (!isSaid && type == MessageType::Text) {  // the others may have it, and have answered already
    const auto newest = co_await _inbox.GetMessagesAsync(conversation->Id);
    // For a first attempt at 12:00:00, the same text received at 11:59:30 counts as said, one from
    // 11:58:00 does not.
    isSaid = std::ranges::any_of(newest.Messages, [&](auto& message) {
      return message->Sender.IsLocal() && message->Content == text &&
             message->Received >= since - std::chrono::minutes(1);  // clocks differ
    });
  }
  // Erased this late so that a failure above leaves the entry and the next try looks first.
  _unanswered.erase(place);
  _begun[place] = conversation;
  Tell(place, conversation);
  co_return isSaid;
}

void Beginnings::OnNewMessage(const Ref<Conversation>& conversation) {
  auto others = conversation->MemberIds;
  if (others.empty()) {
    for (auto& user : conversation->RecentMembers) others.push_back(user->Id);
  }
  if (User::Local()) std::erase(others, User::Local()->Id);
  // A group with one other member must not pass for the direct conversation with that person.
  const auto type = others.size() == 1 ? ConversationType::Direct : ConversationType::Group;
  if (conversation->Type == type) Tell(PlaceOf(std::move(others)), conversation);
}

// What is being written goes on there.
void Beginnings::Tell(const std::string& place, const Ref<Conversation>& conversation) {
  const auto draft = Settings::Draft(place);
  // A draft already in the conversation wins, and then both stay where they are.
  if (!draft.empty() && Settings::Draft(conversation->Id).empty()) {
    Settings::SetDraft(place, "");
    Settings::SetDraft(conversation->Id, draft);
  }
  Signal::Dispatch(Signals::ConversationBegun{place, conversation});
}

bool Beginnings::Take(const Ref<Message>& message) {
  return std::erase_if(_letters, [&](auto& letter) { return letter.Message == message; }) > 0;
}

// All that was said there, in its order, stands before what was written meanwhile.
void Beginnings::GiveBack(const std::string& place) {
  std::vector<Letter> back;
  std::ranges::copy_if(_letters, std::back_inserter(back), [&](auto& letter) { return letter.Place == place; });
  std::erase_if(_letters, [&](auto& letter) { return letter.Place == place; });
  std::string text;
  for (auto& letter : back) text += (text.empty() ? "" : " ") + letter.Message->Content;
  const auto draft = Settings::Draft(place);
  // Waiting "Hi" and "there" with the draft "Bob" give "Hi there Bob".
  if (!back.empty()) Settings::SetDraft(place, draft.empty() ? text : text + " " + draft);
  for (auto& letter : back) Signal::Dispatch(Signals::MessageDelivered{place, letter.Message->Id, nullptr});
}

}  // namespace Vaziza::Inbox
