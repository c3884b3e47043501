/*
 * Supplies lists with posts, page by page, through a fetch function that it is given.
 * FetchPageAsync wraps each post in a display item, for which the cell methods then choose and
 * fill a cell. Between loads, signals take out or move single items. A copy shares its items with
 * the original, while Onward lets another list start from what is loaded here.
 */
#include "screens/feed/PostsDataProvider.h"

#include "core/signals/FeedSignals.h"
#include "screens/feed/posts/UICreatePostCell.h"
#include "screens/people/BlockPrompt.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

// Marks the item that stands for the cell to write a post. IsNewPost knows it by this id alone, so
// no real post may have it.
constexpr auto NewPostId = "new";

PostsDataProvider::PostsDataProvider(Fetch fetch) : _fetch(std::move(fetch)) { Listen(); }

PostsDataProvider::PostsDataProvider(const PostsDataProvider& other)
    : UICollectionSkeletonAsyncProvider(other.Share()), List(other.List), _fetch(other._fetch) {
  // The listeners capture this, so the copy needs its own and cannot take over those of the other.
  Listen();
}

// Whoever shares the posts listens as well: the list that had them first may go.
void PostsDataProvider::Listen() {
  _listening.push_back(
      Signal::AddListener<Signals::PostDeleted>([this](auto& signal) { RemoveItem(signal.Post->Id); }));
  _listening.push_back(Signal::AddListener<Signals::PostNotInterestedSubmitted>(
      [this](auto& signal) { RemoveItem(signal.PostId); }));
  _listening.push_back(WhenUserBlocks([this](auto& blocked) {
    RemoveItems([&](auto& item) {
      const auto post = As<UserPost>(item->Post);
      return post && post->Author == blocked;
    });
  }));
  _listening.push_back(Signal::AddListener<Signals::PostPinned>([this](auto& signal) { MoveIfPinned(signal.Post); }));
}

void PostsDataProvider::MoveIfPinned(const Ref<Post>& post) {
  const int index = IndexOf(post->Id);
  const auto written = As<UserPost>(post);
  // An index of -1 means that the post is not in this list, and 0 that it is in front already. A
  // pinned post at 4 goes to 1 if the cell to write one is at 0, otherwise to 0. Unpinning moves
  // nothing.
  if (index > 0 && written && written->IsPinned) MoveItem(index, IsNewPost(0) ? 1 : 0);
}

Task<PostsDataProvider::Result> PostsDataProvider::FetchPageAsync(PageRequest page) {
  NextPage next{.Index = page.Index};
  if (page.Index > 0) next.LastId = page.Cursor;
  auto posts = co_await _fetch(std::move(next));
  // Whose posts these are, for IsBeingRead; empty if nobody is signed in.
  _readerId = User::Local() ? User::Local()->Id : "";
  std::vector<FeedItem> items;
  // Left out when no posts came, as this item alone would keep the list from being empty.
  if (List.CreatePost && page.Index == 0 && !posts.Posts.empty()) {
    items.push_back(std::make_shared<UIFeedPostDisplayItem>(std::make_shared<EmptyPost>(NewPostId)));
  }
  for (auto& post : posts.Posts) {
    // Where somebody reads on, they still do when the list is renewed.
    const int known = post->Id.empty() ? -1 : IndexOf(post->Id);
    // A known post keeps its display item and just gets the new data. One without an id cannot be
    // looked up, so it gets a new item.
    items.push_back(known < 0 ? std::make_shared<UIFeedPostDisplayItem>() : Items()[size_t(known)]);
    items.back()->Post = post;
  }
  co_return PrefetchResult(std::move(items), posts.HasMore, posts.LastId);
}

std::vector<Ref<Post>> PostsDataProvider::Posts() const {
  std::vector<Ref<Post>> posts;
  for (auto& item : Items()) posts.push_back(item->Post);
  return posts;
}

PostsDataProvider::Fetch PostsDataProvider::Onward() const {
  const PostPage loaded{Posts(), !IsDone(), Cursor()};
  return [loaded, fetch = _fetch, following = SharedState()->nextPageIndex](NextPage next) -> Task<PostPage> {
    if (next.Index == 0) co_return loaded;
    // If nextPageIndex is 3, page 0 is all that was loaded when Onward was called, and page 1
    // becomes 1 + 3 - 1 = 3, the next one to fetch.
    next.Index += following - 1;
    co_return co_await fetch(std::move(next));
  };
}

bool PostsDataProvider::IsBeingRead(const UICollection& list) const {
  const bool isTheirs = User::Local() && User::Local()->Id == _readerId;
  // In a list 800 high, 800 scrolled is not yet reading and 801 is. After a change of user it is
  // false, however far down the list stands.
  return isTheirs && !Items().empty() && list.ScrollView()->Value() > list.Layout().height;
}

bool PostsDataProvider::IsNewPost(int index) const { return Items()[size_t(index)]->Post->Id == NewPostId; }

Ref<UIView> PostsDataProvider::NewPostCell() const {
  auto cell = UIView::Instantiate<UICreatePostCell>();
  BindPress(*cell, List.CreatePost);
  return cell;
}

Ref<UIView> PostsDataProvider::AsyncCellForIndex(int index) {
  if (IsNewPost(index)) return NewPostCell();
  return InstantiatePostCell(*Items()[size_t(index)]->Post, List);
}

int PostsDataProvider::TypeForCellAtIndex(int index) {
  // The type -1 keeps the cell to write a post apart from those that show one.
  return IsNewPost(index) ? -1 : PostCellTypeOf(*Items()[size_t(index)]->Post);
}

void PostsDataProvider::Bind(UIView& cell, int index) {
  // A cell that is no UIFeedCell gives null here and stays as it was made.
  if (auto* postCell = dynamic_cast<UIFeedCell*>(&cell)) postCell->BindItem(Items()[size_t(index)]);
}

}  // namespace Vaziza::UI
