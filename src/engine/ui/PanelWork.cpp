/*
 * Does the recurring work of a panel: scheduled actions, transitions, and bringing styles and
 * layout up to date, with the events about them. Actions and handlers may change these very lists,
 * so the lists are copied, swapped or walked by index while such code runs. What an action or a
 * handler throws is reported, and the rest goes on.
 */
#include "engine/ui/PanelWork.h"

#include "engine/EngineLog.h"

namespace Vaziza::Engine {

void PanelWork::Start(const Ref<ScheduledAction>& action) {
  if (!action->element) return;
  action->due = Clock::Current().Seconds() + action->left;
  _schedule.push_back(action);
}

// Keeps the time that is left for the next Start: due at 10 and paused at 7, an action started
// again at 20 is due at 23.
void PanelWork::Pause(ScheduledAction& action) {
  auto found = std::ranges::find(_schedule, &action, &Ref<ScheduledAction>::get);
  if (found == _schedule.end()) return;
  action.left = std::max(0.0, action.due - Clock::Current().Seconds());
  *found = nullptr;  // the list may be running
}

void PanelWork::RunSchedule() {
  const double now = Clock::Current().Seconds();
  // The count is fixed beforehand, so actions added meanwhile wait for the next run. The copied
  // reference keeps an action alive even if it pauses itself.
  for (size_t i = 0, count = _schedule.size(); i < count; ++i) {
    const auto scheduled = _schedule[i];
    if (!scheduled || !scheduled->element || scheduled->due > now) continue;
    auto& timing = scheduled->timing;
    const auto element = scheduled->element->Share();
    // Counted from now, so missed times aren't made up for: with 0.5 between runs, one due at 10.0
    // but run at 10.2 comes next at 10.7. Zero means every run, a negative value just once.
    scheduled->due = now + std::max(0.0, timing.every);
    if (timing.every < 0) scheduled->element = nullptr;  // it had its chance, even if it throws
    try {
      scheduled->action();
      if (timing.every >= 0 && timing.until && timing.until()) scheduled->element = nullptr;
    } catch (...) {
      ReportError(std::current_exception());
    }
  }
  std::erase_if(_schedule, [](auto& each) { return !each || !each->element; });
}

void PanelWork::Follow(VisualElement& element) {
  if (std::ranges::find(_transitioning, &element, &Ref<VisualElement>::get) == _transitioning.end()) {
    _transitioning.push_back(element.Share());
  }
}

void PanelWork::RunTransitions() {
  if (_transitioning.empty()) return;
  const double now = Clock::Current().Seconds();
  // Whoever has left the panel is dropped before anything advances.
  std::erase_if(_transitioning, [&](auto& element) { return ElementInternals::Of(*element).panel != &_panel; });
  for (auto& element : _transitioning) ElementInternals::Of(*element).AdvanceTransitions(now);
  SendTransitionEvents();
}

void PanelWork::SendTransitionEvents() {
  // A copy, as handlers may cause Follow to add elements.
  for (auto& element : std::vector(_transitioning)) {
    for (auto& [step, property, elapsed] : ElementInternals::Of(*element).GetRare().transitions.TakeEvents()) {
      auto send = [&](auto event) {
        event->property = InfoOf(property).sheetName;
        event->elapsedTime = elapsed;
        Send(*element, *event);
      };
      switch (step) {
        case ElementTransitions::Step::Run: send(TransitionRunEvent::GetPooled()); break;
        case ElementTransitions::Step::Start: send(TransitionStartEvent::GetPooled()); break;
        case ElementTransitions::Step::End: send(TransitionEndEvent::GetPooled()); break;
        case ElementTransitions::Step::Cancel: send(TransitionCancelEvent::GetPooled()); break;
      }
    }
  }
  std::erase_if(_transitioning, [](auto& each) { return !ElementInternals::Of(*each).rare->transitions.IsRunning(); });
}

void PanelWork::Validate() {
  // Called from within a handler: styles and layout are brought up to date at once, but the events
  // are left to the outer loop.
  if (_isSending) return Pass();
  constexpr int mostRounds = 10;
  for (int round = 0; round < mostRounds; ++round) {
    Pass();
    if (!_transitioning.empty()) SendTransitionEvents();
    // Done when the pass has left nothing to tell. Otherwise the handlers may have changed
    // something, and another round looks.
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
  // A new version of the variables may concern any rule, so the whole tree is matched again.
  if (std::exchange(_variableVersion, StyleSheet::VariableVersion()) != StyleSheet::VariableVersion()) {
    root.MarkStyle(ElementInternals::Match | ElementInternals::MatchBelow);
  }
  // Resolving may change others. The layout needs styles that stay as they are.
  constexpr int mostRounds = 5;
  for (int round = 0; round < mostRounds && (round == 0 || root.styleChangesBelow); ++round) root.ResolveStyleBelow();
  if (root.node.IsLayoutDirty()) {
    root.node.ComputeLayout(_panel.GetScaledDisplayWidth(), _panel.GetScaledDisplayHeight());
  }
  root.node.TakeLayoutChanges(_changes);
  for (auto& change : _changes) {
    auto& element = ElementInternals::Of(*change.node);
    // A mere move keeps the mesh; only another size needs a new one.
    if (change.before.Size() != element.node.Layout().Size()) element.MarkMesh();
    element.MarkBounds();
    element.MarkRepaint();
    _moved.push_back({element.element.Share(), change.before});
  }
  _changes.clear();
}

void PanelWork::Send(VisualElement& element, EventBase& event) {
  if (ElementInternals::Of(element).panel != &_panel) return;
  try {
    element.SendEvent(event);
  } catch (...) {
    ReportError(std::current_exception());
  }
}

void PanelWork::SendEvents() {
  // What handlers cause from here on gathers in the emptied lists and is sent in the next round.
  std::swap(_restyled, _sentRestyled);
  std::swap(_moved, _sentMoved);
  for (auto& element : _sentRestyled) Send(*element, *CustomStyleResolvedEvent::GetPooled());
  for (auto& [element, before] : _sentMoved) {
    auto& internals = ElementInternals::Of(*element);
    if (internals.panel == &_panel) Send(*element, *GeometryChangedEvent::GetPooled(before, element->Layout()));
    else internals.node.KeepLayoutChange(before);  // taken out by an event: it hears of it when it is back
  }
  _sentRestyled.clear();
  _sentMoved.clear();
}

}  // namespace Vaziza::Engine
