#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Asks for the password of a room, again if it was wrong; none: the user would rather not.
Task<std::optional<std::string>> AskJoinPassword(bool wasWrong = false);

class UIJoinPasswordPromptContent : public UIView {
  VIEW(UIJoinPasswordPromptContent)

 public:
  std::string Submit();  // empty, and says so, if there is none
  void ShowError(LocalizedString error);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UITextField, _passwordInput);
  BIND(Engine::VisualElement, _passwordErrorContainer);
  BIND(UILabel, _passwordErrorLabel);
};

}  // namespace Vaziza::UI
