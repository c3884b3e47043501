#pragma once
#include <deque>

#include "core/AsyncContext.h"

namespace Vaziza {

// What is shown without the user having asked for it: one after the other, and nothing right after the start.
class SessionPopupManager final : public ModuleOf<SessionPopupManager> {
 public:
  using Popup = std::function<Task<>()>;  // ends when it has gone

  void Enqueue(Popup popup);
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }
  void ReadFields(Engine::DataReader& fields) override;

 private:
  void OnFocusChanged(bool hasFocus);
  void Forget();
  Task<> ShowAll();

  int _delayInSeconds = 0;
  std::string _whatsNewPostId;  // empty: nothing is
  bool _isWebPaymentInProgress = false;  // when the user last went elsewhere
  std::deque<Popup> _waiting;
  Ref<AsyncContext> _showing;
};

}  // namespace Vaziza
