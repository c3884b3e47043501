#pragma once
#include "core/tween/Tween.h"
#include "ui/UIView.h"
#include "ui/pages/PageEvents.h"

namespace Vaziza {
class GestureRecognizer;
struct PanFields;
struct DragGestureEnded;
}  // namespace Vaziza

namespace Vaziza::UI {

class UIPageViewProvider {
 public:
  virtual Ref<UIView> ViewForPage(int pageIndex) = 0;  // asked once for each page, when it is about to be seen

 protected:
  ~UIPageViewProvider() = default;
};

// Shows one page at a time, side by side with the next one while the user swipes. A PageChanged event tells which is
// the current one, as soon as that is decided; PageDidChange comes when the movement is over.
class UIPageView : public Engine::VisualElement {
  ELEMENT(UIPageView)

 public:
  UIPageView();
  ~UIPageView() override;
  void Dispose();  // with its pages

  void SetProvider(UIPageViewProvider* provider);  // the pages of the one before go; none: no pages

  // Pages come and go only in here.
  void PerformUpdates(const std::function<void()>& updates);
  bool IsPerformingUpdates() const { return _state == State::Update; }
  void AddPage();
  void AddPages(int count);
  void RemovePage(int index) { RemovePages(index, 1); }
  void RemovePages(int index, int count);
  void RemoveAllPages();

  void SetPage(int pageIndex, bool animated = true);  // the current one gets a PageReset event
  int PageIndex() const { return _pageIndex; }        // -1: none
  Ref<UIView> Page() const;
  int PageCount() const { return static_cast<int>(_pages.size()); }
  float PageWidth() const;

  void SetInteractable(bool interactable);  // whether the user may swipe
  bool ShouldDisposePages = true;           // those that are removed; otherwise they can be shown again
  float PageEndOffset = 0;                  // so much of the next page can be seen
  bool IsSettingPageDeferred = false;       // there is no current page before SetPage
  bool IsFadeAndScaleEffectEnabled = false;
  bool IsLoopingEnabled = false;
  bool IsNextPagePreloadEnabled = false;

  void ForgetCallbacks() override;

 protected:
  void OnCreated() override;
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  enum class State { None, Update, Drag, DragEnd, SetPage };
  struct Slot {
    Ref<UIView> view;  // none before it is needed
    Ref<VisualElement> wrapper;
    int place = 0;
  };
  void RequireUpdates(std::string_view operation) const;
  void RemoveView(Slot& slot) const;
  int Wrapped(int index) const;
  int ActualIndex(int place) const;
  int NextPage() const;
  void StorePageIndex(int index);
  Slot& CreatePage(int index);
  void ShowPage(int index, bool animated, bool forceForward);

  // Pages have whole places beside each other, and the view a position among them.
  void HidePages();
  void PlacePage(int index, int place);
  void UpdateEffect(const Slot& slot) const;
  float Position() const { return _position; }
  void SetPosition(float position);
  void MoveTo(int place);
  void FinishMovement();
  void Rest();

  void OnDragBegan();
  void OnDragged(const PanFields& drag);
  void OnDragEnded(const DragGestureEnded& drag);
  void ShowAround(float position);

  const Ref<VisualElement> _pageContainer;
  Ref<GestureRecognizer> _gestures;
  UIPageViewProvider* _provider = nullptr;
  std::vector<Slot> _pages;
  State _state = State::None;
  int _pageIndex = -1;
  float _position = 0, _dragStart = 0;
  Tween _movement;
};

// The page view grows until the page fits into it, once.
void AdjustHeightToPage(UIPageView& pageView, UIView& page, std::function<void()> onNewHeight = nullptr);

// A row of dots, one for each page.
class UIPageIndicator : public UIView {
  ELEMENT(UIPageIndicator)

 public:
  UIPageIndicator();
  bool IsLimited = false;  // at most five: the one in the middle stands for all pages but the first and last two
  void SetUp(int pageCount);
  void UpdateIndicators(int selectedIndex);
  void ClearPages();
  bool IsLimitedIndicatorActive(int selectedIndex, int indicatorIndex) const;

 private:
  int _pageCount = 0;
};

}  // namespace Vaziza::UI
