/*
 * Decides where the focus goes when keys move it or a touch lands, and marks the focused element
 * while keys are in use. InstallKeyboardFocus makes a KeyboardFocus the focus ring of a panel;
 * this publishes its KeysMemory in the panel's tree, where the free functions find it. They note
 * there what has opened or which field is to be written in, and the ring draws on these notes at
 * the next key and in GoBack, which is called again and again. Elements that can be pressed but
 * not focused are lent the focus while the keys are on them.
 */
#include "ui/KeyboardFocus.h"

#include <ranges>

#include "core/Signal.h"
#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"
#include "ui/KeysMemory.h"
#include "ui/KeysReach.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"

namespace Vaziza::UI {

namespace {

constexpr std::string_view MemoryKey = "keys";  // a property of the panel's tree

class KeyboardFocus final : public Engine::IFocusRing {
 public:
  explicit KeyboardFocus(Engine::Panel& panel) : _panel(panel), _memory(panel) {
    // The tree gets a bare pointer into this object, so the ring has to last as long as anybody
    // asks for the property. MemoryOf casts to exactly this type, KeysMemory*.
    panel.VisualTree()->SetUserProperty(MemoryKey, &_memory);
  }

  Engine::VisualElement* Next(Engine::VisualElement* current, Engine::EventBase& event) override {
    if (event.EventTypeId() == Engine::NavigationMoveEvent::TypeId()) {
      const auto direction = static_cast<Engine::NavigationMoveEvent&>(event).direction;
      if (direction == Engine::NavigationMoveEvent::Next) return FindByKey(current, 1);
      // Moves other than Next and Previous leave the focus where it is.
      return direction == Engine::NavigationMoveEvent::Previous ? FindByKey(current, -1) : current;
    }
    if (event.EventTypeId() != Engine::PointerDownEvent::TypeId()) return current;
    // This has to be asked before Lend(nullptr) below, which ends the loan and makes IsLent false
    // for every element.
    const bool wasFoundByKeys = current && (IsLent(*current) || dynamic_cast<UIButton*>(current));
    _memory.AreKeysUsed = false;
    _memory.ForgetButtons();
    Lend(nullptr);
    const auto target = event.Target();
    for (auto* element = target.get(); element; element = element->PhysicalParent()) {
      if (auto* field = dynamic_cast<UITextFieldBase*>(element)) return field->HasFocus() ? current : field;
      // The inner part of a text field is passed over so that the walk outwards reaches the field
      // itself.
      if (dynamic_cast<Engine::TextFieldInput*>(element) || !element->IsFocusable()) continue;
      _panel.Blur();  // later: whoever gets it until then keeps the keyboard up
      return current;
    }
    return wasFoundByKeys ? nullptr : current;  // or rooms would take the touch for one that only ends the typing
  }

  bool IsLent(const Engine::VisualElement& element) const { return _lent.lock().get() == &element; }
  void GoBack() {
    const auto element = _memory.GoBack();
    if (!element) return;
    // What had the focus only on loan may have lost it since, and Focus() needs an element that
    // can take it.
    if (!element->IsFocusable()) Lend(element.get());
    element->Focus();
  }

 private:
  // Whatever can be pressed can have the focus as long as the keys are on it. For touches it never does, or they would
  // take the keyboard away from who writes.
  void Lend(Engine::VisualElement* element) {
    // At most one element is on loan: the former one becomes unfocusable again before the next
    // gets its turn.
    if (const auto lent = _lent.lock(); lent && lent.get() != element) lent->SetFocusable(false);
    _lent.reset();
    if (!element) return;
    element->SetFocusable(true);
    _lent = element->Share();
  }

