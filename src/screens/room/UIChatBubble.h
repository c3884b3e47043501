#pragma once
#include "engine/scene/Node.h"
#include "social/PlayerStatus.h"
#include "ui/UIWorldElement.h"
#include "ui/tween/Tween.h"

namespace Vaziza {

namespace VirtualWorld {
class IPlayer;
struct ChatEvent;
}  // namespace VirtualWorld

namespace UI {

class UIWorld;

// What somebody says, above their head: the last few lines, each for some seconds, and three dots while they type.
class UIChatBubble final : public std::enable_shared_from_this<UIChatBubble> {
 public:
  static Ref<UIChatBubble> Get(UIWorld& world, VirtualWorld::IPlayer& player);  // there is one for each, once asked for

  explicit UIChatBubble(UIWorld& world) : _world(world) {}
  void AddEvent(const VirtualWorld::ChatEvent& event);
  void SetIndicator(VirtualWorld::PlayerStatus status);

 private:
  struct Message {
    Ref<UIWorldElement> element;
    Tween life{};
  };
  void Remove(const Ref<UIWorldElement>& element);

  UIWorld& _world;
  Engine::Handle<Engine::Node> _transform;
  std::vector<Message> _messages;  // the oldest first
  Ref<UIWorldElement> _typing;
  VirtualWorld::PlayerStatus _status{};
};

}  // namespace UI

}  // namespace Vaziza
