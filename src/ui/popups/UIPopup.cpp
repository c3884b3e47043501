/*
 * Lays content over the screen with a background and perhaps a wallet, and moves them in and out.
 * One number, _shown, runs from 0 (away) to 1 (in place) and drives all three. Closing goes from
 * Close, which may ask the ShouldClose delegate, through CloseNow and WillClose, which announces
 * it, to Dismiss, which disposes the popup and calls OnClosed. _isClosing, _isDragged and
 * _isLeaving record how far that has come, since a drag announces the closing early and may take
 * it back.
 */
#include "ui/popups/UIPopup.h"

#include "core/Log.h"
#include "core/tween/PlayAfterLayout.h"
#include "device/Screen.h"
#include "device/gestures/Gestures.h"
#include "engine/EngineLog.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/RightToLeft.h"
#include "net/ISession.h"
#include "ui/QuickPresses.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIPopup, UIView)

void UIPopup::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/popups/UIPopup.css"));
  AddToClassList("popup");
  _background = Engine::Make<VisualElement>();
  _background->AddToClassList("popup__background");
  _background->AddToClassList("no-lightmode");
  // The background goes in first, so that the content, the wallet and the input blocker, added
  // later, lie over it.
  Add(_background);
}

bool UIPopup::GoBack() {
  if (_isClosing) return false;
  const auto topmost = TopmostPopup(*Screen::Root());  // not always the latest: errors lie over everything
  if (topmost && topmost.get() != this && !Contains(topmost.get())) return false;
  if (GoToPageBefore(*this)) return true;
  if (IsDismissible || IsFullScreen()) Close(true);
  return true;  // the others want an answer first
}

constexpr float WalletWay = 120;  // units, from above the screen

Ref<UIPopup> UIPopup::Empty() { return Engine::Make<UIPopup>(); }
Ref<UIPopup> UIPopup::Open(Ref<UIView> content) { return Open(std::move(content), PopupOpenConfig()); }

Ref<UIPopup> UIPopup::Open(Ref<UIView> content, PopupOpenConfig config, UICommonNavigation commonNavigation) {
  Log::Info("UIPopup.Open.{}", content->ClassName());
  auto popup = Engine::Make<UIPopup>();
  popup->_animation = config.Animation;
  popup->_content = content;
  content->AddToClassList("popup__content");
  popup->_onClosed = std::move(config.OnClosed);
  popup->_willClose = std::move(config.OnWillClose);
  popup->_shouldClose = std::move(config.ShouldClose);
  popup->_didOpen = std::move(config.OnDidOpen);
  popup->_commonNavigation = std::move(commonNavigation);
  auto* sheet = dynamic_cast<UIBottomSheet*>(content.get());
  // A sheet that does not fill the screen sets this whatever the configuration says.
  popup->PreventsContainerHiding = config.PreventContainerHiding || (sheet && !sheet->IsFullScreen());
  popup->_background->EnableInClassList("popup__background__dimmed", config.DimBackground);
  popup->EnableInClassList("popup--clear", !config.DimBackground);
  if (!config.DimBackground) popup->SetPicking(Engine::PickingMode::Ignore);  // its ground may leave some room
  popup->_background->EnableInClassList("popup__background__hidden", config.HideBackground);
  popup->AddContent(config.NavControllerStyle);
  BindHierarchy(popup.get());

  Screen::Blur(nullptr, true);
  popup->_goingBack = AnswerBackKey(*popup, [popup = popup.get()] { return popup->GoBack(); });
  if (config.ParentView && config.ParentView->Mark()) popup->SetMark(popup.get());  // no business of a world's scripts
  if (config.ParentView && config.ParentView != Screen::Root()) config.ParentView->Add(popup);
  else AddToScreen(popup);
  Signal::Dispatch(PopupsChanged());
  if (config.CloseOnBackgroundClick) {
    // GoBack reads this too, so a popup that closes on a background tap also closes on the back
    // key.
    popup->IsDismissible = true;
    RegisterGesture(*popup->_background, std::make_shared<TapGesture>());
    auto close = OnceSeen([popup = popup.get()] { popup->Close(true); });
    popup->_background->RegisterCallback<TapEvent>(std::move(close)).Keep();
  }
  auto* session = Module::TryGet<ISession>();
  if (config.WalletConfig && session && session->IsConnected()) popup->AddWallet(CreateWallet(*config.WalletConfig));
  // Comes last, so that the wallet is there to be moved and the input blocker lies over it.
  // Without animation the opened callbacks run in here, before the caller has the popup.
  popup->PlayOpening();
  return popup;
}

