#pragma once
#include "net/WireReader.h"

namespace Vaziza {

namespace Engine {
struct HttpRequest;
}

struct HttpResponse {
  std::string Payload;
  int ResponseCode = 0;  // 200 to 299

  Received<fbs::networking::http::HTTPResponse> UnpackFlatBuffer() const;
};

// What is asked of the servers outside a session: signing in, creating an account, a few look-ups.
//
//   WireBuilder builder;
//   auto request = http::CreateCheckUsernameRequest(builder, builder.Text(name));
//   auto answer = co_await HttpManager::Send<http::CheckUsernameResponse>(std::move(builder), request);
//
// It fails with ConnectionErrorException if there is no connection, with HttpException if the status says no, and with
// what ErrorResponseToException makes of an error of the server.
class HttpManager {
  template <class T>
  static constexpr auto requestTag = fbs::networking::http::HTTPRequestContentTraits<T>::enum_value;
  template <class T>
  static constexpr auto responseTag = fbs::networking::http::HTTPResponseContentTraits<T>::enum_value;

 public:
  using HTTPRequestContent = fbs::networking::http::HTTPRequestContent;

  template <class Response, class Request>
    requires(int(responseTag<Response>) == int(requestTag<Request>) + 1)
  static Task<Received<Response>> Send(WireBuilder builder, flatbuffers::Offset<Request> request) {
    auto answer = (co_await SendAsync(std::move(builder), requestTag<Request>, request.Union())).UnpackFlatBuffer();
    CheckContent(*answer, responseTag<Response>, Request::GetFullyQualifiedName());
    co_return Received<Response>(answer, static_cast<const Response*>(answer->content()));
  }

  // The answer as it came.
  static Task<HttpResponse> SendAsync(WireBuilder builder, HTTPRequestContent type, flatbuffers::Offset<void> content);
  static Task<HttpResponse> PostAsync(std::string body);  // an HTTPRequest that is finished
  // Any request, with the same errors.
  static Task<HttpResponse> SendWebRequestAsync(Engine::HttpRequest request);
  // Sends a file with PUT, from the disk as it goes, to an address that a server gave for it. The progress is told once
  // a frame, from 0 to 1.
  static Task<> SendFileAsync(std::string address, std::string path, std::function<void(float)> progress = nullptr);

 private:
  static void CheckContent(const fbs::networking::http::HTTPResponse& answer,
                           fbs::networking::http::HTTPResponseContent expected, const char* requestType);
};

}  // namespace Vaziza
