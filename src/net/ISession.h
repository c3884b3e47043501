#pragma once
#include "net/Envelope.h"

namespace Vaziza {

// The connection to the servers, for all who send. What is sent while there is none waits for the next one, unless the
// session ends before or another user signs in.
//
//   WireBuilder builder;
//   auto request = feed::CreateGetPostRequest(builder, builder.Text(postId));
//   auto answer = co_await _session->Send<feed::GetPostResponse>(std::move(builder), request);
//
// A request that the server refuses throws one of the errors in net/NetworkExceptions.h. NoAnswerException means that it
// was perhaps carried out, also where the connection was lost for good meanwhile; users are told of it if nobody takes
// it. What ends with any other end of the session, or with a cancelled context, is an AsyncCancelException.
class ISession {
  template <class T>
  using Offset = flatbuffers::Offset<T>;

 public:
  virtual ~ISession() = default;

  template <class Response, class Request, class Service = ServiceOf<Request>>
    requires Answers<Request, Response>
  Task<Received<Response>> Send(WireBuilder builder, Offset<Request> request) {
    auto message = WriteRequest<Request, Service>(std::move(builder), request, NewMessageId());
    auto answer = co_await RequestAsync(std::move(message), ExpectedAnswer::Make<Request, Response>());
    co_return std::static_pointer_cast<const Response>(std::move(answer));
  }
  // A message that has no answer; done once it is handed to the socket.
  template <class Event, class Service = ServiceOf<Event>>
  Task<> Send(WireBuilder builder, Offset<Event> event) {
    return SendAsync(WriteRequest<Event, Service>(std::move(builder), event, NewMessageId()));
  }
  // The same, but only if there is a connection now. Nobody hears whether it went out.
  template <class Event, class Service = ServiceOf<Event>>
  void Post(WireBuilder builder, Offset<Event> event) {
    if (IsConnected()) (void)Send<Event, Service>(std::move(builder), event);
  }

  virtual bool IsConnected() const = 0;  // or connecting

  // Which message answers a request, and the request's name for the errors.
  struct ExpectedAnswer {
    std::string_view RequestType;
    fbs::networking::socket::ServerServiceType Service;
    uint8_t Tag;

    template <class Request, class Response>
    static constexpr ExpectedAnswer Make() {
      using Service = SourceOf<Response>;
      return {Request::GetFullyQualifiedName(), Service::type, uint8_t(Service::template tag<Response>)};
    }
  };
  virtual Task<Received<void>> RequestAsync(ClientRequest request, ExpectedAnswer answer) = 0;
  virtual Task<> SendAsync(ClientRequest request) = 0;

 private:
  static std::string NewMessageId();
};

}  // namespace Vaziza
