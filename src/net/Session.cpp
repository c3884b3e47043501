/*
 * Keeps a user's session with the server going over a WebSocket and matches answers to requests by
 * message id. Live signs in, connects and waits for the end; Receive and KeepAlive run on worker
 * threads, and received messages reach the main thread through the link's locked queue, which is
 * emptied in each frame. Disconnect decides between a loss that may be taken up again, for which
 * queues and requests are kept, and the end of the session, which fails the requests. Requests
 * wait in a queue until the state is Connected, and stay listed by id until they are settled.
 */
#include "net/Session.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/ObjectId.h"
#include "core/UncaughtExceptions.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "engine/DataAsset.h"
#include "engine/FrameLoop.h"
#include "l10n/strings/net.h"
#include "net/CoreModule.h"
#include "net/NetworkReachability.h"
#include "net/RemoteEnvironment.h"
#include "net/SignIn.h"
#include "net/Url.h"

namespace Vaziza {

MODULE_CLASS(Session)

namespace system = fbs::networking::socket::system;
using fbs::networking::ErrorResponse;
using fbs::networking::socket::ServerServiceType;

namespace {

const char* Flag(bool value) { return value ? "True" : "False"; }

std::exception_ptr Cancelled() { return std::make_exception_ptr(AsyncCancelException()); }
std::exception_ptr NoAnswer() { return std::make_exception_ptr(NoAnswerException()); }

bool IsQuestion(std::string_view requestType) {
  // "a.b.GetRoomRequest" is cut to "GetRoomRequest". Without a dot rfind gives npos, and npos + 1
  // is 0, so the whole name is taken.
  const auto name = requestType.substr(requestType.rfind('.') + 1);
  return std::ranges::any_of(std::to_array<std::string_view>({"Get", "Find", "Search", "Load", "Check"}),
                             [&](auto verb) { return name.starts_with(verb); });
}

// A service that has nothing to tell may be left out.
bool HasPart(const flatbuffers::Vector<uint8_t>* part) { return part && part->size() > 0; }

template <class T>
Received<T> ReadPart(const flatbuffers::Vector<uint8_t>* part) {
  if (HasPart(part)) return ReadBuffer<T>(part);
  WireBuilder builder;
  // A table without fields: whoever reads it gets the defaults of the schema instead of having to
  // test for null.
  auto empty = builder->EndTable(builder->StartTable());
  return ReadBuffer<T>(std::move(builder).Finish(flatbuffers::Offset<T>(empty)));
}

bool IsOfRoom(const ReceivedMessage& message) {
  return message.Type == ServerServiceType::Room || message.Type == ServerServiceType::IsoRoom;
}

// These wait while a room is being built. With them wait the answers whose names end in a version.
bool IsRoomEvent(const ReceivedMessage& message) {
  return IsOfRoom(message) && !message.Name.empty() && !message.Name.ends_with("Response");
}

}  // namespace

std::string ISession::NewMessageId() { return ObjectId::GenerateNewId().ToString(); }

void Session::ReadFields(Engine::DataReader& fields) {
  FIELDS(_keepAliveInterval, _keepAliveTimeout, _socketRequestTimeout, _writeInterval);
}

Task<> Session::LoadAsync(Ref<AsyncContext>) {
  // If the program starts anew, other modules have to hear of everything from the beginning.
  _requests = std::make_shared<Requests>();
  _lostConnection.reset();
  _loadedRoom = {};
  _isEnded = _wasPaused = false;
  ForgetMessages();
  ListenWhileLoaded<ServerMessage<system::SessionMetadataEvent>>(
      [this](auto& message) { OnSessionMetadata(message.Content); });
  ListenWhileLoaded<ServerMessage<system::ConnectionInfoEvent>>([this](auto& message) {
    if (message.Content->is_restored()) OnConnectionRestored();
  });
  ListenWhileLoaded<Signals::AppPauseChanged>([this](auto& signal) {
    _presence->isPaused = signal.IsPaused;
    if (signal.IsPaused) _wasPaused = true;
    UpdatePresence();  // there may be no frame before it comes back
  });
  WhileLoaded(Engine::FrameLoop::Current().Add(Engine::Phase::Update, "Session", [this] {
    HandleMessages();
    UpdatePresence();
    if (_link) WatchConnection();
  }));
  // Whoever asked may have left it to others to tell. Requests that wait for the same silent server say it once.
  const auto tell = [this, toldAt = std::make_shared<double>(-1e9)](const std::string& message) {
    if (!Signal::HasListeners<Signals::GenericError>()) return false;
    // The time told last starts far in the past, so the first message is shown. Others within one
    // request time-out count as handled, by returning true, but are not shown again.
    double now = Clock::Current().Seconds();
    if (now - *toldAt < _socketRequestTimeout) return true;
    *toldAt = now;
    Log::Info("Session.NoAnswer.Told");
    Signal::Dispatch(Signals::GenericError{message});
    return true;
  };
  WhileLoaded(UncaughtExceptions::AddHandler<NoAnswerException>([tell](auto& error) { return tell(error.Message()); }));
  WhileLoaded(UncaughtExceptions::AddHandler<UnansweredQuestionException>(
      [tell](auto&) { return tell(Strings::error_no_connection_details); }));
  co_return;
}

void Session::Unload() {
  Disconnect();
  SetShouldForceKeepAlive(nullptr);
  // From now on Exchange refuses new requests of this table. Those waiting are failed later, not
  // at once, because a request that goes on erases itself from byId, which this loop is walking.
  _requests->isClosed = true;
  for (auto& [id, request] : _requests->byId) request->result.FailLater(Cancelled());
}

void Session::SetPlace(Place place) {
  // KeepAlive reads the place on a worker thread.
  std::lock_guard guard(_presence->lock);
  _presence->place = std::move(place);
}

void Session::UpdatePresence() {
  // While this is false KeepAlive sends nothing, though it still watches for the server's silence.
  _presence->showsLife = !_presence->isPaused || (_shouldForceKeepAlive && _shouldForceKeepAlive());
}

// The life of a connection

void Session::Connect(LoginCredentials credentials) {
  Disconnect();
  // NONE means that the credentials already hold the user and token of a session. With any other
  // type both stay empty until Live has signed in.
  bool isSession = credentials.LoginType == LoginCredentials::AnyLoginType::NONE;
  if (!isSession || credentials.UserId != _userId) {  // what is left of the last user is nobody's business
    ForgetMessages();
  }
  _credentials = credentials;
  _userId = isSession ? credentials.UserId : "";
  _sessionToken = isSession ? credentials.AccessToken : "";
  _wasPaused = false;
  // This has to come before Live starts: Disconnect does nothing in the state Disconnected, so a
  // failure at the very beginning would go unheard.
  SetState(SessionState::Connecting);
  _life = Async::Run([this, credentials](Ref<AsyncContext> context) { return Live(std::move(context), credentials); });
}

void Session::Reconnect() {
  if (_state != SessionState::Disconnected) return;
  Log::Info("Session.Reconnect");
  // Live has replaced the credentials by those of the session once a sign-in succeeded, so that a
  // reconnection needn't sign in again.
  Connect(_credentials);
}

void Session::Logout() {
  auto reason = std::make_exception_ptr(LogoutException());
  // Disconnect would return at once if there is no connection, so the rest of this method does by
  // hand what is left to do then.
  if (_state != SessionState::Disconnected) return Disconnect(reason);
  _lostConnection.reset();
  ForgetMessages();
  EndSession({.Exception = reason});  // others may have heard of a loss only
}

// Once the context is cancelled, another attempt may be under way, or the session gone: nothing of it may be touched.
Task<> Session::Live(Ref<AsyncContext> context, LoginCredentials credentials) {
  Task<> keepingAlive;
  std::exception_ptr reason;
  try {
    if (!CheckReachability()) co_return;
    if (credentials.LoginType != LoginCredentials::AnyLoginType::NONE) {
      credentials = co_await SignIn(std::move(credentials));
      context->ThrowIfCancelled();
    }
    if (credentials.UserId.empty() || credentials.AccessToken.empty()) throw InvalidTokenException();
    _credentials = credentials;
    _userId = credentials.UserId;
    _sessionToken = credentials.AccessToken;

    WebSocket::Options options{.type = WebSocketType::Session, .enableGzipCompression = true};
    options.writeInterval = _writeInterval;
    auto socket = WebSocket::Create(BuildSocketUrl(), options);
    co_await socket->ConnectAsync();
    context->ThrowIfCancelled();
    auto link = _link = std::make_shared<Link>(socket);
    keepingAlive = KeepAlive(context, link);
    co_await Receive(link);
    context->ThrowIfCancelled();
    // A handler may end this session or begin another one, hence the second test afterwards.
    HandleMessages();  // all that came before the end
    context->ThrowIfCancelled();
    // An orderly end of the stream is thrown as well, so that it takes the same way to Disconnect
    // as a failure does.
    throw ConnectionErrorException("ERR_DISCONNECTED", link->socket->Diagnostics());
  } catch (...) {
    reason = std::current_exception();
  }
  if (!context->IsCancelled()) Disconnect(reason);
  // Disconnect has cancelled the life of this connection, which ends the loop of KeepAlive;
  // waiting for it here keeps the task from being dropped while it still runs.
  if (keepingAlive) co_await std::move(keepingAlive);
}

Task<> Session::Receive(Ref<Link> link) {
  // 256 << 20 is 268,435,456 bytes. TakeReceived sets the sum back to zero, so it measures what is
  // waiting and not what has come in altogether.
  constexpr size_t mostReceived = 256 << 20;  // while the main thread takes nothing: the program may be paused
  co_await Async::SwitchToWorkerThread();
  while (auto bytes = co_await link->socket->Read()) {
    auto message = ReadMessage(*bytes);
    // Signs of life are noted here and not queued, so a busy main thread doesn't make the server
    // look silent.
    if (message.Type == ServerServiceType::KeepAlive) {
      link->lastSignOfLife = Clock::Current().Seconds();
      continue;
    }
    std::lock_guard guard(link->lock);
    link->received.push_back(std::move(message));
    link->receivedSize += bytes->size();
    if (link->receivedSize > mostReceived) link->socket->Close(WebSocketCloseCode::TooBig);
  }
}

Task<> Session::KeepAlive(Ref<AsyncContext> context, Ref<Link> link) {
  auto presence = _presence;
  // Copied before the switch to the worker thread, so that the loop needn't read the session's
  // members there. As lastSent starts at now, the first sign of life goes out after one interval.
  double interval = _keepAliveInterval, timeout = _keepAliveTimeout, lastSent = Clock::Current().Seconds();
  co_await Async::SwitchToWorkerThread();
  while (!context->IsCancelled()) {
    double now = Clock::Current().Seconds();
    if (now - lastSent > interval) {
      // While no life is shown lastSent stays as it is, so once the program is back a sign that is
      // overdue goes out on the next round, without another full interval.
      if (presence->showsLife) {
        SendKeepAlive(*link->socket, *presence);
        lastSent = now;
      }
    }
    if (now - link->lastSignOfLife > timeout) {
      Log::Info("Session.KeepAliveTimeout");
      Async::RunOnMainThread([this, context, link] {
        auto reason = ConnectionErrorException("ERR_KEEPALIVE_TIMEOUT", link->socket->Diagnostics());
        // Tested again on the main thread: the connection may have ended while this was on its
        // way, and Disconnect would then hit the next one.
        if (!context->IsCancelled()) Disconnect(std::make_exception_ptr(std::move(reason)));
      });
      co_return;
    }
    try {
      // A cancelled delay throws; that is swallowed because the condition of the loop then ends
      // it.
      co_await context->Delay(250);
    } catch (const AsyncCancelException&) {
    }
  }
}

void Session::SendKeepAlive(WebSocket& socket, Presence& presence) {
  // The place is copied under the lock and written without it, so SetPlace never waits for the
  // socket.
  std::unique_lock guard(presence.lock);
  auto place = presence.place;
  guard.unlock();
  WireBuilder builder;
  auto instance = builder.Text(place.InstanceId), room = builder.Text(place.RoomId);
  auto event = fbs::networking::socket::CreateKeepAliveEvent(builder, room, place.Spectating, instance);
  // Written without an id, by which TakeBackUnwritten tells it from a request.
  socket.Write(WriteRequest(std::move(builder), event, ObjectId::GenerateNewId().ToString()).Payload);
}

std::string Session::BuildSocketUrl() const {
  if (!RemoteEnvironment::Current) throw Error("there is no remote environment");
  auto& app = AppInfo::Current();
  std::string query = fmt::format(
      "userId={}&udid={}&locale={}&version={}&apiVersion={}&worldApiVersion={}&buildNumber={}&appId={}&os={}"
      "&installSource=release",
      EscapeUrlValue(_userId), EscapeUrlValue(_sessionToken), app.Language, app.Version, CoreModule::APIVersion,
      CoreModule::WorldAPIVersion, app.BuildId, app.ProductId, app.OS);
  // ForgetMessages clears the sequence, so it is sent only as long as the earlier messages haven't
  // been given up.
  if (_lastKnownSequence) query += fmt::format("&sequence={}", *_lastKnownSequence);
  if (!app.VendorId.empty()) query += "&vendorId=" + EscapeUrlValue(app.VendorId);
  return AddQuery(RemoteEnvironment::Current->WebSocketUrl(), query);
}

void Session::WatchConnection() {
  if (_link->socket->IsConnected()) _wasPaused = _presence->isPaused;  // or it may have been lost in the background
  // The order matters: CheckReachability may disconnect, which empties _link, and the lines below
  // use it.
  if (!CheckReachability() || _state != SessionState::Connecting) return;
  if (Clock::Current().Seconds() - _link->connectedAt < _socketRequestTimeout) return;
  // It only shows signs of life.
  auto reason = std::make_exception_ptr(ConnectionErrorException("ERR_NO_SESSION", _link->socket->Diagnostics()));
  // The empty time replaces the default of now. Disconnect keeps the time of a loss already noted,
  // so CanRecover fails and the session ends instead of being announced as lost for the moment.
  _lostConnection = LostConnection{reason, {}};  // there is nothing to take up again
  Disconnect(reason);
}

// More than a question: where the server can't be reached it disconnects, so callers have to stop
// when it returns false.
bool Session::CheckReachability() {
  if (!RemoteEnvironment::Current ||
      NetworkReachabilityProvider::CanReach(RemoteEnvironment::Current->WebSocketUrl())) {
    return true;
  }
  auto diagnostics = _link ? std::optional(_link->socket->Diagnostics()) : std::nullopt;
  Disconnect(std::make_exception_ptr(ConnectionNotFoundException(std::move(diagnostics))));
  return false;
}

void Session::SetState(SessionState state) {
  if (std::exchange(_state, state) == state) return;
  Log::Info("Session.{}", Vaziza::NameOf(state));
  if (state != SessionState::Connected) return;
  // What was queued goes out before those who wait are woken and add requests of their own. The
  // list is taken out first, since one of them may call WaitForConnection again while the loop
  // runs.
  WriteRequests();
  for (auto& waiting : std::exchange(_waitingForConnection, {})) waiting.Finish();
}

Task<> Session::WaitForConnection() {
  if (_state == SessionState::Connected) co_return;
  auto& waiting = _waitingForConnection.emplace_back();
  auto connected = waiting.GetTask();
  if (auto context = AsyncContext::CurrentOrNone()) {
    co_await context->Wait(std::move(connected));
  } else {
    co_await std::move(connected);
  }
}

// Does nothing when already disconnected, so the first reason counts. It cancels the running
// connection, saves what was received, lets go of the link, and then either announces a loss that
// may be recovered or ends the session. A loss in the background, or a reason that isn't a
// ConnectionException, always ends it.
void Session::Disconnect(std::exception_ptr reason) {
  if (_state == SessionState::Disconnected) return;
  bool background = _presence->isPaused || _wasPaused;
  auto* known = ErrorAs<Error>(reason);
  Log::Info("Session.Stop.{}:  background={}  pausedDuringDequeue={}", known ? known->Name() : "Exception",
            Flag(background), Flag(_wasPaused));
  _wasPaused = false;
  AsyncContext::Cancel(_life);
  // Has to come before _link is emptied, as it reads from there. It also brings the last sequence
  // up to date for the next connection.
  TakeReceived();
  const bool isLost = ErrorAs<ConnectionException>(reason);
  if (auto link = std::exchange(_link, nullptr)) {
    if (isLost) TakeBackUnwritten(*link->socket);  // otherwise the server still hears of it, say that the user leaves
    link->socket->Close();
  }

  if (background || !isLost) {
    _lostConnection.reset();
  } else if (_lostConnection) {
    // The time of the first loss stays. Lost at 100 and again at 103, the session can still
    // recover, since 105 is later than 103; at 106 it can't, however short the last attempt was.
    _lostConnection->Exception = reason;
  } else {
    _lostConnection = LostConnection{reason};
  }
  bool canRecover = _lostConnection && _lostConnection->CanRecover();
  if (!canRecover) ForgetMessages();
  // The state changes before anybody is told, because Reconnect does nothing unless the state is
  // Disconnected.
  SetState(SessionState::Disconnected);
  if (canRecover) {
    Signal::Announce(Signals::SessionConnectionLost{std::make_exception_ptr(LostConnectionException(reason))});
  } else {
    EndSession({.Background = background, .Exception = reason});
  }
}

void Session::ForgetMessages() {
  _messages.clear();
  _roomEvents.clear();
  ResumeRoomEvents();
  _lastKnownSequence.reset();
}

void Session::PauseRoomEvents() {
  _roomEventsPaused = true;
  // The early events were already taken out of the queue, so they are older than what is still in
  // it and go to its front. Exchanging them for nothing also ends the collecting.
  const auto early = std::exchange(_earlyEvents, std::nullopt).value_or(std::deque<ReceivedMessage>());
  _roomEvents.insert(_roomEvents.begin(), early.begin(), early.end());
}

void Session::ResumeRoomEvents() {
  _roomEventsPaused = false;
  _earlyEvents.reset();
}

void Session::EndSession(const Signals::SessionEnd& signal) {
  _isEnded = true;
  // Otherwise requests of this session would go out with the next one.
  _requests->unwritten.clear();
  // What went out with a connection that is gone may have been carried out.
  const auto reason = ErrorAs<ConnectionException>(signal.Exception) ? NoAnswer() : Cancelled();
  for (auto& [id, request] : _requests->byId) request->result.FailLater(reason);
  Signal::Announce(signal);
}

// What the server sends

void Session::TakeReceived() {
  if (!_link) return;
  std::vector<ReceivedMessage> received;
  {
    // The lock is held for the swap alone; Receive needn't wait while the messages are sorted.
    std::lock_guard guard(_link->lock);
    received.swap(_link->received);
    _link->receivedSize = 0;
  }
  for (auto& message : received) {
    if (_state == SessionState::Connecting && message.As<system::SessionMetadataEvent>()) {
      _roomEvents.clear();  // a new session: what was held back is of the one before
      ResumeRoomEvents();
    }
    // Noted when a message is taken, not when it is handled: after a recoverable loss the queues
    // are kept, and what is in them needn't be sent again. It has to be read before the message is
    // moved away below.
    _lastKnownSequence = message.Sequence;
    (IsRoomEvent(message) ? _roomEvents : _messages).push_back(std::move(message));
  }
}

void Session::HandleMessages() {
  TakeReceived();
  auto handleFirst = [this](std::deque<ReceivedMessage>& messages) {
    // Taken out of the queue before it is handled, because a handler may disconnect and so clear
    // the queue that the message came from.
    auto message = std::move(messages.front());
    messages.pop_front();
    Handle(message);
  };
  while (IsConnected() && !_messages.empty()) {
    if (_lostConnection && !_isEnded && _messages.front().As<system::SessionMetadataEvent>()) {
      // Whoever waited for an answer hears of the end before another session begins.
      return EndSession({.Exception = std::exchange(_lostConnection, std::nullopt)->Exception, .IsFailedAutoRestore = true});
    }
    handleFirst(_messages);
  }
  while (IsConnected() && !_roomEventsPaused && !_roomEvents.empty()) handleFirst(_roomEvents);
}

void Session::Handle(const ReceivedMessage& message) {
  if (auto error = message.As<ErrorResponse>()) return HandleError(message, *error);
  // Whoever has asked to come in goes on in the next frame. What happens in the room until then isn't to be lost.
  if (_earlyEvents && message.As<fbs::networking::socket::room::iso::ConnectRoomResponse>()) PauseRoomEvents();
  bool isEvent = IsOfRoom(message) && message.Name.contains("Event");
  // An event that names no room counts as one of the loaded room; with no room loaded, none is
  // here.
  const bool isHere = _loadedRoom.Id && (message.RoomId.empty() || _loadedRoom.IsCalled(message.RoomId));
  if (isEvent && !isHere) {
    // What comes from the room that was left last may be older than that.
    if (_earlyEvents && !_leftRoom.IsCalled(message.RoomId)) _earlyEvents->push_back(message);
    return;
  }
  try {
    Signal::Dispatch(message);  // for those who watch whatever comes
    Dispatch(message);
  } catch (...) {
    // What a listener throws is reported and goes no further, so the request below still gets its
    // answer.
    ReportError(std::current_exception());
  }
  // Listeners come first, then whoever asked. A message with the right id but another service or
  // tag isn't the answer, and the request goes on waiting.
  auto found = _requests->byId.find(message.Id);
  if (found == _requests->byId.end() || !found->second->answer) return;
  auto& request = *found->second;
  if (!message.Error.empty()) {
    request.result.Fail(NoAnswer());  // it is damaged, and there will be no other
  } else if (request.answer->Service == message.Type && request.answer->Tag == message.Tag) {
    request.result.Finish(message.Content);
  }
}

void Session::HandleError(const ReceivedMessage& message, const ErrorResponse& error) {
  Log::Info("Session.Error: {}: {}  (logout={}  forcedUpdate={}  maintenance={})",
            EnumNameServerServiceType(message.Type), flatbuffers::GetString(error.message()), Flag(error.logout()),
            Flag(error.forced_update()), Flag(error.maintenance()));
  auto found = _requests->byId.find(message.Id);
  auto* request = found != _requests->byId.end() && found->second->answer ? found->second : nullptr;
  auto exception = ErrorResponseToException(request ? request->answer->RequestType : "", error);
  // While connecting, an error that belongs to no request ends the attempt, as the session can't
  // be counted on to begin after it.
  if (ErrorAs<SessionEndingException>(exception) || (!request && _state == SessionState::Connecting)) {
    Disconnect(exception);
  } else if (request) {
    request->result.Fail(exception);
  } else {
    ReportError(exception);
  }
}

// A new session has begun.
void Session::OnSessionMetadata(const Received<system::SessionMetadataEvent>& event) {
  if (_state == SessionState::Connected && !HasPart(event->user_session_metadata())) {
    return Log::Warning("Session.Metadata: says nothing about the user, who stays as they are");
  }
  Signals::SessionMetadata metadata;
  // All parts are read before anything is announced, so a damaged one doesn't leave listeners with
  // half a session.
  try {
    metadata.MetaData = event;
    metadata.Inventory = {event, event->inventory()};
    metadata.Room = ReadPart<fbs::room::RoomSessionMetadata>(event->room_session_metadata());
    metadata.Event = ReadPart<fbs::events::EventSessionMetadata>(event->event_session_metadata());
    metadata.User = ReadPart<fbs::user::UserSessionMetadata>(event->user_session_metadata());
    metadata.Inbox = ReadPart<fbs::inbox::InboxSessionMetadata>(event->inbox_session_metadata());
    metadata.Crew = ReadPart<fbs::crew::CrewSessionMetadata>(event->crew_session_metadata());
    metadata.Feed = ReadPart<fbs::feed::FeedSessionMetadata>(event->feed_session_metadata());
  } catch (const WireError&) {
    if (_state != SessionState::Connecting) throw;
    return Disconnect(std::current_exception());  // or it would go on connecting for ever
  }
  // A listener may start another connection, which replaces _life; the steps that are left would
  // then fall upon the wrong one and are skipped. Connected comes last, so listeners know the new
  // session before waiting requests are written.
  auto life = _life;
  _lostConnection.reset();
  _isEnded = false;
  if (_life == life) Signal::Announce(metadata);
  if (_life == life) Signal::Announce(Signals::SessionBegin{.FirstSession = Settings::FirstUserLogin.Get()});
  Settings::FirstUserLogin.Set(false);
  if (_life == life) SetState(SessionState::Connected);
}

void Session::OnConnectionRestored() {
  auto life = _life;
  // Without a noted loss the listeners get one with no exception and the present time.
  auto lost = std::exchange(_lostConnection, std::nullopt).value_or(LostConnection());
  _isEnded = false;
  if (_link) SendKeepAlive(*_link->socket, *_presence);
  Signal::Announce(Signals::SessionConnectionRestored{std::make_shared<const LostConnection>(std::move(lost))});
  if (_life == life) SetState(SessionState::Connected);
}

// What is sent

Task<Received<void>> Session::RequestAsync(ClientRequest message, ExpectedAnswer answer) {
  return Exchange(std::move(message), answer);
}

// Without an expected answer it is done as soon as the socket has taken the message.
Task<> Session::SendAsync(ClientRequest message) { co_await Exchange(std::move(message), std::nullopt); }

Task<Received<void>> Session::Exchange(ClientRequest message, std::optional<ExpectedAnswer> answer) {
  // Kept by pointer, since LoadAsync may put a new table in place while this waits; the request
  // has to be erased from the one that it was entered in.
  auto requests = _requests;
  co_await Async::SwitchToMainThread();
  if (requests->isClosed) throw AsyncCancelException();
  Request request{answer, {}, {}};
  auto id = message.Id;
  requests->byId[id] = &request;
  // byId points into this coroutine's frame. Declared after the request, this is destroyed before
  // it and takes the pointer out in time, whether the request ends by answer, error or
  // cancellation.
  Connection end([&] { requests->byId.erase(id); });
  auto context = AsyncContext::CurrentOrNone();
  CancelsSource cancels(context ? context->CancellationToken() : std::stop_token(), request.result);
  requests->unwritten.push_back({id, std::move(message.Payload), _userId});
  if (_state == SessionState::Connected) WriteRequests();
  try {
    co_return co_await request.result.GetTask();
  } catch (const NoAnswerException&) {
    if (answer) Log::Info("Session.NoAnswer: {}", answer->RequestType);
    if (answer && IsQuestion(answer->RequestType)) throw UnansweredQuestionException();
    throw;
  }
}

void Session::WriteRequests() {
  auto& unwritten = _requests->unwritten;
  while (!unwritten.empty()) {
    auto next = std::move(unwritten.front());
    unwritten.pop_front();
    auto found = _requests->byId.find(next.id);
    auto* request = found != _requests->byId.end() && !found->second->result.IsSettled() ? found->second : nullptr;
    // A request that nobody waits for is dropped, unless a socket had already accepted it: then it
    // is still sent.
    if (!request && !next.isTakenBack) continue;
    // What was queued for one user isn't sent for another, but cancelled. An empty user, from
    // before a sign-in, fits whoever comes.
    if (!next.userId.empty() && next.userId != _userId) {
      if (request) request->result.FailLater(Cancelled());
    } else if (!_link || !_link->socket->Write(next.payload, next.id)) {
      return unwritten.push_front(std::move(next));  // the connection is gone: it waits for the next one
    } else if (request && !request->answer) {
      request->result.Finish();
    } else if (request) {
      // The time starts with the writing, so waiting for a connection doesn't count. The timer
      // holds the result and not the request, which may be gone by then.
      request->timeout = Clock::Current().After(_socketRequestTimeout, [result = request->result] {
        Async::RunOnMainThread([result]() mutable { result.Fail(NoAnswer()); });  // its text belongs there
      });
    }
  }
}

// The rest may have arrived, and must not go out twice.
void Session::TakeBackUnwritten(WebSocket& socket) {
  auto messages = socket.TakeUnwritten();
  // Going backwards with push_front keeps the order: a and b taken back before a waiting c give a,
  // b, c.
  for (size_t i = messages.size(); i-- > 0;) {
    auto& [id, payload] = messages[i];
    if (id.empty()) continue;  // a sign of life
    // The old time-out would run on while there is no connection; WriteRequests starts a new one.
    if (auto found = _requests->byId.find(id); found != _requests->byId.end()) found->second->timeout.Close();
    _requests->unwritten.push_front({id, std::move(payload), _userId, true});
  }
}

}  // namespace Vaziza
