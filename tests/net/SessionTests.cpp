/*
 * Drives the session through signing in, losing, restoring and ending, and checks what listeners
 * and callers hear of it. As a rule a test calls Begin, causes something through the relay, the
 * server's filter or an injected fault, and waits with Until for a line in heard, where signals
 * and the outcomes of requests stand in one order. Heard empties that list, so the next comparison
 * covers only what came since. Timeouts are reached by moving the test clock, not by waiting for
 * them.
 */
#include <nlohmann/json.hpp>

#include "core/UncaughtExceptions.h"
#include "device/Settings.h"
#include "engine/DataAsset.h"
#include "l10n/strings/net.h"
#include "net/Gzip.h"
#include "net/InBackground.h"
#include "net/SessionFixture.h"
#include "net/WebPages.h"
#include "net/WebSocket.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;
namespace room = fbs::networking::socket::room;
using Lines = std::vector<std::string>;

namespace {

struct SessionTest : SessionFixture {
  // Loses the connection and waits until the session knows.
  void Lose() {
    // The server keeps its side of the session, so a later Reconnect can restore it.
    relay.HangUp();
    ASSERT_TRUE(Until("lost LostConnectionException: ERR_DISCONNECTED"));
    Heard();
  }
  // What the server was asked since the last time.
  bool ServerGets(std::string_view name, int frameCount = 1000) {
    bool isThere = false;
    // TakeReceived hands out each name once, so a hit is remembered in case the condition is asked
    // again. Other names taken along with it are gone for later calls.
    return frames.RunUntil([&] { return isThere = isThere || std::ranges::count(server.TakeReceived(), name); },
                           frameCount);
  }
  void PushChat(std::string text) {
    server.Push([&](Call& call) {
      // The event belongs to "instance". A test that wants to receive it has to load a room that
      // matches this.
      call.roomId = "instance";
      return room::CreateVWChatEvent(call.out, call.Text(text), call.Text("room"), call.Text("ben"));
    });
  }
  using Call = Loopback::Call;
};

}  // namespace

TEST_F(SessionTest, SignsInAndIsAnswered) {
  // Makes the session report its beginning as "first begin"; the session resets the setting
  // itself.
  Settings::FirstUserLogin.Set(true);
  // The request waits until the session has begun, which is why its answer is expected as the
  // second line.
  AskForToken("early");  // before there is a session
  SignIn();
  ASSERT_TRUE(Until("early answered"));
  EXPECT_EQ(Heard(), (Lines{"first begin", "early answered"}));
  EXPECT_EQ(session->State(), SessionState::Connected);
  EXPECT_FALSE(Settings::FirstUserLogin.Get());
  EXPECT_EQ(Settings::DeviceId.Get(), "loopback-device");
}

// Compressed in pieces, and silent about services that it does not have.
TEST_F(SessionTest, UnderstandsAnotherServer) {
  server.SetFilter([](std::string frame) {
    auto bytes = Gunzip(frame, 1 << 20);
    // Two gzip streams one after the other are valid gzip, so the reader must not stop at the end
    // of the first. The frame needs at least 20 bytes, or substr would throw.
    return std::vector{Loopback::Gzip(bytes.substr(0, 20)) + Loopback::Gzip(bytes.substr(20))};
  });
  Begin();
  int count = 0;
  auto listening = Signal::AddListener<Signals::SessionMetadata>([&](auto& told) {
    // Counts only if all six parts are there, although the event below brings just the user: the
    // session has to supply the others.
    count += told.User && told.Inbox && told.Crew && told.Event && told.Room && told.Feed;
  });
  server.Push([](Call& call) {  // of the user alone
    // The metadata travels as bytes inside the event, so it is a finished buffer with a builder of
    // its own.
    flatbuffers::FlatBufferBuilder user;
    user.Finish(fbs::user::UserSessionMetadataBuilder(user).Finish());
    const auto part = call.out.CreateVector(user.GetBufferPointer(), user.GetSize());
    return fbs::networking::socket::system::CreateSessionMetadataEvent(call.out, part);
  });
  // Metadata with something in it makes the session begin once more; an event without any does
  // not, as GoesOnIfItIsToldNothingNew shows.
  EXPECT_TRUE(Until("begin"));
  EXPECT_EQ(count, 1);
}

