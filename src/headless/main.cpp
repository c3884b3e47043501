/*
 * Drives the client frame by frame, turning lines of input into queued orders and their outcomes
 * into lines of output. A line is split into number, name and rest and handed to the queue, which
 * begins it through Follow; that awaits CarryOut and prints what came of it. Signals about the
 * session and its messages are printed as they come, and leave behind state, such as a lost
 * connection, which waiting orders and the main loop consult. The client must be loaded before
 * listeners and order groups are made, and the groups go before it is disposed of.
 */
#include <poll.h>
#include <unistd.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "app/ApplicationHost.h"
#include "app/MobileApplication.h"
#include "base/Arguments.h"
#include "base/Json.h"
#include "content/IDownloadManager.h"
#include "content/IFileManager.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/ObjectId.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "engine/device/Folders.h"
#include "engine/window/Window.h"
#include "headless/AccountOrders.h"
#include "headless/EventOrders.h"
#include "headless/GoodsOrders.h"
#include "headless/MachineOrders.h"
#include "headless/OrderQueue.h"
#include "headless/PeopleOrders.h"
#include "headless/RoomOrders.h"
#include "headless/WireText.h"
#include "headless/WorldOrders.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "net/Session.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomAddress.h"
#include "social/AccountRequests.h"
#include "social/User.h"

// vaziza-session [--environments FILE] [--environment NAME] [--data FOLDER]
//
// The client without a screen: takes orders on the standard input, a line each, and prints what comes of them.
// docs/session.md lists the orders.

// Graphics drivers keep some memory to the end.
extern "C" int __lsan_is_turned_off() { return 1; }

