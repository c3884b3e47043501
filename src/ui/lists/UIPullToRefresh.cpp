/*
 * Wraps a list and turns a pull beyond its start into a refresh. Attaching to a panel binds the
 * scroll view of the first child, detaching lets go of it. Scroll changes set the pull length and
 * move between Idle and Pulling; a drag that ends past the threshold calls OnRefresh. Whoever
 * loads then reports through SetRefreshing, which holds the list open in Refreshing and leads
 * through Finishing back to Idle. SetState changes the state, the indicator and the look of the
 * container together.
 */
#include "ui/lists/UIPullToRefresh.h"

#include "device/audio/PlaySound.h"
#include "engine/ui/StyleSheet.h"
#include "ui/UIAnimation.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionPagedProvider.h"
#include "ui/lists/UIRefreshIndicator.h"

namespace Vaziza::UI {

using Engine::VisualElement;

ELEMENT_CLASS(UIPullToRefresh, VisualElement)

namespace {

constexpr float RefreshThreshold = 80, PullingThreshold = 40;  // units
constexpr float OpacityBelowThreshold = 0.25f;
constexpr float AnimationDuration = 0.25f, FinishDelay = 0.4f;

}  // namespace

UIPullToRefresh::UIPullToRefresh()
    : _container(Engine::Make<VisualElement>()), _indicator(Engine::Make<UIRefreshIndicator>()) {
  AddToClassList("pull-to-refresh");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/lists/UIPullToRefresh.css"));
  _container->AddToClassList("pull-to-refresh__container");
  _container->SetPicking(Engine::PickingMode::Ignore);
  _container->SetDisplay(false);
  _indicator->AddToClassList("pull-to-refresh__indicator");
  _container->Add(_indicator);
}

void UIPullToRefresh::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  if (event.EventTypeId() == Engine::AttachToPanelEvent::TypeId()) RebindScrollView();
  else if (event.EventTypeId() == Engine::DetachFromPanelEvent::TypeId()) Release();
}

void UIPullToRefresh::ForgetCallbacks() {
  VisualElement::ForgetCallbacks();
  Release();
  OnRefresh = nullptr;
  _provider.Close();
}

void UIPullToRefresh::RefreshWith(const Ref<UICollectionPagedProvider>& provider) {
  OnRefresh = [weak = Weak<UICollectionPagedProvider>(provider)] {
    if (const auto provider = weak.lock()) provider->Refresh(true);
  };
  // The bool is left aside: IsAwaited decides, so a refresh that nobody awaits shows no indicator.
  _provider = provider->RefreshingChanged.Add(
      [this, provider = provider.get()](bool) { SetRefreshing(provider->IsAwaited()); });
}

// --- The list

void UIPullToRefresh::RebindScrollView() {
  Release();
  if (!UIScrollView::IsElastic() || ChildCount() == 0) return;
  const auto& list = ElementAt(0);
  if (auto* collection = dynamic_cast<UICollection*>(list.get())) _scrollView = collection->ScrollView();
  else _scrollView = std::dynamic_pointer_cast<UIScrollView>(list);
  if (!_scrollView) return;
  if (!_container->PhysicalParent()) AddPhysical(_container);

  _listening.push_back(_scrollView->RegisterValueChangedCallback(
      [this](Engine::FloatChangeEvent& event) { OnScrolled(event.newValue); }));
  _listening.push_back(_scrollView->ContentViewport()->RegisterCallback<DragGestureEnded>([this] { OnDragEnded(); }));
  // Asked before the list goes where it rests
  _scrollView->IsPanEndIntercepted = [this] {
    // From a pull of 80 on, the list comes to rest there instead of at 0, which keeps room for the
    // indicator.
    if (IsPulledFarEnough()) _scrollView->SetRestBeforeStart(RefreshThreshold);
    return false;
  };
}

// Leaves the list as if it had never been here.
void UIPullToRefresh::Release() {
  _listening.clear();
  std::exchange(_animation, {}).Stop(false);
  SetState(RefreshState::Idle);
  const auto list = std::exchange(_scrollView, nullptr);
  if (!list) return;
  list->IsPanEndIntercepted = nullptr;
  list->IsScrollOffsetLocked = false;
  list->SetRestBeforeStart(0);
  // With the rest at 0 again, a list left at -80, say, is put back to its start at once.
  if (list->Value() < 0) list->SetValue(0);
}

// --- Pulling

bool UIPullToRefresh::IsPulledFarEnough() const {
  return _isEnabled && _state == RefreshState::Pulling && _pullLength >= RefreshThreshold;
}

void UIPullToRefresh::OnScrolled(float offset) {
  _pullLength = std::max(0.0f, -offset);
  // The return to 0 ends Finishing, but not while the indicator still shrinks: the OnStop of that
  // animation sees to it then.
  if (_state == RefreshState::Finishing && offset >= 0 && !_animation.IsValid()) return SetState(RefreshState::Idle);
  if (IsRefreshing() || !_isEnabled) return SetState(_state);
  // An offset of -40 is still Idle, -50 gives Pulling at low opacity, and -80 full opacity.
  SetState(_pullLength > PullingThreshold ? RefreshState::Pulling : RefreshState::Idle);
}

