#pragma once
#include "screens/chat/TextCommand.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;
class UITextField;

// What helps with one command.
class ITextCommandView : public UIView {
 public:
  virtual void UpdateSearch(const std::string& arguments) = 0;
  virtual bool PickFirst() = 0;  // false if nothing was found
  std::function<void(const std::string& link)> OnPick;  // takes the place of the command
};

// Floats above a text field while a command is written at the end of its text: first it offers those that are meant,
// then it helps with what the command needs. Whoever has the field makes it, and disposes it.
//
//   _commands = Instantiate<UITextCommands>();
//   _commands->Attach(*_textField);
class UITextCommands : public UIView {
  VIEW(UITextCommands)

 public:
  void Attach(UITextField& field);
  void Detach();
  void Refresh();  // after a change that the field did not tell of
  void SetSmallSize(bool isSmall);
  int SortOrder() const override { return 1; }

  std::function<void(const Rect& area)> OnHeightChange;  // that it takes on the panel; empty while it is hidden

 protected:
  void Bind() override;
  void OnDispose() override { Detach(); }
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void Show(std::optional<TextCommandInput> input);
  void ShowCommands(const TextCommandInput& input);
  void ShowCommand(const TextCommand& command, const std::string& arguments);
  bool PickFirst();
  void Replace(const std::string& text, bool isLink);
  void Place();

  BIND(Engine::VisualElement, _commands);
  BIND(Engine::VisualElement, _command);
  BIND(UILabel, _commandName);
  BIND(UILabel, _commandDescription);
  BIND(Engine::VisualElement, _container);

  Ref<UITextField> _field;
  std::vector<Connection> _listening;  // to the field
  std::optional<TextCommandInput> _input;
  std::map<std::string_view, Ref<ITextCommandView>> _views;  // by command
};

class UITextCommandCell : public UIView {
  VIEW(UITextCommandCell)

 public:
  static Ref<UITextCommandCell> Instantiate(const TextCommand& command);

 private:
  BIND(UILabel, _commandName);
  BIND(UILabel, _commandDescription);
};

}  // namespace Vaziza::UI
