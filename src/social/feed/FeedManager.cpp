/*
 * Reads posts and comments out of server answers and events, and keeps one shared object for each
 * id. TakeIn updates an object that is known or makes a new one, and notes the known ones;
 * Announce signals those once everything has been read. Lists of posts and comments are asked for
 * by the last id seen or by a page number, and what comes back tells where to go on. The maps hold
 * weak references, so an object lives only as long as somebody else holds it.
 */
#include "social/feed/FeedManager.h"

#include "core/signals/AppSignals.h"
#include "core/signals/FeedSignals.h"
#include "engine/DataAsset.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "net/Envelope.h"
#include "net/WireRead.h"
#include "social/Settings.h"

namespace Vaziza {

MODULE_CLASS(FeedManager)

namespace feed = fbs::networking::socket::feed;
using flatbuffers::GetString;

namespace {

// An entry whose object is gone is removed when it is asked for, and the caller gets null as if it
// had never been there.
template <class T>
Ref<T> Find(std::unordered_map<std::string, Weak<T>>& all, const std::string& id) {
  auto found = all.find(id);
  if (found == all.end()) return nullptr;
  auto alive = found->second.lock();
  if (!alive) all.erase(found);
  return alive;
}

// Signals each object once, even if a list names it twice: of a, b, a the last is found before its
// own place and skipped. The vector holds the objects, so they outlive the signals.
template <class S, class T>
void Announce(const std::vector<Ref<T>>& known) {
  for (size_t i = 0; i < known.size(); ++i) {
    if (std::find(known.begin(), known.begin() + i, known[i]) == known.begin() + i) Signal::Dispatch(S{known[i]});
  }
}

flatbuffers::Offset<fbs::feed::PostFilter> WriteFilter(WireBuilder& builder, std::optional<PostType> type) {
  // Offset 0 leaves the filter out of the request.
  if (!type) return 0;
  return fbs::feed::CreatePostFilter(builder, *type, true);
}

// The id from which the next page goes on. A missing list and an empty one both give an empty
// text.
std::string LastIdOf(const auto* records) {
  return records && records->size() > 0 ? GetString(records->Get(records->size() - 1)->id()) : std::string();
}

}  // namespace

// The wish for a like carries its object, but that for a save comes with an id only. So the sender
// of saves alone needs this manager, to find the post.
FeedManager::FeedManager()
    : _likes([](Text, LikeWish wish) { return SendLike(std::move(wish)); }),
      _saves([this](Text postId, SaveWish wish) { return SendSave(std::move(postId), wish); }),
      _commentLikes([](Text, CommentWish wish) { return SendCommentLike(std::move(wish)); }) {}

void FeedManager::ReadFields(Engine::DataReader& fields) { FIELDS(_backgroundColors); }

Task<> FeedManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<ServerMessage<feed::NewFeedNotificationEvent>>(
      [this](auto& message) { OnNotification(*message.Content); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (!end.UserLeft()) return;  // the next one likes others
    // Whoever still holds an old object keeps it, but the next record with its id makes a fresh
    // one. The unanswered attempt goes too, or the next user's could be matched with it.
    _posts.clear();
    _comments.clear();
    _unanswered.reset();
    _created.clear();
  });
  co_return;
}

// --- The one object for each

Ref<Post> FeedManager::FindPost(const std::string& id) { return Find(_posts, id); }
Ref<Comment> FeedManager::FindComment(const std::string& id) { return Find(_comments, id); }

// A new post is not added to known: nobody can have shown it yet, so nobody has to hear of a
// change.
Ref<Post> FeedManager::TakeIn(const fbs::feed::Post& record, std::vector<Ref<Post>>& known) {
  if (auto post = FindPost(GetString(record.id()))) {
    post->Update(record);
    return known.emplace_back(std::move(post));
  }
  auto post = Post::Read(record);
  // Only a weak reference is stored. The returned one keeps the post alive, so the caller has to
  // hold on to it.
  _posts[post->Id] = post;
  return post;
}

Ref<Post> FeedManager::GetPost(const fbs::feed::Post& record) {
  std::vector<Ref<Post>> known;
  auto post = TakeIn(record, known);
  Announce<Signals::PostUpdated>(known);
  return post;
}

// Silent reading updates the known posts all the same and only sends no PostUpdated.
std::vector<Ref<Post>> FeedManager::GetPosts(const PostRecords* records, bool isSilent) {
  std::vector<Ref<Post>> known;
  auto posts = ReadAll(records, [&](auto& record) { return TakeIn(record, known); });
  // After the whole list, so that a listener finds all its posts up to date and not just the first
  // few.
  if (!isSilent) Announce<Signals::PostUpdated>(known);
  return posts;
}

