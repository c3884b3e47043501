/*
 * Declares a list cell that holds one comment at a time and can redraw it in place.
 */
#pragma once
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class Comment;
}

namespace Vaziza::UI {

class UILabel;
class UITranslatableLabel;
class UIUserThumbnail;

// What somebody said about a post.
class UICommentCell : public UIRecyclableCell, public IResizeableCell {
  VIEW(UICommentCell)

 public:
  void BindComment(Ref<Comment> comment);

 protected:
  void Bind() override;
  void UpdateResizeableCell() override;

 private:
  void ShowTime();
  void ShowLikes();

  BIND(UIUserThumbnail, _user);
  BIND(UILabel, _nameLabel);
  BIND(Engine::VisualElement, _pinnedContainer);
  BIND(UITranslatableLabel, _commentLabel);
  BIND(UILabel, _timeLabel);
  BIND(UILabel, _likesLabel);
  BIND(Engine::VisualElement, _like);
  // Empty until the first BindComment, which is why the handlers check it.
  Ref<Comment> _comment;
  // The content that _commentLabel was last given. It outlives a change of comment, so whatever
  // sets the label has to set this too.
  std::string _shownText;
};

}  // namespace Vaziza::UI
