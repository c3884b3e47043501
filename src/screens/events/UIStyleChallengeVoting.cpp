/*
 * Lets the user vote between two outfits worn by avatars in the room behind this view. SetStage
 * switches between intro, loading, voting and results; BeginTurn fetches a pair and walks it in,
 * Vote sends the choice, and ShowResults puts each avatar on a column for its share. A tap on the
 * results begins the next turn. The camera looks at _middle, which BeginTurn sets and LetLeave
 * clears. After waiting for the pair and its outfits, BeginTurn looks up the room again and tests
 * IsDisposed.
 */
#include "screens/events/UIStyleChallengeVoting.h"

#include "avatar/Outfit.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/TweenScene.h"
#include "core/tween/TweenStyle.h"
#include "device/Palettes.h"
#include "device/PerformanceSettings.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "engine/ui/InterfaceAssets.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/events.h"
#include "rooms/CurrentRoom.h"
#include "screens/events/EventLook.h"
#include "screens/events/SuperBoost.h"
#include "screens/room/WhereTheyStand.h"
#include "social/User.h"
#include "ui/EventConstants.h"
#include "ui/UIWorld.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"
#include "world/ChatEvent.h"
#include "world/VFXManager.h"
#include "world/VirtualCamera.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/ReactionSprite.h"
#include "world2d/Room2D.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

VIEW_CLASS(UIStyleChallengeVoting, UIView)

using Events::EventManager;
using VirtualWorld::Avatar2D;
using VirtualWorld::Room2D;

static constexpr std::string_view MagicGlasses = "magic_glasses";
static constexpr float FarZoom = 7, CameraTime = 0.5f;

static float HighestShare() { return std::min(150.f, Screen::DisplayHeight() * 0.18f); }

// As near as there is room for, and so high that shares and names fit between them and the buttons. In low windows they
// go up only when there are shares.
static float LookAt(VirtualCamera& camera, Vector3 feet, float heads, float buttonsBegin, bool hasShares) {
  constexpr float names = 48, largest = 120, margin = 12;
  constexpr float figure = 2.2f;  // in the room's units
  const float height = Screen::DisplayHeight();
  // unit is how large one room unit appears on screen. With a height of 800, heads at 50, buttons
  // at 600 and shares shown, free is 600 - 50 - 48 - 144 = 358; that would allow 162 per unit, so
  // the limit of 120 applies.
  float free = buttonsBegin - heads - names - HighestShare();
  // In a window 500 high with buttons at 350 and heads at 50, free is 162, less than the 264 a
  // figure takes at full size. Without shares their room is given up, and free becomes 264.
  if (!hasShares && free < figure * largest) free = std::min(buttonsBegin - heads - margin, figure * largest);
  const float unit = std::max(std::min(free / figure, largest), height / FarZoom);  // as large as it is seen
  // Where the feet end up, counted from the top of the window: 50 + 358 = 408 in the example with
  // 800, so the camera centres 8 / 120 units above them. The larger value keeps the heads below
  // their limit when unit was raised.
  const float place = heads + std::max(free, figure * unit);
  camera.Center(feet + Vector3{0, (place - height / 2) / unit, 0}, height / unit, CameraTime);
  return unit;
}

static Room2D* CurrentRoom() { return dynamic_cast<Room2D*>(VirtualWorld::Room::Current()); }

Ref<UIStyleChallengeVoting> UIStyleChallengeVoting::Instantiate(std::string judgeId) {
  auto popup = UIView::Instantiate<UIStyleChallengeVoting>();
  popup->_judgeId = std::move(judgeId);
  return popup;
}

void UIStyleChallengeVoting::Bind() {
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_letsGoButton, [this] { BeginTurn(); });
  AnswerWithReturn(*_introContainer);
  BindPress(*_leftButton, [this] { Vote(0, false); }, {.sound = false});
  BindPress(*_rightButton, [this] { Vote(1, false); }, {.sound = false});
  BindPress(*_magicGlassesButton, [this] { Vote(0, true); });
  BindPress(*_resultsContainer, [this] { BeginTurn(); }, {.effect = PressEffect::NONE});
  GoOnWithReturn(*_resultsContainer, [this] { BeginTurn(); });
  for (auto* part : {static_cast<VisualElement*>(this), &*_introContainer, &*_votingContainer}) {  // beside them a tap closes all
    BindPress(*part, [] {}, {.effect = PressEffect::NONE, .sound = false});
  }
  SetStage(Stage::Intro);
}

