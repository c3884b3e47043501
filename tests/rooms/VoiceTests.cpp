/*
 * Tests voice from the samples up to calls. Two real engines talk through a loopback server,
 * VoiceScriber is fed lists of speakers, and the managers of channels and calls run on a
 * FakeEngine that only records what it is told. RoomVoices loads the managers, enters a room on
 * the server and offers Settle to wait until traffic has stopped; Calls adds the answers for voice
 * calls. The fake engine's state is static and shared by the tests, so the fixture resets its
 * microphone flags first.
 */
#include "commands/AskWhether.h"
#include "commands/Places.h"
#include "core/signals/NotificationSignals.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "core/signals/VoiceSignals.h"
#include "engine/audio/AudioMixer.h"
#include "engine/scene/Scene.h"
#include "loopback/town/Channels.h"
#include "net/SessionFixture.h"
#include "notify/InAppNotifications.h"
#include "notify/NotificationManager.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/PlainRoom.h"
#include "rooms/calls/VoiceCallManager.h"
#include "rooms/voice/RoomChannelManager.h"
#include "rooms/voice/VoiceEngine.h"
#include "rooms/voice/VoiceManager.h"
#include "screens/room/voice/InviteToSpeak.h"
#include "social/ILocalUser.h"
#include "social/User.h"

