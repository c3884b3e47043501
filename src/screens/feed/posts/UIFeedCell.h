#pragma once
#include "social/feed/Post.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

// A post in a list, with what the user has done to it there.
struct UIFeedPostDisplayItem {
  Ref<Vaziza::Post> Post;
  bool IsFull = false;      // all of it shows, not only what a list has room for
  bool IsExpanded = false;  // the user wanted to read on
};
using FeedItem = Ref<UIFeedPostDisplayItem>;

// The base of the cells of all lists of posts.
class UIFeedCell : public UIRecyclableCell {
  VIEW(UIFeedCell)

 public:
  virtual void BindItem(FeedItem /*item*/) {}

  // What a press on the post does in that list; false if it leaves that to the cell.
  std::function<bool(const Ref<Post>& post)> OnPress;
  void ForgetCallbacks() override;
};

// What is there before anybody knows what was written
class UIFeedSkeletonCell : public UIView {
  VIEW(UIFeedSkeletonCell)
};

}  // namespace Vaziza::UI