bool UIStyleChallengeVoting::ContainsPoint(Vector2 local) const {
  // Contestants stand in the room and not in this view, yet a point on one of them counts as
  // inside it. Once LetLeave has emptied their slots, the answer is no.
  auto* room = CurrentRoom();
  if (!room || !_contestants[0].Avatar) return false;
  return std::ranges::any_of(room->Raycast(room->PointAt(LocalToWorld(local))), [this](auto& hit) {
    return hit.Entity && std::ranges::any_of(_contestants, [&](auto& each) { return hit.Entity == each.Avatar.Get(); });
  });
}

void UIStyleChallengeVoting::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  auto* manager = EventManager::Instance();
  if (!manager) return;
  const auto closeIfOver = [this, manager] {
    const bool isInRoom = std::holds_alternative<Events::StyleRoom>(manager->Room());
    // Voting may be opened before the user has entered the room, so being outside counts as the
    // end just after having been inside once.
    _wasInRoom |= isInRoom;
    const bool isOver = !manager->ActiveEvent() || (_wasInRoom && !isInRoom);
    if (isOver && !_resultsContainer->IsDisplayed()) ClosePopupOrNavigateBack(*this);  // what came of the last vote stays
  };
  WhileDisplayed(Schedule(closeIfOver));  // it may have ended on the way to the shop
  WhileDisplayed(HoldPrizes());
  if (!manager->ActiveEvent()) return;
  WhileDisplayed(MakeRoomFor(*_introContainer));  // later the camera looks at those who are voted on
  LookAgain();
  Signal::Dispatch(WordsHidden{!_introContainer->IsDisplayed()});
  ListenWhileDisplayed<Signals::BackpackUpdated>([this](auto&) { UpdateGlasses(); });
  ListenWhileDisplayed<Signals::RoomUnloaded>([this](auto&) {
    _shares->SetRoom(nullptr);
    ClosePopupOrNavigateBack(*this);
  });
  ListenWhileDisplayed<Events::EventRoomUpdated>([this, manager, closeIfOver](auto&) {
    const auto self = Share();  // closing may let go of it
    closeIfOver();
    if (!IsDisposed() && manager->ActiveEvent()) _tickets->ConfigureTickets(manager->NextTickets());
  });
  UpdateGlasses();
  ListenWhileDisplayed<Events::EventInfoUpdated>([this](auto&) { ShowBanner(); });
  ShowBanner();
  manager->LoadInfo();
  if (!std::exchange(_hasAsked, true)) LetJudgeSpeak();
}

void UIStyleChallengeVoting::ShowBanner() {
  const auto info = EventManager::Instance()->Info();
  if (!info) return;
  _eventBanner->Load(info->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Top});  // where faces are
}

// Whoever was voted on leaves as they came.
void UIStyleChallengeVoting::OnDispose() {
  Signal::Dispatch(WordsHidden{false});
  RemoveShares();
  LetLeave();
  auto* room = CurrentRoom();
  if (_usualView && room && room->AvatarCamera) room->AvatarCamera->RestoreState(*_usualView, CameraTime);
}

// Loading and Voting show the same parts and differ in whether the buttons are enabled;
// BeginTurn's callback relies on that to notice a failed turn. Results returns early because
// streak and columns belong to it, while the other stages clear both.
void UIStyleChallengeVoting::SetStage(Stage stage) {
  _introContainer->SetDisplay(stage == Stage::Intro);
  _votingContainer->SetDisplay(stage == Stage::Voting || stage == Stage::Loading);
  // They alone: a tap on what is disabled counts as one beside it, and would close all.
  for (auto* button : {&*_leftButton, &*_rightButton, &*_magicGlassesButton}) button->SetEnabled(stage == Stage::Voting);
  _tickets->SetDisplay(stage == Stage::Voting || stage == Stage::Loading);
  _resultsContainer->SetDisplay(stage == Stage::Results);
  Signal::Dispatch(WordsHidden{stage != Stage::Intro});
  if (stage == Stage::Results) return;
  _comboStreakLabel->SetDisplay(false);
  RemoveShares();
}

