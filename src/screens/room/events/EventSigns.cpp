/*
 * Puts signs over people in a 2D room while an event lasts: fixed ones over the bots of a style or
 * donate event, and a few offers over other visitors who can be pranked or searched. Signals drive
 * it: an updated event room makes Update() start anew, while joins, leaves and a timer rearrange
 * the offers. ShowBots() fills _bots before OfferPeople() reads it, so that the two kinds stay
 * apart. LetRest() takes a sign away after something has happened to its bearer and keeps them in
 * _resting meanwhile.
 */
#include "screens/room/events/EventSigns.h"

#include "commands/DeepLinkBuilder.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/Routine.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "rooms/CurrentRoom.h"
#include "screens/room/events/UIBubbleIndicator.h"
#include "screens/room/events/UIDonateIndicator.h"
#include "world/IIndicatorManager.h"
#include "world/VirtualCamera.h"
#include "world2d/ReactionSprite.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

MODULE_CLASS(EventSigns)

using Events::EventManager;
using VirtualWorld::Avatar2D;
using VirtualWorld::Room2D;

static Room2D* CurrentRoom() { return dynamic_cast<Room2D*>(VirtualWorld::Room::Current()); }

// Where they stand on the screen, from its middle.
static Vector2 PlaceOf(const Avatar2D& avatar, const VirtualCamera& camera) {
  // Zoom is the height of the view in world units. On a display 1000 high with a zoom of 10, one
  // unit takes 100, so someone 2 units along the camera's right stands at x = 200.
  const auto& settings = camera.Settings();
  const Quaternion rotation = Quaternion::Euler({settings.pitch, settings.yaw, 0});
  const Vector3 way = avatar.Owner().Position() - camera.Target();
  const float unit = Screen::DisplayHeight() / camera.Zoom();
  return Vector2{Dot(way, rotation * Vector3{1, 0, 0}), Dot(way, rotation * Vector3{0, 1, 0})} * unit;
}

// On telephones the round buttons at the right edge would lie over the sign of who stands there.
static void BringIntoSight(const Avatar2D& avatar) {
  auto* room = CurrentRoom();
  auto* camera = room ? room->AvatarCamera.Get() : nullptr;
  if (!camera) return;
  constexpr float edge = 100, duration = 0.3f;
  const Vector3 right = Quaternion::Euler({0, camera->Settings().yaw, 0}) * Vector3{1, 0, 0};
  // A width of 400 leaves 100 on the right side. Someone at 180 is 80 too far, which at zoom 10
  // and height 800 is 1 unit of camera travel. For those further left the camera stays.
  const float most = std::max(Screen::DisplayWidth() / 2 - edge, 0.0f);
  const float beyond = (PlaceOf(avatar, *camera).x - most) * camera->Zoom() / Screen::DisplayHeight();
  if (beyond > 0) camera->SetTarget(camera->Target() + right * beyond, duration);
}

static Avatar2D* Find(const std::string& userId) {
  auto* room = userId.empty() ? nullptr : CurrentRoom();
  return room ? room->Entities().TryGet<Avatar2D>(ObjectId::FromText(userId)) : nullptr;
}

// What somebody had in their pockets hops over to the user, one thing after the other.
static Task<> ShowFinds(std::string userId, std::vector<Ref<const GameItem>> finds) {
  for (auto& item : finds) {
    const auto picture = co_await VirtualWorld::PictureOf(item);
    // Looked up anew after each wait, as either of them may have left by then; the remaining finds
    // are then not shown.
    auto* room = CurrentRoom();
    auto* from = Find(userId);
    const auto* to = room ? dynamic_cast<Avatar2D*>(room->LocalPlayer()) : nullptr;
    if (!from || !to) co_return;
    if (picture) VirtualWorld::ShowReaction(*room, *picture, from->Owner().Position(), to->Owner().Position());
    co_await Async::Delay(500);
  }
}

// People walk, and their signs with them.
static Engine::Routine EverySoOften(std::function<void()> action) {
  constexpr float interval = 3;
  while (true) {
    co_await Engine::Seconds(interval);
    action();
  }
}

