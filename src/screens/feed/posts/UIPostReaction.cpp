/*
 * Holds the buttons to like, comment and share, the counts, the page indicator and the caption
 * below a post. BindItem fills it from a feed item and is called again when the post changes; what
 * belongs to the item alone, such as page and expansion, is taken over just when the item is
 * another one. The presses read the current item through Post() when they happen, so they needn't
 * be bound again. Likes are drawn from what the user wants, as FeedManager knows it, not from the
 * post alone.
 */
#include "screens/feed/posts/UIPostReaction.h"

#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/FeedManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/pages/UIPageView.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPostReaction, UIView)

// As the user wants it to be: the servers answer later, and whoever sees no heart presses again.
static void ShowLikes(Engine::VisualElement& button, UILabel& label, const UserPost& post) {
  const auto* feed = FeedManager::Instance();
  const bool isLiked = feed ? feed->WantsToLike(post) : post.Liked;
  // The user's own like is exchanged for the wished one: with 4 likes, not yet Liked but wanted,
  // it is 4 + 1 - 0 = 5; with 4 that include a like now withdrawn, 4 + 0 - 1 = 3. It never falls
  // below 0.
  const int count = std::max(post.LikeCount + isLiked - post.Liked, 0);
  button.SetCheckedPseudoState(isLiked);
  label.SetVisible(count > 0);  // the first like has its place, and moves nothing that is about to be pressed
  label.SetPluralText(Strings::num_likes, std::max(count, 1));
}

void UIPostReaction::Bind() {
  _pageIndicator->IsLimited = true;
  _comment->SetTooltip(FixDirection(Strings::comments, nullptr));
  BindPress(*_like, [this] {
    // Used twice: at once after the press, and by LikePost as its callback. It asks for the post
    // again, as another item may be bound by then.
    const auto show = WhileThere(*this, [this] {
      if (const auto post = Post()) ShowLikes(*_like, *_likes, *post);
    });
    const auto post = Post();
    if (!post) return;
    // Has to come before show(), which draws the wish that is changed here.
    FeedManager::LikePost(post, !Module::Get<FeedManager>().WantsToLike(*post), _context, show);
    show();
  });
  BindPress(*_likes, [this] {
    const auto post = Post();
    if (post && post->LikeCount > 0) OpenLikes(*post);
  });
  for (auto* element : {_comment.Get().get(), static_cast<Engine::VisualElement*>(_comments.Get().get())}) {
    BindPress(*element, [this] {
      // A full item doesn't open the comments.
      if (_item && !_item->IsFull) OpenComments(Post(), _context);
    });
  }
  BindPress(*_share, [this] {
    if (const auto post = Post()) SharePost(post->Id, *_share);
  });
  // Kept in the item, so that BindItem can expand the caption again when the item returns to a
  // cell.
  _caption->OnExpanded.Add([this] { _item->IsExpanded = true; }).Keep();
  _caption->OnLabelHeightChanged.Add([this](auto&) {
    if (OnHeightChanged) OnHeightChanged();
  }).Keep();
}

Ref<UserPost> UIPostReaction::Post() const { return _item ? As<UserPost>(_item->Post) : nullptr; }
ITranslatable* UIPostReaction::Text() const { return _caption.Get().get(); }

void UIPostReaction::BindItem(FeedItem item, ScreenContext context) {
  // Has to be found out before the item is moved into _item.
  const bool isOther = _item != item;
  _item = std::move(item);
  _context = context;
  const auto post = Post();
  if (!post) return;
  if (isOther) {
    const auto media = As<MediaPost>(post);
    _pageIndicator->SetUp(media ? int(media->MediaUrls.size()) : 0);
    // Left alone when the same item is bound again, so that the indicator stays where the user has
    // paged to.
    if (media) SetCurrentPage(media->CarouselPageIndex);
  }
  ShowLikes(*_like, *_likes, *post);
  const bool hasComments = !post->HideComments && !_hidesComments;
  _comment->SetDisplay(hasComments);
  _comments->SetDisplay(hasComments && post->CommentCount > 0);
  _comments->SetPluralText(Strings::num_comments, post->CommentCount);
  ShowCaption(*post);
  if (isOther && _item->IsExpanded) _caption->Expand();
}

void UIPostReaction::ShowCaption(const UserPost& post) {
  // A review has its words in Text, other posts in Caption. What is blank after trimming hides the
  // label.
  const auto* review = post.IsReview() ? dynamic_cast<const TextPost*>(&post) : nullptr;
  std::string caption(Trim(review ? review->Text : post.Caption));
  _caption->SetDisplay(!caption.empty());
  ShowWords(*_caption, std::move(caption), post);
}

void UIPostReaction::SetCurrentPage(int index) { _pageIndicator->UpdateIndicators(index); }

void UIPostReaction::SetupForWhatsNew() {
  _hidesComments = true;
  _caption->SendToBack();
  AddToClassList("post-reaction__whats-new");
  // Whether comments are shown is worked out in BindItem, so an item that is already bound must go
  // through it again.
  if (_item) BindItem(_item, _context);
}

void UIPostReaction::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnHeightChanged = nullptr;
}

}  // namespace Vaziza::UI