TEST_F(SessionTest, NeedsNoCompression) {
  server.SetFilter([](std::string frame) { return std::vector{Gunzip(frame, 1 << 20)}; });
  Begin();
}

TEST_F(SessionTest, GoesOnIfItIsToldNothingNew) {
  Begin();
  Heard();
  server.Push([](Call& call) { return fbs::networking::socket::system::CreateSessionMetadataEvent(call.out); });
  // The answer comes behind the event on the same connection. Once it is heard, the event has been
  // dealt with, and a second "begin" would stand before it.
  AskForToken();
  EXPECT_TRUE(Until("token answered"));
  EXPECT_EQ(Heard(), Lines{"token answered"});
}

TEST_F(SessionTest, SaysWhySigningInFailed) {
  struct Case {
    fbs::networking::http::LoginResponseCodeType code;
    std::string error;
  };
  using Code = fbs::networking::http::LoginResponseCodeType;
  for (auto& [code, error] : std::vector<Case>{{Code::PasswordIncorrect, "InvalidPasswordException"},
                                               {Code::GoogleIdNotExist, "SocialAccountNotConnectedException"},
                                               {Code::PhoneNumberNotExist, "PhoneNumberNotConnectedException"},
                                               {Code::PhoneNumberInvalidCode, "PhoneNumberInvalidCodeException"},
                                               {Code(12), "DeviceNotFoundException"},
                                               {Code::Success, "InvalidTokenException"}}) {  // with nothing in it
    // Replaces the answer of the round before, so each SignIn meets exactly one code.
    server.Answer([code](Call& call, const fbs::networking::http::LoginRequest&) {
      return fbs::networking::http::CreateLoginResponse(call.out, code);
    });
    SignIn();
    EXPECT_TRUE(Until("end " + error)) << error;
    // A failed attempt is reported by a single line, with neither a "begin" nor a loss beside it.
    EXPECT_EQ(Heard().size(), 1u);
  }
  server.Answer([](Call&, const fbs::networking::http::LoginRequest&)
                    -> flatbuffers::Offset<fbs::networking::http::LoginResponse> { throw Loopback::Refusal{"No"}; });
  SignIn();
  EXPECT_TRUE(Until("end ServerErrorException"));
  SignIn("ada", "");
  EXPECT_TRUE(Until("end InvalidPasswordException"));
}

TEST_F(SessionTest, GoesOnWithALostConnection) {
  Begin();
  PushChat("before");
  Lose();
  // Asked without a connection, the request is kept and goes out after the session is restored.
  AskForToken("meanwhile");
  session->Reconnect();
  ASSERT_TRUE(Until("meanwhile answered"));
  EXPECT_EQ(Heard(), (Lines{"restored", "meanwhile answered"}));
  // The restored session must not leave its old connection behind on the server.
  EXPECT_EQ(server.CountConnections(), 1);
}

TEST_F(SessionTest, GetsWhatItMissedOnce) {
  Begin();
  session->SetLoadedRoom("instance");
  Lines chat;
  auto listening = Signal::AddListener<ServerMessage<room::VWChatEvent>>(
      [&](auto& message) { chat.push_back(message.Content->message()->str()); });
  // From here on, events of the room are kept back until ResumeRoomEvents, even across the loss of
  // the connection.
  session->PauseRoomEvents();
  PushChat("held back");
  AskForToken("answer");
  ASSERT_TRUE(Until("answer answered"));
  PushChat("held back, too");
  // The condition never holds, so this simply lets 50 frames pass in which the second event can
  // arrive.
  frames.RunUntil([&] { return false; }, 50);
  // The event is sent but swallowed on its way, so only restoring the session can bring it.
  server.SetFilter([](auto) { return Lines(); });
  PushChat("missed");
  server.SetFilter(nullptr);
  Lose();
  EXPECT_EQ(chat, Lines());
  session->Reconnect();
  ASSERT_TRUE(Until("restored"));
  session->ResumeRoomEvents();
  PushChat("after");
  ASSERT_TRUE(frames.RunUntil([&] { return chat.size() >= 4; }));
  // What was held back before the loss comes first, then what was missed, then what is new, and
  // nothing comes twice.
  EXPECT_EQ(chat, (Lines{"held back", "held back, too", "missed", "after"}));
}

