/*
 * Turns what is said in a room into lines, and lines into text with tags. The Of overloads reduce
 * three kinds of event to one ChatHistoryMessage, which holds users in place of the event's
 * players, and Format later makes a prefix and a body from it. The wording depends on which user
 * is local, so one event reads differently to its sender and its receiver. Tags in a written
 * message are filtered before links and colours are added, or the added ones would go through the
 * filter too.
 */
#include "screens/chat/ChatHistory.h"

#include "core/RichText.h"
#include "engine/ui/VisualElement.h"
#include "l10n/EmojiUtils.h"
#include "l10n/strings/screens/chat.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "world/IPlayer.h"

namespace Vaziza::UI {

using VirtualWorld::BotChatEvent;
using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::IPlayer;
using VirtualWorld::PlayerToBotChatEvent;

// --- Lines

static Ref<User> UserOf(const IPlayer* player) { return player ? player->User() : nullptr; }

ChatHistoryMessage ChatHistoryMessage::Of(const ChatEvent& event) {
  return {.From = UserOf(event.From), .FromBadge = event.FromBadge, .To = UserOf(event.To), .Type = event.Type,
          .Message = event.Message, .OriginalMessage = event.OriginalMessage, .Language = event.Language,
          .ReactionId = event.ReactionId, .IsWhisper = event.IsWhisper};
}

ChatHistoryMessage ChatHistoryMessage::Of(const BotChatEvent& event) {
  return {.From = event.From, .FromBadge = UserNameBadge::Bot, .To = UserOf(event.To), .Type = ChatMessageType::Bot,
          .Message = event.Message, .OriginalMessage = event.OriginalMessage, .IsWhisper = event.IsWhisper};
}

// Type, OriginalMessage and Language keep their defaults. IsWhisper is what leads PrefixOf to the
// whisper wording.
ChatHistoryMessage ChatHistoryMessage::Of(const PlayerToBotChatEvent& event) {
  return {.From = UserOf(event.From), .To = event.To, .Message = event.Message, .IsWhisper = true};
}

// Needs a user. The message is finished here, tags included, and IsFriendJoin makes Format pass it
// on unfiltered and without a prefix.
ChatHistoryMessage ChatHistoryMessage::OfFriendWhoJoined(const Ref<User>& user) {
  const auto name = Boldened(WithBadge(user->Name, user->NameBadge(), true));
  return {.From = user, .FromBadge = user->NameBadge(), .Type = ChatMessageType::System,
          .Message = Strings::your_friend_joined_the_room.Format(name), .IsFriendJoin = true};
}

// --- Texts

namespace {

constexpr Color MentionColor{0.318f, 1, 0.647f};  // the chat is ink in both appearances

// The one by which others whisper to them. Rooms tell no other, so it never changes while somebody is there.
std::string NameOf(const Ref<User>& user) { return user ? user->Name : std::string(); }

std::string BoldNameOf(const Ref<User>& user) {
  return user ? Boldened(WithVerboseBadge(user->Name, user->NameBadge())) : std::string();
}

// The order of the checks counts: whispers come first, whatever their type, and a whisper to
// oneself reads as received. A whisper between two others falls through to the plain name.
std::string PrefixOf(const ChatHistoryMessage& line) {
  const auto isLocal = [](const Ref<User>& user) { return user && user->IsLocal(); };
  if (line.IsWhisper && isLocal(line.To)) return Strings::user_whispered.Format(BoldNameOf(line.From));
  if (line.IsWhisper && isLocal(line.From)) return Strings::you_whispered.Format(BoldNameOf(line.To));
  if (line.Type == ChatMessageType::RoomBoost) return Boldened(NameOf(line.From));
  if (line.Type == ChatMessageType::Tip) {
    if (!line.To) return Strings::user_tipped_the_room.Format(NameOf(line.From));
    if (isLocal(line.To)) return Strings::user_sent_you_a_tip.Format(NameOf(line.From));
    if (isLocal(line.From)) return Strings::you_sent_user_a_tip.Format(NameOf(line.To), NameOf(line.To));
    // A tip from one stranger to another gets no prefix.
    return {};
  }
  if (line.IsFriendJoin) return {};
  const auto name = Boldened(NameOf(line.From));
  return line.FromBadge == UserNameBadge::None
             ? name
             : fmt::format("{} {}", name, UserNameBadgeExtensions::VerboseSprite(line.FromBadge));
}

std::string ReactionText(const ChatHistoryMessage& line) {
  const auto emoji = EmojiUtils::UnicodeEmojiNameToSprite(line.ReactionId);
  return line.From && line.From->IsLocal() ? Strings::you_sent_user_a.Format(NameOf(line.To), emoji)
                                           : Strings::user_sent_you_a.Format(NameOf(line.From), emoji);
}

// Walks the text piece by piece and copies the blanks between pieces as they are, line breaks
// included. "hi @Ann, look" gives "hi ", a link on "@Ann," and " look": the comma belongs to the
// link, since only blanks end a piece.
std::string LinkMentions(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n";
  std::string result;
  while (!text.empty()) {
    // Without a further blank the search gives npos, the largest size_t, so min makes it the end
    // of the text.
    const size_t end = std::min(text.find_first_of(blanks), text.size());
    const auto piece = text.substr(0, end);
    // A lone "@" stays plain text.
    if (piece.size() > 1 && piece.starts_with('@')) {
      std::string address(piece);
      std::erase_if(address, [](char c) { return c == '<' || c == '>'; });  // which would end the tag
      result += Colored(Link(piece, address), MentionColor);
    } else {
      result += piece;
    }
    const size_t next = std::min(text.find_first_not_of(blanks, end), text.size());
    result += text.substr(end, next - end);
    // Each round takes at least one character, of a piece or of the blanks, so the loop ends.
    text.remove_prefix(next);
  }
  return std::string(Trim(result));
}

}  // namespace

ChatHistoryTexts Format(const ChatHistoryMessage& line) {
  ChatHistoryTexts texts{.Prefix = std::string(Trim(PrefixOf(line)))};
  // A reaction replaces the written message, and OriginalMessage stays empty.
  if (!line.ReactionId.empty()) {
    texts.Message = ReactionText(line);
  } else if (line.IsFriendJoin) {
    texts.Message = line.Message;
  } else {
    texts.Message = LinkMentions(RichTextUtils::RemoveUnsafeTags(line.Message));
    texts.OriginalMessage = LinkMentions(RichTextUtils::RemoveUnsafeTags(line.OriginalMessage));
  }
  return texts;
}

// Goes through all types, not just the given one, so that an element used again for another line
// loses its former colour.
void SetChatClasses(Engine::VisualElement& element, ChatMessageType type, bool isWhisper) {
  for (auto& [name, value] : NamesOf(ChatMessageType())) {
    element.EnableInClassList("chat-event--color-" + ToLowerAscii(name), value == type);
  }
  element.EnableInClassList("chat-event--whisper", isWhisper);
}

}  // namespace Vaziza::UI
