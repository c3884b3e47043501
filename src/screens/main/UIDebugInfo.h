#pragma once
#include "device/SettingsStore.h"
#include "engine/Routine.h"
#include "ui/VisualTreeFactory.h"

namespace Vaziza::UI {

// "1.5GB/4GB (38%)", of the device.
class UIAvailableMemory : public UIView {
  VIEW(UIAvailableMemory)

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  Engine::Routine Watch();

  BIND(UILabel, _used);
  BIND(UILabel, _available);
  BIND(UILabel, _percent);
  Connection _update;
};

// "58/60", frames a second and how many there should be.
class UIFrameRate : public UIView {
  VIEW(UIFrameRate)

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  Engine::Routine Watch();

  BIND(UILabel, _fpsLabel);
  BIND(UILabel, _maxLabel);
  Connection _update;
};

// Both, above everything else, for developers who have switched it on.
class UIDebugInfo : public UISingletonView<UIDebugInfo> {
  VIEW(UIDebugInfo)

 public:
  static constexpr Setting<int32_t> IsWanted{"Vaziza.Debug.ShowDebugInfo"};

  static void Show(bool show);  // also after the next start
  static void Restore();
  static bool IsVisible() { return HasInstance() && Instance()->GetPanel(); }
  int SortOrder() const override { return std::numeric_limits<int>::max(); }

 protected:
  void Bind() override;

 private:
  BIND(UIAvailableMemory, _availableMemory);
};

}  // namespace Vaziza::UI
