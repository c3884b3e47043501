#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

#include "ui/UIAnimation.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

Task<> CellsFade::HideAsync(UICollectionCells& cells) {
  _isHidden = true;
  TaskSource<> hidden;
  UIAnimation::CellsHidingTween(cells).OnStop([hidden]() mutable { hidden.Finish(); }).Play();
  co_await hidden.GetTask();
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
