/*
 * Drives a running client through 3D worlds against a loopback server and checks what a user would
 * see, hear or run into there. A test first starts the client in the harbour or at home, then acts
 * by taps, queued keys and fingers or direct calls on the character, and waits with Until for the
 * effect, since effects come frames later. Me() and WorldRoom::Current() can be null between two
 * worlds, so waits that span a change test them before use. Tests that leave a world also check
 * that GameClient::Count() is back at zero, so that nothing of the visit lives on.
 */
#include <complex>
#include <random>

#include "base/Usage.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/Sounds.h"
#include "engine/audio/AudioMixer.h"
#include "l10n/strings/screens.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomAddress.h"
#include "rooms/RoomInfo.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "rooms/voice/VoiceEngine.h"
#include "screens/WorldVisits.h"
#include "screens/chat/UIEmoteCell.h"
#include "screens/main/SessionKeeper.h"
#include "scripting/WorldScene.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/CanBePressed.h"
#include "world/ChatEvent.h"
#include "world3d/AudioService.h"
#include "world3d/TapHandler.h"
#include "world3d/WorldLinks.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza {

TEST_F(Visits, LeadAmongPeopleWithWhomOneTalks) {
  std::vector<std::pair<std::string, std::string>> heard;
  // The callback writes to heard by reference. heard is declared first and so outlives the
  // listener, as locals are destroyed in reverse order.
  const auto listening = Signal::AddListener<VirtualWorld::ChatEvent>(
      [&](auto& event) { heard.emplace_back(event.FromName, event.Message); });
  StartInHarbour();
  auto& client = WorldRoom::Current()->Client();
  EXPECT_EQ(client.Players().size(), 6u);
  EXPECT_EQ(client.PlayersIn(*client.World().Active()).size(), 5u) << "one of them is in the garden";

  bool hasArrived = false;
  // The callback ignores its bool, so hasArrived only says that the walk is over. That it ended in
  // the right place is what the distance check below shows.
  EXPECT_TRUE(Me()->MoveTo({1, 0, 3}, Character::AllAreas, [&](Character*, bool) { hasArrived = true; }));
  Until("the end of the way", [&] { return hasArrived; });
  EXPECT_LT(Length(Me()->Position() - Vector3{1, 0, 3}), 0.3f);

  Anchor* seat = nullptr;
  client.World().Active()->Root().ForEachBelow<Anchor>([&](auto& anchor) {
    // The walk over the anchors goes on after a match, so the test for an empty seat keeps the
    // first one found.
    if (!seat && anchor.Animation() == AnchorAnimation::Sit) seat = &anchor;
  });
  ASSERT_TRUE(seat);
  EXPECT_TRUE(Me()->MoveToAnchor(seat));
  Until("a seat", [&] { return seat->Occupant() == Me() && Me()->IsIdle(); });
  // Taken once they sit still, since the last check compares the place they return to with this
  // one.
  const Vector3 before = Me()->Position();
  SavePicture("world-seat");

  // Greetings from before would count as answers. From an empty list, the first entry must be the
  // user's own line, and a second one means that somebody has replied.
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

  Tap("_jumpInButton");
  Until("the user in the world again", [] { return Me() && Me()->IsOutfitLoaded(); });
  EXPECT_LT(Length(Me()->Position() - before), 1.5f) << "their spot was saved";
}

TEST_F(Visits, AnswerFingersAndEmotes) {
  StartInHarbour();

  // Looks up the camera on each call, so that the same lambda gives the angle before and after the
  // drag.
  auto yaw = [] { return WorldRoom::Current()->Camera()->Owner().Rotation().EulerAngles().y; };
  auto& input = Engine::InputQueue::Current();
  const float before = yaw();
  input.FingerDown(0, At({300, 300}));  // a drag that lies within one slow frame
  input.FingerMove(0, At({200, 300}));
  input.FingerUp(0, At({200, 300}));
  // Only the amount counts, not the direction: from 350 degrees, both 329 and 371 would do.
  Until("the camera to turn", [&] { return std::abs(yaw() - before) > 20; });

  Tap("_emotesButton");
  Tap("an emote", [] { return Find<UI::UIEmoteCell>(); });
  Until("the emote", [] { return Me()->State() == CharacterState::Emote; });
  // One emote is ended by walking, the next by StopEmote, so that both ways out are covered.
  Me()->MoveTo(Me()->Position() + Vector3{1, 0, 0});  // which ends it
  Until("a rest", [] { return Me()->IsIdle() && !WorldRoom::Current()->LoopingEmote(); });
  Tap("the emote again", [] { return Find<UI::UIEmoteCell>(); });
  Until("the emote again", [] { return Me()->State() == CharacterState::Emote; });
  WorldRoom::Current()->StopEmote(true);
  Until("its end", [] { return Me()->IsIdle(); });
  Tap(Vector2(195, 300));

  auto* sign = WorldRoom::Current()->Client().World().Active()->Root().Find("Sign");
  // The second half is only evaluated if there is a sign, and a failure ends the test before the
  // pointers are used below.
  ASSERT_TRUE(sign && sign->Find("Indicator"));
  bool isPressed = false;
  const auto listening = sign->Get<TapHandler>()->Tapped.Add([&](auto&) { isPressed = true; });
  TapPlace(sign->Find("Indicator")->Position() + Vector3{0, 0.2f, 0});  // above the sign itself
  Until("who presses the sign", [&] { return isPressed; });
}