TEST_F(SessionTest, BeginsAnewWhenTheServerHasForgotten) {
  Begin();
  int count = 0;
  auto listening = Signal::AddListener<ServerMessage<room::VWChatEvent>>([&](auto&) { ++count; });
  session->SetLoadedRoom("instance");
  session->PauseRoomEvents();
  PushChat("of a room that is gone");
  AskForToken();
  // The answer follows the event, so by now the event has arrived and is being held back.
  ASSERT_TRUE(Until("token answered"));
  Lose();
  server.ForgetSessions();
  AskForToken("old");  // belongs to the session that is not restored
  session->Reconnect();
  ASSERT_TRUE(Until("old NoAnswerException"));
  ASSERT_TRUE(frames.RunUntil([&] { return session->State() == SessionState::Connected; }));
  // One Reconnect leads to all three: the old session ends, its open request fails, and a new
  // session begins without another sign-in.
  EXPECT_EQ(Heard(), (Lines{"end ConnectionErrorException not restored", "old NoAnswerException", "begin"}));
  // Events that were held back go with the old session and must not reach the new one.
  EXPECT_EQ(count, 0);
}

TEST_F(SessionTest, EndsWhenItIsLostForTooLong) {
  Begin();
  Lose();
  server.SetFilter([](auto) { return Lines(); });  // it connects, and nobody says anything
  session->Reconnect();
  ASSERT_TRUE(frames.RunUntil([&] { return session->IsSocketConnected(); }));
  // Each frame takes one second more, which soon exceeds the time in which a loss can be recovered
  // from.
  ASSERT_TRUE(Until("end ConnectionErrorException", 1));
  // A session that has ended can still be taken up with Reconnect, but it begins anew and is not
  // "restored".
  session->Reconnect();
  server.SetFilter(nullptr);
  ASSERT_TRUE(Until("begin"));
  EXPECT_EQ(Heard(), (Lines{"end ConnectionErrorException", "begin"}));  // it ends once
}

TEST_F(SessionTest, ALossInTheBackgroundEndsIt) {
  Begin();
  Signal::Dispatch(Signals::AppPauseChanged{true});
  relay.HangUp();
  // The loss has to be noticed while the app is still paused, or it would be an ordinary one that
  // can be recovered from.
  ASSERT_TRUE(frames.RunUntil([&] { return !session->IsSocketConnected(); }));
  Signal::Dispatch(Signals::AppPauseChanged{false});
  ASSERT_TRUE(Until("end ConnectionErrorException background"));
}

TEST_F(SessionTest, EndsWhenTheServerSaysSo) {
  for (auto& [fault, error] : std::map<std::string, std::string>{{"logout", "LogoutException"},
                                                                 {"suspend", "UserSuspendedException"},
                                                                 {"update", "ForcedUpdateException"},
                                                                 {"maintenance", "MaintenanceException"}}) {
    // Each round also shows that a new session can begin after the end that the round before has
    // caused.
    Begin();
    Loopback::Inject(server, fault);
    EXPECT_TRUE(Until("end " + error)) << fault;
    EXPECT_EQ(Heard(), Lines{"end " + error});
    EXPECT_EQ(session->State(), SessionState::Disconnected);
  }
  // Of a session that it does not take up at all.
  server.ForgetSessions();
  // With a token the server does not know, the session is logged out instead of trying again.
  session->Connect(LoginCredentials::Session(session->UserId(), "forged"));
  EXPECT_TRUE(Until("end LogoutException"));
}

