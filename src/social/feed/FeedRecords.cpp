/*
 * Turns the servers' records about hashtags, market listings, announcements and upload links into
 * values that own their texts. Times come as distances from now and become points in time during
 * the read, so a record read late yields a late time.
 */
#include "social/feed/FeedRecords.h"

#include "core/Dates.h"
#include "items/GameItem.h"
#include "net/WireRead.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

HashtagInfo HashtagInfo::Read(const fbs::feed::SearchTagResult& result) {
  return {GetString(result.name()), result.count(), GetString(result.thumbnail_url())};
}

MarketAdListing MarketAdListing::Read(const fbs::feed::MarketAdListing& listing) {
  return {GetString(listing.id()), User::Get(listing.seller()),
          listing.item() ? GameItem::Read(*listing.item()) : nullptr, ToDateTimeRelative(listing.seconds_remaining())};
}

Announcement Announcement::Read(const fbs::feed::announcements::Announcement& announcement) {
  // The end comes as a pointer, which tells an end in 0 seconds from none at all; without one
  // HasEnded stays false.
  const auto* end = announcement.ends_in();
  return {.Type = announcement.type(),
          .ContentId = GetString(announcement.content_id()),
          .Title = GetString(announcement.title()),
          .ThumbnailUrl = GetString(announcement.thumbnail_url()),
          .StartTime = ToDateTimeRelative(announcement.starts_in()),
          .ExpirationTime = end ? std::optional(ToDateTimeRelative(end->value())) : std::nullopt,
          .IsUnread = announcement.is_unread()};
}

UploadLink UploadLink::Read(const fbs::networking::socket::feed::UploadLink& link) {
  return {GetString(link.url()), GetString(link.file_key()), GetString(link.thumbnail_url())};
}

}  // namespace Vaziza