TEST_F(Visits, FollowTheKeys) {
  // Queues a single change of state. A key counts as held until the matching call with false, so
  // each stretch of walking below needs its own release.
  auto hold = [](char key, bool isDown) {
    Engine::InputQueue::Current().Push(Engine::KeyInput{.key = Engine::Key(key), .down = isDown});
  };
  StartInHarbour();
  const float start = Me()->Position().z;
  hold('w', true);
  Until("who walks", [&] { return Me()->Position().z > start + 2; });
  hold('w', false);
  Until("a rest", [] { return Me()->IsIdle(); });

  EXPECT_TRUE(UI::CanBePressed(*Find("furnish"))) << "with the Tab key";  // a button that a script has made

  Tap("_roomInfoButton");
  Until("who is here", [] { return Find("_leaveButton") != nullptr; });
  const auto place = Me()->Position();
  hold('w', true);
  // Nothing can be waited for when nothing should happen, so a fixed number of frames passes with
  // the key down, and the place must then be exactly the same.
  for (int i = 0; i < 30; ++i) Frame();
  EXPECT_EQ(Me()->Position(), place) << "they walk behind what is open";
  hold('w', false);
  Engine::InputQueue::Current().Press(Engine::Key::Escape);

  // The spot is given relative to the world's VirtualOffset, which has to be added to get a
  // position for Teleport.
  const auto besideThinThing = WorldRoom::Current()->Client().World().VirtualOffset + Vector3{3.2f, 0, 5.4f};
  Me()->Teleport(besideThinThing);
  hold('d', true);
  // The first 60 frames let them run up against the thing and settle; only the next 60 are
  // measured.
  for (int i = 0; i < 60; ++i) Frame();
  float way = 0;
  for (int i = 0; i < 60; ++i) {
    const auto before = Me()->Position();
    Frame();
    // Adds up the steps rather than comparing the first and last place. Trembling by 0.01 a frame
    // would end where it began, yet gives 0.6 here and fails.
    way += Length(Me()->Position() - before);
  }
  EXPECT_LT(way, 0.1f) << "they tremble";
  hold('d', false);
  Until("a rest", [] { return Me()->IsIdle(); });
  auto jump = [] {
    // Presses only when no jump is under way, so this can be called on each turn of a wait.
    if (Me()->State() != CharacterState::Jumping) Engine::InputQueue::Current().Press(Engine::Key::Space);
  };
  Until("a jump on the spot", [&] {
    jump();  // which may be over within a slow frame
    return Me()->Position().y > 0.3f;
  });
  Until("its end", [] { return Me()->IsIdle(); });

  EXPECT_TRUE(MaySendUserOn(WorldRoom::Current()->Client().World(), "a room"));  // which they don't reach
  Enter("roofs");
  Until("the user at the gate", [] { return Me() && Me()->IsOutfitLoaded() && Find("rest"); });
  EXPECT_TRUE(MaySendUserOn(WorldRoom::Current()->Client().World(), "harbour")) << "this one they have chosen";
  const auto* next = WorldRoom::Current()->Client().World().Active()->Root().Find("Lanterns awning/2");
  hold('w', true);
  // The forward key stays down while each turn of the wait may start another jump, so they cross
  // the gaps in a row of leaps until they are less than 3 from the lantern.
  Until("the next roof", [&] {
    jump();
    return Length(Me()->Position() - next->Position()) < 3;
  });
  hold('w', false);
}

