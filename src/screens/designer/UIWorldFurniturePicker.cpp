/*
 * Connects the furnishing controls of a world with the callbacks its script sets. Touches on the
 * furniture picker are turned into begin, continue and end of a drag in screen coordinates, and
 * buttons into plain calls. Apart from that, two lists keep what has been placed and taken back
 * since the last save; an item entering one first cancels its counterpart in the other. The picker
 * is shown these pending lists until a commit empties them and passes the placed items to the
 * inventory.
 */
#include "screens/designer/UIWorldFurniturePicker.h"

#include "avatar/Pet.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "device/Screen.h"
#include "engine/ui/Panel.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "rooms/BackdropsManager.h"
#include "screens/main/CommandTable.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldFurniturePicker, UIView)

static bool IsSame(const GameItem& a, const GameItem& b) {
  const auto one = a.Key(), other = b.Key();
  return one.StackId.empty() ? one == other : one.StackId == other.StackId;
}

void UIWorldFurniturePicker::Bind() {
  auto bind = [](VisualElement& button, const std::function<void()>& pressed) {
    // Captures a reference to the member, not a copy of the function: a callback that is set after
    // Bind is still heard, and one left empty does nothing.
    BindPress(button, [&pressed] {
      if (pressed) pressed();
    });
  };
  bind(*_exitButton, ExitPressed);
  bind(*_saveButton, SavePressed);
  bind(*_undoButton, UndoPressed);
  bind(*_redoButton, RedoPressed);
  BindPress(*_shopButton, [] { ScheduleCommand(RouteToFurnitureShop()); });
  _shopButton->SetDisplay(CanCarryOut(RouteToFurnitureShop()));
  for (auto& child : PhysicalChildren()) child->SetMark(this);  // scripts neither read nor press what is in here

  auto& picker = *_furniturePicker;
  picker.OnTaken = [this](auto& item, Vector2 position) {
    // Both positions start out equal, so the first delta is measured from where the item was
    // taken.
    _dragStart = _dragPosition = ToScreen(position);
    if (BeginDragItem) BeginDragItem(item->ToGameItem(1));
  };
  picker.OnDragged = [this](Vector2 position) {
    const auto drag = MakeDrag<DragGestureChanged>(position);
    if (ContinueDragItem) ContinueDragItem(drag);
  };
  picker.OnDropped = [this](Vector2 position, bool isCancelled) {
    const auto drag = MakeDrag<DragGestureEnded>(position);
    drag->Cancelled = isCancelled;
    if (EndDragItem) EndDragItem(drag);
  };
  // Scripts know only what is pulled out: after a tap it lands in the middle of what one sees of the world.
  picker.OnTapped = [this, &picker](auto& item) {
    // The middle is worked out in panel coordinates, as OnTaken and OnDropped convert to the
    // screen themselves. In portrait the picker's top edge is the lower limit: with a view from 0
    // to 1000 and a picker starting at 600, y is 300. In landscape the full height counts, and y
    // is 500.
    const auto all = WorldBound(), covered = picker.WorldBound();
    const float bottom = Screen::IsLandscape() ? all.Max().y : covered.y;
    const Vector2 middle{_topSection->WorldBound().Center().x, (all.y + bottom) / 2};
    // A tap becomes a complete drag, so the script needs no separate case for it. Start and end
    // are the same point, which makes the delta zero.
    picker.OnTaken(item, middle);
    picker.OnDropped(middle, false);
  };
  picker.OnBackdrop = [this](const Ref<GameItem>& backdrop) {
    // The selection is updated before the script is told, so SelectedBackdrop already gives the
    // new value inside either callback. A null backdrop means removal.
    SetBackdrop(backdrop ? backdrop->WithAmount(1) : nullptr);
    if (!backdrop && BackdropRemoved) BackdropRemoved();
    if (backdrop && BackdropSelected) BackdropSelected(_selectedBackdrop);
  };
}

void UIWorldFurniturePicker::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  EnableInClassList("room-designer--low", UIFurniturePicker::IsLow());
}

Vector2 UIWorldFurniturePicker::ToScreen(Vector2 position) const {
  const auto point = GetPanel()->Space().ToDisplay(Engine::PanelPoint{position.x, position.y});
  return {point.x, point.y};
}

template <class E>
Ref<E> UIWorldFurniturePicker::MakeDrag(Vector2 position) {
  const auto drag = std::make_shared<E>();
  drag->Position = ToScreen(position);
  drag->StartPosition = _dragStart;
  // The exchange stores the new position and yields the old one, so the delta is old minus new: a
  // move from x 100 to x 110 gives -10.
  drag->DeltaPosition = std::exchange(_dragPosition, drag->Position) - drag->Position;
  return drag;
}

