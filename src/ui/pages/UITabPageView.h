#pragma once
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UILabel;
class UIScrollView;

class UITabPageViewProvider : public UIPageViewProvider {
 public:
  virtual Ref<Engine::VisualElement> TabForPage(int /*pageIndex*/) { return nullptr; }  // none: one with the title
  virtual std::string TabTitleForPage(int pageIndex) = 0;

 protected:
  ~UITabPageViewProvider() = default;
};

// Pages with a tab for each above them. It tells with a PageChanged event of its own which one is shown.
class UITabPageView : public UIView {
  VIEW(UITabPageView)

 public:
  void SetProvider(UITabPageViewProvider* provider);
  void PerformUpdates(const std::function<void()>& updates);  // pages come and go only in here
  void AddPages(int count) { _pageView->AddPages(count); }
  void RemoveAllPages() { _pageView->RemoveAllPages(); }

  UIPageView& PageView() const { return *_pageView; }
  Ref<UIView> Page() const { return _pageView->Page(); }
  int PageIndex() const { return _pageView->PageIndex(); }
  void SetPage(int index, bool animated = true) { _pageView->SetPage(index, animated && IsAnimated()); }
  bool IsAnimated() const;
  void SetInteractable(bool interactable) { _pageView->SetInteractable(interactable); }  // until it is displayed again

  // For markup
  void SetIsInteractable(bool interactable) { _isInteractable = interactable; }
  void SetIsAnimated(bool animated) { _isAnimated = animated; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void RebuildTabs();
  void OnPageChanged(PageChanged& event);

  BIND(UIPageView, _pageView);
  BIND(Engine::VisualElement, _tabs);
  BIND(UIScrollView, _scrollView);
  UITabPageViewProvider* _provider = nullptr;
  bool _isInteractable = true, _isAnimated = true;
};

// The title of a tab, with a sign that something behind it has not been seen yet.
class UITabPageTitleView : public UIView {
  VIEW(UITabPageTitleView)

 public:
  enum class UnseenIndicatorMode : int32_t { None, Dot, Count };
  static Ref<UITabPageTitleView> Instantiate(std::string title, UnseenIndicatorMode mode);
  void SetUp(std::string title, UnseenIndicatorMode mode);
  void UpdateUnseenCount(int count);
  void UpdateHasUnseen(bool unseen) { UpdateUnseenCount(unseen ? 1 : 0); }

 private:
  BIND(UILabel, _titleLabel);
  BIND(Engine::VisualElement, _unseenCountContainer);
  BIND(UILabel, _unseenCountLabel);
  BIND(Engine::VisualElement, _unseenDot);
  UnseenIndicatorMode _mode = UnseenIndicatorMode::None;
};

}  // namespace Vaziza::UI
