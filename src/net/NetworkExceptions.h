#pragma once
#include "net/RichError.h"
#include "net/WebSocket.h"

// What goes wrong between this client and its servers, by cause.
namespace Vaziza {

#define ERROR_NAME(Type) \
  std::string_view Name() const override { return #Type; }

// The connection failed: it may come back.
class ConnectionException : public Error {
 public:
  explicit ConnectionException(std::string message, std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : Error(std::move(message)), Diagnostics(std::move(diagnostics)) {}
  ERROR_NAME(ConnectionException)
  const std::optional<SocketDiagnostics> Diagnostics;
};
class ConnectionErrorException : public ConnectionException {
 public:
  explicit ConnectionErrorException(std::string message = {},
                                    std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : ConnectionException(message.empty() ? "ERR_UNKNOWN" : std::move(message), std::move(diagnostics)) {}
  ERROR_NAME(ConnectionErrorException)
};
class ConnectionNotFoundException : public ConnectionException {  // there is no network
 public:
  explicit ConnectionNotFoundException(std::optional<SocketDiagnostics> diagnostics = std::nullopt)
      : ConnectionException("", std::move(diagnostics)) {}
  ERROR_NAME(ConnectionNotFoundException)
};
class LostConnectionException : public Error {  // of a session that may still go on
 public:
  explicit LostConnectionException(std::exception_ptr cause);
  ERROR_NAME(LostConnectionException)
  const std::exception_ptr Cause;  // a ConnectionException
};

// The server ends the session.
class SessionEndingException : public Error {
 public:
  using Error::Error;
  ERROR_NAME(SessionEndingException)
};
class ForcedUpdateException : public SessionEndingException {  // this client is too old
 public:
  using SessionEndingException::SessionEndingException;
  ERROR_NAME(ForcedUpdateException)
};
class LogoutException : public SessionEndingException {
 public:
  using SessionEndingException::SessionEndingException;
  ERROR_NAME(LogoutException)
};
class MaintenanceException : public SessionEndingException {
 public:
  using SessionEndingException::SessionEndingException;
  ERROR_NAME(MaintenanceException)
};
class UserDeletedException : public SessionEndingException {
 public:
  ERROR_NAME(UserDeletedException)
};
class UserSuspendedException : public SessionEndingException {
 public:
  explicit UserSuspendedException(const fbs::networking::ErrorResponse& error);
  ERROR_NAME(UserSuspendedException)
  const fbs::networking::SuspensionType Type;
  const std::string Reason;
  const uint32_t EndsIn;  // seconds
  const std::string VerifyAgeUrl;
};

// The server refuses a request.
class ServerErrorException : public Error {
 public:
  ServerErrorException(std::string_view requestType, std::string message)
      : Error(std::move(message)), RequestType(requestType) {}
  ERROR_NAME(ServerErrorException)
  const std::string RequestType;  // "fbs.networking.socket.room.ConnectRoomRequest"; empty if it answers none
};
class RichErrorException : public Error {  // and says how to show that
 public:
  explicit RichErrorException(const fbs::networking::ErrorResponse& error);
  ERROR_NAME(RichErrorException)
  const Vaziza::RichError RichError;
};
class PinAuthException : public Error {
 public:
  ERROR_NAME(PinAuthException)
};
class VerifyAgeException : public Error {
 public:
  using Error::Error;
  ERROR_NAME(VerifyAgeException)
};
class Requires18PlusException : public Error {
 public:
  using Error::Error;
  ERROR_NAME(Requires18PlusException)
};
class RequiresAdminOverrideException : public Error {  // to enter a room or world
 public:
  using Error::Error;
  ERROR_NAME(RequiresAdminOverrideException)
};
class RequiresPasswordException : public Error {  // to enter a room or world
 public:
  using Error::Error;
  ERROR_NAME(RequiresPasswordException)
};

// Signing in failed.
class LoginException : public Error {
 public:
  explicit LoginException(std::exception_ptr cause = nullptr) : Cause(std::move(cause)) {}
  ERROR_NAME(LoginException)
  const std::exception_ptr Cause;
};
class InvalidPasswordException : public Error {
 public:
  InvalidPasswordException() : Error("Invalid username or password") {}
  ERROR_NAME(InvalidPasswordException)
};
class InvalidTokenException : public Error {
 public:
  ERROR_NAME(InvalidTokenException)
};
class DeviceNotFoundException : public Error {
 public:
  ERROR_NAME(DeviceNotFoundException)
};
class SocialAccountNotConnectedException : public Error {
 public:
  explicit SocialAccountNotConnectedException(fbs::networking::http::AnyLoginType loginType) : LoginType(loginType) {}
  ERROR_NAME(SocialAccountNotConnectedException)
  const fbs::networking::http::AnyLoginType LoginType;
};
class PhoneNumberNotConnectedException : public Error {
 public:
  PhoneNumberNotConnectedException() : Error("Phone number not connected to Vaziza account") {}
  ERROR_NAME(PhoneNumberNotConnectedException)
};
class PhoneNumberInvalidCodeException : public Error {
 public:
  PhoneNumberInvalidCodeException() : Error("Invalid verification code") {}
  ERROR_NAME(PhoneNumberInvalidCodeException)
};

// HTTP: an answer with a status that says no.
class HttpException : public Error {
 public:
  explicit HttpException(int responseCode) : ResponseCode(responseCode) {}
  static HttpException EmptyPayload() { return HttpException(415); }
  ERROR_NAME(HttpException)
  const int ResponseCode;
};

// Content.
class MissingDescriptorException : public Error {
 public:
  explicit MissingDescriptorException(std::string itemId)
      : Error("Missing descriptor for item " + itemId), DescriptorId(std::move(itemId)) {}
  explicit MissingDescriptorException(const std::vector<std::string>& itemIds)
      : MissingDescriptorException(fmt::format("{}", fmt::join(itemIds, ", "))) {}
  ERROR_NAME(MissingDescriptorException)
  const std::string DescriptorId;
};
class GalleryMediaSaverException : public Error {
 public:
  GalleryMediaSaverException(std::string message, bool permissionDenied)
      : Error(std::move(message)), PermissionDenied(permissionDenied) {}
  ERROR_NAME(GalleryMediaSaverException)
  const bool PermissionDenied;
};

#undef ERROR_NAME

// What an error of the server means to whoever sent that request; without a request to everybody.
std::exception_ptr ErrorResponseToException(std::string_view requestType, const fbs::networking::ErrorResponse& error);

// When a connection was lost, and why. A series of losses keeps the time of the first.
struct LostConnection {
  std::exception_ptr Exception;  // a ConnectionException, or none
  Clock::Utc Time = Clock::Current().UtcNow();

  bool CanRecover() const { return Time + std::chrono::seconds(5) > Clock::Current().UtcNow(); }
};

}  // namespace Vaziza
