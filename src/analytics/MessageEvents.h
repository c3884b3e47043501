/*
 * Plain records that callers fill and pass to the analytics log. The EVENT line in each gives the
 * event's name and lists its fields, so a new field has to be added there as well as declared.
 */
#pragma once
#include "analytics/AnalyticsEvent.h"

// What users send each other: messages, gifts, tips.
namespace Vaziza::Analytics {

struct NamedGroupDm {
  int num_participants;
  std::string content, conversation_id;  // the new name
  EVENT("Messenger_NamedGroupDM", num_participants, content, conversation_id)
};

struct ModifiedDMGroupMember {
  std::string type;      // of the conversation
  int num_participants;  // afterwards
  std::string conversation_id;
  // Removing somebody sets added to false and leaves promoted empty; promoting sets promoted to
  // true and leaves added empty. An empty one therefore means that this was not the change.
  std::optional<bool> added{}, promoted{};  // one of them: otherwise they were removed, demoted
  EVENT("Messenger_ModifiedDMGroupMember", type, num_participants, conversation_id, added, promoted)
};

// Has no fields: that it happened is the whole message.
struct ContactWaved {
  EVENT("Messenger_Waved")
};

struct GiftSent {
  std::string gift_id, gift_name;
  std::optional<std::string> gift_recipient_id{}, gift_recipient{};
  std::string gift_item_content;  // names of what is in it
  std::string gift_rarity;
  EVENT("Gift_Sent", gift_id, gift_name, gift_recipient_id, gift_recipient, gift_item_content, gift_rarity)
};

struct TippingSentTip {
  int amount_to_recipient, fee_collected;  // in gold
  std::string currency, message;
  // Nothing here enforces that a user or a tip jar is named; that is up to whoever fills the
  // record.
  std::optional<std::string> sent_to_user_id, sent_to_username, sent_to_tip_jar_id, sent_in_vw_room_id,
      sent_in_vw_room_name;
  bool sent_in_vw_recipient_in_voice = false, sent_in_vw_sender_in_voice = false,
       sent_in_vw_live_broadcast_enabled = false;
  // Unlike the room's id and name this can't be absent, so a number is sent even without a room.
  // Read it together with the id.
  int sent_in_vw_room_user_count;
  EVENT("Tipping_SentTip", amount_to_recipient, fee_collected, currency, message, sent_to_user_id, sent_to_username,
        sent_to_tip_jar_id, sent_in_vw_room_id, sent_in_vw_room_name, sent_in_vw_recipient_in_voice,
        sent_in_vw_sender_in_voice, sent_in_vw_live_broadcast_enabled, sent_in_vw_room_user_count)
};

struct TippingClaimedTipJar {
  int amount_collected;
  std::string currency_collected, room_name, room_id, tip_jar_id;
  EVENT("Tipping_ClaimedTipJar", amount_collected, currency_collected, room_name, room_id, tip_jar_id)
};

struct VoiceCallParticipationEnded {
  std::string voice_call_id, conversation_id;
  int call_length;  // in seconds, as far as the user was in it
  // Acceptance is counted for invitations to the call, not for those to a room.
  int total_unique_participants, sent_room_invite_count, sent_call_invite_count, accepted_call_invite_count;
  std::string conversation_type, call_end_type;
  EVENT("VoiceCall_ParticipationEnded", voice_call_id, conversation_id, call_length, total_unique_participants,
        sent_room_invite_count, sent_call_invite_count, accepted_call_invite_count, conversation_type, call_end_type)
};

}  // namespace Vaziza::Analytics
