#include "ui/KeyboardFocus.h"

#include "device/Platform.h"
#include "device/gestures/GestureEvents.h"
#include "engine/ui/Panel.h"
#include "ui/CanBePressed.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/lists/IRecyclableCell.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

// Properties of the panel's tree
constexpr std::string_view KeysUsedKey = "keys-used";
constexpr std::string_view OpenedKey = "opened";

struct Opened {
  Weak<Engine::VisualElement> element;
  bool isNew = true;  // the keys haven't been there
};

// Pages and popups on their way out would take along what is typed in them.
bool IsLeaving(const Engine::VisualElement& field) {
  for (auto* element = &field; element; element = element->PhysicalParent()) {
    auto* popup = dynamic_cast<const UIPopup*>(element);
    if (element->GetUserProperty(LeavingKey) || (popup && popup->IsClosing())) return true;
  }
  return false;
}

UIScrollView* ListAround(const Engine::VisualElement& element) { return element.GetFirstAncestor<UIScrollView>(); }

bool IsSeen(const Engine::Panel& panel, const Engine::VisualElement& element) {
  const Rect bound = element.WorldBound();
  for (const auto& [x, y] : {Vector2{0.5f, 0.5f}, {0.2f, 0.5f}, {0.8f, 0.5f}}) {  // signs may lie on a part of it
    const auto* picked = panel.Pick({bound.x + x * bound.width, bound.y + y * bound.height});
    if (picked && element.Contains(picked)) return true;
  }
  return false;
}

// The element, or the outermost list in which it isn't in sight.
const Engine::VisualElement& InSight(const Engine::VisualElement& element) {
  auto* seen = &element;
  for (auto* list = ListAround(element); list; list = ListAround(*list)) {
    if (!list->WorldBound().Contains(seen->WorldBound().Center())) seen = list;
  }
  return *seen;
}

// Parts of a list that aren't in sight come when the keys reach them: there the list counts. So it does for those that
// lie under what covers only its end, such as a page's button.
bool IsCovered(const Engine::Panel& panel, const Engine::VisualElement& element) {
  if (IsSeen(panel, InSight(element))) return false;
  const auto* list = ListAround(element);
  return !list || list->IsPagingEnabled || IsCovered(panel, *list);
}

bool IsField(const Engine::VisualElement& element) {
  return dynamic_cast<const UITextFieldBase*>(&element) || dynamic_cast<const Engine::TextFieldInput*>(&element);
}

using Elements = std::vector<Ref<Engine::VisualElement>>;  // lists that scroll may give some of them up

// Cells are used again and again, and stand in their parent in any order.
Elements InOrder(const UICollectionCells& cells) {
  std::vector children(cells.PhysicalChildren().begin(), cells.PhysicalChildren().end());
  std::ranges::stable_sort(children, {}, [&](auto& child) {
    const auto* cell = dynamic_cast<const UIView*>(child.get());
    return cell ? static_cast<unsigned>(cells.IndexOf(*cell)) : UINT_MAX;  // what shows no item comes last
  });
  return children;
}

// The items that have cells now: from the first one to before the second.
std::pair<int, int> ShownItems(const UICollectionCells& cells) {
  const auto& shown = cells.VisibleCells();
  if (shown.empty()) return {};
  const auto [first, last] = std::ranges::minmax(shown, {}, &UICollectionCells::CellInfo::Index);
  return {first.Index, last.Index + 1};
}

// A button that leaves touches to what lies around it only shows what a press on that does.
bool IsOnlyShown(const Engine::VisualElement& element) {
  return element.Picking() == Engine::PickingMode::Ignore && dynamic_cast<const UIButton*>(&element);
}

