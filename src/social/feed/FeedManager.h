#pragma once
#include <unordered_set>

#include "core/OpenModule.h"
#include "net/Changes.h"
#include "rooms/RoomAddress.h"
#include "social/feed/Comment.h"
#include "social/feed/FeedRecords.h"
#include "social/feed/Post.h"

namespace Vaziza {

struct DwellStat;

// A file on its way into a post or a room, and the small picture that stands for it.
struct MediaContent {
  std::string MediaPath{}, MediaMimeType{}, ThumbnailPath{};

  bool IsVideo() const { return MediaMimeType.starts_with("video/"); }
  void Delete() const;  // the files
};

// All that is asked of the servers about posts and comments, and the one object for each of them. What the local user
// changes is changed here once the servers have agreed; signals tell of it.
class FeedManager final : public OpenModuleOf<FeedManager, IPosts> {
  using Text = std::string;
  using OptionalText = std::optional<std::string>;

 public:
  using ScreenContext = fbs::feed::ScreenContext;
  using CuratedFeedType = fbs::networking::socket::feed::CuratedFeedType;
  using ItemPostsMode = fbs::networking::socket::feed::ItemPostsMode;
  using NotInterestedReason = fbs::networking::socket::feed::NotInterestedReason;

  FeedManager();

  const std::vector<Color>& BackgroundColors() const { return _backgroundColors; }  // for posts of words

  // --- The one object for each
  Ref<Post> GetPost(const fbs::feed::Post& record) override;
  std::vector<Ref<Post>> GetPosts(const PostRecords* records, bool isSilent = false) override;
  Ref<Comment> GetComment(const fbs::feed::Comment& record, Ref<Post> post);  // without a post: of the one that is known
  Ref<Post> FindPost(const std::string& id);  // none: nobody holds one
  Ref<Comment> FindComment(const std::string& id);

  // --- Lists. They begin anew without the last id, or at page 0.
  Task<Timeline> GetTimelineAsync(OptionalText lastPostId, int page);
  Task<PostPage> GetFeedExplorePostsAsync(OptionalText lastPostId);
  Task<PostPage> GetCuratedPostsAsync(OptionalText startingPostId, OptionalText lastSeenPostId, CuratedFeedType type);
  Task<PostPage> GetLooksWithItemAsync(Ref<const GameItem> item, ItemPostsMode mode, OptionalText lastPostId);
  Task<PostPage> GetSavedPostsAsync(OptionalText lastPostId);
  // Of one type, if there is one.
  Task<PostPage> GetUserPostsAsync(Text userId, OptionalText lastPostId, std::optional<PostType> type = {},
                                   bool isSilent = false);
  Task<HashtagPosts> GetTaggedPostsAsync(Text hashtag, int page, std::optional<PostType> type = {});
  Task<HashtagSearchResult> SearchHashtagsAsync(OptionalText query, bool forRoom, int page);
  Task<CommentPage> GetCommentsAsync(Ref<Post> post, OptionalText lastCommentId, bool newestFirst = true);
  // Who likes a post, or one of its comments. An empty page is the last one.
  Task<std::vector<UserStatus>> GetLikesAsync(Text postId, OptionalText commentId, OptionalText lastUserId);
  Task<std::vector<Announcement>> GetAnnouncementsAsync();
  Task<Ref<Post>> GetPostAsync(Text postId);  // none: there is none

  // --- Making posts
  struct NewMediaPost {
    PostType Type = PostType::Photo;
    Text Caption{};
    std::vector<UploadLink> Links{};
    std::optional<Vaziza::RoomAddress> RoomAddress{};
    std::optional<Vaziza::Outfit> Outfit{};
    std::vector<Text> VisibleUserIds{};
    OptionalText WorldId{};
  };
  struct NewLookPost {
    Text Caption{};
    std::vector<UploadLink> Links{};  // of its cover
    Vaziza::Look Look{};              // with a background
    bool IsOotd = false, HideFromProfilePosts = false;
  };
  Task<Ref<Post>> CreateTextPostAsync(Text text, Color color, Pose pose);
  Task<Ref<Post>> CreateMediaPostAsync(NewMediaPost post);
  Task<Ref<Post>> CreateLookPostAsync(NewLookPost post);

  struct LookEdit {  // what is absent stays
    OptionalText Caption{};
    std::optional<Vaziza::Pose> Pose{};
    Ref<const ProfileBackground> Background{};
    std::vector<UploadLink> Links{};  // of another cover
  };
  Task<Ref<Post>> EditTextPostAsync(Ref<UserPost> post, Text text, std::optional<Color> color, Pose pose);
  Task<Ref<Post>> EditMediaPostAsync(Ref<UserPost> post, Text caption);
  Task<Ref<Post>> UpdateLookPostAsync(Ref<UserPost> post, LookEdit edit);
  Task<Ref<Post>> HideCommentsAsync(Ref<UserPost> post, bool hide);

