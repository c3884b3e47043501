/*
 * Carries the local user's messages to the servers and keeps track of them until they arrive or
 * are given up. Send puts a letter into _letters and Deliver tries it. Success removes it through
 * TellDelivered, while a failed one stays marked Failed for Retry, Discard or a later search.
 * Because a request without an answer may still have worked, such letters are looked up among the
 * conversation's messages before they are sent again. Membership in _letters is what makes a
 * letter wanted, so code that has awaited something checks IsWanted before it goes on.
 */
#include "social/inbox/Outbox.h"

#include "base/Numbers.h"
#include "core/ObjectId.h"
#include "core/signals/AppSignals.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "social/Settings.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/MediaUpload.h"
#include "social/inbox/Message.h"

namespace Vaziza::Inbox {

MODULE_CLASS(Outbox)

Task<> Outbox::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) Forget();
  });
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { Restore(); });  // now it is known who writes
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { LookForArrived(); });
  ListenWhileLoaded<Signals::SessionConnectionRestored>([this](auto&) { LookForArrived(); });
  co_return;
}

void Outbox::LookForArrived() {
  Async::Run([this] { return InBackground("Outbox.FindArrived", FindArrived()); });
}

// Letters that were never answered are called lost, until the servers tell that they have them.
Task<> Outbox::FindArrived() {
  constexpr int pause = 2'000;  // they may still be reading them
  co_await Async::Delay(pause);
  // A copy, because TellDelivered erases from _letters, and others may change it while this loop
  // awaits.
  const auto letters = _letters;
  for (auto& letter : letters) {
    // Asked again after the awaits below, since the user may have retried or discarded the letter
    // in the meantime.
    const auto isLost = [&] { return IsWanted(letter) && letter->Message->Delivery == Delivery::Failed; };
    if (!letter->MayHaveArrived || !isLost()) continue;
    const auto parts = co_await letter->Preparing.Once("", letter->GetParts);
    const auto sent = co_await FindArrived(*letter, parts);
    if (sent && isLost()) TellDelivered(letter, sent);
  }
}

void Outbox::TellDelivered(const Ref<Letter>& letter, const Ref<Message>& sent) {
  // Remembering the id keeps FindAmong from matching the same server message to a second letter
  // with equal text. The letter must leave _letters before Keep, or its text would be stored
  // again. Callers pass a reference to their own copy of the pointer, never to the element in
  // _letters, which the erase would pull away beneath it.
  _arrived.insert(sent->Id);
  std::erase(_letters, letter);
  Keep();
  Signal::Dispatch(Signals::MessageDelivered{letter->ConversationId, letter->Message->Id, sent});
}

void Outbox::Forget() {
  _changes.Cancel();
  // The list is emptied before the first Cancel, so a delivery that ends because of it finds its
  // letter unwanted and reports nothing. Keep isn't called here: the texts stored so far remain
  // for Restore.
  for (auto& letter : std::exchange(_letters, {})) letter->Preparing.Cancel();
  _arrived.clear();
}

void Outbox::SendText(const Ref<Conversation>& conversation, std::string text, const Message* repliedTo) {
  auto message = std::make_shared<Message>(std::move(text), repliedTo);
  MessageParts parts{.ReplyToMessageId = repliedTo ? repliedTo->Id : ""};
  // There is nothing to upload, so the parts are ready at once. They are returned as a copy and
  // can be asked for again on a retry.
  Send(conversation, std::move(message), [parts = std::move(parts)]() -> Task<MessageParts> { co_return parts; });
}

void Outbox::Send(const Ref<Conversation>& conversation, Ref<Message> message, Prepare prepare) {
  auto letter =
      _letters.emplace_back(std::make_shared<Letter>(std::move(message), conversation->Id, std::move(prepare)));
  // The clock here may be wrong, but it was written after all that is there. Not every id tells when that was.
  const auto last = conversation->LastMessage;
  // A default Clock::Utc is the epoch, so this asks whether the time of the last message is known
  // at all. If the clock here says 11:58 and the last message came at 12:00, the letter is set to
  // 12:00 and doesn't sort before it. With a clock at 12:05 it keeps 12:05, but WrittenAfter still
  // lets FindAmong search from 12:00.
  if (last && !last->IsLocallyGenerated && last->Received > Clock::Utc()) {
    letter->Message->Received = std::max(letter->Message->Received, last->Received);
    letter->WrittenAfter = last;
  }
  Deliver(letter);
}

