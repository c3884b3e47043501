#pragma once
#include "screens/chat/ChatHistory.h"

namespace Vaziza::UI {

class UIChatHistoryProvider;

// What the user has said, until the room repeats it: not before then have the others heard it. What takes long stands
// pale at the end of the history meanwhile. What was never heard is given back, to be said again.
class UnheardLines {
 public:
  UnheardLines(Engine::VisualElement& chat, std::shared_ptr<UIChatHistoryProvider> history,
               std::function<void(std::string typed)> giveBack);

  void Add(ChatHistoryMessage line, std::string typed);
  void OnHeard();  // the oldest one: rooms repeat them in their order
  void GiveUp();   // the room has gone

 private:
  struct Line {
    ChatHistoryMessage message;
    std::string typed;
    bool isShown = false;
    Connection showing{}, givingUp{};
  };
  void Remove();  // the oldest

  Engine::VisualElement& _chat;
  std::shared_ptr<UIChatHistoryProvider> _history;
  std::function<void(std::string)> _giveBack;
  std::deque<Line> _lines;
  int _lastId = 0;
};

}  // namespace Vaziza::UI