// The page is the lowest one on a sheet's stack, or the content itself; null if that is no
// UINavigationView.
UINavigationView* UIPopup::Page() const {
  const auto* sheet = dynamic_cast<UIBottomSheet*>(_content.get());
  auto* stack = sheet ? sheet->Stack() : nullptr;
  return dynamic_cast<UINavigationView*>(stack && stack->StackCount() > 0 ? stack->ElementAt(0).get() : _content.get());
}

void UIPopup::AddContent(PopupNavControllerStyle style) {
  auto* page = Page();
  if (!page || style == PopupNavControllerStyle::None) {
    Add(_animatedContent = _content);
    return;
  }
  const bool isInSheet = page != _content.get();
  // A sheet brings its own stack and is animated as it is. A bare page gets a navigation
  // controller around it, and that wrapper is what moves.
  _animatedContent = isInSheet ? _content : UINavigationController::InstantiateView(_content);
  if (style == PopupNavControllerStyle::WithCloseButton) {
    _closeButton = UINavigationController::MakeCloseButton([page] { ClosePopupOrNavigateBack(*page); });
    page->NavigationItem().SetLeft(_closeButton);
  }
  Add(_animatedContent);
}

// Takes back what the popup has done to its content: the class, the styles set by SetShown, and
// the close button, unless the page has put something else in its place.
void UIPopup::LetGoOfContent() {
  _moving.Stop(false);
  _content->RemoveFromClassList("popup__content");
  _animatedContent->Style().SetOpacity(Engine::StyleKeyword::Null);
  _animatedContent->Style().SetTranslate(Engine::StyleKeyword::Null);
  auto* page = Page();
  if (page && _closeButton && page->NavigationItem().Left() == _closeButton) page->NavigationItem().SetLeft(nullptr);
}

Ref<UIWallet> UIPopup::CreateWallet(const WalletConfig& config) { return UIWallet::Instantiate(config); }
void UIPopup::AddWallet(Ref<UIWallet> wallet) {
  wallet->AddToClassList("ink");
  Add(_wallet = std::move(wallet));
}

// --- Coming and going. A popup that is closed on its way in turns back where it is.

Vector3 UIPopup::Outside() const {
  // The offset of the content at _shown 0. On a panel 400 wide, SlideInLeft starts at -400, or at
  // 400 in right-to-left layouts. Without a panel, or when fading, there is no offset.
  const auto panel = GetPanel();
  if (!panel || _animation == Animation::FadeIn) return {};
  const float width = panel->GetScaledDisplayWidth() * (Localization::RightToLeft::IsEnabled() ? -1 : 1);
  if (_animation == Animation::SlideInLeft) return {-width, 0, 0};
  if (_animation == Animation::SlideInRight) return {width, 0, 0};
  return {0, panel->GetScaledDisplayHeight(), 0};
}

// At 0.25, content that slides up a panel 800 high is still 600 below its place, the wallet is at
// -0.75 * 120 = -90, and the background has an opacity of 0.25.
void UIPopup::SetShown(float shown) {
  _shown = shown;
  _background->Style().SetOpacity(shown);
  if (_animation == Animation::FadeIn) _animatedContent->Style().SetOpacity(shown);
  const Vector3 content = Outside() * (1 - shown);
  _animatedContent->Style().SetTranslate(Engine::Translate{content.x, content.y});
  if (_wallet) _wallet->Style().SetTranslate(Engine::Translate{0, (shown - 1) * WalletWay});
}

// Starts from the current _shown, so a popup closed at 0.6 runs from 0.6 to 0 without a jump,
// still in 0.2 seconds. _inputBlocker must exist: PlayOpening makes it first, and CloseNow leaves
// early without it.
Tween UIPopup::Move(float shown) {
  auto self = std::static_pointer_cast<UIPopup>(Share());
  _inputBlocker->SetDisplay(true);
  return UIAnimation::Interactive(TweenOf<&UIPopup::Shown, &UIPopup::SetShown>(self, _shown, shown)).Duration(0.2f);
}

void UIPopup::PlayOpening() {
  if (_animation == Animation::None) return Opened();
  _inputBlocker = Engine::Make<VisualElement>();
  _inputBlocker->AddToClassList("popup__input-blocker");
  Add(_inputBlocker);
  _shown = 0;
  // The slide needs the size of the panel, so it waits for the layout.
  _moving = PlayAfterLayout(Move(1).EaseOutCubic().OnStop([this] { Opened(); }));
}

