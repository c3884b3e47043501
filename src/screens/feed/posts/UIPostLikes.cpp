/*
 * Lists the users who like a post or one of its comments, under a title with their number. Both
 * Instantiate methods end in SetUp, which gives the cells a provider that fetches page by page
 * from FeedManager. While displayed, the view sits in a drawer that works together with the
 * collection's scroll view.
 */
#include "screens/feed/posts/UIPostLikes.h"

#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/posts/PostActions.h"
#include "screens/people/UsersProvider.h"
#include "social/feed/FeedManager.h"
#include "ui/popups/UIBottomDrawerExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostLikes, UIView)

Ref<UIPostLikes> UIPostLikes::Instantiate(const UserPost& post) {
  auto view = UIView::Instantiate<UIPostLikes>();
  view->SetUp(post.Id, std::nullopt, post.LikeCount);
  return view;
}

Ref<UIPostLikes> UIPostLikes::Instantiate(const Comment& comment) {
  auto view = UIView::Instantiate<UIPostLikes>();
  view->SetUp(comment.PostId(), comment.Id, comment.NumLikes);
  return view;
}

void UIPostLikes::SetUp(std::string postId, std::optional<std::string> commentId, int count) {
  _title->SetPluralText(Strings::num_likes, count);
  _cells->SetProvider(
      std::make_shared<UsersProvider>(Strings::nothing_here_yet, [=](auto page) -> Task<UsersProvider::Result> {
        // The last user of the page before is where the next one goes on; the first page has none
        // and asks from the start.
        auto last = page.Last.User ? std::optional(page.Last.User->Id) : std::nullopt;
        co_return PrefetchResult(co_await Module::Get<FeedManager>().GetLikesAsync(postId, commentId, std::move(last)));
      }));
}

void UIPostLikes::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _collection->ScrollView()}));
  WhileDisplayed(RaiseOnceScrolled(*this, _collection->ScrollView()));
}

}  // namespace Vaziza::UI