// The cells of a list stand for those that don't exist yet, before and after the others. What the keys have left has its
// place even if it is hidden or off now: a button that clears filters goes with them.
void FindReachable(Engine::VisualElement& element, Elements& found, const Elements& left = {}) {
  const bool wasLeft = std::ranges::find(left, &element, &Ref<Engine::VisualElement>::get) != left.end();
  if (!element.IsDisplayed()) {
    if (wasLeft) found.push_back(element.Share());
    return;
  }
  const bool isMeant = element.IsFocusable() ? element.TabIndex() >= 0 && !IsOnlyShown(element) : CanBePressed(element);
  if (isMeant && (element.EnabledInHierarchy() || wasLeft) && element.IsVisible()) found.push_back(element.Share());
  if (const auto* cells = dynamic_cast<const UICollectionCells*>(&element)) {
    const auto [begin, end] = ShownItems(*cells);
    if (begin > 0) found.push_back(element.Share());
    for (auto& child : InOrder(*cells)) FindReachable(*child, found, left);
    if (end < cells->CellCount()) found.push_back(element.Share());
  } else {
    for (auto& child : element.PhysicalChildren()) FindReachable(*child, found, left);
  }
}

// What has the focus, and which item of a list that is: once the list is renewed, that has another cell.
struct Stop {
  Weak<Engine::VisualElement> element;
  Weak<Engine::VisualElement> list{};
  int item = -1;
  bool wasAway = false;

  explicit Stop(const Ref<Engine::VisualElement>& focused = nullptr) : element(focused) {
    for (auto* each = focused.get(); each; each = each->PhysicalParent()) {
      auto* cells = dynamic_cast<UICollectionCells*>(each->PhysicalParent());
      const auto* cell = cells ? dynamic_cast<UIView*>(each) : nullptr;
      if (!cell) continue;
      list = cells->Share();
      item = cells->IndexOf(*cell);
      return;
    }
  }
};

class KeyboardFocus final : public Engine::IFocusRing {
 public:
  explicit KeyboardFocus(Engine::Panel& panel) : _panel(panel) {}

  Engine::VisualElement* Next(Engine::VisualElement* current, Engine::EventBase& event) override {
    if (event.EventTypeId() == Engine::NavigationMoveEvent::TypeId()) {
      const auto direction = static_cast<Engine::NavigationMoveEvent&>(event).direction;
      if (direction == Engine::NavigationMoveEvent::Next) return FindByKey(current, 1);
      return direction == Engine::NavigationMoveEvent::Previous ? FindByKey(current, -1) : current;
    }
    if (event.EventTypeId() != Engine::PointerDownEvent::TypeId()) return current;
    const bool wasFoundByKeys = current && (IsLent(*current) || dynamic_cast<UIButton*>(current));
    SetKeysUsed(false);  // where the focus is interests only who moves it
    _last = Stop();
    _left.clear();
    Lend(nullptr);
    const auto target = event.Target();
    for (auto* element = target.get(); element; element = element->PhysicalParent()) {
      if (auto* field = dynamic_cast<UITextFieldBase*>(element)) return field->HasFocus() ? current : field;
      if (dynamic_cast<Engine::TextFieldInput*>(element) || !element->IsFocusable()) continue;
      _panel.Blur();  // later: whoever gets it until then keeps the keyboard up
      return current;
    }
    return wasFoundByKeys ? nullptr : current;  // or rooms would take the touch for one that only ends the typing
  }

  bool IsLent(const Engine::VisualElement& element) const { return _lent.lock().get() == &element; }
  bool AreKeysUsed() const { return _areKeysUsed; }

  // What lies under a page or popup that has just come isn't pressed again. It has the focus back once that has gone.
  void LeaveCovered() {
    if (!_areKeysUsed) return;
    const auto focused = _panel.Focus().FocusedElement();
    const bool stays = focused && !IsField(*focused) && !IsAway(*focused);  // and nothing else gets it back
    for (auto& left : _left) {  // also while the keys are on what came over them
      const auto element = left.wasAway && !stays ? nullptr : left.element.lock();
      if (element) left.wasAway = IsAway(*element);
    }
    if (focused) {
      const Stop last = std::exchange(_last, Stop());
      if (last.element.lock() != focused) Remember(last, IsField(*focused));  // what was opened has taken it, maybe beside
      if (IsField(*focused)) return;
      _last = Stop(focused);
      if (stays) return;
      _panel.Blur(true);
    }
    Remember(std::exchange(_last, Stop()), false);  // pages that open take the focus away themselves
    for (size_t i = _left.size(); i-- > 0;) {
      const auto element = _left[i].element.lock();
      if (!element) continue;
      if (IsAway(*element)) {
        _left[i].wasAway = true;
        continue;
      }
      if (!_left[i].wasAway) continue;
      _left.resize(i);
      _last = Stop(element);  // the next question may take the keys at once
      return Focus(*element);
    }
  }

