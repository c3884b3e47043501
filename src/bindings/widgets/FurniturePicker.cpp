/*
 * Binds the furniture picker and its toolbar for Lua scripts. AddCallback puts script functions
 * into the callback slots of both views and has the world keep them for as long as the view. Calls
 * that touch what the markup provides go through Whole, which raises NullUse for an incomplete
 * picker, while the calls about reservations go to the picker directly. ShowToolbar gets a toolbar
 * from the picker, hands it to the world and fills in its values before the script receives it.
 */
#include "core/Log.h"
#include "items/GameItem.h"
#include "screens/designer/UIWorldFurniturePicker.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

using Picker = UI::UIWorldFurniturePicker;
using Toolbar = UI::UIFurnitureToolbarComponent;
using UI::MoveDirection;
using Item = Ref<GameItem>;

// Declared without a body because it is used only inside decltype. It turns the type of a slot
// into that of a script function: std::function<void(int)> becomes Fn<void(int)>.
template <class F>
Fn<F> FunctionFor(const std::function<F>& slot);

// A function that scripts may set, and not read. It lives as long as the view can call it.
template <Name name, auto slot, class T>
void AddCallback(Binding<T>& binding) {
  using F = decltype(FunctionFor(std::declval<T&>().*slot));
  // Reading raises an error, so the OrNil<bool> return type merely gives the binding something to
  // compile against.
  binding.template Property<name, [](T&) -> OrNil<bool> { throw Error("functions can be set, but not read"); },
                            [](T& view, F function) {
                              // Has to come before the next line, whose move leaves nothing in the
                              // function to be kept.
                              if (function) WorldElements::Here().Keep(view, function);
                              // A nil from the script empties the slot, so the view finds no
                              // function there and not a wrapper around an empty one.
                              if (function) view.*slot = std::move(function);
                              else view.*slot = nullptr;
                            }>();
}

// Scripts pass a plain number, and casting one outside the enum would give a direction that no
// code expects. Such a number is logged and becomes All, so the call still goes through.
MoveDirection ToDirection(int value) {
  // The test is by range, so it relies on the values from All to Vertical having no gaps. A
  // direction added after Vertical would be turned into All until this bound is moved.
  if (value >= int(MoveDirection::All) && value <= int(MoveDirection::Vertical)) return MoveDirection(value);
  Log::Warning("Invalid move direction value: {}. Defaulting to MoveDirection.All.", value);
  return MoveDirection::All;
}

// One that was made without its markup has lists, and nothing to show them with.
Picker& Whole(Picker& picker) {
  // Returns the picker so that the check can stand in front of the call it guards.
  if (!picker.IsComplete()) throw NullUse();
  return picker;
}

Ref<Toolbar> ShowToolbar(Picker& picker, std::string furnitureId, bool canRotate, bool canMove, bool canEditState,
                         bool canSetTeleportDestination, bool canSetCadence, bool canSetSpeed, int speed, int cadence,
                         int moveDirection, bool canSetParent, std::string parentId) {
  // The flags are set by name, since a row of seven booleans is easily swapped. Whole runs first,
  // so an incomplete picker raises an error before a toolbar exists.
  const auto toolbar = Whole(picker).ShowToolbar({.CanRotate = canRotate,
                                                  .CanMove = canMove,
                                                  .CanEditState = canEditState,
                                                  .CanSetTeleportDestination = canSetTeleportDestination,
                                                  .CanSetCadence = canSetCadence,
                                                  .CanSetSpeed = canSetSpeed,
                                                  .CanSetParent = canSetParent});
  // This toolbar comes from the picker and not from Make, so the world has to be told of it before
  // scripts get hold of it.
  WorldElements::Here().TakeOver(*toolbar);
  toolbar->ShowFurniture(furnitureId);
  // Speed and cadence are set whatever canSetSpeed and canSetCadence say; the flags went to the
  // toolbar separately.
  toolbar->UpdateSpeed(speed);
  toolbar->UpdateCadence(cadence);
  // The number is checked on the way, so an invalid direction shows as All.
  toolbar->UpdateMoveButton(ToDirection(moveDirection));
  toolbar->UpdateParent(parentId);
  // Handed back so that the script can set its callbacks, such as movePressed.
  return toolbar;
}