namespace Vaziza {

namespace wire = fbs::networking::socket::room::channel;
namespace calls = fbs::networking::socket::inbox;
using Inbox::VoiceCallManager;

// Two people at one server: what one says into the microphone comes out of the other's loudspeaker.
TEST_F(SessionFixture, VoicesReachEachOther) {
  Engine::AudioMixer mixer(Engine::AudioMixer::Output::Silent);
  int opened = 0;
  auto sing = [&]() -> VoiceEngine::Recording {
    // Counts how often a recording is asked for; opening the microphone once must ask once.
    ++opened;
    return [&, spoken = frames.loop.Time().now, phase = 0.0](std::span<int16_t> samples) mutable -> size_t {
      // Gives samples no faster than time passes. A block of 480 moves spoken on by 480 / 48000 =
      // 0.01 seconds, and until the clock gets there the answer is 0, which means nothing yet.
      if (frames.loop.Time().now < spoken) return 0;
      spoken += double(samples.size()) / 48000;
      for (auto& sample : samples) sample = int16_t(12000 * std::sin(phase += 0.06));
      return samples.size();
    };
  };
  int tried = 0, failed = 0;
  auto fail = [&]() -> VoiceEngine::Recording {
    ++tried;
    // No value means that the recording has failed, unlike 0, which only asks for patience.
    return [](std::span<int16_t>) { return std::nullopt; };
  };
  VoiceEngine ada(sing), ben(fail);
  std::map<std::string, int> heard;
  std::string joined;
  const Connection listening = ben.SpeakersUpdated.Add([&](auto& speakers) {
    // Keeps the loudest volume of each speaker since the map was last cleared, so a short peak
    // between two looks is not lost.
    for (auto& speaker : speakers) heard[speaker.Id] = std::max<int>(heard[speaker.Id], speaker.Volume);
  });
  const Connection joining = ben.UserJoined.Add([&](auto& id) { joined = id; });
  bool isIn = false, isRefused = false;
  Async::Run([&]() -> Task<> {
    // A key that the server did not make is turned down with false, not with an exception, and the
    // same engine can join afterwards.
    isRefused = !co_await ada.JoinAsync("room", "ada", "a guess");
    // Ben joins only once Ada is in, and must still be told of her through UserJoined.
    isIn = co_await ada.JoinAsync("room", "ada", server.MakeVoiceKey("room", "ada")) &&
           co_await ben.JoinAsync("room", "ben", server.MakeVoiceKey("room", "ben"));
  });
  ASSERT_TRUE(frames.RunUntil([&] { return isIn; }));
  EXPECT_TRUE(isRefused);
  EXPECT_TRUE(frames.RunUntil([&] { return joined == "ada"; }));

  ada.SetMicrophoneOpen(true);
  float loudest = 0;
  // Asks for two proofs: that Ben's engine reports Ada as a speaker, and that her sound really
  // comes out of the mixer.
  auto listen = [&] {
    for (float sample : mixer.LastFrame()) loudest = std::max(loudest, std::abs(sample));
    return heard["ada"] > 13 && loudest > 0.05f;
  };
  EXPECT_TRUE(frames.RunUntil(listen));
  // Ben never opened his microphone, so he may not show up as a speaker.
  EXPECT_EQ(heard.count("ben"), 0u);
  EXPECT_EQ(opened, 1);

  const auto failing = Signal::AddListener<Signals::MicrophoneFailed>([&](auto&) { ++failed; });
  for (int i = 1; i <= 2; ++i) {  // whoever presses again may have plugged one in
    ben.SetMicrophoneOpen(true);
    frames.Run(5);
    // Each press asks for a new recording and reports one failure, so both counts equal the number
    // of presses.
    EXPECT_EQ(std::pair(tried, failed), std::pair(i, i));
  }

  ben.SetUserVolume("ada", 0);
  // Sound already on its way gets 30 frames to play out. Only then is the peak cleared and
  // measured over 10 frames, as an old peak would hide the silence.
  frames.Run(30);
  loudest = 0;
  frames.Run(10);
  EXPECT_FALSE(listen());
  ada.SetMicrophoneOpen(false);
  int quietFrames = 0;
  EXPECT_TRUE(frames.RunUntil([&] {
    // Counts frames in a row without a report of speakers. One report sets it back to 0, and
    // clearing the map makes the next frame start afresh.
    quietFrames = heard.empty() ? quietFrames + 1 : 0;
    heard.clear();
    return quietFrames > 60;
  }));
  ada.Leave();
  ben.Leave();
}

TEST(VoiceScriber, TellsWhoSpokeWhen) {
  using namespace std::chrono_literals;
  VoiceScriber scriber;
  // The starting time itself does not matter, as the log is printed in milliseconds since it.
  const Clock::Utc begin{};
  auto speak = [&](std::string_view ids, std::chrono::milliseconds time) {
    std::vector<VoiceScriber::Speaker> speakers;
    // One letter is one speaker, so "ab" is a list of two.
    for (char id : ids) speakers.push_back({std::string(1, id), ""});
    scriber.UpdateSpeakers(speakers, begin + time);
  };
  speak("a", 5ms);  // in no channel
  scriber.Reset(begin);
  speak("a", 10ms);
  // Comes 1 millisecond after the entry for "a" began and must leave no trace in the log.
  speak("c", 11ms);  // too soon
  speak("a", 20ms);
  speak("ab", 30ms);
  speak("ba", 40ms);
  // Silence closes the last entry at 50. The silence that begins here is still open and therefore
  // not in the log.
  speak("", 50ms);
  std::string log;
  for (auto& entry : scriber.Log()) {
    for (auto& speaker : entry.Speakers) log += speaker.Id;
    log += fmt::format(":{}-{} ", (entry.Start - begin) / 1ms, (entry.End - begin) / 1ms);
  }
  // Silence is logged like speech, hence ":0-10". Hearing "a" again at 20 extends its entry to 30,
  // but the same two people in another order, "ab" and then "ba", make two entries.
  EXPECT_EQ(log, ":0-10 a:10-30 ab:30-40 ba:40-50 ");
}

namespace {

struct FakeEngine final : IVoiceEngine {
  Task<bool> JoinAsync(std::string, std::string, std::string) override {
    // Joining takes a while, as with a real server, so tests have to wait for the connection and
    // the state in between gets exercised. Any key is accepted.
    co_await Async::Delay(50);
    co_return true;
  }
  void Leave() override {}
  // wasOpen stays true once the microphone has been opened, so a test can prove that it was not
  // opened even for a moment.
  void SetMicrophoneOpen(bool open) override { isOpen = open, wasOpen |= open; }
  void SetVolume(float value) override { volume = value; }
  void SetUserVolume(const std::string& userId, float value) override { users[userId] = value; }