void UIWorldFurniturePicker::SetCanModifyBackdrops(bool canModify) {
  _canModifyBackdrops = canModify;
  // The tabs are set up by the first call alone. Later calls change what CanModifyBackdrops
  // returns, but not the picker.
  if (std::exchange(_isSetUp, true)) return;
  _furniturePicker->SetUp(canModify, _selectedBackdrop ? _selectedBackdrop->Id : "");
}

void UIWorldFurniturePicker::SetBackdrop(Item backdrop) {
  _selectedBackdrop = std::move(backdrop);
  _furniturePicker->SelectBackdrop(_selectedBackdrop ? _selectedBackdrop->Id : "");
}

void UIWorldFurniturePicker::SetUndoEnabled(bool isEnabled) { _undoButton->SetEnabled(isEnabled); }
void UIWorldFurniturePicker::SetRedoEnabled(bool isEnabled) { _redoButton->SetEnabled(isEnabled); }
void UIWorldFurniturePicker::SetSaveEnabled(bool isEnabled) { _saveButton->SetEnabled(isEnabled); }

const Ref<UIFurnitureToolbarComponent>& UIWorldFurniturePicker::ShowToolbar(
    const UIFurnitureToolbarComponent::Abilities& abilities) {
  // Must come before the shop button is hidden, since HideToolbar brings that button back.
  HideToolbar();
  _shopButton->SetDisplay(false);
  _furnitureToolbar = Instantiate<UIFurnitureToolbarComponent>();
  _furnitureToolbar->SetUp(abilities);
  _toolbarPlace->Add(_furnitureToolbar);
  return _furnitureToolbar;
}

void UIWorldFurniturePicker::HideToolbar() {
  _shopButton->SetDisplay(CanCarryOut(RouteToFurnitureShop()));
  // The member is cleared before the old toolbar is disposed of, so FurnitureToolbar does not
  // return it from then on.
  if (const auto toolbar = std::exchange(_furnitureToolbar, nullptr)) toolbar->Dispose();
}

void UIWorldFurniturePicker::ShowUI() { RemoveFromClassList("room-designer--away"); }
// In landscape the class is taken off instead of put on, so the controls stay in view there.
void UIWorldFurniturePicker::HideUI() { EnableInClassList("room-designer--away", !Screen::IsLandscape()); }

bool UIWorldFurniturePicker::ShowPremiumLockedItemsPrompt(const std::vector<std::string>& itemIds) {
  const auto* backdrops = BackdropsManager::Instance();
  const auto isLocked = [&](auto& id) { return backdrops->IsBackdropLocked(id); };
  // The null check has to stand first, because isLocked uses the manager. An empty list has
  // nothing locked and also gives false.
  if (!backdrops || std::ranges::none_of(itemIds, isLocked)) return false;
  ScheduleCommand(RouteToPremiumOverview{.ParentView = Share()});
  return true;
}

// --- What is not saved

bool UIWorldFurniturePicker::Move(const Item& item, std::vector<Item>& from, std::vector<Item>& to) {
  constexpr size_t most = 10'000;  // a script may go on for ever
  if (!item) return false;
  // Reserving a chair puts it in _placed; returning the same chair finds it there and erases it,
  // so both lists are empty again. With no counterpart to erase, the item is added to the other
  // list. Once that list is full the item is dropped, yet the result is still true.
  const auto found = std::ranges::find_if(from, [&](auto& other) { return IsSame(*item, *other); });
  if (found != from.end()) from.erase(found);
  else if (to.size() < most) to.push_back(item);
  if (_furniturePicker) _furniturePicker->SetPending(_placed, _returned);
  return true;
}

bool UIWorldFurniturePicker::ReserveItem(const Item& item) { return Move(item, _returned, _placed); }
bool UIWorldFurniturePicker::ReturnItem(const Item& item) { return Move(item, _placed, _returned); }

void UIWorldFurniturePicker::CommitPendingReservations() {
  const bool isUnchanged = _placed.empty() && _returned.empty();
  // The pending lists are emptied even if there is no inventory to tell, so a later commit does
  // not count these items twice.
  const auto placed = std::exchange(_placed, {});
  _returned.clear();
  if (_furniturePicker) _furniturePicker->SetPending({}, {});
  auto* inventory = InventoryManager::Instance();
  if (!inventory || isUnchanged) return;
  inventory->RemoveItems(placed);
  inventory->ReloadSoon();  // what has come back is only known there, and so is what was placed in vain
}

bool UIWorldFurniturePicker::IsStackIdPending(const std::string& stackId) const {
  // An empty id matches nothing; otherwise every placed item without a stack id would seem to be
  // pending.
  return !stackId.empty() && std::ranges::any_of(_placed, [&](auto& item) { return item->Key().StackId == stackId; });
}

}  // namespace Vaziza::UI
