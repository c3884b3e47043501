#pragma once
#include "commands/PopupConfig.h"
#include "commands/UICommonNavigation.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UINavigationView;
class UIWallet;
struct PopupOpenConfig;
struct WalletConfig;

// Covers its parent and shows a view over it:
//
//   UIPopup::Open(UIView::Instantiate<UIRules>(), {.Animation = UIPopup::Animation::SlideInBottom});
//
// Screens don't do this themselves: they schedule an app command, so that popups wait for each other.
class UIPopup : public UIView {
  VIEW(UIPopup)

 public:
  using Animation = PopupAnimation;
  using CloseDelegate = std::function<void(bool close)>;
  using ShouldCloseDelegate = PopupShouldClose;
  using OnWillCloseDelegate = std::function<void(UIPopup&)>;
  using OnClosedDelegate = PopupClosed;
  using OnDidOpenDelegate = std::function<void(UIPopup&)>;

  static Ref<UIPopup> Open(Ref<UIView> content);
  static Ref<UIPopup> Open(Ref<UIView> content, PopupOpenConfig openConfig, UICommonNavigation commonNavigation = {});
  static Ref<UIPopup> Empty();  // was never opened: for those who must return one

  static bool IsInPopup(const Engine::VisualElement& element) { return element.GetFirstAncestor<UIPopup>() != nullptr; }
  static void Close(const Engine::VisualElement& element, bool animated);  // the one around it
  void Close(bool animated, bool force = false);  // asks first; force closes it although it is closing already

  int SortOrder() const override { return _content ? _content->SortOrder() : 0; }
  const Ref<UIView>& ContentView() const { return _content; }
  bool IsFullScreen() const { return bool(_willClose); }
  bool IsClosing() const { return _isClosing; }
  void LetGoOfContent();  // which goes on elsewhere: nothing of the popup stays on it
  bool IsDismissible = false;  // by a tap beside the content
  bool PreventsContainerHiding = false;
  Event<bool> OnStay;  // false: it begins to leave, or is dragged; true: it has come, or stays after all

  static Ref<UIWallet> CreateWallet(const WalletConfig& config);
  void AddWallet(Ref<UIWallet> wallet);

  // For content that is dragged away. What lies under the popup shows from the beginning of the drag on.
  void DragToDismissBegan();
  void DragToDismissCancelled();
  void DragToDismissEnded() { Close(true, true); }

  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;
  void OnDispose() override;

 private:
  void AddContent(PopupNavControllerStyle style);
  UINavigationView* Page() const;  // that was opened, also in the stack of a sheet; none if it is another view
  Vector3 Outside() const;                    // where the content comes from
  float Shown() const { return _shown; }      // from 0 to 1
  void SetShown(float shown);
  Tween Move(float shown);
  void PlayOpening();
  void Opened();
  bool WillClose(bool force);
  void CloseNow(bool animated, bool force);
  void Dismiss();
  bool GoBack();  // with the system's back key

  Ref<Engine::VisualElement> _background, _animatedContent, _inputBlocker, _closeButton;
  Ref<UIView> _content;
  Ref<UIWallet> _wallet;
  Animation _animation = Animation::None;
  float _shown = 1;
  Tween _moving;
  OnClosedDelegate _onClosed;
  OnWillCloseDelegate _willClose;
  ShouldCloseDelegate _shouldClose;
  OnDidOpenDelegate _didOpen;
  UICommonNavigation _commonNavigation;
  Connection _goingBack;
  bool _isClosing = false, _isDragged = false, _isLeaving = false;
};

struct PopupOpenConfig {
  UIPopup::Animation Animation = UIPopup::Animation::None;
  UIPopup::OnDidOpenDelegate OnDidOpen{};
  bool CloseOnBackgroundClick = true;
  PopupNavControllerStyle NavControllerStyle = PopupNavControllerStyle::None;
  UIPopup::ShouldCloseDelegate ShouldClose{};
  UIPopup::OnClosedDelegate OnClosed{};
  UIPopup::OnWillCloseDelegate OnWillClose{};  // makes it a full-screen popup: what lies below is hidden meanwhile
  Ref<Engine::VisualElement> ParentView{};     // none: the root of the application
  Ref<const Vaziza::UI::WalletConfig> WalletConfig{};  // shows a wallet at the top
  bool DimBackground = true;
  bool HideBackground = false;
  bool PreventContainerHiding = false;
};

}  // namespace Vaziza::UI
