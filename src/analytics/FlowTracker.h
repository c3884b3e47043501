#pragma once

namespace Vaziza::Analytics {

// How far somebody came on a way of several pages. Reports once: that it was completed, or else the step at which it
// ended, at the latest when this goes.
class FlowTracker {
 public:
  using Report = std::function<void(std::optional<std::string> lastStep)>;  // none: it was completed

  FlowTracker(std::string step, Report report) : _step(std::move(step)), _report(std::move(report)) {}
  FlowTracker(const FlowTracker&) = delete;
  ~FlowTracker() { Cancel(); }

  void SetStep(std::string step) { _step = std::move(step); }
  void Finish() { Tell(std::nullopt); }
  void Cancel() { Tell(_step); }

 private:
  void Tell(std::optional<std::string> lastStep) {
    if (auto report = std::exchange(_report, nullptr)) Guarded([&] { report(std::move(lastStep)); });
  }

  std::string _step;
  Report _report;
};

}  // namespace Vaziza::Analytics
