/*
 * Builds server requests about worlds, their posts and reviews and the rooms rented in them, and
 * turns the answers into plain objects. The listing functions are static and keep nothing, while
 * changes go through members that are given a key and the work to do. Reviewing, renting and
 * renewing note in _unanswered an attempt that ended in NoAnswerException; the next try with the
 * same key looks there first, so that nothing is made or paid for twice. A note is erased only
 * after a success. Dispatched signals come after the awaited request, so a request that throws
 * skips them.
 */
#include "rooms/directory/WorldDirectoryManager.h"

#include "commands/Toasts.h"
#include "core/Dates.h"
#include "core/signals/RoomSignals.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "l10n/strings/rooms/directory.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "social/IPosts.h"
#include "social/Settings.h"
#include "social/feed/Post.h"

namespace Vaziza {

MODULE_CLASS(WorldDirectoryManager)

namespace feed = fbs::networking::socket::feed;
namespace user = fbs::networking::socket::user;
namespace world = fbs::networking::socket::world;

namespace {

// The signal is sent only once the answer is there; if the request throws, listeners hear nothing
// and keep what they show.
Task<> Follow(std::string worldId, bool follow) {
  WireBuilder builder;
  auto request = world::CreateFollowWorldRequest(builder, builder.Text(worldId), follow);
  co_await AskServer<world::FollowWorldResponse>(std::move(builder), request);
  Signal::Dispatch(Signals::FollowedWorldsUpdate{worldId, follow});
}

Task<> Like(std::string worldId, LikeStatus status) {
  WireBuilder builder;
  auto request = world::CreateLikeWorldRequest(builder, builder.Text(worldId), status);
  co_await AskServer<world::LikeWorldResponse>(std::move(builder), request);
}

Task<> SetFavorite(std::string id, std::pair<user::ObjectFavoriteType, bool> wish) {
  const auto [type, favorite] = wish;
  WireBuilder builder;
  // The request takes the opposite of the wish: to add a favorite, false is sent, and to remove
  // one, true. The signal below carries the wish itself.
  auto request = user::CreateSetObjectFavoriteRequest(builder, builder.Text(id), type, !favorite);
  co_await AskServer<user::SetObjectFavoriteResponse>(std::move(builder), request);
  Signal::Dispatch(Signals::ItemFavoritedStatusChanged{favorite, id, type});
  ScheduleCommand(ShowConfirmationToast{
      .Message = favorite ? Strings::added_to_your_favorites : Strings::removed_from_your_favorites});
}

Task<Ref<WorldInfo>> RentRoom(WorldDirectoryManager::NewOwnedRoom room) {
  WireBuilder builder;
  const auto& access = room.Access;
  const auto worldId = builder.Text(room.WorldId), title = builder.Text(room.Title);
  const auto language = builder.Text(room.Language), description = builder.Text(room.Description);
  const auto icon = builder.Text(room.ImageFileKey), thumbnail = builder.Text(room.ThumbnailFileKey);
  // Strings, vectors and nested tables have to be finished before the table that refers to them is
  // begun, so the moderators and the access are written ahead of the request.
  const auto moderators = builder->CreateVectorOfStrings(room.ModeratorIds);
  const auto who =
      fbs::world::CreateOwnedRoomAccess(builder, access.All, access.Friends, access.Followers, access.Crew);
  auto request =
      world::CreateCreateOwnedRoomRequest(builder, worldId, title, language, room.MaxUsers, who, moderators, room.Price,
                                          description, room.Requires18Plus, icon, thumbnail);
  auto answer = co_await AskServer<world::CreateOwnedRoomResponse>(std::move(builder), request);
  co_return std::make_shared<WorldInfo>(Needed(answer->world_info()));
}

// Of the local user, if there is one that new. Clocks may differ a little.
Task<Ref<WorldInfo>> FindRentedRoom(WorldDirectoryManager::NewOwnedRoom wanted, Clock::Utc since) {
  // Without a page id this asks for one page of the section, and no further page is fetched. The
  // first entry that fits is taken.
  const auto rented = co_await RoomDirectoryManager::GetDirectorySectionAsync(
      std::string(WorldDirectoryManager::RentedRooms), {}, {}, {}, {});
  for (auto& entry : rented.Entries) {
    const auto& room = entry.World;
    // Entries that are no rented room are passed over, as are rooms from before the attempt. With
    // an attempt at 12:00:00, a room created at 11:59:10 by the servers' clock still counts, one
    // from 11:58:50 doesn't.
    if (!room || !room->OwnedRoom || room->OwnedRoom->CreatedAt < since - std::chrono::minutes(1)) continue;
    // In two dimensions it has an id of its own, not that of the world.
    if (room->Id == wanted.WorldId || room->OwnedRoom->Title == wanted.Title) co_return room;
  }
  co_return nullptr;
}

int64_t CountGold() { return Module::Get<IInventoryManager>().GetItemCount(ItemKey::Make({.Amount = 0})); }

// Takes the price off the gold that the inventory counts: a price of 500 is added as -500. A free
// room leaves the inventory alone. Callers have to make sure first that the count doesn't include
// the payment yet.
void Pay(int32_t price) {
  if (price > 0) Module::Get<InventoryManager>().AddAmount({.Amount = -price});
}

// One page of a world's posts, after lastPostId if there is one. There must be a local user, since
// the id goes into the request. Deleted posts may be among the results, depending on the setting.
Task<Received<feed::GetPostsResponse>> GetPosts(std::string worldId, std::optional<std::string> lastPostId) {
  WireBuilder builder;
  const auto userId = builder.Text(User::Local()->Id), last = builder.Text(lastPostId), id = builder.Text(worldId);
  auto request = feed::CreateGetPostsRequest(builder, userId, last, id, Settings::ShowDeletedPosts.Get());
  return AskServer<feed::GetPostsResponse>(std::move(builder), request);
}

}  // namespace

// Each of the three gets the function that sends its request. That function takes an id and a
// single value, which is why the favorite's type and the wish are packed into a pair.
WorldDirectoryManager::WorldDirectoryManager() : _follows(Follow), _likes(Like), _favorites(SetFavorite) {}

// --- Lists

Task<WorldsPage> WorldDirectoryManager::GetFeaturedWorldsAsync(int page) {
  WireBuilder builder;
  auto request = world::CreateGetFeaturedWorldsRequest(builder, page, -1);
  auto answer = co_await AskServer<world::GetFeaturedWorldsResponse>(std::move(builder), request);
  co_return WorldsPage{ReadAll<WorldInfo>(answer->result()), answer->has_more(),
                       ReadAll(answer->sections(), WorldSection::Read)};
}

Task<WorldsPage> WorldDirectoryManager::GetWorldsAsync(Text sectionId, int page, int pageSize) {
  WireBuilder builder;
  auto request = world::CreateGetWorldsRequest(builder, page, pageSize, builder.Text(sectionId));
  auto answer = co_await AskServer<world::GetWorldsResponse>(std::move(builder), request);
  // Sections stays empty here; GetFeaturedWorldsAsync is the one that fills it.
  co_return WorldsPage{ReadAll<WorldInfo>(answer->result()), answer->has_more()};
}

Task<Received<world::SearchWorldsResponse>> WorldDirectoryManager::SearchWorldsAsync(Text text, int page) {
  WireBuilder builder;
  auto request = world::CreateSearchWorldsRequest(builder, builder.Text(text), page);
  return AskServer<world::SearchWorldsResponse>(std::move(builder), request);
}

Task<FollowedWorldsResponse> WorldDirectoryManager::GetWorldsFollowedByUserAsync(Text userId, int page, int pageSize) {
  WireBuilder builder;
  auto request = world::CreateGetFollowedWorldsRequestV2(builder, page, pageSize, builder.Text(userId));
  auto answer = co_await AskServer<world::GetFollowedWorldsResponseV2>(std::move(builder), request);
  co_return FollowedWorldsResponse{ReadAll(answer->result(), WorldProfile::Read), answer->has_more()};
}

// --- One world

Task<Ref<WorldProfile>> WorldDirectoryManager::GetWorldProfileAsync(Text worldId, OptionalText ownedRoomId) {
  WireBuilder builder;
  const auto id = builder.Text(worldId), room = builder.Text(ownedRoomId);
  auto request = world::CreateGetWorldProfileRequest(builder, id, room);
  auto answer = co_await AskServer<world::GetWorldProfileResponse>(std::move(builder), request);
  co_return WorldProfile::Read(Needed(answer->profile()));
}

Task<WorldDirectoryManager::Followers> WorldDirectoryManager::GetWorldFollowersAsync(Text worldId, int page) {
  WireBuilder builder;
  auto request = world::CreateGetWorldFollowersRequest(builder, builder.Text(worldId), page);
  auto answer = co_await AskServer<world::GetWorldFollowersResponse>(std::move(builder), request);
  co_return Followers{ReadAll(answer->result(), UserStatus::Read), answer->has_more()};
}

Task<WorldReviews> WorldDirectoryManager::GetWorldReviewsAsync(Text worldId, int page, int pageSize) {
  WireBuilder builder;
  auto request = world::CreateGetWorldReviewsRequest(builder, builder.Text(worldId), page, pageSize);
  auto answer = co_await AskServer<world::GetWorldReviewsResponse>(std::move(builder), request);
  co_return WorldReviews{ReadPosts(answer->review_posts()), Texts(answer->special_posts()), answer->has_more()};
}

Task<WorldReleaseNotesPage> WorldDirectoryManager::GetWorldReleaseNotesAsync(Text worldId, int page, int pageSize) {
  WireBuilder builder;
  auto request = world::CreateGetWorldReleaseNotesRequest(builder, builder.Text(worldId), page, pageSize);
  auto answer = co_await AskServer<world::GetWorldReleaseNotesResponse>(std::move(builder), request);
  auto read = [](const fbs::world::WorldReleaseNotes& notes) {
    return WorldReleaseNotes{flatbuffers::GetString(notes.version()), FromUnixSeconds(notes.created_at()),
                             flatbuffers::GetString(notes.release_notes())};
  };
  co_return WorldReleaseNotesPage{ReadAll(answer->release_notes(), read), answer->has_more()};
}

Task<std::vector<Ref<Post>>> WorldDirectoryManager::GetWorldPostsAsync(Text worldId, OptionalText lastPostId) {
  // The answer is a temporary that lives until the end of this statement, so the posts have to be
  // read within it.
  co_return ReadPosts((co_await GetPosts(std::move(worldId), std::move(lastPostId)))->posts());
}

// Takes the first post of the answer that isn't deleted, and so relies on the servers listing the
// newest first. Just one page is looked through; the result is null if it holds no such post.
Task<Ref<Post>> WorldDirectoryManager::GetLatestWorldPostAsync(Text worldId) {
  auto answer = co_await GetPosts(std::move(worldId), std::nullopt);
  for (auto* post : Entries(answer->posts())) {
    if (post->state() != fbs::feed::PostState::Deleted) co_return ReadPost(*post);
  }
  co_return nullptr;
}

// --- What the local user thinks of it

Task<> WorldDirectoryManager::FollowWorldAsync(Text worldId, bool follow) { return _follows.Want(worldId, follow); }
Task<> WorldDirectoryManager::LikeWorldAsync(Text worldId, LikeStatus status) { return _likes.Want(worldId, status); }
Task<> WorldDirectoryManager::FavoriteObjectAsync(Text id, ObjectFavoriteType type, bool favorite) {
  return _favorites.Want(id, {type, favorite});
}

// Shared by a plain edit and by a repeated review. It sends no signal and shows no toast, because
// both callers do that themselves, with different words.
static Task<> SendReviewEdit(std::string worldId, std::string reviewId, std::string content) {
  WireBuilder builder;
  const auto id = builder.Text(worldId), review = builder.Text(reviewId), text = builder.Text(content);
  auto request = world::CreateEditWorldReviewRequest(builder, id, review, text);
  co_await AskServer<world::EditWorldReviewResponse>(std::move(builder), request);
}

Task<> WorldDirectoryManager::ReviewWorldAsync(Text worldId, Text content, bool postToFeed) {
  // The key is the same as in EditWorldReviewAsync, so _changes sees both as changes to one thing.
  // The prefix also keeps the note apart from that of a rented room: for world "w1" the review is
  // noted under "review w1", the room under "w1".
  const Text attempt = "review " + worldId;
  return _changes.Once(attempt, [=, this]() -> Task<> {
    std::optional<Text> written;  // by an attempt that got no answer: whoever tries again has one review all the same
    // The extra request for the profile is made only after an attempt without an answer. ReviewId
    // is empty if that attempt never arrived, and then the review is sent as a new one below.
    if (_unanswered.contains(attempt)) written = (co_await GetWorldProfileAsync(worldId))->ReviewId;
    // An id that starts with RatingPrefix isn't edited; a review is posted instead. In the branch
    // that edits, postToFeed plays no part.
    if (written && !written->starts_with(Post::RatingPrefix)) {
      co_await SendReviewEdit(worldId, *written, content);
    } else {
      WireBuilder builder;
      const auto id = builder.Text(worldId), text = builder.Text(content);
      auto request = world::CreateReviewWorldRequest(builder, id, text, postToFeed);
      try {
        co_await AskServer<world::ReviewWorldResponse>(std::move(builder), request);
      } catch (const NoAnswerException&) {
        // Only the key matters for reviews, so the Attempt is left at its defaults. Other
        // exceptions make no note, since they aren't a missing answer.
        _unanswered.try_emplace(attempt);
        throw;
      }
    }
    // Reached only after success. If the edit above throws, the note stays and the next try looks
    // at the profile again.
    _unanswered.erase(attempt);
    Signal::Dispatch(Signals::WorldReviewUpdate{worldId});
    ExecuteCommand(ShowConfirmationToast{.Message = Strings::review_posted});
  });
}

Task<> WorldDirectoryManager::EditWorldReviewAsync(Text worldId, Text reviewId, Text content) {
  return _changes.InTurn("review " + worldId, [=]() -> Task<> {
    co_await SendReviewEdit(worldId, reviewId, content);
    Signal::Dispatch(Signals::WorldReviewUpdate{worldId});
    ExecuteCommand(ShowConfirmationToast{.Message = Strings::review_updated});
  });
}

// --- Rooms of one's own

Task<Ref<WorldInfo>> WorldDirectoryManager::CreateOwnedRoomAsync(NewOwnedRoom room) {
  return _renting.Once("create " + room.WorldId, [this, room]() -> Task<Ref<WorldInfo>> {
    Ref<WorldInfo> created;
    bool isPaid = false;
    if (const auto attempt = _unanswered.find(room.WorldId); attempt != _unanswered.end()) {
      // Copied before the co_await, because the map may change while this coroutine is suspended.
      const auto [since, gold] = attempt->second;
      created = co_await FindRentedRoom(room, since);
      // If the gold differs from what was noted before the attempt, the count already includes the
      // payment. With 1200 noted and a price of 500, a count of 700 means that nothing more is
      // taken off; if it is still 1200, Pay takes the 500.
      isPaid = created && CountGold() != gold;  // the servers have told what is left
    }
    if (!created) {
      // Noted before the request goes out, so that Since isn't later than the room's creation and
      // Gold is the amount before paying.
      const Attempt now{Clock::Current().UtcNow(), CountGold()};
      try {
        created = co_await RentRoom(room);
      } catch (const NoAnswerException&) {
        // An existing note is kept, so Since and Gold remain those of the first attempt. After
        // tries at 12:00 and 12:05 without an answer, a third still finds a room made by either.
        _unanswered.try_emplace(room.WorldId, now);
        Signal::Announce(Signals::UserRoomsUpdated());  // perhaps it is there
        throw;
      }
    }
    _unanswered.erase(room.WorldId);
    if (!isPaid) Pay(room.Price);
    Signal::Dispatch(Signals::OwnedRoomCreated());
    Signal::Dispatch(Signals::UserRoomsUpdated());
    co_return created;
  });
}

Task<> WorldDirectoryManager::DeleteOwnedRoomAsync(Text ownedRoomId) {
  return _renting.Once("delete " + ownedRoomId, [=]() -> Task<> {
    WireBuilder builder;
    auto request = world::CreateDeleteOwnedRoomRequest(builder, builder.Text(ownedRoomId));
    // Has to stand before the co_await, so that the announcements are also made when the request
    // throws. After a success they come last, behind the reload of the inventory.
    const Connection end([] {  // perhaps, if no answer comes
      Signal::Announce(Signals::OwnedRoomDeleted());
      Signal::Announce(Signals::UserRoomsUpdated());
    });
    co_await AskServer<world::DeleteOwnedRoomResponse>(std::move(builder), request);
    ReloadInventory();  // the furniture is back, which the answer doesn't say
  });
}

Task<Ref<WorldInfo>> WorldDirectoryManager::RenewOwnedRoomAsync(Ref<const WorldProfile> room) {
  // The profile must be that of a rented room: Info and OwnedRoom are dereferenced before anything
  // else happens.
  const Text id = room->Info->OwnedRoom->Id;
  return _renting.Once("renew " + id, [=, this]() -> Task<Ref<WorldInfo>> {
    const Attempt now{Clock::Current().UtcNow(), CountGold()};
    const auto attempt = _unanswered.find(id);
    auto renewed = room->Info;
    bool isPaid = false;
    if (renewed->OwnedRoom->WillAutoRenew) {
      // The room is renewed already, so no request is sent. Without a noted attempt there is
      // nothing to pay. With one, the gold decides: if 900 was noted and the count is still 900,
      // the price is taken off below; if it is 600, that has happened.
      isPaid = attempt == _unanswered.end() || attempt->second.Gold != now.Gold;
    } else {
      WireBuilder builder;
      auto request = world::CreateRenewOwnedRoomRequest(builder, builder.Text(id), room->OwnedRoomPrice);
      try {
        auto answer = co_await AskServer<world::RenewOwnedRoomResponse>(std::move(builder), request);
        renewed = std::make_shared<WorldInfo>(Needed(answer->world_info()));
      } catch (const NoAnswerException&) {
        // As with a new room, the first note wins, so a later try compares with the gold from
        // before the first request.
        _unanswered.try_emplace(id, now);
        throw;
      }
    }
    _unanswered.erase(id);
    if (!isPaid) Pay(room->OwnedRoomPrice);
    Signal::Dispatch(Signals::OwnedRoomSubscriptionUpdated{renewed});
    co_return renewed;
  });
}

// No gold changes hands, so neither Pay nor _unanswered is involved. Listeners get the room's new
// state through the same signal as after a renewal.
Task<Ref<WorldInfo>> WorldDirectoryManager::CancelOwnedRoomAsync(Text ownedRoomId) {
  return _changes.Once("cancel " + ownedRoomId, [=]() -> Task<Ref<WorldInfo>> {
    WireBuilder builder;
    auto request = world::CreateCancelOwnedRoomRequest(builder, builder.Text(ownedRoomId));
    const Connection end([] { Signal::Announce(Signals::UserRoomsUpdated()); });  // perhaps, if no answer comes
    auto answer = co_await AskServer<world::CancelOwnedRoomResponse>(std::move(builder), request);
    auto cancelled = std::make_shared<WorldInfo>(Needed(answer->world_info()));
    Signal::Dispatch(Signals::OwnedRoomSubscriptionUpdated{cancelled});
    co_return cancelled;
  });
}

}  // namespace Vaziza
