#pragma once
#include "rooms/ILocationInfo.h"

// What the directory of rooms and worlds consists of.
namespace Vaziza {

class RoomInfo;
class WorldInfo;
struct AdMetadata;

using fbs::room::directory::DirectoryRoomCategory;

// A pill above a directory or one of its sections.
struct DirectoryFilter {
  std::string Id{}, Name{}, Icon{};
  bool IsSection = false;  // of the whole directory: its id is that of the section to which it leads

  friend bool operator==(const DirectoryFilter&, const DirectoryFilter&) = default;
};

struct DirectoryBanner {
  struct Entry {
    Ref<WorldInfo> World{};
    Ref<RoomInfo> Room{};
  };

  fbs::room::directory::DirectoryBannerType Type{};
  std::string BackgroundUrl{}, URI{}, Title{}, Subtitle{};
  std::optional<Clock::Utc> StartDate{}, EndDate{};
  int32_t PlayerCount = 0;
  std::vector<Entry> Entries{};
};

// A place that is open for a while.
struct DirectoryExpiringLocation {
  explicit DirectoryExpiringLocation(const fbs::room::directory::DirectoryExpiringLocation& location);

  std::string Title, Caption, ImageUrl;
  Clock::Utc StartsAt, ExpiresAt;
  Ref<WorldInfo> World;  // either of them, if any
  Ref<RoomInfo> Room;
  std::string NotificationSettingsId;
  bool IsNotificationSet = false;  // the user is told when it opens
  int32_t SubscriberCount = 0;

  bool IsActive() const;
  bool IsExpired() const;
};

struct DirectoryEntry {
  std::string Id{};
  Ref<WorldInfo> World{};
  Ref<RoomInfo> Room{};
  std::optional<DirectoryBanner> Banner{};
  Ref<DirectoryExpiringLocation> ExpiringLocation{};
  Ref<const Vaziza::AdMetadata> AdMetadata{};

  static DirectoryEntry Read(const fbs::room::directory::DirectoryEntry& entry);
  Ref<ILocationInfo> Location() const;  // the world, else the room; may be none
};

struct DirectorySection {
  fbs::room::directory::DirectorySectionType Type{};
  std::string Id{}, Title{}, Subtitle{};
  std::vector<DirectoryEntry> Entries{};
  std::optional<std::string> NextPageId{};  // none: there are no more
  bool HasLanguageFilter = false;
  std::vector<DirectoryFilter> Filters{};

  static DirectorySection Read(const fbs::room::directory::DirectorySection& section);
};

struct DirectorySectionPage {
  std::vector<DirectoryEntry> Entries{};
  std::optional<std::string> NextPageId{};
};

struct DirectoryResponse {
  std::vector<DirectorySection> Sections{};
  std::vector<DirectoryFilter> Filters{};

  static Ref<const DirectoryResponse> Read(const fbs::networking::socket::room::GetDirectoryResponse& answer);
};

// Rooms that belong together, in the lists of two-dimensional rooms.
struct DirectoryRoomBanner {
  explicit DirectoryRoomBanner(const fbs::room::directory::DirectoryRoomBanner& banner);

  std::vector<Ref<RoomInfo>> Rooms;  // the first one counts for all
  std::string Title, ImageUrl;
  Clock::Utc StartDate, EndDate;
};

struct RoomSubcategory {
  DirectoryRoomCategory Category{};
  std::string Key{}, DisplayName{};
};

struct RoomCategoriesMapping {
  DirectoryRoomCategory Category{};
  std::vector<RoomSubcategory> RoomSubcategories{};

  static RoomCategoriesMapping Read(const fbs::networking::socket::room::iso::CategorySubcategoryMapping& mapping);
};

std::string DisplayName(DirectoryRoomCategory category);

}  // namespace Vaziza