void Outbox::Deliver(const Ref<Letter>& letter) {
  // Set before anything is awaited, so a second Retry finds the letter no longer Failed and
  // doesn't send it twice.
  letter->Message->Delivery = Delivery::Sending;
  Signal::Dispatch(Signals::MessagePending{letter->ConversationId, letter->Message});
  Async::Run([this, letter]() -> Task<> {
    std::exception_ptr error;
    try {
      const auto sent = co_await DeliverAsync(letter);
      TellDelivered(letter, sent);
      co_return LookForArrived();  // the servers answer again: those before it may be there, too
    } catch (...) {
      error = std::current_exception();
    }
    // Discarded or forgotten while under way: nobody waits for it, so the error ends here without
    // a signal.
    if (!IsWanted(letter)) co_return;
    const bool isUnanswered = ErrorAs<NoAnswerException>(error) != nullptr;
    // Once true it stays true. If the first try got no answer and the second found no connection,
    // the first may still have arrived, and the third has to look before it sends.
    letter->MayHaveArrived |= isUnanswered;
    if (isUnanswered) LookForArrived();
    letter->Message->Delivery = Delivery::Failed;
    // Only after the state is Failed, because Keep passes over letters in any other state.
    Keep();
    Signal::Dispatch(Signals::MessagePending{letter->ConversationId, letter->Message});
    // The message says itself that it didn't arrive. Why servers refuse it, only they can say.
    const bool isLost = isUnanswered || ErrorAs<ConnectionException>(error) ||
                        ErrorAs<LostConnectionException>(error) || ErrorAs<OperationCancelled>(error) ||
                        ErrorAs<HttpException>(error);
    if (!isLost) std::rethrow_exception(error);
  });
}

// One after another, as they were written. Only their files travel at the same time.
Task<Ref<Message>> Outbox::DeliverAsync(Ref<Letter> letter) {
  const auto parts = co_await letter->Preparing.Once("", letter->GetParts);
  co_return co_await _changes.InTurn("send " + letter->ConversationId, [this, letter, parts]() -> Task<Ref<Message>> {
    // The letter may have been discarded while it waited for its turn. The exception ends in
    // Deliver, which finds it unwanted and stays quiet.
    if (!IsWanted(letter)) throw AsyncCancelException();
    auto message = letter->MayHaveArrived ? co_await FindArrived(*letter, parts) : nullptr;
    if (!message) {
      message = co_await Module::Get<IInboxManager>().SendMessageAsync(letter->ConversationId, letter->Message->Content,
                                                                       parts);
    }
    // Noted before the turn ends. If "ok" was written twice, the second one's search must not take
    // the first one's message for its own.
    _arrived.insert(message->Id);
    // Media are paired by their position, which only works if both lists are equally long.
    if (message->Media.size() == letter->Message->Media.size()) {  // what is here need not be fetched
      for (size_t i = 0; i < message->Media.size(); ++i) {
        message->Media[i].UploadTask = letter->Message->Media[i].UploadTask;
      }
    }
    co_return message;
  });
}

// The one before was never answered, and may be there all the same.
Task<Ref<Message>> Outbox::FindArrived(const Letter& letter, const MessageParts& parts) {
  const auto page = co_await Module::Get<IInboxManager>().GetMessagesAsync(letter.ConversationId);
  co_return FindAmong(page.Messages, letter, parts);
}

Ref<Message> Outbox::FindAmong(const std::vector<Ref<Message>>& messages, const Letter& letter,
                               const MessageParts& parts) const {
  const auto& last = letter.WrittenAfter;
  // Without a known predecessor one minute is allowed for clocks that differ: a letter of 12:00:00
  // matches messages from 11:59:00 on. With one, its own time counts as new enough, since two
  // messages can share it, and the id rules out the predecessor itself.
  const Clock::Utc since = last ? last->Received : letter.Message->Received - std::chrono::minutes(1);
  for (auto& message : messages) {
    const bool isNewer = message->Received >= since && !(last && message->Id == last->Id);
    const bool isSame = message->Sender.IsLocal() && message->Type == parts.Type &&
                        message->Content == letter.Message->Content &&
                        std::ranges::equal(message->Media, parts.MediaIds, {}, &MessageMedia::Id);
    if (isNewer && isSame && !_arrived.contains(message->Id)) return message;
  }
  return nullptr;
}

