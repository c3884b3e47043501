#pragma once
#include "net/RichError.h"
#include "net/WebSocket.h"

// What goes wrong between this client and its servers, by cause.
namespace Vaziza {

// The connection failed: it may come back.
class ConnectionException : public Error {
 public:
  explicit ConnectionException(std::string message, std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : Error(std::move(message)), Diagnostics(std::move(diagnostics)) {}
  const std::optional<SocketDiagnostics> Diagnostics;
};
class ConnectionErrorException : public ConnectionException {
 public:
  explicit ConnectionErrorException(std::string message = {},
                                    std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : ConnectionException(message.empty() ? "ERR_UNKNOWN" : std::move(message), std::move(diagnostics)) {}
};
class ConnectionNotFoundException : public ConnectionException {  // there is no network
 public:
  explicit ConnectionNotFoundException(std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : ConnectionException("", std::move(diagnostics)) {}
};
class LostConnectionException : public Error {  // of a session that may still go on
 public:
  explicit LostConnectionException(std::exception_ptr cause);
  const std::exception_ptr Cause;  // a ConnectionException
};

// The server ends the session.
class SessionEndingException : public Error {
 public:
  using Error::Error;
};
class ForcedUpdateException : public SessionEndingException {  // this client is too old
 public:
  using SessionEndingException::SessionEndingException;
};
class LogoutException : public SessionEndingException {
 public:
  using SessionEndingException::SessionEndingException;
};
class MaintenanceException : public SessionEndingException {
 public:
  using SessionEndingException::SessionEndingException;
};
class UserDeletedException : public SessionEndingException {};
class UserSuspendedException : public SessionEndingException {
 public:
  explicit UserSuspendedException(const fbs::networking::ErrorResponse& error);
  const fbs::networking::SuspensionType Type;
  const std::string Reason;
  const uint32_t EndsIn;  // seconds
  const std::string VerifyAgeUrl;
};

// A request went out, and no answer came that can be read: perhaps the server has done what it was asked. Look at the
// newest state before you repeat anything that spends or creates.
class NoAnswerException : public Error {
 public:
  NoAnswerException();  // with a text for users; main thread
};
class UnansweredQuestionException : public NoAnswerException {};  // nothing was to be done: one may simply ask again

// The server refuses a request.
class ServerErrorException : public Error {
 public:
  ServerErrorException(std::string_view requestType, std::string message)
      : Error(std::move(message)), RequestType(requestType) {}
  const std::string RequestType;  // "fbs.networking.socket.room.ConnectRoomRequest"; empty if it answers none
};
class RichErrorException : public Error {  // and says how to show that
 public:
  explicit RichErrorException(const fbs::networking::ErrorResponse& error);
  const Vaziza::RichError RichError;
};
class PinAuthException : public Error {};
class VerifyAgeException : public Error {
 public:
  using Error::Error;
};
class Requires18PlusException : public Error {
 public:
  using Error::Error;
};
class RequiresAdminOverrideException : public Error {  // to enter a room or world
 public:
  using Error::Error;
};
class RequiresPasswordException : public Error {  // to enter a room or world
 public:
  using Error::Error;
};

// The connection of a three-dimensional world.
class WebSocketException : public Error {
 public:
  using Error::Error;
};
class WebSocketKeepAliveTimeoutException : public WebSocketException {
 public:
  explicit WebSocketKeepAliveTimeoutException(double seconds);
};

// Signing in failed.
class LoginException : public Error {
 public:
  explicit LoginException(std::exception_ptr cause = nullptr) : Cause(std::move(cause)) {}
  const std::exception_ptr Cause;
};
class InvalidPasswordException : public Error {
 public:
  InvalidPasswordException() : Error("Invalid username or password") {}
};
class InvalidTokenException : public Error {};
class DeviceNotFoundException : public Error {};
class SocialAccountNotConnectedException : public Error {
 public:
  explicit SocialAccountNotConnectedException(fbs::networking::http::AnyLoginType loginType) : LoginType(loginType) {}
  const fbs::networking::http::AnyLoginType LoginType;
};
class PhoneNumberNotConnectedException : public Error {
 public:
  PhoneNumberNotConnectedException() : Error("Phone number not connected to Vaziza account") {}
};
class PhoneNumberInvalidCodeException : public Error {
 public:
  PhoneNumberInvalidCodeException() : Error("Invalid verification code") {}
};

// HTTP: an answer with a status that says no.
class HttpException : public Error {
 public:
  explicit HttpException(int responseCode) : ResponseCode(responseCode) {}
  static HttpException EmptyPayload() { return HttpException(415); }
  const int ResponseCode;
};

// Content.
class MissingDescriptorException : public Error {
 public:
  explicit MissingDescriptorException(std::string itemId)
      : Error("Missing descriptor for item " + itemId), DescriptorId(std::move(itemId)) {}
  explicit MissingDescriptorException(const std::vector<std::string>& itemIds)
      : MissingDescriptorException(fmt::format("{}", fmt::join(itemIds, ", "))) {}
  const std::string DescriptorId;
};
class GalleryMediaSaverException : public Error {
 public:
  GalleryMediaSaverException(std::string message, bool permissionDenied)
      : Error(std::move(message)), PermissionDenied(permissionDenied) {}
  const bool PermissionDenied;
};

// What an error of the server means to whoever sent that request; without a request to everybody.
std::exception_ptr ErrorResponseToException(std::string_view requestType, const fbs::networking::ErrorResponse& error);

// When a connection was lost, and why. A series of losses keeps the time of the first.
struct LostConnection {
  std::exception_ptr Exception;  // a ConnectionException, or none
  Clock::Utc Time = Clock::Current().UtcNow();

  bool CanRecover() const { return Time + std::chrono::seconds(5) > Clock::Current().UtcNow(); }
};

}  // namespace Vaziza