  // Static because the engine is handed over to VoiceManager, which leaves the tests no object to
  // ask.
  static inline bool isOpen = false, wasOpen = false;
  static inline float volume = -1;
  static inline std::map<std::string, float> users;
};

struct Adult final : ModuleOf<Adult, ILocalUser> {
  Ref<const RoomAddress> HomeRoomAddress() const override { return nullptr; }
  bool IsAdult() const override { return true; }
  Ref<const Vaziza::RegistrationStatus> RegistrationStatus() const override { return nullptr; }
};
MODULE_CLASS(Adult)

struct Here final : ModuleOf<Here, ICurrentRoom> {
  VirtualWorld::Room* Room() const override { return room; }
  bool IsRoomLoaded() const override { return room; }
  void UnloadRoom(bool) override { room = nullptr; }
  // Null until a test sets it; the fixture does not connect its own room here.
  VirtualWorld::Room* room = nullptr;
};
MODULE_CLASS(Here)

// A session in a room of the server, with a microphone that is only watched.
struct RoomVoices : SessionFixture {
  RoomVoices() {
    FakeEngine::isOpen = FakeEngine::wasOpen = false;
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<Adult>());
    all.push_back(std::make_unique<Here>());
    // The one real difference from the app's own setup: VoiceManager owns an engine that makes no
    // sound.
    all.push_back(std::make_unique<VoiceManager>(std::make_unique<FakeEngine>()));
    all.push_back(std::make_unique<VoiceCallManager>());
    all.push_back(std::make_unique<RoomChannelManager>());
    modules = std::make_shared<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    frames.Keep(modules);
    Finish([this](Ref<AsyncContext> context) { return modules->LoadModulesAsync(context); });
    Begin();
    session->SetLoadedRoom("room");
    // Uses the server's account id, so that what the server says of this account is about the
    // local user.
    User::SetLocal(User::Get(account.id, "ada"));
    User::Local()->IsAgeVerifiedAbove18 = true;
    Loopback::Call call{server, &account};
    // Enters the room on the server and writes its channels into the call's own buffer. The table
    // read from it points into that buffer and is good only while call lives.
    call.out.Finish(wire::CreateChannelsUpdatedEvent(call.out, rooms.Enter(call, "room")));
    const auto* table = flatbuffers::GetRoot<wire::ChannelsUpdatedEvent>(call.out.GetBufferPointer());
    RoomChannelManager::Instance()->UpdateChannels(table->channels(), "room", {}, false);
    // The local player has to be the first guest of a PlainRoom.
    room.guests = {&me};
    Settle();
  }
  void Arrive() {
    // Channels are joined only after this signal, so tests that want to be in one call Arrive
    // first.
    Signal::Dispatch(Signals::RoomLoaded{&room});
    Settle();
  }
  ~RoomVoices() override {
    // Lets pending requests end before the modules go, and runs frames again afterwards because
    // leaving sends requests of its own. The local user is static and is cleared last, when no
    // module needs it any more.
    Settle();
    Finish([this] { return modules->UnloadModulesAsync(); });
    Settle();  // whoever goes says so
    User::SetLocal(nullptr);
  }
  template <class F>
  void Finish(F work) {
    // Runs frames until the work is done; work that never ends fails the expectation.
    const auto context = Async::Run(std::move(work));
    EXPECT_TRUE(frames.RunUntil([&] { return context->IsCompleted(); }));
  }
  void Settle() {  // until the server has been told and has answered
    int quiet = 0;
    // A request sets the count back to 0, so this ends after 241 quiet frames in a row. It also
    // takes the received requests away, so a test that wants to see them must look before
    // settling.
    frames.RunUntil([&] { return (quiet = server.TakeReceived().empty() ? quiet + 1 : 0) > 240; });
  }
  void ToggleMute() {
    Finish([] { return RoomChannelManager::Instance()->ToggleMute(); });
    // The engine joins with a delay, so being connected has to be waited for. When muting, the
    // connection is already there and the wait ends at once.
    frames.RunUntil([] { return RoomChannelManager::Instance()->IsConnectedToVoice(); });
    Settle();
  }
  void Tell(std::string channel, bool isMuted) {  // what the server thinks of the user
    server.PushTo(account, [&](Loopback::Call& call) {
      // The event concerns one room, and the call has to say which.
      call.roomId = "room";
      const auto user =
          fbs::room::channel::CreateChannelUser(call.out, call.Text(account.id), call.Text(channel), true, isMuted);
      return wire::CreateChannelUserChangedEvent(call.out, user);
    });
    Settle();
  }

