#pragma once

namespace Vaziza {

class Post;

// The posts of the feed.
class IPosts {
 public:
  virtual ~IPosts() = default;
  virtual Ref<Post> GetPost(const fbs::feed::Post& record) = 0;  // the one object for that post, as it is now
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
std::vector<Ref<Post>> ReadPosts(const flatbuffers::Vector<flatbuffers::Offset<fbs::feed::Post>>* records);

}  // namespace Vaziza
