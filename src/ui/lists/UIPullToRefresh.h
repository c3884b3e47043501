#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

class UICollectionPagedProvider;
class UIRefreshIndicator;
class UIScrollView;

// Around a list, its first child: whoever pulls that down far enough and lets go wants it loaded anew.
//
//   _pullToRefresh->RefreshWith(_provider);
//
// Only for lists that give way beyond their ends.
class UIPullToRefresh : public Engine::VisualElement {
  ELEMENT(UIPullToRefresh)

 public:
  enum class RefreshState : int32_t { Idle, Pulling, Refreshing, Finishing };

  UIPullToRefresh();

  void RefreshWith(const Ref<UICollectionPagedProvider>& provider);
  // For whatever else is loaded anew: call SetRefreshing(true) when that begins, and false when it ends in any way.
  std::function<void()> OnRefresh;
  RefreshState State() const { return _state; }
  bool IsRefreshing() const { return _state == RefreshState::Refreshing || _state == RefreshState::Finishing; }
  // The callback comes when that has happened, or has been refused: nothing starts far down in the list.
  void SetRefreshing(bool refreshing, std::function<void()> callback = nullptr);
  void SetPullToRefreshEnabled(bool enabled) { _isEnabled = enabled; }
  void RebindScrollView();  // another list is the first child

  void ForgetCallbacks() override;

 protected:
  void ExecuteDefaultAction(Engine::EventBase& event) override;

 private:
  void Release();
  void OnScrolled(float offset);
  void OnDragEnded();
  void SetState(RefreshState state);
  void StartRefreshing(std::function<void()> callback);
  void StopRefreshing(std::function<void()> callback);
  void FinishRefreshing();
  bool IsPulledFarEnough() const;

  Ref<UIScrollView> _scrollView;  // none while there is nothing to do
  std::vector<Connection> _listening;
  Connection _provider;
  const Ref<VisualElement> _container;
  const Ref<UIRefreshIndicator> _indicator;
  RefreshState _state = RefreshState::Idle;
  float _pullLength = 0;
  Tween _animation;
  bool _isEnabled = true, _hasReachedThreshold = false;
};

}  // namespace Vaziza::UI