Ref<Comment> FeedManager::TakeIn(const fbs::feed::Comment& record, Ref<Post> post, std::vector<Ref<Comment>>& known) {
  const auto id = GetString(record.id());
  // Comments without an id would otherwise share one entry, and each would overwrite the one
  // before.
  if (id.empty()) throw WireError("A comment has no id");
  auto comment = FindComment(id);
  if (comment) known.push_back(comment);
  else _comments[id] = comment = std::make_shared<Comment>(id);
  comment->Update(record, std::move(post));
  return comment;
}

Ref<Comment> FeedManager::GetComment(const fbs::feed::Comment& record, Ref<Post> post) {
  std::vector<Ref<Comment>> known;
  auto comment = TakeIn(record, std::move(post), known);
  Announce<Signals::CommentUpdated>(known);
  return comment;
}

void FeedManager::OnNotification(const feed::NewFeedNotificationEvent& event) {
  // Without a toast the whole event is dropped, so its post and comment are not taken in either.
  if (!event.toast()) return;
  auto sender = User::Get(event.sender());
  auto post = event.post() ? GetPost(*event.post()) : nullptr;
  // The post is copied here and not moved, because the signal below still needs it.
  auto comment = event.comment() ? GetComment(*event.comment(), post) : nullptr;
  Signal::Dispatch(Signals::FeedNotification{std::move(sender), std::move(post), std::move(comment), event.type()});
}

// --- Lists

PostPage FeedManager::ReadPage(const PostRecords* records, std::optional<bool> hasMore, bool isSilent) {
  // If the servers do not say whether more follows, a page with posts is taken to have a next one.
  // After a page of 20 posts HasMore is true, and only the empty page that comes after the last
  // one makes it false.
  auto last = LastIdOf(records);
  return {GetPosts(records, isSilent), hasMore.value_or(!last.empty()), last};
}

Task<Timeline> FeedManager::GetTimelineAsync(OptionalText lastPostId, int page) {
  WireBuilder builder;
  auto request = feed::CreateGetTimelineRequest(builder, builder.Text(lastPostId), page);
  auto answer = co_await AskServer<feed::GetTimelineResponse>(std::move(builder), request);
  Timeline timeline{ReadPage(answer->posts())};
  // The bar can be missing; the timeline then keeps its defaults for these fields.
  if (auto* bar = answer->announcement_bar()) {
    timeline.LatestType = bar->latest_type();
    timeline.LatestTitle = GetString(bar->latest_title());
    timeline.UnreadCount = bar->unread_count();
  }
  co_return timeline;
}

Task<PostPage> FeedManager::GetFeedExplorePostsAsync(OptionalText lastPostId) {
  WireBuilder builder;
  auto request = feed::CreateGetExplorePostsRequest(builder, builder.Text(lastPostId));
  // The records lie in the answer, a temporary that lasts to the end of the statement and so until
  // ReadPage is done with them.
  co_return ReadPage((co_await AskServer<feed::GetExplorePostsResponse>(std::move(builder), request))->posts());
}

Task<PostPage> FeedManager::GetCuratedPostsAsync(OptionalText startingPostId, OptionalText lastSeenPostId,
                                                 CuratedFeedType type) {
  WireBuilder builder;
  const auto start = builder.Text(startingPostId), last = builder.Text(lastSeenPostId);
  auto request = feed::CreateGetCuratedPostsRequest(builder, type, start, last);
  co_return ReadPage((co_await AskServer<feed::GetCuratedPostsResponse>(std::move(builder), request))->posts());
}

Task<PostPage> FeedManager::GetLooksWithItemAsync(Ref<const GameItem> item, ItemPostsMode mode,
                                                  OptionalText lastPostId) {
  WireBuilder builder;
  const auto shown = item->Serialize(builder);
  auto request = feed::CreateGetPostsWithItemRequest(builder, shown, mode, builder.Text(lastPostId));
  auto answer = co_await AskServer<feed::GetPostsWithItemResponse>(std::move(builder), request);
  // Here the answer itself says whether more follows, so a page with posts can also be the last.
  co_return ReadPage(answer->posts(), answer->has_more());
}

