/*
 * Sends the user's room entry to the server and turns the answer into what is needed to start the
 * world.
 */
#include "world3d/ConnectWorld.h"

#include "net/ISession.h"

namespace Vaziza {

namespace service = fbs::networking::socket::world;

Task<WorldConnectResult> ConnectWorld(RoomEntry entry) {
  WireBuilder builder;
  // An offset of 0 leaves the field out of the request, so an empty text is sent as absent.
  // FlatBuffers needs these strings finished before the table that refers to them is begun.
  auto text = [&](const std::string& value) { return value.empty() ? 0 : builder.Text(value); };
  const auto address = entry.Address.Serialize(builder);
  const auto invite = text(entry.InviteId), link = text(entry.DeepLink), password = text(entry.Password);
  const auto request =
      service::CreateConnectWorldRequest(builder, address, invite, entry.IsAdminOverride, link, password);
  const auto answer =
      co_await Module::Get<ISession>().Send<service::ConnectWorldResponse>(std::move(builder), request);

  WorldConnectResult result{.ManifestUrl = flatbuffers::GetString(answer->manifest_url()),
                            .RealmUrl = flatbuffers::GetString(answer->url()),
                            .OwnedRoomId = {},
                            .Address = answer->address() ? RoomAddress::Read(*answer->address()) : entry.Address,
                            .Instance = {}};
  // Without an instance the limit stays at its default of 100 and the room has no owner.
  if (const auto* instance = answer->instance()) {
    // The instance points into the answer's buffer, so both are handed on together.
    result.Instance = {answer, instance};
    result.PlayerLimit = int(instance->player_limit());
    if (instance->is_owned_room()) result.OwnedRoomId = flatbuffers::GetString(instance->id());
  }
  co_return result;
}

}  // namespace Vaziza
