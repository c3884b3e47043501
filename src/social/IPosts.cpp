/*
 * Reads posts through the IPosts module if there is one; otherwise a single post is null and a
 * list is empty.
 */
#include "social/IPosts.h"

namespace Vaziza {

Ref<Post> ReadPost(const fbs::feed::Post& record) {
  auto* posts = Module::TryGet<IPosts>();
  return posts ? posts->GetPost(record) : nullptr;
}

std::vector<Ref<Post>> ReadPosts(const PostRecords* records) {
  auto* posts = Module::TryGet<IPosts>();
  return posts ? posts->GetPosts(records) : std::vector<Ref<Post>>();
}

}  // namespace Vaziza
