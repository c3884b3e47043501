/*
 * Puts signs over the entities of a room and decides what a press on them does. The setters choose
 * a Sign and pass it to Show, which replaces the former one, keeps the new one in the entity's
 * IndicatorBinding and adds its element to the world overlay. A press goes to the room's
 * controller unless Show was given an action of its own. The status of a player is a second
 * element of the same binding and lives apart from the sign. LoadAsync makes the overlay and
 * SetContainer puts it into the view of a room; before LoadAsync and after Unload the setters add
 * no elements.
 */
#include "ui/IndicatorManager.h"

#include "commands/AppCommandScheduler.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/Main.h"
#include "commands/Places.h"
#include "core/Log.h"
#include "core/SpellId.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/TweenStyle.h"
#include "engine/ui/StyleSheet.h"
#include "ui/UIWorld.h"
#include "ui/UIWorldElement.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "world/Room.h"
#include "world2d/RoomController2D.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(IndicatorManager)

using enum IndicatorBinding::ActionType;

namespace {

constexpr float BounceHeight = 8, BounceDuration = 2;  // units, and seconds for each way

// As servers name them, and the picture of each.
constexpr std::pair<std::string_view, std::string_view> Icons[] = {
    {"indicator-gacha", "gift"},
    {"indicator-sell", "money-bag"},
    {"indicator-shop", "marketplace"},
    {"indicator_exclamation", "exclamation"},
    {"action_claim", "claim-grab"},
    {"indicator-npc", "message"},
    {"indicator-tipjar", "money-bag"},
    {"indicator-design-contest", "edit"},
    {"action_style_challenge", "closet"},
    {"indicator-starter-room-inbox", "inbox"},
    {"indicator-starter-room-gifts", "gift"},
    {"indicator-starter-room-edit-avatar", "closet"},
    {"indicator-starter-room-travel", "travel-places"},
};

bool IsAddress(std::string_view icon) { return icon.starts_with("https://") || icon.starts_with("http://"); }

}  // namespace

void IndicatorBinding::Act(const Entity& entity) const {
  const auto id = SpellId(entity.Id());
  switch (_sign.Type) {
    case Status: break;
    case Link: return Signal::Dispatch(Signals::OpenIndicatorLink{_sign.Link});
    case Setup: return ScheduleCommand(RouteToUserGrabSetup{_sign.GrabId, id, _sign.IsEnabled});
    case UserGrab: return ScheduleCommand(RouteToUserGrab{_sign.GrabId, id});
    case UserGrabClaim: return ScheduleCommand(RouteToUserGrabClaim{_sign.GrabId, id, _sign.IsEnabled});
    // Calling an empty std::function throws, so whoever sets an event indicator has to give an
    // action.
    case Event: return _sign.Act();
  }
}

void IndicatorBinding::OnDestroyed() {
  for (auto* shown : {&_element, &_status}) {
    // The member is emptied before the element is disposed of, so whatever runs meanwhile no
    // longer finds it here.
    if (auto element = std::exchange(*shown, nullptr)) element->Dispose();
  }
}

// --- Which sign

void IndicatorManager::SetActionIndicator(Entity& entity, const std::string& icon, const std::string& link) {
  constexpr std::string_view small = "-small";
  // "indicator-shop-small" has 20 characters; without the 6 of the ending, "indicator-shop" is
  // left, which finds "marketplace".
  const auto name = std::string_view(icon).substr(0, icon.size() - (icon.ends_with(small) ? small.size() : 0));
  const auto* known = std::ranges::find(Icons, name, &std::pair<std::string_view, std::string_view>::first);
  if (IsAddress(icon)) return Show(entity, {.Type = Link, .Icon = icon, .Link = link});
  if (known != std::end(Icons)) return Show(entity, {.Type = Link, .Icon = std::string(known->second), .Link = link});
  // An unknown name also takes away the former sign, or the entity would go on showing one that no
  // longer holds.
  Log::Error("Cannot match {} with ActionIndicatorType!", icon);
  RemoveIndicator(entity);
}

