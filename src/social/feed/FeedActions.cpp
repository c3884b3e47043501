/*
 * Sends to the servers what the local user does with posts and comments. Each request is written
 * into a WireBuilder and awaited through AskServer; shared objects change and signals go out only
 * after the answer. Single changes run through _changes under a key made of an action and an id or
 * text, while likes and saves are wishes that pages can ask about meanwhile. Making a post or a
 * comment allows for a lost answer by searching for what may have been made, and _created keeps
 * that search from taking an earlier twin for it.
 */
#include <fmt/ranges.h>

#include "avatar/Pet.h"
#include "base/ColorExtensions.h"
#include "core/signals/FeedSignals.h"
#include "device/audio/AVManager.h"
#include "device/audio/Sounds.h"
#include "items/AskServer.h"
#include "items/ProfileBackground.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "rooms/directory/WorldProfile.h"
#include "social/DwellStat.h"
#include "social/Settings.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"

// What the local user does with the feed.
namespace Vaziza {

namespace feed = fbs::networking::socket::feed;

namespace {

std::vector<std::string> KeysOf(const std::vector<UploadLink>& links) {
  std::vector<std::string> keys;
  for (auto& link : links) keys.push_back(link.FileKey);
  return keys;
}

// Has to come before front() is used on the links. The callers are no coroutines, so the error
// leaves the call itself and does not wait for the task to be awaited.
void RequireLinks(const std::vector<UploadLink>& links) {
  if (links.empty()) throw Error("Links cannot be null or empty.");
}

void PlayLikeSound() {
  if (auto* sounds = AVManager::Instance()) sounds->PlaySound(Sounds::Like());
}

// Lets a like run on with nobody awaiting it. The closure has to be mutable: otherwise the
// captured task would be const and could not be moved into co_await.
void FollowLike(Task<> liking, std::function<void()> onEnd) {  // which counts already
  Async::Run([onEnd = std::move(onEnd), liking = std::move(liking)]() mutable -> Task<> {
    // A local of the coroutine, so it is destroyed when the like has succeeded and also when it
    // throws.
    const Connection end(onEnd);
    co_await std::move(liking);
  });
}

}  // namespace

// --- Making posts

// Whoever got no answer tries again. What was made all the same is not made twice.
Task<Ref<Post>> FeedManager::Create(Attempt attempt, WireBuilder builder,
                                    flatbuffers::Offset<feed::CreatePostRequestV2> request) {
  // A second try is known by its type, words and file keys, all three equal. One changed letter in
  // the caption makes it a new attempt, which is sent without a search.
  const bool isSecond = _unanswered && _unanswered->Type == attempt.Type && _unanswered->Words == attempt.Words &&
                        _unanswered->FileKeys == attempt.FileKeys;
  // The search gets a copy of the attempt, since the member can be reset while it waits. If the
  // search throws, nothing is sent.
  auto post = isSecond ? co_await FindCreated(*_unanswered) : nullptr;
  if (!post) {
    try {
      const auto answer = co_await AskServer<feed::CreatePostResponse>(std::move(builder), request);
      post = GetPost(Needed(answer->post()));
    } catch (const NoAnswerException&) {
      // After a second loss the first attempt stays, with its earlier time. Tried at 12:00 and
      // again at 12:05, a post made at 12:00 can still be found by the third try.
      if (!isSecond) _unanswered = std::move(attempt);
      throw;
    }
  }
  _unanswered.reset();
  // Remembered so that this one is not taken for a later post with the same words whose answer got
  // lost.
  _created.insert(post->Id);
  Signal::Dispatch(Signals::PostCreated{post});
  co_return post;
}

// Looks through one page of the local user's posts of that type for one with the attempt's words.
// The list is read silently, so no PostUpdated goes out for it. Null means that none was found,
// and Create then sends the request.
Task<Ref<Post>> FeedManager::FindCreated(Attempt attempt) {
  if (!User::Local()) co_return nullptr;
  const auto newest = co_await GetUserPostsAsync(User::Local()->Id, {}, attempt.Type, true);
  for (auto& post : newest.Posts) {
    const auto written = As<UserPost>(post);
    const auto text = As<TextPost>(post);
    // For an attempt at 12:00:00, a post stamped 11:59:10 still counts and one stamped 11:58:50
    // does not. What is not a UserPost fails here, so this has to be checked before the caption is
    // read.
    const bool isNewer = written && written->Time >= attempt.At - std::chrono::minutes(1);  // clocks differ
    if (isNewer && !_created.contains(post->Id) && (text ? text->Text : written->Caption) == attempt.Words) {
      co_return post;
    }
  }
  co_return nullptr;
}

Task<Ref<Post>> FeedManager::CreateTextPostAsync(Text text, Color color, Pose pose) {
  return _changes.Once("create " + text, [=, this] {
    WireBuilder builder;
    // FlatBuffers cannot build a string or a table inside another table, so the caption and the
    // pose are finished before the request's builder is opened.
    const auto caption = builder.Text(text);
    const auto stance = pose.Serialize(builder);
    feed::CreatePostRequestV2Builder request(builder);
    request.add_type(PostType::Text);
    request.add_caption(caption);
    request.add_bg_color(ToInt(color));
    request.add_pose(stance);
    // Create takes its arguments by value because it is a coroutine: it still waits when the
    // locals here are gone.
    return Create({PostType::Text, text}, std::move(builder), request.Finish());
  });
}

Task<Ref<Post>> FeedManager::CreateMediaPostAsync(NewMediaPost post) {
  RequireLinks(post.Links);
  return _changes.Once("create " + post.Links.front().FileKey, [post, this] {
    WireBuilder builder;
    const auto& address = post.RoomAddress;
    OptionalText codeName, roomId;
    if (address && address->IsCodeName()) codeName = address->Value;
    if (address && address->Type == RoomAddressType::RoomId) {
      // Of a world, the instance is named if there is one: with the value w1 and the instance i7
      // it is i7, and without an instance it is w1.
      roomId = address->IsWorld() && address->InstanceId ? *address->InstanceId : address->Value;
    }
    const auto caption = builder.Text(post.Caption), room = builder.Text(roomId), name = builder.Text(codeName);
    const auto world = builder.Text(post.WorldId);
    const auto keys = builder->CreateVectorOfStrings(KeysOf(post.Links));
    // Offset 0 makes FlatBuffers leave a field out. An empty list of users is therefore not sent
    // as an empty list but not at all, and clothes and pet are left out likewise when there is no
    // outfit.
    const auto visible =
        post.VisibleUserIds.empty() ? 0 : builder->CreateVectorOfStrings(post.VisibleUserIds);
    const auto clothes = post.Outfit ? post.Outfit->Serialize(builder) : 0;
    const auto pet = post.Outfit ? PetEntity::Serialize(post.Outfit->Pet(), builder) : 0;
    feed::CreatePostRequestV2Builder request(builder);
    request.add_type(post.Type);
    request.add_caption(caption);
    request.add_file_keys(keys);
    request.add_room_id(room);
    request.add_room_code_name(name);
    request.add_clothes(clothes);
    request.add_visible_user_ids(visible);
    request.add_pet(pet);
    request.add_world_id(world);
    // The keys are joined in their order: links a and b give "a b". The same files in another
    // order count as another attempt.
    return Create({post.Type, post.Caption, fmt::format("{}", fmt::join(KeysOf(post.Links), " "))}, std::move(builder),
                  request.Finish());
  });
}

Task<Ref<Post>> FeedManager::CreateLookPostAsync(NewLookPost post) {
  RequireLinks(post.Links);
  // Checked up front, because the background is dereferenced below without a further look.
  if (!post.Look.ProfileBackground) throw Error("A look needs a background.");
  return _changes.Once("create " + post.Links.front().FileKey, [post, this] {
    WireBuilder builder;
    const auto caption = builder.Text(post.Caption);
    const auto keys = builder->CreateVectorOfStrings(KeysOf(post.Links));
    const auto clothes = post.Look.Outfit.Serialize(builder);
    const auto pet = PetEntity::Serialize(post.Look.Outfit.Pet(), builder);
    const auto pose = post.Look.Pose ? post.Look.Pose->Serialize(builder) : 0;
    const auto background = post.Look.ProfileBackground->Serialize(builder);
    feed::CreatePostRequestV2Builder request(builder);
    request.add_type(PostType::Look);
    request.add_caption(caption);
    request.add_file_keys(keys);
    request.add_clothes(clothes);
    request.add_pose(pose);
    request.add_pet(pet);
    request.add_profile_background(background);
    request.add_is_ootd(post.IsOotd);
    request.add_hide_from_profile_posts(post.HideFromProfilePosts);
    // The first link's key marks the attempt here, the same one that the key for _changes is made
    // of.
    return Create({PostType::Look, post.Caption, post.Links.front().FileKey}, std::move(builder), request.Finish());
  });
}

// --- Changing them. One after the other: each sends the flag of the one before along.

Task<Ref<Post>> FeedManager::Update(Ref<UserPost> post, WriteEdit write, std::optional<bool> hideComments) {
  return _changes.InTurn("edit " + post->Id, [=, this]() -> Task<Ref<Post>> {
    WireBuilder builder;
    const auto id = builder.Text(post->Id);
    // Without a writer the offset is 0 and the request carries no edit, which is how
    // HideCommentsAsync changes the flag alone.
    const auto edit = write ? write(builder) : 0;
    // The flag is read when this edit has its turn, not when it was asked for, so it takes in what
    // the answer before brought into the same object. Edits of the text have to send it too, as
    // the request has a place for it either way.
    auto request = feed::CreateUpdatePostRequest(builder, id, hideComments.value_or(post->HideComments), edit);
    auto answer = co_await AskServer<feed::UpdatePostResponse>(std::move(builder), request);
    // A post in the answer goes through GetPost, which updates the shared object and announces it.
    // Otherwise the caller gets back the post it gave.
    co_return answer->post() ? GetPost(*answer->post()) : post;  // servers need not send it back
  });
}

Task<Ref<Post>> FeedManager::EditTextPostAsync(Ref<UserPost> post, Text text, std::optional<Color> color, Pose pose) {
  return Update(std::move(post), [=](WireBuilder& builder) {
    const auto caption = builder.Text(text);
    // The pose can be serialized among the arguments, since these are evaluated before
    // CreatePostEdit opens its table. No new colour goes out as 0.
    return feed::CreatePostEdit(builder, caption, color ? ToInt(*color) : 0, pose.Serialize(builder));
  });
}

Task<Ref<Post>> FeedManager::EditMediaPostAsync(Ref<UserPost> post, Text caption) {
  return Update(std::move(post),
                [=](WireBuilder& builder) { return feed::CreatePostEdit(builder, builder.Text(caption)); });
}

Task<Ref<Post>> FeedManager::UpdateLookPostAsync(Ref<UserPost> post, LookEdit edit) {
  return Update(std::move(post), [=](WireBuilder& builder) {
    const auto caption = builder.Text(edit.Caption);
    const auto pose = edit.Pose ? edit.Pose->Serialize(builder) : 0;
    const auto background = edit.Background ? edit.Background->Serialize(builder) : 0;
    // Without links this is an empty vector, not a missing field as with the pose and the
    // background.
    return feed::CreatePostEdit(builder, caption, 0, pose, background,
                                builder->CreateVectorOfStrings(KeysOf(edit.Links)));
  });
}

Task<Ref<Post>> FeedManager::HideCommentsAsync(Ref<UserPost> post, bool hide) {
  return Update(std::move(post), nullptr, hide);
}

Task<> FeedManager::DeletePostAsync(Ref<Post> post) {
  return _changes.Once("delete " + post->Id, [=, this]() -> Task<> {
    WireBuilder builder;
    auto request = feed::CreateDeletePostRequest(builder, builder.Text(post->Id));
    co_await AskServer<feed::DeletePostResponse>(std::move(builder), request);
    // The signal depends on the entry: a post that is no longer listed, for example because the
    // user has left meanwhile, is not announced here. The signal for worlds below does not depend
    // on it.
    if (_posts.erase(post->Id)) Signal::Dispatch(Signals::PostDeleted{post});
    auto written = As<UserPost>(post);
    if (written && written->World && !post->IsReview()) Signal::Dispatch(Signals::WorldPostDelete{post->Id});
  });
}

// --- Likes and the like

Task<> FeedManager::LikePostAsync(Ref<UserPost> post, bool liked, ScreenContext context) {
  // Copied first, because post is moved from in the next line.
  const auto id = post->Id;
  return _likes.Want(id, {std::move(post), liked, context});
}

Task<> FeedManager::SendLike(LikeWish wish) {
  const auto& [post, liked, context] = wish;
  // Nothing is sent if the post already stands as wished.
  if (post->Liked == liked) co_return;
  WireBuilder builder;
  auto request = feed::CreateLikePostRequest(builder, builder.Text(post->Id), liked, context);
  co_await AskServer<feed::LikePostResponse>(std::move(builder), request);
  // Not before the answer: if the request throws, this line is not reached and no signal goes out.
  post->UpdateLiked(liked);
  Signal::Dispatch(Signals::PostUpdated{post});
  if (!post->World) co_return;
  if (post->IsReview()) Signal::Dispatch(Signals::WorldReviewLike{post->Id, liked});
  else Signal::Dispatch(Signals::WorldPostLike{post->Id, liked});
}

Task<> FeedManager::SavePostAsync(Text postId, ScreenContext context, bool save) {
  return _saves.Want(postId, {save, context});
}

Task<> FeedManager::SendSave(Text postId, SaveWish wish) {
  const auto [save, context] = wish;
  WireBuilder builder;
  auto request = feed::CreateSavePostRequest(builder, builder.Text(postId), save, context);
  co_await AskServer<feed::SavePostResponse>(std::move(builder), request);
  // A save is wished by id, so perhaps nobody holds the post. The servers have saved it then, and
  // there is nothing to update here.
  auto post = As<UserPost>(FindPost(postId));
  if (!post) co_return;
  post->UpdateSaved(save);
  Signal::Dispatch(Signals::PostUpdated{post});
}

// A wish still under way goes before what the post says, because the post itself changes only with
// the answer.
bool FeedManager::WantsToLike(const UserPost& post) const {
  auto wish = _likes.Wanted(post.Id);
  return wish ? wish->Liked : post.Liked;
}

bool FeedManager::WantsToSave(const UserPost& post) const {
  auto wish = _saves.Wanted(post.Id);
  // The first of the pair is whether to save, the second the context.
  return wish ? wish->first : post.IsSaved;
}

// For callers that do not await the like. The sound is asked for before the request, so it does
// not wait for the servers.
void FeedManager::LikePost(Ref<UserPost> post, bool liked, ScreenContext context, std::function<void()> onEnd) {
  PlayLikeSound();
  FollowLike(Module::Get<FeedManager>().LikePostAsync(std::move(post), liked, context), std::move(onEnd));
}

Task<> FeedManager::PromotePostAsync(Text postId, bool promote) {
  // In turn, because the order decides the outcome: promoting and then taking it back must not
  // reach the servers the other way round.
  return _changes.InTurn("promote " + postId, [=]() -> Task<> {
    WireBuilder builder;
    auto request = feed::CreatePromotePostRequest(builder, builder.Text(postId), promote);
    co_await AskServer<feed::PromotePostResponse>(std::move(builder), request);
  });
}

Task<> FeedManager::UpdatePostHiddenFromProfileAsync(Ref<UserPost> post, bool hide) {
  return _changes.InTurn("hide " + post->Id, [=]() -> Task<> {
    WireBuilder builder;
    auto request = feed::CreateHidePostFromProfileRequest(builder, builder.Text(post->Id), hide);
    co_await AskServer<feed::HidePostFromProfileResponse>(std::move(builder), request);
    // Follows the answer, so a request that throws leaves the state as it was.
    post->State = hide ? PostState::HiddenFromProfile : PostState::Public;
    Signal::Dispatch(Signals::ProfilePostHiddenStatusChanged{post->Id});
  });
}

Task<> FeedManager::SendNotInterestedFeedbackAsync(Text postId, OptionalText showLessUserId,
                                                   std::vector<Text> showLessHashtags,
                                                   std::vector<NotInterestedReason> reasons) {
  return _changes.Once("less of " + postId, [=]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(postId), user = builder.Text(showLessUserId);
    const auto tags = builder->CreateVectorOfStrings(showLessHashtags);
    const auto why = builder->CreateVector(reasons);
    auto request = feed::CreateNotInterestedInPostRequest(builder, id, tags, user, why);
    co_await AskServer<feed::NotInterestedInPostResponse>(std::move(builder), request);
    Signal::Dispatch(Signals::PostNotInterestedSubmitted{postId});
  });
}

