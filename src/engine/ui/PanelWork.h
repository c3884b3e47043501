#pragma once
#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

// What a panel has to do for its elements, and whether there is anything to do.
class PanelWork {
 public:
  explicit PanelWork(Panel& panel) : _panel(panel) {}

  // Time. Actions run in the order in which they came.
  void Start(const Ref<ScheduledAction>& action);
  void Pause(ScheduledAction& action);
  void RunSchedule();

  // Styles and layout, then the events about them, until nothing changes any more. Within one of these events it only
  // brings styles and layout up to date: the events about that come afterwards.
  void Validate();
  void CustomStyleChanged(VisualElement& element) { _restyled.push_back(element.Share()); }

  // Transitions go on in every frame until they have arrived.
  void Follow(VisualElement& element);
  void RunTransitions();

  bool needsDrawing = true;

 private:
  struct Moved {
    Ref<VisualElement> element;
    Rect before;
  };
  void Pass();
  void Send(VisualElement& element, EventBase& event);
  void SendEvents();
  void SendTransitionEvents();

  Panel& _panel;
  std::vector<Ref<ScheduledAction>> _schedule;
  std::vector<FlexNode::Change> _changes;
  std::vector<Ref<VisualElement>> _restyled, _sentRestyled;
  std::vector<Moved> _moved, _sentMoved;
  std::vector<Ref<VisualElement>> _transitioning;
  int _variableVersion = StyleSheet::VariableVersion();
  bool _isSending = false;
};

}  // namespace Vaziza::Engine