void UIStyleChallengeVoting::LetJudgeSpeak() {
  const auto user = User::Find(_judgeId);
  auto* judge = user ? TryGetAvatar(*user) : nullptr;
  if (!judge) return;
  Signal::Dispatch(VirtualWorld::ChatEvent{.From = judge,
                                           .FromName = judge->Name(),
                                           .Type = VirtualWorld::ChatMessageType::Bot,
                                           .Message = Strings::ready_to_vote_on_looks,
                                           .ReceivedAt = Clock::Current().UtcNow()});
}

// --- Those who are voted on

void UIStyleChallengeVoting::BeginTurn() {
  ShowHeldPrizes();
  const auto* manager = EventManager::Instance();
  if (!manager->ActiveEvent()) return (void)ClosePopupOrNavigateBack(*this);  // it has ended since the last vote
  SetStage(Stage::Loading);
  _tickets->ConfigureTickets(manager->NextTickets());
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    constexpr int patience = 5;  // seconds
    auto& manager = *EventManager::Instance();
    const auto event = manager.ActiveEvent();
    if (!event) throw Error("There is no event any more");
    if (_contestants[0].Avatar) {
      LetLeave();
      co_await Async::Delay(500);
    }
    const auto pair = co_await manager.GetContestantsAsync(event->EventId);
    auto* room = CurrentRoom();
    if (IsDisposed() || !room) co_return;
    LetComeIn(*room, pair);
    // Outfits get up to five seconds to load; after that the pair walks in as it is, so one slow
    // outfit can't hold up the vote.
    const double limit = Clock::Current().Seconds() + patience;
    const auto isDressing = [this] {
      return std::ranges::any_of(_contestants, [](auto& each) { return each.Avatar && each.Avatar->Rig().IsOutfitLoading(); });
    };
    while (isDressing() && Clock::Current().Seconds() < limit) co_await Async::Yield();
    room = CurrentRoom();
    if (IsDisposed() || !room) co_return;
    Vector3 middle;
    for (size_t i = 0; i < pair.size(); ++i) {
      const auto end = room->Owner().ToWorld(room->ServerToClient(pair[i].EndPosition));
      // Half of each end position adds up to the point between the two: ends at x = 2 and x = 4
      // give 1 + 2 = 3.
      middle = middle + end * 0.5f;
      auto& avatar = _contestants[i].Avatar;
      const auto path = avatar ? avatar->FindPath(end) : nullptr;
      if (path) avatar->Execute(std::make_unique<VirtualWorld::Move>(path));
    }
    _middle = middle;
    LookAtContestants();
    co_await Async::Delay(250);
    if (!IsDisposed()) SetStage(Stage::Voting);
  }, {.modal = false, .disable = false, .callback = [this] {
    // This runs after a good turn too, when the button is enabled and nothing happens. A button
    // still disabled means the turn broke off, and the user gets back to the intro to try again.
    if (!IsDisposed() && _votingContainer->IsDisplayed() && !_leftButton->EnabledSelf()) SetStage(Stage::Intro);  // it has failed
  }});
}

void UIStyleChallengeVoting::LetComeIn(Room2D& room, const Events::StylePair& pair) {
  _pair = pair;
  const auto& excluded = EventConstants::ExcludedStylePickerItems();
  for (size_t i = 0; i < pair.size(); ++i) {
    const auto start = room.Owner().ToWorld(room.ServerToClient(pair[i].StartPosition));
    const auto look = pair[i].Outfit->WithoutIds({excluded.begin(), excluded.end()});
    auto& avatar = Avatar2D::Instantiate(room, {look}, start, PerformanceSettings::AvatarWorldRenderQuality);
    auto usual = std::make_unique<VirtualWorld::Selector>();
    usual->Add(VirtualWorld::GreetUser()).Add(VirtualWorld::IdleWithBreaks());
    avatar.SetUsualBehaviour(std::move(usual));
    // The starting point is kept because LetLeave sends the avatar back there.
    _contestants[i] = {Engine::Handle(&avatar), start};
  }
}

