#pragma once
#include "items/Spending.h"
#include "net/WireReader.h"
#include "rooms/OwnedRoomAccess.h"
#include "rooms/directory/WorldProfile.h"
#include "social/UserStatus.h"

namespace Vaziza {

// Asks the servers about worlds and the rooms in them, and changes what the local user has to do with them. Signals
// tell of the changes.
class WorldDirectoryManager final : public ModuleOf<WorldDirectoryManager> {
  using Text = std::string;
  using OptionalText = std::optional<std::string>;

 public:
  using ObjectFavoriteType = fbs::networking::socket::user::ObjectFavoriteType;
  using SearchWorldsResponse = fbs::networking::socket::world::SearchWorldsResponse;

  WorldDirectoryManager();

  // --- Lists; pages count from 0
  static Task<WorldsPage> GetFeaturedWorldsAsync(int page);
  static Task<WorldsPage> GetWorldsAsync(Text sectionId, int page, int pageSize = 32);
  static Task<Received<SearchWorldsResponse>> SearchWorldsAsync(Text text, int page);
  static Task<FollowedWorldsResponse> GetWorldsFollowedByUserAsync(Text userId, int page, int pageSize = 32);

  // --- One world
  static Task<Ref<WorldProfile>> GetWorldProfileAsync(Text worldId, OptionalText ownedRoomId = {});
  struct Followers {
    std::vector<UserStatus> Users;
    bool HasMore;
  };
  static Task<Followers> GetWorldFollowersAsync(Text worldId, int page);
  static Task<WorldReviews> GetWorldReviewsAsync(Text worldId, int page, int pageSize = 32);
  static Task<WorldReleaseNotesPage> GetWorldReleaseNotesAsync(Text worldId, int page, int pageSize = 32);
  static Task<std::vector<Ref<Post>>> GetWorldPostsAsync(Text worldId, OptionalText lastPostId = {});
  static Task<Ref<Post>> GetLatestWorldPostAsync(Text worldId);  // none: there is none

  // --- What the local user thinks of it
  Task<> FollowWorldAsync(Text worldId, bool follow);
  Task<> LikeWorldAsync(Text worldId, LikeStatus status);
  Task<> FavoriteObjectAsync(Text id, ObjectFavoriteType type, bool favorite);  // rooms, too
  Task<> ReviewWorldAsync(Text worldId, Text content, bool postToFeed);
  Task<> EditWorldReviewAsync(Text worldId, Text reviewId, Text content);

  // --- Rooms of one's own, by the month
  static constexpr std::string_view RentedRooms = "my_owned_room_subscriptions";  // a section of directories
  struct NewOwnedRoom {
    Text WorldId, Title, Language, Description{};
    int32_t MaxUsers = 0;
    OwnedRoomAccess Access{};
    std::vector<Text> ModeratorIds{};
    int32_t Price = 0;  // in gold, as the world's profile says
    bool Requires18Plus = false;
    Text ThumbnailFileKey{}, ImageFileKey{};  // of pictures that were uploaded
  };
  // Who tries again after no answer gets the room that was made all the same, instead of another one to pay for.
  Task<Ref<WorldInfo>> CreateOwnedRoomAsync(NewOwnedRoom room);
  Task<> DeleteOwnedRoomAsync(Text ownedRoomId);
  // At the price of a profile that was just fetched, unless that says that an earlier try has succeeded.
  Task<Ref<WorldInfo>> RenewOwnedRoomAsync(Ref<const WorldProfile> room);
  Task<Ref<WorldInfo>> CancelOwnedRoomAsync(Text ownedRoomId);  // at the end of the month that was paid

 private:
  using Favorite = std::pair<ObjectFavoriteType, bool>;
  struct Attempt {
    Clock::Utc Since;
    int64_t Gold;  // that the user had
  };

  Wishes<bool> _follows;
  Wishes<LikeStatus> _likes;
  Wishes<Favorite> _favorites;
  std::map<Text, Attempt> _unanswered;  // to rent a room, by world, or to renew it, by room
  Changes _changes;
  Spending _renting;
};

}  // namespace Vaziza
