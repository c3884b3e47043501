#pragma once
#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/posts/UIPostThumbnailCell.h"

namespace Vaziza::UI {

// The same posts as small pictures. A press opens them one below the other, beginning with that one; what is loaded
// there is here too.
//
//   _cells->SetProvider(std::make_shared<PostGridProvider>(fetch, ScreenContext::Profile));
class PostGridProvider : public PostsDataProvider {
 public:
  PostGridProvider(Fetch fetch, fbs::feed::ScreenContext context, bool showPersonalStats = false);
  LocalizedString EmptyText = Strings::nothing_here_yet;
  UIPostThumbnailCell::Action OnLongClick;
  bool IsOfLooks = false;  // which open as such

 private:
  Ref<UIView> AsyncCellForIndex(int index) override;
  int TypeForCellAtIndex(int index) override { return IsNewPost(index) ? 1 : 0; }
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override;
  int NumberOfSkeletonCells() override { return 12; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(EmptyText); }
  void Open(const Post& post) const;

  const bool _showPersonalStats;
};

}  // namespace Vaziza::UI