TEST_F(SessionTest, ARefusedRequestIsItsCallersBusiness) {
  Begin();
  server.Answer(
      [](Call&, const user::CreateWebLoginTokenRequest&) -> flatbuffers::Offset<user::CreateWebLoginTokenResponse> {
        throw Loopback::Refusal{"Not now"};
      });
  AskForToken();
  ASSERT_TRUE(Until("token ServerErrorException"));
  // Only the caller hears of the refusal; for the session itself nothing has happened, and it
  // stays connected.
  EXPECT_EQ(Heard().size(), 1u);
  EXPECT_EQ(session->State(), SessionState::Connected);
  server.Answer(
      [](Call&, const user::CreateWebLoginTokenRequest&) -> flatbuffers::Offset<user::CreateWebLoginTokenResponse> {
        throw Loopback::Refusal{.message = "Not like this", .needsPin = true};
      });
  AskForToken();
  // The same kind of refusal becomes another exception when the server wants a PIN.
  ASSERT_TRUE(Until("token PinAuthException"));
}

TEST_F(SessionTest, NobodyIsToldWhatNobodyAskedFor) {
  Begin();
  server.Answer([](Call&, const user::CreateWebLoginTokenRequest&)
                    -> flatbuffers::Offset<user::CreateWebLoginTokenResponse> { throw Loopback::Refusal{"No"}; });
  // Empty until the task is done, which tells "not finished" from "failed".
  std::optional<bool> wentWell;
  Async::Run([&]() -> Task<> { wentWell = co_await InBackground("Test", WebPageManager::CreateLoginToken("/")); });
  EXPECT_TRUE(frames.RunUntil([&] { return wentWell.has_value(); }));
  EXPECT_EQ(wentWell, false);
  // InBackground turns the refusal into false, so nothing may be left over as an uncaught error.
  EXPECT_TRUE(frames.TakeErrors().empty());
}

TEST_F(SessionTest, GetsWhatIsMeantForItInOrder) {
  auto& ben = *server.FindAccount(&Loopback::Account::username, "ben");
  Begin();
  std::vector<uint32_t> sequences;
  auto listening = Signal::AddListener<ReceivedMessage>([&](auto& message) { sequences.push_back(message.Sequence); });
  auto mute = [](Call& call) { return fbs::networking::socket::user::CreateMuteEvent(call.out); };
  // These answers and the events pushed below come from different threads, which is what could mix
  // up their order.
  for (int i = 0; i < 50; ++i) AskForToken("token");  // answered by the server's thread
  // An event for ben must not use up one of the numbers that ada's session counts.
  server.PushTo(ben, mute);
  EXPECT_TRUE(frames.RunUntil([&, pushes = 0]() mutable {
    // One event with each check, and 100 at most; after that the condition only waits for the
    // remaining answers.
    if (pushes++ < 100) server.Push(mute);  // no more than a slow server can send
    return std::ranges::count(heard, "token answered") == 50;
  }));
  EXPECT_TRUE(std::ranges::is_sorted(sequences));
  EXPECT_EQ(sequences.front(), 2);  // after the first message, and without ben's
  // Being sorted would still allow gaps. With three messages after the first the numbers are 2, 3
  // and 4, and 3 + 1 = 4; a missing one would make the last number higher.
  EXPECT_EQ(sequences.back(), sequences.size() + 1);
}

TEST_F(SessionTest, ARequestWithoutAnAnswerEnds) {
  Begin();
  Loopback::Inject(server, "lose");
  AskForToken();
  // The clock may only jump after the request has arrived; otherwise it would not be the answer
  // that is missing.
  ASSERT_TRUE(ServerGets("CreateWebLoginTokenRequest"));
  // A single frame of 31 s exceeds the time that a request waits for its answer.
  frames.Run(1, 31);
  ASSERT_TRUE(Until("token NoAnswerException"));  // perhaps it was carried out: users have to know

  std::string shown;
  auto listening = Signal::AddListener<Signals::GenericError>([&](auto&) { shown += "shown"; });
  for (int i = 0; i < 3; ++i) {  // of a silent server it is said once
    EXPECT_TRUE(UncaughtExceptions::HandleException(std::make_exception_ptr(NoAnswerException())));
  }
  EXPECT_EQ(shown, "shown");
}

