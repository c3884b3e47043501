/*
 * Carries the poses of figures between clients by way of the world's server. Hear lets another
 * player's figure imitate what the server passes on; a pose of the local player only sets the flag
 * without which Tell sends nothing. Tell compares the current pose with the last one sent and
 * builds a message if it is due. Places travel without the world's virtual offset: Tell takes it
 * off and Hear adds the offset of its own world.
 */
#include "world3d/PoseExchange.h"

#include "net/WireReader.h"
#include "world3d/GameClient.h"
#include "world3d/Poses_generated.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza {

namespace runtime = fbs::runtime;

void PoseExchange::Hear(std::string_view message) {
  Received<runtime::PoseMessage> content;
  try {
    content = ReadBuffer<runtime::PoseMessage>(message);
  } catch (const WireError&) {
    return;  // that server means something else by it
  }
  const auto* said = content->pose();
  const auto player = said ? _client.FindPlayer(said->session_id()) : nullptr;
  if (!player) return;
  if (player->IsLocal()) {
    _isWanted = true;
    return;
  }
  constexpr float farthest = 1e5f;
  const Vector3 place{said->x(), said->y(), said->z()};
  auto* character = player->Character();
  // The comparison is negated so that coordinates that are NaN are turned away too. The state has
  // to pass here before it is cast to the enum below.
  if (!character || !(Length(place) < farthest) || said->state() > int(CharacterState::Jogging)) return;
  auto& world = _client.World();
  character->Imitate({.time = double(said->time()) / 1000, .place = place + world.VirtualOffset,
                      .state = CharacterState(said->state()), .animation = flatbuffers::GetString(said->animation()),
                      .loops = said->loops(), .anchor = world.TryGetNetworkObject<Anchor>(said->anchor_id())});
}

// A figure on an anchor doesn't count as moved, whatever its place. Others are measured against
// the last pose sent, so slow steps add up until they exceed 0.01.
bool PoseExchange::HasChanged(const CharacterPose& pose) const {
  constexpr float least = 0.01f;
  return pose.state != _last.state || pose.anchor.Get() != _last.anchor.Get() || pose.animation != _last.animation ||
         (!pose.anchor && Length(pose.place - _last.place) > least);
}

void PoseExchange::Tell() {
  const auto self = _isWanted ? _client.LocalPlayer() : nullptr;
  auto* character = self ? self->Character() : nullptr;
  if (!character) return;
  auto pose = character->CurrentPose();
  pose.time = Clock::Current().Seconds();
  constexpr double interval = 0.1;
  // Another figure, state or anchor goes out at once. A new animation or place waits until 0.1
  // seconds after the last message, so plain walking gives about ten a second at most.
  const bool isNew = _told.Get() != character || pose.state != _last.state || pose.anchor.Get() != _last.anchor.Get();
  if (!isNew && (!HasChanged(pose) || pose.time - _last.time < interval)) return;
  _told = character;
  _last = pose;
  const auto place = pose.place - _client.World().VirtualOffset;
  WireBuilder builder;
  // FlatBuffers wants a text finished before the table that refers to it is begun; 0 leaves the
  // field out.
  const auto animation = pose.animation.empty() ? 0 : builder.Text(pose.animation);
  const auto said = runtime::CreatePose(builder, self->Id(), uint64_t(pose.time * 1000), place.x, place.y, place.z,
                                        uint8_t(pose.state), animation, pose.loops, pose.anchor ? pose.anchor->NetworkId : 0);
  const auto message = runtime::CreatePoseMessage(builder, uint8_t(fbs::game::AnyGameMessage::FireServerEvent), said);
  _client.SendMessage(std::move(builder).Finish(message));
}

}  // namespace Vaziza
