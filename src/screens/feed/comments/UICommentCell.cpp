#include "screens/feed/comments/UICommentCell.h"

#include "rooms/CurrentRoom.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/FeedManager.h"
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
    if (_comment) FeedManager::LikeComment(_comment, !_comment->Liked);
  });
  BindPress(*_likesLabel, [this] {
    if (_comment) OpenLikes(*_comment);
  });
  _commentLabel->OnValueUpdated = [this] { NotifyCellSizeUpdated(); };
  BindPress(*this, nullptr, {.onLongPress = [this] {
                               if (_comment) ShowCommentOptions(_comment, _commentLabel.Get());
                             },
                             .effect = PressEffect::Highlight});
}

void UICommentCell::BindComment(Ref<Comment> comment) {
  _comment = std::move(comment);
  if (_comment->Author) _user->Load(_comment->Author);
  else _user->Unload();
  UpdateResizeableCell();
}

void UICommentCell::UpdateResizeableCell() {
  if (!_comment) return;
  const auto& author = _comment->Author;
  if (author) SetNameWithBadgeText(*_nameLabel, author->ShownName(), NonOwnerNameBadgeOf(*author, false));
  else _nameLabel->SetPrelocalizedText(_comment->AuthorName);
  if (std::exchange(_shownText, _comment->Content) != _comment->Content) {
    _commentLabel->SetSocialEmojiText(_comment->Content, {.isByAdmin = author && author->IsAdmin()});
    if (!author || !author->IsLocal()) _commentLabel->EnableTranslation(_comment->Language);
  }
  _pinnedContainer->SetDisplay(_comment->IsPinned);
  _timeLabel->SetPrelocalizedText(LocalizedValue::TimeAgo(_comment->Time));
  _likesLabel->SetDisplay(_comment->NumLikes > 0);
  _likesLabel->SetPluralText(Strings::num_likes, _comment->NumLikes);
  _like->SetCheckedPseudoState(_comment->Liked);
}

}  // namespace Vaziza::UI
