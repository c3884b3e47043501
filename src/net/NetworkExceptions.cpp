/*
 * Turns the error table that a server sends into an exception of the kind that callers catch, and
 * holds the constructors that read such a table or a cause. ErrorResponseToException tests the
 * table's parts in a fixed order and returns the exception instead of throwing it, so the caller
 * chooses whether it ends the session, fails one request or is only reported.
 */
#include "net/NetworkExceptions.h"

#include "l10n/strings/net.h"


namespace Vaziza {

using fbs::networking::ErrorResponse;
using flatbuffers::GetString;

// The base is initialised before the member, so the message is read from the cause before the
// cause is moved away.
LostConnectionException::LostConnectionException(std::exception_ptr cause)
    : Error(MessageOf(cause)), Cause(std::move(cause)) {}

NoAnswerException::NoAnswerException() : Error(Strings::error_no_answer) {}

WebSocketKeepAliveTimeoutException::WebSocketKeepAliveTimeoutException(double seconds)
    : WebSocketException(fmt::format("WebSocket keep-alive timeout after {} seconds since last message.",
                                     RoundHalfEven(seconds * 10000) / 10000)) {}

// Reads suspension_error without a test for null, so the table has to be there;
// ErrorResponseToException looks for it first.
UserSuspendedException::UserSuspendedException(const ErrorResponse& error)
    : SessionEndingException(GetString(error.message())),
      Type(error.suspension_error()->type()),
      Reason(GetString(error.suspension_error()->reason_message())),
      EndsIn(error.suspension_error()->suspension_ends_in()),
      VerifyAgeUrl(GetString(error.suspension_error()->verify_age_url())) {}

RichErrorException::RichErrorException(const ErrorResponse& error)
    : Error(GetString(error.message())), RichError(error, *error.rich_error()) {}

// The first match wins. A response with both logout and rich_error becomes a LogoutException,
// which ends the session, and its rich part isn't looked at.
std::exception_ptr ErrorResponseToException(std::string_view requestType, const ErrorResponse& error) {
  auto message = GetString(error.message());
  if (error.forced_update()) return std::make_exception_ptr(ForcedUpdateException(message));
  if (error.suspension_error()) return std::make_exception_ptr(UserSuspendedException(error));
  if (error.logout()) return std::make_exception_ptr(LogoutException(message));
  if (error.maintenance()) return std::make_exception_ptr(MaintenanceException(message));
  if (error.pin_auth_required()) return std::make_exception_ptr(PinAuthException());
  if (error.account_deleted()) return std::make_exception_ptr(UserDeletedException());
  if (auto* denied = error.access_denied_error()) {
    if (denied->verify_age_required()) return std::make_exception_ptr(VerifyAgeException(message));
    if (denied->requires_18_plus()) return std::make_exception_ptr(Requires18PlusException(message));
    // These two flags count for the requests that enter a room or world. With another type, or an
    // empty one, they fall through to the rich or the plain error below.
    if (requestType == fbs::networking::socket::room::ConnectRoomRequest::GetFullyQualifiedName() ||
        requestType == fbs::networking::socket::world::ConnectWorldRequest::GetFullyQualifiedName()) {
      if (denied->requires_admin_override()) return std::make_exception_ptr(RequiresAdminOverrideException(message));
      if (denied->requires_password()) return std::make_exception_ptr(RequiresPasswordException(message));
    }
  }
  if (error.rich_error()) return std::make_exception_ptr(RichErrorException(error));
  return std::make_exception_ptr(ServerErrorException(requestType, message));
}

}  // namespace Vaziza
