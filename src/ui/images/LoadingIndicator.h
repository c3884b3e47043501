/*
 * An element that turns by itself: besides Show and Hide, the events it receives start and stop
 * the animation.
 */
#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// Turns while it is shown.
class LoadingIndicator : public Engine::VisualElement {
  ELEMENT(LoadingIndicator)

 public:
  static constexpr std::string_view UssLoadingIndicator = "loading-indicator", UssIntense = "intense";

  explicit LoadingIndicator(bool intense = false);

  void Show();
  void Hide();
  bool IsTurning() const { return _animation.IsPlaying(); }

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  void Begin();
  void End() { _animation.Stop(); }

  Tween _animation;
  // Not hidden at first, so the first layout with a width starts the turning without a call of
  // Show.
  bool _hidden = false;
};

}  // namespace Vaziza::UI
