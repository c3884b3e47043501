#pragma once
#include "core/AsyncContext.h"
#include "ui/lists/UICollectionProvider.h"

namespace Vaziza::UI {

// What paged providers do, whatever their items are.
class UICollectionPagedProvider : public UICollectionProvider {
 public:
  ~UICollectionPagedProvider() override;

  void Fetch(bool forceReload = false);  // the next page, unless one is loading or none is left
  void Refresh();                        // everything anew, from the first page on
  bool IsRefreshing() const { return _isRefreshing; }
  virtual bool IsDone() const { return _state->done; }  // no page is left

  void Bind() override;
  void Unbind() override;
  void BindCell(UIView& cell, int index) override;  // call it as well: the last cell asks for the next page

 protected:
  // Loaded items, which providers may share.
  struct State {
    virtual ~State() = default;
    virtual int Count() const = 0;
    Ref<AsyncContext> fetchContext;  // while a page is loading,
    const UICollectionPagedProvider* fetcher = nullptr;  // which this one wanted
    int nextPageIndex = 0;
    bool done = false;
    std::vector<UICollectionPagedProvider*> observers;
  };
  struct Page {
    int count = 0;
    bool hasMore = false;
    std::move_only_function<void(bool replace)> store;
  };
  explicit UICollectionPagedProvider(Ref<State> state) : _state(std::move(state)) {}
  virtual Task<Page> LoadPageAsync(int pageIndex, bool isReload) = 0;
  void TellInserted(int index) const { ForEachObserver([&](auto& each) { each.OnItemInserted(index); }); }
  void TellUpdated(int index) const { ForEachObserver([&](auto& each) { each.OnItemUpdated(index); }); }
  void TellRemoved(int index) const { ForEachObserver([&](auto& each) { each.OnItemRemoved(index); }); }
  const Ref<State>& SharedState() const { return _state; }
  void InsertInitialCells();  // for the items that are there already

  virtual bool IsLastCell(int index) { return _state->Count() == index + 1; }
  virtual void OnPageInserted(bool replace, int cellsAdded, int pageIndex);
  virtual void OnCellsInserted(int /*index*/, int /*count*/) {}
  virtual void OnItemInserted(int index) { InsertCell(index); }
  virtual void OnItemUpdated(int index) { UpdateCell(index); }
  virtual void OnItemRemoved(int index) { RemoveCell(index); }
  virtual void OnLoadingStarted() {}
  virtual Task<> OnDataLoadedAsync() { co_return; }  // before the first of the new cells comes
  virtual void OnLoadingFinished(bool /*success*/) {}
  virtual void OnRefreshBegin() {}
  virtual void OnRefreshEnd() {}

 private:
  void ForEachObserver(const std::function<void(UICollectionPagedProvider&)>& action) const;
  Task<> FetchAsync(Ref<AsyncContext> context, bool isReload, bool isRefresh);
  void FinishFetch(const Ref<AsyncContext>& context, bool success, bool isRefresh);

  const Ref<State> _state;
  bool _isLoading = false, _isRefreshing = false;
};

}  // namespace Vaziza::UI
