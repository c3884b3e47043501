#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

// Answers a question of Ask: a function to call. Only the first answer counts.
template <class T>
class Answer {
 public:
  explicit Answer(TaskSource<std::optional<T>> source) : _source(std::move(source)) {}
  void operator()(T value) const { TaskSource(_source).Finish(std::move(value)); }
  std::function<void()> With(T value) const {  // for buttons
    return [answer = *this, value = std::move(value)] { answer(value); };
  }

 private:
  TaskSource<std::optional<T>> _source;
};

// What stands on the screen for a question, for as long as that lasts.
class OpenQuestion {
 public:
  OpenQuestion(const Ref<UIView>& view, std::function<void()> onGone);
  OpenQuestion(const OpenQuestion&) = delete;
  ~OpenQuestion();  // closes it

 private:
  Weak<UIView> _view;
  Connection _input;
};

// Asks the user something, and waits for the answer like for any other work:
//
//   auto password = co_await Ask<std::string>([](auto answer) {
//     auto prompt = UIPasswordPrompt::Instantiate();
//     prompt->OnSubmit = answer;
//     ScheduleCommand(OpenPopup{.View = prompt, .Config = PopupConfig::ActionSheet()});
//     return prompt;
//   });
//   if (!password) co_return;  // closed without an answer
//
// The function opens a menu, popup, sheet or page of its own, and returns it. That closes with the first answer, and
// with the work that asks: in a view's RunAsync, when the view goes. For yes or no there is UIGenericMenu::Confirm.
template <class T>
Task<std::optional<T>> Ask(std::function<Ref<UIView>(Answer<T>)> open) {
  const auto context = AsyncContext::Current().shared_from_this();
  std::optional<TaskSource<std::optional<T>>> source(std::in_place);
  auto answered = source->GetTask();
  const OpenQuestion question(std::exchange(open, nullptr)(Answer<T>(*source)),
                              [source = *source]() mutable { source.Finish(std::nullopt); });
  source.reset();
  std::optional<T> answer;
  try {
    answer = co_await context->Wait(std::move(answered));
  } catch (const AsyncCancelException&) {
    throw;
  } catch (const OperationCancelled&) {  // nobody is left who could answer
  }
  co_await context->Yield();  // whoever answers has finished with what they do
  co_return answer;
}

}  // namespace Vaziza::UI
