/*
 * Wraps a view in a popup, with a background behind it and, if asked, a navigation controller
 * around it and a wallet. Open does the work in order: it takes over the settings, builds the
 * content, puts the popup into the view tree, connects the background tap and starts the opening.
 * _content is the view that was passed in, while _animatedContent is what moves, which may be the
 * controller around it.
 */
#include "ui/UIPopup.h"

#include "app/UIApplication.h"
#include "app/input/GestureRecognizer.h"
#include "app/input/Gestures.h"
#include "core/Log.h"
#include "engine/EngineLog.h"
#include "engine/ui/Image.h"
#include "engine/ui/StyleSheet.h"
#include "net/ISession.h"
#include "ui/UIAnimation.h"
#include "ui/UIButton.h"
#include "ui/UINavigationController.h"
#include "ui/UINavigationView.h"
#include "ui/UIWallet.h"
#include "ui/VisualElementExtensions.h"
#include "ui/commands/AppCommand.h"
#include "ui/tween/PlayAfterLayout.h"

namespace Vaziza::UI {

using Engine::VisualElement;

VIEW_CLASS(UIPopup, UIView)

void UIPopup::OnCreated() {
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/UIPopup.css"));
  AddToClassList("popup");
  // Has to exist as soon as Make returns, because Open sets classes on it right away.
  _background = Engine::Make<VisualElement>();
  _background->AddToClassList("popup__background");
  _background->AddToClassList("no-lightmode");
  Add(_background);
}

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
  popup->_canBeQueued = config.CanBeQueued;
  popup->PreventsContainerHiding = config.PreventContainerHiding;
  popup->_background->EnableInClassList("popup__background__dimmed", config.DimBackground);
  popup->_background->EnableInClassList("popup__background__hidden", config.HideBackground);
  popup->AddContent(config.NavControllerStyle);
  // Runs after AddContent, so the hierarchy passed on already includes the content; the wallet is
  // added later.
  BindHierarchy(popup.get());

  UIApplication::Blur(nullptr, true);
  // A parent that is the root counts as no parent, so the popup then goes through AddView like any
  // other.
  if (config.ParentView && config.ParentView != UIApplication::Root()) config.ParentView->Add(popup);
  else UIApplication::AddView(popup);
  if (config.CloseOnBackgroundClick) {
    popup->IsDismissible = true;
    auto gestures = std::make_shared<GestureRecognizer>();
    gestures->Add(std::make_shared<TapGesture>());
    gestures->AttachTo(*popup->_background);
    // Captures a plain pointer: the popup holds the background, so a counted reference in its
    // callback could keep both alive in a circle.
    popup->_background->RegisterCallback<TapEvent>([popup = popup.get()] { popup->Close(true); }).Keep();
  }
  auto* session = Module::TryGet<ISession>();
  // The connection is checked once, at opening; a session that connects later adds no wallet here.
  if (config.WalletConfig && session && session->IsConnected()) popup->AddWallet(CreateWallet(*config.WalletConfig));
  // Comes after the popup is in the tree, because slides take their distance from the panel and
  // would have none without it.
  popup->PlayOpening();
  return popup;
}

void UIPopup::AddContent(PopupNavControllerStyle style) {
  // Only a navigation view can get a controller; for other content the style is ignored and the
  // content itself is animated.
  auto* page = dynamic_cast<UINavigationView*>(_content.get());
  if (!page || style == PopupNavControllerStyle::None) {
    Add(_animatedContent = _content);
    return;
  }
  _animatedContent = UINavigationController::InstantiateView(_content);
  if (style == PopupNavControllerStyle::WithCloseButton) {
    // Takes the left place of the page's navigation item and closes the same way as a tap on the
    // background.
    page->NavigationItem().SetLeft(MakeCloseButton([this] { Close(true); }));
  }
  Add(_animatedContent);
}

Ref<UIWallet> UIPopup::CreateWallet(const WalletConfig& config) { return UIWallet::Instantiate(config); }

void UIPopup::AddWallet(Ref<UIWallet> wallet) { Add(_wallet = std::move(wallet)); }

// --- Opening

Tween UIPopup::Slide(bool isOpening) {
  // AddContent must have set this before. Closing leaves on the side where opening came in, and
  // animations without a case of their own use the bottom.
  auto& content = *_animatedContent;
  switch (_animation) {
    case Animation::SlideInLeft: return isOpening ? UIAnimation::SlideInLeft(content) : UIAnimation::SlideOutLeft(content);
    case Animation::SlideInRight:
      return isOpening ? UIAnimation::SlideInRight(content) : UIAnimation::SlideOutRight(content);
    case Animation::FadeIn: return isOpening ? UIAnimation::FadeIn(content) : UIAnimation::FadeOut(content);
    default: return isOpening ? UIAnimation::SlideInBottom(content) : UIAnimation::SlideOutBottom(content);
  }
}

}  // namespace Vaziza::UI
