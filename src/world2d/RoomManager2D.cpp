/*
 * Brings the user into a room and keeps its people up to date. InstantiateRoom sends the connect
 * request, furnishes the room from the response while outfits and backdrop load, adds the
 * controller and the avatars, and then waits a little for their looks. _entering holds the room's
 * id for GiveUp, from the entry if it has one, otherwise from the response. FollowPeople hands its
 * caller the listeners for arrivals, departures and spectators, which act on whatever Room2D is
 * current when a message comes.
 */
#include "world2d/RoomManager2D.h"

#include "avatar/CharacterAsset.h"
#include "avatar/Pet.h"
#include "avatar/UsualQuality.h"
#include "content/ImageAsset.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/DataAsset.h"
#include "items/IDescriptors.h"
#include "l10n/Settings.h"
#include "net/Session.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "rooms/Settings.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "social/User.h"
#include "world/VirtualCamera.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(RoomManager2D)

namespace service = fbs::networking::socket::room;

Task<> RoomManager2D::LoadAsync(Ref<AsyncContext>) {
  for (auto type : {fbs::room::RoomType::Iso, fbs::room::RoomType::Vaziza}) {
    Module::Get<RoomManager>().RegisterFactory(type, *this);
  }
  co_return;
}

namespace {

using Prepared = Task<Ref<const Asset>>;

// The loader is taken by value so that it lives in this coroutine's frame: a lambda that is itself
// a coroutine reads its captures from the lambda object, which must outlast every suspension. A
// failure gives null instead of an exception, so a preload can't end the visit.
Prepared Prepare(std::function<Prepared()> load) {
  try {
    co_return co_await load();
  } catch (...) {  // told when somebody needs it
    co_return nullptr;
  }
}

// What people and the backdrop ask for once the room is furnished comes while it is: a third of the time is saved.
std::vector<Prepared> PrepareVisit(const Room2D::Wire& room) {
  // The loaders keep references into the wire data, so the response has to outlive these tasks.
  // Each avatar adds four, a person and a pet from two sides; the user and three others make 16,
  // and the backdrop 17.
  std::vector<Prepared> assets;
  assets.push_back(Prepare([&]() -> Prepared {
    const auto backdrop = FurnitureEntity::Read(room.backdrop());
    co_return backdrop ? co_await Room2D::LoadBackdrop(*backdrop, Screen::IsLandscape()) : nullptr;
  }));
  const auto quality = UsualAvatarQuality();
  auto dress = [&](const fbs::avatar::Avatar& avatar) {
    for (auto side : {CharacterSide::Front, CharacterSide::Back}) {
      assets.push_back(Prepare([&avatar, side, quality]() -> Prepared {
        // The person is loaded without the pet, which has an outfit of its own and is loaded by
        // the second task.
        const auto outfit = User::Get(avatar)->Outfit;
        if (!outfit) co_return nullptr;
        co_return co_await CharacterAsset::LoadAsync({outfit->WithPet(nullptr)}, side, quality);
      }));
      assets.push_back(Prepare([&avatar, side, quality]() -> Prepared {
        const auto outfit = User::Get(avatar)->Outfit;
        const auto pet = outfit ? outfit->Pet() : nullptr;
        if (!pet) co_return nullptr;
        co_return co_await CharacterAsset::LoadAsync(co_await LoadOutfitAsync(pet), side, quality);
      }));
    }
  };
  if (room.local_avatar()) dress(*room.local_avatar());
  for (auto* avatar : Entries(room.remote_avatars())) dress(*avatar);
  return assets;
}

flatbuffers::Offset<service::ConnectRoomRequest> WriteConnectRequest(WireBuilder& builder, const RoomEntry& entry) {
  const auto& address = entry.Address;
  // An offset of 0 leaves the field out of the table, so an empty value is sent as absent.
  auto text = [&](const std::string& value) { return value.empty() ? 0 : builder.Text(value); };
  // All texts are written before the request builder opens, since FlatBuffers can't write a string
  // while a table is under construction.
  const auto id = address.RawRoomId ? text(*address.RawRoomId) : 0;
  const auto codeName = address.IsCodeName() ? text(address.Value) : 0;
  const auto owner = address.IsUserId() ? text(address.Value) : 0;
  const auto destination = address.DestinationId ? text(*address.DestinationId) : 0;
  const auto& languages = Settings::SelectedContentLanguages;
  const auto language = builder.Text(languages.empty() ? "en" : languages.front());
  const auto link = text(entry.DeepLink), invite = text(entry.InviteId), password = text(entry.Password);
  service::ConnectRoomRequestBuilder request(builder);
  request.add_room_id(id);
  request.add_codename(codeName);
  request.add_owner_id(owner);
  request.add_destination_id(destination);
  request.add_connection_type(Settings::HiddenSpectator.Get() ? service::ConnectRoomType::Spectator
                                                              : service::ConnectRoomType::PlayerOrSpectator);
  request.add_preferred_language_code(language);
  request.add_deeplink(link);
  request.add_experience_invite_id(invite);
  request.add_admin_access_override(entry.IsAdminOverride);
  request.add_password(password);
  return request.Finish();
}

}  // namespace

