#pragma once
#include "device/gestures/DragGesture.h"
#include "screens/designer/UIFurniturePicker.h"
#include "screens/designer/UIFurnitureToolbarComponent.h"

namespace Vaziza::UI {

// Where users furnish a three-dimensional world. Its script does what happens there: it hears what the user wants, and
// tells what has been placed or taken back. The inventory follows once that is saved.
class UIWorldFurniturePicker : public UIView {
  VIEW(UIWorldFurniturePicker)

 public:
  using Item = Ref<const GameItem>;

  // --- What the script hears. Positions are on the screen.
  std::function<void(const Item& backdrop)> BackdropSelected;
  std::function<void(const Item& item)> BeginDragItem;
  std::function<void(const Ref<DragGestureChanged>& drag)> ContinueDragItem;  // its delta leads back to where it was
  std::function<void(const Ref<DragGestureEnded>& drag)> EndDragItem;
  std::function<void()> BackdropRemoved, SavePressed, ExitPressed, UndoPressed, RedoPressed;

  // --- What it tells
  bool IsComplete() const { return bool(_furniturePicker); }  // made from its markup: otherwise only the lists work
  void SetCanModifyBackdrops(bool canModify);  // first: the picker has its tabs from then on
  bool CanModifyBackdrops() const { return _canModifyBackdrops; }
  void SetBackdrop(Item backdrop);
  const Item& SelectedBackdrop() const { return _selectedBackdrop; }
  void SetUndoEnabled(bool isEnabled);
  void SetRedoEnabled(bool isEnabled);
  void SetSaveEnabled(bool isEnabled);
  // Another one each time: whoever holds an earlier one hears no more of it.
  const Ref<UIFurnitureToolbarComponent>& ShowToolbar(const UIFurnitureToolbarComponent::Abilities& abilities);
  const Ref<UIFurnitureToolbarComponent>& FurnitureToolbar() const { return _furnitureToolbar; }  // may be none
  void HideToolbar();
  void ShowUI();
  void HideUI();
  bool ShowPremiumLockedItemsPrompt(const std::vector<std::string>& itemIds);  // false: none is for subscribers alone

  // Each of the first two takes back the other. False for none.
  bool ReserveItem(const Item& item);
  bool ReturnItem(const Item& item);
  void CommitPendingReservations();
  bool IsStackIdPending(const std::string& stackId) const;
  const std::vector<Item>& PendingReturns() const { return _returned; }

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  bool Move(const Item& item, std::vector<Item>& from, std::vector<Item>& to);
  Vector2 ToScreen(Vector2 position) const;
  template <class E>
  Ref<E> MakeDrag(Vector2 position);

  BIND(VisualElement, _topSection);
  BIND(VisualElement, _exitButton);
  BIND(VisualElement, _undoButton);
  BIND(VisualElement, _redoButton);
  BIND(VisualElement, _saveButton);
  BIND(VisualElement, _shopButton);
  BIND(VisualElement, _toolbarPlace);
  BIND(UIFurniturePicker, _furniturePicker);
  Ref<UIFurnitureToolbarComponent> _furnitureToolbar;
  Item _selectedBackdrop;
  std::vector<Item> _placed, _returned;  // and not saved
  Vector2 _dragStart, _dragPosition;
  bool _isSetUp = false, _canModifyBackdrops = false;
};

}  // namespace Vaziza::UI
