#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class PostsDataProvider;
class UICollectionCells;

// The posts of another list, in full, from one of them on.
class UIFeedPostBrowser : public UINavigationView, public INarrowPage {
  VIEW(UIFeedPostBrowser)

 public:
  static Ref<UIFeedPostBrowser> Instantiate(const PostsDataProvider& list, const std::string& firstPostId);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _postCells);
};

}  // namespace Vaziza::UI