Task<Engine::Handle<Room>> RoomManager2D::InstantiateRoom(RoomEntry entry) {
  // Set before the first wait, so that GiveUp can already name the room while the request is under
  // way. It also replaces the id of an earlier attempt.
  _entering = entry.Address.RawRoomId;
  WireBuilder builder;
  const auto connect = WriteConnectRequest(builder, entry);
  // Until the room is there, nobody comes or goes.
  if (auto* session = Session::Instance()) session->ExpectRoomEvents();
  const auto response = co_await _session->Send<service::iso::ConnectRoomResponse>(std::move(builder), connect);
  const auto& table = Needed(response->room());
  if (table.info()) {  // a code name, or "home", may have led there
    if (auto* found = table.info()->address()) _entering = RoomAddress::Read(*found).RawRoomId;
  }
  const auto* ownerRecord = table.info() ? table.info()->owner() : nullptr;
  const auto local = User::Local();
  if (local) {
    // The owner gets the moderator's role even where the server doesn't set can_moderate. Without
    // an owner in the info, only can_moderate counts.
    const bool isOwner = ownerRecord && flatbuffers::GetString(ownerRecord->id()) == local->Id;
    local->UpdateRoles(response->is_spectating(), table.can_moderate() || isOwner);
  }
  const auto prefab = Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room");
  // The furnishing is awaited only after PrepareVisit has been called; awaiting it here would put
  // one after the other. The response is declared before the prepared tasks and is therefore
  // destroyed after them, which their references need.
  auto furnishing = Room2D::InstantiateAsync(Received<Room2D::Wire>(response, &table), prefab, false, response);
  const auto prepared = PrepareVisit(table);  // kept until all is there
  const auto room = co_await std::move(furnishing);
  room->StartVisit(std::make_unique<RoomController2D>(*room));
  // The user first: a server may list them among the others, too.
  if (auto* avatar = table.local_avatar()) {
    Guarded([&] { Avatar2D::Instantiate(*room, *avatar, true); });
  }
  room->FitInto({Screen::DisplayWidth(), Screen::DisplayHeight()});
  for (auto* avatar : Entries(table.remote_avatars())) Guarded([&] { Avatar2D::Instantiate(*room, *avatar); });
  if (auto* channels = Module::TryGet<IRoomChannelManager>()) {
    channels->UpdateChannels(table.channels(), room->Id(), {}, table.is_friends_with_owner());
  }
  // Whoever comes in sees people, not how they dress, unless that takes too long.
  constexpr double patience = 4;
  // Begun at second 100, the wait ends at 104 at the latest, give or take a frame. The handle is
  // tested in each round because the room may go away during a yield; the caller then gets an
  // empty handle.
  const double limit = Clock::Current().Seconds() + patience;
  try {
    while (room && (room->IsAnybodyDressing() || room->IsBackdropLoading()) && Clock::Current().Seconds() < limit) {
      co_await Async::Yield();
    }
  } catch (...) {  // the user has changed their mind
    // Nobody else will receive this room once the exception goes on to the caller, so it is
    // disposed of here.
    if (room) room->Dispose();
    throw;
  }
  co_return room;
}

void RoomManager2D::GiveUp() {
  // Without an id there is nothing to leave: for a code name that lasts until the response has
  // come.
  if (_entering) RoomController2D::SendLeaveRoomRequest(*_entering);  // the next request to enter one comes after this
}

std::vector<Connection> RoomManager2D::FollowPeople(std::function<void()> onCountChanged) {
  std::vector<Connection> listening;
  // Looked up for each message instead of being captured, so the listeners outlast a change of
  // room. It gives null when the current room is of another kind.
  auto here = [] { return dynamic_cast<Room2D*>(Module::Get<ICurrentRoom>().Room()); };
  listening.push_back(Signal::AddListener<ServerMessage<service::AvatarJoinedEvent>>([=](auto& message) {
    auto* current = here();
    if (!current || !message.Content->avatar()) return;
    RememberDescriptors(message.Content->descriptors());
    auto* known = Avatar2D::TryGet(*current, message.Content->avatar()->user_id());
    const bool isLocal = known && known->IsLocal();  // some servers tell the user, too
    // Someone who is already here is replaced and not counted again: five people stay five, while
    // a newcomer makes six. Whether it is the user has to be read before the old avatar is
    // disposed of.
    if (known) known->Dispose();
    else ++current->Info()->ActiveUsersCount;
    Guarded([&] { Avatar2D::Instantiate(*current, *message.Content->avatar(), isLocal); });
    onCountChanged();
  }));
  listening.push_back(Signal::AddListener<ServerMessage<service::AvatarLeftEvent>>([=](auto& message) {
    auto* current = here();
    if (!current) return;
    if (User::Local() && flatbuffers::GetString(message.Content->user_id()) == User::Local()->Id) {
      Signal::Dispatch(Signals::UserKicked{});
      // A listener may have closed the room on that signal, and current would then point to
      // nothing.
      if (!here()) return;
    }
    if (auto* avatar = Avatar2D::TryGet(*current, message.Content->user_id())) {
      // The signal carries the avatar itself, so it has to go out before the avatar is disposed
      // of.
      if (avatar->Status() == PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerEndTyping{avatar});
      avatar->Dispose();
    }
    // Counted down even if no avatar was found, but not below zero.
    current->Info()->ActiveUsersCount = std::max(current->Info()->ActiveUsersCount - 1, 0);
    onCountChanged();
  }));
  listening.push_back(Signal::AddListener<ServerMessage<service::iso::SpectatorCountChangedEvent>>([=](auto& message) {
    if (auto* current = here()) current->Info()->SpectatorCount = Saturate<int32_t>(message.Content->spectator_count());
    onCountChanged();
  }));
  return listening;
}

}  // namespace Vaziza::VirtualWorld
