#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Asks about a text while it is typed: whether a name is free, which users it may mean. A member of the view around the
// field, which stays usable meanwhile:
//
//   TypedRequest<NameVerdict> _check{*this};
//
//   _check.Request = [this](std::string name) { return _users->CheckName(std::move(name)); };
//   _check.OnAnswer = [this](const NameVerdict& verdict) { Show(verdict); };
//   _name->RegisterValueChangedCallback([this](auto& change) {
//     if (IsName(change.newValue)) _check.Update(change.newValue);
//     else _check.Forget();
//   }).Keep();
//   ...
//   _save->SetEnabled(_check.Answer() && _check.Answer()->IsFree);
//
// It waits until whoever types pauses. A newer text cancels the request for the one before, and its answer is forgotten
// at once: there is only an answer about the text that stands there.
template <class R>
class TypedRequest {
 public:
  explicit TypedRequest(UIView& owner, int pause = 500) : _owner(owner), _pause(pause) {}

  std::function<Task<R>(std::string text)> Request;
  std::function<void(const R& answer)> OnAnswer;
  std::function<bool(const R& answer)> IsPassing;  // without a connection, say: it asks again after a while

  // What is known already is told again at once: to a page that one comes back to, say.
  void Update(std::string text) {
    if (text == _text && _answer) {
      if (const auto tell = OnAnswer) tell(*_answer);
      return;
    }
    if (text == _text && _running.IsRunning()) return;
    _answer.reset();
    _text = std::move(text);
    // The owner stays as long as its request, which may use it.
    _running.Run([this, owner = std::static_pointer_cast<UIView>(_owner.Share()), text = _text,
                  request = Request](Newest::Turn turn) -> Task<> {
      co_await Async::Delay(_pause);
      for (;;) {
        R answer = co_await request(text);
        if (!turn.IsNewest() || owner->IsDisposed()) co_return;
        const bool isPassing = IsPassing && IsPassing(answer);
        _answer = std::move(answer);
        if (const auto tell = OnAnswer) tell(*_answer);
        if (!isPassing) co_return;
        co_await Async::Delay(3000);
      }
    });
  }
  void Forget() {  // the text is none to ask about
    _running.Cancel();
    _answer.reset();
    _text.clear();
  }
  const std::optional<R>& Answer() const { return _answer; }  // none while nobody knows

 private:
  UIView& _owner;
  const int _pause;  // milliseconds
  std::string _text;
  std::optional<R> _answer;
  Newest _running;
};

}  // namespace Vaziza::UI