Task<> EventSigns::LoadAsync(Ref<AsyncContext>) {
  WhileLoaded(Engine::RunRoutine(EverySoOften([this] { OfferPeople(); })));
  ListenWhileLoaded<Events::EventRoomUpdated>([this](auto&) { Update(); });
  ListenWhileLoaded<Signals::PlayerJoinedRoom>([this](auto& signal) {
    const auto user = signal.Player->User();
    if (user && _bots.contains(user->Id)) {  // back again, without a sign
      // With _stands emptied, the bot's stand differs from what was shown, so ShowBots() makes a
      // new sign instead of skipping it as unchanged.
      _stands = {};
      ShowBots();
    }
    OfferPeople();
  });
  ListenWhileLoaded<Signals::PlayerLeftRoom>([this](auto& signal) {
    if (const auto user = signal.Player->User()) _offered.erase(user->Id);
    OfferPeople(signal.Avatar());
  });
  ListenWhileLoaded<Events::PrankOccurring>([this](auto& prank) { LetRest(prank.UserId); });
  ListenWhileLoaded<Events::ScavengeOccurring>([this](auto& event) {
    LetRest(event.UserId);
    Async::Run([id = event.UserId, finds = event.Rewards] { return ShowFinds(id, finds); });
  });
  ListenWhileLoaded<Events::BonusOrderExpired>([this](auto&) { ShowBots(); });
  ListenWhileLoaded<Events::DonateOccurring>([this](auto&) {
    Async::Run([this]() -> Task<> {
      co_await Async::Delay(600);  // the old sign says thank you first
      ShowBots();
    });
  });
  co_return;
}

void EventSigns::Remove(const std::string& userId) {
  auto* avatar = Find(userId);
  if (avatar) Module::Get<VirtualWorld::IIndicatorManager>().RemoveIndicator(*avatar);
}

void EventSigns::Update() {
  if (std::holds_alternative<std::monostate>(Module::Get<EventManager>().Room())) {
    for (auto& id : std::exchange(_bots, {})) {
      auto* bot = Find(id);
      if (bot && bot->IsNPC()) bot->Dispose();  // nobody has let them in but we
      else Remove(id);
    }
  }
  for (auto* ids : {&_offered, &_bots}) {
    for (auto& id : *ids) Remove(id);
    ids->clear();
  }
  _resting.clear();
  _stands = {};
  ShowBots();
  OfferPeople();
}

void EventSigns::ShowBots() {
  auto& indicators = Module::Get<VirtualWorld::IIndicatorManager>();
  const auto& room = Module::Get<EventManager>().Room();
  if (auto* style = std::get_if<Events::StyleRoom>(&room)) {
    _bots = {style->JudgeId, style->EntryId};
    const auto iconOf = [](const std::string& url) { return url.empty() ? "action_style_challenge" : url; };
    if (auto* entry = Find(style->EntryId)) {
      indicators.SetActionIndicator(*entry, iconOf(style->EntrySignUrl), DeepLinkBuilder::BuildStyleChallengeEntryLink());
    }
    if (auto* judge = Find(style->JudgeId)) {
      indicators.SetActionIndicator(*judge, iconOf(style->JudgeSignUrl),
                                    DeepLinkBuilder::BuildStyleChallengeJudgeLink(style->JudgeId));
      if (_judge != judge) BringIntoSight(*judge);
      _judge = judge;
    }
  }
  auto* donate = std::get_if<Events::DonateRoom>(&room);
  if (!donate) return;
  const auto before = std::exchange(_stands, donate->Stands);
  _bots.clear();
  for (auto& stand : _stands) _bots.insert(stand.BotId);
  for (size_t i = 0; i < _stands.size(); ++i) {
    const auto& [id, order] = _stands[i];
    const auto track = Events::DonateTrack(i);
    // Say bot A gives stand 0 to B: if A has no other stand, it is disposed or loses its sign. If
    // it moved to stand 2, _bots has it and it stays, which is why that set is complete before
    // this loop.
    if (auto* gone = before[i].BotId != id && !_bots.contains(before[i].BotId) ? Find(before[i].BotId) : nullptr) {
      if (gone->IsNPC()) gone->Dispose();  // who lives here stays
      else Remove(before[i].BotId);
    }
    auto* bot = Find(id);
    // A bot that isn't here yet is passed over; when it joins, _stands is emptied and it gets its
    // sign.
    if (!bot || before[i] == _stands[i]) continue;
    // Same bot with another order: its sign is told to change. A bot new to the stand, or one
    // without an order until now, gets a new sign.
    if (!order) Remove(id);
    else if (before[i].BotId == id && before[i].Order) Signal::Dispatch(Events::DonateInfoUpdated{track, Engine::Handle(bot), order});
    else UIDonateIndicator::Show(*bot, order, track);
  }
}

