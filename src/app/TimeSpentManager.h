#pragma once
#include "device/SettingsRecords.h"

namespace Vaziza {

namespace UI {
class UIView;
}

// How long the user is where, day by day (UTC). A day is reported once it is over, and forgotten.
class TimeSpentManager final : public ModuleOf<TimeSpentManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { SetCounting(false); }

 private:
  using Day = TimeSpent::Day;
  struct Visit {
    std::vector<double Day::*> Seconds;  // where they count
    double Since;
  };

  void Begin(const UI::UIView& view);
  void End(const UI::UIView& view);
  void SetCounting(bool isCounting);  // not while nobody is there to look
  static void Add(const Visit& visit, bool isOver);
  static void ReportPastDays();

  std::map<const UI::UIView*, Visit> _visits;  // of what is on the screen
  bool _isCounting = false;
};

}  // namespace Vaziza