Task<PostPage> FeedManager::GetSavedPostsAsync(OptionalText lastPostId) {
  WireBuilder builder;
  auto request = feed::CreateGetSavedPostsRequest(builder, builder.Text(lastPostId));
  auto answer = co_await AskServer<feed::GetSavedPostsResponse>(std::move(builder), request);
  co_return ReadPage(answer->posts(), answer->has_more());
}

Task<PostPage> FeedManager::GetUserPostsAsync(Text userId, OptionalText lastPostId, std::optional<PostType> type,
                                              bool isSilent) {
  WireBuilder builder;
  const auto user = builder.Text(userId), last = builder.Text(lastPostId);
  const auto filter = WriteFilter(builder, type);
  // The setting is read for each request, so a change of it shows from the next page on.
  auto request = feed::CreateGetPostsRequest(builder, user, last, 0, Settings::ShowDeletedPosts.Get(), filter);
  auto answer = co_await AskServer<feed::GetPostsResponse>(std::move(builder), request);
  co_return ReadPage(answer->posts(), answer->has_more(), isSilent);
}

Task<HashtagPosts> FeedManager::GetTaggedPostsAsync(Text hashtag, int page, std::optional<PostType> type) {
  WireBuilder builder;
  const auto tag = builder.Text(hashtag);
  auto request = feed::CreateGetTaggedPostsRequest(builder, tag, page, WriteFilter(builder, type));
  auto answer = co_await AskServer<feed::GetTaggedPostsResponse>(std::move(builder), request);
  // A post in both lists is one object. The recent ones find it known already, so it is announced
  // as updated even if the top ones have only just made it.
  co_return HashtagPosts{GetPosts(answer->top_posts()), ReadPage(answer->recent_posts())};
}

Task<HashtagSearchResult> FeedManager::SearchHashtagsAsync(OptionalText query, bool forRoom, int page) {
  WireBuilder builder;
  auto request = feed::CreateSearchTagsRequest(builder, builder.Text(query), forRoom, page);
  auto answer = co_await AskServer<feed::SearchTagsResponse>(std::move(builder), request);
  co_return HashtagSearchResult{ReadAll(answer->result(), HashtagInfo::Read),
                                ReadAll(answer->suggested(), HashtagInfo::Read), answer->has_more()};
}

// Every comment read here is given the post it was asked for, so that it can name it when it is
// liked or deleted.
Task<CommentPage> FeedManager::GetCommentsAsync(Ref<Post> post, OptionalText lastCommentId, bool newestFirst) {
  WireBuilder builder;
  const auto id = builder.Text(post->Id), last = builder.Text(lastCommentId);
  auto request = feed::CreateGetCommentsRequest(builder, id, last, newestFirst);
  auto answer = co_await AskServer<feed::GetCommentsResponse>(std::move(builder), request);
  const auto authors = User::GetAll(answer->members());  // held until the comments hold them
  std::vector<Ref<Comment>> known;
  CommentPage page{ReadAll(answer->comments(), [&](auto& record) { return TakeIn(record, post, known); }),
                   answer->has_more(), LastIdOf(answer->comments())};
  if (page.LastId.empty()) page.HasMore = false;  // there is nothing to go on from
  Announce<Signals::CommentUpdated>(known);
  co_return page;
}

Task<std::vector<UserStatus>> FeedManager::GetLikesAsync(Text postId, OptionalText commentId, OptionalText lastUserId) {
  WireBuilder builder;
  const auto post = builder.Text(postId), comment = builder.Text(commentId), last = builder.Text(lastUserId);
  auto request = feed::CreateGetLikesRequest(builder, post, comment, last);
  auto answer = co_await AskServer<feed::GetLikesResponse>(std::move(builder), request);
  co_return ReadAll(answer->likers(), UserStatus::Read);
}

Task<std::vector<Announcement>> FeedManager::GetAnnouncementsAsync() {
  WireBuilder builder;
  auto request = feed::CreateGetAnnouncementListRequest(builder);
  auto answer = co_await AskServer<feed::GetAnnouncementListResponse>(std::move(builder), request);
  co_return ReadAll(answer->announcement_list(), Announcement::Read);
}

// Null if the answer has no post. One that is known already is updated and announced, and the same
// object comes back.
Task<Ref<Post>> FeedManager::GetPostAsync(Text postId) {
  WireBuilder builder;
  auto request = feed::CreateGetPostRequest(builder, builder.Text(postId));
  auto answer = co_await AskServer<feed::GetPostResponse>(std::move(builder), request);
  co_return answer->post() ? GetPost(*answer->post()) : nullptr;
}

}  // namespace Vaziza