Task<> FeedManager::ReportLookImpression(DwellStat stat, ScreenContext context) {
  WireBuilder builder;
  auto request = feed::CreateLogLookImpressionRequest(
      builder, builder.Text(stat.PostId), context, Saturate<uint32_t>(stat.TotalMs),
      Saturate<uint32_t>(stat.CommentsMs), Saturate<uint32_t>(stat.OutfitInspectorMs), uint32_t(stat.TapCount),
      stat.Followed);
  auto reporting = AskServer<feed::LogLookImpressionResponse>(std::move(builder), request);
  co_await InBackground("FeedManager.ReportLookImpression", std::move(reporting));
}

// --- Comments

Task<Ref<Comment>> FeedManager::CreateCommentAsync(Ref<Post> post, Text text, ScreenContext context) {
  // The key holds the post and the text, so the same words under another post are a change of
  // their own.
  return _changes.Once(fmt::format("comment {} {}", post->Id, text), [=, this]() -> Task<Ref<Comment>> {
    try {
      co_return co_await SendComment(post, text, context);
    } catch (const OperationCancelled&) {
      // Whoever cancels does not get the words back as a draft.
      throw;
    } catch (...) {  // the words are there again, also for whoever has left the page meanwhile
      const auto place = CommentDraft(*post), begun = Settings::Draft(place);
      // The failed words go before what has been begun since: "Hello" failed and "Nice" begun give
      // "Hello Nice". With no draft it is "Hello" alone.
      Settings::SetDraft(place, begun.empty() ? text : text + " " + begun);
      throw;
    }
  });
}

