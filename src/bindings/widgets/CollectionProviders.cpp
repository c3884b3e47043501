/*
 * Lets Lua scripts supply the cells of a list, either through plain functions or page by page. For
 * a paged list, FetchPageAsync hands the script a ScriptRequest and waits until CompleteRequest
 * delivers the values. These become items of the provider, and the cell function is then called
 * with an index and the item held there. A provider has to be attached to cells before a script
 * may fetch or refresh, and each page starts at the number of items held so far.
 */
#include "bindings/widgets/ScriptValue.h"
#include "core/Async.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"

namespace Vaziza::Lua {

namespace {

using UI::UICollectionDelegateProvider;
using UI::UICollectionProvider;
using UI::UIView;
using MakeCell = Fn<Ref<UIView>(int)>;
using Values = std::vector<ScriptValue>;

constexpr int MostItems = 100'000;

// What a script is asked for when a list needs its next page. It may answer at any time, once.
class ScriptRequest {
 public:
  ScriptRequest(int offset, Ref<AsyncContext> context) : _offset(offset), _context(std::move(context)) {}
  int Offset() const { return _offset; }
  bool IsCancelled() const { return _context->IsCancelled(); }
  void Complete(Values values) {
    // The items before this page count too: at offset 99,990 ten more values pass and eleven are
    // refused. The sum is made in double, so it cannot overflow an int.
    RequireAtMost(double(values.size()) + _offset, MostItems, "items of a list");
    // An answer to a cancelled request is dropped without an error, so a script need not look at
    // isCancelled first.
    if (!IsCancelled()) _answer.Finish(std::move(values));
  }
  Task<Values> Answer() { return _answer.GetTask(); }

 private:
  const int _offset;
  const Ref<AsyncContext> _context;
  TaskSource<Values> _answer;
};

class PagedProvider final : public UI::UICollectionAsyncProvider<ScriptValue> {
 public:
  using Make = Fn<Ref<UIView>(int, ScriptValue)>;
  using FetchPage = Fn<void(Ref<ScriptRequest>)>;
  PagedProvider(Make make, FetchPage fetch) : _make(std::move(make)), _fetch(std::move(fetch)) {}
  void Reload() {  // unless a page is on its way or none is left: then only a refresh begins anew
    if (!IsDone() && !SharedState()->fetch) Refresh(true);
  }

 private:
  Task<Result> FetchPageAsync(PageRequest) override {
    // With 40 items held, the script reads a resultOffset of 40 and answers with what follows
    // them; the first page has offset 0.
    auto request = std::make_shared<ScriptRequest>(int(Items().size()), AsyncContext::CurrentOrNone());
    // The script may answer within this call, or keep the request and answer later.
    _fetch(request);
    co_return UI::PrefetchResult(co_await Async::Wait(request->Answer()));
  }
  Ref<UIView> AsyncCellForIndex(int index) override {
    // With 40 items, 0 to 39 reach the script; -1 and 40 give null without calling it.
    return index >= 0 && index < int(Items().size()) ? _make(index, Items()[size_t(index)]) : nullptr;
  }

  const Make _make;
  const FetchPage _fetch;
};

void RequireFunction(bool isThere) {
  if (!isThere) throw Error("a list needs functions for its cells and pages");
}

const Bound provider = Bind<UICollectionProvider>("UICollectionProvider")
    .Getter<"cells", &UICollectionProvider::Cells>()
    .Method<"BindCell", [](UICollectionProvider& provider, UIView* cell, int index) {
      // BindCell takes a reference, so a nil cell is ignored here and not dereferenced.
      if (cell) provider.BindCell(*cell, index);
    }>()
    .Method<"CellForIndex", &UICollectionProvider::CellForIndex>()
    .Method<"EstimatedSizeForIndex", &UICollectionProvider::EstimatedSizeForIndex>()
    .Method<"TypeForIndex", &UICollectionProvider::TypeForIndex>()
    .Method<"Dispose", &UICollectionProvider::Dispose>();

const Bound delegateProvider = Bind<UICollectionDelegateProvider, UICollectionProvider>("UICollectionDelegateProvider")
    .New<[](MakeCell make, std::optional<Fn<void(UIView*, int)>> bind) {
      RequireFunction(bool(make));
      std::function<void(UIView&, int)> bindCell;
      // Lists pass the cell as a reference and scripts take a pointer, hence the wrapper. Without
      // a script function bindCell stays empty.
      if (bind && *bind) bindCell = [bind = *bind](UIView& cell, int index) { bind(&cell, index); };
      return std::make_shared<UICollectionDelegateProvider>(std::move(make), std::move(bindCell));
    }>();

const Bound asyncProvider = Bind<PagedProvider, UICollectionProvider>("UICollectionDelegateAsyncProvider")
    .Class("LuaUICollectionDelegateAsyncProvider")
    .New<[](PagedProvider::Make make, PagedProvider::FetchPage fetch) {
      RequireFunction(make && fetch);
      return std::make_shared<PagedProvider>(std::move(make), std::move(fetch));
    }>()
    .Method<"Fetch", [](PagedProvider& provider, std::optional<bool> reload) {
      // Both Fetch and Refresh raise an error while the provider belongs to no cells.
      if (!provider.Cells()) throw NullUse();
      // A missing flag means the next page. Reload may do nothing, while Refresh below goes ahead
      // without asking about a page on its way.
      reload.value_or(false) ? provider.Reload() : provider.Fetch();
    }>()
    .Method<"Refresh", [](PagedProvider& provider) {
      if (!provider.Cells()) throw NullUse();
      provider.Refresh(true);
    }>();

const Bound request = Bind<ScriptRequest>("UICollectionDelegateAsyncRequest")
    .Class("LuaUICollectionDelegateAsyncRequest")
    .Getter<"isCancelled", &ScriptRequest::IsCancelled>().Getter<"resultOffset", &ScriptRequest::Offset>()
    .Method<"CompleteRequest", &ScriptRequest::Complete>();

}  // namespace

}  // namespace Vaziza::Lua
