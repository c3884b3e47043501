#pragma once

namespace Vaziza::Engine {

// Whether the desktop is dark, as its user has chosen; no where it doesn't tell. Another program knows, and may take
// its time: nobody waits for it here.
class DesktopLook {
 public:
  explicit DesktopLook(std::function<void()> changed) : _changed(std::move(changed)) { (void)AskAsync(); }
  bool IsDark();  // by the last answer; asks again, and tells if there is another one

 private:
  Task<> AskAsync();

  const std::function<void()> _changed;
  bool _isDark = false, _isAsking = false, _isTold = true;
  WorkerPool _worker{1};
};

}  // namespace Vaziza::Engine
