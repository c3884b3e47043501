#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;

// The heart that pops up where something was liked.
class UIHeartAnimation : public UIView {
  VIEW(UIHeartAnimation)

 public:
  static void Play(const Engine::VisualElement& element) { Play(element.WorldBound().Center()); }
  static void Play(Vector2 position);  // on the panel

 protected:
  void OnDispose() override { _animation.Stop(false); }

 private:
  void Start(Vector2 position);

  BIND(UIImage, _heart);
  Tween _animation;
};

}  // namespace Vaziza::UI
