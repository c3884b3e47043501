#pragma once
#include "core/Newest.h"
#include "device/SettingsRecords.h"

namespace Vaziza {

// How much a new user comes back during the first three days. Each step is reported once; what counts towards it is
// kept on this device.
class RetentionAnalyticsManager final : public ModuleOf<RetentionAnalyticsManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { _checking.Cancel(); }

 private:
  using Entry = RetentionStats::Entry;

  void Begin(bool isFirstSession);
  void End();
  static std::optional<size_t> Day();  // of the account's life; none: later ones don't count
  static void Change(size_t day, const std::function<void(Entry&)>& change);
  bool Report(size_t day);  // whether there is nothing more to report on that day

  std::optional<double> _since;  // when the time began that has not been added yet
  std::optional<size_t> _day;    // of the session's begin: at its end the user may be gone
  Newest _checking;
};

}  // namespace Vaziza
