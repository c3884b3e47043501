#include "social/IPosts.h"

#include "net/WireRead.h"

namespace Vaziza {

Ref<Post> ReadPost(const fbs::feed::Post& record) {
  auto* posts = Module::TryGet<IPosts>();
  return posts ? posts->GetPost(record) : nullptr;
}

std::vector<Ref<Post>> ReadPosts(const flatbuffers::Vector<flatbuffers::Offset<fbs::feed::Post>>* records) {
  if (!Module::TryGet<IPosts>()) return {};
  return ReadAll(records, ReadPost);
}

}  // namespace Vaziza
