/*
 * Shows a single post on its own page by means of a list that holds nothing else. The page leaves
 * when its post is deleted: at once while it is displayed, or when it is displayed again and finds
 * the list empty.
 */
#include "screens/feed/posts/UIPostFull.h"

#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostFull, UINavigationView)

Ref<UIPostFull> UIPostFull::Instantiate(Ref<UserPost> post, bool isAnnouncement) {
  auto page = UIView::Instantiate<UIPostFull>();
  if (!isAnnouncement) page->NavigationItem().SetTitle(Strings::comments);
  page->_postId = post->Id;
  // Whatever it is asked for, the provider answers with this post and loads nothing.
  auto provider = std::make_shared<PostsDataProvider>([post](auto) -> Task<PostPage> { co_return PostPage{{post}}; });
  provider->List = {.Context = fbs::feed::ScreenContext::PostDetails,
                    .Playback = std::make_shared<FeedVideoPlaybackManager>(*page->_collection)};
  page->_postCells->SetProvider(provider);
  return page;
}

void UIPostFull::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::PostDeleted>([this](auto& signal) {
    if (signal.Post->Id == _postId) ClosePopupOrNavigateBack(*this);
  });
  const auto posts = std::static_pointer_cast<PostsDataProvider>(_postCells->Provider());
  // A list that isn't known yet may be empty just because it hasn't loaded, which is no reason to
  // leave.
  if (!posts || !posts->IsKnown() || !posts->Items().empty()) return;
  Schedule([this] { ClosePopupOrNavigateBack(*this); }).Keep();  // it was deleted on another page
}

}  // namespace Vaziza::UI