TEST_F(SessionTest, OnlyTheOtherDevicesAreToldWhatThisOneDoes) {
  Begin();
  server.Answer([](Loopback::Call& call, const user::CreateWebLoginTokenRequest&) {
    // Pushed before the answer is returned, so an event sent here by mistake would be heard before
    // "token answered".
    call.server.PushElsewhere(call, [](Loopback::Call& there) { return user::CreateMuteEvent(there.out); });
    return user::CreateCreateWebLoginTokenResponse(call.out, call.Text("token"));
  });
  const auto& ada = *server.FindAccount(&Loopback::Account::username, "ada");
  // A second device of the same user, signed in separately and connected to the server directly,
  // without the relay.
  const auto other = WebSocket::Create(fmt::format("ws://127.0.0.1:{}/session?udid={}&userId={}", server.Port(),
                                                   server.SignIn(ada), ada.id), {});
  int heardThere = 0, heardHere = 0;
  Async::Run([&]() -> Task<> {
    co_await other->ConnectAsync();
    while (co_await other->Read()) ++heardThere;
    // Read gives nothing more once the socket is closed; -1 marks that the loop has ended.
    heardThere = -1;
  });
  ASSERT_TRUE(frames.RunUntil([&] { return heardThere == 1; }));  // the session begins
  const auto listening = Signal::AddListener<ServerMessage<user::MuteEvent>>([&](auto&) { ++heardHere; });
  AskForToken();
  ASSERT_TRUE(Until("token answered"));
  EXPECT_TRUE(frames.RunUntil([&] { return heardThere == 2; }));
  EXPECT_EQ(heardHere, 0);
  other->Close();
  // The task refers to locals of this test, so it has to end before they go.
  EXPECT_TRUE(frames.RunUntil([&] { return heardThere == -1; }));
}

TEST_F(SessionTest, OldConnectionsThatAreHeardLateCauseNoSilence) {
  Begin();
  const auto address = fmt::format("ws://127.0.0.1:{}/session?udid={}&userId={}", server.Port(),
                                   session->SessionToken(), session->UserId());
  // Both use the session's own token, so for the server they compete with the session's
  // connection.
  const std::array all{WebSocket::Create(address, {}), WebSocket::Create(address, {})};
  Async::Run([&]() -> Task<> {
    for (auto& old : all) {
      co_await old->ConnectAsync();
      // Waiting for a message makes sure that the server has taken up this connection before the
      // next one comes.
      co_await old->Read();
    }
    for (auto& old : all) {
      // Closed only after both were in use, and read to the end, so that the server hears of them
      // late and one after the other.
      old->Close();
      while (co_await old->Read()) continue;
    }
    heard.push_back("old ended");
  });
  ASSERT_TRUE(Until("old ended"));
  EXPECT_TRUE(Until("lost LostConnectionException: ERR_DISCONNECTED")) << "though nobody asks for anything";
}

TEST_F(SessionTest, WhoOnlyAskedHasNothingToCheck) {
  Begin();
  std::string shown;
  auto listening = Signal::AddListener<Signals::GenericError>([&](auto& signal) { shown = signal.ErrorMessage; });
  Loopback::Inject(server, "lose");
  std::exception_ptr silence;
  Async::Run([&]() -> Task<> {
    WireBuilder builder;
    const auto request = user::CreateGetUserProfileRequest(builder, builder.Text("ada"));
    try {
      co_await session->Send<user::GetUserProfileResponse>(std::move(builder), request);
    } catch (const NoAnswerException&) {
      // Kept, so that it can be handled outside the task like an error that nobody caught.
      silence = std::current_exception();
    }
  });
  ASSERT_TRUE(ServerGets("GetUserProfileRequest"));
  frames.Run(1, 31);
  ASSERT_TRUE(frames.RunUntil([&] { return silence != nullptr; }));
  EXPECT_TRUE(UncaughtExceptions::HandleException(silence));
  // Reading a profile changes nothing on the server, so the user sees the plain message about the
  // connection and is not asked to check anything.
  EXPECT_EQ(shown, std::string(Strings::error_no_connection_details));
}