Task<Ref<Comment>> FeedManager::SendComment(Ref<Post> post, Text text, ScreenContext context) {
  // Taken before the request goes out, so that the time of a comment it makes can lie earlier only
  // by the difference of the clocks.
  const auto begin = Clock::Current().UtcNow();
  WireBuilder builder;
  const auto id = builder.Text(post->Id), content = builder.Text(text);
  auto request = feed::CreateCreateCommentRequest(builder, id, content, context);
  Ref<Comment> comment;
  // Kept for later because C++ does not allow co_await inside a catch block, and the search has to
  // wait for an answer.
  std::exception_ptr unanswered;
  try {
    auto answer = co_await AskServer<feed::CreateCommentResponse>(std::move(builder), request);
    comment = GetComment(Needed(answer->comment()), post);
  } catch (const NoAnswerException&) {
    unanswered = std::current_exception();
  }
  if (unanswered) {  // it may be there all the same, and would be written twice
    CommentPage newest;
    // This coroutine works on locals of the outer one by reference, so it has to be awaited while
    // they exist.
    const auto look = [&]() -> Task<> { newest = co_await GetCommentsAsync(post, {}); };
    co_await InBackground("FeedManager.CreateComment", look());  // once: somebody waits
    for (auto& each : newest.Comments) {
      const bool isOwn = User::Local() && each->AuthorId == User::Local()->Id;
      const bool isNewer = each->Time >= begin - std::chrono::minutes(1);  // clocks differ
      // The same words are not enough. If "Hi" was written and answered before, its id is in
      // _created, so it is not mistaken for a second "Hi" whose answer got lost.
      if (isOwn && isNewer && each->Content == text && !_created.contains(each->Id)) comment = each;
    }
    // If the search brought nothing, newest is empty and the first error goes on to
    // CreateCommentAsync, which puts the words back into the draft.
    if (!comment) std::rethrow_exception(unanswered);
  }
  _created.insert(comment->Id);
  // Answered or found, the comment is counted once, and before PostUpdated makes pages read the
  // number.
  if (auto written = As<UserPost>(post)) written->CountComments(1);
  Signal::Dispatch(Signals::CommentCreated{comment});
  Signal::Dispatch(Signals::PostUpdated{post});
  co_return comment;
}

