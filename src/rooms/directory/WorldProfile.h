#pragma once
#include "items/CurrencyCost.h"
#include "rooms/directory/WorldInfo.h"

namespace Vaziza {

class Post;

using fbs::world::LikeStatus;

// The page about a world. Screens that change one show a copy.
struct WorldProfile {
  Ref<WorldInfo> Info{};
  std::string Description{}, DescriptionLanguage{};
  Ref<User> Owner{};
  std::vector<std::string> ImageUrls{}, Tags{};
  int32_t TotalVisits = 0, FollowerCount = 0;
  bool IsFollowed = false, IsArchived = false;
  Vaziza::LikeStatus LikeStatus = Vaziza::LikeStatus::None;  // the local user's
  std::optional<std::string> ReviewId{};                     // of the local user's review
  std::vector<Ref<User>> ActiveFriends{};
  std::optional<Clock::Utc> LastUpdate{};
  std::chrono::seconds TimeSpent{};
  bool CanInstantiate = false;  // rooms of one's own
  int32_t OwnedRoomPrice = 0, OwnedRoomLimit = 0, OwnedRoomPlayerLimit = 0;

  static Ref<WorldProfile> Read(const fbs::world::WorldProfile& profile);
  Ref<WorldProfile> Copy() const;  // with an Info of its own
};

struct WorldSection {
  std::string Id{}, Title{}, Subtitle{}, BannerImageUrl{}, BannerLinkUrl{};
  std::vector<Ref<WorldInfo>> Worlds{};
  fbs::world::WorldSectionType Type = fbs::world::WorldSectionType::List;
  bool HasMore = false;

  static WorldSection Read(const fbs::world::WorldSection& section);
};

struct WorldsPage {
  std::vector<Ref<WorldInfo>> Worlds{};
  bool HasMore = false;
  std::vector<WorldSection> Sections{};
};

struct FollowedWorldsResponse {
  std::vector<Ref<WorldProfile>> Worlds{};
  bool HasMore = false;
};

struct WorldProduct {  // that is sold in a world
  std::string WorldId{}, WorldName{}, ProductId{}, Name{}, Description{}, ImageUrl{};
  int32_t Price = 0;  // in gold

  static WorldProduct Read(const fbs::world::WorldProduct& product);
  Vaziza::CurrencyCost CurrencyCost() const { return {.Amount = Price}; }
};

struct PurchasingWorldProduct {  // that the user is about to buy
  std::string WorldId, ProductId;
  Ref<User> Context{};  // for whom
};

struct WorldReview {
  Vaziza::LikeStatus LikeStatus = Vaziza::LikeStatus::None;
  std::chrono::seconds PlayTime{};

  static WorldReview Read(const fbs::world::WorldReview& review) {
    return {review.like_status(), std::chrono::seconds(review.play_time())};
  }
  std::string ToRatingText() const;         // empty without an opinion
  std::string ToFormattedPlayTime() const;  // "2h", "5m", "10s"
};

struct WorldReviews {
  std::vector<Ref<Post>> ReviewPosts{};
  std::vector<std::string> SpecialPostIds{};
  bool HasMore = false;
};

struct WorldReleaseNotes {
  std::string Version{};
  Clock::Utc CreatedAt{};
  std::string ReleaseNotes{};
};

struct WorldReleaseNotesPage {
  std::vector<WorldReleaseNotes> ReleaseNotes{};
  bool HasMore = false;
};

}  // namespace Vaziza

// What others hear of what the user does with a world.
namespace Vaziza::Signals {

struct FollowedWorldsUpdate {
  std::string WorldId;
  bool Followed;
};
struct WorldRatingUpdate {
  std::string WorldId;
};
struct WorldReviewUpdate {
  std::string WorldId;
};
struct WorldReviewDelete {
  std::string WorldId;
};
struct WorldReviewLike {
  std::string ReviewId;
  bool Liked;
};
struct WorldPostLike {
  std::string PostId;
  bool Liked;
};
struct WorldPostDelete {
  std::string PostId;
};

}  // namespace Vaziza::Signals