// Sorts the players into those with an offer, those with a bot's sign and candidates, then drops
// hidden offers, and last gives free places to candidates.
void EventSigns::OfferPeople(const Avatar2D* leaving) {
  constexpr size_t most = 5;
  constexpr float size = 56;  // of a sign
  const auto& room = Module::Get<EventManager>().Room();
  const auto* prank = std::get_if<Events::PrankRoom>(&room);
  const auto* donate = std::get_if<Events::DonateRoom>(&room);
  auto* here = CurrentRoom();
  const auto* camera = here ? here->AvatarCamera.Get() : nullptr;
  if (!camera || (!prank && !donate)) return;
  std::vector<Vector2> signs;
  std::vector<Avatar2D*> offered, others;
  for (auto* player : here->Players()) {
    auto* avatar = dynamic_cast<Avatar2D*>(player);
    const auto user = avatar ? avatar->User() : nullptr;
    if (!user || avatar == leaving || avatar->IsLocal()) continue;
    const Vector2 place = PlaceOf(*avatar, *camera);
    if (_offered.contains(user->Id)) offered.push_back(avatar);
    else if (_bots.contains(user->Id)) signs.insert(signs.end(), {place, place + Vector2{0, size}});  // theirs are higher
    else if (!avatar->IsNPC() && !_resting.contains(user->Id)) others.push_back(avatar);
  }
  // Nothing should hide a sign: neither another one nor the round buttons at the edge.
  constexpr float edge = 44;
  // At a width of 400 the limit is 156 from the middle, so someone at x = 100 has 56 to the edge.
  // A sign 30 away brings the result down to 30; beyond the limit it is negative.
  const auto freeAround = [&](const Avatar2D* avatar) {
    const Vector2 place = PlaceOf(*avatar, *camera);
    float nearest = Screen::DisplayWidth() / 2 - edge - std::abs(place.x);
    for (auto& sign : signs) nearest = std::min(nearest, Length(place - sign));
    return nearest;
  };
  for (auto* avatar : offered) {
    const auto id = avatar->User()->Id;
    // An offer goes when less than 28 is free, though a new one needs more than 56. The gap keeps
    // signs from coming and going as people take small steps. Resting people keep theirs here, as
    // LetRest() removes it when its delay is over.
    const bool isHidden = !signs.empty() && freeAround(avatar) < size / 2;
    if (!isHidden || _resting.contains(id)) signs.push_back(PlaceOf(*avatar, *camera));
    else if (_offered.erase(id)) Remove(id);
  }
  while (_offered.size() < most && !others.empty()) {
    const auto next = std::ranges::max_element(others, {}, freeAround);
    auto* avatar = *next;
    // The candidate with the most room comes first, so if that is too little, none of the others
    // fits. With no sign yet, the first is taken wherever they stand.
    if (!signs.empty() && freeAround(avatar) <= size) break;
    others.erase(next);
    signs.push_back(PlaceOf(*avatar, *camera));
    _offered.insert(avatar->User()->Id);
    if (prank) UIBubbleIndicator::ShowPrank(*avatar, prank->SignUrl());
    else UIBubbleIndicator::ShowScavenge(*avatar, donate->ScavengeSignUrl);
  }
}

// A good second later their turn may come again.
void EventSigns::LetRest(const std::string& userId) {
  if (!_resting.insert(userId).second) return;
  Async::Run([this, userId]() -> Task<> {
    co_await Async::Delay(1200);
    if (_offered.erase(userId)) Remove(userId);
    // This user still rests, so the freed place goes to others first. If that makes five offers
    // again, the call after the erase has no place for them.
    OfferPeople();
    _resting.erase(userId);
    OfferPeople();
  });
}

}  // namespace Vaziza::UI
