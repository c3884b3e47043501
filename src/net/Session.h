#pragma once
#include "base/EnumNames.h"
#include "core/AsyncContext.h"
#include "core/OpenModule.h"
#include "core/signals/AppSignals.h"
#include "net/ISession.h"
#include "net/LoginCredentials.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

enum class SessionState { Connecting, Connected, Disconnected };
ENUM_NAMES(SessionState, Connecting, Connected, Disconnected)

// Signs the user in, keeps the one connection to the servers, and tells of its life by signals: SessionMetadata and
// SessionBegin, SessionConnectionLost and SessionConnectionRestored, SessionEnd. A connection that was lost may be
// taken up again for five seconds; it is for the main screen to call Reconnect.
//
// What arrives is checked on a worker and handed out once a frame, in order. Events of rooms can be held back while a
// room is being built. Main thread.
class Session final : public OpenModuleOf<Session, ISession> {
 public:
  void Connect(LoginCredentials credentials);  // to the current remote environment
  void Reconnect();  // as the same user, if there is no connection; also after a first attempt to sign in
  void Disconnect(std::exception_ptr reason = std::make_exception_ptr(AsyncCancelException()));
  void Logout();  // ends the session for good, also one that has lost its connection
  Task<> WaitForConnection();

  SessionState State() const { return _state; }
  bool IsConnected() const override { return _state != SessionState::Disconnected; }
  bool IsSocketConnected() const { return _link && _link->socket->IsConnected(); }
  bool IsAwaited(const std::string& id) const { return _requests->byId.contains(id); }  // an answer to that request
  bool AwaitsAnswers() const { return !_requests->byId.empty(); }
  const std::string& UserId() const { return _userId; }  // also after the end, for Reconnect
  const std::string& SessionToken() const { return _sessionToken; }

  Task<Received<void>> RequestAsync(ClientRequest request, ExpectedAnswer answer) override;
  Task<> SendAsync(ClientRequest request) override;

  // The rooms say where the user is. The servers are told with every sign of life, and events of other rooms dropped.
  struct Place {
    std::optional<std::string> RoomId, InstanceId;  // of a two-dimensional room
    bool Spectating = false;
  };
  void SetPlace(Place place);
  // Some servers name the instance in their events, and some name nothing.
  void SetLoadedRoom(std::optional<std::string> id, std::optional<std::string> instanceId = {}) {
    _leftRoom = std::exchange(_loadedRoom, {std::move(id), std::move(instanceId)});
  }
  void ExpectRoomEvents() { _earlyEvents.emplace(); }  // some may overtake the answer that lets the user in
  void PauseRoomEvents();
  void ResumeRoomEvents();
  // A program in the background shows no sign of life unless this says so.
  void SetShouldForceKeepAlive(std::function<bool()> shouldForce) { _shouldForceKeepAlive = std::move(shouldForce); }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  // What the main thread and those that keep the connection share.
  struct Presence {
    std::mutex lock;
    Place place;
    std::atomic<bool> isPaused = false, showsLife = true;
  };
  struct Link {
    explicit Link(Ref<WebSocket> socket) : socket(std::move(socket)) {}
    const Ref<WebSocket> socket;
    const double connectedAt = Clock::Current().Seconds();
    std::atomic<double> lastSignOfLife = connectedAt;  // of the server
    std::mutex lock;
    std::vector<ReceivedMessage> received;
    size_t receivedSize = 0;
  };
  struct Request {
    std::optional<ExpectedAnswer> answer;  // none: it is done when it is written
    TaskSource<Received<void>> result;
    Connection timeout;
  };
  struct Outgoing {
    std::string id, payload;
    std::string userId;        // whose it is; empty: whoever signs in next
    bool isTakenBack = false;  // from a connection that ended too early: whoever sent it may be content already
  };
  struct Requests {  // they may outlive the session
    std::unordered_map<std::string, Request*> byId;  // that somebody waits for
    std::deque<Outgoing> unwritten;
    bool isClosed = false;
  };

  Task<> Live(Ref<AsyncContext> context, LoginCredentials credentials);
  Task<> KeepAlive(Ref<AsyncContext> context, Ref<Link> link);
  static Task<> Receive(Ref<Link> link);
  static void SendKeepAlive(WebSocket& socket, Presence& presence);
  std::string BuildSocketUrl() const;
  void WatchConnection();
  void UpdatePresence();
  bool CheckReachability();
  void SetState(SessionState state);
  void ForgetMessages();
  void EndSession(const Signals::SessionEnd& signal);

  void TakeReceived();
  void HandleMessages();
  void Handle(const ReceivedMessage& message);
  void HandleError(const ReceivedMessage& message, const fbs::networking::ErrorResponse& error);
  void OnSessionMetadata(const Received<fbs::networking::socket::system::SessionMetadataEvent>& event);
  void OnConnectionRestored();

  Task<Received<void>> Exchange(ClientRequest message, std::optional<ExpectedAnswer> answer);
  void WriteRequests();
  void TakeBackUnwritten(WebSocket& socket);

  double _keepAliveInterval = 15, _keepAliveTimeout = 20, _socketRequestTimeout = 30;  // seconds
  double _writeInterval = WebSocket::Options().writeInterval;

  SessionState _state = SessionState::Disconnected;
  std::vector<TaskSource<>> _waitingForConnection;
  LoginCredentials _credentials;  // of the session, or of the attempt to sign in
  std::string _userId, _sessionToken;
  Ref<AsyncContext> _life;  // of an attempt to connect and what comes of it; cancelled as soon as it is over
  Ref<Link> _link;
  Ref<Presence> _presence = std::make_shared<Presence>();
  std::function<bool()> _shouldForceKeepAlive;
  std::optional<LostConnection> _lostConnection;
  bool _isEnded = false;    // others were told so
  bool _wasPaused = false;  // since the last frame

  std::deque<ReceivedMessage> _messages, _roomEvents;  // stay while a lost connection may be taken up again
  std::optional<uint32_t> _lastKnownSequence;          // up to here all is handled, or in these queues
  bool _roomEventsPaused = false;
  std::optional<std::deque<ReceivedMessage>> _earlyEvents;  // of the room that the user is about to enter
  struct LoadedRoom {
    std::optional<std::string> Id, InstanceId;
    bool IsCalled(const std::string& id) const { return Id == id || InstanceId == id; }
  };
  LoadedRoom _loadedRoom, _leftRoom;

  Ref<Requests> _requests;
};

}  // namespace Vaziza