namespace Vaziza {

namespace {

using fbs::networking::socket::ServerServiceType;

// One line for every reader: some take more than "\n" for its end, and some stop at bytes that are no text.
void Print(std::string_view text) {
  // Works on UTF-16 because these three line ends take several bytes in UTF-8 but one unit here.
  // U+2028 comes out as a backslash, "u" and 2028, which a JSON reader turns back; tabs, line
  // feeds and whatever else is below the blank become blanks.
  std::u16string line;
  for (const char16_t unit : ToUtf16(Trim(text))) {
    const bool endsLine = unit == 0x85 || unit == 0x2028 || unit == 0x2029;
    if (endsLine) line += ToUtf16(fmt::format("\\u{:04x}", int(unit)));  // the same within JSON
    else line += unit < u' ' ? u' ' : unit;
  }
  fmt::print("{}\n", ToUtf8(line));
  // Output into a pipe is buffered in blocks, so without this a reader would wait for lines that
  // are already written.
  std::fflush(stdout);
}

// What came of an order. Without a number of the caller's it is printed as "KIND VALUE", if there is anything to say.
struct Outcome {
  // Numbered orders print the value without the kind. If the kind is empty, an unnumbered order
  // prints nothing.
  std::string kind, value;
};

// Decides both the scope in Obey and the branch in CarryOut, so a new way to sign in has to be
// named here.
bool IsSignIn(const std::string& order) {
  return order == "sign-in" || order == "phone" || order == "device" || order == "token";
}

// Goes one cause deep, while ReasonOf follows the causes to the last.
std::string DescribeWithCause(const std::exception_ptr& error) {
  auto* login = ErrorAs<LoginException>(error);
  return login && login->Cause ? fmt::format("{}, {}", Describe(error), Describe(login->Cause)) : Describe(error);
}

template <class E>
bool Is(const std::exception_ptr& error) {
  return ErrorAs<E>(error) != nullptr;
}

// What servers tell by the kind of a refusal alone.
std::string_view MeaningOf(const std::exception_ptr& error) {
  // The first match counts, so a kind that ErrorAs also finds as a broader one has to stand above
  // it.
  constexpr std::pair<bool (*)(const std::exception_ptr&), std::string_view> meanings[] = {
      {Is<OperationCancelled>, "it was broken off"},
      {Is<PinAuthException>, "the PIN has to be shown first"},
      {Is<RequiresPasswordException>, "a password is needed there"},
      {Is<RequiresAdminOverrideException>, "only administrators may enter"},
      {Is<Requires18PlusException>, "that is for adults"},
      {Is<VerifyAgeException>, "the age has to be shown first"},
      {Is<UserSuspendedException>, "the account is suspended"},
      {Is<UserDeletedException>, "the account has been deleted"},
      {Is<ForcedUpdateException>, "this client is too old"},
      {Is<MaintenanceException>, "the servers are under maintenance"},
      {Is<LogoutException>, "the session is over"},
      {Is<InvalidTokenException>, "a session has a user and a token"},
      {Is<DeviceNotFoundException>, "that user has not signed in on this device"},
      {Is<ConnectionNotFoundException>, "there is no network"},
      {Is<ConnectionException>, "the servers can't be reached"}};
  const auto found = std::ranges::find_if(meanings, [&](auto& meaning) { return meaning.first(error); });
  return found == std::end(meanings) ? "nobody says why" : found->second;
}

// Each failure has a reason to print: servers may refuse something without a word, or with a title alone.
std::string ReasonOf(const std::exception_ptr& error) {
  const auto* login = ErrorAs<LoginException>(error);
  if (login && login->Cause) return ReasonOf(login->Cause);
  const auto* rich = ErrorAs<RichErrorException>(error);
  const auto* suspended = ErrorAs<UserSuspendedException>(error);
  const auto* http = ErrorAs<HttpException>(error);
  const std::string message = MessageOf(error);
  // In order of preference: the message, the title, the reason for a suspension, the HTTP status.
  // Cancellations and ERR_UNKNOWN count as having no message. An HttpException with code 503 and a
  // blank message thus becomes "the servers answered with status 503"; if nothing here speaks,
  // MeaningOf does.
  const std::string reasons[] = {Is<OperationCancelled>(error) || message == "ERR_UNKNOWN" ? "" : message,
                                 rich ? rich->RichError.Title : "",
                                 suspended ? suspended->Reason : "",
                                 http ? fmt::format("the servers answered with status {}", http->ResponseCode) : ""};
  const auto said = std::ranges::find_if(reasons, [](auto& reason) { return !Trim(reason).empty(); });
  return said == std::end(reasons) ? std::string(MeaningOf(error)) : *said;
}

// The client with everything but its screens.
class Client final : public MobileApplication {
 public:
  Client(ApplicationHost& host, std::map<std::string, std::string> options)
      : MobileApplication(host.Window(), host.Screen()), _options(std::move(options)) {}

 protected:
  Environments RemoteEnvironments() override {
    return RemoteEnvironment::Load(_options.contains("--environments") ? _options["--environments"]
                                                                       : "assets/environments.json");
  }
  Task<> StartAsync(Ref<AsyncContext> context) override {
    // Stored ahead of the base class's start, so that whatever reads the setting from then on
    // finds this name.
    if (_options.contains("--environment")) Settings::RemoteEnvironment.Set(_options["--environment"]);
    co_await MobileApplication::StartAsync(context);
  }
  Task<> LoadAsync(Ref<AsyncContext> context) override {
    Log::SetLevel(LogLevel::Warning);
    // Loads the modules without calling the base class's own LoadAsync; unloading is cut down in
    // the same way.
    return LoadModulesAsync(std::move(context));
  }
  Task<> UnloadAsync(bool) override { return UnloadModulesAsync(); }

 private:
  std::map<std::string, std::string> _options;
};

class Program {
 public:
  explicit Program(std::map<std::string, std::string> options) : _client(_host, std::move(options)) {}
  void Run();