  // Sends files to the servers, one after the other. The context is "posts" or "rooms".
  static Task<std::vector<UploadLink>> UploadMediaAsync(std::vector<MediaContent> media, Text context,
                                                        std::function<void(float)> progress = nullptr);
  static Task<std::vector<UploadLink>> UploadImageAsync(std::vector<std::vector<uint8_t>> images, Text context);

  // --- What users do with posts
  Task<> DeletePostAsync(Ref<Post> post);
  Task<> LikePostAsync(Ref<UserPost> post, bool liked, ScreenContext context);
  Task<> SavePostAsync(Text postId, ScreenContext context, bool save);
  // What was asked for, while the servers have not answered yet; otherwise how it is.
  bool WantsToLike(const UserPost& post) const;
  bool WantsToLike(const Comment& comment) const;
  bool WantsToSave(const UserPost& post) const;
  // For whoever taps: with the sound, and without anybody who waits.
  static void LikePost(Ref<UserPost> post, bool liked, ScreenContext context, std::function<void()> onEnd = nullptr);
  static void LikeComment(Ref<Comment> comment, bool liked, std::function<void()> onEnd = nullptr);
  Task<> PromotePostAsync(Text postId, bool promote);
  Task<> UpdatePostHiddenFromProfileAsync(Ref<UserPost> post, bool hide);
  Task<> SendNotInterestedFeedbackAsync(Text postId, OptionalText showLessUserId, std::vector<Text> showLessHashtags,
                                        std::vector<NotInterestedReason> reasons);
  Task<> ReportLookImpression(DwellStat stat, ScreenContext context);

  // --- Comments
  Task<Ref<Comment>> CreateCommentAsync(Ref<Post> post, Text text, ScreenContext context);
  static std::string CommentDraft(const Post& post) { return "comment " + post.Id; }  // where what is not sent is kept
  Task<> DeleteCommentAsync(Ref<Comment> comment);
  Task<> LikeCommentAsync(Ref<Comment> comment, bool liked);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  using SaveWish = std::pair<bool, ScreenContext>;
  struct LikeWish {
    Ref<UserPost> Post;
    bool Liked;
    ScreenContext Context;
    friend bool operator==(const LikeWish&, const LikeWish&) = default;
  };
  using CommentWish = std::pair<Ref<Comment>, bool>;
  using PostEdit = fbs::networking::socket::feed::PostEdit;
  using WriteEdit = std::function<flatbuffers::Offset<PostEdit>(WireBuilder& builder)>;

  Ref<Post> TakeIn(const fbs::feed::Post& record, std::vector<Ref<Post>>& known);  // which is what was there already
  Ref<Comment> TakeIn(const fbs::feed::Comment& record, Ref<Post> post, std::vector<Ref<Comment>>& known);
  PostPage ReadPage(const PostRecords* records, std::optional<bool> hasMore = {}, bool isSilent = false);
  void OnNotification(const fbs::networking::socket::feed::NewFeedNotificationEvent& event);
  struct Attempt {  // to make a post: with these words and files
    PostType Type;
    Text Words, FileKeys{};
    Clock::Utc At = Clock::Current().UtcNow();
  };
  Task<Ref<Post>> Create(Attempt attempt, WireBuilder builder,
                         flatbuffers::Offset<fbs::networking::socket::feed::CreatePostRequestV2> request);
  Task<Ref<Post>> FindCreated(Attempt attempt);
  Task<Ref<Post>> Update(Ref<UserPost> post, WriteEdit write, std::optional<bool> hideComments = {});
  Task<Ref<Comment>> SendComment(Ref<Post> post, Text text, ScreenContext context);
  static Task<> SendLike(LikeWish wish);
  Task<> SendSave(Text postId, SaveWish wish);
  static Task<> SendCommentLike(CommentWish wish);

  std::vector<Color> _backgroundColors;
  std::unordered_map<std::string, Weak<Post>> _posts;
  std::unordered_map<std::string, Weak<Comment>> _comments;
  Wishes<LikeWish> _likes;
  Wishes<SaveWish> _saves;
  Wishes<CommentWish> _commentLikes;
  Changes _changes;
  std::optional<Attempt> _unanswered;         // the servers may have made that post
  std::unordered_set<std::string> _created;  // by other attempts
};

}  // namespace Vaziza
