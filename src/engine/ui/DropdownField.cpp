#include "engine/ui/DropdownField.h"

#include "engine/ui/Panel.h"

namespace Vaziza::Engine {

ELEMENT_CLASS(DropdownField, BindableElement)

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
  auto found = std::ranges::find(_choices, Value());
  return found == _choices.end() ? -1 : static_cast<int>(found - _choices.begin());
}

void DropdownField::SetIndex(int index) {
  if (index >= 0 && index < static_cast<int>(_choices.size())) SetValue(std::string(_choices[index]));
}

void DropdownField::SetValue(const std::string& value) {
  if (value == Value()) return;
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
  for (auto* from = static_cast<VisualElement*>(this); from && from != host; from = from->PhysicalParent()) {
    for (auto& sheet : from->StyleSheets()) _menu->AddStyleSheet(sheet);
  }
  auto container = MakeMenuContainer();
  container->AddToClassList(MenuContainerUssClassName);
  const Rect place = WorldBound();
  container->Style().SetLeft(place.x);
  container->Style().SetWidth(place.width);
  const float below = panel->GetScaledDisplayHeight() - place.Max().y;
  if (below >= place.y) container->Style().SetTop(place.Max().y);
  else container->Style().SetBottom(panel->GetScaledDisplayHeight() - place.y);
  constexpr float Room = 8;  // to the edge of the panel
  container->Style().SetMaxHeight(std::max(below, place.y) - Room);
  _menu->Add(container);
  for (size_t i = 0; i < _choices.size(); ++i) {
    auto item = Make<Button>([this, i] {
      const auto self = Share();
      Close();
      SetIndex(static_cast<int>(i));
    });
    item->SetText(_choices[i]);
    item->AddToClassList(MenuItemUssClassName);
    if (static_cast<int>(i) == Index()) item->SetCheckedPseudoState(true);
    container->Add(item);
  }
  _menu->RegisterCallback<PointerDownEvent>([this](PointerDownEvent& event) {
    if (event.Target() == _menu) Close();  // beside the items
  }).Keep();
  host->AddPhysical(_menu);
}

void DropdownField::Close() {
  if (const auto menu = std::exchange(_menu, nullptr)) menu->RemoveFromHierarchy();
}

}  // namespace Vaziza::Engine
