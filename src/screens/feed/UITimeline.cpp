/*
 * Shows the timeline with the latest announcement above it, and keeps it current. The provider is
 * made in Bind and begins to load when the first Refresh hands it to _posts; later ones reuse it.
 * The answer for the first page also fills the header. Signals that come while the view is hidden
 * leave marks, by which OnDisplayBegin chooses between going to the top, refreshing and leaving
 * the reader in place.
 */
#include "screens/feed/UITimeline.h"

#include "core/Constants.h"
#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "core/signals/UserSignals.h"
#include "l10n/strings/screens/feed.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/UIFeedHeader.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"
#include "screens/people/BlockPrompt.h"
#include "social/feed/FeedManager.h"
#include "ui/AdsTracker.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UITimeline, UIView)

namespace {

bool IsMarketAd(const Ref<Post>& post) { return post->Type == PostType::MarketAd; }

class TimelineProvider final : public PostsDataProvider {
 public:
  using PostsDataProvider::PostsDataProvider;
  std::function<void()> OnDiscover;

 private:
  // This takes them out of mixed pages. A page of nothing else is dealt with where it is fetched,
  // in UITimeline::Bind.
  bool IsListed(const FeedItem& item) const override { return !IsMarketAd(item->Post); }
  Ref<UIView> EmptyCell() override {
    auto empty = UIEmptyState::Instantiate(Strings::feed_empty);
    auto button = Engine::Make<UIButton>();
    button->AddToClassList("button-primary");
    button->Add(Engine::Make<UILabel>(Strings::discover));
    BindPress(*button, [this] {
      if (OnDiscover) OnDiscover();
    });
    empty->Add(button);
    return empty;
  }
};

}  // namespace

void UITimeline::Bind() {
  // While displayed this stores false, as the listener from OnDisplayBegin resets the list at
  // once. The same post then causes no second reset at the next display.
  _listening = Signal::AddListener<Signals::PostCreated>([this](auto&) { _hasNewPost = !IsDisplayed(); });
  AddStaleListener<Signals::SessionBegin>();
  // Only a block made by the local user counts. One by somebody else, or without a Blocker,
  // changes nothing here.
  AddStaleListener<Signals::UserBlocked>([](auto& signal) { return signal.Blocker && signal.Blocker->IsLocal(); });
  // The view owns the provider, and the provider this function, so it holds the view weakly.
  // Without the view it still returns posts, for lists that were opened from this one, and leaves
  // out the header.
  auto provider =
      std::make_shared<TimelineProvider>([weak = Weak<VisualElement>(Share())](auto next) -> Task<PostPage> {
        auto timeline = co_await Module::Get<FeedManager>().GetTimelineAsync(next.LastId, next.Index);
        auto view = std::static_pointer_cast<UITimeline>(weak.lock());
        if (view && next.Index == 0 && !view->IsDisposed()) {
          view->_header->BindTimeline(timeline);
          view->EndLoading();
        }
        // Advertisements of the market are not shown here, and nothing comes after a page of nothing else.
        if (!timeline.Posts.empty() && std::ranges::all_of(timeline.Posts, IsMarketAd)) timeline.HasMore = false;
        co_return timeline;
      });
  provider->List = {.Context = fbs::feed::ScreenContext::Timeline,
                    .Playback = std::make_shared<FeedVideoPlaybackManager>(*_collection),
                    .Ads = std::make_shared<AdsTracker>(*_collection)};
  // The member is looked up at the press, so it may be set later than this, or dropped by
  // ForgetCallbacks.
  provider->OnDiscover = [this] {
    if (OnDiscover) OnDiscover();
  };
  _pullToRefresh->RefreshWith(provider);
  _provider = std::move(provider);
}

void UITimeline::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::PostCreated>([this](auto&) { Reset(); });  // it stands at the top
  const auto refresh = [this](auto&) {
    if (!_provider->IsBeingRead(*_collection)) Refresh();
  };
  ListenWhileDisplayed<Signals::SessionBegin>(refresh);
  WhileDisplayed(WhenUserBlocks(refresh));
  // The mark is cleared as it is read, so it causes one reset. It comes before the check for
  // staleness because a new post brings even a reader in the middle to the top, which staleness
  // alone does not.
  if (std::exchange(_hasNewPost, false)) Reset();
  else if (IsStale() && !_provider->IsBeingRead(*_collection)) Refresh();
}

void UITimeline::Refresh(bool isAwaited) {
  if (_posts->Provider()) _provider->Refresh(isAwaited);
  else _posts->SetProvider(_provider);  // which begins to load
}

void UITimeline::Reset() {
  // While hidden it does not even refresh. What has to be caught up with then is left to
  // OnDisplayBegin.
  if (!IsDisplayed()) return;
  _collection->ScrollToBeginning(Constants::ScrollToTopAnimationDuration);
  Refresh(true);
}

void UITimeline::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // UIFeed sets a function that holds a plain pointer to itself, so it must not be kept beyond
  // this point.
  OnDiscover = nullptr;
}

}  // namespace Vaziza::UI
