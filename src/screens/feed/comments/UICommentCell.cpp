/*
 * Fills a recycled list cell with one comment: its author, text, age, likes and pin. BindComment
 * swaps the comment and leaves the drawing to UpdateResizeableCell, which may run again for the
 * same one. The press handlers are set once in Bind and look at _comment when they fire, so they
 * act on whichever comment the cell holds by then.
 */
#include "screens/feed/comments/UICommentCell.h"

#include "l10n/strings/screens/feed/comments.h"
#include "rooms/CurrentRoom.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/FeedManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/texts/UITranslatableLabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UICommentCell, UIRecyclableCell)

void UICommentCell::Bind() {
  _user->SetUserClickListener([](auto& user) { OpenProfile(user); });
  BindPress(*_nameLabel, [this] {
    if (_comment) OpenProfile(_comment->Author);
  });
  BindPress(*_like, [this] {
    if (!_comment) return;
    const auto show = WhileThere(*this, [this] { ShowLikes(); });
    // The wish is the opposite of the current one. The same redraw is given to LikeComment and
    // also run right here, so the press shows at once.
    FeedManager::LikeComment(_comment, !Module::Get<FeedManager>().WantsToLike(*_comment), show);
    show();
  });
  BindPress(*_likesLabel, [this] {
    if (_comment) OpenLikes(*_comment);
  });
  _commentLabel->OnValueUpdated = [this] { NotifyCellSizeUpdated(); };
  BindPress(*this, nullptr, {.onLongPress = [this] {
                               if (_comment) ShowCommentOptions(_comment, _commentLabel.Get());
                             },
                             .effect = PressEffect::Highlight});
  constexpr double minute = 60;
  // Harmless before the first comment is bound, as ShowTime checks for it.
  Schedule([this] { ShowTime(); }, {.every = minute}).Keep();  // "Just now" isn't for long
}

void UICommentCell::BindComment(Ref<Comment> comment) {
  _comment = std::move(comment);
  // A recycled cell still has the previous author's picture, so it is unloaded when this comment
  // has no author.
  if (_comment->Author) _user->Load(_comment->Author);
  else _user->Unload();
  UpdateResizeableCell();
}

void UICommentCell::UpdateResizeableCell() {
  if (!_comment) return;
  const auto& author = _comment->Author;
  if (author) SetNameWithBadgeText(*_nameLabel, author->ShownName(), NonOwnerNameBadgeOf(*author, false));
  else _nameLabel->SetPrelocalizedText(_comment->AuthorName);
  // The exchange stores the new text and compares the old one, so an update that changes only the
  // likes or the pin leaves the label alone.
  if (std::exchange(_shownText, _comment->Content) != _comment->Content) {
    _commentLabel->SetSocialEmojiText(_comment->Content, {.isByAdmin = author && author->IsAdmin()});
    if (!author || !author->IsLocal()) _commentLabel->EnableTranslation(_comment->Language);
  }
  _pinnedContainer->SetDisplay(_comment->IsPinned);
  ShowTime();
  ShowLikes();
}

void UICommentCell::ShowTime() {
  if (_comment) _timeLabel->SetPrelocalizedText(LocalizedValue::TimeAgo(_comment->Time));
}

// As the user wants it to be, as with posts.
void UICommentCell::ShowLikes() {
  if (!_comment) return;
  const auto* feed = FeedManager::Instance();
  const bool isLiked = feed ? feed->WantsToLike(*_comment) : _comment->Liked;
  // NumLikes already includes the user's own like if Liked is set. With 5 likes, one of them the
  // user's, taking it back shows 5 + 0 - 1 = 4.
  const int count = std::max(_comment->NumLikes + isLiked - _comment->Liked, 0);
  _likesLabel->SetDisplay(count > 0);
  _likesLabel->SetPluralText(Strings::num_likes, count);
  _like->SetCheckedPseudoState(isLiked);
}

}  // namespace Vaziza::UI
