#pragma once
#include "commands/UICommonNavigation.h"
#include "core/tween/Tween.h"
#include "ui/UIView.h"
#include "ui/pages/UINavigationItem.h"

namespace Vaziza {
class GestureRecognizer;
}

namespace Vaziza::UI {

class UIImage;
class UINavigateBackTransition;

// A stack of pages with a header above them, which shows what the top page wants there: UINavigationItem. All but the
// top page are hidden. Pages slide in and out; a push or pop that comes meanwhile goes on from where the pages are.
class UINavigationController : public Engine::VisualElement {
  ELEMENT(UINavigationController)

 public:
  static constexpr float PushAnimationDuration = 0.3f;  // seconds
  static constexpr float PushAnimationHalfDuration = PushAnimationDuration / 2;
  static constexpr float HeaderHeight = 56;

  static constexpr std::string_view UssNavigationController = "navigation-controller";
  static constexpr std::string_view UssNavigationControllerBackground = "navigation-controller__background";
  static constexpr std::string_view UssNavigationControllerContent = "navigation-controller__content";
  static constexpr std::string_view UssNavigationControllerTitle = "navigation-controller__title";
  static constexpr std::string_view UssNavigationBack = "navigation-controller-back";
  static constexpr std::string_view UssNavigationClose = "navigation-controller__close";
  static constexpr std::string_view UssNavigationBarItem = "navigation-controller__bar-item";
  static constexpr std::string_view UssNavigationBarEmpty = "navigation-controller__bar-empty";
  static constexpr std::string_view UssNavigationControllerHeaderContainer = "navigation-controller__header-container";
  static constexpr std::string_view UssNavigationControllerHeaderSafeArea = "navigation-controller__header-safe-area";
  static constexpr std::string_view UssNavigationControllerHeader = "navigation-controller__header";
  static constexpr std::string_view UssNavigationControllerLeft = "navigation-controller__left";
  static constexpr std::string_view UssNavigationControllerRight = "navigation-controller__right";
  static constexpr std::string_view UssNavigationControllerInputBlocker = "navigation-controller__input-blocker";
  static constexpr std::string_view UssNavigationControllerItem = "navigation-controller__item";
  static constexpr std::string_view UssNavigationView = "navigation-controller__view";

  // The one around an element, if any; whether its backdrop is seen during a swipe is up to the element.
  static UINavigationController* Get(const Engine::VisualElement* element, bool hasBackground = true);
  static Ref<UIView> InstantiateView(Ref<UIView> content);  // in a controller of its own, in a plain view

  // What a page puts on the left if it is to be closed, not only left.
  static Ref<Engine::VisualElement> MakeCloseButton(std::function<void()> onPress);

  UINavigationController();
  ~UINavigationController() override;
  Engine::VisualElement& ContentContainer() override { return *_contentContainer; }

  void Push(Ref<UIView> view, bool animated = true, UICommonNavigation commonNavigation = {});
  bool Pop(bool animated = true);  // false if it was refused: locked, the last page, or one is just going
  bool GoBack(bool animated = true);  // the same, unless the page on top has an answer of its own
  void Reset();                    // to the bottom page, without animation; nothing while pages slide
  // Back to the topmost page of that class, or else to the bottom; the pop lock is no obstacle.
  template <class T>
  void PopTo(bool animated = true) {
    PopTo([](Engine::VisualElement& page) { return dynamic_cast<T*>(&page) != nullptr; }, animated);
  }

  // Takes a page out with all above it, from bottom to top. They are alive, and can be pushed elsewhere.
  std::vector<Ref<UIView>> Take(const UIView& page);

  Event<UIView*, UIView*> OnPop;  // the page that goes, still alive, and the one that it reveals

  bool IsInputBlocked() const { return _inputBlocker->IsDisplayed(); }  // pages are sliding
  int StackCount() const { return _contentContainer->ChildCount(); }
  Ref<UIView> TopView() const;
  bool IsTop(const UIView& view) const;
  bool IsBottom(const UIView& view) const;

  bool IsPopLocked = false;
  bool IsNavigationBarAnimated = true;
  bool IgnoreSafeArea = false;
  std::optional<UINavigationBarStyle> NavigationBarStyleOverride;  // for all pages
  void SetSwipeToBackEnabled(bool enabled);

  static float SafeAreaHeight();
  float EffectiveSafeAreaHeight() const { return IgnoreSafeArea ? 0 : SafeAreaHeight(); }
  static bool AnimationsEnabled();

  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;

 private:
  struct Slide;
  using Element = Ref<Engine::VisualElement>;

  void PopTo(const std::function<bool(Engine::VisualElement&)>& isTarget, bool animated);
  void GoBackTo(const Element& page, bool animated, std::function<void()> pop);
  void RemovePage(const Element& page);
  void UpdatePadding(Engine::VisualElement& page);
  std::string_view PanelClassAt(int index) const;
  bool UpdatePanelController(const Engine::VisualElement& shown, const Engine::VisualElement& hidden);

  float Width() const;
  bool CanSlide() const;
  float PlaceOf(const Engine::VisualElement& page) const;
  void SetPlace(Engine::VisualElement& page, float place) const;
  void BeginSlide(const Element& target);
  void EndSlide();

  UINavigationBarStyle StyleOf(Engine::VisualElement& page) const;
  void AnimateHeader(Engine::VisualElement& shown, float direction);
  void ResetHeader();
  void UpdateHeader(const Engine::VisualElement* page = nullptr);  // none: for the top page
  void OnBackPress();
  void OnClosePress();

  std::function<void()> CustomSwipeBack() const;
  void OnSwipeBegan(float distance);
  void OnSwipeChanged(float distance);
  void OnSwipeEnded(float velocity);
  void OnSwipeCanceled();
  void EndSwipe();

  Element _background, _contentContainer, _headerContainer, _safeArea, _header, _left, _middle, _right, _inputBlocker;
  Element _back, _close;
  Ref<GestureRecognizer> _swipeGestureRecognizer;
  std::unique_ptr<Slide> _slide;                   // while pages move
  Ref<UINavigateBackTransition> _backTransition;  // while one is swiped
  Tween _headerTween;
  Connection _firstLayout, _appearance, _rootGeometry, _itemChanges;
};

}  // namespace Vaziza::UI