void UIStyleChallengeVoting::LookAtContestants() {
  auto* room = CurrentRoom();
  const VisualElement& buttons = _votingContainer->IsDisplayed() ? *_votingContainer : *_results;
  if (!_middle || !room || !room->AvatarCamera) return;
  // Saved before the first move alone: later calls would store the view of the contestants, and
  // OnDispose would restore that.
  if (!_usualView) _usualView = room->AvatarCamera->SaveState();
  const float sum = _tickets->IsDisplayed() ? _tickets->WorldBound().Max().y : 0;  // it may take two lines
  // Heads have to stay below the tickets: if those end at 84, heads is 84, and with no tickets
  // shown it is 50.
  const float heads = std::max(50.0f, sum);
  const float unit = LookAt(*room->AvatarCamera, *_middle, heads, buttons.WorldBound().y, _resultsContainer->IsDisplayed());
  for (auto& share : _shown) Fit(share, unit);
}

// The room fits itself into another window at first.
void UIStyleChallengeVoting::LookAgain() {
  if (_middle) Schedule([this] { LookAtContestants(); }, {.delay = 0.1}).Keep();
}

void UIStyleChallengeVoting::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  // The saved view fits the old window. It has to go before LookAgain, whose delayed call saves a
  // new one after the room has fitted itself.
  _usualView.reset();
  LookAgain();
}

void UIStyleChallengeVoting::LetLeave() {
  // Without a middle, a delayed LookAtContestants ends at once and leaves the camera alone.
  _middle.reset();
  for (auto& [avatar, start] : _contestants) {
    if (!avatar) continue;
    const auto path = avatar->FindPath(start);
    // Without a path the avatar is disposed where it stands. The action holds its own copy of the
    // handle, as the slot is emptied below and may take a new avatar while this one is still
    // walking.
    auto leaving = std::make_unique<VirtualWorld::Sequence>();
    if (path) leaving->Add(std::make_unique<VirtualWorld::Move>(path));
    leaving->Add(std::make_unique<VirtualWorld::Act>([avatar] {
      if (avatar) avatar->Dispose();
    }));
    avatar->Execute(std::move(leaving));
    avatar = {};
  }
}

// --- Votes

void UIStyleChallengeVoting::UpdateGlasses() {
  const auto* backpack = Module::TryGet<BackpackManager>();
  const auto glasses = backpack ? backpack->GetCollectibleItem(MagicGlasses) : nullptr;
  // Glasses with a count of zero still show the button; Vote then opens the item collection.
  _magicGlassesButton->SetDisplay(glasses != nullptr);
  if (!glasses) return;
  _magicGlassesImage->Load(glasses->ImageUrl());
  SetAmount(*_magicGlassesAmount, Saturate<int32_t>(glasses->Count()));
}

void UIStyleChallengeVoting::Vote(int side, bool useGlasses) {
  auto* manager = EventManager::Instance();
  const auto event = manager->ActiveEvent();
  // One vote at a time: the flag holds until the task ends, and as a local object clears it there,
  // it falls back even when VoteAsync throws.
  if (!event || _isJudging) return;
  const auto* backpack = Module::TryGet<BackpackManager>();
  const auto glasses = useGlasses && backpack ? backpack->GetCollectibleItem(MagicGlasses) : nullptr;
  if (useGlasses && !(glasses && glasses->Count() > 0)) return OpenEventItemCollection();
  if (!manager->HasEnergy()) return OpenEnergyRefill();
  _isJudging = true;
  RunAsync([this, manager, id = event->EventId, side = size_t(side), useGlasses](Ref<AsyncContext>) -> Task<> {
    const Connection end([this] { _isJudging = false; });
    // With glasses the button passes side 0, so the first entry's id goes out along with the flag.
    const auto vote = co_await manager->VoteAsync(id, _pair[side].EntryId, useGlasses);
    PlaySound(Sounds::Like());  // the hearts don't click
    const auto heart = VirtualWorld::PictureOf(fbs::networking::socket::room::ReactionType::Heart, "");
    auto* room = CurrentRoom();
    auto* judge = room ? dynamic_cast<Avatar2D*>(room->LocalPlayer()) : nullptr;
    if (const auto chosen = _contestants[side].Avatar; chosen && judge && heart) {
      VirtualWorld::ShowReaction(*room, *heart, judge->Owner().Position(), chosen->Owner().Position());
      VFXManager::Show("StyleVote", *room, chosen->WorldBounds().center, side == 0 ? Tertiary::Strawberry : Tertiary::Tangerine);
    }
    co_await Async::Delay(333);
    if (!IsDisposed()) ShowResults(vote);
  }, {.callback = [this] {  // it has failed, but may count all the same: then others stand there by now
    // After success the results are displayed and this does nothing.
    if (!IsDisposed() && !_resultsContainer->IsDisplayed()) BeginTurn();
  }});
}