 private:
  void Listen();
  void Obey(std::string_view line);
  Orders* OrdersWith(const std::string& name);
  void EndOrders();
  Task<> Follow(const Order& order, Connection end);
  static void TellFailure(const Order& order, const std::exception_ptr& error);
  Task<Outcome> CarryOut(const Order& order);
  Task<> WaitForNews(const Order& order);
  Task<Outcome> SignIn(const Order& order);
  Task<Outcome> Reconnect(bool isNumbered);
  Task<> WaitForSession();
  Task<> SignOut();
  Task<Outcome> Send(std::string_view rest);
  Task<Outcome> Ask(std::string_view rest);
  Task<Outcome> Download(std::string_view rest);
  void ReadInput();
  void PrintMessage(const ReceivedMessage& message);
  template <class S>
  void Tell(std::function<std::string(const S&)> say) {
    // The connection is kept because the listener lasts as long as it does.
    _listening.push_back(Signal::AddListener<S>([say = std::move(say)](auto& signal) { Print(say(signal)); }));
  }
  // Looked up at each use instead of being kept, so nothing here holds on to an old instance.
  Session& TheSession() { return *Session::Instance(); }

  // Has to stand before `_client`, whose constructor takes the window and screen from it: members
  // are made in the order of their declaration.
  ApplicationHost _host{std::make_unique<Engine::ManualWindow>(Vector2Int{390, 844})};
  Client _client;
  WireText _wire;
  // One object shared by the goods, people, event and machine orders. It stands before `_known` so
  // that it outlives them.
  Changes _turns;  // of what users buy, win, swap and claim
  // Searched from the front: if two groups knew the same name, the earlier would get it.
  std::vector<std::unique_ptr<Orders>> _known;
  std::vector<Connection> _listening;
  std::string _input;
  OrderQueue _orders{[this](const Order& order, Connection end) { return Follow(order, std::move(end)); }};
  bool _hasInput = true, _quits = false;
  bool _isLost = false;  // the connection, which is about to be taken up again
  // Compared before and after an order to see whether the connection broke in between.
  int _timesLost = 0;
  // Seconds on the clock; stands still while there is no session.
  double _lastInSession = 0;
  std::exception_ptr _end;  // of the last session: also of what was under way
};

void Program::Run() {
  _client.Start();
  auto runUntil = [this](UIApplication::State state) {
    while (_client.GetState() != state && _client.GetState() != UIApplication::State::Failed) _host.RunFrame(_client);
  };
  runUntil(UIApplication::State::Loaded);
  // Loading also stops at a failure, which is passed on to `main` here.
  if (_client.Failure()) std::rethrow_exception(_client.Failure());
  // Nobody sees the frames, so drawing is put off as far as an int allows.
  Engine::FrameLoop::Current().DrawEvery(std::numeric_limits<int>::max());
  Print("environment " + RemoteEnvironment::Current->Name());
  Listen();
  _known.push_back(std::make_unique<RoomOrders>());
  // The group lives behind a unique_ptr, so this reference stays good while the vector grows. The
  // lambdas below use it to join and approach by way of the room's orders.
  auto& rooms = static_cast<RoomOrders&>(*_known.back());
  _known.push_back(std::make_unique<WorldOrders>([&](RoomAddress address) { return rooms.Join(std::move(address)); }));
  _known.push_back(std::make_unique<AccountOrders>());
  _known.push_back(std::make_unique<GoodsOrders>(_turns));
  _known.push_back(std::make_unique<PeopleOrders>(_turns));
  _known.push_back(std::make_unique<EventOrders>(_turns, [&](std::string userId) { return rooms.Approach(std::move(userId)); }));
  _known.push_back(std::make_unique<MachineOrders>(_turns));
  // What is under way is waited for, but not requests that wait for a connection that nobody will make.
  auto goesOn = [this] {
    // Once the input has ended, an order under way keeps the loop going, but a `send` does so just
    // while there is a connection. With a single `send` left and nobody connected, the loop ends
    // and EndOrders breaks it off.
    return _hasInput || _isLost || TheSession().State() == SessionState::Connecting ||
           std::ranges::any_of(_orders.Orders(),
                               [this](auto& order) { return order.name != "send" || TheSession().IsConnected(); });
  };
  while (!_quits && goesOn()) {
    ReadInput();
    _host.RunFrame(_client);
    // The time stops advancing when the session is over, and the queue gets that moment to judge
    // by. A connection that is about to be taken up again still counts as a session.
    if (TheSession().State() != SessionState::Disconnected || _isLost) _lastInSession = Clock::Current().Seconds();
    _orders.GiveUp(_lastInSession);
  }
  EndOrders();
  // The groups hold listeners and refer to `_turns`, so they go while the client is still whole.
  _known.clear();
  _client.Dispose();
  runUntil(UIApplication::State::Disposed);
}

void Program::Listen() {
  using namespace Signals;
  Tell<SessionBegin>([this](auto&) {
    // A new session makes the end of the last one irrelevant. User and token are stored so that
    // `reconnect` and `logout` find a valid login later.
    _end = nullptr;
    Settings::LoginUserId.Set(TheSession().UserId());
    Settings::LoginSessionToken.Set(TheSession().SessionToken());
    return "begin " + TheSession().UserId();
  });
  Tell<SessionEnd>([this](auto& signal) {
    _end = signal.Exception;
    // After other ends the stored login stays, so `reconnect` can still use it.
    if (signal.UserLeft()) Settings::ClearUserData();
    return "end " + DescribeWithCause(signal.Exception);
  });
  Tell<SessionConnectionRestored>([](auto&) { return std::string("restored"); });
  Tell<SessionConnectionLost>([this](auto& signal) {
    // Set at once, before the delay, so that neither the main loop nor waiting orders take the gap
    // for the end of the session.
    _isLost = true;
    ++_timesLost;
    Async::Run([this]() -> Task<> {
      co_await Async::Delay(100);
      // Nothing suspends between this and Reconnect, so no frame runs in which the flag is down
      // and the attempt not yet made.
      _isLost = false;
      TheSession().Reconnect();
    });
    return "lost " + Describe(signal.Exception);
  });
  _listening.push_back(Signal::AddListener<ReceivedMessage>([this](auto& message) { PrintMessage(message); }));
}

// Also gives the frames their pace.
void Program::ReadInput() {
  // poll passes over a negative descriptor, so after the end of the input it just waits out its 5
  // ms and the frames keep their pace.
  pollfd input{_hasInput ? STDIN_FILENO : -1, POLLIN, 0};
  if (poll(&input, 1, 5) <= 0) return;
  char buffer[4096];
  // At most one read per frame, and poll has said that there is something, so this doesn't hold up
  // the frame.
  auto size = read(STDIN_FILENO, buffer, sizeof(buffer));
  // Zero bytes mean the end; an error is treated as the end as well.
  _hasInput = size > 0;
  _input.append(buffer, size > 0 ? static_cast<size_t>(size) : 0);
  // Completes a last line that has no line feed. If there was one, this adds an empty line, which
  // Obey passes over.
  if (!_hasInput) _input += '\n';
  // A line cut off by the buffer stays in `_input` until the rest comes. Obey gets a view into
  // that string and has to copy what it keeps, since the line is erased right after.
  for (size_t end; (end = _input.find('\n')) != _input.npos; _input.erase(0, end + 1)) {
    Obey(Trim(std::string_view(_input).substr(0, end)));
  }
}

void Program::Obey(std::string_view line) {
  std::string name(TakeWord(line)), number;
  if (name.empty() || name.starts_with('#')) return;
  // In "7 know world" the 7 is the caller's number, to be repeated in the result, and the name
  // follows it.
  if (Parse<uint64_t>(name)) {
    number = std::move(name);
    name = TakeWord(line);
  }
  // The second word is taken from a copy, so `line` still has it if the name is a single word.
  // "walk-to 1 2 3" is first tried as "walk-to 1", which no group knows, and so keeps "1 2 3" as
  // its rest.
  auto afterNext = line;
  const auto both = fmt::format("{} {}", name, TakeWord(afterNext));
  // `know` takes its second word even if no group knows the pair, so the name that fails later is
  // the full one.
  if (name == "know" || OrdersWith(both)) {  // "buy item"
    name = both;
    line = afterNext;
  }
  const bool isOfSession = IsSignIn(name) || name == "logout" || name == "quit";
  auto* orders = OrdersWith(name);
  // An unknown name is queued as well, without a scope; CarryOut refuses it, and the caller gets a
  // result like any other.
  const auto rules = orders ? orders->RulesOf(name) : OrderRules{isOfSession ? OrderScope::Session : OrderScope::None};
  _orders.Add({number, name, std::string(line), rules});
}

Orders* Program::OrdersWith(const std::string& name) {
  const auto found = std::ranges::find_if(_known, [&](auto& orders) { return orders->Knows(name); });
  return found == _known.end() ? nullptr : found->get();
}

// What still waits for another session, and what was given after `quit`.
void Program::EndOrders() {
  // Comes first, as Follow would otherwise report the cancelled orders as given up for want of an
  // answer.
  _quits = true;
  const auto running =
      _orders.End([](auto& order) { TellFailure(order, std::make_exception_ptr(AsyncCancelException())); });
  while (!std::ranges::all_of(running, &AsyncContext::IsCompleted)) _host.RunFrame(_client);
}

Task<> Program::Follow(const Order& order, Connection end) {
  // A local, so that it is let go after the outcome has been printed. `order` is a reference and
  // is needed up to then.
  const Connection ending = std::move(end);
  auto& number = order.number;
  try {
    auto outcome = co_await CarryOut(order);
    if (!number.empty()) {
      Print(fmt::format("result {} ok {}", number, outcome.value));
    } else if (!outcome.kind.empty()) {
      Print(fmt::format("{} {}", outcome.kind, outcome.value));
    }
  } catch (...) {
    // What was given up may have been done in part.
    const bool isGivenUp = !_quits && order.work->IsCancelled();
    // An order cancelled while the program goes on was given up by the queue, and is told as one
    // without an answer.
    auto error = isGivenUp ? std::make_exception_ptr(NoAnswerException()) : std::current_exception();
    // If the session's end broke the order off, the reason for that end says more than a bare
    // cancellation. Once there is a new connection, the old reason no longer applies.
    if (ErrorAs<OperationCancelled>(error) && _end && !TheSession().IsConnected()) error = _end;
    TellFailure(order, error);
  }
}

void Program::TellFailure(const Order& order, const std::exception_ptr& error) {
  if (order.number.empty()) return Print("error " + DescribeWithCause(error));
  // Exceptions that aren't of the Error family have no name to tell and are called "Exception".
  const auto* known = ErrorAs<Error>(error);
  Print(fmt::format("result {} failed {} {}", order.number, known ? known->Name() : "Exception",
                    ReasonOf(error)));
}

Task<Outcome> Program::CarryOut(const Order& order) {
  auto &number = order.number, &name = order.name, &rest = order.rest;
  if (name == "send") co_return co_await Send(rest);
  if (name == "ask") co_return co_await Ask(rest);
  if (name == "download") co_return co_await Download(rest);
  // Told as it is at this moment, without waiting for a connection under way.
  if (name == "state") co_return Outcome{"state", std::string(NameOf(TheSession().State()))};
  if (name == "reconnect") co_return co_await Reconnect(!number.empty());
  if (IsSignIn(name)) co_return co_await SignIn(order);
  if (name == "disconnect") {
    TheSession().Disconnect();
  } else if (name == "logout") {
    co_await SignOut();
  } else if (name == "quit") {
    _quits = true;
    _orders.BeginNoMore();
  } else if (auto* orders = OrdersWith(name)) {
    const auto& rules = order.rules;
    // Questions that go in turn are left out, for the queue already sets their place.
    if (rules.asks && !rules.goesInTurn) co_await WaitForNews(order);
    if (rules.needsSession) {
      // A connection being taken up again counts, so a short break doesn't fail the order.
      const auto hasSession = [this] { return TheSession().IsConnected() || _isLost; };
      co_await WaitFor([&] { return User::Local() || !hasSession(); });  // who it is comes with a new session
      if (!User::Local() || !hasSession()) throw Error("nobody is signed in");
    }
    // Taken just before the order goes out, so that a loss during the waits above isn't mistaken
    // for one that swallowed the answer.
    const int timesLost = _timesLost;
    try {
      // The kind is the first word of the name: "know world" prints as "know" and its value.
      co_return Outcome{name.substr(0, name.find(' ')), co_await orders->CarryOut(name, rest)};
    } catch (const NoAnswerException&) {
      constexpr double patience = 5;
      const bool isSoon = Clock::Current().Seconds() - order.begunAt < patience;
      // Repeats a mere question whose answer went missing along with the connection, and that
      // within 5 seconds. The time runs from when the order was first begun, so repeats can't go
      // on for ever. Orders that change something aren't repeated, as they may have been done
      // already.
      if (!rules.asks || timesLost == _timesLost || !isSoon) throw;
    }
    co_return co_await CarryOut(order);  // the answer went with the connection, and to ask again changes nothing
  } else {
    throw Error("there is no such order");
  }
  co_return Outcome();
}

// Whoever asks is told what came of all that was ordered before, as long as it goes on, and of what the servers have just
// said.
Task<> Program::WaitForNews(const Order& order) {
  constexpr int onTheWay = 50;  // milliseconds
  // Waits for the number of earlier changes to fall, a step at a time, so progress earns another
  // wait. With 3 left, `before` becomes 3 and the wait is for 2 or fewer. If a wait ends without a
  // fall, `left` equals `before` and the loop stops.
  for (size_t left = _orders.CountChangesBefore(order), before = left + 1; left > 0 && left < before;) {
    before = left;
    co_await WaitFor([&] { return (left = _orders.CountChangesBefore(order)) < before; });
  }
  co_await Async::Delay(onTheWay);
  for (int frame = 0; frame < 3; ++frame) co_await Async::Yield();  // on busy machines those take longer
  // The delay may have seen the connection go, so this waits until it is settled one way or the
  // other.
  co_await WaitFor([&] { return !_isLost && TheSession().State() != SessionState::Connecting; });
}

// Those who number their orders hear what came of it, the others of the session's life.
Task<Outcome> Program::SignIn(const Order& order) {
  std::string_view rest = order.rest;
  std::string first(TakeWord(rest)), second(rest);
  LoginCredentials credentials;
  if (order.name == "token") {
    credentials = LoginCredentials::Session(first, second);
  } else if (order.name == "phone") {
    // The last blank parts the number from what follows it: "+1 5550100 1234" gives "+1 5550100"
    // and "1234". Without a blank, rfind returns npos; min turns that into the length, so the
    // second part is empty and substr doesn't throw.
    const auto end = std::min(order.rest.rfind(' '), order.rest.size());  // behind the calling code stands a blank, too
    credentials = LoginCredentials::Phone(Given(order.rest.substr(0, end)), Given(Trim(order.rest.substr(end))));
  } else if (order.name == "device") {
    credentials.LoginType = LoginCredentials::AnyLoginType::LoginDeviceId;
    credentials.UserId = first;
    // Without a second word the device's stored id is used, or an empty one if there is none.
    credentials.AccessToken = second.empty() ? Settings::DeviceId.Get().value_or("") : second;
  } else {
    credentials.LoginType = LoginCredentials::AnyLoginType::LoginPassword;
    credentials.Username = first;
    credentials.Password = second;
  }
  Settings::ClearUserData();  // the one before need not have signed out
  TheSession().Connect(std::move(credentials));
  try {
    co_await WaitForSession();
    // Servers may go on with a session that was left here, and not say again whose it is.
    co_await WaitFor([this] { return User::Local() || !TheSession().IsConnected(); });
    if (!User::Local()) throw Error("the servers don't say who that is");
  } catch (...) {
    // Without a number the failure isn't told here, since the listener for the session's end
    // prints that line itself.
    if (!order.number.empty()) throw;
  }
  co_return Outcome{{}, TheSession().UserId()};
}

Task<Outcome> Program::Reconnect(bool isNumbered) {
  // Either a live connection or a stored login will do; with neither there is nothing to take up.
  if (!TheSession().IsConnected() && !Settings::HasValidLoginInfo()) throw Error("nobody has signed in");
  TheSession().Reconnect();
  // The unnumbered caller hears of it through the lines that Listen prints.
  if (!isNumbered) co_return Outcome();
  co_await WaitForSession();
  co_return Outcome{{}, TheSession().UserId()};
}

Task<> Program::WaitForSession() {
  // With the session already there, no signal would come to end the wait.
  if (TheSession().State() == SessionState::Connected) co_return;
  // The listeners hold copies of this source, and whichever signal comes first settles the task.
  TaskSource<> outcome;
  auto begun = Signal::AddListener<Signals::SessionBegin>([=](auto&) mutable { outcome.Finish(); });
  auto restored = Signal::AddListener<Signals::SessionConnectionRestored>([=](auto&) mutable { outcome.Finish(); });
  auto ended = Signal::AddListener<Signals::SessionEnd>([=](auto& signal) mutable {
    // The end that comes from a failed automatic restoring is passed over, and the wait goes on.
    if (!signal.IsFailedAutoRestore) outcome.Fail(signal.Exception);
  });
  co_await outcome.GetTask();
}

// What is asked next finds nobody signed in, even if the servers take their time.
Task<> Program::SignOut() {
  std::optional<Task<bool>> told;
  // Asked for before Logout, because the listener for the session's end may clear the stored
  // login. The answer is awaited last, when the session is already over on this side.
  if (Settings::HasValidLoginInfo()) told = LogoutUserAsync(UIApplication::VendorId());
  Module::Get<ICurrentRoom>().UnloadRoom(false);
  TheSession().Logout();
  if (told) co_await std::move(*told);
}

// send user GetUserProfileRequest {"username": "ada"}
Task<Outcome> Program::Send(std::string_view rest) {
  auto name = TakeWord(rest);
  // Without JSON the request is sent with no fields set.
  std::string type(TakeWord(rest)), json(rest.empty() ? "{}" : rest);
  auto service = std::ranges::find(AllServices(), name, &Service::name);
  if (service == AllServices().end()) throw Error("there is no such service");
  auto space = std::string(service->space) + ".";
  auto* request = _wire.Find(space + "AnyClientContent", type);
  if (!request) throw Error("that service has no such request");
  // The JSON is pasted in as it came, and the parser checks it against the schema. The tag names
  // the table that `content` holds, so it has to be the very name found above.
  auto content =
      _wire.Write(space + "ClientContent", fmt::format(R"({{"content_type":"{}","content":{}}})", type, json));
  // A new id for each message, by which an answer can be told apart from others.
  auto message = WriteEnvelope(service->to, content, ObjectId::GenerateNewId().ToString());

  const flatbuffers::EnumVal* answer = nullptr;
  auto from = service->from;
  if (auto end = type.rfind("Request"); end != type.npos) {
    // "GetUserProfileRequest" expects "GetUserProfileResponse". What stands behind "Request" is
    // kept at first: "ListRequestV2" looks for "ListResponseV2" and then for "ListResponse".
    auto name = type.substr(0, end) + "Response", version = type.substr(end + std::string_view("Request").size());
    answer = _wire.Find(space + "AnyServerContent", name + version);
    if (!answer) answer = _wire.Find(space + "AnyServerContent", name);  // a few are answered as they were before
    if (!answer) {  // and one by another service
      answer = _wire.Find("fbs.networking.socket.room.iso.AnyServerContent", name);
      // The expected sender has to change along with the union, or the answer would be looked for
      // from the wrong service.
      from = ServerServiceType::IsoRoom;
    }
  }
  // If the schema has no matching answer, the order is over as soon as the message is sent.
  if (!answer) {
    co_await TheSession().SendAsync(std::move(message));
    co_return Outcome();
  }
  auto requestType = WireText::TypeOf(*request);
  ISession::ExpectedAnswer expected{requestType, from, static_cast<uint8_t>(answer->GetAsUInt64())};
  auto received = co_await TheSession().RequestAsync(message, expected);
  co_return Outcome{"answer " + answer->name, _wire.Read(received.get(), WireText::TypeOf(*answer))};
}

// ask CheckUsernameRequest {"username": "ada"}: over HTTP
Task<Outcome> Program::Ask(std::string_view rest) {
  std::string type(TakeWord(rest)), json(rest.empty() ? "{}" : rest);
  std::string space = "fbs.networking.http.";
  if (!_wire.Find(space + "HTTPRequestContent", type)) throw Error("there is no such request");
  // The content is parsed here, so malformed JSON fails before anything is posted.
  Json request{{"content_type", type}, {"content", ParseJson(json)}, {"version", AppInfo::Current().Version}};
  // Without a connection the field is left out, and the request goes without a session.
  if (TheSession().IsConnected()) request["session_token"] = TheSession().SessionToken();
  auto answer = (co_await HttpManager::PostAsync(_wire.Write(space + "HTTPRequest", WriteJson(request))))
                    .UnpackFlatBuffer();
  // `answer` owns the table, while Read is given a bare pointer, so it has to live until the text
  // is made.
  co_return Outcome{"answer", _wire.Read(answer.get(), space + "HTTPResponse")};
}

// download http://127.0.0.1:8700/content/flag.svg /tmp/flag.svg
Task<Outcome> Program::Download(std::string_view rest) {
  // The order of these matters: both TakeWord calls shorten `rest`, and what is left over is the
  // hash.
  std::string address(TakeWord(rest)), path(TakeWord(rest)), hash(rest);
  if (path.empty()) throw Error("a download needs an address and a path");
  MD5HashProvider hashProvider;
  // Three cases: without a third word there is no provider at all, "-" gives a provider that knows
  // no hash, and anything else is handed on as the hash.
  if (!hash.empty()) hashProvider = [hash] { return hash == "-" ? std::nullopt : std::optional(hash); };
  co_await Module::Get<IDownloadManager>().DownloadAsync(address, path, hashProvider);
  co_return Outcome{"downloaded", fmt::format("{} {}", Module::Get<IFileManager>().GetFileSize(path), path)};
}

void Program::PrintMessage(const ReceivedMessage& message) {
  if (TheSession().IsAwaited(message.Id) || !message.Content) return;  // whoever asked tells
  auto service = std::ranges::find(AllServices(), message.Type, &Service::from);
  // Messages of a service or kind that the tables here don't know are passed over without a line.
  if (service == AllServices().end()) return;
  auto* member = _wire.Find(std::string(service->space) + ".AnyServerContent", std::string(message.Name));
  if (member) Print(fmt::format("message {} {} {}", service->name, message.Name,
                                _wire.Read(message.Content.get(), WireText::TypeOf(*member))));
}

}  // namespace

}  // namespace Vaziza

int main(int count, char** arguments) {
  // The last argument leaves a value that the caller has set. This has to happen before Program is
  // made, which builds the client.
  setenv("ALSOFT_DRIVERS", "null", false);  // nobody listens
  try {
    auto options = Vaziza::Arguments(count, arguments).Values({"--environments", "--environment", "--data"});
    if (options.contains("--data")) {
      auto& folders = Vaziza::Engine::Folders::Current();
      // Made absolute, so a later change of the working directory doesn't move it. The folders are
      // set before Program exists, so the client doesn't start with the usual ones.
      folders.persistent = std::filesystem::absolute(options["--data"]);
      folders.cache = folders.persistent / "cache";
    }
    Vaziza::Program(std::move(options)).Run();
    return 0;
  } catch (const std::exception& error) {
    // Failures of single orders are told by Follow and don't come here; this is for a start or a
    // run that fails as a whole. It goes to standard error, so that standard output keeps to the
    // lines of the protocol.
    fmt::print(stderr, "vaziza-session: {}\n", error.what());
    return 1;
  }
}
