#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;

// Stands where something could not be loaded, and offers to try again.
class UIFailedCell : public UIView {
  VIEW(UIFailedCell)

 public:
  static Ref<UIFailedCell> Instantiate(std::function<void()> retry);

  // Says what the servers have refused. False if the error has no words for users.
  bool Say(const std::exception_ptr& error);

  // For the work of a page that shows the cell, or the element in which it stands, if nothing has come in the end. A
  // refusal is said there then, and opens no popup:
  //
  //   RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> { ... }),
  //            {.modal = false, .disable = false, .callback = [this] { _failed->SetDisplay(!_shopPage); }});
  //
  // Where nobody waits, and something is there, nothing is said at all.
  template <class F>
  static auto Explaining(VisualElement& place, F load, bool isAwaited = true) {
    return [place = place.Share(), load = std::move(load), isAwaited](auto turn) mutable -> Task<> {
      return Explain(place, load(std::move(turn)), isAwaited);
    };
  }

 private:
  static Task<> Explain(Ref<VisualElement> place, Task<> load, bool isAwaited);

  BIND(UILabel, _reason);
  BIND(UIButton, _retry);
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