TEST_F(Visits, GoThroughAGate) {
  StartInHarbour();
  const auto* gate = WorldRoom::Current()->Client().World().Active()->Root().Find("Garden gate");
  EXPECT_TRUE(Me()->MoveTo(gate->Position()));
  // The world they come from has a "Garden gate", the garden has a "Gate": finding the latter
  // tells that the change is done and not merely begun.
  Until("the garden", [] {
    return Me() && Me()->IsOutfitLoaded() && WorldRoom::Current()->Client().World().Active()->Root().Find("Gate");
  });
  EXPECT_FALSE(MaySendUserOn(WorldRoom::Current()->Client().World(), "harbour"))
      << "two worlds could throw somebody to and fro";
}

TEST_F(Visits, RunOverTheRoofs) {
  StartAtHome();
  RunOverTheRoofs();
  EXPECT_TRUE(FindText("10"));
  SavePicture("world-hans");
  Tap("again");
  Until("the gate", [] { return Me()->Position().z < 0 && Find("rest"); });
  for (int i = 0; i < 60; ++i) Frame();  // until the camera is there, too

  auto& roofs = WorldRoom::Current()->Client().World().Active()->Root();
  // One leap of the course. It only counts once they stand still within 1 of the goal, so the next
  // starts from firm ground. The goal's position is read anew each time, which matters for things
  // that move.
  auto jump = [&](const std::string& path) {
    const auto* goal = roofs.Find(path);
    RunTo(*goal, [&] { return !Me()->IsMoving() && Length(Me()->Position() - goal->Position()) < 1; });
  };
  for (int i = 1; i <= 4; ++i) jump(fmt::format("Roofs/Chimney {}", i));
  jump("Crane basket");
  // They stand in the basket and let it carry them; the lanterns that follow are tried only when
  // it is beyond 22 on the z axis.
  Until("the ride", [&] { return roofs.Find("Crane basket")->Position().z > 22; });
  for (int i = 4; i <= 5; ++i) jump(fmt::format("Lanterns crane/{}", i));
  for (int i = 5; i <= 10; ++i) jump(fmt::format("Roofs/Chimney {}", i));
  jump("Lanterns crane/10");
  RunTo(*roofs.Find("Things/Hans"), &HasArrived);
  EXPECT_TRUE(FindText("10"));
  Until("a rest", [] { return !Me()->IsMoving(); });
  SavePicture("world-stars");
}

// How loud a voice comes out of the loudspeaker follows from how far away they are who speak.
TEST_F(Visits, HearThoseWhoAreNear) {
  StartInHarbour();
  Engine::AudioMixer mixer(Engine::AudioMixer::Output::Silent);  // which says what it would sound like
  // With the other groups silent, what the mixer puts out can be measured as the voice alone.
  for (auto others : {Engine::AudioGroup::Sound, Engine::AudioGroup::Music}) mixer.SetVolume(others, mixer.Silence);

  Ref<Player> speaker;
  for (auto& player : WorldRoom::Current()->Client().Players()) {
    // Without a break the last match wins. Somebody without a character has no position to measure
    // a distance from.
    if (!player->IsLocal() && player->Character()) speaker = player;
  }
  ASSERT_TRUE(speaker);
  // The pitch is the phase in radians that the tone gains per recorded sample: 0.06 * 48000 / 2π
  // is about 458 Hz.
  constexpr double rate = 48'000, pitch = 0.06;
  // The same tone counted in the mixer's samples. At 44100 a second, say, each would cover 0.06 *
  // 48000 / 44100, or about 0.065 radians.
  const double step = pitch * rate / mixer.SampleRate();
  VoiceEngine voice([]() -> VoiceEngine::Recording {
    return [spoken = Clock::Current().Seconds(), phase = 0.0](std::span<int16_t> samples) mutable -> size_t {
      // Paces the recording like a real microphone: spoken is the time up to which sound was
      // handed out, and until the clock reaches it there is nothing more. 480 samples move it on
      // by 0.01 seconds.
      if (Clock::Current().Seconds() < spoken) return 0;
      spoken += double(samples.size()) / rate;
      // The phase lives on between calls, so the tone runs through from one block to the next
      // without a jump that would blur the measurement.
      for (auto& sample : samples) sample = int16_t(12000 * std::sin(phase += pitch));
      return samples.size();
    };
  });
  bool speaks = false;
  auto& channels = Module::Get<IRoomChannelManager>();
  Async::Run([&]() -> Task<> {
    co_await channels.ToggleDeafen();  // the user listens
    const auto id = speaker->User()->Id;
    speaks = co_await voice.JoinAsync("", id, server->MakeVoiceKey("harbour-1-voice", id));
  });
  Until("a voice", [&] { return speaks && channels.IsConnectedToVoice(); });
  voice.SetMicrophoneOpen(true);
  Until("a sign above them", [&] { return speaker->Status() == VirtualWorld::PlayerStatus::Voice; });

  auto listen = [&](float distance) {  // how much of that tone there is
    Me()->SetUsePathfinding(false);
    Me()->Teleport(speaker->Character()->Position() + Vector3{distance, 0, 0});
    for (int i = 0; i < 60; ++i) Frame();  // until what was said before has been heard
    double loudness = 0;  // without the gaps that a busy machine leaves
    for (int i = 0; i < 30; ++i, Frame()) {
      std::complex<double> tone;
      const auto heard = mixer.LastFrame();
      // Correlates the output with the expected tone, so that other frequencies largely cancel
      // out. Samples of two channels alternate, hence k / 2: samples 0 and 1 share time 0, samples
      // 2 and 3 time 1.
      for (size_t k = 0; k < heard.size(); ++k) tone += double(heard[k]) * std::polar(1.0, step * double(k / 2));
      // The magnitude drops the unknown phase, and dividing by the size makes frames of different
      // lengths comparable. A sine of amplitude A in both channels gives about A / 2.
      if (!heard.empty()) loudness = std::max(loudness, std::abs(tone) / double(heard.size()));
    }
    return loudness;
  };
  // The four are measured in this order. Coming back to 2 at the end shows that having been out of
  // earshot leaves no trace.
  const double near = listen(2), farther = listen(8.5f), away = listen(12), back = listen(2);
  EXPECT_GT(near, 0.03);
  // Ratios rather than levels: if near were 0.1, farther has to lie between 0.04 and 0.06.
  EXPECT_NEAR(farther / near, 0.5, 0.1);
  EXPECT_LT(away / near, 0.02);
  EXPECT_NEAR(back / near, 1, 0.1);
  // The mixer is a local and is gone before the fixture's own teardown runs, so the client has to
  // be closed here.
  voice.Leave();
  Close();  // before the loudspeaker
}

