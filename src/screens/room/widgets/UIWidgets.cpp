#include "screens/room/widgets/UIWidgets.h"

#include "app/INewUserJourneyManager.h"
#include "core/signals/UserSignals.h"
#include "net/Envelope.h"
#include "rooms/RoomAddress.h"
#include "screens/room/widgets/UIEventHudHead.h"
#include "screens/room/widgets/UIHudHead.h"
#include "ui/commands/Commands.h"
#include "ui/commands/DeepLink.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWidgets, UIView)

static bool LeadsToMissions(const HudWidget& widget) {
  const auto link = DeepLinkParser::Parse(widget.DeeplinkUrl);
  const auto command = link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
  return command.As<RouteToMissionSelection>() || command.As<RouteToActiveMission>();
}

void UIWidgets::Bind() {
  SetPicking(Engine::PickingMode::Ignore);
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::user::VWWidgetsUpdatedEvent>>(
      [this](auto& message) {
        if (auto* configuration = message.Content->configuration()) Show(HudWidget::Read(*configuration));
      }));
  _listening.push_back(Signal::AddListener<Signals::NewUserJourneyStateChanged>([this](auto&) { Show(); }));
  // The season's phone brings shortcuts of its own.
  _listening.push_back(Signal::AddListener<Signals::SeasonPhoneShow>(
      [this](auto& phone) { EnableInClassList("widgets__hidden", phone.Show); }));
}

void UIWidgets::Fetch(WidgetCategory category, std::string id, std::string instanceId) {
  _fetch.Run([this, category, id, instanceId](Newest::Turn turn) -> Task<> {
    const auto configuration = co_await GetVWWidgetsConfigurationAsync(category, id, instanceId);
    if (turn.IsNewest()) Show(HudWidget::Read(*configuration));
  });
}

void UIWidgets::FetchOfRoom(const RoomAddress& address) {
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
  for (auto& widget : _all) {
    if (journey && journey->ShowOnlyMissionsWidget() && !LeadsToMissions(widget)) continue;
    Ref<UIView> head;
    if (widget.IsOfEvent) head = UIView::Instantiate<UIEventHudHead>();
    else head = UIHudHead::Instantiate(widget);
    if (auto* side = std::get_if<HudWidget::Side>(&widget.Position)) {
      containers[*side == HudWidget::Side::Right]->Add(head);
      continue;
    }
    const auto middle = std::get<Vector2>(widget.Position);
    head->AddToClassList("hud-head--free");
    head->Style().SetLeft(Engine::Length::Percent(middle.x));
    head->Style().SetTop(Engine::Length::Percent(middle.y));
    _overlayWidgetsContainer->Add(head);
  }
}

}  // namespace Vaziza::UI