  // Begins where the keys are or were, or in what has opened since: whichever is the newest that can be reached. What lies
  // behind a popup can't.
  Engine::VisualElement* FindByKey(Engine::VisualElement* current, int step) {
    const auto from = current ? current->Share() : nullptr;
    _memory.AreKeysUsed = true;
    _memory.Note(from);
    Elements all, known;
    for (auto& place : _memory.Places()) {
      if (const auto element = place.element.lock()) known.push_back(element);
    }
    const auto dialog = TopmostDialog(*_panel.VisualTree());
    FindReachable(dialog ? *dialog : *_panel.VisualTree(), all, known);
    // The sort is stable, so elements with the same tab index keep the order in which they were
    // found.
    std::ranges::stable_sort(all, {}, [](auto& each) { return each->TabIndex(); });

    const int count = static_cast<int>(all.size());
    // Starts just outside the list: with 5 elements the first step leads to 0 forwards and to 4
    // backwards.
    int at = step > 0 ? -1 : count;
    bool isNew = true;  // one begins with what one sees
    for (auto& place : std::views::reverse(_memory.Places())) {
      const auto around = place.Around();
      // What has opened counts only for steps forwards, and only until the keys are inside it.
      if (place.HasOpened() && (step < 0 || around->Contains(current))) continue;
      auto found = std::ranges::find(all, place.element.lock());
      const bool isThere = found != all.end();
      // If the remembered element can't be reached any more, the first one that can be within its
      // surroundings stands in for it.
      if (!isThere && around) found = std::ranges::find_if(all, [&](auto& each) { return around->Contains(each.get()); });
      if (found == all.end()) continue;
      at = static_cast<int>(found - all.begin()) - (step > 0 && !isThere ? 1 : 0);
      isNew = place.HasOpened();
      break;
    }
    for (int i = 0; i < count; ++i) {
      // Adding count keeps the remainder from being negative: with 5 elements, a step back from 0
      // gives (0 - 1 + 5) % 5 = 4.
      at = (at + step + count) % count;
      auto next = all[static_cast<size_t>(at)];
      if (next == from) return current;  // there is no other
      if (!next->IsDisplayed() || !next->EnabledInHierarchy()) continue;
      if (isNew && &InSight(*next) != next.get()) continue;
      if (auto* cells = dynamic_cast<UICollectionCells*>(next.get())) {
        // The cells of a list are one entry here, and Bring chooses among them, starting from the
        // current element. Where there is none, or Bring finds nothing, the walk goes on behind
        // the list.
        auto* brought = current ? Bring(*cells, *current, step) : nullptr;
        if (!brought) continue;
        next = brought->Share();
      } else if (IsLeaving(*next) || (!IsField(*next) && IsCovered(_panel, *next))) {
        continue;
      }
      // An element that is already on loan is left alone. It is focusable just now, so it would be
      // taken for one that needs no loan, and Lend(nullptr) would end its own.
      if (!IsLent(*next)) Lend(next->IsFocusable() ? nullptr : next.get());
      _memory.Move(from, next);
      return next.get();
    }
    return current;
  }

