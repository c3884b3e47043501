#pragma once
#include "ui/fields/UIScrollPicker.h"

namespace Vaziza::UI {

struct IntPickerItem final : IScrollPickerItem {
  explicit IntPickerItem(int value) : Value(value) {}
  std::string DisplayName() const override { return fmt::to_string(Value); }
  const int Value;
};

// Three wheels, in the order in which the user writes dates.
class UIDatePicker : public UIView {
  VIEW(UIDatePicker)

 public:
  using Date = std::chrono::year_month_day;

  std::function<void(std::optional<Date>)> OnDateSet;  // none: there is no such date
  void SetDate(Date date);
  bool SetFirstDate(std::string_view date);  // for markup: "2001-05-17", instead of today

 protected:
  void Bind() override;

 private:
  void SortContainers();
  int DaysOfMonth() const;
  void SetNumberOfDays(int days);
  void NotifySelectedDate();

  BIND(UIScrollPicker, _dayPicker);
  BIND(UIScrollPicker, _monthPicker);
  BIND(UIScrollPicker, _yearPicker);
  BIND(VisualElement, _dayContainer);
  BIND(VisualElement, _monthContainer);
  BIND(VisualElement, _yearContainer);
  std::optional<Date> _firstDate;
  int _selectedDay = 0, _selectedMonth = 0, _selectedYear = 0;
  int _chosenDay = 0;  // by the user: on the way to another month there may be one that is too short for it
  int _days = 31;      // that can be chosen
};

}  // namespace Vaziza::UI
