#include "screens/example/UIExample.h"

#include "l10n/Strings.h"
#include "screens/example/IExampleManager.h"
#include "screens/example/UIExampleCell.h"
#include "social/User.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIExample, UINavigationView)

void UIExample::Bind() {
  NavigationItem().SetTitle(Strings::blocked_users);
  _nobody->SetDisplay(false);
  _loading->SetDisplay(false);
}

void UIExample::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<ExampleChanged>([this](auto&) { Show(); });
  if (IsStale()) Load();
  else Show();
}

void UIExample::Load() {
  _loading->SetDisplay(true);
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        co_await _manager->LoadBlockedUsers();
        EndLoading();
      },
      {.modal = false, .disable = false, .callback = [this] { _loading->SetDisplay(false); }});
}

void UIExample::Show() {
  ClearAndDisposeChildren(*_users);
  for (auto& user : _manager->BlockedUsers()) {
    _users->Add(UIExampleCell::Instantiate(user, [this, id = user->Id] { Unblock(id); }));
  }
  _nobody->SetDisplay(_manager->BlockedUsers().empty());
}

void UIExample::Unblock(const std::string& userId) {
  RunAsync([this, userId](Ref<AsyncContext>) { return _manager->Unblock(userId); });
}

}  // namespace Vaziza::UI