  Engine::Panel& _panel;
  KeysMemory _memory;
  Weak<Engine::VisualElement> _lent;  // can have the focus only now
};

// Only as much as its lists show.
Rect VisibleBound(const Engine::Panel& panel, const Engine::VisualElement& element) {
  Rect bound = element.WorldBound();
  // An element from 40 to 100 in a list that shows 60 to 200 keeps 60 to 100; the lists further
  // out and the panel cut it in the same way.
  for (auto* list = ListAround(element); list; list = ListAround(*list)) bound = Intersection(bound, list->WorldBound());
  return Intersection(bound, panel.VisualTree()->WorldBound());
}

// Lists that stop at their pages go back from anywhere between.
void ScrollToPageOf(UIScrollView& list, const Engine::VisualElement& element, float duration) {
  const auto middle = list.ContentContainer().WorldToLocal(element.WorldBound()).Center();
  const float size = list.PageSize(), along = list.Mode() == ScrollViewMode::Vertical ? middle.y : middle.x;
  // With pages of 300 and the middle at 750, the page begins at 300 * floor(2.5) = 600. A size of
  // 0 gives no usable number, which the test below turns away before it is compared.
  const float page = size * std::floor(along / size);
  if (size > 0 && page != list.Value()) list.ScrollToOffset(page, duration);
}

// Two lines, one of which is seen on any ground, around what the keys are on.
void ShowFocus(Engine::Panel& panel, const Ref<Engine::VisualElement>& element) {
  constexpr float arriving = 0.2f;  // seconds
  // From the innermost list outwards, as each of them may have scrolled the element out of sight.
  for (auto* around = ListAround(*element); around; around = ListAround(*around)) {
    if (around->IsPagingEnabled) ScrollToPageOf(*around, *element, arriving);
    else around->ScrollTo(*element, arriving);
  }
  if (IsField(*element)) return;
  auto mark = Engine::Make<Engine::VisualElement>(), inner = Engine::Make<Engine::VisualElement>();
  mark->AddToClassList("focus-mark");
  inner->AddToClassList("focus-mark__inner");
  for (auto& each : {mark, inner}) each->SetPicking(Engine::PickingMode::Ignore);
  mark->Add(inner);
  // The mark runs this itself, so it is held by a bare pointer, not by a Ref that would tie it to
  // itself. The element is held weakly: once it is gone or has lost the focus, the mark removes
  // itself.
  auto follow = [&panel, mark = mark.get(), marked = Weak<Engine::VisualElement>(element), last = std::optional<Rect>()]() mutable {
    const auto element = marked.lock();
    if (!element || !element->HasFocus(false)) return mark->RemoveFromHierarchy();
    const Rect bound = VisibleBound(panel, *element);
    if (bound == last) return;
    last = bound;
    constexpr float around = 3;  // beside letters, not on them
    // With nothing left to see, the mark is hidden but not removed, and returns when the element
    // is scrolled back.
    mark->SetDisplay(bound.width > 0 && bound.height > 0);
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
  // Runs after 0.25 seconds, when the scrolling of 0.2 has ended. Each list is then asked to show
  // the part inside it: the element first, then the list around it.
  mark->Schedule([&panel, marked = Weak<Engine::VisualElement>(element)] {
    const auto element = marked.lock();
    if (!element || IsSeen(panel, *element)) return;
    const Engine::VisualElement* part = element.get();
    for (auto* list = ListAround(*part); list; part = list, list = ListAround(*list)) {
      if (list->Mode() == ScrollViewMode::Vertical && !list->IsPagingEnabled) list->ScrollToElement(*part, arriving);
    }
  }, {.delay = arriving + 0.05}).Keep();  // it has come, but under something
  // Places the mark at once, so that it isn't without a position until the first scheduled run.
  follow();
  mark->Schedule(follow, {.every = 0}).Keep();
}

}  // namespace

// None if the element is in no panel or the panel has no such ring; the callers then do nothing or
// take the keys as unused.
static KeysMemory* MemoryOf(const Engine::VisualElement& element) {
  const auto panel = element.GetPanel();
  const auto* memory = panel ? panel->VisualTree()->GetUserProperty(MemoryKey) : nullptr;
  return memory ? std::any_cast<KeysMemory*>(*memory) : nullptr;
}

void LeadKeysInto(Engine::VisualElement& opened) {
  if (auto* memory = MemoryOf(opened)) memory->Add({.around = opened.Share()});
}

// Gives no focus itself, but notes that the field is owed it.
void WriteIn(UITextFieldBase& field) {
  if (auto* memory = MemoryOf(field)) memory->Add({.element = field.Share(), .isOwed = true});
}

Connection KeepWritingIn(Engine::VisualElement& page, std::function<UITextField*()> find) {
  const auto isOwed = std::make_shared<bool>(true);
  // The page must already be in a panel here. A change of popups makes the focus owed again,
  // unless the user goes by keys.
  auto onPopups = [&panel = *page.GetPanel(), isOwed](auto&) { *isOwed |= !AreKeysUsed(panel); };
  const auto popups = std::make_shared<Connection>(Signal::AddListener<PopupsChanged>(onPopups));
  // The routine owns the connection to the popups, so that listening ends with it. The field is
  // looked up anew each time because the page may replace it.
  return page.Schedule([isOwed, popups, find = std::move(find)] {
    auto* field = find();
    const bool isThere = field && field->IsHierarchyDisplayed();
    *isOwed |= !isThere;
    if (!isThere || !*isOwed || DialogOver(*field)) return;
    *isOwed = false;
    // The debt is settled even without a keyboard, so one that turns up later does not by itself
    // move the focus into the field.
    if (!IsKeyboardAtHand()) return;
    if (field->TouchKeyboardType == NativeKeyboardType::Password) field->SelectAll();  // it was wrong, also if it is shown
    else field->Focus();
  }, {.every = 0});
}

bool AreKeysUsed(const Engine::Panel& panel) {
  const auto* memory = MemoryOf(*panel.VisualTree());
  return memory && memory->AreKeysUsed;
}

void InstallKeyboardFocus(Engine::Panel& panel) {
  auto owned = std::make_unique<KeyboardFocus>(panel);
  // Taken before the move, which empties owned. The callbacks below keep this bare pointer, so the
  // ring must not be replaced while they are registered.
  auto* ring = owned.get();
  panel.Focus().SetRing(std::move(owned));
  auto& tree = *panel.VisualTree();
  auto onFocus = [&panel](Engine::FocusEvent& event) {
    if (AreKeysUsed(panel)) ShowFocus(panel, event.Target());
  };
  // Caught on the way down, so the root hears of the focus of whatever lies below it.
  tree.RegisterCallback<Engine::FocusEvent>(onFocus, Engine::TrickleDown::TrickleDown).Keep();
  tree.RegisterCallback<Engine::NavigationSubmitEvent>([ring](Engine::NavigationSubmitEvent& event) {
    const auto target = event.Target();
    // Only an element on loan gets a press made for it, in its middle. One that is focusable by
    // itself is left to its own handling of the key.
    if (!ring->IsLent(*target) || !target->EnabledInHierarchy()) return;
    const auto press = PressEvent::GetPooled();
    press->Position = target->WorldBound().Center();
    target->SendEvent(*press);
  }).Keep();
  tree.Schedule([ring] { ring->GoBack(); }, {.every = 0}).Keep();
}

}  // namespace Vaziza::UI
