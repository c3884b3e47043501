#include "screens/chat/UnheardLines.h"

#include "screens/chat/UIChatHistoryCell.h"
#include "social/TextLimits.h"

namespace Vaziza::UI {

constexpr double ShownAfter = 1, GivenBackAfter = 45;  // seconds; a stalled connection recovers within half a minute
constexpr double RepeatedAfter = 10;  // since the connection is back: what was missed comes with it

UnheardLines::UnheardLines(Engine::VisualElement& chat, std::shared_ptr<UIChatHistoryProvider> history,
                           std::function<void(std::vector<std::string>)> giveBack)
    : _chat(chat), _history(std::move(history)), _giveBack(std::move(giveBack)) {}

void UnheardLines::Add(ChatHistoryMessage line, std::string typed) {
  const int id = line.UnheardId = ++_lastId;
  auto& added = _lines.emplace_back(std::move(line), std::move(typed));
  if (_isCutOff) Show(added);
  added.showing = _chat.Schedule(
      [this, id] {
        const auto found = std::ranges::find(_lines, id, [](auto& each) { return each.message.UnheardId; });
        if (found != _lines.end()) Show(*found);
      },
      {.delay = ShownAfter});
  added.givingUp = _chat.Schedule([this] { GiveUp(); }, {.delay = GivenBackAfter});
}

void UnheardLines::Show(Line& line) {
  if (!std::exchange(line.isShown, true)) _history->AddChatMessage(line.message);
}

void UnheardLines::Remove() {
  const auto line = std::move(_lines.front());
  _lines.pop_front();
  if (line.isShown) _history->RemoveUnheard(line.message.UnheardId);
}

// Rooms repeat lines in their order: those before it got lost. If a room has changed the words, it is the oldest.
void UnheardLines::OnHeard(std::string_view message) {
  const auto heard = std::ranges::find(_lines, Trim(message), [](auto& line) { return Trim(line.message.Message); });
  if (heard != _lines.end()) GiveBack(size_t(heard - _lines.begin()));
  if (!_lines.empty()) Remove();
}

// Nobody knows what has still got through.
void UnheardLines::OnConnectionLost() {
  _isCutOff = true;
  for (auto& line : _lines) Show(line);
}

void UnheardLines::OnConnectionRestored() {
  _isCutOff = false;
  _afterRestoring = _chat.Schedule(
      [this, last = _lastId] {
        const auto isOlder = [last](auto& line) { return line.message.UnheardId <= last; };
        GiveBack(size_t(std::ranges::count_if(_lines, isOlder)));
      },
      {.delay = RepeatedAfter});
}

// Who says something and leaves at once has said it.
void UnheardLines::GiveUp() {
  while (!_lines.empty() && !_lines.back().isShown) _lines.pop_back();
  GiveBack(_lines.size());
}

// What was for everybody goes out together, as far as one line holds it.
void UnheardLines::GiveBack(size_t count) {
  std::vector<std::string> typed;
  bool isForAll = false;
  for (; count > 0; --count) {
    const auto& line = _lines.front();
    const bool wasForAll = std::exchange(isForAll, !line.message.To);
    const std::string together = typed.empty() ? "" : typed.back() + "\n" + line.typed;
    const bool goesOn = !typed.empty() && wasForAll && isForAll && Utf16Length(together) <= TextLimits::ChatLine;
    if (goesOn) typed.back() = together;
    else typed.push_back(line.typed);
    Remove();
  }
  if (!typed.empty()) _giveBack(std::move(typed));
}

}  // namespace Vaziza::UI
