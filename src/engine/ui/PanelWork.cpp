#include "engine/ui/PanelWork.h"

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

void PanelWork::Start(const Ref<ScheduledAction>& action) {
  if (!action->element) return;
  action->due = Clock::Current().Seconds() + action->left;
  _schedule.push_back(action);
}

void PanelWork::Pause(ScheduledAction& action) {
  auto found = std::ranges::find(_schedule, &action, &Ref<ScheduledAction>::get);
  if (found == _schedule.end()) return;
  action.left = std::max(0.0, action.due - Clock::Current().Seconds());
  *found = nullptr;  // the list may be running
}

void PanelWork::RunSchedule() {
  const double now = Clock::Current().Seconds();
  for (size_t i = 0, count = _schedule.size(); i < count; ++i) {
    const auto scheduled = _schedule[i];
    if (!scheduled || !scheduled->element || scheduled->due > now) continue;
    auto& timing = scheduled->timing;
    const auto element = scheduled->element->Share();
    scheduled->due = now + std::max(0.0, timing.every);
    try {
      scheduled->action();
      if (timing.every < 0 || (timing.until && timing.until())) scheduled->element = nullptr;
    } catch (...) {
      ReportError(std::current_exception());
    }
  }
  std::erase_if(_schedule, [](auto& each) { return !each || !each->element; });
}

void PanelWork::Validate() {
  if (_isSending) return Pass();
  constexpr int mostRounds = 10;
  for (int round = 0; round < mostRounds; ++round) {
    Pass();
    if (_restyled.empty() && _moved.empty()) return;
    _isSending = true;
    SendEvents();
    _isSending = false;
  }
  LogWarning(fmt::format("the layout of panel '{}' changes with every event about it; it goes on in the next frame",
                         _panel.Settings()->name));
}

void PanelWork::Pass() {
  auto& root = ElementInternals::Of(*_panel.VisualTree());
  root.ResolveStyleBelow();
  if (root.node.IsLayoutDirty()) {
    root.node.ComputeLayout(_panel.GetScaledDisplayWidth(), _panel.GetScaledDisplayHeight());
  }
  root.node.TakeLayoutChanges(_changes);
  for (auto& change : _changes) {
    auto& element = ElementInternals::Of(*change.node);
    if (change.before.Size() != element.node.Layout().Size()) element.MarkMesh();
    element.MarkBounds();
    _moved.push_back({element.element.Share(), change.before});
    needsDrawing = true;
  }
  _changes.clear();
}

void PanelWork::SendEvents() {
  auto send = [&](VisualElement& element, EventBase& event) {
    if (ElementInternals::Of(element).panel != &_panel) return;
    try {
      element.SendEvent(event);
    } catch (...) {
      ReportError(std::current_exception());
    }
  };
  std::swap(_restyled, _sentRestyled);
  std::swap(_moved, _sentMoved);
  for (auto& element : _sentRestyled) send(*element, *CustomStyleResolvedEvent::GetPooled());
  for (auto& [element, before] : _sentMoved) {
    send(*element, *GeometryChangedEvent::GetPooled(before, element->Layout()));
  }
  _sentRestyled.clear();
  _sentMoved.clear();
}

}  // namespace Vaziza::Engine