  Loopback::Channels rooms{server};
  Loopback::Account& account = *server.FindAccount(&Loopback::Account::username, "ada");
  Engine::Scene scene{"Scene"};
  PlainRoom& room = scene.AddNode("room").Add<PlainRoom>();
  // Shares its user with User::Local(), as both are looked up by the same id, which is why account
  // must be declared above.
  Guest me{User::Get(account.id, "ada")};
  Ref<ModuleLoader> modules;
};

}  // namespace

TEST_F(RoomVoices, AreJoinedByThoseWhoHaveArrived) {
  auto& manager = *RoomChannelManager::Instance();
  Tell("voice", false);  // while the room is still loading
  // The server has put the user into a channel, but the room has not loaded, so nothing is joined
  // and the microphone stays shut.
  EXPECT_FALSE(manager.JoinedChannel());
  EXPECT_FALSE(FakeEngine::wasOpen);
  manager.Disconnect();  // the user turns back
  // Turning back also forgets the channels that came with the room.
  EXPECT_TRUE(manager.GetChannels().empty());
}

TEST_F(RoomVoices, AreJoinedAsSoonAsTheServerLetsOneIn) {
  server.SetLateness([] { return -1; });  // refuses all
  Arrive();
  server.SetLateness(nullptr);
  bool hasAsked = false;
  // Nobody presses anything after the refusals end, so the request seen here must come from the
  // manager trying again. Arrive has already taken away those from before.
  EXPECT_TRUE(frames.RunUntil([&] {
    for (auto& name : server.TakeReceived()) hasAsked |= name.ends_with("JoinChannelRequest");
    return hasAsked;
  }));
}

TEST_F(RoomVoices, OnlyTheUserOpensTheMicrophone) {
  Arrive();
  auto& manager = *RoomChannelManager::Instance();
  ASSERT_TRUE(manager.JoinedChannel());
  // Arriving leads into the written channel; the voice connection waits for the user.
  EXPECT_EQ(manager.JoinedChannel()->Id, "chat");
  EXPECT_FALSE(manager.IsConnectedToVoice());
  ToggleMute();
  EXPECT_TRUE(manager.IsConnectedToVoice());
  EXPECT_TRUE(FakeEngine::isOpen);
  Tell("voice", true);  // a moderator may close it
  EXPECT_FALSE(FakeEngine::isOpen);
  ToggleMute();
  EXPECT_TRUE(FakeEngine::isOpen);
  // A microphone that fails counts as muted, so the next toggle opens it again instead of closing
  // it.
  Signal::Dispatch(Signals::MicrophoneFailed{});
  EXPECT_TRUE(manager.ConnectionState().IsMuted);
  ToggleMute();
  EXPECT_TRUE(FakeEngine::isOpen);

  ToggleMute();
  EXPECT_FALSE(FakeEngine::isOpen);
  // Cleared while the user is muted. The four messages that follow all say that the user is not
  // muted, and still none of them may open the microphone.
  FakeEngine::wasOpen = false;
  Tell("voice", false);   // before it was told
  Tell("voice", false);   // and afterwards
  Tell("chat", false);    // elsewhere, and back
  Tell("voice", false);
  frames.RunUntil([&] { return manager.IsConnectedToVoice(); });
  EXPECT_TRUE(manager.IsConnectedToVoice());
  EXPECT_FALSE(FakeEngine::wasOpen);
  EXPECT_TRUE(manager.ConnectionState().IsMuted);

  // Deafening and coming back must restore the connection without opening the microphone, which
  // wasOpen still watches.
  Finish([&] { return manager.ToggleDeafen(); });  // leaves
  EXPECT_FALSE(manager.IsConnectedToVoice());
  Finish([&] { return manager.ToggleDeafen(); });  // listens
  frames.RunUntil([&] { return manager.IsConnectedToVoice(); });
  EXPECT_FALSE(FakeEngine::wasOpen);
}

namespace {

struct Questions final : ModuleOf<Questions, IAppCommandScheduler> {
  // Keeps the names only, in order, so a test can compare the whole list and notice a question too
  // many.
  void Schedule(AppCommand command) override { asked.push_back(command.Name()); }
  bool IsInitialized() const override { return true; }
  Ref<UI::UIView> Execute(const AppCommand&) override { return nullptr; }
  std::vector<std::string> asked;
};
MODULE_CLASS(Questions)

}  // namespace

