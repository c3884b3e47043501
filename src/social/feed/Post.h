#pragma once
#include "avatar/Look.h"
#include "social/IPosts.h"
#include "social/UserStatus.h"

namespace Vaziza {

class RoomInfo;
class WorldInfo;
struct AdMetadata;
struct MarketAdListing;
struct UserSuggestion;
struct WorldReview;

using fbs::feed::PostState;
using fbs::feed::PostType;

// What servers have counted, with what has changed since: never below 0.
int32_t CountOn(int32_t count, int32_t change);

// What stands in a feed. There is one object for each post that somebody holds; FeedManager keeps it up to date, and
// Signals::PostUpdated tells of it. Main thread.
class Post : public std::enable_shared_from_this<Post> {
 public:
  static constexpr std::string_view RatingPrefix = "rating:";  // of posts that stand for the rating of a world

  Post(std::string id, PostType type, std::string language)
      : Id(std::move(id)), Type(type), Language(std::move(language)) {}
  Post(const Post&) = delete;
  virtual ~Post() = default;
  static Ref<Post> Read(const fbs::feed::Post& record);  // a new one; throws if it is of no known type or has no id

  const std::string Id;
  const PostType Type;
  const std::string Language;  // of its text; empty: nobody knows

  bool IsRating() const { return Id.starts_with(RatingPrefix); }
  std::string RealId() const { return IsRating() ? Id.substr(RatingPrefix.size()) : Id; }
  virtual bool IsReview() const { return false; }  // of a world
  virtual void Update(const fbs::feed::Post&) {}   // with a newer record
};

// Somebody wrote it. What only some records carry stays when a newer one leaves it out.
class UserPost : public Post {
 public:
  using Post::Post;
  void Update(const fbs::feed::Post& record) override;

  std::string Caption;
  Ref<User> Author;  // may be none
  std::optional<UserStatus> AuthorStatus;
  Clock::Utc Time{};  // of its creation
  bool Edited = false, HideComments = false, IsPinned = false, IsOotdPost = false;
  int32_t CommentCount = 0, LikeCount = 0, SaveCount = 0, ViewCount = 0;
  bool Liked = false, IsSaved = false;  // by the local user
  std::string ThumbnailUrl;
  std::vector<ClothingEntity> AvatarClothes;
  Ref<const PetEntity> Pet;
  PostState State = PostState::Public;
  Ref<WorldInfo> World;
  Ref<const Vaziza::AdMetadata> AdMetadata;
  std::optional<Vaziza::Look> Look;

  bool IsSponsored() const { return AdMetadata != nullptr; }
  bool IsHiddenFromProfile() const { return State == PostState::HiddenFromProfile; }
  Outfit AvatarOutfit() const { return Outfit(AvatarClothes, Pet); }

  // What the local user has done. Whoever calls these tells of it.
  void UpdateLiked(bool liked);
  void UpdateSaved(bool saved);
  void CountComments(int change);
};

class TextPost final : public UserPost {
 public:
  using UserPost::UserPost;
  bool IsReview() const override { return WorldReview != nullptr; }
  void Update(const fbs::feed::Post& record) override;

  std::string Text;
  std::optional<Color> BgColor;
  std::optional<Vaziza::Pose> Pose;
  Ref<const Vaziza::WorldReview> WorldReview;
};

class MediaPost : public UserPost {
 public:
  using UserPost::UserPost;
  void Update(const fbs::feed::Post& record) override;

  std::vector<std::string> MediaUrls;
  // How far somebody has come with it, wherever it is shown next.
  int CarouselPageIndex = 0;
  double VideoTimestamp = 0;

  std::string GetThumbnailUrl() const;
};

class RoomPost final : public MediaPost {
 public:
  using MediaPost::MediaPost;
  void Update(const fbs::feed::Post& record) override;

  Ref<RoomInfo> Room;
};

// Things on the market.
class MarketPost final : public Post {
 public:
  MarketPost(std::string id, std::string language, const fbs::feed::Post& record);

  std::vector<MarketAdListing> AdListings;
};

// Somebody whom the user may want to follow: whoever shows it finds out who.
class FollowPost final : public Post {
 public:
  using Post::Post;

  Ref<Vaziza::UserSuggestion> UserSuggestion;
};

// Ends a list that has nothing more to show.
class EmptyPost final : public Post {
 public:
  explicit EmptyPost(std::string id) : Post(std::move(id), PostType::Text, {}) {}
};

template <class T>
Ref<T> As(const Ref<Post>& post) {  // none if it is of another kind
  return std::dynamic_pointer_cast<T>(post);
}

}  // namespace Vaziza