TEST_F(SessionTest, WhatNeverWentOutGoesOutOnce) {
  // Changes the interval in the way a data asset would, through the session's own ReadFields.
  auto setWriteInterval = [&](double seconds) {
    Json settings{{"writeInterval", seconds}};
    Engine::DataReader fields(settings, "test");
    session->ReadFields(fields);
  };
  setWriteInterval(1000);  // the first one goes out, the others wait
  Begin();
  for (int i = 0; i < 20; ++i) AskForToken("token");
  ptrdiff_t arrived = 0, answered = 0;
  auto countArrived = [&] { return std::ranges::count(server.TakeReceived(), "CreateWebLoginTokenRequest"); };
  // TakeReceived empties the server's list, so the count has to be added up over the frames.
  ASSERT_TRUE(frames.RunUntil([&] { return (arrived += countArrived()) == 1; }));
  relay.HangUp();
  ASSERT_TRUE(frames.RunUntil([&] { return !session->IsConnected(); }));
  // Set before Reconnect, so that the 19 waiting requests need not wait for the long interval
  // again.
  setWriteInterval(0);
  session->Reconnect();
  // The answer to the request that had already arrived is among the 20, although its connection
  // was lost.
  EXPECT_TRUE(frames.RunUntil([&] { return (answered += std::ranges::count(Heard(), "token answered")) == 20; }));
  // 1 before the loss and 19 after it: the first request is not sent a second time.
  EXPECT_EQ(arrived + countArrived(), 20);
}

TEST_F(SessionTest, NothingGoesOutForAnotherUser) {
  Begin();
  session->Logout();
  // Asked after logging out, so it waits for a session, and the next one belongs to somebody else.
  AskForToken("ada's");
  frames.Run(2);
  SignIn("ben");
  ASSERT_TRUE(Until("ada's AsyncCancelException"));
  AskForToken("ben's");
  ASSERT_TRUE(Until("ben's answered"));
  // Two sign-ins but only one token request: ada's was cancelled before it reached the server.
  EXPECT_EQ(server.TakeReceived(), (Lines{"LoginRequest", "LoginRequest", "CreateWebLoginTokenRequest"}));
}

TEST_F(SessionTest, AFirstAttemptCanBeTakenUpAgain) {
  // The real environment is kept and put back below, before Reconnect needs it.
  auto environment = std::exchange(RemoteEnvironment::Current, RemoteEnvironment::Instantiate("nowhere", "", "", ""));
  SignIn();  // there is not even a sign-in server
  ASSERT_TRUE(Until("end LoginException"));
  RemoteEnvironment::Current = environment;
  // Enough for the connection to start, but it breaks before the session has begun.
  relay.CutAfter(200);
  session->Reconnect();
  // The first error is still in the list, so two lines mean that one more has come, whatever it
  // says.
  ASSERT_TRUE(frames.RunUntil([&] { return heard.size() == 2; }));  // the connection is lost before there is a session
  session->Reconnect();
  ASSERT_TRUE(Until("begin"));
}

TEST_F(SessionTest, AServerThatNeverBeginsIsLeft) {
  server.SetFilter([](std::string frame) {  // signs of life have no name
    // Signs of life still pass, so the connection does not look silent. The session has to notice
    // by itself that it never begins.
    return ReadMessage(Gunzip(frame, 1 << 20)).Name.empty() ? Lines{frame} : Lines();
  });
  SignIn();
  ASSERT_TRUE(frames.RunUntil([&] { return session->IsSocketConnected(); }));
  EXPECT_TRUE(Until("end ConnectionErrorException", 0.035));  // slowly: the server has to keep up
}

TEST_F(SessionTest, LoggingOutEndsALostSessionToo) {
  Begin();
  Lose();
  session->Logout();
  // No frame runs between Logout and this check, so the end must be reported within the call
  // itself.
  EXPECT_EQ(Heard(), Lines{"end LogoutException"});
}