// Whoever may not hear adults is there to write, and is asked for a proof only when they press something.
TEST_F(RoomVoices, AskOnlyThoseForTheirAgeWhoWantToSpeak) {
  std::vector<std::unique_ptr<Module>> more;
  more.push_back(std::make_unique<Questions>());
  ModuleLoader questions{{}, std::move(more)};
  // Loaded by a loader of its own, which the fixture does not know; the test therefore unloads it
  // itself at the end.
  Finish([&](Ref<AsyncContext> context) { return questions.LoadModulesAsync(context); });
  User::Local()->IsAgeVerifiedAbove18 = false;
  Arrive();
  Tell("voice", false);
  EXPECT_EQ(RoomChannelManager::Instance()->JoinedChannel()->Id, "voice");
  // Being put into the voice channel by the server is allowed and raises no question.
  EXPECT_EQ(Questions::Instance()->asked, std::vector<std::string>());
  // Does not use the fixture's ToggleMute, which would go on to wait for a connection that must
  // not come about here.
  Finish([] { return RoomChannelManager::Instance()->ToggleMute(); });
  EXPECT_EQ(Questions::Instance()->asked, std::vector<std::string>{"OpenRequires18PlusMenu"});
  EXPECT_FALSE(RoomChannelManager::Instance()->IsConnectedToVoice());
  Finish([&] { return questions.UnloadModulesAsync(); });
}

TEST_F(RoomVoices, OfThoseNearbyAreCountedWhileTheyAreThere) {
  flatbuffers::FlatBufferBuilder builder;
  // The string is created before the channel builder opens its table.
  const auto id = builder.CreateString("near");
  fbs::room::channel::ChannelBuilder channel(builder);
  channel.add_id(id);
  channel.add_is_enabled(true);
  channel.add_is_proximity(true);
  builder.Finish(wire::CreateChannelsUpdatedEvent(builder, builder.CreateVector(std::vector{channel.Finish()})));
  const auto* table = flatbuffers::GetRoot<wire::ChannelsUpdatedEvent>(builder.GetBufferPointer());
  // Replaces the room's channels with a single one for those nearby, which makes the manager count
  // speakers.
  RoomChannelManager::Instance()->UpdateChannels(table->channels(), "room", {}, false);
  Guest ann{User::Get("ann", "ann")}, ben{User::Get("ben", "ben")};
  // The local user stays in front, as the room expects.
  room.guests = {&me, &ann, &ben};
  Here::Instance()->room = &room;
  Arrive();
  std::vector<int> counts;
  const auto listening = Signal::AddListener<Signals::ProximityVoiceSpeakersCountUpdated>(
      [&](auto& speakers) { counts.push_back(speakers.Count); });
  for (auto* guest : {&ann, &ben}) {
    Signal::Dispatch(Signals::PlayerStatusChanged{guest, VirtualWorld::PlayerStatus::None, VirtualWorld::PlayerStatus::Voice});
  }
  Signal::Dispatch(Signals::PlayerLeftRoom{&ann, &room});  // in the middle of a word
  // Ann speaks, which makes 1, then Ben, 2. Ann leaves without a signal that she stopped, and the
  // count must still fall to 1.
  EXPECT_EQ(counts, (std::vector{1, 2, 1}));

  // Whoever is heard for a moment has fallen silent by themselves: of so little the server may never tell.
  Signal::Dispatch(Signals::PlayerStatusChanged{&ben, VirtualWorld::PlayerStatus::Voice, VirtualWorld::PlayerStatus::None});
  const auto showing = Signal::AddListener<Signals::UserSpeakingChanged>([&](auto& signal) {  // as worlds do
    // Reacts to the beginning of speech only. Answering the end with a Voice status as well would
    // make Ben speak again.
    if (!signal.User->IsSpeaking()) return;
    Signal::Dispatch(Signals::PlayerStatusChanged{&ben, VirtualWorld::PlayerStatus::None, VirtualWorld::PlayerStatus::Voice});
  });
  ben.user->SetSpeaking(true);
  // Nothing here says that Ben has stopped, so the speaking state has to run out by itself, even
  // though the status Voice was reported.
  EXPECT_TRUE(frames.RunUntil([&] { return !ben.user->IsSpeaking(); }));
}