void UIPullToRefresh::OnDragEnded() {
  if (_state == RefreshState::Finishing) return FinishRefreshing();
  if (!IsPulledFarEnough()) return;
  PlaySound(Sounds::PullToRefresh());
  // Copied, since the callback may clear or replace OnRefresh while it runs. If it has not led to
  // SetRefreshing(true) by its return, the list goes back.
  if (const auto refresh = OnRefresh) refresh();
  if (IsRefreshing() || !_scrollView) return;
  _scrollView->SetRestBeforeStart(0);
  _scrollView->ScrollToBeginning(AnimationDuration);
}

void UIPullToRefresh::SetState(RefreshState state) {
  const bool hasReached = _pullLength >= RefreshThreshold;
  // The sound comes once for each crossing: of 79, 82 and 90 only 82 plays it, and going back to
  // 75 arms it again. Below the threshold the exchange is skipped, hence the assignment after it.
  if (hasReached && !std::exchange(_hasReachedThreshold, hasReached) && state == RefreshState::Pulling) {
    PlaySound(Sounds::ReadyToRefresh());
  }
  _hasReachedThreshold = hasReached;

  _container->SetDisplay(state != RefreshState::Idle);
  _container->Style().SetHeight(_pullLength);  // what the list leaves free
  _container->Style().SetOpacity(state == RefreshState::Pulling && !hasReached ? OpacityBelowThreshold : 1);
  // Height and opacity had to be set before this, for they follow the pull even while the state
  // stays the same.
  if (std::exchange(_state, state) == state) return;
  // Finishing shrinks the indicator to nothing; any other state needs its normal size back.
  if (state != RefreshState::Finishing) _indicator->Style().SetScale(Engine::StyleKeyword::Null);
  _indicator->SetRefreshing(state != RefreshState::Idle);
}

// --- Refreshing

void UIPullToRefresh::SetRefreshing(bool refreshing, std::function<void()> callback) {
  if (!callback) callback = [] {};
  // Starting needs an offset of 80 or less; at 200 only the callback is called.
  if (!refreshing) StopRefreshing(std::move(callback));
  else if (_isEnabled && _scrollView && _scrollView->Value() <= RefreshThreshold) StartRefreshing(std::move(callback));
  else callback();
}

void UIPullToRefresh::StartRefreshing(std::function<void()> callback) {
  if (_state == RefreshState::Refreshing) return callback();
  std::exchange(_animation, {}).Stop();
  SetState(RefreshState::Refreshing);
  _scrollView->IsScrollOffsetLocked = false;
  _scrollView->SetRestBeforeStart(RefreshThreshold);
  if (_scrollView->Value() < 0) {  // the list is on its way there
    _animation = Tween::Wait(Share(), AnimationDuration).OnStop(std::move(callback)).Play();
    return;
  }
  // No pull has opened the list, which stands at 0 to 80 here, so it jumps to -80 to make room.
  _scrollView->CancelAnimation();
  _scrollView->SetValue(-RefreshThreshold);
  _scrollView->IsScrollOffsetLocked = true;
  callback();
}

void UIPullToRefresh::StopRefreshing(std::function<void()> callback) {
  if (_state != RefreshState::Refreshing) return callback();
  std::exchange(_animation, {}).Stop();
  SetState(RefreshState::Finishing);
  _scrollView->IsScrollOffsetLocked = false;
  if (_scrollView->Value() >= 0) {  // nobody sees it
    FinishRefreshing();
    return callback();
  }
  _animation = UIAnimation::Interactive(TweenScale(*_indicator, 1, 0).Duration(AnimationDuration).EaseInCubic())
                   .Delay(FinishDelay)
                   .OnPlay([this] {
                     _scrollView->SetRestBeforeStart(0);
                     _scrollView->ScrollToBeginning(AnimationDuration);
                   })
                   .OnStop([this, callback = std::move(callback)] {
                     // Emptied first, so that OnScrolled may already go to Idle if the next call
                     // brings the list to 0.
                     _animation = {};
                     if (!_scrollView->IsDragged()) _scrollView->ScrollToBeginning();
                     FinishRefreshing();
                     callback();
                   })
                   .Play();
}

// The finger may still hold the list where it was. It goes back as soon as it can.
void UIPullToRefresh::FinishRefreshing() {
  if (_state != RefreshState::Finishing) return;
  std::exchange(_animation, {}).Stop();
  _scrollView->SetRestBeforeStart(0);
  // If the list is still pulled, the state stays Finishing: OnScrolled ends it at 0, or
  // OnDragEnded comes here again once the finger has let go.
  if (_scrollView->Value() >= 0) SetState(RefreshState::Idle);
  else _scrollView->ScrollToBeginning(AnimationDuration);
}

}  // namespace Vaziza::UI
