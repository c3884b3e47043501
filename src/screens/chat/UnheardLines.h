#pragma once
#include "screens/chat/ChatHistory.h"

namespace Vaziza::UI {

class UIChatHistoryProvider;

// What the user has said, until the room repeats it: not before then have the others heard it. What takes long stands
// pale at the end of the history meanwhile. What was never heard is given back, to be said again.
class UnheardLines {
 public:
  UnheardLines(Engine::VisualElement& chat, std::shared_ptr<UIChatHistoryProvider> history,
               std::function<void(std::vector<std::string> typed)> giveBack);

  void Add(ChatHistoryMessage line, std::string typed);
  void OnHeard(std::string_view message);
  void OnConnectionLost();
  void OnConnectionRestored();
  void GiveUp();  // the room has gone

 private:
  struct Line {
    ChatHistoryMessage message;
    std::string typed;
    bool isShown = false;
    Connection showing{}, givingUp{};
  };
  void Show(Line& line);
  void GiveBack(size_t count);  // of the oldest
  void Remove();                // the oldest

  Engine::VisualElement& _chat;
  std::shared_ptr<UIChatHistoryProvider> _history;
  std::function<void(std::vector<std::string>)> _giveBack;
  std::deque<Line> _lines;
  Connection _afterRestoring;
  int _lastId = 0;
  bool _isCutOff = false;
};

}  // namespace Vaziza::UI