TEST_F(RoomVoices, AreNotHeardFromThoseWhoAreBlocked) {
  auto ben = std::make_shared<User>("ben", "ben");
  auto tell = [&](bool blocked) { Signal::Dispatch(Signals::UserBlocked{ben, User::Local(), blocked}); };
  tell(true);
  // Blocking is carried out as a volume of 0 for that one user, and unblocking sets it back to 1.
  EXPECT_EQ(FakeEngine::users["ben"], 0);
  EXPECT_TRUE(RoomChannelManager::Instance()->IsUserBlocked("ben"));
  tell(false);
  EXPECT_EQ(FakeEngine::users["ben"], 1);
}

namespace {

struct Calls : RoomVoices {
  Calls() {
    server.Answer([this](Loopback::Call& call, const calls::CreateVoiceCallRequest&) {
      ++created;
      return calls::CreateCreateVoiceCallResponse(call.out, Write(call), call.Text("key"));
    });
    server.Answer([this](Loopback::Call& call, const calls::JoinVoiceCallRequest&) {
      return calls::CreateJoinVoiceCallResponse(call.out, Write(call), call.Text("key"));
    });
    server.Answer([this](Loopback::Call& call, const calls::GetVoiceCallRequest&) {
      return calls::CreateGetVoiceCallResponse(call.out, Write(call));
    });
    server.Answer(
        [](Loopback::Call&, const calls::LeaveVoiceCallRequest&) -> flatbuffers::Offset<calls::LeaveVoiceCallResponse> {
          // The server refuses to let anyone leave unless a test replaces this answer, so ending a
          // call must work on the user's side without its consent.
          throw Loopback::Refusal{"Not now"};
        });
  }
  // Writes the same call for all answers: the account is its host and its only member, and it
  // belongs to the conversation "Direct:1".
  flatbuffers::Offset<fbs::inbox::VoiceCall> Write(Loopback::Call& call) {
    const auto people = call.out.CreateVector(std::vector{call.User(account)});
    const auto id = call.Text("call"), host = call.Text(account.id), conversation = call.Text("Direct:1");
    return fbs::inbox::CreateVoiceCall(call.out, id, 0, host, fbs::inbox::VoiceCallType::Conversation, people, 0, 0, 0,
                                       conversation);
  }
  void Enter() {
    const auto first = Async::Run([this]() -> Task<> { co_await manager.Create("Direct:1"); });
    // A second press before the first has been answered. Both must complete, and created shows
    // whether they shared one request.
    const auto second = Async::Run([this]() -> Task<> { co_await manager.Create("Direct:1"); });
    EXPECT_TRUE(frames.RunUntil([&] { return first->IsCompleted() && second->IsCompleted() && FakeEngine::isOpen; }));
  }

  // The base class has loaded the modules by the time this is initialised, so the instance exists.
  VoiceCallManager& manager = *VoiceCallManager::Instance();
  std::atomic<int> created = 0;
};

}  // namespace

TEST_F(Calls, PressedTwiceBeginOnceAndEndAtOnce) {
  Enter();
  EXPECT_EQ(created, 1);
  ASSERT_TRUE(manager.CurrentCall());
  bool isRefused = false;
  Async::Run([&]() -> Task<> {
    try {
      co_await manager.Leave("call");
    } catch (const Error&) {
      isRefused = true;
    }
  });
  // One frame is enough for the microphone to close and the call to go. The refusal comes later
  // and still reaches whoever awaited Leave.
  frames.Run(1);
  EXPECT_FALSE(FakeEngine::isOpen);  // whatever the server says
  EXPECT_FALSE(manager.CurrentCall());
  EXPECT_TRUE(frames.RunUntil([&] { return isRefused; }));
}

TEST_F(Calls, AreOverForTheOthersAsSoonAsTheServerCanBeTold) {
  Enter();
  std::atomic<int> told = 0;
  server.Answer([&](Loopback::Call& call, const calls::LeaveVoiceCallRequest&) {
    // Refuses twice and accepts the third time, so telling the server takes three requests.
    if (++told < 3) throw Loopback::Refusal{"Not now"};
    return calls::CreateLeaveVoiceCallResponse(call.out, Write(call));
  });
  manager.HangUp("call");
  // HangUp ends the call at once for the user, while the requests go on behind it.
  EXPECT_FALSE(manager.CurrentCall());
  EXPECT_TRUE(frames.RunUntil([&] { return told == 3; }, 2000));
  // Another 60 seconds bring no fourth request: once the server has agreed, the trying stops.
  frames.Run(60, 1);
  EXPECT_EQ(told, 3);
}

