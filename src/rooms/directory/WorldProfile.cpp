/*
 * Converts the servers' records of world profiles, sections and products into plain structs, and
 * puts a review's rating and play time into words. The Read functions take over texts and numbers
 * and leave nested records to the readers of their own types, such as WorldInfo.
 */
#include "rooms/directory/WorldProfile.h"

#include "core/Dates.h"
#include "l10n/strings/rooms/directory.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

Ref<WorldProfile> WorldProfile::Read(const fbs::world::WorldProfile& profile) {
  // A time of 0 means that there was no update. It becomes an empty LastUpdate, as it would
  // otherwise turn into a date in 1970.
  const auto updatedAt = profile.last_updated_at();
  return std::make_shared<WorldProfile>(
      WorldProfile{.Info = std::make_shared<WorldInfo>(Needed(profile.info())),
                   .Description = GetString(profile.description()),
                   .DescriptionLanguage = GetString(profile.description_language()),
                   .Owner = User::Get(profile.owner()),
                   .ImageUrls = Texts(profile.image_urls()),
                   .Tags = Texts(profile.tags()),
                   .TotalVisits = int32_t(profile.total_visits()),
                   .FollowerCount = int32_t(profile.follower_count()),
                   .IsFollowed = profile.is_following(),
                   .IsArchived = profile.is_archived(),
                   .LikeStatus = profile.like_status(),
                   .ReviewId = OptionalText(profile.review_id()),
                   .ActiveFriends = User::GetAll(profile.active_friends()),
                   .LastUpdate = updatedAt ? std::optional(FromUnixSeconds(updatedAt)) : std::nullopt,
                   .TimeSpent = std::chrono::seconds(profile.time_spent()),
                   .CanInstantiate = profile.can_instantiate(),
                   .OwnedRoomPrice = int32_t(profile.owned_room_price()),
                   .OwnedRoomLimit = int32_t(profile.owned_room_limit()),
                   .OwnedRoomPlayerLimit = int32_t(profile.owned_room_player_limit())});
}

// Copying the struct alone would share Info, and a change to it would show in the original. So
// Info is cloned if there is one, but only one level deep: its OwnedRoom, the Owner and the
// friends are still the same objects in both.
Ref<WorldProfile> WorldProfile::Copy() const {
  auto copy = std::make_shared<WorldProfile>(*this);
  if (Info) copy->Info = std::make_shared<WorldInfo>(*Info);
  return copy;
}

WorldSection WorldSection::Read(const fbs::world::WorldSection& section) {
  return {.Id = GetString(section.id()),
          .Title = GetString(section.title()),
          .Subtitle = GetString(section.subtitle()),
          .BannerImageUrl = GetString(section.banner_image_url()),
          .BannerLinkUrl = GetString(section.banner_link_url()),
          .Worlds = ReadAll<WorldInfo>(section.worlds()),
          .Type = section.type(),
          .HasMore = section.has_more()};
}

WorldProduct WorldProduct::Read(const fbs::world::WorldProduct& product) {
  return {.WorldId = GetString(product.world_id()),
          .WorldName = GetString(product.world_name()),
          .ProductId = GetString(product.product_id()),
          .Name = GetString(product.name()),
          .Description = GetString(product.description()),
          .ImageUrl = GetString(product.image_url()),
          .Price = product.price()};
}

std::string WorldReview::ToRatingText() const {
  switch (LikeStatus) {
    case Vaziza::LikeStatus::Liked: return Strings::liked;
    case Vaziza::LikeStatus::Disliked: return Strings::disliked;
    // Covers None as well as values that this client doesn't know.
    default: return "";
  }
}

// The largest unit that fits at least once is chosen, and the time is rounded to whole units of
// it. 5400 seconds are 1.5 hours and give 2 hours; 269 seconds are about 4.5 minutes, just below
// the half, and give 4 minutes. No time at all gives 0 seconds.
std::string WorldReview::ToFormattedPlayTime() const {
  using namespace std::chrono;
  auto text = [&](auto unit, LocalizedString words) {
    // Divided as double, since a division of integers would cut off the fraction before llround
    // could round it.
    return words.Format(std::llround(double(PlayTime.count()) / seconds(unit).count()));
  };
  return PlayTime >= hours(1)     ? text(hours(1), Strings::short_hours)
         : PlayTime >= minutes(1) ? text(minutes(1), Strings::short_minutes)
                                  : text(seconds(1), Strings::short_seconds);
}

}  // namespace Vaziza
