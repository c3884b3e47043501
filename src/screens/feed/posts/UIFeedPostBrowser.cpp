#include "screens/feed/posts/UIFeedPostBrowser.h"

#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedPostBrowser, UINavigationView)

Ref<UIFeedPostBrowser> UIFeedPostBrowser::Instantiate(const PostsDataProvider& list, const std::string& firstPostId) {
  auto page = UIView::Instantiate<UIFeedPostBrowser>();
  page->NavigationItem().SetTitle(Strings::posts);
  auto provider = std::make_shared<PostsDataProvider>(list);
  provider->List.Playback = std::make_shared<FeedVideoPlaybackManager>(*page->_collection);
  page->_postCells->SetProvider(provider);
  const int first = provider->IndexOf(firstPostId);
  if (first > 0) page->_postCells->ScrollTo(first);
  return page;
}

void UIFeedPostBrowser::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::PostPinned>([this](auto& signal) {  // it comes first now
    const auto post = As<UserPost>(signal.Post);
    if (post && post->IsPinned) _collection->ScrollToBeginning();
  });
}

}  // namespace Vaziza::UI
