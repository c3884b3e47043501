/*
 * Turns the server's flatbuffers tables for the room directory into plain records. Reading runs
 * from the top down: a response reads its sections, a section its entries, and an entry its world,
 * room, banner, expiring location and ad data. A string missing from its table becomes an empty
 * one, while a missing world, room or banner stays recognizable as null or an empty optional.
 */
#include "rooms/directory/DirectoryRecords.h"

#include "core/Dates.h"
#include "l10n/strings/rooms/directory.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "shop/AdMetadata.h"

namespace Vaziza {

namespace directory = fbs::room::directory;
using flatbuffers::GetString;

namespace {

// Of a table that may have either.
template <class Record, class T>
Ref<Record> ReadIfThere(const T* table) {
  // Null in, null out, so an accessor's result can be passed straight on.
  return table ? std::make_shared<Record>(*table) : nullptr;
}

std::optional<Clock::Utc> ReadDate(int32_t seconds) {
  // Zero means that no date was sent; unchecked, it would become the start of 1970.
  return seconds ? std::optional(FromUnixSeconds(seconds)) : std::nullopt;
}

DirectoryFilter ReadFilter(const directory::DirectoryFilter& filter) {
  return {GetString(filter.id()), GetString(filter.name()), GetString(filter.icon())};
}

DirectoryFilter ReadSectionFilter(const directory::DirectorySectionFilter& filter) {
  // The id is that of the section, not of a filter, and Icon stays empty.
  return {.Id = GetString(filter.section_id()), .Name = GetString(filter.name()), .IsSection = true};
}

DirectoryBanner ReadBanner(const directory::DirectoryBanner& banner) {
  auto readEntry = [](const directory::DirectoryBannerEntry& entry) {
    // Both are kept if both are sent; DirectoryExpiringLocation, by contrast, lets the world win.
    return DirectoryBanner::Entry{ReadIfThere<WorldInfo>(entry.world()), ReadIfThere<RoomInfo>(entry.room())};
  };
  return {.Type = banner.type(),
          .BackgroundUrl = GetString(banner.background_url()),
          .URI = GetString(banner.uri()),
          .Title = GetString(banner.title()),
          .Subtitle = GetString(banner.subtitle()),
          .StartDate = ReadDate(banner.start_date()),
          .EndDate = ReadDate(banner.end_date()),
          .PlayerCount = banner.player_count(),
          .Entries = ReadAll(banner.entries(), readEntry)};
}

}  // namespace

// World must stay declared before Room: members are initialized in that order, and Room's
// initializer looks at World. If the table has both, the room is dropped.
DirectoryExpiringLocation::DirectoryExpiringLocation(const directory::DirectoryExpiringLocation& location)
    : Title(GetString(location.title())),
      Caption(GetString(location.caption())),
      ImageUrl(GetString(location.image_url())),
      StartsAt(FromUnixSeconds(location.starts_at())),
      ExpiresAt(FromUnixSeconds(location.expires_at())),
      World(ReadIfThere<WorldInfo>(location.world())),
      Room(World ? nullptr : ReadIfThere<RoomInfo>(location.room())),
      NotificationSettingsId(GetString(location.notification_setting_id())),
      IsNotificationSet(location.is_notification_set()),
      SubscriberCount(int32_t(location.subscriber_count())) {}

// Both ends count as active: with a start at 100 and an expiry at 200 seconds, the place is active
// at exactly 100 and exactly 200, and expired right after. Before the start it is neither.
bool DirectoryExpiringLocation::IsActive() const { return StartsAt <= Clock::Current().UtcNow() && !IsExpired(); }
bool DirectoryExpiringLocation::IsExpired() const { return ExpiresAt < Clock::Current().UtcNow(); }

DirectoryEntry DirectoryEntry::Read(const directory::DirectoryEntry& entry) {
  DirectoryEntry read{.Id = GetString(entry.id()),
                      .World = ReadIfThere<WorldInfo>(entry.world()),
                      .Room = ReadIfThere<RoomInfo>(entry.room()),
                      .ExpiringLocation = ReadIfThere<DirectoryExpiringLocation>(entry.expiring_location()),
                      .AdMetadata = AdMetadata::Read(entry.ad_metadata())};
  if (entry.banner()) read.Banner = ReadBanner(*entry.banner());
  // The expiring location's place replaces the entry's own, and both then share one object.
  if (read.ExpiringLocation && read.ExpiringLocation->World) read.World = read.ExpiringLocation->World;
  if (read.ExpiringLocation && read.ExpiringLocation->Room) read.Room = read.ExpiringLocation->Room;
  return read;
}

Ref<ILocationInfo> DirectoryEntry::Location() const {
  if (World) return World;
  return Room;
}

DirectorySection DirectorySection::Read(const directory::DirectorySection& section) {
  return {.Type = section.type(),
          .Id = GetString(section.id()),
          .Title = GetString(section.title()),
          .Subtitle = GetString(section.subtitle()),
          .Entries = ReadAll(section.entries(), DirectoryEntry::Read),
          .NextPageId = OptionalText(section.next_page_id()),
          .HasLanguageFilter = section.language_filter(),
          .Filters = ReadAll(section.filters(), ReadFilter)};
}

Ref<const DirectoryResponse> DirectoryResponse::Read(
    const fbs::networking::socket::room::GetDirectoryResponse& answer) {
  // Filled by position, so the order has to follow the struct's members.
  return std::make_shared<DirectoryResponse>(DirectoryResponse{
      ReadAll(answer.sections(), DirectorySection::Read), ReadAll(answer.filters(), ReadSectionFilter)});
}

DirectoryRoomBanner::DirectoryRoomBanner(const directory::DirectoryRoomBanner& banner)
    : Rooms(ReadAll<RoomInfo>(banner.rooms())),
      Title(GetString(banner.banner_title())),
      ImageUrl(GetString(banner.banner_image_url())),
      StartDate(FromUnixSeconds(banner.banner_start_date())),
      EndDate(FromUnixSeconds(banner.banner_end_date())) {}

RoomCategoriesMapping RoomCategoriesMapping::Read(
    const fbs::networking::socket::room::iso::CategorySubcategoryMapping& mapping) {
  // The wire names the category once per mapping; copying it into each subcategory lets one be
  // used alone. A Games mapping with two subcategories gives two records marked Games.
  auto readSubcategory = [&](const directory::DirectoryRoomSubcategory& subcategory) {
    return RoomSubcategory{mapping.category(), GetString(subcategory.subdirectory_key()),
                           GetString(subcategory.localized_value())};
  };
  return {mapping.category(), ReadAll(mapping.subcategories(), readSubcategory)};
}

std::string DisplayName(DirectoryRoomCategory category) {
  // Without a default case, compilers that check enum switches can report a category that has no
  // name here. A number outside the enum gets past the switch and throws.
  switch (category) {
    case DirectoryRoomCategory::Chat: return Strings::category_chat;
    case DirectoryRoomCategory::Games: return Strings::category_games;
    case DirectoryRoomCategory::Trade: return Strings::category_trade;
    case DirectoryRoomCategory::Other: return Strings::category_other;
  }
  throw Error(fmt::format("No category has the number {}", int(category)));
}

}  // namespace Vaziza
