/*
 * Shows what is said and done above a speaker's place in the world. Events are composed into rich
 * text, pass through AddMessage, which holds back floods, and become bubbles in Show. Each bubble
 * has a timer whose end, early or not, leads to Remove, and this fades it out and disposes of it.
 * The typing or voice indicator takes the same way into the world through Add, but has no timer
 * and stands apart from the messages. Delayed callbacks hold the object weakly, so it has to be
 * owned by a shared pointer, as Get sees to.
 */
#include "screens/room/UIChatBubble.h"

#include "core/Async.h"
#include "core/RichText.h"
#include "core/signals/UserSignals.h"
#include "core/tween/TweenStyle.h"
#include "engine/FrameLoop.h"
#include "l10n/RightToLeft.h"
#include "l10n/Settings.h"
#include "screens/chat/UITypingIndicator.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/UIWorld.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIVoiceIndicator.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UrlDecorator.h"
#include "world/ChatEvent.h"
#include "world/IPlayer.h"
#include "world/Room.h"
#include "world2d/AvatarManager.h"

namespace Vaziza::UI {

using VirtualWorld::AvatarManager;
using VirtualWorld::BotChatEvent;
using VirtualWorld::ChatBubbleEvent;
using VirtualWorld::ChatEvent;
using VirtualWorld::ChatMessageType;
using VirtualWorld::PlayerStatus;

namespace {

constexpr float AppearDuration = 0.1f, GlideDuration = 0.1f;

// Keeps it as long as the place is there.
class UIChatBubbleBinding final : public Engine::Component {
 public:
  Ref<UIChatBubble> bubble;
};

// Returns one of its arguments by reference, so both must outlive the use. The original is shown
// only if translation is off and there is one.
const std::string& ShownOf(const std::string& message, const std::string& original) {
  return Settings::AutoTranslateVwChats.Get() || original.empty() ? message : original;
}

// The blank is a character: labels take the tag for one out of what people write.
std::string BadgeOf(UserNameBadge badge) {
  return badge == UserNameBadge::None ? "" : "\u00A0" + UserNameBadgeExtensions::Sprite(badge);
}

// A line runs as what is said does, however long the speaker's name is. That ends before a Latin word which follows.
std::string Compose(const std::string& speaker, const std::string& badge, const std::string& said) {
  // Tags are taken out before the bold one is added, so a name cannot style the line.
  const auto name = Boldened(RichTextUtils::RemoveAllTags(speaker));
  // What is said decides the direction, not the name: an Arabic name before an English sentence
  // takes the first form.
  if (!Localization::RightToLeft::IsRightToLeft(said)) return name + badge + " " + ToSpokenText(said);
  return "\u200F" + name + "\u200F  " + badge + " " + ToSpokenText(said);
}

}  // namespace

// One object for each place. It is replaced if its world is another one or has gone, since a lost
// world locks to null and so differs too.
UIChatBubble& UIChatBubble::Get(UIWorld& world, Engine::Node& place) {
  auto& bubble = place.GetOrAdd<UIChatBubbleBinding>().bubble;
  if (!bubble || bubble->_world.lock().get() != &world) bubble = std::make_shared<UIChatBubble>(world, place);
  return *bubble;
}

UIChatBubble* UIChatBubble::Get(UIWorld& world, VirtualWorld::IPlayer& player) {
  auto* place = player.ChatBubbleTransform();
  if (!place) return nullptr;
  auto& bubble = Get(world, *place);
  // Only at the first meeting with the player is the status taken from here. The user must be set
  // before, because the voice mark copies it as it is built.
  if (!bubble._user) {
    bubble._user = player.User();
    bubble.SetIndicator(player.Status());
  }
  return &bubble;
}

UIChatBubble::UIChatBubble(UIWorld& world, Engine::Node& place)
    : _world(std::static_pointer_cast<UIWorld>(world.Share())), _place(&place) {}

// A creation time of 0 stands for an indicator: it may always overlap and has no tween provider,
// so this object does not move it. The result is null once the world has gone, and callers have to
// test for that.
Ref<UIWorldElement> UIChatBubble::Add(const Ref<Engine::VisualElement>& content, int64_t creationTime) {
  const auto world = _world.lock();
  if (!world || world->IsDisposed()) return nullptr;
  const bool isMessage = creationTime != 0;
  return world->AddElement(content, _place,
                           {.Pivot = {0.5f, 1}, .AlwaysOverlap = !isMessage, .CreationTime = creationTime,
                            .TweenProvider = isMessage ? weak_from_this() : Weak<UIChatBubble>()});
}

// --- Lines

void UIChatBubble::AddEvent(const ChatEvent& event) {
  Look look{
      {"chat-event--color-" + ToLower(NameOf(event.Type))}, event.BackgroundColorOverride, event.FontColorOverride};
  if (event.IsWhisper) look.classes.push_back("chat-event--whisper");
  // Whispers and one's own lines count as coloured even without an override, which decides how
  // their links look.
  look.isColored = event.IsWhisper || event.Type == ChatMessageType::Self;
  AddMessage(Compose(event.FromName, BadgeOf(event.FromBadge), ShownOf(event.Message, event.OriginalMessage)),
             event.ReceivedAt, look);
}

void UIChatBubble::AddEvent(const BotChatEvent& event) {
  AddMessage(Compose(event.From ? event.From->Name : "", BadgeOf(UserNameBadge::Bot),
                     ShownOf(event.Message, event.OriginalMessage)),
             event.ReceivedAt, {{"chat-event--color-bot"}, event.BackgroundColorOverride, event.FontColorOverride});
}

void UIChatBubble::AddEvent(const ChatBubbleEvent& event) {
  // Without a name the message is taken as it is, and does not go through Compose.
  AddMessage(event.Name.empty() ? event.Message : Compose(event.Name, "", event.Message), event.ReceivedAt,
             {{}, event.BackgroundColorOverride, event.FontColorOverride});
}

// Thousands may come at once: of those that nobody would see only the last few are built.
void UIChatBubble::AddMessage(std::string text, Clock::Utc receivedAt, Look look) {
  const int frame = Engine::FrameLoop::Current().Time().frame;
  // The first line of a frame is shown at once, after any that still wait, so the order is kept.
  // Later ones in that frame wait: with a maximum of 3, of 1000 lines at once the first is built
  // and then only the last 3.
  if (std::exchange(_frame, frame) != frame) {
    ShowWaiting();
    return Show({std::move(text), receivedAt, std::move(look)});
  }
  // Only the line that finds the queue empty asks for the next frame, so there is one request for
  // the whole batch. If a new line comes first in that frame, it empties the queue itself and the
  // request finds nothing.
  if (_waiting.empty()) {
    Async::RunNextFrameOnMainThread([weak = weak_from_this()] {
      if (const auto bubbles = weak.lock()) bubbles->ShowWaiting();
    });
  }
  _waiting.push_back({std::move(text), receivedAt, std::move(look)});
  if (int(_waiting.size()) > AvatarManager::Settings().chatBubbleMax) _waiting.pop_front();
}

void UIChatBubble::ShowWaiting() {
  // The queue is emptied before the first line is shown, so no line can be shown twice.
  for (auto& line : std::exchange(_waiting, {})) Show(line);
}

void UIChatBubble::Show(const Line& line) {
  const auto& [text, receivedAt, look] = line;
  auto label = Engine::Make<UILabel>();
  label->AddToClassList("chat-bubble-message");
  label->SetPicking(Engine::PickingMode::Ignore);
  label->SetEnableRichText(true);
  // Only on white can the colours of links be read.
  using enum EntityUrlDecorationOption;
  label->SetEntityUrlDecoration(look.isColored || look.background ? Text : StyledText);
  label->SetEmojiPrelocalizedText(text);
  if (look.text) label->Style().SetColor(*look.text);
  auto bubble = Engine::Make<Engine::VisualElement>();
  bubble->AddToClassList("chat-bubble");
  for (auto& name : look.classes) bubble->AddToClassList(name);
  if (look.background) bubble->Style().SetBackgroundColor(*look.background);
  bubble->SetPicking(Engine::PickingMode::Ignore);
  bubble->Add(label);
  // Whoever has spoken is no longer typing, but a voice goes on beside what is written.
  if (_status != PlayerStatus::Voice) SetIndicator(PlayerStatus::None);

  // The time of receipt is not 0, and this is how Add knows a message.
  const auto element = Add(bubble, receivedAt.time_since_epoch().count());
  if (!element) return;
  TweenScale(*bubble, Engine::Scale(Vector2{0, 1}), Engine::Scale(Vector2{1, 1})).Duration(AppearDuration).Play();
  // Runs when the time is up and also when the timer is stopped. Both references are weak, so a
  // waiting timer keeps neither side alive.
  auto end = [self = weak_from_this(), weak = Weak<UIWorldElement>(element)] {
    auto bubbles = self.lock();
    auto old = weak.lock();
    if (bubbles && old) bubbles->Remove(old);
  };
  const auto& settings = AvatarManager::Settings();
  _messages.push_back({element, Tween::Wait(element, settings.chatBubbleDuration).OnStop(end).Play()});
  // The oldest go first: with 5 messages and a maximum of 3, numbers 0 and 1 are stopped. Remove
  // takes them out of the list only after they have faded, so the indices hold during the loop,
  // and those still fading are counted.
  for (int i = 0, surplus = int(_messages.size()) - settings.chatBubbleMax; i < surplus; ++i) {
    _messages[i].life.Stop();  // which takes it away
  }
}

// Opacity and scale run equally long, and only the second cleans up. It owns the element until
// then, so the element is disposed of even if this object has gone meanwhile.
void UIChatBubble::Remove(const Ref<UIWorldElement>& element) {
  auto& content = *element->Content;
  TweenOpacity(content, 1, 0).Duration(AppearDuration).Play();
  TweenScale(content, 1, 0)
      .Duration(AppearDuration)
      .OnStop([self = weak_from_this(), element] {
        if (auto bubbles = self.lock()) {
          std::erase_if(bubbles->_messages, [&](auto& m) { return m.element == element; });
        }
        element->Dispose();
      })
      .Play();
}

// Follows the speaker at once, but makes room for other lines in a while.
void UIChatBubble::TweenToPosition(UIWorldElement& element, Vector3 position, int bubblesBelow) {
  // Elements that are not in the list are left alone; a new bubble is among them until Show has
  // added it after Add.
  const auto message = std::ranges::find_if(_messages, [&](auto& each) { return each.element.get() == &element; });
  if (message == _messages.end()) return;
  const double now = Clock::Current().Seconds();
  // A glide starts when the number of bubbles below changes, from where the bubble is seen now,
  // even amid another glide. At its first placing there is no earlier height, so none starts.
  if (std::exchange(message->bubblesBelow, bubblesBelow) != bubblesBelow && message->y) {
    message->glide = *message->y - position.y;
    message->glideStart = now;
  }
  const float t = std::min(float(now - message->glideStart) / GlideDuration, 1.0f);
  // The rest of the glide is added to the present target, so the speaker's own movement shows at
  // once. From 100 to 70 the glide is 30: at t = 0 the height is 100, at 0.5 it is 85, and at 1 it
  // is 70.
  message->y = position.y + message->glide * (1 - t * t * (3 - 2 * t));
  element.Style().SetTranslate(Engine::Translate{position.x, *message->y});
}

// --- What somebody is doing

void UIChatBubble::SetIndicator(PlayerStatus status) {
  // Repeated reports of one status leave the indicator as it is, without fading and building it
  // anew.
  if (status == _status) return;
  _status = status;
  // As faint as the bubbles of the world, if it has chosen their colour.
  const auto* room = VirtualWorld::Room::Current();
  const float opacity = room ? room->IndicatorOpacity() : 1;
  // The field is cleared first, so a status without an indicator leaves none behind. The old
  // element is held by its tween until it has faded.
  if (const auto old = std::exchange(_indicator, nullptr)) {
    TweenOpacity(*old->Content, opacity, 0).Duration(AppearDuration).OnStop([old] { old->Dispose(); }).Play();
  }
  if (status == PlayerStatus::Typing) {
    auto dots = Engine::Make<UITypingIndicator>();
    dots->Style().SetOpacity(opacity);
    // Decided once, as the dots are made: they stand aside if there are messages at that moment.
    dots->EnableInClassList("typing-indicator--aside", !_messages.empty());
    _indicator = Add(dots, 0);
  }
  if (status != PlayerStatus::Voice) return;
  auto mark = Engine::Make<Engine::VisualElement>();
  mark->Style().SetOpacity(opacity);
  mark->AddToClassList("chat-bubble__voice");
  // Without a user, as for a place that was not reached through a player, a press does nothing.
  BindPress(*mark, [user = _user] {
    if (user) Signal::Dispatch(Signals::RoomVoiceUserClicked{user});
  });
  auto bars = Engine::Make<UIVoiceIndicator>();
  mark->Add(bars);
  // Add may return null here. The bare pointer below holds because the bars are a child of the
  // mark, which is the content of the same element.
  _indicator = Add(mark, 0);
  // It grows quiet by itself, but they talk until the status changes.
  if (_indicator) _indicator->OnLateUpdate = [bars = bars.get()] { bars->SetVolume(0.5f); };
}

}  // namespace Vaziza::UI