TEST_F(Visits, AreSilentDuringACall) {
  StartInHarbour();
  auto& audio = WorldRoom::Current()->Client().World().Part<Lua::AudioService>();
  // The handle is kept so that the same source can be asked before, during and after the call.
  const Engine::Handle<Engine::AudioSource> sea = audio.PlaySoundGlobal(Sounds::Alert(), 1, 1, true);
  ASSERT_TRUE(sea);
  EXPECT_FALSE(sea->IsMuted());
  auto& calls = Module::Get<Inbox::VoiceCallManager>();
  Async::Run([&, ben = server->FindAccount(&Loopback::Account::username, "ben")->id]() -> Task<> {
    const auto conversation = co_await Module::Get<Inbox::IInboxManager>().CreateConversationAsync({ben});
    co_await calls.Create(conversation->Id);
  });
  Until("a call", [&] { return sea->IsMuted(); });
  calls.HangUp(calls.CurrentCall()->Id);
  Until("the sea", [&] { return !sea->IsMuted(); });
}

// A script that never ends is stopped, and the user hears of it. Whatever else it tries: nobody waits for long, and the
// client is as it was once the user has left.
TEST_F(Visits, GoOnBesideABadNeighbour) {
  StartAtHome();
  // Leaves as a user would and returns how many elements the screen then holds, after 60 frames in
  // which things can still go away.
  auto leave = [this] {
    Tap("_roomInfoButton");
    Tap("_leaveButton");
    TapText(Strings::yes);
    Until("the way out", [] { return !WorldRoom::Current(); });
    for (int i = 0; i < 60; ++i) Frame();
    return CountElements(*Screen::Root());
  };
  Enter("harbour");
  Until("the user in the world", [] { return Me() && Find("opener"); });
  // The measure comes from a visit in which nothing bad happens, so whatever an ordinary visit
  // leaves on the screen isn't blamed on the script.
  const int before = leave();

  Enter("harbour");
  Until("the user in the world", [] { return Me() && Find("opener"); });
  WorldRoom::Current()->Client().World().Active()->Root().Find("Bad")->SetActive(true);
  const auto line = Strings::world_item_with_description.Format(WorldRoom::Current()->Info()->Name, Strings::error);
  TapText("never end");
  Until("what the user hears of it", [&] { return FindText(line) != nullptr; });
  SavePicture("world-stopped");
  for (auto* deed : {"hide the client's screens", "destroy what others draw with", "draw what isn't there",
                     "ask three thousand times", "speak for somebody else", "act for somebody", "fill the telephone",
                     "stay after the end", "keep somebody in"}) {
    TapText(deed);
    double longest = 0;
    for (int i = 0; i < 30; ++i) {
      const double begin = SecondsWorked();
      Frame(i == 29);
      // The slowest single frame counts, not the sum, because one long frame is what a user feels
      // as a standstill.
      longest = std::max(longest, SecondsWorked() - begin);
    }
    EXPECT_LT(longest, 4) << deed;  // a second for scripts, and what comes of it
  }
  SavePicture("world-locked");
  for (int i = 0; i < 2; ++i) {  // the second time within two seconds passes scripts by
    Engine::InputQueue::Current().Press(Engine::Key::Escape);
    for (int frame = 0; frame < 3; ++frame) Frame();
  }
  leave();
  // Polls instead of using what leave() returned, as notices may outlast its 60 frames. Fewer
  // elements than before are fine.
  Until("the client as it was", [&] { return CountElements(*Screen::Root()) <= before; });  // notices go by themselves
  EXPECT_EQ(GameClient::Count(), 0u);
}