Task<> FeedManager::DeleteCommentAsync(Ref<Comment> comment) {
  return _changes.Once("delete " + comment->Id, [=, this]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(comment->Id), postId = builder.Text(comment->PostId());
    const auto request = feed::CreateDeleteCommentRequest(builder, id, postId);
    co_await AskServer<feed::DeleteCommentResponse>(std::move(builder), request);
    if (auto post = As<UserPost>(comment->Post)) {
      post->CountComments(-1);
      Signal::Dispatch(Signals::PostUpdated{post});
    }
    // Only this signal needs the entry; the post's count has gone down either way.
    if (_comments.erase(comment->Id)) Signal::Dispatch(Signals::CommentDeleted{comment});
  });
}

Task<> FeedManager::LikeCommentAsync(Ref<Comment> comment, bool liked) {
  const auto id = comment->Id;
  return _commentLikes.Want(id, {std::move(comment), liked});
}

// Unlike SendLike, this also sends a wish that already holds. Comment::UpdateLiked leaves the
// count alone then, so a repeated like does not count twice.
Task<> FeedManager::SendCommentLike(CommentWish wish) {
  const auto& [comment, liked] = wish;
  WireBuilder builder;
  const auto post = builder.Text(comment->PostId()), id = builder.Text(comment->Id);
  auto request = feed::CreateLikeCommentRequest(builder, post, id, liked);
  co_await AskServer<feed::LikeCommentResponse>(std::move(builder), request);
  comment->UpdateLiked(liked);
  Signal::Dispatch(Signals::CommentUpdated{comment});
}

bool FeedManager::WantsToLike(const Comment& comment) const {
  // The second of the pair is whether to like. Without a wish the comment itself tells.
  const auto wish = _commentLikes.Wanted(comment.Id);
  return wish ? wish->second : comment.Liked;
}

void FeedManager::LikeComment(Ref<Comment> comment, bool liked, std::function<void()> onEnd) {
  PlayLikeSound();
  FollowLike(Module::Get<FeedManager>().LikeCommentAsync(std::move(comment), liked), std::move(onEnd));
}

}  // namespace Vaziza
