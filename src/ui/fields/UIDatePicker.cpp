/*
 * Fills three wheels with days, months and years and keeps a date in step with them. Bind orders
 * the wheels' containers, binds the numbers and selects the first date before it attaches the
 * handlers. From then on each handler writes its part into the _selected fields, a new month or
 * year may rebuild the day wheel, and NotifySelectedDate reports the result. _chosenDay is kept
 * apart from _selectedDay so that a short month doesn't lose the user's day.
 */
#include "ui/fields/UIDatePicker.h"

#include "core/Dates.h"
#include "l10n/Culture.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDatePicker, UIView, {"date", [](Engine::VisualElement& picker, std::string_view date) {
             return static_cast<UIDatePicker&>(picker).SetFirstDate(date);
           }})

namespace {

constexpr int YearsBack = 80;

// Counts up or down and includes both ends: Numbers(3, 1) gives 3, 2, 1. Equal ends give one item.
std::vector<Ref<const IScrollPickerItem>> Numbers(int from, int to) {
  std::vector<Ref<const IScrollPickerItem>> items;
  for (int value = from; value != to; value += from < to ? 1 : -1) {
    items.push_back(std::make_shared<IntPickerItem>(value));
  }
  items.push_back(std::make_shared<IntPickerItem>(to));
  return items;
}

}  // namespace

void UIDatePicker::Bind() {
  SortContainers();
  const Date today = LocalDate(Clock::Current().UtcNow());
  const int year = static_cast<int>(today.year());
  _dayPicker->BindItems(Numbers(1, 31));
  _monthPicker->BindItems(Numbers(1, 12));
  _yearPicker->BindItems(Numbers(year, year - YearsBack));
  SetDate(_firstDate.value_or(today));
  _dayPicker->OnChange = [this](const IScrollPickerItem& item) {
    const int day = static_cast<const IntPickerItem&>(item).Value;
    // A day equal to _selectedDay leaves _chosenDay alone, so reselecting a day that a short month
    // has cut down doesn't count as the user's choice.
    if (day != _selectedDay) _chosenDay = _selectedDay = day;
    NotifySelectedDate();
  };
  _monthPicker->OnChange = [this](const IScrollPickerItem& item) {
    _selectedMonth = static_cast<const IntPickerItem&>(item).Value;
    // Starts from _chosenDay, not from the day shown: 31 January becomes 28 in February 2023 and
    // 31 again in March. This comes before SetNumberOfDays, which selects _selectedDay among the
    // new items.
    _selectedDay = std::min(_chosenDay, DaysOfMonth());
    SetNumberOfDays(DaysOfMonth());
    NotifySelectedDate();
  };
  _yearPicker->OnChange = [this](const IScrollPickerItem& item) {
    _selectedYear = static_cast<const IntPickerItem&>(item).Value;
    if (DaysOfMonth() > _days) SetNumberOfDays(DaysOfMonth());  // February may have been chosen first
    NotifySelectedDate();
  };
}

int UIDatePicker::DaysOfMonth() const {
  // The year matters for February: 29 days in 2024, 28 in 2023.
  const auto last = std::chrono::year(_selectedYear) / _selectedMonth / std::chrono::last;
  return static_cast<int>(static_cast<unsigned>(last.day()));
}

// Only stores the date for Bind to read. A text that isn't three numbers leaves the stored one as
// it was.
bool UIDatePicker::SetFirstDate(std::string_view date) {
  const auto parts = Split(date, '-');
  if (parts.size() != 3) return false;
  const auto year = Parse<int>(parts[0]), month = Parse<int>(parts[1]), day = Parse<int>(parts[2]);
  if (!year || !month || !day) return false;
  _firstDate = std::chrono::year(*year) / *month / *day;
  return _firstDate->ok();
}

void UIDatePicker::SortContainers() {
  auto* database = Localization::LocalizationManager::Database();
  const auto* language = database ? database->Language() : nullptr;
  const std::string pattern = ToLowerAscii(language ? language->Culture->ShortDatePattern() : "d/m/y");
  // "M/d/yyyy" gives the month 1, the day 3 and the year 5, so the containers are brought to front
  // in that order.
  std::pair<size_t, Ref<VisualElement>> containers[] = {{pattern.find('d') + 1, _dayContainer.Get()},  // without it: 0
                                                        {pattern.find('m') + 1, _monthContainer.Get()},
                                                        {pattern.find('y') + 1, _yearContainer.Get()}};
  std::ranges::sort(containers, {}, &std::pair<size_t, Ref<VisualElement>>::first);
  for (auto& [position, container] : containers) container->BringToFront();
}

void UIDatePicker::SetDate(Date date) {
  _chosenDay = _selectedDay = static_cast<int>(static_cast<unsigned>(date.day()));
  _selectedMonth = static_cast<int>(static_cast<unsigned>(date.month()));
  _selectedYear = static_cast<int>(date.year());
  const int day = _selectedDay, month = _selectedMonth;  // the wheels tell of their changes on the way
  _yearPicker->SetItemSelected(IntPickerItem(_selectedYear), false);
  _monthPicker->SetItemSelected(IntPickerItem(month), false);
  _dayPicker->SetItemSelected(IntPickerItem(day), false);
}

void UIDatePicker::SetNumberOfDays(int days) {
  _days = days;
  _dayPicker->CancelAnimation();
  _dayPicker->BindItems(Numbers(1, days));
  _dayPicker->SetItemSelected(IntPickerItem(_selectedDay), false);
}

void UIDatePicker::NotifySelectedDate() {
  // 29 February with a common year isn't ok, and is reported as nullopt.
  const Date date = std::chrono::year(_selectedYear) / _selectedMonth / _selectedDay;
  if (OnDateSet) OnDateSet(date.ok() ? std::optional(date) : std::nullopt);
}

}  // namespace Vaziza::UI
