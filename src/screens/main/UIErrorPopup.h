#pragma once
#include "engine/Routine.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

class UIButton;

// Explains what failed, and how to go on. There is one: whoever opens it again changes what it says.
class UIErrorPopup : public UIView {
  VIEW(UIErrorPopup)

 public:
  // What the user may do. Trying again happens by itself, later after each attempt.
  struct Answers {
    int RetryAttempt = 0;  // those so far
    std::function<void()> OnRetry{}, OnOkay{};
  };
  static void Open(const std::exception_ptr& error, Answers answers);
  static void Open(const std::exception_ptr& error) { Open(error, {}); }
  static void OpenLongConnection(std::function<void()> cancel = nullptr);  // it takes its time
  static void Close();
  static void CloseAboutRoom();  // if it asks whether to try again to enter one
  static bool IsOpen() { return s_instance != nullptr; }
  // "ERR_SERVER_ERROR" for a ServerErrorException: what users tell who asks for help.
  static std::string CodeOf(const std::exception_ptr& error);

  int SortOrder() const override { return std::numeric_limits<int>::max() - 3; }
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  using IconType = UIGenericMenu::IconType;
  struct Content;

  static UIErrorPopup& Create();
  static Content Describe(const std::exception_ptr& error);
  void Show(const Content& content, Answers answers);
  void SetIcon(IconType icon, std::string_view sign);
  void Retry();
  void Answer();
  Engine::Routine CountDown(int attempt, bool isFirst);

  static inline UIErrorPopup* s_instance = nullptr;
  BIND(Engine::VisualElement, _tile);
  BIND(UIImage, _icon);
  BIND(UILabel, _title);
  BIND(UILabel, _message);
  BIND(UIButton, _retry);
  BIND(UILabel, _retryText);
  BIND(UIButton, _home);
  BIND(UIButton, _cancel);
  BIND(UIButton, _updateButton);
  BIND(UIButton, _okayButton);
  Answers _answers;
  std::string_view _iconClass, _sign;  // of what it shows now
  bool _asksAboutRoom = false;
  int _taps = 0;  // on "try again": they make no wait longer
  double _lastRetry = std::numeric_limits<double>::lowest();
  Connection _countdown;
  Connection _input;  // whoever waits meanwhile may answer
  Weak<Engine::VisualElement> _field;  // where the user was typing
};

}  // namespace Vaziza::UI
