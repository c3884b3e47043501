/*
 * Turns a stream of volumes into three bouncing bars. SetVolume reduces the volume to a level, and
 * a change of level first shrinks the bars to their minimum, then starts the looping bounce of the
 * new level. Each call also starts the debouncer, which applies a volume of 0 when the calls
 * cease.
 */
#include "ui/images/UIVoiceIndicator.h"

#include "engine/ui/StyleSheet.h"
#include "ui/UIAnimation.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIVoiceIndicator, Engine::VisualElement)

namespace {

constexpr float MinimumHeight = 3, Step = 0.4f;  // units, seconds

struct Heights {
  float outer, middle;
};
constexpr std::array<Heights, 3> HeightsOfLevels = {{{5, 4}, {8, 7}, {11, 10}}};

std::optional<UIVoiceIndicator::VolumeLevel> LevelOf(float volume) {
  using enum UIVoiceIndicator::VolumeLevel;
  // The bounds are exclusive and tested from the top: 0.5 is Medium, with heights 8 and 7, while
  // exactly 0.75 is still Medium.
  if (volume > 0.75f) return High;
  if (volume > 0.3f) return Medium;
  if (volume > 0.05f) return Low;
  return std::nullopt;
}

}  // namespace

UIVoiceIndicator::UIVoiceIndicator() {
  AddToClassList("voice-indicator");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/images/UIVoiceIndicator.css"));
  _container->AddToClassList("voice-indicator__container");
  AddPhysical(_container);
  for (int i = 0; i < 3; ++i) {
    auto bar = Engine::Make<VisualElement>();
    bar->AddToClassList("voice-indicator__bar");
    _container->Add(std::move(bar));
  }
  // Goes through Apply, so the bars sink gently instead of jumping.
  _debouncer.OnReady = [this] { Apply(0); };
  Reset();
}

void UIVoiceIndicator::SetVolume(float volume) {
  Apply(volume);
  _debouncer.Start();
}

void UIVoiceIndicator::Apply(float volume) {
  const auto level = LevelOf(volume);
  // An unchanged level leaves the running bounce alone, however often the volume is reported.
  if (std::exchange(_level, level) != level) AnimateLevelChange();
}

void UIVoiceIndicator::AnimateLevelChange() {
  _animation.Stop(false);
  _animation = Tween::Group(Share());
  for (auto& bar : _container->Children()) {
    _animation.Element(TweenStyle<Engine::StyleProperty::Height>(*bar, MinimumHeight).Duration(Step));
  }
  _animation.OnStop([this] {
    // Reads the level when the shrinking ends, not when it began; without one the bars stay low.
    if (_level) AnimateLevel();
  });
  _animation.Play();
}

void UIVoiceIndicator::AnimateLevel() {
  const Heights heights = HeightsOfLevels[static_cast<int>(*_level)];
  auto bounce = [&](int bar, float height, float duration) {
    return TweenStyle<Engine::StyleProperty::Height>(*_container->ElementAt(bar), MinimumHeight, height)
        .PingPong()
        .Duration(duration);
  };
  // The outer bars reach the same height, the last one starting 0.4 seconds later; the middle one
  // takes 0.8 seconds instead of 0.4.
  _animation = Tween::Group(Share())
                   .Element(bounce(0, heights.outer, Step))
                   .Element(bounce(1, heights.middle, 2 * Step))
                   .Element(bounce(2, heights.outer, Step).Delay(Step))
                   .Loop()
                   .Play();
}

void UIVoiceIndicator::Stop() {
  // Cleared before the animation stops, so that its stop handler finds no level and can't start a
  // bounce.
  _level.reset();
  _animation.Stop();
  _debouncer.Stop();
}

void UIVoiceIndicator::Reset() {
  Stop();
  // Stop leaves the bars at whatever height they had reached.
  for (auto& bar : _container->Children()) bar->Style().SetHeight(MinimumHeight);
}

void UIVoiceIndicator::ForgetCallbacks() {
  Stop();
  VisualElement::ForgetCallbacks();
}

}  // namespace Vaziza::UI
