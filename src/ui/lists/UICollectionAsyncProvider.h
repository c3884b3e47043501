#pragma once
#include "ui/lists/UICollectionPagedProvider.h"

namespace Vaziza::UI {

template <class T>
struct PrefetchResult {
  std::vector<T> Items;
  bool HasMore = false;

  PrefetchResult(std::vector<T> items, bool hasMore) : Items(std::move(items)), HasMore(hasMore) {}
  explicit PrefetchResult(std::vector<T> items) : Items(std::move(items)), HasMore(!Items.empty()) {}
};

// The base of lists whose items come page by page:
//
//   class InboxProvider : public UICollectionAsyncProvider<Ref<Conversation>> {
//     Task<Result> FetchPageAsync(int page, Ref<Conversation> last) override {
//       auto reply = co_await _inbox->RequestPage(page);
//       co_return PrefetchResult(reply.conversations, reply.hasMore);
//     }
//     Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIConversationCell>(); }
//   };
//
// The next page is requested when the last cell comes into view. A fetch that is not wanted any more is cancelled, and
// what it brings all the same is dropped.
template <class T>
class UICollectionAsyncProvider : public UICollectionPagedProvider {
 public:
  using Result = std::optional<PrefetchResult<T>>;  // none: no items, and no further page

  UICollectionAsyncProvider() : UICollectionPagedProvider(std::make_shared<StoredItems>()) {}
  // Shows the same items as another provider. What one of them loads or changes appears in both.
  explicit UICollectionAsyncProvider(const UICollectionAsyncProvider& sharedStateProvider)
      : UICollectionPagedProvider(sharedStateProvider.SharedState()) {}

  const std::vector<T>& Items() const { return Stored().items; }
  void InsertItem(int index, T item) {
    if (index < 0 || index > Stored().Count()) throw Error(fmt::format("no item can be inserted at {}", index));
    Stored().items.insert(Stored().items.begin() + index, std::move(item));
    TellInserted(index);
  }
  void UpdateItem(int index, const std::function<T(T)>& update) {
    Stored().items.at(index) = update(Stored().items.at(index));
    TellUpdated(index);
  }
  void RemoveItem(int index) {
    if (index < 0 || index >= Stored().Count()) throw Error(fmt::format("there is no item {}", index));
    Stored().items.erase(Stored().items.begin() + index);
    TellRemoved(index);
  }

  Ref<UIView> CellForIndex(int index) override { return AsyncCellForIndex(index); }

 protected:
  // After the last known item, which is T() for the first page.
  virtual Task<Result> FetchPageAsync(int pageIndex, T lastKnownItem) = 0;
  virtual Ref<UIView> AsyncCellForIndex(int index) = 0;
  virtual T LastKnownItem() { return Items().empty() ? T() : Items().back(); }

 private:
  struct StoredItems final : State {
    int Count() const override { return static_cast<int>(items.size()); }
    std::vector<T> items;
  };
  StoredItems& Stored() const { return static_cast<StoredItems&>(*SharedState()); }

  Task<Page> LoadPageAsync(int pageIndex, bool isReload) override {
    Result result = co_await FetchPageAsync(pageIndex, isReload ? T() : LastKnownItem());
    if (!result) result.emplace(std::vector<T>(), false);
    Page page;
    page.count = static_cast<int>(result->Items.size());
    page.hasMore = result->HasMore;
    page.store = [this, items = std::move(result->Items)](bool replace) mutable {
      auto& stored = Stored().items;
      if (replace) stored.clear();
      std::ranges::move(items, std::back_inserter(stored));
    };
    co_return page;
  }
};

}  // namespace Vaziza::UI
