/*
 * Puts a root element into the panel of its settings while the component is active, and takes it
 * out and makes a new, empty one when settings or order change.
 */
#include "engine/ui/InterfaceDocument.h"

namespace Vaziza::Engine {

void InterfaceDocument::SetSettings(Ref<PanelSettings> settings) {
  if (settings == _settings) return;
  Hide();
  _settings = std::move(settings);
  if (IsActive()) Show();
}

void InterfaceDocument::SetSortingOrder(int order) {
  if (std::exchange(_sortingOrder, order) == order || !_root) return;
  Hide();
  Show();
}

void InterfaceDocument::Show() {
  if (!_settings || _root) return;
  auto panels = Panel::All();
  // Panels are found by the identity of their settings, not by equal values.
  auto found = std::ranges::find(panels, _settings, &Panel::Settings);
  _panel = found == panels.end() ? Panel::Create(_settings) : (*found)->shared_from_this();

  _root = Make<VisualElement>();
  _root->SetPicking(PickingMode::Ignore);
  _root->SetUserProperty("sorting-order", _sortingOrder);
  auto& style = _root->Style();
  style.SetPosition(Position::Absolute);
  // Zero on all four sides stretches the root over the whole panel.
  for (auto set : {&InlineStyle::SetLeft, &InlineStyle::SetTop, &InlineStyle::SetRight, &InlineStyle::SetBottom}) {
    (style.*set)(0);
  }
  int index = 0;
  // Goes in behind its equals: order 1 among 0, 1, 3 gets index 2.
  for (auto& other : _panel->VisualTree()->Children()) {
    auto* order = other->GetUserProperty("sorting-order");
    if (!order || std::any_cast<int>(*order) > _sortingOrder) break;
    ++index;
  }
  _panel->VisualTree()->Insert(index, _root);
}

void InterfaceDocument::Hide() {
  if (!_root) return;
  std::exchange(_root, nullptr)->RemoveFromHierarchy();
  _panel = nullptr;
}

void InterfaceDocument::OnEnabled() { Show(); }
void InterfaceDocument::OnDisabled() { Hide(); }

}  // namespace Vaziza::Engine
