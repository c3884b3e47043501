#pragma once
#include "avatar/Outfit.h"
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "screens/start/RegistrationFlow.h"
#include "ui/UIView.h"

namespace Vaziza {
namespace Engine {
class Image;
}
struct ReferralInfo;
struct TapEvent;
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UINavigationController;
class UINavigationView;
class UIWorld;

// The first minute: a square full of people. One taps the one that one wants to be, and answers a few questions while
// that one stands there. Who has an account already logs in from here.
class UIPlazaRegistration : public UIView {
  VIEW(UIPlazaRegistration)

 public:
  static Task<Ref<UIView>> InstantiateAsync();  // with the plaza loaded

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  Task<> LoadPlaza();
  void FollowShape();  // another plaza lies in wide windows
  void ListenToGestures();
  void OnTap(const TapEvent& tap);
  void FollowPeople();   // with elements, which is what the keyboard reaches
  void OnAvatarPicked();
  Vector2 ToView(Vector2 position) const;  // as a part of its size
  void Welcome(const ReferralInfo& invitation, Engine::Node& speech);
  void StartPicking();
  void AnimateCallToAction();
  void ShowPanel(VisualElement& panel);  // in the place of the one that is there
  void DeselectAvatar();
  void ConfirmAvatar();
  void StartLoginFlow();
  void OnRootDisplayed(bool isDisplayed);
  void OnPop(UIView* left, UIView* shown);

  BIND(Engine::Image, _view);
  BIND(UINavigationController, _navigationController);
  BIND(UINavigationView, _navigationPage);
  BIND(VisualElement, _scene);
  BIND(UIWorld, _world);
  BIND(VisualElement, _logoContainer);
  BIND(VisualElement, _defaultBottomContainer);
  BIND(VisualElement, _confirmSelectionContainer);
  BIND(VisualElement, _referralBottomContainer);
  BIND(VisualElement, _callToActionContainer);
  BIND(UIImage, _pointingHandIcon);
  BIND(UIButton, _login);
  BIND(UIButton, _pickAnotherButton);
  BIND(UIButton, _confirmAvatarButton);
  BIND(UIButton, _getStartedButton);

  RegistrationFlow _flow;
  std::vector<Outfit> _outfits;
  bool _isLying = false;
  Newest _reloading, _talking;
  VisualElement* _panel = nullptr;
  bool _lockWorldInputs = true, _userIsReturning = false, _isInLoginFlow = false;
  float _lastScale = 1;  // of the fingers
  Tween _callToActionTween, _handTween, _panelTween, _unlocking;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
