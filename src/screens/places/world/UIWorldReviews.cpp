/*
 * Lists the reviews of a world below its ratings bar, and draws a single review as a cell. The
 * page fetches reviews through WorldReviewsProvider, which creates the cells and binds each to a
 * post. Signals keep both levels current: a cell redraws when its own post is updated, while the
 * page reloads bar and list when a rating or review of its world changes. Both stop listening when
 * they are disposed.
 */
#include "screens/places/world/UIWorldReviews.h"

#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/places/world.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/feed/posts/UIPostReaction.h"
#include "screens/places/world/UIWorldRatingsBar.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldReviewCell, UIRecyclableCell)
VIEW_CLASS(UIWorldReviews, UINavigationView)

void UIWorldReviewCell::Bind() {
  auto openProfile = [this] { OpenProfile(As<UserPost>(_item->Post)->Author); };
  _userThumbnail->SetUserClickListener([openProfile](auto&) { openProfile(); });
  BindPress(*_userName, openProfile);
  BindPress(*_more, [this] { ShowPostOptions(As<UserPost>(_item->Post), _more.Get(), false, _reaction->Text()); });
  _reaction->OnHeightChanged = [this] { NotifyCellSizeUpdated(); };
  _listening = Signal::AddListener<Signals::PostUpdated>([this](auto& signal) {
    // There is no item before the first BindReview. The posts themselves are compared and not
    // their ids, so this relies on the signal carrying the same post that the cell was bound to.
    if (_item && signal.Post == _item->Post) Update();
  });
}

void UIWorldReviewCell::BindReview(const Ref<Post>& review) {
  // A new display item for each bind, so that nothing kept in the item of the previous review
  // carries over to this one.
  _item = std::make_shared<UIFeedPostDisplayItem>(UIFeedPostDisplayItem{.Post = review});
  Update();
}

void UIWorldReviewCell::Update() {
  const auto post = As<TextPost>(_item->Post);
  if (!post) return;
  if (post->Author) {
    _userThumbnail->Load(post->Author);
    _userName->SetEmojiPrelocalizedText(post->Author->ShownName());
  }
  const std::string ago = LocalizedValue::TimeAgo(post->Time),
                    time = post->Edited ? Strings::post_edited.Format(ago) : ago;
  // A post without a world review gets a default one, so the lines below need no further null
  // checks.
  const auto review = post->WorldReview ? *post->WorldReview : WorldReview();
  const std::string played = Strings::playtime.Format(review.ToFormattedPlayTime());
  _facts->SetPrelocalizedText(Strings::like_status_and_playtime.Format(played, time));
  // A dislike shows the thumb with the "down" class, a like shows it without, and None hides it.
  // The class is set or removed on each update because a reused cell may still carry it.
  _thumb->SetDisplay(review.LikeStatus != LikeStatus::None);
  _thumb->EnableInClassList("icon-thumb--down", review.LikeStatus == LikeStatus::Disliked);
  _reaction->SetDisplay(!post->IsRating());  // a thumb without words is no post that somebody could answer
  _reaction->BindItem(_item, fbs::feed::ScreenContext::None);
}

// --- All of them

class WorldReviewsProvider final : public UICollectionSkeletonAsyncProvider<Ref<Post>> {
 public:
  explicit WorldReviewsProvider(std::string worldId) : _worldId(std::move(worldId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto reviews = co_await WorldDirectoryManager::GetWorldReviewsAsync(_worldId, page.Index);
    co_return PrefetchResult(std::move(reviews.ReviewPosts), reviews.HasMore);
  }
  std::string IdOf(const Ref<Post>& post) const override { return post->Id; }  // servers repeat those they put first
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIWorldReviewCell>(); }
  void Bind(UIView& cell, int index) override { static_cast<UIWorldReviewCell&>(cell).BindReview(Items()[index]); }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIFeedSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 2; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

  const std::string _worldId;
};

Ref<UIWorldReviews> UIWorldReviews::Instantiate(Ref<const WorldProfile> world) {
  auto page = UIView::Instantiate<UIWorldReviews>();
  // The id is copied first, since the profile is moved into the bar two lines below and must not
  // be read after that.
  page->_worldId = world->Info->Id;
  page->NavigationItem().SetTitle(world->Info->WorldName);
  page->_ratingsBar->BindWorld(std::move(world));
  page->_provider = std::make_shared<WorldReviewsProvider>(page->_worldId);
  page->_cells->SetProvider(page->_provider);
  return page;
}

void UIWorldReviews::Bind() {
  // One generic lambda serves all three signals, which works as long as each has a WorldId. The
  // like that the bar on this page sends also arrives here.
  auto refresh = [this](auto& signal) {
    if (signal.WorldId == _worldId) Refresh();
  };
  _listening.push_back(Signal::AddListener<Signals::WorldRatingUpdate>(refresh));
  _listening.push_back(Signal::AddListener<Signals::WorldReviewUpdate>(refresh));
  _listening.push_back(Signal::AddListener<Signals::WorldReviewDelete>(refresh));
}

void UIWorldReviews::Refresh() {
  // Two signals in quick succession start two loads. If the reply to the first comes last, it is
  // no longer the newest and is dropped, so the bar doesn't fall back to older numbers.
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    auto world = co_await WorldDirectoryManager::GetWorldProfileAsync(_worldId);
    if (turn.IsNewest()) _ratingsBar->BindWorld(std::move(world));
  });
  // The list doesn't wait for the profile: the two refreshes run independently, and the bar may
  // change before or after the reviews.
  _provider->Refresh();
}

void UIWorldReviews::OnDispose() {
  UINavigationView::OnDispose();
  // The load and the listeners both capture this page, so they have to end with it.
  _loading.Cancel();
  _listening.clear();
}

}  // namespace Vaziza::UI
