#pragma once
#include "core/AsyncContext.h"
#include "ui/lists/UICollectionProvider.h"

namespace Vaziza::UI {

// What paged providers do, whatever their items are.
class UICollectionPagedProvider : public UICollectionProvider {
 public:
  ~UICollectionPagedProvider() override;

  void Fetch();       // the next page, unless one is loading or none is left; after a failure the same page again
  // Everything anew, from the first page on; after a refresh that runs already, once more. Whoever looks at the list sees
  // nothing but what is different then, and goes on where they were, unless they have asked for it and wait.
  void Refresh(bool isAwaited = false);
  void RefreshNow();  // for another filter or text: what is on its way is not wanted any more
  bool IsRefreshing() const { return _state->isRefreshing; }
  bool IsAwaited() const { return _state->isRefreshing && _state->isAwaited; }
  Event<bool> RefreshingChanged;  // it ends in every case; true again when somebody begins to wait for it
  virtual bool IsDone() const { return _state->isDone; }  // no page is left

  void Bind() override;
  void Unbind() override;
  void BindCell(UIView& cell, int index) override;  // call it as well: the last cell asks for the next page
  bool IsKnown() const override { return _state->isKnown; }

 protected:
  // Loaded items, which providers may share. What concerns them is told to all lists that show them.
  struct State {
    virtual ~State() = default;
    virtual int Count() const = 0;
    virtual void Clear() = 0;
    Ref<AsyncContext> fetch;  // while a page is loading
    int nextPageIndex = 0;
    int fruitlessPages = 0;  // the last ones, which added nothing
    int changes = 0;         // of single items
    bool isDone = false;   // no page is left
    bool isKnown = false;  // some page has come
    bool isRefreshing = false, refreshesAgain = false;
    bool isAwaited = false;  // the refresh, by the user
    std::vector<UICollectionPagedProvider*> observers;
  };
  struct Page {
    bool hasMore = false;
    int nextIndex = 0;
    int count = 0;  // of items that are listed
    std::move_only_function<int(bool replace)> store;  // returns how many items it has added
  };
  explicit UICollectionPagedProvider(Ref<State> state) : _state(std::move(state)) {}
  void Clear();  // no items, and nothing that loads, until the next refresh
  // With so many items at least, if there are so many: pages that follow each other count as one.
  virtual Task<Page> LoadPageAsync(int pageIndex, int fewest) = 0;
  virtual std::string IdAt(int index) const = 0;     // of a loaded item; may be empty
  virtual int IndexOf(std::string_view id) const = 0;  // -1 if there is no such item
  void TellInserted(int index) const { TellChange([&](auto& each) { each.OnItemInserted(index); }); }
  void TellUpdated(int index) const { TellChange([&](auto& each) { each.OnItemUpdated(index); }); }
  void TellRemoved(int index) const { TellChange([&](auto& each) { each.OnItemRemoved(index); }); }
  const Ref<State>& SharedState() const { return _state; }
  void InsertInitialCells();  // for the items that are there already
  std::function<void()> KeepPlace() const;  // of who looks at the list: call it when the new items are there

  virtual bool IsLastCell(int index) { return _state->Count() == index + 1; }
  virtual void OnPageInserted(bool replace, int cellsAdded, int pageIndex);
  virtual void OnCellsInserted(int /*index*/, int /*count*/) {}
  virtual void OnItemInserted(int index) { InsertCell(index); }
  virtual void OnItemUpdated(int index) {  // covered cells, too: one comes back to them
    if (Cells()) UpdateCellIgnoreVisibility(index);
  }
  virtual void OnItemRemoved(int index) { RemoveCell(index); }
  virtual void OnLoadingStarted() {}
  virtual Task<> OnDataLoadedAsync() { co_return; }  // before the first of the new cells comes
  virtual void OnLoadingFinished(bool /*success*/) {}
  virtual void OnRefreshBegin() {}
  virtual void OnRefreshEnd() {}

 private:
  void ForEachObserver(const std::function<void(UICollectionPagedProvider&)>& action) const;
  void TellChange(const std::function<void(UICollectionPagedProvider&)>& change) const {
    ++_state->changes;
    ForEachObserver(change);
  }
  void Start(bool isReload, bool isOther = false);
  Task<> FetchAsync(Ref<AsyncContext> context, bool isReload, bool isOther);
  Task<Page> LoadRenewalAsync();
  int Commit(Page page, int pageIndex, bool replace);
  bool Finish(const std::exception_ptr& error, bool isReload, bool isOther);  // whether a list says what went wrong
  bool IsUnnoticed() const { return IsRefreshing() && !IsAwaited() && IsKnown(); }
  int CountSeen() const;
  bool IsEndSeen();
  bool BeginRefresh(bool isAwaited);        // false if it had begun already
  void EndRefresh();
  void ClearItems();
  void BeginLoading();
  void EndLoading(bool success);
  bool ShowFailure(const std::exception_ptr& error);  // at the end of the list

  const Ref<State> _state;
  bool _isLoading = false;
};

}  // namespace Vaziza::UI
