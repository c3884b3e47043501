#pragma once
#include "core/Async.h"
#include "ui/fields/UISearchControl.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"

namespace Vaziza::UI {

// What a search field finds, page by page:
//
//   class RoomSearchProvider : public UICollectionSearchProvider<Ref<RoomInfo>> {
//     Task<Result> SearchPageAsync(std::string text, PageRequest page) override { ... }
//     ...
//   };
//   _search->RegisterValueChangedCallback([this](auto& change) { _provider->Search(change.newValue); }).Keep();
//
// It waits until whoever types pauses. A newer text cancels the request for the one before: what comes into the list is
// about the text that stands there.
template <class T>
class UICollectionSearchProvider : public UICollectionAsyncProvider<T> {
  using Base = UICollectionAsyncProvider<T>;

 public:
  using typename Base::PageRequest, typename Base::Result;

  int Pause = 400;  // milliseconds

  const std::string& Text() const { return _text; }
  void Search(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _isTyping = true;
    if (CanSearch(_text)) this->RefreshNow();
    else this->Clear();
  }

  void RebindCells() {  // those in view: something besides the items has changed, like who is chosen
    for (auto& [cell, index] : std::vector(this->Cells()->VisibleCells())) this->BindCell(*cell, index);
  }

  bool IsDone() const override { return !CanSearch(_text) || Base::IsDone(); }
  bool IsKnown() const override { return CanSearch(_text) && Base::IsKnown(); }

 protected:
  virtual Task<Result> SearchPageAsync(std::string text, PageRequest page) = 0;
  // For other texts the list is empty, and nothing is asked.
  virtual bool CanSearch(const std::string& text) const { return IsSearchable(text); }

 private:
  Task<Result> FetchPageAsync(PageRequest page) final {
    if (std::exchange(_isTyping, false)) co_await Async::Delay(Pause);
    co_return co_await SearchPageAsync(_text, std::move(page));
  }

  std::string _text;
  bool _isTyping = false;
};

}  // namespace Vaziza::UI
