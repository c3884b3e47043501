/*
 * Makes a wobbling bubble over an avatar that starts a prank or a search when pressed, and pops
 * once that event has occurred for this user. Show() connects the listener, the command and the
 * indicator manager, which gets the bubble. Burst() disables it and runs the pop, after which the
 * event's callback is called, or earlier if the bubble is disposed.
 */
#include "screens/room/events/UIBubbleIndicator.h"

#include "commands/AppCommandScheduler.h"
#include "commands/Events.h"
#include "commands/Places.h"
#include "core/tween/TweenStyle.h"
#include "device/Palettes.h"
#include "device/audio/PlaySound.h"
#include "engine/Random.h"
#include "events/EventSignals.h"
#include "social/User.h"
#include "ui/UIWorldElement.h"
#include "ui/images/UIImage.h"
#include "world/IIndicatorManager.h"
#include "world/Room.h"
#include "world/VFXManager.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBubbleIndicator, UIView)

void UIBubbleIndicator::ShowPrank(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl) {
  Show<Events::PrankOccurring>(avatar, imageUrl, RouteToPrankEvent{avatar.User()});
}
void UIBubbleIndicator::ShowScavenge(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl) {
  Show<Events::ScavengeOccurring>(avatar, imageUrl, ScavengeUser{Engine::Handle(&avatar)});
}

template <class Occurring, class Command>
void UIBubbleIndicator::Show(VirtualWorld::Avatar2D& avatar, const std::string& imageUrl, Command command) {
  auto bubble = Instantiate<UIBubbleIndicator>();
  bubble->_avatar = &avatar;
  bubble->_remoteImage->Load(imageUrl);
  // The listener has a bare pointer, as _waiting belongs to the bubble and is closed with it; a
  // shared one would keep the bubble alive through itself.
  bubble->_waiting = Signal::AddListener<Occurring>([self = bubble.get(), id = avatar.User()->Id](auto& event) {
    if (event.UserId == id) self->Burst(event.OnToastComplete);
  });
  // A press may come late: on a bubble that is gone or, since Burst(), disabled it does nothing.
  auto act = [command, bubble = Weak<UIBubbleIndicator>(bubble)] {
    if (auto self = bubble.lock(); self && self->EnabledInHierarchy()) ScheduleCommand(command);
  };
  Module::Get<VirtualWorld::IIndicatorManager>().SetEventIndicator(avatar, bubble, act);
  // Bots ask for something, or judge, in one place alone: their signs lie in front.
  if (auto* place = bubble->GetFirstAncestor<UIWorldElement>()) place->SendToBack();
}

void UIBubbleIndicator::Bind() {
  const Engine::Scale tall{Vector3(0.95f, 1.05f, 1)}, wide{Vector3(1.05f, 0.95f, 1)};
  TweenScale(*_background, tall, wide).Duration(1).PingPong().Loop().Delay(Engine::RandomBetween(0, 1)).Play();
}
void UIBubbleIndicator::OnDispose() {
  _waiting.Close();
  _burst = {};
}

void UIBubbleIndicator::Burst(std::function<void()> onDone) {
  const auto keep = Share();
  // Closed first, so that a further event for the same user can't start a second burst.
  _waiting.Close();
  _burst = Connection(std::move(onDone));
  SetEnabled(false);
  PlaySound(Sounds::EventBubblePop());
  auto* room = _avatar ? _avatar->Room() : nullptr;
  if (room) VFXManager::Show("BubblePop", *room, _avatar->IndicatorCenter(), Tertiary::Tangerine);
  Tween::Stop(StyleOf(*_background), 0, false);
  auto bursting = Tween::Sequence(Share());
  // Shrinks to 0.3 in 0.06 seconds and springs back in 0.065: 0.125 seconds in all, then it is
  // hidden.
  bursting.Element(TweenScale(*this, 1, 0.3f).Duration(0.06f));
  bursting.Element(TweenScale(*this, 0.3f, 1).Duration(0.065f));
  bursting.OnStop([this] {
    _burst.Close();
    Style().SetOpacity(0);
  }).Play();
}

}  // namespace Vaziza::UI
