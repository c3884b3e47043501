/*
 * Words messages for the places that show them: the list of conversations, the conversation
 * itself, quotes and reports. Preview handles deletion and the kinds that need shorter words, and
 * passes several others on to FormattedContent, which picks the text by type. Plain text ends in
 * ContentWithEditedSuffix in both, and streaks in StreakText. Quotes have rules of their own,
 * which ShortText borrows. Trade messages carry a step's key as their content, and the table of
 * steps turns it into words and an icon.
 */
#include "core/Dates.h"
#include "core/Log.h"
#include "core/RichText.h"
#include "device/AppearanceManager.h"
#include "items/GameItem.h"
#include "l10n/EmojiUtils.h"
#include "l10n/strings/social/inbox.h"
#include "social/StringExtensions.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"

namespace Vaziza::Inbox {

using UI::EmojiUtils;

// A preview or a quote has a single row, so "a\nb" becomes "a b".
static std::string OnOneLine(std::string_view text) { return Replace(text, "\n", " "); }

// Key is what Content holds in a trade message, so it has to match the servers' spelling exactly.
// The icon of Updated is the one for removal; TradeIcon swaps it when something was added.
const TradeMessage TradeMessage::Created{"created", Strings::you_created_trade, Strings::user_created_trade,
                                         "icon-trade-status-started"},
    TradeMessage::Updated{"updated", Strings::you_updated_trade, Strings::user_updated_trade,
                          "icon-trade-status-removed"},
    TradeMessage::Unlocked{"unlocked", Strings::you_unlocked_trade, Strings::user_unlocked_trade,
                           "icon-trade-status-unlocked"},
    TradeMessage::Locked{"locked", Strings::you_locked_trade, Strings::user_locked_trade, "icon-trade-status-locked"},
    TradeMessage::Accepted{"accepted", Strings::you_accepted_trade, Strings::user_accepted_trade,
                           "icon-trade-status-confirmed"},
    TradeMessage::Cancelled{"cancelled", Strings::you_cancelled_trade, Strings::user_cancelled_trade,
                            "icon-trade-status-cancelled"},
    TradeMessage::Collected{"collected", Strings::you_collected_trade, Strings::user_collected_trade,
                            "icon-trade-status-collected"};

const TradeMessage* TradeMessage::Find(std::string_view key) {
  // A new step has to be listed here too, or its key is never found. The addresses returned are
  // those of the constants, which lets callers compare pointers.
  for (auto* step : {&Created, &Updated, &Unlocked, &Locked, &Accepted, &Cancelled, &Collected}) {
    if (step->Key == key) return step;
  }
  return nullptr;
}

std::string TradeMessage::MessageForKey(std::string_view key, bool fromLocalUser) {
  auto* step = Find(key);
  // An unknown key is logged and worded as Created, so that the caller gets a sentence in any
  // case.
  if (!step) {
    Log::Warning("Unsupported key: {}", key);
    step = &Created;
  }
  return fromLocalUser ? step->LocalUser : step->OtherUser;
}

// An "updated" message whose last change is an Add gets icon-trade-status-added. With a removal,
// or with no changes, it keeps the step's own icon-trade-status-removed.
std::string_view Message::TradeIcon() const {
  const auto* step = TradeMessage::Find(Content);
  const bool adds = !TradeChanges.empty() && TradeChanges.back().Type == fbs::inbox::TradeChangeType::Add;
  if (step == &TradeMessage::Updated && adds) return "icon-trade-status-added";
  return step ? step->Icon : "";
}

std::string Message::ConversationUpdateText(std::string_view content) {
  // Only the first word decides; whatever follows it is ignored. "pinned abc" gives "pinned", and
  // without a space the whole content is the word, since substr accepts npos.
  const auto word = content.substr(0, content.find_first_of(" \t\n"));
  if (word == "joined") return Strings::user_joined_the_group;
  if (word == "left") return Strings::user_left_the_group;
  if (word == "banned") return Strings::user_was_banned_from_group;
  if (word == "pinned") return Strings::pinned_a_message;
  return "";
}

std::string Message::Preview(bool isGroup) const {
  const bool isLocal = Sender.IsLocal();
  const auto sender = Sender.Name();
  // This comes before the types, because Delete empties Content and leaves Type as it was.
  if (IsDeleted) {
    return isLocal && !isGroup ? std::string(Strings::you_deleted_a_message)
                               : Strings::user_deleted_a_message.Format(sender);
  }
  switch (Type) {
    case MessageType::Trade: return TradeMessage::MessageForKey(Content, isLocal);
    case MessageType::Image:
      return isLocal && !isGroup ? std::string(Strings::you_sent_a_gif) : Strings::user_sent_a_gif.Format(sender);
    case MessageType::RoomInvite: return Strings::shared_an_invite;
    case MessageType::Media: return Strings::tap_to_see_attachment;
    // The list doesn't count down, so a lost streak is worded here as if it couldn't be restored.
    case MessageType::Streak: return StreakText(false);
    case MessageType::ConversationUpdated:
    case MessageType::Gift:
    case MessageType::Tip:
    case MessageType::VoiceCall:
    case MessageType::Reaction:
    case MessageType::Giftable: return FormattedContent();
    default: break;
  }
  const auto content = OnOneLine(ContentWithEditedSuffix());
  // In a group the sender is named even if it is the local user. Between two people only the local
  // user's messages are marked, as the rest can come from just one person.
  if (isGroup) return Strings::user_sent_a_message.Format(sender, content);
  return isLocal ? Strings::you_sent_a_message.Format(content) : content;
}

// For an Image this returns an address and not words, which is why Preview words that type itself.
// The types not listed end as plain text.
std::string Message::FormattedContent() const {
  const bool isLocal = Sender.IsLocal();
  switch (Type) {
    case MessageType::Trade:
      // An update that came with no changes has no item to name and gets the step's general words
      // below.
      if (Content == TradeMessage::Updated.Key && !TradeChanges.empty()) {
        const auto& change = TradeChanges.front();
        // By day the colours of rarities can't be read on a message.
        const auto name = UI::LightMode::IsEnabled() ? Boldened(change.Item->DisplayName(true))
                                                     : change.Item->RichTextDisplayName(true);
        return change.Type == fbs::inbox::TradeChangeType::Add ? Strings::trade_added_item.Format(name)
                                                               : Strings::trade_removed_item.Format(name);
      }
      return TradeMessage::MessageForKey(Content, false);
    case MessageType::Image: return MediaUrl;
    case MessageType::ConversationUpdated: return ConversationUpdateText(Content);
    case MessageType::Gift: return Strings::sent_a_gift.Format(Sender.Name());
    case MessageType::Tip:
      // Tips made on this device always have a message, as their constructor fills in a default.
      // The wording below is for records that came without one.
      if (Tip && Tip->CustomMessage) return *Tip->CustomMessage;
      return isLocal ? std::string(Strings::you_sent_a_tip) : Strings::user_sent_you_a_tip.Format(Sender.Name());
    case MessageType::RoomInvite:
      return IsRoomInvite() ? Strings::shared_a_room_invite : Strings::shared_a_world_invite;
    case MessageType::VoiceCall: return Strings::started_a_call;
    case MessageType::Reaction: {
      const auto emoji = EmojiUtils::UnicodeEmojiNameToSprite(Content);
      // The name is put inside a rich text, where its tags would change how the rest looks.
      const auto room = RichTextUtils::RemoveAllTags(WhisperRoomName);
      return isLocal ? Strings::you_sent_a_in.Format(emoji, room) : Strings::sent_you_a_in.Format(emoji, room);
    }
    case MessageType::Giftable: return isLocal ? Strings::sent_a_gift_sender : Strings::sent_a_gift_receiver;
    case MessageType::Streak: return StreakText(true);
    default: return ContentWithEditedSuffix();
  }
}

std::string Message::ContentWithEditedSuffix() const {
  // All three conditions are needed: with no contact or no known sender there is nobody to name,
  // and the empty content is returned as it is.
  if (Content.empty() && !Contacts.empty() && Sender.Find()) {  // the servers leave the words to the client
    return Strings::your_contact_joined_vaziza.Format(Boldened(Contacts.front().ContactName),
                                                      Boldened(Sender.Find()->Name));
  }
  auto content = UI::LightMode::FixColorTags(Content);
  return EditCount > 0 ? Strings::message_edited.Format(content) : content;
}

// Without metadata, or with a status not listed, the message's own content is shown. Every listed
// status but Lost returns from the switch; Lost goes on below, where its words depend on whether
// the streak can still be restored.
std::string Message::StreakText(bool allowTimer) const {
  using Streaks::StreakStatus;
  constexpr std::string_view fire = R"(<sprite="FireIcon" name="badge">)",
                             ash = R"(<sprite="FireIconGreySmall" name="badge">)",
                             hourglass = R"(<sprite="HourglassIcon" name="badge">)";
  if (!StreakMetadata) return Content;
  const int count = StreakMetadata->StreakCount;
  switch (StreakMetadata->Status) {
    case StreakStatus::Started: return Strings::youre_on_a_roll_just_1_more_day_to_unlock_your_streak;
    case StreakStatus::Unlocked: return Strings::you_unlocked_a_streak_interact_everyday.Format(fire);
    case StreakStatus::AtRisk: return Strings::dont_let_your_streak_end.Format(hourglass);
    case StreakStatus::Restored:
      return Sender.IsLocal() ? Strings::you_restored_your_n_day_streak.Format(count, fire)
                              : Strings::user_restored_your_n_day_streak.Format(Sender.Name(), count, fire);
    case StreakStatus::Lost: break;
    default: return Content;
  }
  const auto* inbox = Module::TryGet<IInboxManager>();
  // The pointer is null if there is no inbox, if the caller wants no timer, or if the inbox
  // doesn't know the streak. All three lead to the plain words for a lost streak.
  const auto* streak = inbox && allowTimer ? inbox->TryGetStreakInfo(StreakMetadata->StreakId) : nullptr;
  if (!streak || !streak->CanRestore()) return Strings::lost_your_n_day_streak.Format(count, ash);
  // RestoreMetadata may be read only after CanRestore has said yes. The time left is worked out at
  // this call, so a text already made doesn't count down; it has to be asked for again.
  const auto left = streak->RestoreMetadata->RestoreableUntil - Clock::Current().UtcNow();
  const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(left).count();
  return Strings::lost_your_n_day_streak_restore_it_time_left.Format(count, ash,
                                                                     LocalizedValue::TimeLeft(int32_t(seconds)));
}

std::string Message::FormattedSupportMessage() const {
  const auto& sender = Sender.Find();  // by the name that nobody else has
  // Floor rounds down even for times before 1970, so the time of day is never negative. A moment
  // 47229.8 seconds into the day is written as 13:07:09, in UTC.
  const auto day = std::chrono::floor<std::chrono::days>(Received);
  const std::chrono::hh_mm_ss time(std::chrono::floor<std::chrono::seconds>(Received - day));
  return fmt::format("{} {:02}:{:02}:{:02} @{}: {}", ToDateString(day), time.hours().count(), time.minutes().count(),
                     time.seconds().count(), sender ? sender->Name : "", FormattedContent());
}

std::string Message::ShortText() const {
  // A temporary quote is made of this message, so that a reference to it reads the same as a reply
  // to it. The type needs its namespace, as the name alone means the field.
  return Inbox::RepliedMessage{Id, Content, Sender, Type, IsDeleted}.FormattedContent();
}

// A quote has no edit count, trade changes or tip details, so its words come from the type,
// content and sender alone. That is why a tip or an attachment gets a general phrase here.
std::string RepliedMessage::FormattedContent() const {
  switch (Type) {
    case MessageType::Trade: return TradeMessage::MessageForKey(Content, Sender.IsLocal());
    case MessageType::Image:
    case MessageType::Media: return Strings::shared_an_attachment;
    case MessageType::ConversationUpdated: return Message::ConversationUpdateText(Content);
    case MessageType::Tip: return Strings::sent_a_tip;
    case MessageType::RoomInvite: return Strings::shared_their_location;
    case MessageType::VoiceCall: return Strings::started_a_call;
    case MessageType::Reaction: return EmojiUtils::UnicodeEmojiNameToSprite(Content);
    case MessageType::Text:
    case MessageType::Url:
    case MessageType::Gift: return OnOneLine(Content);
    // Streak and Giftable are among the types that end here.
    default: return Strings::empty;
  }
}

}  // namespace Vaziza::Inbox
