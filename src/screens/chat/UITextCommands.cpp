/*
 * Watches a text field and floats a panel above it while a command is being written. The field's
 * events lead to Refresh, which reads the text into a TextCommandInput, and Show then chooses
 * between the list of matching commands, the view of one complete command, and nothing. A press, a
 * Tab or a view's OnPick ends in Replace, which writes the choice into the field.
 */
#include "screens/chat/UITextCommands.h"

#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITextCommands, UIView)
VIEW_CLASS(UITextCommandCell, UIView)

void UITextCommands::Bind() { Show(std::nullopt); }

void UITextCommands::Attach(UITextField& field) {
  // Lets go of an earlier field first, or its events would go on driving this panel.
  Detach();
  _field = std::static_pointer_cast<UITextField>(field.Share());
  _listening.push_back(field.RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { Refresh(); }));
  _listening.push_back(field.RegisterCallback<Engine::FocusInEvent>([this](auto&) { Refresh(); }));
  _listening.push_back(field.RegisterCallback<Engine::FocusOutEvent>([this](auto&) { Show(std::nullopt); }));
  _listening.push_back(field.RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { Place(); }));
  _listening.push_back(field.RegisterCallback<Engine::KeyDownEvent>([this](auto& event) {
    if (event.key != Engine::Key::Tab || event.IsDefaultPrevented()) return;
    if (PickFirst()) event.PreventDefault();  // or it leads out of the field
  }));
  // It looks like what it belongs to: over a room it is ink.
  bool isOverRoom = false;
  // The panel is added to the screen and not below the field, so it has to take over the class
  // from the field's ancestors.
  for (auto* above = field.PhysicalParent(); above; above = above->PhysicalParent()) {
    isOverRoom |= above->ClassListContains("no-lightmode");
  }
  EnableInClassList("no-lightmode", isOverRoom);
  AddToScreen(std::static_pointer_cast<UIView>(Share()));
}

void UITextCommands::Detach() {
  _listening.clear();
  if (!std::exchange(_field, nullptr)) return;
  RemoveFromHierarchy();
}

void UITextCommands::SetSmallSize(bool isSmall) { EnableInClassList("text-commands-small", isSmall); }

void UITextCommands::Refresh() {
  if (_field) Show(TextCommandInput::Read(_field->Value()));
}

void UITextCommands::Show(std::optional<TextCommandInput> input) {
  _input = std::move(input);
  // IsComplete keeps the two apart: at most one of command and isLookedFor holds. PickFirst relies
  // on the panel being displayed only if one of them does.
  const auto* command = _input && _input->IsComplete ? _input->Command() : nullptr;
  const bool isLookedFor = _input && !_input->IsComplete && !_input->Matches().empty();
  _commands->SetDisplay(isLookedFor);
  _command->SetDisplay(command != nullptr);
  SetDisplay(command || isLookedFor);
  if (isLookedFor) ShowCommands(*_input);
  if (command) ShowCommand(*command, _input->Arguments);
  // While the panel is shown, OnGeometryChanged reports its area after layout. Once hidden, the
  // empty area is reported here.
  if (IsDisplayed()) Place();
  else if (OnHeightChange) OnHeightChange({});
}

void UITextCommands::ShowCommands(const TextCommandInput& input) {
  UIView::ClearAndDisposeChildren(*_commands);
  for (auto* command : input.Matches()) {
    auto cell = UITextCommandCell::Instantiate(*command);
    BindPress(*cell, [this, command] { Replace(command->SlashName(), false); }, {.effect = PressEffect::Highlight});
    _commands->Add(cell);
  }
}

void UITextCommands::ShowCommand(const TextCommand& command, const std::string& arguments) {
  // The key only views the characters of the name, so these must live as long as the entry.
  auto& view = _views[command.Name];
  if (!view) {
    view = command.MakeView();
    view->OnPick = [this](const std::string& text) { Replace(text, true); };
  }
  if (_container->IndexOf(view.get()) < 0) {
    // Clear, and not ClearAndDisposeChildren as for the cells: the views stay in _views and are
    // used again when their command returns.
    _container->Clear();
    _container->Add(view);
  }
  _commandName->SetPrelocalizedText(command.SlashName());
  _commandDescription->SetText(command.Subtitle);
  view->UpdateSearch(arguments);
}

bool UITextCommands::PickFirst() {
  if (!IsDisplayed()) return false;
  // Being displayed means that _input is set, and either ShowCommand has made this view or Matches
  // is not empty.
  if (_input->IsComplete) return _views.at(_input->Command()->Name)->PickFirst();
  Replace(_input->Matches().front()->SlashName(), false);
  return true;
}

void UITextCommands::Replace(const std::string& text, bool isLink) {
  if (!_input || !_field) return;
  // SetValue can set off handlers that change _input or detach the field, so the field is held
  // here and the new value is built beforehand.
  const auto field = _field;
  // Everything from Position on gives way: with Position 3, the first three characters stay,
  // followed by the new text and a blank.
  const std::string value = fmt::format("{}{} ", field->Value().substr(0, _input->Position), text);
  field->SetValue(value);
  if (!isLink) return field->SelectTextEnd();
  field->Blur();  // a link has the name of what it leads to as long as nobody edits the text
  field->SetDecoratedValueWithoutNotify(value);
}

// Above the field, as wide as what it belongs to.
void UITextCommands::Place() {
  constexpr float margin = 8, gap = 14;  // the field lies in a bar that is a little higher
  const auto* parent = PhysicalParent();
  const auto* around = _field ? _field->GetFirstAncestor<UIView>() : nullptr;
  // Written as a negation so that a width of NaN also counts as not laid out.
  if (!parent || !around || !(_field->Layout().width > 0)) return;
  const Rect space = parent->WorldBound(), area = around->WorldBound();
  // Bottom is measured from the lower edge of the parent: if that lies at 800 and the field starts
  // at 700, 100 + 14 = 114 leaves the gap above the field.
  Style().SetBottom(space.Max().y - _field->WorldBound().y + gap);
  Style().SetLeft(std::max(area.x - space.x, margin));
  Style().SetRight(std::max(space.Max().x - area.Max().x, margin));
}

void UITextCommands::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // Events of the elements inside say nothing about the area of the panel itself.
  if (event.Target().get() != this) return;
  Place();  // the window may have turned, and the field be as wide as before
  if (OnHeightChange) OnHeightChange(WorldBound());
}

Ref<UITextCommandCell> UITextCommandCell::Instantiate(const TextCommand& command) {
  auto cell = UIView::Instantiate<UITextCommandCell>();
  cell->_commandName->SetPrelocalizedText(command.SlashName());
  cell->_commandDescription->SetText(command.Description);
  return cell;
}

}  // namespace Vaziza::UI