// Gives the first contestant's share as a whole percentage that is never 50, so one side is
// visibly ahead. Percents of 1 and 3 give 25. Two zeros give 50, as does 498 against 502 after
// rounding, and then the winner flag makes it 51 or 49.
int ShareOfFirst(const Events::StyleVote& vote) {
  const auto [first, second] = vote.Percents;
  const double all = double(first) + second;
  const int share = all > 0 ? int(std::nearbyint(std::clamp(first / all, 0.0, 1.0) * 100)) : 50;
  return share != 50 ? share : vote.IsFirstWinner ? 51 : 49;
}

namespace {

// The picture of a column: a top on which one stands, sides of any height, and its lower end.
constexpr float ColumnWidth = 150, ColumnHeight = 240, ColumnTop = 72, ColumnEnd = 38, ColumnMiddle = 37;

// It stands in the room, behind the feet, and is as wide as a unit there.
Engine::Node& MakeBlock(Room2D& room, const Avatar2D& avatar, bool hasMore) {
  constexpr float behind = 0.05f;
  const auto texture = Engine::InterfaceAssets::Get()->FindPicture(
      hasMore ? "assets/icons/column.svg" : "assets/icons/column-free.svg", {int(2 * ColumnWidth), int(2 * ColumnHeight)}).texture;
  auto& block = room.Owner().AddChild("Share");
  auto& visuals = block.AddChild("Visuals");
  visuals.SetRotation(room.Camera()->Owner().Rotation());
  // A node of its own for the animation in ShowShare, which scales it while FitBlock scales
  // Visuals; on one node they would overwrite each other.
  auto& growing = visuals.AddChild("Growing");
  const auto add = [&](std::string name, float from, float to, float pivot) {
    // from and to count down from the top of the picture, the region up from its bottom. With a
    // texture 480 high, scale is 2, and the top part from 0 to 72 becomes y = 336 with a height of
    // 144.
    const float scale = float(texture->Height()) / ColumnHeight;
    auto& part = growing.AddChild(std::move(name));
    part.SetLocalPosition({0, 0, behind});
    Engine::Sprite picture{.texture = texture, .pivot = {0.5f, pivot}, .pixelsPerUnit = float(texture->Width())};
    picture.region = {0, (ColumnHeight - to) * scale, float(texture->Width()), (to - from) * scale};
    part.Add<Engine::SpriteRenderer>().SetSprite(std::move(picture));
  };
  // The pivot of the top lies 37 below its upper edge, where the feet are. The others hang from
  // their upper edge, so they can be stretched and moved downwards.
  add("Top", 0, ColumnTop, 1 - ColumnMiddle / ColumnTop);
  add("Sides", ColumnTop, ColumnHeight - ColumnEnd, 1);
  add("End", ColumnHeight - ColumnEnd, ColumnHeight, 1);
  auto& plane = block.Add<VirtualWorld::IsoTilePlane>(&visuals);
  plane.Initialize(room);
  plane.SetPosition(avatar.Owner().Position());
  return block;
}

void FitBlock(Engine::Node& block, Vector2 size) {  // in the room's units, from the feet down
  // Lengths are in column widths, as Visuals is scaled by size.x. For a size of 0.9 by 1.08 the
  // height is 1.2; less 0.233 for the top and 0.253 for the end, 0.713 is left for the sides,
  // which are 130 / 150 = 0.867 unscaled and so get a scale of 0.823. If nothing is left, the end
  // joins the top directly.
  auto &sides = *block.Find("Visuals/Growing/Sides"), &end = *block.Find("Visuals/Growing/End");
  const float top = (ColumnTop - ColumnMiddle) / ColumnWidth;
  const float length = std::max(0.0f, size.y / size.x - top - ColumnEnd / ColumnWidth);
  block.Find("Visuals")->SetLocalScale({size.x, size.x, 1});
  const auto lower = [](Engine::Node& part, float way) { part.SetLocalPosition({0, -way, part.LocalPosition().z}); };
  lower(sides, top);
  sides.SetLocalScale({1, length * ColumnWidth / (ColumnHeight - ColumnTop - ColumnEnd), 1});
  lower(end, top + length);
}

}  // namespace

