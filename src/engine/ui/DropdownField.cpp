/*
 * Shows one text and lets the user pick another from a menu. The label's text is the value itself;
 * the index is looked up among the choices when asked for. Open builds the menu anew from the
 * choices and hangs it high in the panel's tree, outside the field, so Close has to take it away
 * when the field leaves the panel. A picked item closes the menu first and then sets the index,
 * which leads through SetValue to the change event.
 */
#include "engine/ui/DropdownField.h"

#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(DropdownField, BindableElement)

// The choices, as many as there is room for. Wheel, fingers and arrow keys lead to the others.
class DropdownField::Items final : public VisualElement {
 public:
  Items() : _all(Make<VisualElement>()) {
    AddToClassList(MenuContainerUssClassName);
    AddPhysical(_all);
    // Otherwise flex layout could squeeze the items into the menu's largest height, and Scroll
    // would find nothing beyond it.
    _all->Style().SetFlexShrink(0);
    RegisterCallback<WheelEvent>([this](WheelEvent& event) {
      constexpr float unitsPerDelta = 15;
      Scroll(event.delta.y * unitsPerDelta);
      event.StopPropagation();
    }).Keep();
    // Heard on the way down, before the item under the pointer, so that a drag can begin on an
    // item.
    RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) { _touched = _last = event.position.y; },
                                       TrickleDown::TrickleDown)
        .Keep();
    RegisterCallback<PointerMoveEvent>([this](PointerMoveEvent& event) { Drag(event); }, TrickleDown::TrickleDown)
        .Keep();
    RegisterCallback<NavigationMoveEvent>([this](NavigationMoveEvent& event) {
      if (event.direction == NavigationMoveEvent::Up) Step(-1);
      if (event.direction == NavigationMoveEvent::Down) Step(1);
    }).Keep();
  }

  VisualElement& ContentContainer() override { return *_all; }
  void Show(VisualElement& item) {
    const Rect place = item.Layout();
    const float room = ContentRect().height;
    if (place.y < _offset) Scroll(place.y - _offset);
    else if (place.Max().y > _offset + room) Scroll(place.Max().y - _offset - room);
  }

 private:
  void Scroll(float by) {
    // Items 300 high in a room of 200 give offsets from 0 to 100; items that fit give 0 alone.
    const float most = std::max(0.0f, _all->Layout().height - ContentRect().height);
    _offset = std::clamp(_offset + by, 0.0f, most);
    _all->Style().SetTranslate(Translate{0, -_offset});
  }
  void Drag(PointerMoveEvent& event) {
    constexpr float distance = 8;  // that makes a drag of a press
    if (!event.pressedButtons) return;
    if (!HasPointerCapture(event.pointerId)) {
      if (std::abs(event.position.y - _touched) < distance) return;
      CapturePointer(event.pointerId);  // from the item, which is not pressed any more
      for (auto& item : _all->Children()) item->SetActivePseudoState(false);
    }
    // A finger that goes up from 100 to 90 scrolls by 10, so the items follow it.
    Scroll(_last - event.position.y);
    _last = event.position.y;
  }
  void Step(int by) {
    const auto items = _all->Children();
    auto focused = std::ranges::find_if(items, [](auto& item) { return item->HasFocus(); });
    const auto next = focused - items.begin() + by;
    // With no item focused, or at either end, the focus stays where it is: the menu does not wrap
    // around.
    if (focused == items.end() || next < 0 || next >= std::ssize(items)) return;
    items[static_cast<size_t>(next)]->Focus();
    Show(*items[static_cast<size_t>(next)]);
  }

  const Ref<VisualElement> _all;
  float _offset = 0, _touched = 0, _last = 0;
};

DropdownField::DropdownField() : _text(Make<Label>()) {
  AddToClassList(UssClassName);
  SetFocusable(true);
  auto input = Make<VisualElement>(), arrow = Make<VisualElement>();
  input->AddToClassList(InputUssClassName);
  _text->AddToClassList(TextUssClassName);
  arrow->AddToClassList(ArrowUssClassName);
  AddPhysical(input);
  input->AddPhysical(_text);
  input->AddPhysical(arrow);
  RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) {
    if (event.button == 0 && OpensOnPointerDown()) Open();
  }).Keep();
  RegisterCallback<NavigationSubmitEvent>([this] { Open(); }).Keep();
  RegisterCallback<DetachFromPanelEvent>([this] { Close(); }).Keep();
}

