#pragma once

namespace Vaziza {

class Post;

using PostRecords = flatbuffers::Vector<flatbuffers::Offset<fbs::feed::Post>>;

// The posts of the feed.
class IPosts {
 public:
  virtual ~IPosts() = default;
  virtual Ref<Post> GetPost(const fbs::feed::Post& record) = 0;  // the one object for that post, as it is now
  // None of those that cannot be read. Whoever listens hears of them when all are read, unless they come silently.
  virtual std::vector<Ref<Post>> GetPosts(const PostRecords* records, bool isSilent = false) = 0;
};

constexpr bool IsMediaType(fbs::feed::PostType type) {  // shows more than words
  using enum fbs::feed::PostType;
  return type == Photo || type == Video || type == InApp || type == Look;
}
constexpr bool IsUserType(fbs::feed::PostType type) {  // users write them
  return type == fbs::feed::PostType::Text || IsMediaType(type);
}

// Without a feed there are none.
Ref<Post> ReadPost(const fbs::feed::Post& record);
std::vector<Ref<Post>> ReadPosts(const PostRecords* records);

}  // namespace Vaziza