void UIPopup::Opened() {
  // The callbacks may close the popup, so it is kept alive until the end. This runs again after a
  // cancelled drag, so they must bear being called more than once.
  auto self = Share();
  if (_inputBlocker) _inputBlocker->SetDisplay(false);
  if (auto didOpen = _didOpen) didOpen(*this);
  OnStay.Send(true);
  if (auto onOpened = _commonNavigation.OnOpened) onOpened(*this);
}

void UIPopup::Close(const VisualElement& element, bool animated) {
  if (auto* popup = element.GetFirstAncestor<UIPopup>()) popup->Close(animated);
}

void UIPopup::Close(bool animated, bool force) {
  auto shouldClose = _shouldClose;
  if (!shouldClose || _isLeaving) return CloseNow(animated, force);  // it has been answered
  shouldClose(WhileThere(*this, [this, animated, force](bool close) {
    if (close) return CloseNow(animated, force);
    // A refused close that was forced brings the sheet back through Come; an unforced one leaves
    // everything as it is.
    if (auto* sheet = dynamic_cast<UIBottomSheet*>(_content.get()); sheet && force) sheet->Come();
  }));
}

// Says whether closing may go on. Unforced, it refuses when a closing is under way or there is no
// panel, except after a drag, which has already set _isClosing itself.
bool UIPopup::WillClose(bool force) {
  if (!force && ((_isClosing && !_isDragged) || !GetPanel())) {
    Engine::LogWarning("Popup is already closing, not closing again.");
    return false;
  }
  // The announcements below are made once for each closing, so a drag that ends in a close does
  // not repeat them.
  if (std::exchange(_isClosing, true)) return true;
  Signal::Dispatch(PopupsChanged());
  if (auto willClose = _willClose) willClose(*this);
  OnStay.Send(false);
  return true;
}

void UIPopup::CloseNow(bool animated, bool force) {
  auto self = Share();
  // The second check is for an OnWillClose that has disposed the popup itself.
  if (IsDisposed() || !WillClose(force) || IsDisposed()) return;
  // From here on, DragToDismissCancelled can no longer bring the popup back.
  _isDragged = false;
  Log::Info("UIPopup.Close.{}", _content ? _content->ClassName() : "");
  Screen::Blur(this);
  // The input blocker exists only in popups that open with an animation. A close without animation
  // gets here even while the popup is moving out, and ends it at once.
  if (!animated || !_inputBlocker) return Dismiss();  // it may not even have opened
  if (std::exchange(_isLeaving, true)) return;  // it is on its way
  _moving.Stop(false);
  _moving = Move(0).EaseInCubic().OnStop([this] { Dismiss(); }).Play();
  auto* sheet = dynamic_cast<UIBottomSheet*>(_content.get());
  const bool isDown = sheet && sheet->Q<UIBottomDrawer>()->State() == DrawerState::Collapsed;
  // A collapsed drawer leaves nothing to watch but the background. The movement still runs on, as
  // its end calls Dismiss.
  if (!isDown) return;
  SetVisible(false);  // nobody waits until they may press what they see
  _background->SetVisible(true);  // it may still get lighter
  _background->SetPicking(Engine::PickingMode::Ignore);
}

void UIPopup::Dismiss() {
  if (IsDisposed()) return;
  auto self = Share();
  // Taken out before Dispose, so that the callback survives it and is called at most once, after
  // the popup is gone.
  const auto onClosed = std::exchange(_onClosed, nullptr);
  Dispose();
  if (onClosed) onClosed();
}

// Listeners hear of the closing as soon as the drag begins. If WillClose refuses, the drag does
// not count and cancelling it changes nothing.
void UIPopup::DragToDismissBegan() { _isDragged = WillClose(false); }

void UIPopup::DragToDismissCancelled() {
  if (!std::exchange(_isDragged, false)) return;  // it is closed meanwhile
  _isClosing = false;
  Signal::Dispatch(PopupsChanged());
  // Sends OnStay(true) again, to match the false that WillClose sent.
  Opened();
}

void UIPopup::OnDispose() {
  _moving.Stop(false);
  // Follows the signal from WillClose, which went out while the popup was still there.
  Signal::Dispatch(PopupsChanged());
}

void UIPopup::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // The back key handler holds a bare pointer to this popup, so it has to be cut off.
  _goingBack.Close();
  _onClosed = nullptr;
  _willClose = nullptr;
  _shouldClose = nullptr;
  _didOpen = nullptr;
  _commonNavigation = {};
}

}  // namespace Vaziza::UI
