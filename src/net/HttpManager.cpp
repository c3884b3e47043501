/*
 * Posts FlatBuffers requests to the current environment and turns the ways in which a transfer can
 * fail into a few exceptions. SendAsync wraps the content with the app's version and the login
 * token, PostAsync adds address and headers, and SendWebRequestAsync does the transfer.
 * SendFileAsync goes through that last step as well, so uploads fail with the same exceptions.
 */
#include "net/HttpManager.h"

#include "content/IFileManager.h"
#include "core/Async.h"
#include "device/AppInfo.h"
#include "device/Settings.h"
#include "engine/net/Http.h"
#include "net/CoreModule.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "net/Url.h"

namespace Vaziza {

namespace http = fbs::networking::http;

namespace {

// Needs an environment to be chosen first and throws otherwise. With the ArtTool feature the
// address ends in "installSource=releaseart", without it in "installSource=release".
std::string RequestAddress() {
  auto& environment = RemoteEnvironment::Current;
  if (!environment) throw Error("there is no remote environment");
  auto& app = AppInfo::Current();
  return fmt::format("{}?version={}&apiVersion={}&worldApiVersion={}&appId={}&installSource=release{}",
                     environment->HttpUrl(), EscapeUrl(app.Version), CoreModule::APIVersion,
                     CoreModule::WorldAPIVersion, app.ProductId, environment->HasFeature("ArtTool") ? "art" : "");
}

}  // namespace

// An empty body holds no table to read, so it gets an exception of its own before ReadBuffer sees
// it.
Received<http::HTTPResponse> HttpResponse::UnpackFlatBuffer() const {
  if (Payload.empty()) throw HttpException::EmptyPayload();
  return ReadBuffer<http::HTTPResponse>(Payload);
}

void HttpManager::CheckContent(const http::HTTPResponse& answer, http::HTTPResponseContent expected,
                               const char* requestType) {
  // The server's own error comes first: it would fail the type check below as well and surface as
  // a mere WireError, without its reason.
  if (auto* error = answer.content_as_networking_ErrorResponse()) {
    std::rethrow_exception(ErrorResponseToException(requestType, *error));
  }
  // Send casts the content to the response type right after this, so both the tag and the presence
  // of the table must be settled here.
  if (answer.content_type() != expected || !answer.content()) {
    throw WireError(
        fmt::format("{} was answered with {}", requestType, EnumNameHTTPResponseContent(answer.content_type())));
  }
}

Task<HttpResponse> HttpManager::SendAsync(WireBuilder builder, HTTPRequestContent type,
                                          flatbuffers::Offset<void> content) {
  // Both strings must be in the buffer before CreateHTTPRequest starts its table, since
  // FlatBuffers can't create a string inside an open table.
  auto version = builder.Text(AppInfo::Current().Version), token = builder.Text(Settings::LoginSessionToken.Get());
  return PostAsync(std::move(builder).Finish(CreateHTTPRequest(builder, type, content, version, token)));
}

Task<HttpResponse> HttpManager::PostAsync(std::string body) {
  Engine::HttpRequest request;
  request.address = RequestAddress();
  request.method = "POST";
  request.headers = {{"Content-Type", "application/flatbuffers"}, {"clientDeviceId", AppInfo::Current().VendorId}};
  request.body = std::move(body);
  request.timeout = 60;
  return SendWebRequestAsync(std::move(request));
}

Task<HttpResponse> HttpManager::SendWebRequestAsync(Engine::HttpRequest request) {
  auto context = AsyncContext::CurrentOrNone();
  int failed = 0;
  try {
    // Without a context the token is empty, and the request can't be cancelled.
    auto stop = context ? context->CancellationToken() : std::stop_token();
    auto answer = co_await Engine::HttpClient::Current().Send(std::move(request), std::move(stop));
    if (answer.status >= 200 && answer.status <= 299) co_return HttpResponse{std::move(answer.body), answer.status};
    failed = answer.status;
  } catch (const OperationCancelled&) {
    throw AsyncCancelException();
  } catch (const Engine::HttpError& error) {
    // Content is the one cause that keeps its status and ends as an HttpException, just as an
    // answer with status 404 does. Any other cause counts as a lost connection.
    if (error.cause != Engine::HttpError::Cause::Content) throw ConnectionErrorException();
    failed = error.status;
  }
  throw HttpException(failed);
}

Task<> HttpManager::SendFileAsync(std::string address, std::string path, std::function<void(float)> progress) {
  co_await Async::SwitchToMainThread();
  auto& files = Module::Get<IFileManager>();
  // At least 1, so that the progress of an empty file isn't a division by zero.
  auto size = static_cast<float>(std::max<int64_t>(files.GetFileSize(path), 1));
  Engine::HttpRequest request;
  request.address = std::move(address);
  request.headers = {{"Content-Type", ""}};  // the address was signed for exactly that
  request.file = files.GetFullPath(path);
  // Shared, because the request is moved away in the next statement while the loop below still
  // reads the counter.
  auto sent = request.sent = std::make_shared<std::atomic<uint64_t>>(0);
  auto sending = SendWebRequestAsync(std::move(request));
  while (progress && !sending.IsDone()) {
    progress(std::min(static_cast<float>(*sent) / size, 1.f));
    co_await NextPass();
  }
  // Rethrows a failure of the transfer, so the final 1 is told only after success. Without a
  // progress function the loop is skipped and the whole wait happens here.
  co_await std::move(sending);
  if (progress) progress(1);
}

}  // namespace Vaziza
