#pragma once
#include "core/Async.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

// Asks about a text while it is typed: whether a name is free, which users it may mean. A member of the view around the
// field, which stays usable meanwhile:
//
//   TypedRequest<NameVerdict> _check{*this};
//
//   _check.Request = [this](std::string name) { return _users->CheckName(std::move(name)); };
//   _check.OnAnswer = [this](const NameVerdict& verdict) { Show(verdict); };
//   _name->RegisterValueChangedCallback([this](auto& change) { _check.Update(change.newValue); }).Keep();
//   ...
//   _save->SetEnabled(_check.Answer() && _check.Answer()->IsFree);
//
// It waits until whoever types pauses. A newer text cancels the request for the one before, and its answer is forgotten
// at once: there is only an answer about the text that stands there.
template <class R>
class TypedRequest {
 public:
  explicit TypedRequest(UIView& owner, int pause = 500) : _owner(owner), _pause(pause) {}
  TypedRequest(const TypedRequest&) = delete;
  ~TypedRequest() { AsyncContext::Cancel(_running); }

  std::function<Task<R>(std::string text)> Request;
  std::function<void(const R& answer)> OnAnswer;

  void Update(std::string text) {
    if (text == _text && (_answer || (_running && !_running->IsCompleted()))) return;
    AsyncContext::Cancel(_running);
    _answer.reset();
    _text = std::move(text);
    _running = Async::Run(
        [this, owner = _owner.Share(), text = _text, request = Request](Ref<AsyncContext> context) -> Task<> {
          co_await Async::Delay(_pause);
          R answer = co_await request(text);
          context->ThrowIfCancelled();
          if (static_cast<UIView&>(*owner).IsDisposed()) co_return;
          _answer = std::move(answer);
          if (const auto tell = OnAnswer) tell(*_answer);
        });
  }
  const std::optional<R>& Answer() const { return _answer; }  // none while nobody knows

 private:
  UIView& _owner;
  const int _pause;  // milliseconds
  std::string _text;
  std::optional<R> _answer;
  Ref<AsyncContext> _running;
};

}  // namespace Vaziza::UI
