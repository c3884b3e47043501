/*
 * Gets the widgets of a place, by a fetch or from a server message, and lays them out as heads on
 * the left, on the right or freely. Both ways store the list in _all and rebuild the heads from
 * it. Changes to the new user's journey or the event wallet rebuild them from the same list, since
 * what is shown also depends on that state. The stored widgets therefore stay as they came, and
 * each pass fills in copies.
 */
#include "screens/room/widgets/UIWidgets.h"

#include "commands/AppCommand.h"
#include "commands/Events.h"
#include "core/signals/UserSignals.h"
#include "events/EventWallet.h"
#include "events/IEventManager.h"
#include "events/missions/MissionsManager.h"
#include "l10n/strings/screens/room/widgets.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "rooms/RoomAddress.h"
#include "screens/room/widgets/UIHudHead.h"
#include "shop/ShopSignals.h"
#include "social/INewUserJourneyManager.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWidgets, UIView)

namespace {

// How much of it the user has for the event; as long as some is missing also, in turns, when there is more.
std::string DescribeEnergy() {
  constexpr int turn = 4;  // seconds
  const auto* events = Module::TryGet<Events::IEventManager>();
  const auto wallet = events ? events->Wallet() : nullptr;
  if (!wallet) return {};
  const auto& energy = wallet->Energy;
  // Seconds 0 to 3 divided by 4 give an even 0 and show the amount, 4 to 7 an odd 1 and show the
  // time, unless the energy is full.
  if (energy.Amount() >= energy.Max() || int64_t(Clock::Current().Seconds()) / turn % 2 == 0) {
    return Strings::num_out_of.Format(energy.Amount(), energy.Max());
  }
  const auto left = energy.NextIncrementAt() - Clock::Current().UtcNow();
  // Rounded up, so 0.4 seconds left still reads as 1.
  return LocalizedValue::TimeLeft(int32_t(std::chrono::ceil<std::chrono::seconds>(left).count())).Value;
}

// False: there is nothing to show.
bool SetEvent(HudWidget& widget) {
  const auto* events = Module::TryGet<Events::IEventManager>();
  const auto event = events ? events->ActiveEventData() : std::nullopt;
  if (!event || !User::Local() || User::Local()->IsSpectator) return false;
  widget.ImageUrl = event->HudImageUrl;
  widget.EndsAt = event->EndsAt;
  // The function and not its result, so the head can ask again as the text changes.
  widget.Status = DescribeEnergy;
  widget.BackgroundColor = ToColor({53, 155, 249});
  widget.DeeplinkUrl = "vaziza://event-info";
  return true;
}

}  // namespace

void UIWidgets::Bind() {
  // Presses between the heads go through to what lies below.
  SetPicking(Engine::PickingMode::Ignore);
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::user::VWWidgetsUpdatedEvent>>(
      [this](auto& message) {
        if (auto* configuration = message.Content->configuration()) Show(HudWidget::Read(*configuration));
      }));
  _listening.push_back(Signal::AddListener<Signals::NewUserJourneyStateChanged>([this](auto&) { Show(); }));
  _listening.push_back(Signal::AddListener<Signals::EventWalletUpdated>([this](auto&) { Show(); }));
  // The season's phone brings shortcuts of its own.
  _listening.push_back(Signal::AddListener<Signals::SeasonPhoneShow>(
      [this](auto& phone) { EnableInClassList("widgets__hidden", phone.Show); }));
}

void UIWidgets::Fetch(WidgetCategory category, std::string id, std::string instanceId) {
  // The arguments are captured by value, because the request goes on after Fetch has returned.
  _fetch.Run([this, category, id, instanceId](Newest::Turn turn) -> Task<> {
    // Lives outside the inner coroutine, so the answer is still there when that one is done.
    Received<fbs::networking::socket::user::WidgetsConfiguration> configuration;
    co_await KeepAsking("UIWidgets.Fetch", [&]() -> Task<> {
      configuration = co_await GetVWWidgetsConfigurationAsync(category, id, instanceId);
    });
    // If the user moves on during a fetch, a late answer for the earlier place must not replace
    // the newer one.
    if (turn.IsNewest()) Show(HudWidget::Read(*configuration));
  });
}

void UIWidgets::FetchOfRoom(const RoomAddress& address) {
  // The raw id goes first where there is one; a missing instance is sent as empty text.
  Fetch(address.IsWorld() ? WidgetCategory::World : WidgetCategory::IsoRoom, address.RawRoomId.value_or(address.Value),
        address.InstanceId.value_or(""));
}

void UIWidgets::Show(std::vector<HudWidget> widgets) {
  _all = std::move(widgets);
  Show();
}

void UIWidgets::Show() {
  const std::array containers{_leftWidgetsContainer.Get(), _rightWidgetsContainer.Get(),
                              _overlayWidgetsContainer.Get()};
  for (auto& container : containers) ClearAndDisposeChildren(*container);
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  for (auto widget : _all) {
    const auto command = widget.Command();
    const bool isMissions = command.As<RouteToMissionSelection>() || command.As<RouteToActiveMission>();
    if (journey && journey->ShowOnlyMissionsWidget() && !isMissions) continue;
    if (widget.IsEvent && !SetEvent(widget)) continue;
    if (journey && journey->ShowDailyQuestsCoachMark() && command.As<RouteToMissionSelection>()) {
      widget.CoachMarkText = Strings::get_outfits;
    }
    if (auto* mission = command.As<RouteToActiveMission>()) {
      // The head asks long after this loop, so the id is copied and the manager looked up each
      // time. Without a manager there is no news.
      widget.HasNews = [id = mission->UserCampaignId] {
        const auto* missions = MissionsManager::Instance();
        return missions && missions->CountUncollectedQuests(id) > 0;
      };
    }
    // The head takes its own copy and sets itself up at once, so changes to the widget have to be
    // made above.
    auto head = UIHudHead::Instantiate(widget);
    if (auto* side = std::get_if<HudWidget::Side>(&widget.Position)) {
      // The comparison serves as the index: true is 1, the right container, and false is 0, the
      // left. The order of the array has to match.
      containers[*side == HudWidget::Side::Right]->Add(head);
      continue;
    }
    // Holds a point for certain, as the variant's other type was dealt with above.
    const auto middle = std::get<Vector2>(widget.Position);
    head->AddToClassList("hud-head--free");
    head->Style().SetLeft(Engine::Length::Percent(middle.x));
    head->Style().SetTop(Engine::Length::Percent(middle.y));
    _overlayWidgetsContainer->Add(head);
  }
}

}  // namespace Vaziza::UI
