#pragma once
#include "ui/UIView.h"

// What users are asked about their age.
namespace Vaziza::UI {

class UIButton;
class UIDatePicker;
class UIImage;

// For who wants to enter a place for adults and may not: offers to verify the age, or tells that the account is
// restricted. The action follows any answer, but not a tap beside the question.
struct UIRequires18PlusMenu {
  static Task<> Open(std::function<void()> completion = {});
};

// Asks for the birthday, and sends it. Opened as an alert.
class UIUserAgePrompt : public UIView {
  VIEW(UIUserAgePrompt)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  Task<> Submit();

  BIND(UIImage, _portrait);
  BIND(UIDatePicker, _datePicker);
  BIND(UIButton, _submitButton);
  std::optional<std::chrono::year_month_day> _birthday;
};

}  // namespace Vaziza::UI