TEST_F(Calls, ShowThatNobodyIsHeardWithoutAMicrophone) {
  Enter();
  std::atomic<bool> isTold = false;
  server.Answer([&](Loopback::Call& call, const calls::UpdateVoiceCallMuteStatusRequest& request) {
    isTold = request.muted();
    return calls::CreateUpdateVoiceCallMuteStatusResponse(call.out, Write(call));
  });
  // The failure has to mute the call in three places: the manager's own state, the list in the
  // call that the screen reads, and the server.
  Signal::Dispatch(Signals::MicrophoneFailed{});
  EXPECT_TRUE(manager.IsMuted());
  EXPECT_TRUE(manager.CurrentCall()->MutedIds.contains(account.id));
  EXPECT_TRUE(frames.RunUntil([&] { return isTold.load(); }));
}

TEST_F(Calls, StayMutedWhenTheConnectionComesBack) {
  Enter();
  manager.SetMuted(true);
  EXPECT_FALSE(FakeEngine::isOpen);
  // Cleared after muting, so that the last line can tell whether rejoining opened the microphone
  // for a moment.
  FakeEngine::wasOpen = false;
  Signal::Dispatch(Signals::SessionEnd{});
  EXPECT_FALSE(manager.CurrentCall());
  Signal::Dispatch(Signals::SessionBegin{});
  // The call is joined again without a press, once the session is back, and the mute chosen before
  // must have been carried over.
  EXPECT_TRUE(frames.RunUntil([&] { return manager.CurrentCall() && VoiceManager::Instance()->IsConnected(); }));
  EXPECT_TRUE(manager.IsMuted());
  EXPECT_FALSE(FakeEngine::wasOpen);
}

namespace {

struct Notices final : ModuleOf<Notices, IAppCommandExecutor> {
  Ref<UI::UIView> Execute(const AppCommand& command) override {
    // Answers the question with a task that stays open, as a notice does while nobody has tapped
    // it.
    if (const auto* notice = command.As<AskWhether>()) notice->Answer(Show());
    return nullptr;
  }
  Ref<UI::UIView> OpenPopupRoute(const AppCommand&) override { return nullptr; }
  Task<bool> Show() {
    isShown = true;
    // Runs its function when it is destroyed, so isShown falls even if the task is cancelled
    // during the delay.
    const Connection end([this] { isShown = false; });
    // Far longer than the tests run, so here the notice goes away only when it is cancelled.
    co_await Async::Delay(1'000'000);
    co_return true;
  }
  bool isShown = false;
};
MODULE_CLASS(Notices)

}  // namespace

TEST_F(Calls, ThatHaveEndedAreToldOfUntilTheNextBegins) {
  std::vector<std::unique_ptr<Module>> more;
  more.push_back(std::make_unique<Notices>());
  ModuleLoader notices{{}, std::move(more)};
  Finish([&](Ref<AsyncContext> context) { return notices.LoadModulesAsync(context); });
  Enter();
  server.PushTo(account, [](Loopback::Call& call) {  // nobody is in it
    // An update with no people in it ends the call for the user and brings up the notice.
    return calls::CreateVoiceCallUpdatedEvent(call.out, fbs::inbox::CreateVoiceCall(call.out, call.Text("call")));
  });
  EXPECT_TRUE(frames.RunUntil([] { return Notices::Instance()->isShown; }));
  // Beginning the next call must take the notice away, although nobody has answered it.
  Enter();
  EXPECT_TRUE(frames.RunUntil([] { return !Notices::Instance()->isShown; }));
  Finish([&] { return notices.UnloadModulesAsync(); });
}

