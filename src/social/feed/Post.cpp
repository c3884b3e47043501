/*
 * Makes the object that fits a record's type and fills it; later records go into the same object
 * through Update. Overrides below UserPost let their base class read first and then add their own
 * fields. Some fields follow every record, others keep their last value when a record lacks them,
 * so a new field needs that choice.
 */
#include "social/feed/Post.h"

#include "avatar/Pet.h"
#include "base/ColorExtensions.h"
#include "base/Numbers.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "shop/AdMetadata.h"
#include "social/WrittenText.h"
#include "social/feed/FeedRecords.h"

namespace Vaziza {

using flatbuffers::GetString;

namespace {

Ref<Post> Make(const fbs::feed::Post& record) {
  const auto type = record.type();
  std::string id = GetString(record.id()), language = GetString(record.language());
  if (id.empty()) throw WireError("A post has no id");
  switch (type) {
    case PostType::Text: return std::make_shared<TextPost>(id, type, language);
    case PostType::Photo:
    case PostType::Video:
    case PostType::Look: return std::make_shared<MediaPost>(id, type, language);
    case PostType::InApp: return std::make_shared<RoomPost>(id, type, language);
    case PostType::MarketAd: return std::make_shared<MarketPost>(id, language, record);
    case PostType::FollowRecommendation: return std::make_shared<FollowPost>(id, type, language);
  }
  throw WireError(fmt::format("Post {} has the type {}, which nobody knows", id, int(type)));
}

// Counts follow what the user does even if the servers have counted otherwise.
void Switch(bool& flag, int32_t& count, bool now) {
  // A repeated wish changes nothing: 10 likes become 11 when the flag turns on and stay 11 when it
  // is turned on again.
  if (std::exchange(flag, now) != now) count = CountOn(count, now ? 1 : -1);
}

}  // namespace

// The sum is made in double because 2147483647 + 1 would overflow in int32_t; it is then held to
// the range, and 0 - 1 gives 0.
int32_t CountOn(int32_t count, int32_t change) { return std::max(0, Saturate<int32_t>(double(count) + change)); }

Ref<Post> Post::Read(const fbs::feed::Post& record) {
  auto post = Make(record);
  // Called on the finished object, since a call from the constructor of Post would not reach the
  // overrides.
  post->Update(record);
  return post;
}

void UserPost::Update(const fbs::feed::Post& record) {
  Caption = WrittenText(record.caption());
  AuthorStatus.reset();
  if (record.author()) AuthorStatus = UserStatus::Read(*record.author());
  Author = AuthorStatus ? AuthorStatus->User : nullptr;
  // The time is part of the id, which RealId first frees from a "rating:" prefix.
  Time = ObjectId::FromText(RealId()).CreationTime();
  Edited = record.edited();
  CommentCount = record.num_comments();
  LikeCount = record.num_likes();
  Liked = record.liked();
  HideComments = record.hide_comments();
  ThumbnailUrl = GetString(record.thumbnail_url());
  AvatarClothes = ReadAll(record.clothes(), [](auto& piece) { return ClothingEntity::Read(piece); });
  if (record.pet()) Pet = PetEntity::Read(record.pet());
  IsPinned = record.is_pinned();
  State = record.state();
  if (record.world()) World = std::make_shared<WorldInfo>(*record.world());
  // Whoever counts what was seen knows an advertisement by its object.
  auto ad = Vaziza::AdMetadata::Read(record.ad_metadata());
  // The old object stays while both ids match; a changed SelectionId alone brings a new one. A
  // record without an advertisement takes nothing away.
  if (ad && !(AdMetadata && AdMetadata->CampaignId == ad->CampaignId && AdMetadata->SelectionId == ad->SelectionId)) {
    AdMetadata = std::move(ad);
  }
  IsSaved = record.is_saved();
  SaveCount = record.num_saves();
  if (record.look()) Look = Vaziza::Look::Read(*record.look());
  IsOotdPost = record.is_ootd_post();
  ViewCount = record.num_views();
}

void UserPost::UpdateLiked(bool liked) { Switch(Liked, LikeCount, liked); }
void UserPost::UpdateSaved(bool saved) { Switch(IsSaved, SaveCount, saved); }
void UserPost::CountComments(int change) { CommentCount = CountOn(CommentCount, change); }

void TextPost::Update(const fbs::feed::Post& record) {
  UserPost::Update(record);
  Text = WrittenText(record.text());
  BgColor = record.bg_color() ? std::optional(ToColor(record.bg_color())) : std::nullopt;
  if (record.pose()) Pose = Vaziza::Pose::Read(record.pose());
  if (record.world_review()) {
    WorldReview = std::make_shared<const Vaziza::WorldReview>(Vaziza::WorldReview::Read(*record.world_review()));
  }
}

void MediaPost::Update(const fbs::feed::Post& record) {
  UserPost::Update(record);
  auto first = GetString(record.media_url());
  // Without a first address the old list stays, whatever the carousel holds. Otherwise "a" with a
  // carousel of "b" and "c" gives a, b, c.
  if (first.empty()) return;
  MediaUrls = Texts(record.carousel_media_urls());
  MediaUrls.insert(MediaUrls.begin(), std::move(first));
}

std::string MediaPost::GetThumbnailUrl() const {
  // A video gives its ThumbnailUrl even when that is empty: its first address would be the film,
  // not a picture.
  if (Type == PostType::Video || !ThumbnailUrl.empty() || MediaUrls.empty()) return ThumbnailUrl;
  return MediaUrls.front();
}

void RoomPost::Update(const fbs::feed::Post& record) {
  MediaPost::Update(record);
  if (record.room()) Room = std::make_shared<RoomInfo>(*record.room());
}

// The listings are read here once; Update does nothing for this type.
MarketPost::MarketPost(std::string id, std::string language, const fbs::feed::Post& record)
    : Post(std::move(id), PostType::MarketAd, std::move(language)),
      AdListings(ReadAll(record.market_listings(), MarketAdListing::Read)) {}

}  // namespace Vaziza
