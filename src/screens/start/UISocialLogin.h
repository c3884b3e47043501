#pragma once
#include "net/LoginCredentials.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Ways in that need no password: a telephone, and those services of others that this system can ask.
class UISocialLogin final : public UIView {
  VIEW(UISocialLogin)

 public:
  std::function<void()> OnPhone;
  std::function<void(LoginCredentials)> OnSuccess;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  void Authenticate(fbs::networking::http::AnyLoginType type);
};

}  // namespace Vaziza::UI
