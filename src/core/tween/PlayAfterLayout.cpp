/*
 * Plays the tween, which writes its first value if it has no delay, pauses it at once and lets a
 * routine resume it in a later frame.
 */
#include "core/tween/PlayAfterLayout.h"

#include "engine/Routine.h"

namespace Vaziza {

namespace {

Engine::Routine PlayInNextFrame(Tween tween) {
  const int frame = Engine::FrameLoop::Current().Time().frame;
  co_await Engine::Until([frame] { return Engine::FrameLoop::Current().Time().frame > frame; });
  // It may have been stopped or resumed meanwhile.
  if (tween.IsPaused()) tween.Play();
}

}  // namespace

Tween PlayAfterLayout(Tween tween) {
  tween.Play();
  tween.Pause();
  Engine::RunRoutine(PlayInNextFrame(tween)).Keep();
  return tween;
}

}  // namespace Vaziza