 private:
  void Remember(Stop last, bool wasAway) {
    const auto element = last.element.lock();
    if (!element && last.item < 0) return;
    std::erase_if(_left, [&](auto& left) {
      const auto other = left.element.lock(), list = left.list.lock();
      return other ? other == element : !list || list == last.list.lock();
    });
    last.wasAway = wasAway;
    _left.push_back(std::move(last));
    for (auto* each = element.get(); each; each = each->PhysicalParent()) {
      if (dynamic_cast<IRecyclableCell*>(each)) each->SetUserProperty(KeysReturnKey, true);
    }
  }
  bool IsAway(const Engine::VisualElement& element) const {
    return !element.GetPanel() || !element.IsHierarchyDisplayed() || IsLeaving(element) || IsCovered(_panel, element);
  }

  // Whatever can be pressed can have the focus as long as the keys are on it. For touches it never does, or they would
  // take the keyboard away from who writes.
  void Lend(Engine::VisualElement* element) {
    if (const auto lent = _lent.lock(); lent && lent.get() != element) lent->SetFocusable(false);
    _lent.reset();
    if (!element) return;
    element->SetFocusable(true);
    _lent = element->Share();
  }
  void Focus(Engine::VisualElement& element) {
    if (!element.IsFocusable()) Lend(&element);
    element.Focus();
  }

  void SetKeysUsed(bool areUsed) {
    if (std::exchange(_areKeysUsed, areUsed) == areUsed) return;
    _panel.VisualTree()->SetUserProperty(KeysUsedKey, areUsed ? std::any(true) : std::any());
  }

  // How many elements come before those of what was opened last, if the keys go on there: otherwise none.
  std::optional<int> BeginOfOpened(const Elements& all, const Engine::VisualElement* start) const {
    const auto* property = _panel.VisualTree()->GetUserProperty(OpenedKey);
    const auto* last = property ? std::any_cast<Opened>(property) : nullptr;
    const auto element = last ? last->element.lock() : nullptr;
    if (!element || (start && (!last->isNew || element->Contains(start)))) return {};
    const auto first = std::ranges::find_if(all, [&](auto& each) { return element->Contains(each.get()); });
    if (first == all.end()) return {};
    _panel.VisualTree()->SetUserProperty(OpenedKey, Opened{element, false});
    return static_cast<int>(first - all.begin());
  }

  // What the keys were on last, or comes first in the cell that has taken its place.
  const Engine::VisualElement* FindLeft(const Elements& all) const {
    for (auto left = _left.rbegin(); left != _left.rend(); ++left) {  // what opened beside it may have closed again
      const auto element = left->element.lock(), list = left->list.lock();
      if (element && std::ranges::find(all, element) != all.end()) return element.get();
      const auto* cells = dynamic_cast<const UICollectionCells*>(list.get());
      if (!cells) continue;
      for (auto& [cell, index] : cells->VisibleCells()) {
        if (index != std::min(left->item, cells->CellCount() - 1)) continue;
        const auto first = std::ranges::find_if(all, [&](auto& each) { return cell->Contains(each.get()); });
        if (first != all.end()) return first->get();
      }
    }
    return nullptr;
  }