void IndicatorManager::SetUserGrabIndicator(Entity& entity, const UserGrab& grab) {
  // Show removes the former sign as well, but none of the branches may apply, and then the entity
  // must end up without one.
  RemoveIndicator(entity);
  // The order decides for who may do several things: claiming comes before spinning, and spinning
  // before editing.
  if (grab.CanClaim) {
    Show(entity, {.Type = UserGrabClaim, .Icon = "claim-grab", .GrabId = grab.Id, .IsEnabled = grab.IsEnabled});
  } else if (grab.CanSpin) {
    Show(entity, {.Type = IndicatorBinding::ActionType::UserGrab, .Icon = "gift", .GrabId = grab.Id});
  } else if (grab.CanEdit) {
    Show(entity, {.Type = Setup, .Icon = "edit", .GrabId = grab.Id, .IsEnabled = grab.IsEnabled});
  }
}

// Without a GrabId the machine counts as one that was never filled, and IsEnabled stays false.
void IndicatorManager::SetSetupIndicator(Entity& entity) { Show(entity, {.Type = Setup, .Icon = "edit"}); }
void IndicatorManager::SetTipJarIndicator(Entity& entity) {
  Show(entity, {.Type = Link, .Icon = "money-bag", .Link = DeepLinkBuilder::BuildTipJarLink(SpellId(entity.Id()))});
}
void IndicatorManager::SetLeaveIndicator(Entity& entity) {  // nobody has to go there first
  // The type stays Status, so HasTapAction() is false. The press works all the same, through the
  // action given to Show, which passes by the room's controller.
  Show(entity, {.Icon = "leave"}, [] { ScheduleCommand(RouteToRoomDirectory()); });
}

void IndicatorManager::SetEventIndicator(Entity& entity, const Ref<Engine::VisualElement>& view,
                                         std::function<void()> act) {
  // The view is shown as it came, without the frame and the bounce of the other signs. With no
  // action for Show, the press goes to the controller, while the given one waits in the sign for
  // Act.
  Show(entity, {.Type = Event, .Act = std::move(act)}, view, nullptr);
}

void IndicatorManager::RemoveIndicator(Entity& entity) {
  auto* binding = entity.Owner().Get<IndicatorBinding>();
  if (!binding) return;
  // The binding itself stays, as it may still hold a status. An empty sign has the type Status and
  // so no tap action.
  binding->_sign = {};
  if (auto element = std::exchange(binding->_element, nullptr)) element->Dispose();
}

void IndicatorManager::SetStatusIndicator(Entity& entity, PlayerStatus status) {
  constexpr std::pair<PlayerStatus, const char*> icons[] = {
      {PlayerStatus::Typing, "icon-message"}, {PlayerStatus::Voice, "icon-voice"}, {PlayerStatus::AFK, "icon-clock"}};
  auto& binding = entity.Owner().GetOrAdd<IndicatorBinding>();
  // The old element goes in any case. A status without a picture, such as None, therefore just
  // clears what was shown.
  if (auto element = std::exchange(binding._status, nullptr)) element->Dispose();
  const auto* icon = std::ranges::find(icons, status, &std::pair<PlayerStatus, const char*>::first);
  if (!_world || icon == std::end(icons)) return;
  auto sign = Engine::Make<Engine::VisualElement>();
  sign->AddToClassList("room-status");
  // Touches pass through the status to what lies under it.
  sign->SetPicking(Engine::PickingMode::Ignore);
  auto picture = Engine::Make<Engine::VisualElement>();
  picture->AddToClassList("icon");
  picture->AddToClassList(icon->second);
  sign->Add(picture);
  binding._status = _world->AddElement(sign, &entity.IndicatorTransform(), {.Pivot = {0.5f, 1}});
}