TEST_F(SessionTest, AProgramThatStartsAnewGetsASessionFromTheBeginning) {
  Begin();
  Lose();
  // Unloading and loading the modules stands for a restart of the program, while the server keeps
  // the session.
  Async::Run([&] { return loader.UnloadModulesAsync(); });
  ASSERT_TRUE(frames.RunUntil([&] { return !loader.IsLoaded(); }));
  Async::Run([&](Ref<AsyncContext> context) { return loader.LoadModulesAsync(context); });
  ASSERT_TRUE(frames.RunUntil([&] { return loader.IsLoaded(); }));
  session->Reconnect();  // the server would restore it
  ASSERT_TRUE(Until("begin"));
  // Neither "restored" nor an end: after a restart the program has nothing to go on with, although
  // the server has.
  EXPECT_EQ(Heard(), Lines{"begin"});
}

TEST_F(SessionTest, AListenerThatFailsKeepsNothingFromTheOthers) {
  std::string told;
  // Registered before the other listener, so its exception comes while that one is still waiting
  // for the signal.
  auto failing = Signal::AddListener<Signals::SessionMetadata>([](auto&) { throw Error("broken"); });
  auto other = Signal::AddListener<Signals::SessionMetadata>([&](auto&) { told += "told"; });
  SignIn();
  ASSERT_TRUE(Until("begin"));
  EXPECT_EQ(told, "told");
  // The exception is not lost: it is collected as an error, and taking it out here checks that it
  // was the only one.
  EXPECT_EQ(frames.TakeErrors(), Lines{"Error: broken"});
}

TEST_F(SessionTest, OldAttemptsDoNotDisturbNewOnes) {
  int left = 20;
  auto again = Signal::AddListener<Signals::SessionEnd>([&](auto&) {  // inside Disconnect
    // The last of the 20 attempts is not interrupted by the loop below, so it is the one that must
    // succeed.
    if (left-- > 0) SignIn();
  });
  SignIn();
  while (left > 0) {
    // Runs 0 to 4 frames: with left at 20 none, at 19 four, at 18 three, so that Disconnect meets
    // attempts of different ages.
    frames.Run(left % 5);  // at every stage of connecting
    session->Disconnect();
  }
  ASSERT_TRUE(frames.RunUntil([&] { return session->State() == SessionState::Connected; }));
  Heard();
  frames.RunUntil([&] { return false; }, 100);
  // In 100 quiet frames none of the abandoned attempts may report anything.
  EXPECT_EQ(Heard(), Lines());
  EXPECT_EQ(server.CountConnections(), 1);
}

TEST_F(SessionTest, ShowsSignsOfLife) {
  Begin();
  session->SetPlace({"room", "instance", true});
  auto isAlive = [&](int frameCount) {
    for (int half = 0; half < 2; ++half) {  // of the time between two signs
      // Twice 8 s make 16 s, enough for one sign to fall due. The request in between keeps the
      // server's side from seeming silent.
      frames.Run(1, 8);
      AskForToken();  // its answer comes after the server's own signs of life
      EXPECT_TRUE(Until("token answered"));
      Heard();
    }
    return ServerGets("alive in room", frameCount);
  };
  EXPECT_TRUE(isAlive(1000));
  Signal::Dispatch(Signals::AppPauseChanged{true});
  // Nothing is expected while the app is paused, so 50 frames are enough to wait.
  EXPECT_FALSE(isAlive(50));
  // The callback is stronger than the pause, so the signs come again although the app has not
  // returned.
  session->SetShouldForceKeepAlive([] { return true; });
  EXPECT_TRUE(isAlive(1000));
}

TEST_F(SessionTest, NoticesASilentServer) {
  Begin();
  // The connection stays open but carries nothing, so only the missing signs of life can reveal
  // the loss. That is why the reason differs from that of a hang-up.
  relay.Stall(true);
  EXPECT_TRUE(Until("lost LostConnectionException: ERR_KEEPALIVE_TIMEOUT", 1));
  relay.Stall(false);
}

