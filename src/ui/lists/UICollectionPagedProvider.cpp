#include "ui/lists/UICollectionPagedProvider.h"

#include "core/Async.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

UICollectionPagedProvider::~UICollectionPagedProvider() { std::erase(_state->observers, this); }

void UICollectionPagedProvider::ForEachObserver(const std::function<void(UICollectionPagedProvider&)>& action) const {
  for (auto* each : std::vector(_state->observers)) {
    if (std::ranges::find(_state->observers, each) != _state->observers.end()) action(*each);
  }
}

void UICollectionPagedProvider::Bind() {
  _state->observers.push_back(this);
  InsertInitialCells();
  Fetch();
}

void UICollectionPagedProvider::Unbind() {
  std::erase(_state->observers, this);
  _isRefreshing = false;
  if (!_state->observers.empty()) return;
  AsyncContext::Cancel(_state->fetchContext);
}

void UICollectionPagedProvider::InsertInitialCells() {
  if (_state->Count() > 0) OnPageInserted(true, _state->Count(), 0);
}

void UICollectionPagedProvider::BindCell(UIView&, int index) {
  if (IsDone() || _state->fetchContext || !IsLastCell(index)) return;
  // Not while the list is laid out
  Async::RunNextFrameOnMainThread([weak = weak_from_this()] {
    const auto self = std::static_pointer_cast<UICollectionPagedProvider>(weak.lock());
    if (self && self->Cells()) self->Fetch();
  });
}

void UICollectionPagedProvider::OnPageInserted(bool replace, int cellsAdded, int) {
  if (cellsAdded <= 0 && !replace) return;
  PerformUpdates([&] {
    if (replace) Cells()->RemoveAllCells();
    if (cellsAdded <= 0) return;
    const int index = Cells()->CellCount();
    Cells()->InsertCells(index, cellsAdded);
    OnCellsInserted(index, cellsAdded);
  });
}

void UICollectionPagedProvider::Refresh() {
  if (_isRefreshing) return;
  AsyncContext::Cancel(_state->fetchContext);
  _isRefreshing = true;
  _state->done = false;
  OnRefreshBegin();
  Fetch(true);
}

void UICollectionPagedProvider::Fetch(bool forceReload) {
  if (IsDone() || _state->fetchContext) return;
  if (!std::exchange(_isLoading, true)) OnLoadingStarted();
  if (Cells()) Cells()->SetLoading(true);
  _state->fetcher = this;
  _state->fetchContext = Async::Run([self = std::static_pointer_cast<UICollectionPagedProvider>(shared_from_this()),
                                     forceReload, isRefresh = _isRefreshing](Ref<AsyncContext> context) {
    return self->FetchAsync(std::move(context), forceReload, isRefresh);
  });
}

Task<> UICollectionPagedProvider::FetchAsync(Ref<AsyncContext> context, bool isReload, bool isRefresh) {
  std::exception_ptr error;
  try {
    const int pageIndex = isReload ? 0 : _state->nextPageIndex;
    auto page = co_await LoadPageAsync(pageIndex, isReload);
    context->ThrowIfCancelled();
    if (_isLoading) co_await OnDataLoadedAsync();
    context->ThrowIfCancelled();
    _state->fetchContext = nullptr;
    _state->done = !page.hasMore;
    _state->nextPageIndex = pageIndex + 1;
    page.store(isReload);
    ForEachObserver([&](auto& each) { each.OnPageInserted(isReload, page.count, pageIndex); });
  } catch (...) {
    error = std::current_exception();
  }
  FinishFetch(context, !error, isRefresh);
  if (error) std::rethrow_exception(error);
}

void UICollectionPagedProvider::FinishFetch(const Ref<AsyncContext>& context, bool success, bool isRefresh) {
  if (_state->fetchContext == context) _state->fetchContext = nullptr;
  const bool hasSuccessor = _state->fetchContext && _state->fetcher == this;
  if (!hasSuccessor) {
    if (std::exchange(_isLoading, false)) OnLoadingFinished(success);
    if (Cells()) Cells()->SetLoading(false);
  }
  if (isRefresh && !context->IsCancelled()) {
    OnRefreshEnd();
    _isRefreshing = false;
  }
  if (success && _state->Count() == 0 && !_state->done) Fetch();
}

}  // namespace Vaziza::UI