int DropdownField::Index() const {
  // Of equal choices the first counts.
  auto found = std::ranges::find(_choices, Value());
  return found == _choices.end() ? -1 : static_cast<int>(found - _choices.begin());
}

void DropdownField::SetIndex(int index) {
  if (index >= 0 && index < static_cast<int>(_choices.size())) SetValue(std::string(_choices[index]));
}

void DropdownField::SetValue(const std::string& value) {
  if (value == Value()) return;
  // A copy, because Value() refers to the label's text, which the next line replaces.
  const std::string previous = Value();
  SetValueWithoutNotify(value);
  if (GetPanel()) SendEvent(*StringChangeEvent::GetPooled(previous, value));
}

void DropdownField::Open() {
  const auto panel = GetPanel();
  if (!panel || IsOpen() || !EnabledInHierarchy()) return;
  _menu = Make<VisualElement>();
  _menu->AddToClassList(MenuUssClassName);
  // The outermost element with sheets that covers the panel holds it: variables and appearance are the same there.
  VisualElement* const root = panel->VisualTree().get();
  VisualElement* host = root;
  const Vector2 size = root->Layout().Size();
  for (auto* from = PhysicalParent(); from && from != root; from = from->PhysicalParent()) {
    if (!from->StyleSheets().empty() && from->Layout().Size() == size) host = from;
  }
  // Sheets between the field and the host would not reach the menu there, so it gets them itself.
  for (auto* from = static_cast<VisualElement*>(this); from && from != host; from = from->PhysicalParent()) {
    for (auto& sheet : from->StyleSheets()) _menu->AddStyleSheet(sheet);
  }
  auto container = Make<Items>();
  const Rect place = WorldBound();
  container->Style().SetLeft(place.x);
  container->Style().SetWidth(place.width);
  // In a panel 600 high, a field from 400 to 430 has 170 below and 400 above: the menu opens
  // upwards, its bottom 200 from the panel's, at most 392 high.
  const float below = panel->GetScaledDisplayHeight() - place.Max().y;
  if (below >= place.y) container->Style().SetTop(place.Max().y);
  else container->Style().SetBottom(panel->GetScaledDisplayHeight() - place.y);
  constexpr float edge = 8;  // of the panel, left free
  container->Style().SetMaxHeight(std::max(below, place.y) - edge);
  _menu->Add(container);
  Ref<Button> chosen;
  for (size_t i = 0; i < _choices.size(); ++i) {
    auto item = Make<Button>([this, i] {
      const auto self = Share();
      Close();
      SetIndex(static_cast<int>(i));
    });
    item->SetText(_choices[i]);
    item->AddToClassList(MenuItemUssClassName);
    container->Add(item);
    // With a value that is none of the choices, the first item gets the focus but not the checked
    // state.
    if (i == 0 || static_cast<int>(i) == Index()) chosen = item;
  }
  if (Index() >= 0) chosen->SetCheckedPseudoState(true);
  _menu->RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) {
    if (event.Target() == _menu) Close();  // beside the items
  }).Keep();
  host->AddPhysical(_menu);
  s_current = std::static_pointer_cast<DropdownField>(Share());
  if (!chosen) return;
  // The new items have no places before this, and Show needs them.
  panel->ValidateLayout();
  container->Show(*chosen);
  chosen->Focus();  // for the arrow keys
}

void DropdownField::Close() {
  // Taken out first, so that a Close called from within the removal finds nothing to do.
  const auto menu = std::exchange(_menu, nullptr);
  if (!menu) return;
  if (s_current.lock().get() == this) s_current.reset();
  const auto panel = menu->GetPanel();
  // Asked before the removal, while the menu still contains the focused item.
  const auto focused = panel ? panel->Focus().FocusedElement() : nullptr;
  const bool hadFocus = focused && menu->Contains(focused.get());
  menu->RemoveFromHierarchy();
  if (hadFocus && GetPanel()) Focus();
}

}  // namespace Vaziza::Engine
