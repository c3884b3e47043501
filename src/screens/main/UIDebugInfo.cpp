/*
 * Shows the device's memory use and the frame rate above the other views, for as long as a stored
 * setting asks for it. Both readouts start a routine when they come on display and drop it when
 * they leave, and they rewrite their labels just when a figure changes. Show stores the choice
 * before it adds or removes the view, and Restore acts on it again.
 */
#include "screens/main/UIDebugInfo.h"

#include "device/PerformanceManager.h"
#include "engine/device/Device.h"
#include "l10n/NumberText.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAvailableMemory, UIView)
VIEW_CLASS(UIFrameRate, UIView)
VIEW_CLASS(UIDebugInfo, UIView)

void UIAvailableMemory::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _update = Engine::RunRoutine(Watch());
}
void UIAvailableMemory::OnDisplayEnd() {
  _update = {};
  UIView::OnDisplayEnd();
}

Engine::Routine UIAvailableMemory::Watch() {
  for (uint64_t shown = 0;;) {
    const auto memory = Engine::MemoryFacts::Read();
    const uint64_t total = memory.total, used = (total - memory.available) / OneMB * OneMB;
    // Since shown starts at 0, a first reading of 0 for both total and available writes nothing
    // and doesn't reach the division by total.
    if (std::exchange(shown, used) != used) {
      _used->SetPrelocalizedText(ToSizeInBytes(used));
      _available->SetPrelocalizedText(ToSizeInBytes(total));
      // Rounds up: 1.5 of 4 is 37.5%, which reads 38%.
      _percent->SetPrelocalizedText(fmt::format("({}%)", (used * 100 + total - 1) / total));
    }
    co_await Engine::Seconds(5);
  }
}

void UIFrameRate::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _update = Engine::RunRoutine(Watch());
}
void UIFrameRate::OnDisplayEnd() {
  _update = {};
  UIView::OnDisplayEnd();
}

Engine::Routine UIFrameRate::Watch() {
  for (std::pair shown(0, 0);;) {
    co_await Engine::NextFrame();
    const auto* performance = PerformanceManager::Instance();
    // Goes back to wait for the next frame, so a missing manager doesn't make this spin.
    if (!performance) continue;
    const int most = std::clamp(performance->TargetFrameRate(), 0, PerformanceManager::MaxRefreshRate);
    // A rate above the target reads as the target: 61 with a target of 60 shows 60.
    const std::pair now(std::clamp(performance->CurrentFrameRate(), 0, most), most);
    if (std::exchange(shown, now) == now) continue;
    _fpsLabel->SetPrelocalizedText(fmt::to_string(now.first));
    _maxLabel->SetPrelocalizedText(fmt::to_string(most));
  }
}

void UIDebugInfo::Bind() {
  if (!Engine::MemoryFacts::Read().available) _availableMemory->RemoveFromHierarchy();
}

void UIDebugInfo::Show(bool show) {
  IsWanted.Set(show);
  if (!show && HasInstance()) Instance()->RemoveFromHierarchy();
  if (show && !IsVisible()) AddToScreen(Instance());
}

void UIDebugInfo::Restore() {
  if (IsWanted.Get() == 1) Show(true);
}

}  // namespace Vaziza::UI
