/*
 * Sends small requests about rooms that need no queue and keep no state. The indicator is posted
 * as an event without waiting, while the spectator list and the widgets configuration are asked
 * for and awaited. The latter also tells the rest of the client, by signal, whether the season's
 * phone is to be shown.
 */
#include "rooms/RoomRequests.h"

#include "core/signals/UserSignals.h"
#include "items/AskServer.h"
#include "net/WireRead.h"
#include "social/User.h"
#include "world/Room.h"

namespace Vaziza {

namespace indicator = fbs::room::indicator;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;

void SetUserIndicator(indicator::UserStatusType status) {
  auto* current = VirtualWorld::Room::Current();
  if (!current || !User::Local()) return;
  WireBuilder builder;
  flatbuffers::Offset<indicator::Indicator> shown;
  // For Unknown the offset stays zero, so the event goes out without an indicator, which is how
  // the one shown before is taken away.
  if (status != indicator::UserStatusType::Unknown) {
    // The inner table is finished before the one around it, and the union needs both its type and
    // the offset.
    auto content = indicator::CreateUserStatusIndicator(builder, status);
    shown = indicator::CreateIndicator(builder, indicator::AnyIndicatorContent::UserStatusIndicator, content.Union());
  }
  const auto userId = builder.Text(User::Local()->Id), roomId = builder.Text(current->InstanceId());
  auto event = room::CreateSetIndicatorEvent(builder, shown, userId, roomId);
  Module::Get<ISession>().Post(std::move(builder), event);
}

Task<UserPage<Ref<User>>> GetSpectatorsListAsync(std::string roomId, int page) {
  WireBuilder builder;
  auto request = room::iso::CreateGetSpectatorListRequest(builder, builder.Text(roomId), uint32_t(page));
  auto answer = co_await AskServer<room::iso::GetSpectatorListResponse>(std::move(builder), request);
  co_return {User::GetAll(answer->spectators()), answer->has_more()};
}

Task<Received<WidgetsConfiguration>> GetVWWidgetsConfigurationAsync(WidgetCategory category, std::string id,
                                                                    std::string instanceId) {
  WireBuilder builder;
  const auto place = id.empty() ? 0 : builder.Text(id), instance = instanceId.empty() ? 0 : builder.Text(instanceId);
  auto request = user::CreateGetVWWidgetsRequest(builder, category, place, instance);
  auto answer = co_await AskServer<user::GetVWWidgetsResponse>(std::move(builder), request);
  // The configuration lies inside the answer's buffer, so the answer is handed over together with
  // the pointer into it.
  Received<WidgetsConfiguration> configuration(answer, &Needed(answer->configuration()));
  Signal::Dispatch(Signals::SeasonPhoneStatusChanged{configuration->show_season_phone()});
  co_return configuration;
}

}  // namespace Vaziza