TEST_F(Calls, AreNotLeftForOneThatHasEnded) {
  std::vector<std::unique_ptr<Module>> more;
  more.push_back(std::make_unique<Notices>());
  ModuleLoader notices{{}, std::move(more)};
  Finish([&](Ref<AsyncContext> context) { return notices.LoadModulesAsync(context); });
  Enter();
  // Joining another call while in one asks first, so this stays suspended on the notice.
  const auto joining = Async::Run([this]() -> Task<> { co_await manager.Join("other"); });
  EXPECT_TRUE(frames.RunUntil([] { return Notices::Instance()->isShown; }));  // whether to leave this one
  server.PushTo(account, [](Loopback::Call& call) {
    const auto id = call.Text("other");
    const auto end = fbs::misc::CreateNullableUInt64(call.out, 1);
    fbs::inbox::VoiceCallBuilder over(call.out);
    over.add_id(id);
    // The end is a nullable value; that it is set at all marks the call as over.
    over.add_ended_at(end);
    return calls::CreateVoiceCallUpdatedEvent(call.out, over.Finish());
  });
  EXPECT_TRUE(frames.RunUntil([&] { return joining->IsCompleted(); }));
  // The question has lost its point, so it is withdrawn and joining completes, and the user stays
  // in the call they were in.
  EXPECT_FALSE(Notices::Instance()->isShown);
  EXPECT_TRUE(manager.CurrentCall());
  Finish([&] { return notices.UnloadModulesAsync(); });
}

TEST_F(Calls, ThatEndWithoutAConnectionAreOverOnceThereIsOne) {
  Async::Run([this]() -> Task<> { co_await manager.Fetch("call"); });  // the user isn't in it
  std::optional<Inbox::VoiceCall> told;
  // Copies the call, so told can still be examined after the signal has passed.
  const auto listening = Signal::AddListener<Signals::VoiceCallUpdated>([&](auto& signal) { told = *signal.Call; });
  ASSERT_TRUE(frames.RunUntil([&] { return told.has_value(); }));
  server.Answer([](Loopback::Call& call, const calls::GetVoiceCallRequest& request) {  // as servers that have forgotten it
    const auto id = call.Text(request.call_id()->str());
    const auto end = fbs::misc::CreateNullableUInt64(call.out, 1);
    fbs::inbox::VoiceCallBuilder over(call.out);
    over.add_id(id);
    over.add_ended_at(end);
    return calls::CreateGetVoiceCallResponse(call.out, over.Finish());
  });
  // While the session is down the end of the call cannot be heard of. It has to be asked for when
  // the next one begins.
  Signal::Dispatch(Signals::SessionEnd{});
  Signal::Dispatch(Signals::SessionBegin{});
  EXPECT_TRUE(frames.RunUntil([&] { return told->HasEnded(); }));
  // The last answer names no conversation, so this one must have been kept from what was known
  // before.
  EXPECT_EQ(told->ConversationId, "Direct:1");
}

// Nobody can speak in two places.
TEST_F(Calls, KeepInvitationsToSpeakInTheRoom) {
  std::vector<std::unique_ptr<Module>> more;
  more.push_back(std::make_unique<NotificationManager>());
  more.push_back(std::make_unique<InAppNotificationManager>());
  ModuleLoader notices{{}, std::move(more)};
  Finish([&](Ref<AsyncContext> context) { return notices.LoadModulesAsync(context); });
  Arrive();
  ToggleMute();  // in the room's voices
  // Held to the end of the test, for as long as invitations are to be shown.
  const auto showing = UI::ShowInvitesToSpeak();
  int shown = 0;
  const auto listening = Signal::AddListener<Signals::NotificationQueued>([&](auto&) { ++shown; });
  // In both rounds the invitation arrives during a call and is held back. In the first the user is
  // still in the room when hanging up, and it appears once; in the second they have left the room,
  // and it is dropped.
  for (const bool hasLeftRoom : {false, true}) {
    Finish([this]() -> Task<> { co_await manager.Join("call", true); });
    InAppNotificationManager::Instance()->Add({.Message = "invites you", .Command = RouteToJoinRoomChannel{"voice"}});
    frames.Run(5);
    EXPECT_EQ(shown, 0);
    if (hasLeftRoom) RoomChannelManager::Instance()->Disconnect();
    manager.HangUp("call");
    frames.Run(5);
    // Reads the count and sets it to 0 for the next round.
    EXPECT_EQ(std::exchange(shown, 0), hasLeftRoom ? 0 : 1);
  }
  Finish([&] { return notices.UnloadModulesAsync(); });
}

}  // namespace Vaziza
