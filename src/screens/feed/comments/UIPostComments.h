/*
 * Declares the comments view of a post, with its list, count and text field, and the placeholder
 * cell that its list shows while loading.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class Post;
class User;
}

namespace Vaziza::UI {

class UIButton;
class UICollection;
class UICollectionCells;
class UILabel;
class UITextCommands;
class UITextField;
class UIUserSuggestions;
class UIUserThumbnail;

// What people said about a post, and a field to say something.
class UIPostComments : public UIView {
  VIEW(UIPostComments)

 public:
  using ScreenContext = fbs::feed::ScreenContext;

  // Gives the view its post and restores that post's draft; the list has no provider before this.
  void SetUp(Ref<Post> post, ScreenContext context);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void ShowCount();
  std::string DraftKey() const;
  std::string Text() const;  // as it is sent
  void Create();
  void Mention(const User& user);

  BIND(UILabel, _title);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
  BIND(UIUserThumbnail, _self);
  BIND(UITextField, _commentText);
  BIND(UIButton, _create);
  // This and _textCommands are made in Bind, attached to _commentText and disposed of in
  // OnDispose.
  Ref<UIUserSuggestions> _userSuggestions;
  Ref<UITextCommands> _textCommands;
  Ref<Post> _post;
  // Handed to FeedManager along with each comment that is created.
  ScreenContext _context = ScreenContext::None;
};

class UICommentSkeletonCell : public UIView {
  VIEW(UICommentSkeletonCell)
};

}  // namespace Vaziza::UI
