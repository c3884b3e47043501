#pragma once
#include "commands/People.h"

namespace Vaziza {
class User;
}
namespace Vaziza::Engine {
class VisualElement;
}
namespace Vaziza::Inbox {
class Conversation;
}

namespace Vaziza::UI {

class UIView;

// Brings up a conversation wherever there is room for it: beside the view that asks, on its stack, or over everything.
class ConversationOpener {
 public:
  using Users = std::vector<Ref<User>>;

  static void Open(const Ref<Inbox::Conversation>& conversation, const Engine::VisualElement* parentView = nullptr);
  // The conversation of exactly these, or a new one with them. The view is busy until it is found.
  struct Options {
    std::string InitialMessage{};
    bool Popup = false;  // over everything, even where the view could make room
    bool Disable = true;
    bool ReturnsToInbox = false;  // from the conversation, past the view
    std::function<void()> OnFinished{};
  };
  static void OpenWith(UIView& view, Users receivers, Options options);
  static void OpenWith(UIView& view, Users receivers) { OpenWith(view, std::move(receivers), Options()); }
  static Task<> OpenWithAsync(Users receivers, std::string initialMessage, Weak<UIView> parentView,
                              bool returnsToInbox = false);
  static Task<> OpenWithUser(RouteToConversationWithUser who);
  static Task<> OpenById(std::string conversationId);
  static Task<> OpenCrewConversation(std::string crewId, Weak<UIView> parentView);
};

}  // namespace Vaziza::UI
