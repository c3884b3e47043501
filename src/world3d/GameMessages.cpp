/*
 * Acts on each message that the script world hands back to the client. HandleMessage picks a
 * handler by content type, and the handlers update the lists of players and scenes before they
 * tell listeners. StartSession gives the session id by which AddPlayer recognizes the user.
 * PreloadScene loads a scene and answers the server; LoadScene then gives it its number, which the
 * messages on joining and leaving a scene must match. Messages on unknown players or objects are
 * ignored.
 */
#include "avatar/Outfit.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "net/WireRead.h"
#include "net/WireReader.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "world3d/ChatSignals.h"
#include "world3d/GameClient.h"
#include "world3d/PoseExchange.h"
#include "world3d/characters/Character.h"

// What a world's server says.
namespace Vaziza {

namespace game = fbs::game;

namespace {

// An absent id becomes a default one. The parts are signed on the wire and are cast back the same
// way when PreloadScene is answered.
ObjectId ReadId(const game::ObjectId* id) {
  return id ? ObjectId(uint32_t(id->a()), uint32_t(id->b()), uint32_t(id->c())) : ObjectId();
}

Vector3 ReadVector(const fbs::geometry::Vec3* v) { return v ? Vector3{v->x(), v->y(), v->z()} : Vector3(); }

std::vector<WorldRole> ReadRoles(const flatbuffers::Vector<flatbuffers::Offset<game::WorldRole>>* roles) {
  return ReadAll(roles, &WorldRole::Read);
}

}  // namespace

void GameClient::HandleMessage(std::span<const uint8_t> bytes) {
  const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  const auto message = ReadBuffer<game::GameMessage>(text);
  // The type of the content chooses the Handle overload, so a new message needs both a case below
  // and an overload.
  auto handle = [&]<class T>(const T* content) { Handle(Needed(content)); };
  using enum game::AnyGameMessage;
  switch (message->content_type()) {
    case AddPlayer: return handle(message->content_as_AddPlayer());
    case RemovePlayer: return handle(message->content_as_RemovePlayer());
    case UpdatePlayer: return handle(message->content_as_UpdatePlayer());
    case UpdateOutfit: return handle(message->content_as_UpdateOutfit());
    case PlayerCharacterChanged: return handle(message->content_as_PlayerCharacterChanged());
    case PlayerIndicatorChanged: return handle(message->content_as_PlayerIndicatorChanged());
    case PlayerJoinedScene: return handle(message->content_as_PlayerJoinedScene());
    case PlayerLeftScene: return handle(message->content_as_PlayerLeftScene());
    case UpdateSpectatorCount: return handle(message->content_as_UpdateSpectatorCount());
    case StartSession: return handle(message->content_as_StartSession());
    case PreloadScene: return handle(message->content_as_PreloadScene());
    case LoadScene: return handle(message->content_as_LoadScene());
    case InstantiateObject: return handle(message->content_as_InstantiateObject());
    case DestroyObject: return handle(message->content_as_DestroyObject());
    // Takes the raw bytes, not the parsed message.
    case FireClientEvent: return _poses->Hear(text);
    case AddChat:
    case ChannelCreated:
    case ChannelDestroyed:
    case PlayerJoinedChannel:
    case PlayerLeftChannel:
    case VoiceStateChanged:
    case ChatStateChanged: return ChatMessage.SendToAll(*message);
    case ChatRequest:
    case ChangeVoiceStateRequest:
    case OverrideVoiceStateRequest:
      // Requests go out to the server byte for byte, and are dropped when there is no connection.
      if (_connection) _connection->Send(bytes);
      return;
    default: return;
  }
}

// --- People

void GameClient::Handle(const game::AddPlayer& message) {
  const auto* record = message.user();
  // Without a user record or its id there is nobody to look up, so the message is skipped.
  if (!record || !record->id()) return;
  const bool isLocal = message.session_id() == _sessionId;
  // While IsModerator is unset, nobody counts as a moderator of this place.
  const auto user = User::Get(*record, IsModerator && IsModerator(record->id()->str()), isLocal);
  user->UpdateBlocked(message.is_blocked());
  // A session that is already listed is replaced, so its id stays unique in _players and
  // FindPlayer has one answer. The new entry goes to the end.
  std::erase_if(_players, [&](auto& player) { return player->Id() == message.session_id(); });
  const auto player =
      std::make_shared<Player>(*this, message.session_id(), user, isLocal, ReadRoles(message.roles()), message.is_muted());
  _players.push_back(player);
  PlayerJoined.SendToAll(*player);
}

// They are there until everybody has heard of it.
void GameClient::Handle(const game::RemovePlayer& message) {
  const auto player = FindPlayer(message.session_id());
  if (!player) return;
  // Ends the typing display here, as a player who has gone will not change the indicator any more.
  if (player->Status() == VirtualWorld::PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerEndTyping{player.get()});
  RemoveFrom(_world.Active(), player);
  // RemoveFrom drops only the entry for the active scene and tells of it; whatever else is left of
  // the player goes silently.
  std::erase_if(_inScenes, [&](auto& place) { return place.second == player; });
  std::erase(_players, player);
  PlayerLeft.SendToAll(*player);
  if (auto* character = player->Character()) {
    // The player lets go of the character before its node is destroyed, so no pointer to it stays
    // behind. Both come after PlayerLeft, whose listeners may still want the character.
    player->SetCharacter(nullptr);
    character->Owner().Destroy();
  }
}

void GameClient::Handle(const game::UpdatePlayer& message) {
  const auto player = FindPlayer(message.session_id());
  if (!player) return;
  const bool wasMuted = player->MutedByModerator();
  player->Update(ReadRoles(message.roles()), message.is_muted());
  // Only a changed mute is signalled; new roles alone are not.
  if (wasMuted != player->MutedByModerator()) Signal::Dispatch(Signals::VoiceStateChangedEvent{player->Id()});
}

void GameClient::Handle(const game::UpdateOutfit& message) {
  const auto player = FindPlayer(message.session_id());
  if (player) player->HandleUpdateOutfit(Outfit::Read(message.outfit(), message.pet()));
}

void GameClient::Handle(const game::PlayerCharacterChanged& message) {
  const auto player = FindPlayer(message.session_id());
  if (!player) return;
  const auto* figure = _world.TryGetNetworkObject<Engine::Node>(message.character_id());  // some servers name that
  // The id may belong to the figure's node or directly to its Character. If neither is found, the
  // player is left without a character.
  auto* character = figure ? figure->Get<Character>() : _world.TryGetNetworkObject<Character>(message.character_id());
  player->SetCharacter(character);
  if (character) character->Owner().SetName(player->Name());
}

void GameClient::Handle(const game::PlayerIndicatorChanged& message) {
  using VirtualWorld::PlayerStatus;
  const auto player = FindPlayer(message.session_id());
  if (!player || player->IsLocal()) return;  // an echo may be late
  player->SetStatus(message.status() == game::IndicatorStatus::Voice    ? PlayerStatus::Voice
                    : message.status() == game::IndicatorStatus::Typing ? PlayerStatus::Typing
                                                                        : PlayerStatus::None,
                    false);
}

void GameClient::Handle(const game::PlayerJoinedScene& message) {
  const auto player = FindPlayer(message.session_id());
  auto* scene = _world.Active();
  const std::pair place(message.scene_id(), player);
  // Joins count only for the active scene under the number that LoadScene gave it, and a repeated
  // one isn't announced again.
  if (!player || !scene || scene->Id() != message.scene_id() || std::ranges::find(_inScenes, place) != _inScenes.end()) return;
  _inScenes.push_back(place);
  PlayerJoinedScene.SendToAll(*scene, *player);
}

void GameClient::Handle(const game::PlayerLeftScene& message) {
  auto* scene = _world.Active();
  if (scene && scene->Id() == message.scene_id()) RemoveFrom(scene, FindPlayer(message.session_id()));
}

void GameClient::RemoveFrom(Lua::WorldScene* scene, const Ref<Player>& player) {
  // The event depends on an entry having been erased. If PlayerLeftScene comes first and
  // RemovePlayer follows, listeners therefore hear of the leaving once.
  if (scene && player && std::erase(_inScenes, std::pair(scene->Id(), player)) > 0) PlayerLeftScene.SendToAll(*scene, *player);
}

void GameClient::Handle(const game::UpdateSpectatorCount& message) {
  if (OnSpectatorCount) OnSpectatorCount(message.count());
}

// --- Places

void GameClient::Handle(const game::StartSession& message) {
  // Needed before the first AddPlayer, which compares its session with this to tell whether the
  // player is the user.
  _sessionId = message.session_id();
  _isSpectator = message.is_spectator();
  if (const auto& local = User::Local()) local->UpdateRoles(_isSpectator, local->IsModerator);
}

void GameClient::Handle(const game::PreloadScene& message) {
  const auto sceneId = ReadId(message.asset_id());
  BeginLoading(sceneId);
  _preload.Run([this, sceneId](Newest::Turn turn) -> Task<> {
    // The error is kept until the turn has been checked: a failed load that a newer scene has
    // overtaken must not end the visit.
    std::exception_ptr trouble;
    try {
      co_await _scenes.LoadActiveSceneAsync(sceneId);
    } catch (...) {
      trouble = std::current_exception();
    }
    // Also stops after Leave or Lose, when there is no server left to answer.
    if (!turn.IsNewest() || !_connection) co_return;
    if (trouble) co_return Lose(trouble);  // there is nothing to be in
    WireBuilder builder;
    const auto id = game::CreateObjectId(builder, int(sceneId.A()), int(sceneId.B()), int(sceneId.C()));
    // Sends the same id back, so the server can tell which scene is ready.
    const auto done = game::CreatePreloadSceneDone(builder, id);
    Send(std::move(builder), done);
  });
  // LoadAsync is over as soon as a scene is named, whether or not it has loaded. Later scenes find
  // _connecting empty and finish nothing.
  if (auto connecting = std::exchange(_connecting, std::nullopt)) connecting->Finish();
}

// One message may stand for both scenes: their ids then follow each other.
void GameClient::Handle(const game::LoadScene& message) {
  uint32_t nextNetworkId = message.base_network_id();
  // Number 0 means the global scene. The first message loads it whatever its number, and it takes
  // its ids first: if it uses three from 100, the active scene begins at 103.
  if (message.scene_id() == 0 || !_isGlobalLoaded) {
    _isGlobalLoaded = true;
    _world.Global().Load(_world.Global().Root(), nextNetworkId);
  }
  if (message.scene_id() == 0) return;
  // Runs when the function is left, by return or by exception. If a script has asked for more time
  // during Load, the screen stays until CheckTime ends it.
  const auto end = Connection([this] {  // even if it fails
    if (!_extendedUntil) EndLoading();
  });
  auto* scene = _world.Active();
  if (!scene) return;
  // From here on, joins and leaves that carry this number are accepted.
  scene->SetId(message.scene_id());
  _inScenes.clear();  // nobody has come yet, even if the user was here before
  scene->Load(scene->Root(), nextNetworkId);
}

void GameClient::Handle(const game::InstantiateObject& message) {
  if (!_world.Active() || !message.prefab_id()) return;
  auto* node = _scenes.Instantiate(ReadId(message.prefab_id()));
  if (!node) return;
  // The server's positions don't include the world's offset. Place and rotation are set before
  // Load, so what starts there finds the node where it belongs.
  node->SetPosition(ReadVector(message.postion()) + _world.VirtualOffset);
  node->SetRotation(Quaternion::Euler(ReadVector(message.rotation())));
  uint32_t nextNetworkId = message.network_id();
  _world.Active()->Load(*node, nextNetworkId);
}

void GameClient::Handle(const game::DestroyObject& message) {
  // An id that is no longer known is ignored, so destroying twice does no harm.
  if (auto* node = _world.TryGetNetworkObject<Engine::Node>(message.network_id())) node->Destroy();
}

}  // namespace Vaziza