// Who types or speaks is shown beside what they say.
void IndicatorManager::ShowIfAway(IPlayer* player) {
  auto* avatar = dynamic_cast<Avatar2D*>(player);
  const auto* binding = avatar ? avatar->Owner().Get<IndicatorBinding>() : nullptr;
  const bool isAway = avatar && avatar->Status() == PlayerStatus::AFK;
  // None is set only where a status is shown, or SetStatusIndicator would add a binding to avatars
  // that need none. Any status that is shown goes when the player isn't away, not only the one for
  // being away.
  if (isAway || (binding && binding->_status)) SetStatusIndicator(*avatar, isAway ? PlayerStatus::AFK : PlayerStatus::None);
}

void IndicatorManager::Show(Entity& entity, IndicatorBinding::Sign sign, std::function<void()> open) {
  auto content = Engine::Make<Engine::VisualElement>();
  content->AddToClassList("room-indicator");
  auto picture = Engine::Make<UI::UIImage>();
  // A picture from an address is loaded and stays still; a named one gets its look from a style
  // class and bounces.
  if (IsAddress(sign.Icon)) {
    picture->Load(sign.Icon);
  } else {
    picture->AddToClassList("icon");
    picture->AddToClassList("icon-" + sign.Icon);
    // The duration covers both ways: 2 seconds up and 2 down make 4.
    TweenTranslate(*content, Vector3(), Vector3{0, -BounceHeight, 0}).Duration(2 * BounceDuration).EaseInOutQuadratic()
        .PingPong().Loop().Play();
  }
  content->Add(picture);
  Show(entity, std::move(sign), content, std::move(open));
}

void IndicatorManager::Show(Entity& entity, IndicatorBinding::Sign sign, const Ref<Engine::VisualElement>& view,
                            std::function<void()> open) {
  // This comes before the test below, so in a room that is being designed the call still removes
  // the old sign and shows no new one.
  RemoveIndicator(entity);
  if (auto* room = entity.Room(); !_world || (room && room->IsDesigning())) return;
  // The entity may be gone, or in no room, by the time of the press. So the action keeps a handle
  // instead of the reference and looks up room and controller each time.
  UI::BindPress(*view, open ? open : [entity = Engine::Handle(&entity)] {
    auto* room = entity ? entity->Room() : nullptr;
    if (auto* controller = room ? dynamic_cast<RoomController2D*>(room->Controller()) : nullptr) {
      controller->HandleIndicatorAction(*entity);
    }
  });
  auto& binding = entity.Owner().GetOrAdd<IndicatorBinding>();
  binding._sign = std::move(sign);
  binding._element = _world->AddElement(view, &entity.IndicatorTransform(), {.Pivot = {0.5f, 1}});
}

// --- Where they are shown

Task<> IndicatorManager::LoadAsync(Ref<AsyncContext>) {
  _world = UI::UIWorld::Instantiate(false, true, true);
  _world->AddStyleSheet(Engine::StyleSheet::Load("src/ui/IndicatorManager.css"));
  ListenWhileLoaded<Signals::RoomUnloaded>([this](auto&) { _world->SetRoom(nullptr); });
  // A player can be away already on joining, without a change of status to tell of it.
  ListenWhileLoaded<Signals::PlayerJoinedRoom>([this](auto& signal) { ShowIfAway(signal.Player); });
  ListenWhileLoaded<Signals::PlayerStatusChanged>([this](auto& signal) { ShowIfAway(signal.Player); });
  co_return;
}

void IndicatorManager::Unload() {
  // With _world empty, later calls of the setters and of SetContainer return early instead of
  // using a disposed overlay.
  if (auto world = std::exchange(_world, nullptr)) {
    world->RemoveFromHierarchy();
    world->Dispose();
  }
}

void IndicatorManager::SetContainer(Room& room, const Ref<Engine::VisualElement>& container) {
  if (!_world) return;
  // One overlay serves all rooms, so it leaves its former container first. Without a new container
  // it just stays detached.
  _world->RemoveFromHierarchy();
  if (!container) return;
  _world->SetRoom(&room);
  container->Add(_world);
  // Those who are already in the room are looked at here, without waiting for a signal about them.
  for (auto* player : room.Players()) ShowIfAway(player);
}

}  // namespace Vaziza::VirtualWorld