// The blocks are nodes of the room and not elements of _shares, so they are destroyed one by one.
// A handle that has gone empty is passed over.
void UIStyleChallengeVoting::RemoveShares() {
  _shares->RemoveAllElements();
  for (auto& share : std::exchange(_shown, {})) {
    if (share.Block) share.Block->Destroy();
  }
}

// They stand side by side, however small the room is seen.
void UIStyleChallengeVoting::Fit(const ShownShare& share, float unit) {
  // Empty slots, or ones whose elements are gone, are passed over, so LookAtContestants can call
  // this at any stage.
  const auto column = share.Column.lock(), name = share.Name.lock();
  if (!column || !name) return;
  constexpr float lowest = 44, sideWidth = 150;
  const bool isNear = unit >= 110;  // then one of them stands lower; otherwise the names go on outwards
  // At a unit of 90 aside is 30. The left name gets that margin on its right and the right name on
  // its left, so long names grow away from each other.
  const float aside = isNear ? 0 : (sideWidth - unit) / 2;
  name->Style().SetAlignSelf(isNear ? Engine::Align::Center : share.IsLeft ? Engine::Align::FlexEnd : Engine::Align::FlexStart);
  name->Style().SetMarginLeft(share.IsLeft ? 0 : aside);
  name->Style().SetMarginRight(share.IsLeft ? aside : 0);
  // Even 0 percent is 44 high. With HighestShare at 150, 60 percent gives 44 + 106 * 0.6 = 107.6.
  const Vector2 size{std::min(112.f, unit), lowest + (HighestShare() - lowest) * float(share.Percent) / 100};
  column->Style().SetWidth(size.x);
  column->Style().SetHeight(size.y);
  if (share.Block) FitBlock(*share.Block, size / unit);
}

// Each stands on their share, which is as high as it is large.
void UIStyleChallengeVoting::ShowShare(size_t side, const std::string& username, int percent) {
  constexpr float duration = 0.6f;
  auto* room = CurrentRoom();
  const auto& avatar = _contestants[side].Avatar;
  if (!room || !avatar) return;
  auto share = Engine::Make<UILabel>(), name = Engine::Make<UILabel>();
  share->SetText(Strings::percentage, percent);
  name->SetPrelocalizedText(username);
  name->AddToClassList("one-line");
  auto column = Engine::Make<VisualElement>(), all = Engine::Make<VisualElement>();
  column->AddToClassList("vote-share");
  auto& block = MakeBlock(*room, *avatar, percent > 50);
  _shown[side] = {column, name, Engine::Handle(&block), percent, avatar->Owner().Position().x < _middle.value_or(Vector3{}).x};
  // LookAt sets the zoom to height / unit, so dividing the height by the zoom gives unit back: 800
  // / 6.67 is 120.
  Fit(_shown[side], room->AvatarCamera ? Screen::DisplayHeight() / room->AvatarCamera->Zoom() : 120);
  column->Add(share);
  all->AddToClassList("vote-side");
  all->Add(column);
  all->Add(name);
  _shares->SetRoom(room);
  _shares->AddElement(all, &avatar->Owner(), {.Pivot = {0.5f, 0}, .AlwaysOverlap = true});
  TweenOpacity(*column, 0, 1).Duration(duration).Play();
  TweenLocalScale(*block.Find("Visuals/Growing"), Vector3(1, 0, 1), Vector3(1, 1, 1)).Duration(duration).Play();
}

void UIStyleChallengeVoting::ShowResults(const Events::StyleVote& vote) {
  SetStage(Stage::Results);
  const int first = ShareOfFirst(vote);
  PlaySound("events/Votes");
  ShowShare(0, vote.Usernames[0], first);
  // The rest to 100, so the two add up, and exactly one of them is above 50 and gets the column
  // with hasMore.
  ShowShare(1, vote.Usernames[1], 100 - first);
  _results->Setup(vote.Tickets, vote.TicketsWon, vote.Rank, vote.RanksAdvanced, vote.ActionRewards);
  _comboStreakLabel->SetDisplay(vote.Combo > 0);
  _comboStreakLabel->SetText(Strings::count_streak, vote.Combo);
  // The columns were fitted to the voting view; the delayed look goes by the results container,
  // makes room for shares and fits them again.
  LookAgain();
}

}  // namespace Vaziza::UI
