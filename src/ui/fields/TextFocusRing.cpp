#include "ui/fields/TextFocusRing.h"

#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"
#include "ui/CanBePressed.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

constexpr std::string_view KeysClass = "keys";

// Pages and popups on their way out would take along what is typed in them.
bool IsLeaving(const Engine::VisualElement& field) {
  for (auto* element = &field; element; element = element->PhysicalParent()) {
    auto* popup = dynamic_cast<const UIPopup*>(element);
    if (element->GetUserProperty(LeavingKey) || (popup && popup->IsClosing())) return true;
  }
  return false;
}

// Parts of a list that aren't in sight come when the keys reach them: there the list counts.
bool IsCovered(const Engine::Panel& panel, const Engine::VisualElement& element) {
  auto* seen = &element;
  for (auto* parent = element.PhysicalParent(); parent; parent = parent->PhysicalParent()) {
    if (dynamic_cast<UIScrollView*>(parent) && !parent->WorldBound().Contains(seen->WorldBound().Center())) seen = parent;
  }
  const auto* picked = panel.Pick(seen->WorldBound().Center());
  return !picked || !(seen->Contains(picked) || picked->Contains(seen));
}

void FindPressable(Engine::VisualElement& element, std::vector<Engine::VisualElement*>& found) {
  if (!element.IsDisplayed()) return;
  if (!element.IsFocusable() && CanBePressed(element)) found.push_back(&element);
  for (auto& child : element.PhysicalChildren()) FindPressable(*child, found);
}

bool Has(const std::vector<Engine::VisualElement*>& elements, const Engine::VisualElement* one) {
  return std::ranges::find(elements, one) != elements.end();
}

class TextFocusRing final : public Engine::IFocusRing {
 public:
  explicit TextFocusRing(Engine::Panel& panel) : _panel(panel) {}

  Engine::VisualElement* Next(Engine::VisualElement* current, Engine::EventBase& event) override {
    if (const auto lent = _lent.lock(); lent && lent.get() != current) {
      lent->SetFocusable(false);
      _lent.reset();
    }
    const bool isTouch = event.EventTypeId() == Engine::PointerDownEvent::TypeId();
    _panel.VisualTree()->EnableInClassList(KeysClass, !isTouch);  // where the focus is interests only who moves it
    if (!isTouch) return FindByKey(current, event);
    const auto target = event.Target();
    for (auto* element = target.get(); element; element = element->PhysicalParent()) {
      if (auto* field = dynamic_cast<UITextFieldBase*>(element)) return field->HasFocus() ? current : field;
      if (dynamic_cast<Engine::TextFieldInput*>(element) || !element->IsFocusable()) continue;
      _panel.Blur();  // later: whoever gets it until then keeps the keyboard up
      return current;
    }
    const bool wasFoundByKeys = current && (IsLent(*current) || dynamic_cast<UIButton*>(current));
    return wasFoundByKeys ? nullptr : current;  // or rooms would take the touch for one that only ends the typing
  }
  bool IsLent(const Engine::VisualElement& element) const { return _lent.lock().get() == &element; }

 private:
  // Keys don't reach what lies behind a popup. Whatever can be pressed can have the focus as long as they are on it; for
  // touches it never does, or they would take the keyboard away from who writes.
  Engine::VisualElement* FindByKey(Engine::VisualElement* current, Engine::EventBase& event) {
    const auto dialog = TopmostDialog(*_panel.VisualTree());
    auto& root = dialog ? *dialog : *_panel.VisualTree();
    std::vector<Engine::VisualElement*> pressable;
    FindPressable(root, pressable);
    for (auto* element : pressable) element->SetFocusable(true);
    auto* const found = FindNext(root, current, event, pressable);
    for (auto* element : pressable) element->SetFocusable(element == found);
    if (!found || found == current) return found;
    if (const auto left = _lent.lock()) left->SetFocusable(false);
    _lent = Has(pressable, found) ? found->Share() : nullptr;
    return found;
  }
  Engine::VisualElement* FindNext(Engine::VisualElement& root, Engine::VisualElement* current, Engine::EventBase& event,
                                  const std::vector<Engine::VisualElement*>& pressable) const {
    const auto isMeant = [&](Engine::VisualElement* element) {
      return !IsLeaving(*element) && !(Has(pressable, element) && IsCovered(_panel, *element));
    };
    Engine::FocusRing ring(root);
    auto* const first = ring.Next(current, event);
    auto* next = first;
    while (next && next != current && !isMeant(next)) {
      next = ring.Next(next, event);
      if (next == first) return current;  // there is no other
    }
    return next;
  }

  Engine::Panel& _panel;
  Weak<Engine::VisualElement> _lent;  // can have the focus only now
};

// Two lines, one of which is seen on any ground, around what the keys are on.
void ShowFocus(Engine::Panel& panel, const Ref<Engine::VisualElement>& element) {
  for (auto* parent = element->PhysicalParent(); parent; parent = parent->PhysicalParent()) {
    if (auto* list = dynamic_cast<UIScrollView*>(parent)) list->ScrollTo(*element, 0.2f);
  }
  if (dynamic_cast<UITextFieldBase*>(element.get())) return;
  auto mark = Engine::Make<Engine::VisualElement>(), inner = Engine::Make<Engine::VisualElement>();
  mark->AddToClassList("focus-mark");
  inner->AddToClassList("focus-mark__inner");
  for (auto& each : {mark, inner}) each->SetPicking(Engine::PickingMode::Ignore);
  mark->Add(inner);
  auto follow = [mark = mark.get(), marked = Weak<Engine::VisualElement>(element)] {
    const auto element = marked.lock();
    if (!element || !element->HasFocus(false)) return mark->RemoveFromHierarchy();
    constexpr float around = 3;  // beside letters, not on them
    const Rect bound = element->WorldBound();
    mark->Style().SetLeft(bound.x - around);
    mark->Style().SetTop(bound.y - around);
    mark->Style().SetWidth(bound.width + 2 * around);
    mark->Style().SetHeight(bound.height + 2 * around);
  };
  const auto& box = element->ResolvedStyle().Box();
  for (auto& each : {mark, inner}) {
    if (box.topLeftRadius.Value() <= 0) break;  // the sheet has some for what has no corners of its own
    each->Style().SetBorderTopLeftRadius(box.topLeftRadius);
    each->Style().SetBorderTopRightRadius(box.topRightRadius);
    each->Style().SetBorderBottomLeftRadius(box.bottomLeftRadius);
    each->Style().SetBorderBottomRightRadius(box.bottomRightRadius);
  }
  panel.VisualTree()->Add(mark);
  follow();
  mark->Schedule(follow, {.every = 0}).Keep();
}

}  // namespace

void InstallTextFocus(Engine::Panel& panel) {
  auto owned = std::make_unique<TextFocusRing>(panel);
  const auto* ring = owned.get();
  panel.Focus().SetRing(std::move(owned));
  auto& tree = *panel.VisualTree();
  auto onFocus = [&](Engine::FocusEvent& event) {
    if (tree.ClassListContains(KeysClass)) ShowFocus(panel, event.Target());
  };
  tree.RegisterCallback<Engine::FocusEvent>(onFocus, Engine::TrickleDown::TrickleDown).Keep();
  tree.RegisterCallback<Engine::NavigationSubmitEvent>([ring](Engine::NavigationSubmitEvent& event) {
    const auto target = event.Target();
    if (ring->IsLent(*target)) target->SendEvent(*PressEvent::GetPooled());
  }).Keep();
}

}  // namespace Vaziza::UI
