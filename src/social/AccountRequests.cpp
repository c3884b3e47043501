#include "social/AccountRequests.h"

#include "analytics/IAnalyticsManager.h"
#include "device/Settings.h"
#include "net/HttpManager.h"
#include "net/ISession.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

using namespace fbs::networking::socket::user::pin;
using fbs::networking::socket::user::pin::AuthPinResponseCodeType;

namespace {

template <class Response, class Request>
Task<Received<Response>> Send(std::string pin,
                              flatbuffers::Offset<Request> (*create)(flatbuffers::FlatBufferBuilder&,
                                                                     flatbuffers::Offset<flatbuffers::String>)) {
  WireBuilder builder;
  auto request = create(builder, builder.Text(pin));
  co_return co_await Module::Get<ISession>().Send<Response>(std::move(builder), request);
}

void SetPinEnabled(bool enabled) {
  Settings::ShowEnablePinWarning = !enabled;
  Settings::PinEnabled = enabled;
}

}  // namespace

Task<bool> EnablePinLockAsync(std::string pin) {
  co_await Send<EnablePinResponse>(std::move(pin), CreateEnablePinRequest);
  SetPinEnabled(true);
  co_return true;
}

Task<bool> DisablePinLockAsync(std::string pin) {
  auto answer = co_await Send<DisablePinResponse>(std::move(pin), CreateDisablePinRequest);
  if (answer->response_code() != AuthPinResponseCodeType::Success) co_return false;
  SetPinEnabled(false);
  co_return true;
}

Task<bool> AuthPinAsync(std::string pin) {
  auto answer = co_await Send<AuthPinResponse>(std::move(pin), CreateAuthPinRequest);
  co_return answer->response_code() == AuthPinResponseCodeType::Success;
}

Task<bool> DisableLostPinAsync() {
  WireBuilder builder;
  auto request = CreateDisableLostPinRequest(builder);
  co_await Module::Get<ISession>().Send<DisableLostPinResponse>(std::move(builder), request);
  co_return true;
}

Task<bool> LogoutUserAsync(std::string vendorId) {
  using namespace fbs::networking::http;
  try {
    WireBuilder builder;
    auto request = CreateLogoutRequest(builder, builder.Text(Settings::LoginUserId.Get().value_or("")),
                                       builder.Text(vendorId));
    co_await HttpManager::SendAsync(std::move(builder), HTTPRequestContent::LogoutRequest, request.Union());
  } catch (const HttpException&) {
  } catch (const ConnectionErrorException&) {
  }
  if (auto* analytics = Module::TryGet<IAnalyticsManager>()) analytics->Logout();
  co_return true;
}

}  // namespace Vaziza
