/*
 * Checks how the feed keeps one object for each post, settles quick changes of a like, cuts long
 * texts, and avoids posting or commenting twice when an answer is lost. The fixture answers
 * timeline requests from its page, which a test fills before asking, and the modules load before
 * the session begins. Tests about lost answers count in the handler what the server really made
 * and compare that with what the caller was told. The last test needs no server and works on post
 * records alone.
 */
#include "core/signals/FeedSignals.h"
#include "net/NetworkExceptions.h"
#include "net/SessionFixture.h"
#include "social/User.h"
#include "social/Settings.h"
#include "social/feed/FeedManager.h"
#include "support/LoadedModules.h"

namespace Vaziza {

namespace {

namespace feed = fbs::networking::socket::feed;
using Loopback::Call;

struct Sent {
  std::string id, text;
  PostType type = PostType::Text;
};

flatbuffers::Offset<fbs::feed::Post> Write(flatbuffers::FlatBufferBuilder& out, const Sent& post) {
  const auto id = out.CreateString(post.id), text = out.CreateString(post.text);
  fbs::feed::PostBuilder record(out);
  // An empty id is left out altogether, which makes a record that cannot be named.
  if (!post.id.empty()) record.add_id(id);
  // FlatBuffers wants strings finished before a table begins, hence the two at the top. The type
  // is written as given, so a number outside the enum can be sent too.
  record.add_type(post.type);
  record.add_text(text);
  record.add_num_likes(1);
  return record.Finish();
}

constexpr const char *First = "6590f0a10000000000000001", *Second = "6590f0a10000000000000002",
                     *Last = "6590f0a10000000000000003";

class FeedTest : public SessionFixture {
 protected:
  FeedTest() {
    server.Answer([this](Call& call, const feed::GetTimelineRequest&) {
      std::vector<flatbuffers::Offset<fbs::feed::Post>> posts;
      // The page is read when a request arrives, so a test can change it between two requests.
      for (auto& each : page) posts.push_back(Write(call.out, each));
      return feed::CreateGetTimelineResponse(call.out, call.out.CreateVector(posts));
    });
    Begin();
  }
  std::vector<Sent> page;
  // Member initialisers run before the constructor's body: the modules are loaded, and the manager
  // below can be found, before the handler is set and the session begins.
  LoadedModules<FeedManager> modules{frames};
  FeedManager& manager = *FeedManager::Instance();
};

}  // namespace

TEST_F(FeedTest, ThereIsOneObjectForEachPost) {
  modules.Do([&]() -> Task<> {
    // The second record has no id and the third has the type 99, so the two posts that remain are
    // First and Last.
    page = {{First, "before"}, {"", "nobody can name it"}, {Second, "", PostType(99)}, {Last, "last"}};
    const auto timeline = co_await manager.GetTimelineAsync({}, 0);
    EXPECT_EQ(timeline.Posts.size(), 2u);  // what cannot be read is left out, and the next page begins after all of them
    EXPECT_EQ(timeline.LastId, Last);
    EXPECT_TRUE(timeline.HasMore);

    std::vector<std::string> updated;
    const auto listening = Signal::AddListener<Signals::PostUpdated>([&](auto& signal) {
      updated.push_back(signal.Post->Id);
      EXPECT_EQ(As<TextPost>(manager.FindPost(First))->Text, "after");  // all of the page has been read
    });
    // Last and First are known already and are signalled once each, in the order of the page,
    // though First stands there twice. Second couldn't be read before, so it is new and brings no
    // signal.
    page = {{Last, "last"}, {First, "after"}, {First, "after"}, {Second, "new"}};
    const auto again = co_await manager.GetTimelineAsync({}, 0);
    // Both are references, so this compares the objects themselves: First is still the one from
    // the earlier page.
    EXPECT_EQ(again.Posts[1], timeline.Posts[0]);
    EXPECT_EQ(updated, (std::vector<std::string>{Last, First}));
  });
}

TEST_F(FeedTest, TheLatestWishAboutALikeCounts) {
  std::vector<bool> asked;
  server.Answer([&](Call& call, const feed::LikePostRequest& request) {
    asked.push_back(request.liked());
    return feed::CreateLikePostResponse(call.out);
  });
  modules.Do([&]() -> Task<> {
    page = {{First, "hello"}};
    const auto post = As<UserPost>((co_await manager.GetTimelineAsync({}, 0)).Posts.front());
    constexpr auto context = fbs::feed::ScreenContext::Timeline;
    std::vector<Task<>> taps;
    // Three taps follow one another without waiting. The wish is true at once, while Liked stays
    // false until an answer has come.
    for (bool liked : {true, false, true}) taps.push_back(manager.LikePostAsync(post, liked, context));
    EXPECT_TRUE(manager.WantsToLike(*post));
    EXPECT_FALSE(post->Liked);
    co_await std::move(taps.back());
    EXPECT_TRUE(post->Liked);
    // Write gives every post one like, and the user's own makes two, however many taps there were.
    EXPECT_EQ(post->LikeCount, 2);
    const auto count = asked.size();
    co_await manager.LikePostAsync(post, true, context);
    EXPECT_EQ(asked.size(), count);  // there is nothing to tell
  });
  ASSERT_FALSE(asked.empty());
  // How many requests the three taps need is left open; the last one has to carry the latest wish.
  EXPECT_TRUE(asked.back());
}

TEST_F(FeedTest, TextsWithoutEndAreCutBetweenCharacters) {
  modules.Do([&]() -> Task<> {
    // One byte and then characters of two bytes each: a cut at exactly 20,000 bytes would keep 1 +
    // 19,999 and split a character, so a correct text is at least one byte shorter.
    std::string endless = "a";
    while (endless.size() < 1'000'000) endless += "\u00e9";
    page = {{First, endless}, {Second, std::string(15'000, 'b')}};
    const auto posts = (co_await manager.GetTimelineAsync({}, 0)).Posts;
    const auto& text = As<TextPost>(posts.at(0))->Text;
    EXPECT_LE(text.size(), 20'000u);
    EXPECT_TRUE(text.ends_with("\u00e9"));
    EXPECT_EQ(As<TextPost>(posts.at(1))->Text.size(), 15'000u);
  });
}

TEST_F(FeedTest, WhoGotNoAnswerDoesNotPostTwice) {
  std::atomic<int> made = 0;
  const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow()).time_since_epoch().count();
  // An id is eight hex digits of seconds and sixteen more digits. With the present time in it, the
  // post looks as if it had just been made.
  const Sent post{fmt::format("{:08x}{:016x}", now, 1), "hello"};
  server.Answer([&](Call& call, const feed::CreatePostRequestV2&) {
    ++made;
    return feed::CreateCreatePostResponse(call.out, Write(call.out, post));
  });
  server.Answer([&](Call& call, const feed::GetPostsRequest&) {
    const std::vector all{Write(call.out, post)};
    return feed::CreateGetPostsResponse(call.out, call.out.CreateVector(all));
  });
  User::SetLocal(User::Get("me", "me"));
  std::string log;
  auto write = [&]() -> Task<> {
    try {
      log += (co_await manager.CreateTextPostAsync("hello", Color::White(), {}))->Id;
    } catch (const NoAnswerException&) {
      log += "? ";
    }
  };
  // The first attempt makes the post, loses the answer and logs "? ". The second one gets the id
  // of that post, while the count stays at 1.
  LoseAnswer(write, made);
  modules.Do(write);
  EXPECT_EQ(log, "? " + post.id);
  EXPECT_EQ(made, 1);
  User::SetLocal(nullptr);
}

TEST_F(FeedTest, WhoGotNoAnswerDoesNotCommentTwice) {
  std::atomic<int> made = 0;
  const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Current().UtcNow()).time_since_epoch().count();
  const auto write = [&](Call& call) {
    const auto id = call.Text(fmt::format("{:08x}{:016x}", now, 1)), content = call.Text("hello"), author = call.Text("me");
    fbs::feed::CommentBuilder comment(call.out);
    comment.add_id(id);
    comment.add_content(content);
    comment.add_author_id(author);
    return comment.Finish();
  };
  server.Answer([&](Call& call, const feed::CreateCommentRequest&) {
    ++made;
    return feed::CreateCreateCommentResponse(call.out, write(call));
  });
  std::atomic<bool> refuses = true;
  server.Answer([&](Call& call, const feed::GetCommentsRequest&) {
    // As long as this refuses, nobody can look up whether the comment has arrived, so the caller
    // has to be told that there was no answer.
    if (refuses) throw Loopback::Refusal{"not now"};
    const std::vector all{write(call)};
    return feed::CreateGetCommentsResponse(call.out, call.out.CreateVector(all));
  });
  User::SetLocal(User::Get("me", "me"));
  flatbuffers::FlatBufferBuilder out;
  out.Finish(Write(out, {First, "a post"}));
  const auto post = manager.GetPost(*flatbuffers::GetRoot<fbs::feed::Post>(out.GetBufferPointer()));
  Ref<Comment> written;
  auto comment = [&]() -> Task<> {
    try {
      written = co_await manager.CreateCommentAsync(post, "hello", FeedManager::ScreenContext::None);
    } catch (const NoAnswerException&) {
    }
  };
  auto loseComment = [&] {
    made = 0;
    Loopback::Inject(server, "lose");
    const auto asking = Async::Run(comment);
    double longest = 31;  // for which one waits; what is asked next has its time
    EXPECT_TRUE(frames.RunUntil([&] {
      // Time moves only after the server has taken the comment, so the wait can't run out before
      // there is something to lose. Steps of 0.2 seconds pass the 31 seconds in about 155 checks.
      if (made > 0 && longest > 0) {
        frames.clock.Advance(0.2);
        longest -= 0.2;
      }
      return asking->IsCompleted();
    }));
  };
  Settings::SetDraft(FeedManager::CommentDraft(*post), "I w");
  loseComment();  // whoever waits hears so, though nobody can tell whether it is there
  EXPECT_FALSE(written);
  EXPECT_EQ(Settings::Draft(FeedManager::CommentDraft(*post)), "hello I w");
  refuses = false;
  // The count starts at 0 again. This time the lookup answers, so the caller gets the comment
  // although its own answer was lost, and it was sent once.
  loseComment();
  ASSERT_TRUE(written);
  EXPECT_EQ(written->Content, "hello");
  EXPECT_EQ(made, 1);

  std::string deleted;
  server.Answer([&](Call& call, const feed::DeleteCommentRequest& request) {
    deleted = request.comment_id()->str();
    return feed::CreateDeleteCommentResponse(call.out);
  });
  modules.Do([&] { return manager.DeleteCommentAsync(written); });
  EXPECT_EQ(deleted, written->Id);
  User::SetLocal(nullptr);
}

TEST(Posts, KeepWhatNewerRecordsLeaveOut) {
  flatbuffers::FlatBufferBuilder out;
  const auto id = out.CreateString(First), url = out.CreateString("a.png"), more = out.CreateString("b.png");
  const auto others = out.CreateVector(&more, 1);
  fbs::feed::PostBuilder record(out);
  record.add_id(id);
  record.add_type(PostType::Photo);
  record.add_media_url(url);
  record.add_carousel_media_urls(others);
  out.Finish(record.Finish());
  const auto post = As<MediaPost>(Post::Read(*flatbuffers::GetRoot<fbs::feed::Post>(out.GetBufferPointer())));
  // The single address comes first and those of the carousel follow.
  EXPECT_EQ(post->MediaUrls, (std::vector<std::string>{"a.png", "b.png"}));

  flatbuffers::FlatBufferBuilder newer;
  newer.Finish(Write(newer, {First, "", PostType::Photo}));
  // The newer record has no addresses at all, which means unchanged and not empty, so both stay.
  // Its one like is taken over.
  post->Update(*flatbuffers::GetRoot<fbs::feed::Post>(newer.GetBufferPointer()));
  EXPECT_EQ(post->MediaUrls.size(), 2u);
  EXPECT_EQ(post->LikeCount, 1);
  post->UpdateLiked(true);
  // Liking twice counts once: 1 becomes 2 and stays there.
  post->UpdateLiked(true);
  EXPECT_EQ(post->LikeCount, 2);
  // The count of comments stays within its type: 0 - 5 gives 0, and the greatest int32_t plus 1
  // remains the greatest.
  post->CountComments(-5);
  EXPECT_EQ(post->CommentCount, 0);
  post->CountComments(std::numeric_limits<int32_t>::max());
  post->CountComments(1);
  EXPECT_EQ(post->CommentCount, std::numeric_limits<int32_t>::max());
}

}  // namespace Vaziza
