/*
 * Shows how the local user stands to another person and lets a press change it. BindUserStatus
 * sets the person and the first state, and Press sends the request that fits the state on show.
 * Press does not touch the look itself: the new state comes back through the follow state signal,
 * which calls Show.
 */
#include "screens/people/UIUserFollowButton.h"

#include "core/Async.h"
#include "social/UserFollower.h"
#include "ui/QuickPresses.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIUserFollowButton, UIButton)

UIUserFollowButton::UIUserFollowButton() : _label(Engine::Make<UILabel>()) {}

void UIUserFollowButton::OnCreated() {
  UIButton::OnCreated();
  AddToClassList("follow-button");
  Add(_label);
  BindPress(*this, [this] {
    // The signal handler below may assign _press while the press is still running, and that would
    // destroy the function being executed. The copy keeps it alive until it returns.
    const auto press = _press;  // an answer may come at once, and change it
    press();
  }, {.haptic = true});
  _listening = Signal::AddListener<Signals::UserProfileFollowStateUpdated>([this](auto& update) {
    if (update.User != _user) return;
    // This has to run before Show, which overwrites _state and would hide the difference. A repeat
    // of the state already shown leaves the handler as it is.
    if (update.FollowState != _state) _press = OnceSeen([this] { Press(); });  // it would take that back
    Show(update.FollowState);
  });
  Show(UserFollowState::None);
}

void UIUserFollowButton::BindUserStatus(const UserStatus& status, ScreenContext from,
                                        std::optional<std::string> lookId) {
  // Binding the same person again keeps the current handler, so a wait set up by the signal
  // survives a refresh of the list. Another person starts with a plain Press.
  if (std::exchange(_user, status.User) != status.User) _press = [this] { Press(); };
  _from = from;
  _lookId = std::move(lookId);
  SetDisplay(!_user->IsLocal());
  Show(_user->FollowState.value_or(status.FollowState));  // it may have changed since the list came
}

void UIUserFollowButton::Show(UserFollowState state) {
  using enum UserFollowState;
  _state = state;
  _label->SetPrelocalizedText(ToLocalizedString(state));
  EnableInClassList("is-following", state == Following || state == Friends);
  EnableInClassList("is-friend", state == Friends);
  EnableInClassList("is-requested", state == Requested);
  // These are the states in which a press ends in Follow, as in the switch in Press.
  EnableInClassList("button-primary", state == None || state == Follower || state == Blocked);
}

void UIUserFollowButton::Press() {
  auto* follower = UserFollower::Instance();
  if (!_user || !follower) return;
  // Everything is copied, so the request still concerns the person and state that were pressed
  // even if the button is bound to somebody else meanwhile.
  Async::Run([follower, user = _user, state = _state, from = _from, lookId = _lookId]() -> Task<> {
    switch (state) {
      case UserFollowState::Following:
      case UserFollowState::Friends: co_return co_await follower->Unfollow(user, from);
      case UserFollowState::Requested: co_return co_await follower->CancelFollowRequest(user, from);
      // A blocked person is unblocked first, then followed by the same press.
      case UserFollowState::Blocked: co_await follower->BlockUserAsync(user->Id, false); [[fallthrough]];
      default: co_await follower->Follow(user, from, lookId);
    }
  });
}

}  // namespace Vaziza::UI
