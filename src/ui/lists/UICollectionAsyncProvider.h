#pragma once
#include <unordered_set>

#include "ui/lists/UICollectionPagedProvider.h"

namespace Vaziza::UI {

// A page as the server sent it.
template <class T>
struct PrefetchResult {
  std::vector<T> Items;
  bool HasMore = false;
  std::string Cursor{};  // where the next page begins, if servers say so themselves

  PrefetchResult(std::vector<T> items, bool hasMore, std::string cursor = {})
      : Items(std::move(items)), HasMore(hasMore), Cursor(std::move(cursor)) {}
  explicit PrefetchResult(std::vector<T> items) : Items(std::move(items)), HasMore(!Items.empty()) {}
};

// The base of lists whose items come page by page:
//
//   class InboxProvider : public UICollectionAsyncProvider<Ref<Conversation>> {
//     Task<Result> FetchPageAsync(PageRequest page) override {
//       auto reply = co_await _inbox->RequestPage(page.Last ? page.Last->Id : "");
//       co_return PrefetchResult(reply.conversations, reply.hasMore);
//     }
//     std::string IdOf(const Ref<Conversation>& item) const override { return item->Id; }
//     Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIConversationCell>(); }
//   };
//
// The next page is requested when the last cell comes into view. A fetch that is not wanted any more is cancelled, and
// what it brings all the same is dropped. One that fails can be tried again at the end of the list.
template <class T>
class UICollectionAsyncProvider : public UICollectionPagedProvider {
  struct StoredItems;

 public:
  using Result = std::optional<PrefetchResult<T>>;  // none: no items, and no further page
  struct PageRequest {
    int Index = 0;
    T Last{};              // the last item of the page before, as it was sent; T() for the first page
    std::string Cursor{};  // that the page before came with
  };
  // The items of a provider, for others that show the same: what one of them loads or changes appears in all.
  //
  //   _browser->SetProvider(std::make_shared<PostsProvider>(_provider->Share()));
  class Shared {
    friend class UICollectionAsyncProvider;
    explicit Shared(Ref<StoredItems> items) : _items(std::move(items)) {}
    Ref<StoredItems> _items;
  };

  UICollectionAsyncProvider() : UICollectionPagedProvider(std::make_shared<StoredItems>()) {}
  explicit UICollectionAsyncProvider(Shared items) : UICollectionPagedProvider(std::move(items._items)) {}
  Shared Share() const { return Shared(std::static_pointer_cast<StoredItems>(SharedState())); }

  const std::vector<T>& Items() const { return Stored().items; }
  int IndexOf(std::string_view id) const final {
    const auto found = std::ranges::find_if(Items(), [&](auto& item) { return IdOf(item) == id; });
    return found == Items().end() ? -1 : static_cast<int>(found - Items().begin());
  }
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
  bool RemoveItem(std::string_view id) {  // false if it isn't listed
    const int index = IndexOf(id);
    if (index >= 0) RemoveItem(index);
    return index >= 0;
  }
  void MoveItem(int from, int to) {  // where it stands then
    auto item = Stored().items.at(from);
    RemoveItem(from);
    InsertItem(to, std::move(item));
  }
  template <class F>
  void RemoveItems(F isUnwanted) {
    for (int i = Stored().Count(); i-- > 0;) {
      if (isUnwanted(std::as_const(Stored().items[i]))) RemoveItem(i);
    }
  }

  Ref<UIView> CellForIndex(int index) override { return AsyncCellForIndex(index); }

 protected:
  virtual Task<Result> FetchPageAsync(PageRequest page) = 0;
  virtual Ref<UIView> AsyncCellForIndex(int index) = 0;
  // What is listed already is skipped when a page brings it again; items without an id never are.
  virtual std::string IdOf(const T& /*item*/) const { return {}; }
  virtual bool IsListed(const T& /*item*/) const { return true; }  // the others count for the next page only
  const std::string& Cursor() const { return Stored().next.Cursor; }  // that the last page came with

 private:
  struct StoredItems final : State {
    int Count() const override { return static_cast<int>(items.size()); }
    void Clear() override {
      items.clear();
      next = {};
      lastId.clear();
    }
    std::vector<T> items;
    PageRequest next;
    std::string lastId;  // of the last item that was sent
  };
  StoredItems& Stored() const { return static_cast<StoredItems&>(*SharedState()); }

  std::string IdAt(int index) const override {
    return index >= 0 && index < Stored().Count() ? IdOf(Stored().items[static_cast<size_t>(index)]) : std::string();
  }

  Task<Page> LoadPageAsync(int pageIndex, int fewest) override {
    auto next = pageIndex == 0 ? PageRequest() : Stored().next;
    std::string lastId = pageIndex == 0 ? std::string() : Stored().lastId;
    std::vector<T> items;
    Page page;
    for (bool isEnough = false; !isEnough;) {
      next.Index = pageIndex++;
      Result result = co_await FetchPageAsync(next);
      if (!result) result.emplace(std::vector<T>(), false);
      page.hasMore = result->HasMore;
      if (!result->Items.empty()) {
        // Servers that begin after an item never end with that same one, unless they have no more.
        std::string id = IdOf(result->Items.back());
        page.hasMore &= id.empty() || id != lastId;
        lastId = std::move(id);
        next.Last = result->Items.back();
      }
      next.Cursor = std::move(result->Cursor);
      isEnough = !page.hasMore || result->Items.empty() || pageIndex >= fewest;  // some servers never end
      page.count += static_cast<int>(std::ranges::count_if(result->Items, [this](auto& item) { return IsListed(item); }));
      std::ranges::move(result->Items, std::back_inserter(items));
      isEnough |= page.count >= fewest;
    }
    page.nextIndex = pageIndex;
    page.store = [this, items = std::move(items), next = std::move(next), lastId = std::move(lastId)](bool replace) mutable {
      if (replace) Stored().Clear();
      Stored().next = std::move(next);
      Stored().lastId = std::move(lastId);
      return Add(std::move(items));
    };
    co_return page;
  }

  int Add(std::vector<T> items) {
    auto& stored = Stored();
    std::unordered_set<std::string> known;
    for (auto& item : stored.items) known.insert(IdOf(item));
    const int before = stored.Count();
    for (auto& item : items) {
      if (!IsListed(item)) continue;
      std::string id = IdOf(item);
      if (id.empty() || known.insert(std::move(id)).second) stored.items.push_back(std::move(item));
    }
    return stored.Count() - before;
  }
};

}  // namespace Vaziza::UI
