/*
 * Carries an owner's changes to the servers and spreads what comes back. A change is queued or
 * merged under a text key, its request is built and awaited, and signals pass the outcome on.
 * Ordinary rooms go through SendSettings, rooms in worlds through SendOwnedSettings; both home
 * room methods reuse them and then announce the new home. Deleting a room and picking up furniture
 * run through _clearing instead, because their answers return items to the inventory. The reading
 * methods are static and touch no queue.
 */
#include "rooms/RoomProfileManager.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "engine/DataAsset.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "rooms/directory/WorldInfo.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(RoomProfileManager)

namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;
namespace world = fbs::networking::socket::world;

namespace {

// An empty text is not given.
flatbuffers::Offset<flatbuffers::String> TextOrNone(WireBuilder& builder, const std::string& text) {
  // A zero offset makes flatbuffers leave the field out of the table, so the reader finds null
  // instead of an empty string.
  return text.empty() ? 0 : builder.Text(text);
}

void TakeBack(const flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>* furniture) {
  const auto items = GameItem::Read(furniture);
  Module::Get<InventoryManager>().AddItems(std::vector<Ref<const GameItem>>(items.begin(), items.end()));
}

Task<Ref<RoomProfile>> SendSettings(RoomSettings settings) {
  WireBuilder builder;
  // Strings must be finished before the table that refers to them is begun; flatbuffers does not
  // allow one to be built inside the other. Id, name, description and language go out even when
  // empty, so a cleared description reaches the servers, while an empty file key or music field is
  // left out.
  const auto id = builder.Text(settings.RoomId), name = builder.Text(settings.Name);
  const auto description = builder.Text(settings.RoomDescription);
  const auto musicName = TextOrNone(builder, settings.MusicDisplayName), music = TextOrNone(builder, settings.MusicUrl);
  const auto language = builder.Text(settings.Language), category = TextOrNone(builder, settings.SubcategoryKey);
  const auto thumbnail = TextOrNone(builder, settings.ThumbnailFileKey);
  const auto image = TextOrNone(builder, settings.ImageFileKey);
  auto request = room::CreateUpdateRoomProfileRequest(
      builder, id, name, description, settings.MaxUsersCount, settings.AccessPolicy, musicName, music, language,
      category, settings.IsHome, thumbnail, settings.AllowsSpectating, image, settings.Requires18Plus);
  auto answer = co_await AskServer<room::UpdateRoomProfileResponse>(std::move(builder), request);
  // The new profile is read from the answer, not from the settings, so listeners get what the
  // servers returned.
  auto profile = std::make_shared<RoomProfile>(Needed(answer->profile()));
  Signal::Dispatch(Signals::RoomProfileUpdated{profile});
  co_return profile;
}

Task<Ref<WorldInfo>> SendOwnedSettings(RoomProfileManager::OwnedRoomSettings settings) {
  WireBuilder builder;
  const auto id = builder.Text(settings.OwnedRoomId), title = builder.Text(settings.Title);
  const auto language = builder.Text(settings.Language), description = builder.Text(settings.Description);
  const auto category = builder.Text(settings.SubcategoryKey);
  const auto image = TextOrNone(builder, settings.ImageFileKey);
  const auto thumbnail = TextOrNone(builder, settings.ThumbnailFileKey);
  // Stays zero unless Access is given, and a zero offset is left out. Moderators and the managed
  // room below work alike: no value leaves the field out, whereas an empty moderator list is sent
  // as an empty vector.
  flatbuffers::Offset<fbs::world::OwnedRoomAccess> access;
  if (settings.Access) {
    const auto& who = *settings.Access;
    access = fbs::world::CreateOwnedRoomAccess(builder, who.All, who.Friends, who.Followers, who.Crew);
  }
  const auto moderators = settings.ModeratorIds ? builder->CreateVectorOfStrings(*settings.ModeratorIds) : 0;
  const auto managed = settings.ManagedRoom ? settings.ManagedRoom->Serialize(builder) : 0;
  auto request = world::CreateUpdateOwnedRoomRequest(builder, id, title, language, settings.MaxUsers, access,
                                                     moderators, description, settings.Requires18Plus, image,
                                                     thumbnail, category, managed, settings.IsHome);
  auto answer = co_await AskServer<world::UpdateOwnedRoomResponse>(std::move(builder), request);
  auto info = std::make_shared<WorldInfo>(Needed(answer->world_info()));
  Signal::Dispatch(Signals::OwnedRoomUpdated{info});
  co_return info;
}

// Erasing first keeps an id from standing twice. From {a, b}, making a a member gives {b, a}, and
// taking b out gives {a}.
void SetMember(std::vector<std::string>& ids, const std::string& id, bool isMember) {
  std::erase(ids, id);
  if (isMember) ids.push_back(id);
}

std::vector<std::string> IdsOf(const std::vector<Ref<User>>& users) {
  std::vector<std::string> ids;
  for (auto& user : users) ids.push_back(user->Id);
  return ids;
}

}  // namespace

