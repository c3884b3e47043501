/*
 * Copies a server record into a comment and keeps its like count in step with whether the local
 * user likes it.
 */
#include "social/feed/Comment.h"

#include "core/ObjectId.h"
#include "social/WrittenText.h"
#include "social/feed/Post.h"

namespace Vaziza {

using flatbuffers::GetString;

Comment::Comment(std::string id) : Id(std::move(id)), Time(ObjectId::FromText(Id).CreationTime()) {}

std::string Comment::PostId() const { return Post ? Post->Id : std::string(); }

void Comment::Update(const fbs::feed::Comment& record, Ref<Vaziza::Post> post) {
  Content = WrittenText(record.content());
  AuthorId = GetString(record.author_id());
  AuthorName = GetString(record.author_name());
  Language = GetString(record.language());
  Liked = record.liked();
  NumLikes = record.num_likes();
  IsPinned = record.is_pinned();
  // Somebody unknown leaves the author from before in place.
  if (auto author = User::Find(AuthorId)) Author = std::move(author);
  if (post) Post = std::move(post);
}

void Comment::UpdateLiked(bool liked) {
  // Told the same twice, the count moves only once: 4 likes become 5, and stay 5.
  if (std::exchange(Liked, liked) != liked) NumLikes = CountOn(NumLikes, liked ? 1 : -1);
}

}  // namespace Vaziza