  // Keys don't reach what lies behind a popup.
  Engine::VisualElement* FindByKey(Engine::VisualElement* current, int step) {
    SetKeysUsed(true);
    const auto dialog = TopmostDialog(*_panel.VisualTree());
    Elements all, left;
    for (auto& each : _left) {
      if (const auto element = each.element.lock()) left.push_back(element);
    }
    if (current) left.push_back(current->Share());
    FindReachable(dialog ? *dialog : *_panel.VisualTree(), all, left);
    std::ranges::stable_sort(all, {}, [](auto& each) { return each->TabIndex(); });
    const int count = static_cast<int>(all.size());
    const auto* start = current ? current : FindLeft(all);
    const bool isNew = !current && std::ranges::find(left, start, &Ref<Engine::VisualElement>::get) == left.end();
    int found = static_cast<int>(std::ranges::find(all, start, &Ref<Engine::VisualElement>::get) - all.begin());
    int at = found == count ? (step > 0 ? -1 : count) : isNew && step > 0 ? found - 1 : found;
    if (const auto begin = step > 0 ? BeginOfOpened(all, start) : std::nullopt) {
      found = count;
      at = *begin - 1;
    }
    for (int i = 0; i < count; ++i) {
      at = (at + step + count) % count;
      auto* next = all[static_cast<size_t>(at)].get();
      if (next == current) return current;  // there is no other
      if (!next->IsDisplayed() || !next->EnabledInHierarchy()) continue;
      if (found == count && &InSight(*next) != next) continue;  // one begins with what one sees
      if (auto* cells = dynamic_cast<UICollectionCells*>(next)) {
        next = current ? Bring(*cells, *current, step) : nullptr;
        if (!next) continue;
      } else if (IsLeaving(*next) || (!IsField(*next) && IsCovered(_panel, *next))) {
        continue;
      }
      if (!IsLent(*next)) Lend(next->IsFocusable() ? nullptr : next);
      _last = Stop();
      return next;
    }
    return current;
  }

  // Cells come when their list is scrolled to them. Lists elsewhere stay as they are.
  Engine::VisualElement* Bring(UICollectionCells& cells, const Engine::VisualElement& current, int step) {
    const auto* list = cells.Collection();
    if (!list || !list->Contains(&current)) return nullptr;
    const auto [begin, end] = ShownItems(cells);
    const bool isWithin = cells.Contains(&current);
    const int index = step > 0 ? (isWithin ? end : 0) : (isWithin ? begin : cells.CellCount()) - 1;
    if (index < 0 || index >= cells.CellCount()) return nullptr;
    cells.ScrollTo(index, list->ScrollView()->ViewportSize() / 3);
    _panel.ValidateLayout();
    auto shown = cells.VisibleCells();
    std::ranges::sort(shown, {}, &UICollectionCells::CellInfo::Index);
    Elements found;
    for (auto& [cell, at] : shown) {  // some have nothing to press
      if (step > 0 ? at >= index : at <= index) FindReachable(*cell, found);
    }
    std::erase_if(found, [](auto& each) { return dynamic_cast<UICollectionCells*>(each.get()); });
    return found.empty() ? nullptr : step > 0 ? found.front().get() : found.back().get();
  }

  Engine::Panel& _panel;
  Weak<Engine::VisualElement> _lent;  // can have the focus only now
  Stop _last;                         // in the last frame
  std::vector<Stop> _left;            // before something came over them, the last one last
  bool _areKeysUsed = false;          // rather than fingers or a mouse
};

// Only as much as its lists show.
Rect VisibleBound(const Engine::Panel& panel, const Engine::VisualElement& element) {
  Rect bound = element.WorldBound();
  for (auto* list = ListAround(element); list; list = ListAround(*list)) bound = Intersection(bound, list->WorldBound());
  return Intersection(bound, panel.VisualTree()->WorldBound());
}

// Lists that stop at their pages go back from anywhere between.
const Engine::VisualElement& PageOf(UIScrollView& list, const Engine::VisualElement& element) {
  auto* page = &element;
  for (auto* parent = page->PhysicalParent(); parent != &list.ContentContainer(); parent = page->PhysicalParent()) {
    if (dynamic_cast<const UICollectionCells*>(parent)) break;
    page = parent;
  }
  return *page;
}

