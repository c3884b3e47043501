/*
 * Shows posts as a grid of thumbnails and opens the pressed one in a larger view.
 * PostsDataProvider does the fetching; here cells are made, then bound to their posts. Open
 * chooses the page by IsOfLooks and the context at the moment of the press, so IsOfLooks can be
 * set after construction.
 */
#include "screens/feed/posts/PostGridProvider.h"

#include "commands/Main.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/UIFeedPostBrowser.h"

namespace Vaziza::UI {

PostGridProvider::PostGridProvider(Fetch fetch, fbs::feed::ScreenContext context, bool showPersonalStats)
    : PostsDataProvider(std::move(fetch)), _showPersonalStats(showPersonalStats) {
  List.Context = context;
}

Ref<UIView> PostGridProvider::AsyncCellForIndex(int index) {
  if (IsNewPost(index)) return NewPostCell();
  auto cell = UIView::Instantiate<UIPostThumbnailCell>();
  cell->OnClick = [this](auto& post) { Open(*post); };
  cell->OnLongClick = OnLongClick;
  return cell;
}

void PostGridProvider::Bind(UIView& cell, int index) {
  // An item whose post is no UserPost leaves its cell unbound.
  const auto post = As<UserPost>(Items()[size_t(index)]->Post);
  if (post) static_cast<UIPostThumbnailCell&>(cell).BindPost(post, _showPersonalStats);
}

Ref<UIView> PostGridProvider::SkeletonCell() { return UIView::Instantiate<UIPostThumbnailSkeletonCell>(); }

void PostGridProvider::Open(const Post& post) const {
  Ref<UIView> page;
  // A grid with IsOfLooks set and the context SimilarLooks opens UIFeedLooksBrowser; with Discover
  // it opens the Discover tab.
  if (!IsOfLooks) {
    page = UIFeedPostBrowser::Instantiate(*this, post.Id);
  } else if (List.Context != fbs::feed::ScreenContext::Discover) {
    page = UIFeedLooksBrowser::OfList(*this, post.Id);
  } else {  // beside the looks of those whom the user follows
    page = UIFeedLooks::Instantiate(List.Context, UIFeedLooks::LooksTab::Discover, Posts(), post.Id);
  }
  ScheduleCommand(PushToCurrentNavigationStack{page});
}

}  // namespace Vaziza::UI
