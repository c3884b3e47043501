/*
 * Decides from signals when the loading screen is open, and fades it out when it isn't needed any
 * more. Each signal sets the state of the game or of the registration and calls Update, which
 * shows or hides the view just when the outcome changes. The view reports the end of its fade
 * through a callback, and only then is the whole screen taken off display.
 */
#include "screens/main/UILoading.h"

#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UILogo, UIView)
VIEW_CLASS(UIDefaultLoadingView, UIView)
VIEW_CLASS(UILoading, UIView)

// --- What is seen

void UIDefaultLoadingView::Show() {
  // The screen may be needed again in the middle of its fade, so that is stopped and the opacity
  // put back.
  _closing.Stop(false);
  Style().SetOpacity(1);
  _loadingIndicator->SetDisplay(false);  // most loads are short
  _indicatorDelay.Stop(false);
  _indicatorDelay = Tween::Wait(Share(), 1).OnStop([this] { _loadingIndicator->SetDisplay(true); }).Play();
}

void UIDefaultLoadingView::Hide() {
  _indicatorDelay.Stop(false);
  _loadingIndicator->SetDisplay(false);
  _closing.Stop(false);
  _closing = UIAnimation::Interactive(UIAnimation::Fade(*this, 1, 0).Duration(0.5f).Delay(0.2f))
                 .OnStop([this] {
                   if (auto onClose = _onClose) onClose();
                 })
                 .Play();
}

void UIDefaultLoadingView::OnDispose() {
  _indicatorDelay.Stop(false);
  _closing.Stop(false);
}

void UIDefaultLoadingView::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onClose = nullptr;
}

// --- When

template <class S>
void UILoading::Follow(LoadingState& state, LoadingState next) {
  // The listener writes through a reference to a member, so it mustn't outlive this view;
  // OnDispose clears the list.
  _listening.push_back(Signal::AddListener<S>([this, &state, next](auto&) {
    state = next;
    Update();
  }));
}

void UILoading::Bind() {
  Follow<Signals::GameLoading>(_gameState, LoadingState::Loading);
  Follow<Signals::GameLoaded>(_gameState, LoadingState::Loaded);
  Follow<Signals::GameUnloaded>(_gameState, LoadingState::None);
  Follow<Signals::RegistrationLoading>(_registrationState, LoadingState::Loading);
  Follow<Signals::RegistrationLoaded>(_registrationState, LoadingState::Loaded);
  Follow<Signals::RegistrationUnloaded>(_registrationState, LoadingState::None);
  _loadingView->DoOnClose([this] { SetDisplay(false); });
}

void UILoading::OnDispose() {
  _listening.clear();
  UISingletonView::OnDispose();
}

void UILoading::Open() {
  AddToScreen(Instance());
  Instance()->Update();
}

void UILoading::Update() {
  // With neither game nor registration there is nothing to see behind it, so it stays open. Game
  // loaded and registration none closes it; game loaded and registration loading keeps it open.
  const bool isNothingThere = _gameState == LoadingState::None && _registrationState == LoadingState::None;
  const bool isLoading = _gameState == LoadingState::Loading || _registrationState == LoadingState::Loading;
  const bool shouldBeOpen = isNothingThere || isLoading;
  // Going from nothing to loading keeps it open, so LoadingStarted isn't sent a second time.
  if (std::exchange(_isOpened, shouldBeOpen) == shouldBeOpen) return;
  Log::Info("UILoading.{}", _isOpened ? "Open" : "Close");
  if (!_isOpened) return _loadingView->Hide();
  Signal::Dispatch(Signals::LoadingStarted());
  SetDisplay(true);
  _loadingView->Show();
}

}  // namespace Vaziza::UI
