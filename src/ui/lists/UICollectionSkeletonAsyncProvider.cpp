/*
 * Fades the cells of a list out and in, and remembers in a flag whether they are hidden, so that
 * Show without an earlier HideAsync starts no tween.
 */
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

#include "ui/UIAnimation.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

Task<> CellsFade::HideAsync(UICollectionCells& cells) {
  _isHidden = true;
  std::optional<TaskSource<>> source(std::in_place);
  auto hidden = source->GetTask();
  UIAnimation::CellsHidingTween(cells).OnStop([source = *source]() mutable { source.Finish(); }).Play();
  // From here only the tween's callback holds the source. If the tween is dropped without calling
  // it, the wait ends as cancelled instead of lasting forever.
  source.reset();
  try {
    co_await std::move(hidden);
  } catch (const OperationCancelled&) {  // the tween has gone without a word, with the list or with all tweens
  }
}

void CellsFade::Show(UICollectionCells& cells) {
  if (std::exchange(_isHidden, false)) UIAnimation::CellsShowingTween(cells).Play();
}

void CellsFade::Reset(UICollectionCells& cells) {
  _isHidden = false;
  Tween::Stop(StyleOf(cells));
  cells.Style().SetOpacity(Engine::StyleKeyword::Null);
}

}  // namespace Vaziza::UI
