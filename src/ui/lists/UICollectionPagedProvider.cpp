/*
 * Loads the items of a list page by page and keeps all lists that share one State in step. Bind
 * joins a fetch that is running or starts one, and BindCell asks for more when the last cell is
 * bound. Fetch, Refresh and RefreshNow lead through Start to FetchAsync, which loads a page, has
 * Commit store it and insert the cells, and lets Finish end the loading and the refresh.
 * _state->fetch marks the fetch that counts: while it is set, no further page is asked for, and a
 * fetch that fails compares itself with it to learn whether it has been replaced.
 */
#include "ui/lists/UICollectionPagedProvider.h"

#include "core/Async.h"
#include "net/AskAgain.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIFailedCell.h"

namespace Vaziza::UI {

// Whoever has chosen another filter or order looks for what comes first now.
static void GoToBeginning(const UICollectionCells* cells) {
  const auto* list = cells ? cells->Collection() : nullptr;
  if (!list) return;
  const float beginning = list->PositionOf(*cells->Section());
  // Scrolls back only, so a list that stands above this section stays where it is.
  if (list->ScrollView()->Value() > beginning) list->ScrollView()->ScrollToOffset(beginning);
}

// The observers are raw pointers, so one left behind would dangle.
UICollectionPagedProvider::~UICollectionPagedProvider() { std::erase(_state->observers, this); }

// What goes wrong in one list is reported, and keeps the others from nothing.
void UICollectionPagedProvider::ForEachObserver(const std::function<void(UICollectionPagedProvider&)>& action) const {
  const auto state = _state;
  // Actions may bind, unbind or destroy providers. So the loop runs over a copy and skips whoever
  // has left meanwhile, and the local reference keeps the state alive even if this provider goes.
  for (auto* each : std::vector(state->observers)) {
    if (std::ranges::find(state->observers, each) != state->observers.end()) Guarded([&] { action(*each); });
  }
}

void UICollectionPagedProvider::Bind() {
  // Has to come before Fetch, as Start tells the observers that loading has begun.
  _state->observers.push_back(this);
  InsertInitialCells();
  if (_state->fetch) BeginLoading();
  else Fetch();
}

void UICollectionPagedProvider::Unbind() {
  std::erase(_state->observers, this);
  _isLoading = false;
  // The fetch belongs to all lists that share the state, so it is cancelled when the last of them
  // leaves.
  if (!_state->observers.empty()) return;
  AsyncContext::Cancel(_state->fetch);
  _state->isRefreshing = _state->refreshesAgain = _state->isAwaited = false;
}

void UICollectionPagedProvider::InsertInitialCells() {
  if (_state->Count() > 0) OnPageInserted(true, _state->Count(), 0);
}

void UICollectionPagedProvider::BindCell(UIView&, int index) {
  if (IsDone() || _state->fetch || !IsLastCell(index)) return;
  // Not while the list is laid out
  Async::RunNextFrameOnMainThread([weak = weak_from_this()] {
    const auto self = std::static_pointer_cast<UICollectionPagedProvider>(weak.lock());
    // A frame later the provider may be gone or unbound; Fetch itself checks again whether a page
    // is still wanted.
    if (self && self->Cells()) self->Fetch();
  });
}

void UICollectionPagedProvider::OnPageInserted(bool replace, int cellsAdded, int) {
  // Replacing with nothing still has to empty the list, while adding nothing needs no update.
  if (cellsAdded <= 0 && !replace) return;
  PerformUpdates([&] {
    if (replace) Cells()->RemoveAllCells();
    if (cellsAdded <= 0) return;
    const int index = Cells()->CellCount();
    Cells()->InsertCells(index, cellsAdded);
    OnCellsInserted(index, cellsAdded);
  });
}

// --- Loading

void UICollectionPagedProvider::Fetch() {
  if (!IsDone() && !_state->fetch) Start(false);
}

void UICollectionPagedProvider::Refresh(bool isAwaited) {
  // While a refresh runs, further calls merely set the flag, so several of them lead to one more
  // round, which Finish starts.
  if (BeginRefresh(isAwaited)) Start(true);
  else _state->refreshesAgain = true;
}

void UICollectionPagedProvider::RefreshNow() {
  _state->refreshesAgain = false;
  // Its result does not matter here, since Start cancels whatever runs. Marking the refresh as
  // awaited makes the loading show.
  BeginRefresh(true);
  Start(true, true);
}

void UICollectionPagedProvider::Start(bool isReload, bool isOther) {
  AsyncContext::Cancel(_state->fetch);
  _state->fetch = Async::Run([self = std::static_pointer_cast<UICollectionPagedProvider>(shared_from_this()), isReload,
                              isOther](Ref<AsyncContext> context) -> Task<> {
    const bool isUnnoticed = self->IsUnnoticed();
    auto work = self->FetchAsync(std::move(context), isReload, isOther);
    if (isUnnoticed) co_await InBackground("UICollectionPagedProvider.Refresh", std::move(work));
    else co_await std::move(work);
  });
  ForEachObserver([](auto& each) { each.BeginLoading(); });
}

void UICollectionPagedProvider::BeginLoading() {
  if (!std::exchange(_isLoading, true)) OnLoadingStarted();
  // Stands outside the check above: when RefreshNow replaces a refresh that went unnoticed,
  // _isLoading is already set, but the list has not shown it yet.
  if (Cells() && !IsUnnoticed()) Cells()->SetLoading(true);
}

void UICollectionPagedProvider::EndLoading(bool success) {
  if (std::exchange(_isLoading, false)) OnLoadingFinished(success);
  if (!Cells()) return;
  Cells()->SetLoading(false);
  if (success) Cells()->SetEndCell(nullptr);  // a page that had failed is not missing any more
}

bool UICollectionPagedProvider::ShowFailure(const std::exception_ptr& error) {
  if (!Cells()) return false;
  const auto cell = UIFailedCell::Instantiate([weak = weak_from_this()] {
    // A failed fetch leaves nextPageIndex alone, so this asks for the same page again.
    if (const auto self = std::static_pointer_cast<UICollectionPagedProvider>(weak.lock())) self->Fetch();
  });
  Cells()->SetEndCell(cell);
  return cell->Say(error);
}

Task<> UICollectionPagedProvider::FetchAsync(Ref<AsyncContext> context, bool isReload, bool isOther) {
  const int pageIndex = isReload ? 0 : _state->nextPageIndex;
  int added = 0;
  std::exception_ptr error;
  try {
    const bool isSame = isReload && !isOther;
    const auto load = [&] { return isSame ? LoadRenewalAsync() : LoadPageAsync(pageIndex, 0); };
    // Who looks at something need not hear of each attempt to find something newer: they would think that it concerns
    // what they have just done.
    constexpr double patience = 60;
    const bool isRenewal = isSame && _state->Count() > 0;
    Page page = isRenewal ? co_await AskAgain([&] { return AskAgain(load, patience); }, patience) : co_await load();
    // A cancelled fetch must not reach Commit, where its page would overwrite what its successor
    // works on. The check is repeated below, because waiting for the observers leaves time for
    // another cancellation.
    context->ThrowIfCancelled();
    std::vector<Ref<UICollectionProvider>> observers;
    std::vector<Task<>> ready;
    ForEachObserver([&](auto& each) {
      if (!each._isLoading) return;
      // Holding the providers keeps them alive until their tasks have ended, even if their lists
      // let go of them.
      observers.push_back(each.shared_from_this());
      ready.push_back(each.OnDataLoadedAsync());
    });
    for (auto& each : ready) co_await std::move(each);
    context->ThrowIfCancelled();
    added = Commit(std::move(page), pageIndex, isReload);
    if (isOther) ForEachObserver([](auto& each) { GoToBeginning(each.Cells()); });
  } catch (...) {
    error = std::current_exception();
  }
  bool isSaid = !isReload && ErrorAs<NoAnswerException>(error);  // at the end of the list
  // Otherwise another fetch has taken its place, or there is no list left.
  if (!error || _state->fetch == context) {
    isSaid |= Finish(error, isReload, isOther);
    // No last cell comes into view that would ask for the next page.
    const bool isWaitedFor = isReload && !ErrorAs<OperationCancelled>(error) && IsEndSeen();
    // A page that added nothing brings no new last cell to ask for more, so the next one is
    // fetched here; the limit in Commit ends such a chain. After a failed refresh this happens
    // only if the end of a list is in view.
    if (error ? isWaitedFor : added == 0) Fetch();
  }
  if (error && !isSaid) std::rethrow_exception(error);
}

// An answer on its way knows nothing of what is deleted, added or scrolled to meanwhile: then another one is needed. And
// nothing is taken away from under a finger.
Task<UICollectionPagedProvider::Page> UICollectionPagedProvider::LoadRenewalAsync() {
  constexpr int mostAttempts = 5;  // some lists never come to rest
  const auto countSeen = [this] {
    int count = 0;
    if (IsUnnoticed()) ForEachObserver([&](auto& each) { count = std::max(count, each.CountSeen()); });
    return count;
  };
  const auto isInHand = [this] {
    bool isSo = false;
    if (IsUnnoticed()) ForEachObserver([&](auto& each) {
      const auto* list = each.Cells() ? each.Cells()->Collection() : nullptr;
      isSo |= list && list->IsInHand();
    });
    return isSo;
  };
  for (int attempt = 1;; ++attempt) {
    // Noted before the request, to be compared with what holds when the answer is there.
    const int changes = _state->changes, seen = countSeen();
    Page page = co_await LoadPageAsync(0, seen);
    while (isInHand()) co_await Async::Yield();
    // If 20 items were seen, the page brought 30 and somebody has scrolled to the 35th meanwhile,
    // 35 exceeds both and the next attempt asks for 35. Without further items on the server, a
    // longer page could not be had.
    const bool isOld = changes != _state->changes || (page.hasMore && countSeen() > std::max(seen, page.count));
    if (!isOld || attempt == mostAttempts) co_return page;
  }
}

int UICollectionPagedProvider::Commit(Page page, int pageIndex, bool replace) {
  constexpr int mostFruitless = 10;  // some servers always say that there is more
  std::vector<std::function<void()>> places;
  // Places are taken before the page is stored, while indices and ids still belong to the old
  // items.
  if (replace && IsUnnoticed()) ForEachObserver([&](auto& each) { places.push_back(each.KeepPlace()); });
  // Cleared before cells are inserted, because BindCell does not ask for the next page while a
  // fetch is set.
  _state->fetch = nullptr;
  _state->isKnown = true;
  _state->nextPageIndex = page.nextIndex;
  const int count = page.store(replace);
  // Counts empty pages in a row; a reload begins the count anew, at 1 if it is empty itself.
  _state->fruitlessPages = count > 0 ? 0 : replace ? 1 : _state->fruitlessPages + 1;
  _state->isDone = !page.hasMore || _state->fruitlessPages >= mostFruitless;
  ForEachObserver([&](auto& each) { each.OnPageInserted(replace, count, pageIndex); });
  // Runs once all lists have their new cells, since each place is looked up among the new items.
  for (auto& goBack : places) Guarded(goBack);
  return count;
}

// What somebody sees has to be there again.
int UICollectionPagedProvider::CountSeen() const {
  int count = 0;
  if (!Cells()) return count;
  for (auto& cell : Cells()->VisibleCells()) count = std::max(count, cell.Index + 1);
  return count;
}

bool UICollectionPagedProvider::IsEndSeen() {
  bool isSeen = false;
  ForEachObserver([&](auto& each) {
    const auto isLast = [&](auto& cell) { return each.IsLastCell(cell.Index); };
    isSeen |= each.Cells() && std::ranges::any_of(each.Cells()->VisibleCells(), isLast);
  });
  return isSeen;
}

// That of the first row, unless it has gone, or away from the others that are seen with it. Where it has stayed, the
// others have made room for new ones.
std::function<void()> UICollectionPagedProvider::KeepPlace() const {
  const auto* list = Cells() ? Cells()->Collection() : nullptr;
  auto place = list ? list->CurrentPlace() : std::nullopt;
  if (!place) return [] {};
  std::vector<std::pair<int, std::string>> seen;
  const bool isHere = list->Sections()[place->Section]->Cells().get() == Cells();
  // Ids are kept along with the indices, because they find an item again after the reload has
  // moved it. If the place lies in another section, nothing is noted and it keeps its index.
  if (isHere) for (auto& cell : Cells()->VisibleCells()) seen.emplace_back(cell.Index, IdAt(cell.Index));
  return [weak = weak_from_this(), place = *place, seen = std::move(seen)]() mutable {
    const auto self = std::static_pointer_cast<const UICollectionPagedProvider>(weak.lock());
    if (!self || !self->Cells() || !self->Cells()->Collection()) return;
    std::optional<int> own;
    std::vector<int> ways;
    for (auto& [before, id] : seen) {
      const int now = id.empty() ? -1 : self->IndexOf(id);
      if (now < 0) continue;
      ways.push_back(now - before);
      if (before == place.Cell) own = ways.back();
    }
    std::ranges::sort(ways);
    // The median, so that single items which jumped do not count. If rows 4, 5 and 6 are now at 0,
    // 6 and 7, the ways are -4, 1 and 1, the usual one is 1, and the place goes from row 4 to 5
    // instead of following its item to the top.
    const int usual = ways.empty() ? 0 : ways[ways.size() / 2];
    const bool hasStayed = own && std::abs(*own) <= std::abs(usual) && std::abs(*own - usual) <= std::ssize(seen);
    place.Cell = std::max(0, place.Cell + (hasStayed ? *own : usual));
    self->Cells()->Collection()->ScrollTo(place);
  };
}

bool UICollectionPagedProvider::Finish(const std::exception_ptr& error, bool isReload, bool isOther) {
  // Otherwise the failed fetch would block every later one.
  if (error) _state->fetch = nullptr;
  const bool isMissed = error && !(isReload && IsUnnoticed());  // otherwise what is there stays, also if it is nothing
  if (isMissed && (isOther || _state->Count() == 0)) ClearItems();  // they belong to the choice before
  // A reload that fails while items remain shows no failure cell, as the list can still be used.
  const bool canTryAgain = isMissed && (!isReload || _state->Count() == 0);
  bool isSaid = false;
  // A listener may have started another fetch during Commit; then loading goes on and must not be
  // ended here.
  if (!_state->fetch) {
    ForEachObserver([&](auto& each) {
      each.EndLoading(!error);
      if (canTryAgain) isSaid |= each.ShowFailure(error);
    });
  }
  if (!isReload) return isSaid;
  // A refresh that was asked for meanwhile starts without EndRefresh, so to listeners both are a
  // single one.
  if (std::exchange(_state->refreshesAgain, false)) Start(true);
  else EndRefresh();
  return isSaid;
}

bool UICollectionPagedProvider::BeginRefresh(bool isAwaited) {
  const bool isFirst = !std::exchange(_state->isRefreshing, true);
  // Listeners hear of it a second time when somebody begins to wait for a refresh that had gone
  // unnoticed.
  const bool isNews = isFirst || (isAwaited && !_state->isAwaited);
  _state->isAwaited |= isAwaited;
  if (isNews) {
    ForEachObserver([](auto& each) {
      each.OnRefreshBegin();
      each.RefreshingChanged.Send(true);
    });
  }
  return isFirst;
}

void UICollectionPagedProvider::EndRefresh() {
  _state->refreshesAgain = _state->isAwaited = false;
  // The flags are cleared before anybody is told, so a listener that calls Refresh starts a new
  // one. If none was running, as may be the case in Clear, nothing is sent.
  if (!std::exchange(_state->isRefreshing, false)) return;
  ForEachObserver([](auto& each) {
    each.OnRefreshEnd();
    each.RefreshingChanged.Send(false);
  });
}

void UICollectionPagedProvider::ClearItems() {
  const bool hadItems = _state->Count() > 0;
  _state->Clear();
  _state->nextPageIndex = 0;
  // Without isKnown the next refresh does not count as unnoticed, so its loading is shown.
  _state->isDone = _state->isKnown = false;
  if (hadItems) ForEachObserver([](auto& each) { each.OnPageInserted(true, 0, 0); });
}

void UICollectionPagedProvider::Clear() {
  AsyncContext::Cancel(_state->fetch);
  ClearItems();
  // Ending with success also takes away the cell of an earlier failure.
  ForEachObserver([](auto& each) { each.EndLoading(true); });
  EndRefresh();
}

}  // namespace Vaziza::UI