void Outbox::TakeArrived(const std::string& conversationId, const std::vector<Ref<Message>>& messages) {
  // A copy again, because TellDelivered erases from _letters. Letters still being sent are settled
  // here as well, not just failed ones. Those with media are left out, as the ids of their files
  // aren't known here. With two equal letters and one matching message, only the first is settled.
  const auto letters = _letters;
  for (auto& letter : letters) {
    if (letter->ConversationId != conversationId || !letter->Message->Media.empty()) continue;
    if (const auto sent = FindAmong(messages, *letter, {})) TellDelivered(letter, sent);
  }
}

Ref<Outbox::Letter> Outbox::Find(const Message& message) const {
  // Compared by id, so the caller may hold another object for the same message.
  const auto found = std::ranges::find(_letters, message.Id, [](auto& letter) { return letter->Message->Id; });
  return found == _letters.end() ? nullptr : *found;
}

void Outbox::Retry(const Ref<Message>& message) {
  const auto letter = Find(*message);
  if (letter && letter->Message->Delivery == Delivery::Failed) Deliver(letter);
}

void Outbox::Discard(const Ref<Message>& message) {
  const auto letter = Find(*message);
  if (!letter) return;
  // Erased first, so a delivery still waiting for its turn gives up. A request already on its way
  // isn't called back, and if it succeeds, its message is still announced.
  std::erase(_letters, letter);
  letter->Preparing.Cancel();
  Keep();
  Signal::Dispatch(Signals::MessageDelivered{letter->ConversationId, letter->Message->Id, nullptr});
}

std::vector<Ref<Message>> Outbox::PendingIn(const std::string& conversationId) const {
  std::vector<Ref<Message>> pending;
  for (auto& letter : _letters) {
    if (letter->ConversationId == conversationId) pending.push_back(letter->Message);
  }
  // Letters are appended as they are written, so the reverse order has the newest first.
  std::ranges::reverse(pending);
  return pending;
}

// --- Over the end of the program. Files may have gone by then, so only texts come back.

void Outbox::Keep() const {
  TextMap unsent;
  for (auto& letter : _letters) {
    const auto& message = *letter->Message;
    if (message.Delivery != Delivery::Failed || !message.Media.empty() || message.Content.empty()) continue;
    const auto time = message.Received.time_since_epoch().count();
    // The time is padded to 20 digits, so 950 becomes seventeen zeros and 950. Restore can then
    // cut it off at a fixed length, and the id keeps two messages of the same instant apart. In
    // the value the first line break ends the conversation id; later ones belong to the text.
    unsent[fmt::format("{:020} {}", time, message.Id)] = letter->ConversationId + "\n" + message.Content;
  }
  if (unsent != Settings::UnsentMessages.Get()) Settings::UnsentMessages.Set(std::move(unsent));
}

void Outbox::Restore() {
  // Sessions can begin more than once in a run, and letters already here must not be doubled by
  // their stored copies.
  if (!_letters.empty()) return;
  for (auto& [time, letter] : Settings::UnsentMessages.Get()) {
    const auto end = letter.find('\n');
    if (end == std::string::npos) continue;
    auto message = std::make_shared<Message>(letter.substr(end + 1), nullptr);
    message->Received = Clock::Utc(Clock::Utc::duration(Parse<int64_t>(time.substr(0, 20)).value_or(0)));
    message->Delivery = Delivery::Failed;
    // The last argument sets MayHaveArrived: the run before may have ended without learning the
    // outcome, so these are searched for before they are sent again.
    _letters.push_back(std::make_shared<Letter>(std::move(message), letter.substr(0, end), [] -> Task<MessageParts> {
      co_return MessageParts();
    }, true));
  }
}

}  // namespace Vaziza::Inbox
