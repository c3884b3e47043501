/*
 * Declares the list of likes, which is made through one of two factories and not bound again
 * afterwards.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class Comment;
class UserPost;
}

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UILabel;

// Who likes a post, or a comment.
class UIPostLikes : public UIView {
  VIEW(UIPostLikes)

 public:
  static Ref<UIPostLikes> Instantiate(const UserPost& post);
  static Ref<UIPostLikes> Instantiate(const Comment& comment);

 protected:
  void OnDisplayBegin() override;

 private:
  // Without a commentId the likes are those of the post itself. The count serves the title alone.
  void SetUp(std::string postId, std::optional<std::string> commentId, int count);

  BIND(UILabel, _title);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
