/*
 * Puts together the shortcuts that a client shows, when it asks and when they change. WriteWidgets
 * reads what to show from the call's account: gifts, the mission link and the season's phone. The
 * functions around it set those flags first, then send the result as an answer or push it.
 */
#include "loopback/server/Widgets.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;

static auto WriteWidgets(Call& call) {
  const auto gifts = fbs::home::CreateListWidget(
      call.out, call.Text("gifts"), call.Text("addressables://GoldGiftBox"), call.Text("#FF7A59"),
      call.Text("vaziza://gift"), fbs::home::HomeWidgetPositionType::Right, call.Text("Gifts"));
  const auto event = fbs::home::CreateEventWidget(call.out, call.Text("event"), fbs::home::HomeWidgetPositionType::Right);
  // The event is always there. Gifts go before it and quests after it, so the order of these steps
  // is the order that is sent.
  std::vector all{fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::EventWidget, event.Union())};
  if (call.account->hasGifts) {
    all.insert(all.begin(), fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::ListWidget, gifts.Union()));
  }
  if (const auto& link = call.account->missionsLink; !link.empty()) {
    const auto missions = fbs::home::CreateListWidget(
        call.out, call.Text("missions"), call.Text(call.server.Address("/content/things/badge-winner.webp")),
        call.Text("#8A6BFF"), call.Text(link), fbs::home::HomeWidgetPositionType::Right, call.Text("Quests"));
    all.push_back(fbs::home::CreateHomeWidget(call.out, fbs::home::AnyWidget::ListWidget, missions.Union()));
  }
  return user::CreateWidgetsConfiguration(call.out, call.out.CreateVector(all), call.account->hasSeasonPhone);
}

void AddWidgetAnswers(Server& server, std::function<bool(const Account&)> hasGifts) {
  server.Answer([hasGifts = std::move(hasGifts)](Call& call, const user::GetVWWidgetsRequest&) {
    // Kept on the account, so that a later TellWidgets shows the same without asking again.
    // Without a function the flag stays as it is.
    if (hasGifts) call.account->hasGifts = hasGifts(*call.account);
    return user::CreateGetVWWidgetsResponse(call.out, WriteWidgets(call));
  });
}

void TellWidgets(Server& server, Account& account) {
  server.PushTo(account, [&](Call& call) {
    // WriteWidgets reads the call's account, so it has to be set before.
    call.account = &account;
    return user::CreateVWWidgetsUpdatedEvent(call.out, WriteWidgets(call));
  });
}

void TellWidgets(Server& server, bool hasPhone) {
  for (auto* account : server.SignedIn()) {
    // Set before the push, which reads it.
    account->hasSeasonPhone = hasPhone;
    TellWidgets(server, *account);
  }
}

}  // namespace Vaziza::Loopback
