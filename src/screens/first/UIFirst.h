#pragma once
#include "ui/UIView.h"

namespace Vaziza::Signals {
struct SessionEnd;
}

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UILoadingCell;
class UITextField;

// What the program shows first: the way to sign in, then the pages. It takes a lost connection up again, and says so.
class UIFirst : public UIView {
  VIEW(UIFirst)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SignIn();
  void Connect();  // as whoever was signed in last, or tried to
  void ConnectSoon();
  void ShowSignIn(std::string message = {});
  void ShowPages();
  void ShowConnecting(bool isConnecting);
  void OnSessionEnd(const Signals::SessionEnd& end);

  BIND(Engine::VisualElement, _pages);
  BIND(Engine::VisualElement, _signIn);
  BIND(UITextField, _username);
  BIND(UITextField, _password);
  BIND(UILabel, _message);
  BIND(UIButton, _logIn);
  BIND(UILoadingCell, _signingIn);
  BIND(Engine::VisualElement, _connecting);
  BIND(UIButton, _retry);
};

}  // namespace Vaziza::UI
