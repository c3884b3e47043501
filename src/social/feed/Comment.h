#pragma once

namespace Vaziza {

class Post;
class User;

// What somebody has to say about a post. As with posts, there is one object for each; Signals::CommentUpdated tells
// that it is another. Main thread.
class Comment {
 public:
  explicit Comment(std::string id);
  Comment(const Comment&) = delete;

  const std::string Id;
  const Clock::Utc Time;  // of its creation
  std::string Content, AuthorId, AuthorName, Language;
  Ref<User> Author;  // none: nobody has met them
  Ref<Vaziza::Post> Post;
  bool Liked = false, IsPinned = false;
  int32_t NumLikes = 0;

  std::string PostId() const;
  void Update(const fbs::feed::Comment& record, Ref<Vaziza::Post> post);  // none: the one that is known
  void UpdateLiked(bool liked);
};

}  // namespace Vaziza
