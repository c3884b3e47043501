/*
 * Lists activities and keeps them fresh. News and changed profiles mark the view stale, and a
 * stale view refreshes when it is displayed. Refresh gives the list its provider the first time
 * and reloads that same provider later.
 */
#include "screens/activity/UIActivity.h"

#include "core/Constants.h"
#include "core/signals/UserSignals.h"
#include "net/ISession.h"
#include "screens/activity/ActivitiesProvider.h"
#include "screens/feed/UIFollowSuggestions.h"
#include "social/UnseenIndicators.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIActivity, UIView)

void UIActivity::Bind() {
  _provider = std::make_shared<ActivitiesProvider>();
  _provider->Loaded
      .Add([this](bool isEmpty) {
        EndLoading();
        // An empty list makes room for suggestions; a null provider takes them away once there are
        // activities.
        _suggestions->SetProvider(isEmpty ? std::make_shared<FollowSuggestionProvider>() : nullptr);
      })
      .Keep();
  _pullToRefresh->RefreshWith(_provider);
  AddStaleListener<Signals::UserProfileStale>();  // a request was answered, perhaps
  using namespace fbs::networking::socket;
  RefreshOn<feed::UserFollowedEvent, feed::UserRequestedFollowEvent, feed::NewFeedNotificationEvent,
            shop::user_grab::NotifyUserGrabOwnerEvent>();
}

// News come by themselves, but take nobody away from what they read further down.
template <class... Events>
void UIActivity::RefreshOn() {
  // The view is marked stale even if it does not refresh now, so that OnDisplayBegin catches up
  // later.
  const auto takeIn = [this](auto&) {
    MarkStale();
    if (IsDisplayed() && _collection->ScrollView()->Value() <= 0) Refresh();
  };
  (_news.push_back(Signal::AddListener<ServerMessage<Events>>(takeIn)), ...);
}

void UIActivity::OnDispose() {
  UIView::OnDispose();
  // The listeners hold this, so they must go with the view.
  _news.clear();
}

void UIActivity::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (IsStale()) Refresh();
}

void UIActivity::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  // Done on leaving, so whatever arrived while the tab was open counts as seen too.
  Indicators::Update([](auto& unseen) { unseen.HasUnseenActivities = false; });
}

void UIActivity::Refresh(bool isAwaited) {
  if (_activities->Provider()) _provider->Refresh(isAwaited);
  else _activities->SetProvider(_provider);  // which begins to load
}

void UIActivity::Reset() {
  _collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  Refresh(true);
}

}  // namespace Vaziza::UI