void RoomProfileManager::ReadFields(Engine::DataReader& fields) { FIELDS(_layouts); }

// --- Rooms

Task<Ref<RoomProfile>> RoomProfileManager::GetRoomProfileAsync(Text roomId, std::optional<Text> codeName) {
  WireBuilder builder;
  const auto id = builder.Text(codeName ? "" : roomId), code = builder.Text(codeName);
  auto request = room::CreateGetRoomProfileRequest(builder, id, code);
  auto answer = co_await AskServer<room::GetRoomProfileResponse>(std::move(builder), request);
  co_return std::make_shared<RoomProfile>(Needed(answer->profile()));
}

Task<std::vector<Ref<User>>> RoomProfileManager::GetBannedUsersAsync(Text roomId, int page) {
  WireBuilder builder;
  // The page travels as one byte, so it has to lie between 0 and 255.
  auto request = room::CreateGetBannedUsersRequest(builder, builder.Text(roomId), uint8_t(page));
  co_return User::GetAll((co_await AskServer<room::GetBannedUsersResponse>(std::move(builder), request))->users());
}

Task<Ref<RoomProfile>> RoomProfileManager::SendRoomSettingsAsync(RoomSettings settings) {
  return _changes.InTurn(settings.RoomId, [settings] { return SendSettings(settings); });
}

Task<Ref<RoomProfile>> RoomProfileManager::MakeHomeRoomAsync(Ref<const RoomProfile> profile) {
  return _changes.Once("home " + profile->RoomInfo->Id, [profile]() -> Task<Ref<RoomProfile>> {
    // The request holds the whole of the settings, so they are taken from the profile and just
    // IsHome is altered. Empty file keys leave the pictures as they are.
    RoomSettings settings(*profile, "", "");
    settings.IsHome = true;
    auto home = co_await SendSettings(std::move(settings));
    // Comes after the RoomProfileUpdated that SendSettings dispatches, so listeners have the new
    // profile before they hear of the new home.
    Signal::Dispatch(Signals::HomeRoomChanged{std::make_shared<RoomAddress>(home->RoomInfo->Address)});
    co_return home;
  });
}

Task<> RoomProfileManager::ChangeRoomPrivilegeAsync(Ref<RoomProfile> profile, RoomPrivilege privilege) {
  return _changes.InTurn("privileges " + profile->RoomInfo->Id, [profile, privilege]() -> Task<> {
    const auto& user = *privilege.User;
    WireBuilder builder;
    const auto roomId = builder.Text(profile->RoomInfo->Address.Value), userId = builder.Text(user.Id);
    auto request = iso::CreateChangeRoomPrivilegeRequest(builder, roomId, userId, privilege.IsDesigner,
                                                         privilege.IsModerator);
    co_await AskServer<iso::ChangeRoomPrivilegeResponse>(std::move(builder), request);
    // The list changes once the servers have answered; if the request throws, the profile stays as
    // it was and no signal goes out. Ownership is not part of the request, and IsOwner alone does
    // not keep an entry.
    if (privilege.IsDesigner || privilege.IsModerator) profile->AddPrivilege(privilege);
    else profile->RemovePrivilege(user);
    Signal::Dispatch(Signals::RoomProfileUpdated{profile});
  });
}

Task<> RoomProfileManager::LiftBanAsync(Text roomId, Text userId) {
  return _changes.Once(roomId + " unban " + userId, [=]() -> Task<> {
    WireBuilder builder;
    const auto where = builder.Text(roomId), who = builder.Text(userId);
    auto request = iso::CreateModerateRoomRequest(builder, where, who, iso::RoomModerationAction::Unban);
    co_await AskServer<iso::ModerateRoomResponse>(std::move(builder), request);
  });
}