// By leaving, by signing out, and by closing the program.
TEST_F(Visits, CanEndAtAnyMoment) {
  Start();
  LogIn();
  UntilHome();
  // A fixed seed gives the same waits on each run, so a round that fails can be repeated by its
  // number.
  std::minstd_rand chance(40);
  const char* wanted = std::getenv("JOINS");  // a thousand take hours
  for (int i = 0; i < (wanted ? std::atoi(wanted) : 8); ++i) {
    Signal::Dispatch(Signals::JoinRoomRequest{
        .Address = std::make_shared<RoomAddress>(RoomAddress{.Value = "roofs", .RoomType = fbs::room::RoomType::ThreeD})});
    // Between 3 and 92 frames, so that the end falls on different moments of joining, from barely
    // begun to further on.
    for (unsigned frames = 3 + chance() % 90; frames > 0; --frames) Frame();  // the way there begins after two
    // Of five rounds, 0, 1 and 2 leave the room, 3 signs out and 4 closes. The default of 8 rounds
    // thus has six plain exits and one of each other kind.
    const bool signsOut = i % 5 == 3, closes = i % 5 == 4;
    if (signsOut) {
      Async::Run([] { return UI::SessionKeeper::SignOut(); });
      // Which screen comes after signing out can differ, so any of the three will do.
      Until("the way in", [] { return Find("_login") || Find("_password") || Find("_logIntoAnotherAccountButton"); });
    } else if (closes) {
      Close();
    } else {
      Module::Get<ICurrentRoom>().UnloadRoom(false);
      for (int frame = 0; frame < 3; ++frame) Frame();
    }
    EXPECT_FALSE(WorldRoom::Current()) << i;
    EXPECT_EQ(GameClient::Count(), 0u) << i;
    // Only now, after the checks, is the client made ready for the next round. Closing keeps the
    // session, so only signing out calls for a new login.
    if (closes) Start();
    if (signsOut) LogIn();
    if (closes || signsOut) UntilHome();
  }
}

// Another device of theirs may go elsewhere meanwhile.
TEST_F(Visits, EndWhileTheyBeginIfServersLeadElsewhere) {
  StartAtHome();
  // Copied while the home room is still the current one; the push below needs it after that room
  // has been left.
  const auto home = VirtualWorld::Room::Current()->Info()->Address.Value;
  // The redirect comes at two moments: first when the server has just been asked for the
  // connection, then when the world is fully loaded.
  for (bool isLoaded : {false, true}) {
    server->TakeReceived();
    Enter(isLoaded ? "roofs" : "harbour");  // the same one again could be a second tap
    Until("the way into the world", [&] {
      return isLoaded ? WorldRoom::Current() && WorldRoom::Current()->IsLoaded() : WasAsked("ConnectWorldRequest");
    });
    server->Push([&](Loopback::Call& call) {
      // FlatBuffers can't nest tables while building, so the address is finished before the event
      // that refers to it.
      const auto address = fbs::room::CreateRoomAddress(call.out, call.Text(home), fbs::room::RoomType::Iso);
      return fbs::networking::socket::room::CreateChangeRoomEvent(call.out, address);
    });
    UntilHome();
  }
}

}  // namespace Vaziza
