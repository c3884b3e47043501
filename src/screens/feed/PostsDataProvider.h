#pragma once
#include "screens/feed/posts/UIPostCells.h"
#include "social/feed/FeedRecords.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

namespace Vaziza::UI {

class UICollection;

// Any list of posts. Posts that are deleted leave it, and one that is pinned comes first.
//
//   auto provider = std::make_shared<PostsDataProvider>([userId](auto page) {
//     return Module::Get<FeedManager>().GetUserPostsAsync(userId, page.LastId);
//   });
//
// The function may be called after the view that made it has gone: lists that were opened from that one share its posts
// and go on with them. What it needs it holds itself.
class PostsDataProvider : public UICollectionSkeletonAsyncProvider<FeedItem> {
 public:
  struct NextPage {
    int Index = 0;
    std::optional<std::string> LastId{};  // none: the first page
  };
  using Fetch = std::function<Task<PostPage>(NextPage page)>;

  explicit PostsDataProvider(Fetch fetch);
  explicit PostsDataProvider(const PostsDataProvider& other);  // shares its posts

  // The user is somewhere in the middle of it: who comes back, or gets a connection again, stays there.
  bool IsBeingRead(const UICollection& list) const;

  std::vector<Ref<Post>> Posts() const;  // that are loaded
  Fetch Onward() const;                  // these, then the pages that follow: for a list of some of them

  // What cells are made for them; by default those of the feed.
  PostList List{};

 protected:
  std::string IdOf(const FeedItem& item) const override { return item && item->Post ? item->Post->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int index) override;
  int TypeForCellAtIndex(int index) override;
  void Bind(UIView& cell, int index) override;
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIFeedSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 3; }
  Task<Result> FetchPageAsync(PageRequest page) override;
  bool IsNewPost(int index) const;  // the place of one
  Ref<UIView> NewPostCell() const;

 private:
  void Listen();
  void MoveIfPinned(const Ref<Post>& post);

  const Fetch _fetch;
  std::string _readerId;  // for whom they were loaded
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