Task<> RoomProfileManager::DeleteRoomAsync(Text roomId) {
  return _clearing.Once("delete " + roomId, [=]() -> Task<> {
    WireBuilder builder;
    auto request = room::CreateDeleteRoomRequest(builder, builder.Text(roomId));
    // Set up before the request, so the signal goes out when this scope ends, whether the answer
    // came or the await threw. On success the furniture has been handed to the inventory by then.
    const Connection end([] { Signal::Announce(Signals::UserRoomsUpdated()); });  // perhaps, if no answer comes
    TakeBack((co_await AskServer<room::DeleteRoomResponse>(std::move(builder), request))->furniture());
  });
}

Task<> RoomProfileManager::PickUpFurnitureAsync(Text roomId, std::optional<Text> userId,
                                                std::optional<Text> instanceId) {
  return _clearing.Once("pick up " + roomId + userId.value_or(""), [=]() -> Task<> {
    WireBuilder builder;
    const auto where = builder.Text(roomId), whose = builder.Text(userId), instance = builder.Text(instanceId);
    auto request = iso::CreatePickupFurnitureRequest(builder, where, whose, instance);
    TakeBack((co_await AskServer<iso::PickupFurnitureResponse>(std::move(builder), request))->furniture());
  });
}

// --- Rooms in worlds

RoomProfileManager::OwnedRoomSettings RoomProfileManager::OwnedRoomSettings::Of(const OwnedRoom& room) {
  // ModeratorIds is filled even when there are no moderators; ChangeOwnedRoomPrivilegeAsync relies
  // on that when it dereferences it.
  OwnedRoomSettings settings{.OwnedRoomId = room.Id,
                             .Title = room.Title,
                             .Language = room.Language,
                             .Description = room.Description,
                             .MaxUsers = room.MaxUsers,
                             .Access = room.Access,
                             .ModeratorIds = IdsOf(room.Moderators),
                             .Requires18Plus = room.Requires18Plus};
  if (!room.SubcategoryKey.empty()) settings.SubcategoryKey = room.SubcategoryKey;
  if (room.ManagedRoom) settings.ManagedRoom = {IdsOf(room.ManagedRoom->Designers)};
  return settings;
}

Task<Ref<WorldInfo>> RoomProfileManager::SendOwnedRoomSettingsAsync(OwnedRoomSettings settings) {
  // The key is the bare room id, as in ChangeOwnedRoomPrivilegeAsync, so settings and role changes
  // of one room wait for each other.
  return _changes.InTurn(settings.OwnedRoomId, [settings] { return SendOwnedSettings(settings); });
}

Task<Ref<WorldInfo>> RoomProfileManager::MakeHomeRoomAsync(Ref<const WorldInfo> info) {
  return _changes.Once("home " + info->OwnedRoom->Id, [info]() -> Task<Ref<WorldInfo>> {
    const auto& owned = *info->OwnedRoom;
    const auto& category = owned.SubcategoryKey;
    // MaxUsers and Requires18Plus are not optional: left out, they would go to the servers as 0
    // and false. Title, language, access and moderators are left out and so stay as they are.
    auto home = co_await SendOwnedSettings({.OwnedRoomId = owned.Id,
                                            .Description = owned.Description,
                                            .SubcategoryKey = category.empty() ? std::nullopt : std::optional(category),
                                            .MaxUsers = owned.MaxUsers,
                                            .Requires18Plus = info->Requires18Plus,
                                            .IsHome = true});
    Signal::Dispatch(Signals::HomeRoomChanged{std::make_shared<RoomAddress>(info->Address)});
    co_return home;
  });
}

// The servers take whole lists. Each change begins with that of the one before it, which the record has by then.
Task<Ref<WorldInfo>> RoomProfileManager::ChangeOwnedRoomPrivilegeAsync(Ref<WorldInfo> info, RoomPrivilege privilege) {
  return _changes.InTurn(info->OwnedRoom->Id, [info, privilege]() -> Task<Ref<WorldInfo>> {
    // Read inside the task, when its turn has come, not when the method is called.
    auto settings = OwnedRoomSettings::Of(*info->OwnedRoom);
    SetMember(*settings.ModeratorIds, privilege.User->Id, privilege.IsModerator);
    // Designer ids exist just where there is a managed room; elsewhere IsDesigner has no effect.
    if (settings.ManagedRoom) SetMember(*settings.ManagedRoom->DesignerIds, privilege.User->Id, privilege.IsDesigner);
    auto changed = co_await SendOwnedSettings(std::move(settings));
    // Has to happen before the turn ends. Starting from no moderators, adding a stores {a}, so
    // adding b next sends {a, b}; without this line it would send {b} and drop a.
    info->OwnedRoom = changed->OwnedRoom;
    co_return changed;
  });
}

}  // namespace Vaziza
