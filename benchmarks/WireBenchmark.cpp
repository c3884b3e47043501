/*
 * Times the client's way of reading a large answer, without any network. A timeline of 50 posts is
 * built once, with authors, outfits and comments, and wrapped in a server message as it would
 * arrive. One benchmark opens this message again and again; the other opens it once and then walks
 * through the fields that a list of posts needs. The writers must fill each field that the walk
 * reads, because it checks no pointer for null.
 */
#include <benchmark/benchmark.h>

#include "net/Envelope.h"

namespace Vaziza {

namespace {

namespace socket = fbs::networking::socket;
namespace feed = fbs::feed;

flatbuffers::Offset<fbs::user::UserStatus> WriteAuthor(WireBuilder& builder, int number) {
  std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> clothes;
  for (int i = 0; i < 14; ++i) {
    // Leaves a hundred numbers to an author, so the 14 pieces do not share ids with those of
    // others: author 3 gets 300 to 313.
    auto id = builder.Text(fmt::format("5f3c1a9be4b0c2d1a7{:06}", number * 100 + i));
    clothes.push_back(fbs::clothing::CreateClothingEntity(builder, id, 0, i % 8));
  }
  auto outfit = fbs::clothing::CreateClothingEntityList(builder, builder->CreateVector(clothes));
  auto id = builder.Text(fmt::format("61aa0c7d3f2b4e5c88{:06}", number));
  auto name = builder.Text(fmt::format("user{}", number));
  // Clothes, id and name are written before this point, because FlatBuffers forbids strings,
  // vectors and other tables while one is open.
  fbs::user::UserBuilder user(builder);
  user.add_id(id);
  user.add_username(name);
  // Points to the same string as the username, which is thus stored once.
  user.add_display_name(name);
  user.add_outfit(outfit);
  auto table = user.Finish();
  return fbs::user::CreateUserStatus(builder, table);
}

flatbuffers::Offset<feed::Post> WritePost(WireBuilder& builder, int number) {
  std::vector<flatbuffers::Offset<feed::Comment>> comments;
  for (int i = 0; i < 3; ++i) {
    comments.push_back(feed::CreateComment(builder, builder.Text("62bb1d8e4a3c5f6d99000001"),
                                           builder.Text("What a lovely outfit, where is it from?"),
                                           builder.Text("61aa0c7d3f2b4e5c88000002"), builder.Text("friend"), false, i));
  }
  auto allComments = builder->CreateVector(comments);
  auto author = WriteAuthor(builder, number);
  auto id = builder.Text(fmt::format("63cc2e9f5b4d607eaa{:06}", number));
  auto caption = builder.Text("Meet me at the fountain #friday #looks");
  auto media = builder.Text(fmt::format("https://media.example/posts/{}/photo.webp", number));
  auto thumbnail = builder.Text(fmt::format("https://media.example/posts/{}/thumbnail.webp", number));
  feed::PostBuilder post(builder);
  post.add_id(id);
  post.add_type(feed::PostType::Photo);
  post.add_caption(caption);
  post.add_author(author);
  post.add_comments(allComments);
  post.add_num_likes(number * 3);
  post.add_media_url(media);
  post.add_thumbnail_url(thumbnail);
  return post.Finish();
}

const std::string& Timeline() {
  // Built at the first call and kept until the program ends, so the returned reference stays valid
  // and later calls cost next to nothing.
  static const auto frame = [] {
    WireBuilder content;
    std::vector<flatbuffers::Offset<feed::Post>> posts;
    for (int i = 0; i < 50; ++i) posts.push_back(WritePost(content, i));
    auto response = socket::feed::CreateGetTimelineResponse(content, content->CreateVector(posts));
    auto root = CreateServerContent(content, socket::feed::AnyServerContent::GetTimelineResponse, response.Union());
    // The content becomes a finished buffer of its own, which the outer message carries as plain
    // bytes. A reader has to open two buffers, one inside the other.
    auto bytes = std::move(content).Finish(root);
    WireBuilder builder;
    auto payload = builder.Bytes(bytes);
    auto message = CreateServerMessage(builder, builder.Text("64dd3fa06c5e718fbb000001"),
                                       socket::ServerServiceType::Feed, payload);
    return std::move(builder).Finish(message);
  }();
  return frame;
}

// What a list of posts reads of each.
size_t ReadPosts(const socket::feed::GetTimelineResponse& timeline) {
  // The sum has no meaning of its own. It depends on the fields read, so the compiler cannot drop
  // the reads once the result is used.
  size_t sum = 0;
  for (auto* post : *timeline.posts()) {
    auto* author = post->author()->user();
    sum += post->id()->size() + post->caption()->size() + post->media_url()->size() + post->num_likes();
    sum += author->id()->size() + author->username()->size();
    for (auto* item : *author->outfit()->entities()) sum += item->descriptor_id()->size() + item->active_palette();
    for (auto* comment : *post->comments()) sum += comment->content()->size();
  }
  return sum;
}

void VerifyTimeline(benchmark::State& state) {
  // Fetched before the loop, so that building the timeline is not timed.
  auto& frame = Timeline();
  for (auto _ : state) benchmark::DoNotOptimize(ReadMessage(frame));
  state.SetBytesProcessed(state.iterations() * frame.size());
}
BENCHMARK(VerifyTimeline)->Unit(benchmark::kMicrosecond);

void ReadTimeline(benchmark::State& state) {
  // The message is opened once, outside the loop, which leaves just the access to the fields to be
  // timed.
  auto timeline = ReadMessage(Timeline()).As<socket::feed::GetTimelineResponse>();
  for (auto _ : state) benchmark::DoNotOptimize(ReadPosts(*timeline));
}
BENCHMARK(ReadTimeline)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace Vaziza
