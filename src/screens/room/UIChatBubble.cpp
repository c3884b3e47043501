#include "screens/room/UIChatBubble.h"

#include "app/Settings.h"
#include "core/RichText.h"
#include "l10n/RightToLeft.h"
#include "ui/UIAnimation.h"
#include "ui/UIWorld.h"
#include "ui/texts/UILabel.h"
#include "ui/tween/TweenStyle.h"
#include "world2d/AvatarManager.h"
#include "world2d/ChatEvent.h"
#include "world2d/IPlayer.h"

namespace Vaziza::UI {

using VirtualWorld::AvatarManager;
using VirtualWorld::ChatEvent;
using VirtualWorld::PlayerStatus;

namespace {

constexpr float AppearDuration = 0.1f;

// Keeps it as long as the speaker is there.
class UIChatBubbleBinding final : public Engine::Component {
 public:
  Ref<UIChatBubble> bubble;
};

std::string TextOf(const ChatEvent& event) {
  constexpr std::array<std::string_view, 1> allowed = {"sprite"};
  const std::string& said =
      Settings::AutoTranslateVwChats.Get() || event.OriginalMessage.empty() ? event.Message : event.OriginalMessage;
  const auto name = "<b>" + RichTextUtils::RemoveAllTags(event.FromName) + "</b>";
  const auto badge = event.FromBadge == UserNameBadge::None
                         ? std::string()
                         : "<space=3px>" + UserNameBadgeExtensions::Sprite(event.FromBadge);
  const bool isArabic = Localization::RightToLeft::IsRightToLeft(said);
  return name + (isArabic ? "  " + badge + " " : badge + " ") + RichTextUtils::RemoveAllTags(said, allowed);
}

}  // namespace

Ref<UIChatBubble> UIChatBubble::Get(UIWorld& world, VirtualWorld::IPlayer& player) {
  auto& binding = player.ChatBubbleTransform().GetOrAdd<UIChatBubbleBinding>();
  if (!binding.bubble) {
    binding.bubble = std::make_shared<UIChatBubble>(world);
    binding.bubble->_transform = &player.ChatBubbleTransform();
    binding.bubble->SetIndicator(player.Status());
  }
  return binding.bubble;
}

void UIChatBubble::AddEvent(const ChatEvent& event) {
  auto label = Engine::Make<UILabel>();
  label->AddToClassList("chat-bubble-message");
  label->SetPicking(Engine::PickingMode::Ignore);
  label->SetEnableRichText(true);
  label->SetEmojiPrelocalizedText(TextOf(event));
  auto bubble = Engine::Make<Engine::VisualElement>();
  bubble->AddToClassList("chat-bubble");
  bubble->AddToClassList("chat-event--color-" + ToLower(NameOf(event.Type)));
  bubble->EnableInClassList("chat-event--whisper", event.IsWhisper);
  bubble->SetPicking(Engine::PickingMode::Ignore);
  bubble->Add(label);
  if (_status != PlayerStatus::Voice) SetIndicator(PlayerStatus::None);

  auto element = _world.AddElement(bubble, _transform,
                                   {.Pivot = {0.5f, 1},
                                    .CreationTime = event.ReceivedAt.time_since_epoch().count()});
  TweenScale(*bubble, Engine::Scale(Vector2{0, 1}), Engine::Scale(Vector2{1, 1})).Duration(AppearDuration).Play();
  auto end = [self = weak_from_this(), weak = Weak<UIWorldElement>(element)] {
    auto bubbles = self.lock();
    auto old = weak.lock();
    if (bubbles && old) bubbles->Remove(old);
  };
  const auto& settings = AvatarManager::Settings();
  _messages.push_back({.element = element});
  _messages.back().life =
      Tween::Wait(TweenTarget(element), settings.chatBubbleDuration).OnStop(end).Play();
  for (int i = 0, surplus = int(_messages.size()) - settings.chatBubbleMax; i < surplus; ++i) {
    Tween(_messages[i].life).Stop();  // which takes it away
  }
}

void UIChatBubble::Remove(const Ref<UIWorldElement>& element) {
  auto& content = *element->Content;
  TweenOpacity(content, 1, 0).Duration(AppearDuration).Play();
  TweenScale(content, 1, 0)
      .Duration(AppearDuration)
      .OnStop([self = weak_from_this(), element] {
        if (auto bubbles = self.lock()) std::erase_if(bubbles->_messages, [&](auto& m) { return m.element == element; });
        element->Dispose();
      })
      .Play();
}

void UIChatBubble::SetIndicator(PlayerStatus status) {
  if (status == _status) return;
  _status = status;
  if (_typing) std::exchange(_typing, nullptr)->Dispose();
  if (status != PlayerStatus::Typing) return;
  auto dots = Engine::Make<Engine::VisualElement>();
  dots->AddToClassList("chat-bubble__typing");
  dots->SetPicking(Engine::PickingMode::Ignore);
  for (int i = 0; i < 3; ++i) {
    auto dot = Engine::Make<Engine::VisualElement>();
    dots->Add(dot);
    TweenOpacity(*dot, 1, 0.3f).Duration(0.9f).Delay(0.2f * float(i)).PingPong().Loop().Play();
  }
  _typing = _world.AddElement(dots, _transform, {.Pivot = {0.5f, 1}, .AlwaysOverlap = true});
}

}  // namespace Vaziza::UI