TEST_F(SessionTest, EventsOfOtherRoomsAreDropped) {
  Begin();
  int count = 0;
  auto listening = Signal::AddListener<ServerMessage<room::VWChatEvent>>([&](auto&) { ++count; });
  using Id = std::optional<std::string>;
  // The event goes to "instance". It is dropped with no room and with "other", but accepted when
  // that id is given as the room or as the instance, which makes two.
  for (auto [room, instance] : {std::pair(Id(), Id()), std::pair(Id("other"), Id()), std::pair(Id("instance"), Id()),
                                std::pair(Id("room"), Id("instance"))}) {
    session->SetLoadedRoom(room, instance);
    PushChat("hello");
    AskForToken();
    // Waits until the event has been dealt with, before the next round changes the room.
    ASSERT_TRUE(Until("token answered"));
    Heard();
  }
  EXPECT_TRUE(frames.RunUntil([&] { return count == 2; }));
}

TEST_F(SessionTest, WhatOvertakesTheAnswerThatLetsTheUserInComesOnceTheRoomIsThere) {
  Begin();
  Lines chat;
  auto listening = Signal::AddListener<ServerMessage<room::VWChatEvent>>(
      [&](auto& message) { chat.push_back(message.Content->message()->str()); });
  auto enter = [&] {
    session->SetLoadedRoom(std::nullopt);
    // Without a loaded room, events would be dropped; from here on they are kept until the room is
    // known.
    session->ExpectRoomEvents();
    PushChat("early");
    AskForToken("let in");
    // Stands for the answer that lets the user in; "early" was pushed before it and has arrived by
    // now.
    ASSERT_TRUE(Until("let in answered"));
    Heard();
    session->PauseRoomEvents();
    PushChat("late");
    // Both events stay back until the room is loaded and resumed.
    EXPECT_EQ(chat, Lines());
    session->SetLoadedRoom("instance");
    session->ResumeRoomEvents();
    ASSERT_TRUE(frames.RunUntil([&] { return chat.size() > 0 && chat.back() == "late"; }));
  };
  enter();
  EXPECT_EQ(std::exchange(chat, {}), (Lines{"early", "late"}));
  enter();  // the same room again: it may have been said before the user left
  // "late" was sent after the answer and so belongs to the new stay, while "early" cannot be told
  // from what was said during the old one.
  EXPECT_EQ(chat, Lines{"late"});
}

TEST_F(SessionTest, NothingIsMissedBetweenTheAnswerThatLetsTheUserInAndTheRoom) {
  namespace iso = room::iso;
  Begin();
  Lines chat;
  auto listening = Signal::AddListener<ServerMessage<room::VWChatEvent>>(
      [&](auto& message) { chat.push_back(message.Content->message()->str()); });
  server.Answer([](Call& call, const room::ConnectRoomRequest&) { return iso::CreateConnectRoomResponse(call.out); });
  // Makes "instance" the room that the user has just left, as in the second round of the test
  // above.
  session->SetLoadedRoom("instance");
  session->SetLoadedRoom(std::nullopt);  // the user comes back at once
  session->ExpectRoomEvents();
  WireBuilder builder;
  const auto request = room::CreateConnectRoomRequest(builder);
  auto answer = session->Send<iso::ConnectRoomResponse>(std::move(builder), request);
  server.SetFilter([held = Lines()](std::string frame) mutable {  // they arrive together
    held.push_back(std::move(frame));
    // Holds the first frame until the second comes and then passes on both, so no frame runs
    // between the answer and the event.
    return held.size() < 2 ? Lines() : std::exchange(held, {});
  });
  ASSERT_TRUE(ServerGets("ConnectRoomRequest"));
  PushChat("right behind it");
  server.SetFilter(nullptr);
  ASSERT_TRUE(frames.RunUntil([&] { return answer.IsDone(); }));
  AskForToken();
  ASSERT_TRUE(Until("token answered"));
  // The event came behind the answer while no room was loaded, so it has to be held back.
  EXPECT_EQ(chat, Lines());
  session->SetLoadedRoom("instance");
  session->ResumeRoomEvents();
  // Although it is the same room again, the event is delivered, because it followed the answer.
  // One that came before it would be dropped.
  ASSERT_TRUE(frames.RunUntil([&] { return !chat.empty(); }));
}

}  // namespace Vaziza
