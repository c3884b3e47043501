#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class UserPost;
}

namespace Vaziza::UI {

class UICollectionCells;

// A page with one post. It goes with the post.
class UIPostFull : public UINavigationView, public INarrowPage {
  VIEW(UIPostFull)

 public:
  static Ref<UIPostFull> Instantiate(Ref<UserPost> post, bool isAnnouncement = false);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _postCells);
  std::string _postId;
};

}  // namespace Vaziza::UI
