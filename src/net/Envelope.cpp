/*
 * Packs requests into the client's envelope and unpacks the server's. ReadMessage checks a frame
 * and decodes its payload by service; Dispatch hands the result to the decoder that SetDecoder
 * entered for that service and tag. The table's entries are atomic, so one thread may enter a
 * decoder while another looks it up.
 */
#include "net/Envelope.h"

namespace Vaziza {

namespace socket = fbs::networking::socket;

namespace {

// By service and tag; listening for a message enters its decoder here.
std::atomic<MessageDecoder> s_decoders[int(socket::ServerServiceType::MAX) + 1][256];

template <class Root>
void ReadContent(ReceivedMessage& message, const flatbuffers::Vector<uint8_t>* payload) {
  auto root = ReadBuffer<Root>(payload);
  if constexpr (requires { root->content_type(); }) {
    auto tag = root->content_type();
    std::string_view name = EnumNameAnyServerContent(tag);
    if (tag == decltype(tag)::NONE || name.empty()) {
      throw WireError(fmt::format("Server message '{}.{}` not handled", EnumNameServerServiceType(message.Type),
                                  name.empty() ? std::to_string(int(tag)) : name));
    }
    if (!root->content()) throw WireError(fmt::format("{} is empty", name));
    if constexpr (requires { root->room_id(); }) message.RoomId = flatbuffers::GetString(root->room_id());
    message.Tag = uint8_t(tag);
    message.Name = name;
    message.Content = {root, root->content()};
  } else {
    // Such content has no union to name its kind, so it gets the tag 1; with 0 Dispatch would drop
    // the message.
    message.Tag = 1;
    message.Content = root;
  }
}

template <class... S>
void ReadContent(ReceivedMessage& message, const flatbuffers::Vector<uint8_t>* payload, Services::List<S...>) {
  ((S::type == message.Type ? ReadContent<typename S::Content>(message, payload) : void()), ...);
}

}  // namespace

ClientRequest WriteEnvelope(socket::ClientServiceType service, std::string_view content, std::string id) {
  WireBuilder builder;
  auto payload = builder.Bytes(content);
  auto message = CreateClientMessage(builder, builder.Text(id), service, payload);
  return {std::move(id), service, std::move(builder).Finish(message)};
}

ReceivedMessage ReadMessage(const std::string& frame) {
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(frame.data()), frame.size());
  if (!verifier.VerifyBuffer<socket::ServerMessage>()) throw WireError("Not a valid message of the server");
  auto* envelope = flatbuffers::GetRoot<socket::ServerMessage>(frame.data());
  ReceivedMessage message;
  message.Id = flatbuffers::GetString(envelope->id());
  message.Type = envelope->type();
  message.Sequence = envelope->sequence();
  // A payload that can't be read is noted in the message instead of thrown, so its id and sequence
  // still reach the caller; Dispatch throws it later. A broken envelope, above, throws at once.
  try {
    ReadContent(message, envelope->payload(), Services::Incoming());
  } catch (const WireError& error) {
    message.Error = error.Message();
  }
  return message;
}

void Dispatch(const ReceivedMessage& message) {
  if (!message.Error.empty()) throw WireError(message.Error);
  if (!message.Tag) return;
  // An empty entry means that no decoder was set for this kind, and the message is dropped.
  if (auto decoder = s_decoders[int(message.Type)][message.Tag].load()) decoder(message);
}

void SetDecoder(socket::ServerServiceType type, uint8_t tag, MessageDecoder decoder) {
  s_decoders[int(type)][tag] = decoder;
}

}  // namespace Vaziza