// A lambda that runs at once, because AddCallback takes the binding by reference and cannot be
// part of the chain of calls. The slots are added first, then the rest.
const Bound picker = [] {
  auto binding = Bind<Picker, UI::UIView>("UIWorldFurniturePicker");
  AddCallback<"backdropRemoved", &Picker::BackdropRemoved>(binding);
  AddCallback<"backdropSelected", &Picker::BackdropSelected>(binding);
  AddCallback<"beginDragItem", &Picker::BeginDragItem>(binding);
  AddCallback<"continueDragItem", &Picker::ContinueDragItem>(binding);
  AddCallback<"endDragItem", &Picker::EndDragItem>(binding);
  AddCallback<"exitPressed", &Picker::ExitPressed>(binding);
  AddCallback<"redoPressed", &Picker::RedoPressed>(binding);
  AddCallback<"savePressed", &Picker::SavePressed>(binding);
  AddCallback<"undoPressed", &Picker::UndoPressed>(binding);
  // A picker made here may lack its markup. That is why the calls below that change what is shown
  // use Whole.
  binding.New<[] { return WorldElements::Here().Make<Picker>(); }>()
      .Getter<"furnitureToolbar", &Picker::FurnitureToolbar>().Getter<"selectedBackdrop", &Picker::SelectedBackdrop>()
      .Method<"CanModifyBackdrops", &Picker::CanModifyBackdrops>()
      .Method<"SetCanModifyBackdrops", [](Picker& self, bool can) { Whole(self).SetCanModifyBackdrops(can); }>()
      .Method<"SetBackdrop", [](Picker& self, Item backdrop) { Whole(self).SetBackdrop(std::move(backdrop)); }>()
      .Method<"SetRedoEnabled", [](Picker& self, bool isEnabled) { Whole(self).SetRedoEnabled(isEnabled); }>()
      .Method<"SetSaveEnabled", [](Picker& self, bool isEnabled) { Whole(self).SetSaveEnabled(isEnabled); }>()
      .Method<"SetUndoEnabled", [](Picker& self, bool isEnabled) { Whole(self).SetUndoEnabled(isEnabled); }>()
      .Method<"ShowToolbar", &ShowToolbar>()
      .Method<"HideToolbar", [](Picker& self) { Whole(self).HideToolbar(); }>()
      .Method<"ShowUI", [](Picker& self) { Whole(self).ShowUI(); }>()
      .Method<"HideUI", [](Picker& self) { Whole(self).HideUI(); }>()
      .Method<"ShowPremiumLockedItemsPrompt", &Picker::ShowPremiumLockedItemsPrompt>()

      .Method<"ReserveItem", [](Picker& self, Item item) { return self.ReserveItem(item); }>()
      .Method<"ReturnItem", [](Picker& self, Item item) { return self.ReturnItem(item); }>()
      .Method<"CommitPendingReservations", &Picker::CommitPendingReservations>()
      .Method<"GetPendingReturns", &Picker::PendingReturns>()
      .Method<"IsStackIdPending", &Picker::IsStackIdPending>();
  return binding;
}();

// Has no New: scripts get a toolbar from ShowToolbar or from the furnitureToolbar of a picker.
const Bound toolbar = [] {
  auto binding = Bind<Toolbar, UI::UIView>("UIFurnitureToolbarComponent");
  AddCallback<"changeStatePressed", &Toolbar::ChangeStatePressed>(binding);
  AddCallback<"movePressed", &Toolbar::MovePressed>(binding);
  AddCallback<"removePressed", &Toolbar::RemovePressed>(binding);
  AddCallback<"rotatePressed", &Toolbar::RotatePressed>(binding);
  AddCallback<"setCadencePressed", &Toolbar::SetCadencePressed>(binding);
  AddCallback<"setParentPressed", &Toolbar::SetParentPressed>(binding);
  AddCallback<"setSpeedPressed", &Toolbar::SetSpeedPressed>(binding);
  AddCallback<"setTeleportPressed", &Toolbar::SetTeleportPressed>(binding);
  // The direction goes through ToDirection here too, so a later update treats bad numbers just as
  // ShowToolbar does.
  binding.Method<"UpdateCadence", [](Toolbar& self, int cadence) { self.UpdateCadence(cadence); }>()
      .Method<"UpdateSpeed", [](Toolbar& self, int speed) { self.UpdateSpeed(speed); }>()
      .Method<"UpdateMoveButton", [](Toolbar& self, int direction) { self.UpdateMoveButton(ToDirection(direction)); }>()
      .Method<"UpdateParent", &Toolbar::UpdateParent>();
  return binding;
}();

}  // namespace

}  // namespace Vaziza::Lua