// Two lines, one of which is seen on any ground, around what the keys are on.
void ShowFocus(Engine::Panel& panel, const Ref<Engine::VisualElement>& element) {
  constexpr float arriving = 0.2f;  // seconds
  for (auto* around = ListAround(*element); around; around = ListAround(*around)) {
    around->ScrollTo(around->IsPagingEnabled ? PageOf(*around, *element) : *element, arriving);
  }
  if (IsField(*element)) return;
  auto mark = Engine::Make<Engine::VisualElement>(), inner = Engine::Make<Engine::VisualElement>();
  mark->AddToClassList("focus-mark");
  inner->AddToClassList("focus-mark__inner");
  for (auto& each : {mark, inner}) each->SetPicking(Engine::PickingMode::Ignore);
  mark->Add(inner);
  auto follow = [&panel, mark = mark.get(), marked = Weak<Engine::VisualElement>(element), last = std::optional<Rect>()]() mutable {
    const auto element = marked.lock();
    if (!element || !element->HasFocus(false)) return mark->RemoveFromHierarchy();
    const Rect bound = VisibleBound(panel, *element);
    if (bound == last) return;
    last = bound;
    constexpr float around = 3;  // beside letters, not on them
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
  mark->Schedule([&panel, marked = Weak<Engine::VisualElement>(element)] {
    const auto element = marked.lock();
    if (!element || IsSeen(panel, *element)) return;
    const Engine::VisualElement* part = element.get();
    for (auto* list = ListAround(*part); list; part = list, list = ListAround(*list)) {
      if (list->Mode() == ScrollViewMode::Vertical && !list->IsPagingEnabled) list->ScrollToElement(*part, arriving);
    }
  }, {.delay = arriving + 0.05}).Keep();  // it has come, but under something
  follow();
  mark->Schedule(follow, {.every = 0}).Keep();
}

// Whoever was writing when a question came goes on once it has closed. What takes all of the screen is another page.
void GoOnWriting(Engine::Panel& panel, Weak<Engine::VisualElement> written, bool wasAsked) {
  auto look = [&panel, written = std::move(written), wasAsked] {
    const auto field = written.lock();
    const auto dialog = field ? TopmostDialog(*panel.VisualTree()) : nullptr;
    if (dialog && !dialog->Contains(field.get())) {
      const auto* popup = dynamic_cast<const UIPopup*>(dialog.get());
      if (popup && popup->IsFullScreen()) return;
      auto goOn = [&panel, written] { GoOnWriting(panel, written, true); };
      dialog->RegisterCallback<Engine::DetachFromPanelEvent>(goOn).Keep();
    } else if (wasAsked && field && field->CanGrabFocus() && !IsLeaving(*field)) {
      const auto focused = panel.Focus().FocusedElement();
      if (!focused || !IsField(*focused)) field->Focus();
    }
  };
  panel.VisualTree()->Schedule(look).Keep();  // what takes the focus is there by then
}

}  // namespace

void LeadKeysInto(Engine::VisualElement& opened) {
  if (const auto panel = opened.GetPanel()) panel->VisualTree()->SetUserProperty(OpenedKey, Opened{opened.Share()});
}

bool AreKeysUsed(const Engine::Panel& panel) { return panel.VisualTree()->GetUserProperty(KeysUsedKey); }

void InstallKeyboardFocus(Engine::Panel& panel) {
  auto owned = std::make_unique<KeyboardFocus>(panel);
  auto* ring = owned.get();
  panel.Focus().SetRing(std::move(owned));
  auto& tree = *panel.VisualTree();
  auto onFocus = [&panel, ring](Engine::FocusEvent& event) {
    if (ring->AreKeysUsed()) ShowFocus(panel, event.Target());
  };
  tree.RegisterCallback<Engine::FocusEvent>(onFocus, Engine::TrickleDown::TrickleDown).Keep();
  auto onBlur = [&panel](Engine::BlurEvent& event) {
    if (Platform::Current().SupportsSoftwareKeyboards) return;  // it would come up again
    if (IsField(*event.Target())) GoOnWriting(panel, event.Target(), false);
  };
  tree.RegisterCallback<Engine::BlurEvent>(onBlur, Engine::TrickleDown::TrickleDown).Keep();
  tree.RegisterCallback<Engine::NavigationSubmitEvent>([ring](Engine::NavigationSubmitEvent& event) {
    const auto target = event.Target();
    if (!ring->IsLent(*target) || !target->EnabledInHierarchy()) return;
    const auto press = PressEvent::GetPooled();
    press->Position = target->WorldBound().Center();
    target->SendEvent(*press);
  }).Keep();
  tree.Schedule([ring] { ring->LeaveCovered(); }, {.every = 0}).Keep();
}

}  // namespace Vaziza::UI
