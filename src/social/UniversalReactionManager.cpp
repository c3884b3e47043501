/*
 * Sends emoji reactions to the server and counts in a setting how often the user sent each one.
 * Both sending methods count before they send, so a request that fails still counts.
 * GetTopUsedEmojis ranks these counts and fills up with a fixed list.
 */
#include "social/UniversalReactionManager.h"

#include "base/DistinctBy.h"
#include "net/ISession.h"
#include "net/WireRead.h"
#include "social/Settings.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(UniversalReactionManager)

namespace inbox = fbs::networking::socket::inbox;
namespace room = fbs::networking::socket::room;

namespace {

// How often the user sent each emoji, in the order of their first use: "1F525=3,1F44D=1".
using Usage = std::vector<std::pair<std::string, int32_t>>;

Usage ReadUsage() {
  Usage usage;
  const auto text = Settings::EmojiUsage.Get().value_or("");
  for (auto entry : Split(text, ',')) {
    const auto parts = Split(entry, '=');
    // Entries that do not parse are skipped, not fatal: of "1F525=3,bad,=2" only the first is
    // kept. They are gone from the setting after the next ReactionSent, which writes back only
    // what was read.
    const auto count = parts.size() == 2 ? Parse<int32_t>(parts[1]) : std::nullopt;
    if (count && !parts[0].empty()) usage.emplace_back(parts[0], *count);
  }
  return DistinctBy(std::move(usage), &Usage::value_type::first);
}

}  // namespace

void UniversalReactionManager::ReactionSent(const std::string& emojiId) {
  auto usage = ReadUsage();
  auto known = std::ranges::find(usage, emojiId, &Usage::value_type::first);
  // Inserting may move the elements, so the iterator must be taken anew. The new entry starts at 0
  // and gets its first use below.
  if (known == usage.end()) known = usage.insert(known, {emojiId, 0});
  ++known->second;
  std::string text;
  for (auto& [id, count] : usage) text += fmt::format("{}{}={}", text.empty() ? "" : ",", id, count);
  Settings::EmojiUsage.Set(text);
}

std::vector<std::string> UniversalReactionManager::GetTopUsedEmojis(int count) const {
  std::multimap<int32_t, std::string, std::greater<>> byUse;  // equal ones stay in order
  for (auto& [id, uses] : ReadUsage()) byUse.emplace(uses, id);
  std::vector<std::string> emojis;
  for (auto& [uses, id] : byUse) emojis.push_back(id);
  // The usual ones come after the user's own: with "1F600=2" and a count of 3 the result is 1F600,
  // 1F44F, 2764-FE0F. Without any history there are at most five, whatever the count.
  for (auto* usual : {"1F44F", "2764-FE0F", "1F44D", "1F44B", "1F525"}) emojis.emplace_back(usual);
  emojis = DistinctBy(std::move(emojis), std::identity());
  // A negative count turned into size_t would be huge and return everything; raised to 0 it gives
  // an empty list.
  if (emojis.size() > size_t(std::max(count, 0))) emojis.resize(std::max(count, 0));
  return emojis;
}

Task<std::vector<ReactionStatus>> UniversalReactionManager::SetMessageReactionAsync(std::string messageId,
                                                                                    std::string reactionId, bool set) {
  // Taking a reaction back does not lower its count.
  if (set) ReactionSent(reactionId);
  WireBuilder builder;
  // FlatBuffers needs strings to be finished before the table that refers to them is begun.
  const auto message = builder.Text(messageId), reaction = builder.Text(reactionId);
  auto request = inbox::CreateSetMessageReactionRequest(builder, message, reaction, set);
  auto answer = co_await _session->Send<inbox::SetMessageReactionResponse>(std::move(builder), request);
  // Copies what it needs, as the records live in the answer's buffer, which goes when the
  // coroutine ends.
  co_return ReadAll(answer->reactions(), [](const fbs::reaction::ReactionStatus& status) {
    return ReactionStatus{flatbuffers::GetString(status.id()), status.count(), status.local_user_reacted()};
  });
}

Task<UniversalReactionManager::Reactors> UniversalReactionManager::GetMessageReactions(
    std::string messageId, std::string reactionId, std::optional<std::string> lastUserId) {
  WireBuilder builder;
  const auto message = builder.Text(messageId), reaction = builder.Text(reactionId), last = builder.Text(lastUserId);
  auto request = inbox::CreateGetMessageReactionsRequest(builder, message, reaction, last);
  auto answer = co_await _session->Send<inbox::GetMessageReactionsResponse>(std::move(builder), request);
  // GetAll goes through the shared users, so those already held are updated and may dispatch
  // UserUpdated while the page is read.
  co_return Reactors{User::GetAll(answer->user()), answer->has_more()};
}

Task<> UniversalReactionManager::SendVWReaction(std::string reactionId, std::string userId, std::string roomId) {
  ReactionSent(reactionId);
  WireBuilder builder;
  const auto inRoom = builder.Text(roomId), to = builder.Text(userId), reaction = builder.Text(reactionId);
  auto request = room::CreateSendEmojiReactionRequest(builder, inRoom, to, reaction);
  co_await _session->Send<room::SendEmojiReactionResponse>(std::move(builder), request);
}

}  // namespace Vaziza
