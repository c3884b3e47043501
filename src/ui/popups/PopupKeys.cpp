/*
 * Finds what lies in front on the screen and lets the back and Return keys act on it. Searches go
 * through the displayed elements from the last child to the first. Buttons that want Return are
 * marked with classes, and a handler at the root of the panel looks for these when nothing has the
 * focus. Before that, a filter on the same root swallows keys that were meant for what had them
 * before a dialog came up. InstallReturnKey sets up both for a panel.
 */
#include "ui/popups/PopupKeys.h"

#include <ranges>

#include "device/gestures/GestureEvents.h"
#include "device/gestures/LeastSince.h"
#include "engine/ui/Panel.h"
#include "engine/window/Window.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"

namespace Vaziza::UI {

namespace {

bool IsOpenPopup(const Engine::VisualElement& element) {
  auto* popup = dynamic_cast<const UIPopup*>(&element);
  return popup && !popup->IsClosing();
}

// Later children lie over earlier ones, so they are searched first, and what is inside a child
// comes before the child itself: a popup within a popup wins. Hidden branches are skipped whole.
Ref<Engine::VisualElement> FindTopmost(const Engine::VisualElement& below,
                                       bool (*isLike)(const Engine::VisualElement&)) {
  for (auto& child : std::views::reverse(below.Children())) {
    if (!child->IsDisplayed()) continue;
    if (auto inside = FindTopmost(*child, isLike)) return inside;
    if (isLike(*child)) return child;
  }
  return nullptr;
}

}  // namespace

Ref<UIPopup> TopmostPopup(const Engine::VisualElement& below) {
  // The static cast holds because IsOpenPopup accepts nothing but a UIPopup.
  return std::static_pointer_cast<UIPopup>(FindTopmost(below, IsOpenPopup));
}

Ref<Engine::VisualElement> TopmostDialog(const Engine::VisualElement& below) {
  return FindTopmost(below, [](const Engine::VisualElement& element) {
    return IsOpenPopup(element) || dynamic_cast<const UIAlert*>(&element) || dynamic_cast<const UIModal*>(&element) ||
           dynamic_cast<const UIPopover*>(&element);
  });
}

Ref<Engine::VisualElement> DialogOver(const Engine::VisualElement& element) {
  const auto panel = element.GetPanel();
  const auto dialog = panel ? TopmostDialog(*panel->VisualTree()) : nullptr;
  // Null as well for an element that is in no panel.
  return dialog && !dialog->Contains(&element) ? dialog : nullptr;
}

bool GoToPageBefore(Engine::VisualElement& dialog) {
  std::vector<UINavigationController*> stacks;
  dialog.ForEachInHierarchy([&stacks](Engine::VisualElement& each) {
    auto* pages = dynamic_cast<UINavigationController*>(&each);
    if (pages && pages->IsHierarchyDisplayed()) stacks.push_back(pages);
  });
  // In reverse, stacks inside others come before those around them. It ends with the first that
  // goes back, so one call moves one stack.
  return std::ranges::any_of(std::views::reverse(stacks), [](auto* pages) { return pages->GoBack(); });
}

// The answer is registered at once, and again when the dialog is shown after having been hidden.
// Both connections are shared, because the display callback has to replace the first one long
// after this function has returned.
Connection AnswerBackKey(UIView& dialog, std::function<bool()> answer) {
  auto asked = std::make_shared<Connection>(BackPressDispatcher::AddCallback(answer));
  // Not when it comes first: a page that was elsewhere before is in it already, and asked before it.
  auto ask = [asked, answer = std::move(answer), wasHidden = false](DisplayChangedEvent& change) mutable {
    if (change.IsDisplayed && wasHidden) *asked = BackPressDispatcher::AddCallback(answer);
    wasHidden = !change.IsDisplayed;
  };
  auto shown = std::make_shared<Connection>(dialog.RegisterCallback<DisplayChangedEvent>(std::move(ask)));
  return Connection([asked, shown] {
    // This one first, so that no change of display can register the answer again.
    shown->Close();
    asked->Close();
  });
}

// A class for the answer that Return gives where the first one would cost something.
static constexpr std::string_view IsSafe = "safe-answer";

// The first button marked as safe wins over an earlier one that is not; without a mark it is the
// first that can take the focus. In the question about unsaved changes with nothing to save,
// leaving comes before cancel, yet Return gets cancel.
static Ref<Engine::VisualElement> FirstAnswer(const Engine::VisualElement& buttons) {
  Ref<Engine::VisualElement> first;
  for (auto& child : buttons.Children()) {
    const auto button = dynamic_cast<UIButton*>(child.get()) ? child : child->Q<UIButton>();  // one that is held is a view
    if (!button || !button->CanGrabFocus()) continue;
    if (button->ClassListContains(IsSafe)) return button;
    if (!first) first = button;
  }
  return first;
}

static constexpr std::string_view TakesReturn = "takes-return";

void AnswerWithReturn(Engine::VisualElement& buttons) {
  buttons.AddToClassList(TakesReturn);
  buttons.Schedule([&buttons] {
    const auto panel = buttons.GetPanel();
    // By the time this runs the buttons may have gone, or something else may have the focus, which
    // it keeps.
    if (!panel || panel->Focus().FocusedElement()) return;
    if (const auto first = FirstAnswer(buttons)) first->Focus();
  }).Keep();
}

void AnswerWithReturn(Engine::VisualElement& buttons, Engine::VisualElement& fields) {
  AnswerWithReturn(buttons);
  fields.RegisterCallback<ReturnEvent>([&buttons] {
    // The button is looked up at each Return, as buttons may be enabled or disabled while somebody
    // types.
    if (const auto first = FirstAnswer(buttons)) first->SendEvent(*PressEvent::GetPooled());
  }).Keep();
}

static constexpr std::string_view GoesOnWithReturn = "goes-on-with-return";

void GoOnWithReturn(Engine::VisualElement& element, std::function<void()> goOn) {
  element.AddToClassList(GoesOnWithReturn);
  element.RegisterCallback<Engine::NavigationSubmitEvent>([&element, goOn = std::move(goOn)](Engine::NavigationSubmitEvent& event) {
    // An event from a button inside the element bubbles up to here too; that button has its own
    // answer.
    if (event.Target().get() == &element) goOn();
  }).Keep();
}

static Ref<Engine::VisualElement> FindAnswer(const Engine::Panel& panel) {
  auto button = FindTopmost(*panel.VisualTree(), [](const Engine::VisualElement& element) {
    return element.ClassListContains(TakesReturn) || element.ClassListContains(GoesOnWithReturn) ||
           (element.Name() == "_gotItButton" && element.CanGrabFocus());
  });
  // The class is on the container of the buttons, so the one to press is still to be chosen.
  if (button && button->ClassListContains(TakesReturn)) button = FirstAnswer(*button);
  // What covers the middle of the button also keeps Return from it. The pick may hit a child of
  // the button, such as its label, hence Contains.
  const auto* seen = button ? panel.Pick(button->WorldBound().Center()) : nullptr;
  return seen && button->Contains(seen) ? button : nullptr;
}

// A question may open over the field in which somebody types, or when they press Return, and takes the keys; once it is
// answered, a field may have them back. Whoever types on, or presses twice as with a double click, means what had them
// before.
static void HoldBackKeys(Engine::Panel& panel) {
  constexpr double pause = 0.7;  // seconds: whoever types, and has seen it, stops
  struct Use {
    double until = 0;
    Weak<Engine::VisualElement> field, dialog;
  };
  // One state for the callbacks below, kept alive by their copies of the pointer. It holds when
  // the pause ends, and the field and dialog that had the keys.
  const auto last = std::make_shared<Use>();
  auto& tree = *panel.VisualTree();
  const auto field = [&panel] { return std::dynamic_pointer_cast<UITextFieldBase>(panel.Focus().FocusedElement()); };
  const auto note = [=, &tree](double seconds) {
    *last = {Clock::Current().Seconds() + seconds, field(), TopmostDialog(tree)};
  };
  // After the pause every key counts. During it, a key counts in the same field as before, or with
  // no field focused, where no dialog is open or still the same one.
  const auto isMeant = [=, &tree] {
    if (LeastSince(last->until) >= 0) return true;
    if (const auto writing = field()) return writing == last->field.lock();
    const auto dialog = TopmostDialog(tree);
    return !dialog || dialog == last->dialog.lock();
  };
  const auto holdBack = [](Engine::EventBase& event) {
    event.StopImmediatePropagation();
    event.PreventDefault();
  };
  auto pressKey = [=](Engine::KeyDownEvent& event) {
    using enum Engine::Key;
    const bool isPress = event.key == Enter || event.key == Space;
    const bool isWayOn = event.key == Tab || event.key == Escape || (event.key >= Left && event.key < Shift);
    if (isWayOn) {
      // Keys that move or leave are never held back, and end the pause: whoever uses them has seen
      // what is there.
      last->until = 0;
    } else if (!isMeant()) {
      // Typing on renews the pause, Enter and Space do not. Typed at 10.0, the pause ends at 10.7;
      // a dialog opens, and a letter at 10.5 is swallowed and moves the end to 11.2. Enter at 11.0
      // is swallowed too, at 11.3 it answers.
      if (!isPress) last->until = Clock::Current().Seconds() + pause;
      holdBack(event);
    } else if (isPress) {
      // A second press within the time of a double click does not reach a dialog that the first
      // one has opened.
      note(Engine::DoubleClickTime);
    }
  };
  auto pressReturn = [=](ReturnEvent& event) {  // in a field
    if (isMeant()) note(Engine::DoubleClickTime);
    else holdBack(event);
  };
  auto type = [=](Engine::StringChangeEvent& change) {
    if (change.Target().get() == field().get()) note(pause);
  };
  using enum Engine::TrickleDown;
  // On the way down from the root, these run before the handlers of the elements below, and so can
  // still stop the event.
  tree.RegisterCallback<Engine::KeyDownEvent>(pressKey, TrickleDown).Keep();
  tree.RegisterCallback<ReturnEvent>(pressReturn, TrickleDown).Keep();
  tree.RegisterCallback<Engine::StringChangeEvent>(type, TrickleDown).Keep();
  tree.RegisterCallback<Engine::PointerDownEvent>([last] { last->until = 0; }, TrickleDown).Keep();
}

void InstallReturnKey(Engine::Panel& panel) {
  HoldBackKeys(panel);
  panel.VisualTree()->RegisterCallback<Engine::KeyDownEvent>([&panel](Engine::KeyDownEvent& event) {
    // A focused element deals with Return itself, and a key held down does not answer one dialog
    // after the other.
    if (event.key != Engine::Key::Enter || event.isRepeated || panel.Focus().FocusedElement()) return;
    const auto button = FindAnswer(panel);
    if (!button) return;
    event.StopPropagation();
    button->SendEvent(*Engine::NavigationSubmitEvent::GetPooled());
  }).Keep();
}

}  // namespace Vaziza::UI
