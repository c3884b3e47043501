#pragma once
#include "net/Services.h"
#include "net/WireReader.h"

namespace Vaziza {

// A message for the socket, as it goes out. The server's answer bears the same id.
struct ClientRequest {
  std::string Id;
  fbs::networking::socket::ClientServiceType ClientServiceType;
  std::string Payload;
};

ClientRequest WriteEnvelope(fbs::networking::socket::ClientServiceType service, std::string_view content,
                            std::string id);

template <class T, class Service = ServiceOf<T>>
  requires Carries<T, Service>
ClientRequest WriteRequest(WireBuilder builder, flatbuffers::Offset<T> request, std::string id) {
  auto content = CreateClientContent(builder, Service::template tag<T>, request.Union());
  return WriteEnvelope(Service::type, std::move(builder).Finish(content), std::move(id));
}

// A message of the server, checked and copied, so that it may travel to another thread.
struct ReceivedMessage {
  std::string Id;  // of the request that it answers
  fbs::networking::socket::ServerServiceType Type;
  uint32_t Sequence;
  std::string RoomId;      // the services of rooms name the instance that a message is about
  uint8_t Tag = 0;         // which message of its service it is; 0 if we read none of that service
  std::string_view Name;   // the same in words
  Received<void> Content;  // the table of that message
  std::string Error;       // why there is no content; thrown by Dispatch, in the message's turn

  template <class T>
  Received<T> As() const {  // none if it is another message
    using Service = SourceOf<T>;
    bool matches = Type == Service::type && Tag == uint8_t(Service::template tag<T>);
    return matches ? std::static_pointer_cast<const T>(Content) : nullptr;
  }
};

// Throws only if the envelope itself is broken.
ReceivedMessage ReadMessage(const std::string& frame);

// Gives the message to those who listen for its ServerMessage. Without any it is dropped.
void Dispatch(const ReceivedMessage& message);

using MessageDecoder = void (*)(const ReceivedMessage& message);
void SetDecoder(fbs::networking::socket::ServerServiceType type, uint8_t tag, MessageDecoder decoder);

// The signal that a message of the server becomes.
template <class T>
struct ServerMessage {
  std::string Id;
  Received<T> Content;

  static void OnListen() {
    using Service = SourceOf<T>;
    SetDecoder(Service::type, uint8_t(Service::template tag<T>), [](const ReceivedMessage& message) {
      Signal::Dispatch(ServerMessage{message.Id, message.As<T>()});
    });
  }
};

}  // namespace Vaziza
