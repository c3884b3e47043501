#pragma once
#include "core/Timers.h"
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// Three bars that bounce while somebody speaks.
class UIVoiceIndicator : public Engine::VisualElement {
  ELEMENT(UIVoiceIndicator)

 public:
  enum class VolumeLevel { Low, Medium, High };

  UIVoiceIndicator();

  void SetVolume(float volume);  // 0 to 1; some time after the last call it is quiet again
  void Stop();
  void Reset();
  void ForgetCallbacks() override;

 private:
  void Apply(float volume);
  void AnimateLevelChange();
  void AnimateLevel();

  Ref<VisualElement> _container = Engine::Make<VisualElement>();
  std::optional<VolumeLevel> _level;  // none: quiet
  Tween _animation;
  CallsDebouncer _debouncer{0.8f};
};

}  // namespace Vaziza::UI
