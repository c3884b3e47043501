#include "ui/KeysReach.h"

#include "engine/ui/Panel.h"
#include "ui/CanBePressed.h"
#include "ui/KeyboardFocus.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextFieldBase.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UIPageView.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

bool IsField(const Engine::VisualElement& element) {
  return dynamic_cast<const UITextFieldBase*>(&element) || dynamic_cast<const Engine::TextFieldInput*>(&element);
}

// Pages and popups on their way out would take along what is typed in them.
bool IsLeaving(const Engine::VisualElement& element) {
  for (auto* each = &element; each; each = each->PhysicalParent()) {
    auto* popup = dynamic_cast<const UIPopup*>(each);
    if (each->GetUserProperty(LeavingKey) || (popup && popup->IsClosing())) return true;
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

const Engine::VisualElement& InSight(const Engine::VisualElement& element) {
  auto* seen = &element;
  for (auto* list = ListAround(element); list; list = ListAround(*list)) {
    if (!list->WorldBound().Contains(seen->WorldBound().Center())) seen = list;
  }
  return *seen;
}

// Some pages are there before one turns to them.
static bool IsOnOtherPage(const Engine::VisualElement& element) {
  const auto* pages = element.GetFirstAncestor<UIPageView>();
  const auto page = pages ? pages->Page() : nullptr;
  return page && !page->Contains(&element);
}

// Parts of a list that aren't in sight come when the keys reach them: there the list counts. So it does for those that
// lie under what covers only its end, such as a page's button.
bool IsCovered(const Engine::Panel& panel, const Engine::VisualElement& element) {
  if (IsOnOtherPage(element)) return !IsSeen(panel, element);
  if (IsSeen(panel, InSight(element))) return false;
  const auto* list = ListAround(element);
  return !list || list->IsPagingEnabled || IsCovered(panel, *list);
}

namespace {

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

}  // namespace

void FindReachable(Engine::VisualElement& element, Elements& found, const Elements& left) {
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

Engine::VisualElement* Bring(UICollectionCells& cells, const Engine::VisualElement& current, int step) {
  const auto* list = cells.Collection();
  if (!list || !list->Contains(&current)) return nullptr;
  const auto [begin, end] = ShownItems(cells);
  const bool isWithin = cells.Contains(&current);
  const int index = step > 0 ? (isWithin ? end : 0) : (isWithin ? begin : cells.CellCount()) - 1;
  if (index < 0 || index >= cells.CellCount()) return nullptr;
  cells.ScrollTo(index, list->ScrollView()->ViewportSize() / 3);
  cells.GetPanel()->ValidateLayout();
  auto shown = cells.VisibleCells();
  std::ranges::sort(shown, {}, &UICollectionCells::CellInfo::Index);
  Elements found;
  for (auto& [cell, at] : shown) {  // some have nothing to press
    if (step > 0 ? at >= index : at <= index) FindReachable(*cell, found);
  }
  std::erase_if(found, [](auto& each) { return dynamic_cast<UICollectionCells*>(each.get()); });
  return found.empty() ? nullptr : step > 0 ? found.front().get() : found.back().get();
}

}  // namespace Vaziza::UI
