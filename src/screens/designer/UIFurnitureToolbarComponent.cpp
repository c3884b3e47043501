/*
 * Shows the buttons for one selected piece and lays them out, without changing the piece itself.
 * Presses go out through callbacks that the owner assigns, and what is shown comes in through
 * SetUp and the Update methods. SetUp, a change of geometry and a change of the root all lead to
 * FitIn, which decides whether the buttons need the crowded layout.
 */
#include "screens/designer/UIFurnitureToolbarComponent.h"

#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "l10n/strings/screens/designer.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFurnitureToolbarComponent, UIView)

void UIFurnitureToolbarComponent::Bind() {
  auto bind = [](VisualElement& button, const std::function<void()>& pressed) {
    // The callback is captured by reference, so an owner may assign or replace it after Bind.
    // Therefore pass only members that live as long as the button, and no temporaries. One that is
    // unset ignores the press.
    BindPress(button, [&pressed] {
      if (pressed) pressed();
    });
  };
  _icon->SetDisplay(false);
  bind(*_rotateButton, RotatePressed);
  bind(*_moveButton, MovePressed);
  bind(*_stateButton, ChangeStatePressed);
  bind(*_teleportButton, SetTeleportPressed);
  bind(*_cadenceButton, SetCadencePressed);
  bind(*_speedButton, SetSpeedPressed);
  bind(*_parentButton, SetParentPressed);
  bind(*_removeButton, RemovePressed);
}

void UIFurnitureToolbarComponent::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::RootGeometryChanged>([this](auto&) { FitIn(); });
}

void UIFurnitureToolbarComponent::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  FitIn();
}

// Lying, it stands beside the picker, on one line if the window has room for that.
void UIFurnitureToolbarComponent::FitIn() {
  constexpr float pickerWidth = 384, margins = 16, edges = 32;
  const float free = Screen::DisplayWidth() - pickerWidth - margins;
  float needed = edges;
  // Hidden buttons take no room, though their last width may still be in the layout.
  for (auto& child : Children()) needed += child->IsDisplayed() ? child->Layout().width : 0;
  // In a landscape window 1000 wide, 600 are free. Children of 580 in all need 612 with the edges,
  // so the toolbar is crowded and gets a width of 600.
  const bool isCrowded = Screen::IsLandscape() && needed > free;
  EnableInClassList("furniture-toolbar--crowded", isCrowded);
  if (isCrowded) Style().SetWidth(free);
  else Style().SetWidth(Engine::StyleKeyword::Null);
}

void UIFurnitureToolbarComponent::SetUp(const Abilities& abilities) {
  _rotateButton->SetDisplay(abilities.CanRotate);
  _moveButton->SetDisplay(abilities.CanMove);
  _stateButton->SetDisplay(abilities.CanEditState);
  _teleportButton->SetDisplay(abilities.CanSetTeleportDestination);
  _cadenceButton->SetDisplay(abilities.CanSetCadence);
  _speedButton->SetDisplay(abilities.CanSetSpeed);
  _parentButton->SetDisplay(abilities.CanSetParent);
  _line->SetDisplay(abilities != Abilities());
  // Buttons that were just shown have no current width yet, so measuring waits instead of
  // happening here.
  Schedule([this] { FitIn(); }).Keep();
}

void UIFurnitureToolbarComponent::ShowFurniture(const std::string& furnitureId) {
  // The new id is stored and the old one compared in one go. Repeated updates for the same piece
  // don't load its picture again.
  if (std::exchange(_furnitureId, furnitureId) == furnitureId) return;
  _icon->SetDisplay(!furnitureId.empty());
  if (!furnitureId.empty()) _icon->Load(std::make_shared<FurnitureImageProvider>(furnitureId));
}

// Step(3, 10) gives "3/10", and Step(3, 0) gives just "3".
static std::string Step(int step, int most) {
  return most > 0 ? fmt::format("{}/{}", step, most) : fmt::to_string(step);
}
void UIFurnitureToolbarComponent::UpdateSpeed(int speed, int most) { _speed->SetText(Strings::speed, Step(speed, most)); }
void UIFurnitureToolbarComponent::UpdateCadence(int cadence, int most) {
  _cadence->SetText(Strings::cadence, Step(cadence, most));
}

void UIFurnitureToolbarComponent::UpdateRotateButton(bool isFree) { _rotateButton->SetEnabled(isFree); }

void UIFurnitureToolbarComponent::UpdateMoveButton(MoveDirection direction) {
  struct Way {
    MoveDirection direction;
    const char* icon;
    Localization::LocalizedString name;
  };
  // The loop visits every direction, so the icon class of the former one is taken off as well.
  for (auto& way : {Way{MoveDirection::All, "icon-move-all", Strings::direction},
                    Way{MoveDirection::Horizontal, "icon-move-horizontal", Strings::horizontal},
                    Way{MoveDirection::Vertical, "icon-move-vertical", Strings::vertical}}) {
    _moveIcon->EnableInClassList(way.icon, way.direction == direction);
    if (way.direction == direction) _moveLabel->SetText(way.name);
  }
}

void UIFurnitureToolbarComponent::UpdateParent(const std::string& furnitureId) {
  _parentImage->EnableInClassList("icon-add", furnitureId.empty());
  // Without a parent, the old picture has to go, or it would stay along with the plus icon.
  if (furnitureId.empty()) _parentImage->Unload();
  else _parentImage->Load(std::make_shared<FurnitureImageProvider>(furnitureId));
}

}  // namespace Vaziza::UI
