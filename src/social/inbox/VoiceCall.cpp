/*
 * Turns the server's record of a call into lists and sets that answer who is in it, comparing
 * users by id. The host is kept as an id and looked up among the participants at each request.
 */
#include "social/inbox/VoiceCall.h"

#include "core/Dates.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza::Inbox {

VoiceCall::VoiceCall(const fbs::inbox::VoiceCall& record)
    : Id(flatbuffers::GetString(record.id())), ConversationId(flatbuffers::GetString(record.conversation_id())),
      Participants(User::GetAll(record.participants())), Invited(User::GetAll(record.invited())),
      CreatedAt(FromUnixSeconds(int64_t(record.created_at()))), _hostId(flatbuffers::GetString(record.host_id())) {
  // A record without an end leaves EndedAt empty, and then HasEnded() is false.
  if (auto* end = record.ended_at()) EndedAt = FromUnixSeconds(int64_t(end->value()));
  for (auto* id : Entries(record.muted_participant_ids())) MutedIds.insert(id->str());
}

bool VoiceCall::Has(const std::vector<Ref<User>>& users, const std::string& userId) {
  return std::ranges::find(users, userId, &User::Id) != users.end();
}

Ref<User> VoiceCall::Host() const {
  const auto host = std::ranges::find(Participants, _hostId, &User::Id);
  return host == Participants.end() ? nullptr : *host;
}

}  // namespace Vaziza::Inbox
