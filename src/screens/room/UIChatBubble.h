#pragma once
#include "core/tween/Tween.h"
#include "engine/scene/Node.h"
#include "social/PlayerStatus.h"
#include "ui/UIWorldElement.h"

namespace Vaziza {

namespace VirtualWorld {
class IPlayer;
struct BotChatEvent;
struct ChatBubbleEvent;
struct ChatEvent;
}  // namespace VirtualWorld

namespace UI {

class UIWorld;

// What somebody says, above their head: the last few lines, each for some seconds, and whether they type or talk.
// Touches go through the lines to whoever stands behind them.
class UIChatBubble final : public ITweenProvider, public std::enable_shared_from_this<UIChatBubble> {
 public:
  // There is one for each place where somebody speaks, as long as that and the view are there.
  static UIChatBubble* Get(UIWorld& world, VirtualWorld::IPlayer& player);  // none: nobody sees them
  static UIChatBubble& Get(UIWorld& world, Engine::Node& place);

  UIChatBubble(UIWorld& world, Engine::Node& place);
  void AddEvent(const VirtualWorld::ChatEvent& event);
  void AddEvent(const VirtualWorld::BotChatEvent& event);
  void AddEvent(const VirtualWorld::ChatBubbleEvent& event);
  void SetIndicator(VirtualWorld::PlayerStatus status);
  void TweenToPosition(UIWorldElement& element, Vector3 position, int bubblesBelow) override;

 private:
  struct Message {
    Ref<UIWorldElement> element;
    Tween life{};
    int bubblesBelow = 0;
    std::optional<float> y{};  // where it is seen
    float glide = 0;
    double glideStart = 0;
  };
  struct Look {
    std::vector<std::string> classes{};
    std::optional<Color> background{}, text{};
    bool isColored = false;  // not white
  };
  struct Line {
    std::string text;
    Clock::Utc receivedAt;
    Look look;
  };
  void AddMessage(std::string text, Clock::Utc receivedAt, Look look);
  void Show(const Line& line);
  void ShowWaiting();
  Ref<UIWorldElement> Add(const Ref<Engine::VisualElement>& content, int64_t creationTime);  // none without a view
  void Remove(const Ref<UIWorldElement>& element);

  const Weak<UIWorld> _world;
  const Engine::Handle<Engine::Node> _place;
  Ref<User> _user;                 // none where no player stands
  std::vector<Message> _messages;  // the oldest first
  std::deque<Line> _waiting;       // that came in the same frame as another one
  int _frame = -1;                 // in which the last line came
  Ref<UIWorldElement> _indicator;
  VirtualWorld::PlayerStatus _status{};
};

}  // namespace UI

}  // namespace Vaziza
