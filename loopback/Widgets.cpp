/*
 * Writes the shortcuts over a room, both for clients that ask and for those that are told of a
 * change. Both ways go through WriteWidgets, which takes the season's telephone from call.account.
 */
#include "loopback/Widgets.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;

static auto WriteWidgets(Call& call) {
  // In seconds, and a length rather than a time of day: whenever the widgets are written, the two
  // hours begin anew.
  constexpr int twoHours = 7200;
  const auto ends = fbs::misc::CreateNullableInt(call.out, twoHours);
  const auto gifts = fbs::home::CreateListWidget(
      call.out, call.Text("gifts"), call.Text("addressables://GoldGiftBox"), call.Text("#FF7A59"),
      call.Text("vaziza://gift"), fbs::home::HomeWidgetPositionType::Right, call.Text("Gifts"), false, ends);
  const auto event = fbs::home::CreateEventWidget(call.out, call.Text("event"), fbs::home::HomeWidgetPositionType::Right);
  const auto widgets = call.out.CreateVector(
      std::vector{fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::ListWidget, gifts.Union()),
                  fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::EventWidget, event.Union())});
  return user::CreateWidgetsConfiguration(call.out, widgets, call.account->hasSeasonPhone);
}

void AddWidgetAnswers(Server& server) {
  server.Answer([](Call& call, const user::GetVWWidgetsRequest&) {
    return user::CreateGetVWWidgetsResponse(call.out, WriteWidgets(call));
  });
}

void TellWidgets(Server& server, bool hasPhone) {
  for (auto* account : server.SignedIn()) {
    // The flag has to be set before the push, since WriteWidgets reads it from the account.
    account->hasSeasonPhone = hasPhone;
    server.PushTo(*account, [account](Call& call) {
      // This call answers no request, so the account is put in here for WriteWidgets.
      call.account = account;
      return user::CreateVWWidgetsUpdatedEvent(call.out, WriteWidgets(call));
    });
  }
}

}  // namespace Vaziza::Loopback
