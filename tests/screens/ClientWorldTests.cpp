#include "core/signals/RoomSignals.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "screens/WorldVisits.h"
#include "screens/chat/UIEmoteCell.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "world/ChatEvent.h"
#include "world3d/AudioService.h"
#include "world3d/TapHandler.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza {

TEST_F(Visits, LeadAmongPeopleWithWhomOneTalks) {
  std::vector<std::pair<std::string, std::string>> heard;
  const auto listening = Signal::AddListener<VirtualWorld::ChatEvent>(
      [&](auto& event) { heard.emplace_back(event.FromName, event.Message); });
  Start();
  LogIn();
  UntilHome();
  Settings::ShownSafetyPopupInVw.Set(true);  // it would lie over the chat
  Enter("harbour");
  Until("the user in the world", [] { return Me() && Me()->IsOutfitLoaded(); });
  auto& client = WorldRoom::Current()->Client();
  EXPECT_EQ(client.Players().size(), 6u);
  EXPECT_EQ(client.PlayersIn(*client.World().Active()).size(), 5u) << "one of them is in the garden";

  bool hasArrived = false;
  EXPECT_TRUE(Me()->MoveTo({1, 0, 3}, Character::AllAreas, [&](Character*, bool) { hasArrived = true; }));
  Until("the end of the way", [&] { return hasArrived; });
  EXPECT_LT(Length(Me()->Position() - Vector3{1, 0, 3}), 0.3f);

  Anchor* seat = nullptr;
  client.World().Active()->Root().ForEachBelow<Anchor>([&](auto& anchor) {
    if (!seat && anchor.Animation() == AnchorAnimation::Sit) seat = &anchor;
  });
  ASSERT_TRUE(seat);
  EXPECT_TRUE(Me()->MoveToAnchor(seat));
  Until("a seat", [&] { return seat->Occupant() == Me() && Me()->IsIdle(); });
  SavePicture("world-seat");

  heard.clear();
  Write("_chatInput", "hello, is this taken?");
  Tap("_sendMessageButton");
  Until("an answer", [&] { return heard.size() > 1; });
  EXPECT_EQ(heard.front().second, "hello, is this taken?");
  EXPECT_EQ(Find<UI::UITextField>()->Value(), "");
  SavePicture("world-answer");

  Tap(Vector2(195, 300));  // the keyboard goes first
  Tap("_roomInfoButton");
  Tap("_radio");  // which the world lends to whoever is there
  TapText("Spoons in cups");
  const auto& audio = client.World().Part<Lua::AudioService>();
  Until("the station", [&] { return audio.Station() && audio.Station()->Name == "Spoons in cups"; });
  Tap("_leaveButton");
  TapText(Strings::yes);
  Until("the way out", [] { return !WorldRoom::Current(); });
  EXPECT_EQ(GameClient::Count(), 0u);
}

TEST_F(Visits, AnswerFingersAndEmotes) {
  Start();
  LogIn();
  UntilHome();
  Settings::ShownSafetyPopupInVw.Set(true);
  Enter("harbour");
  Until("the user in the world", [] { return Me() && Me()->IsOutfitLoaded(); });

  Tap("_emotesButton");
  Tap("an emote", [] { return Find<UI::UIEmoteCell>(); });
  Until("the emote", [] { return Me()->State() == CharacterState::Emote; });
  WorldRoom::Current()->StopEmote(true);
  Until("its end", [] { return Me()->IsIdle(); });
  Tap(Vector2(195, 300));

  auto* sign = WorldRoom::Current()->Client().World().Active()->Root().Find("Sign");
  ASSERT_TRUE(sign && sign->Find("Indicator"));
  bool isPressed = false;
  const auto listening = sign->Get<TapHandler>()->Tapped.Add([&](auto&) { isPressed = true; });
  TapPlace(sign->Find("Indicator")->Position() + Vector3{0, 0.2f, 0});  // above the sign itself
  Until("who presses the sign", [&] { return isPressed; });
}

TEST_F(Visits, RunOverTheRoofs) {
  Start();
  LogIn();
  UntilHome();
  Settings::ShownSafetyPopupInVw.Set(true);
  RunOverTheRoofs();
  EXPECT_TRUE(FindText("10"));
  SavePicture("world-hans");
  Tap("again");
  Until("the gate", [] { return Me()->Position().z < 0 && Find("rest"); });
}

// A script that never ends is stopped, and the user hears of it.
TEST_F(Visits, GoOnBesideABadNeighbour) {
  Start();
  LogIn();
  UntilHome();
  Settings::ShownSafetyPopupInVw.Set(true);
  Enter("harbour");
  Until("the user in the world", [] { return Me() && Find("opener"); });
  WorldRoom::Current()->Client().World().Active()->Root().Find("Bad")->SetActive(true);
  const auto line = Strings::world_item_with_description.Format(WorldRoom::Current()->Info()->Name, Strings::error);
  TapText("never end");
  Until("what the user hears of it", [&] { return FindText(line) != nullptr; });
  SavePicture("world-stopped");
}

TEST_F(Visits, CanEndAtAnyMoment) {
  Start();
  LogIn();
  UntilHome();
  for (int frames = 0; frames < 60; frames += 7) {
    Signal::Dispatch(Signals::JoinRoomRequest{
        .Address = std::make_shared<RoomAddress>(RoomAddress{.Value = "roofs", .RoomType = fbs::room::RoomType::ThreeD})});
    for (int i = 0; i < frames; ++i) Frame();
    Module::Get<ICurrentRoom>().UnloadRoom(false);
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_FALSE(WorldRoom::Current()) << frames;
    EXPECT_EQ(GameClient::Count(), 0u) << frames;
  }
}

}  // namespace Vaziza
