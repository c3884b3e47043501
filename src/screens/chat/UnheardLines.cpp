#include "screens/chat/UnheardLines.h"

#include "screens/chat/UIChatHistoryCell.h"

namespace Vaziza::UI {

constexpr double ShownAfter = 1, GivenBackAfter = 45;  // seconds; a stalled connection recovers within half a minute

UnheardLines::UnheardLines(Engine::VisualElement& chat, std::shared_ptr<UIChatHistoryProvider> history,
                           std::function<void(std::string)> giveBack)
    : _chat(chat), _history(std::move(history)), _giveBack(std::move(giveBack)) {}

void UnheardLines::Add(ChatHistoryMessage line, std::string typed) {
  const int id = line.UnheardId = ++_lastId;
  auto& added = _lines.emplace_back(std::move(line), std::move(typed));
  added.showing = _chat.Schedule(
      [this, id] {
        const auto found = std::ranges::find(_lines, id, [](auto& each) { return each.message.UnheardId; });
        if (found == _lines.end()) return;
        found->isShown = true;
        _history->AddChatMessage(found->message);
      },
      {.delay = ShownAfter});
  added.givingUp = _chat.Schedule([this] { GiveUp(); }, {.delay = GivenBackAfter});
}

void UnheardLines::Remove() {
  const auto line = std::move(_lines.front());
  _lines.pop_front();
  if (line.isShown) _history->RemoveUnheard(line.message.UnheardId);
}

void UnheardLines::OnHeard() {
  if (!_lines.empty()) Remove();
}

// Who says something and leaves at once has said it. What comes back goes out as one line: all of it to those who were
// to hear the last.
void UnheardLines::GiveUp() {
  std::string typed;
  const auto to = _lines.empty() ? nullptr : _lines.back().message.To;
  while (!_lines.empty()) {
    const auto& line = _lines.front();
    if (line.isShown && line.message.To == to) typed += (typed.empty() ? "" : "\n") + line.typed;
    Remove();
  }
  if (!typed.empty()) _giveBack(std::move(typed));
}

}  // namespace Vaziza::UI
