#pragma once

// Which service carries which message, and which answer belongs to which request. All of it follows from the schema: a
// new message needs no line here.
namespace Vaziza {

namespace Services {

namespace socket = fbs::networking::socket;
using socket::ClientServiceType;
using socket::ServerServiceType;

// One direction of a service: the number under which its messages travel, the root table of their payload, and the tags
// of the union in it.
template <auto type_, class Content_, template <class> class Traits>
struct Service {
  static constexpr auto type = type_;
  using Content = Content_;
  using Tag = std::remove_const_t<decltype(Traits<void>::enum_value)>;
  template <class T>
  static constexpr Tag tag = Traits<T>::enum_value;
};

// Two kinds of message have no union; their one table is the root of the payload.
template <auto type_, class Content_>
struct SoleMessage {
  static constexpr auto type = type_;
  using Content = Content_;
  enum class Tag : uint8_t { NONE, Message };
  template <class T>
  static constexpr Tag tag = std::is_same_v<T, Content> ? Tag::Message : Tag::NONE;
};

#define SERVICE(Name, schema)                                                                               \
  using To##Name = Service<ClientServiceType::Name, schema::ClientContent, schema::AnyClientContentTraits>; \
  using From##Name = Service<ServerServiceType::Name, schema::ServerContent, schema::AnyServerContentTraits>;
SERVICE(User, socket::user)
SERVICE(System, socket::system)
SERVICE(Feed, socket::feed)
SERVICE(Inbox, socket::inbox)
SERVICE(Room, socket::room)
SERVICE(IsoRoom, socket::room::iso)
SERVICE(Shop, socket::shop)
SERVICE(Crew, socket::crew)
SERVICE(Event, socket::events)
SERVICE(World, socket::world)
#undef SERVICE
using FromNotification = Service<ServerServiceType::Notification, socket::notification::ServerContent,
                                 socket::notification::AnyServerContentTraits>;
using FromErrors = SoleMessage<ServerServiceType::Error, fbs::networking::ErrorResponse>;
using FromKeepAlive = SoleMessage<ServerServiceType::KeepAlive, socket::KeepAliveEvent>;

template <class... S>
struct List {};
using Outgoing = List<ToUser, ToSystem, ToFeed, ToInbox, ToRoom, ToIsoRoom, ToShop, ToCrew, ToEvent, ToWorld>;
using Incoming = List<FromUser, FromSystem, FromFeed, FromInbox, FromRoom, FromIsoRoom, FromShop, FromCrew, FromEvent,
                      FromWorld, FromNotification, FromErrors, FromKeepAlive>;

}  // namespace Services

template <class T, class Service>
concept Carries = Service::template tag<T> != Service::Tag::NONE;

namespace Services {

template <class S>
struct Found {
  using Service = S;
};
template <class S>
struct Passed {};
template <class T, class Among>
struct Search;
template <class T, class... S>
struct Search<T, List<S...>> : std::conditional_t<Carries<T, S>, Found<S>, Passed<S>>... {};

consteval bool IsNamedAsAnswer(std::string_view request, std::string_view response) {
  constexpr std::string_view from = "Request", to = "Response";
  auto at = request.rfind(from);
  return at != request.npos && response.substr(0, at) == request.substr(0, at) && response.substr(at).starts_with(to) &&
         response.substr(at + to.size()) == request.substr(at + from.size());
}

}  // namespace Services

// Two services carry LeaveCurrentRoomEvent, so it has no ServiceOf: its sender names the service.
template <class T>
using ServiceOf = typename Services::Search<T, Services::Outgoing>::Service;
template <class T>
using SourceOf = typename Services::Search<T, Services::Incoming>::Service;

// An answer is named after its request. Awaiting anything else would only show as a time-out.
template <class Request, class Response>
inline constexpr bool Answers =
    Services::IsNamedAsAnswer(Request::GetFullyQualifiedName(), Response::GetFullyQualifiedName());
template <>
inline constexpr bool Answers<fbs::networking::socket::user::SetPasswordRequestV2,
                              fbs::networking::socket::user::SetPasswordResponse> = true;
template <>
inline constexpr bool Answers<fbs::networking::socket::feed::CreatePostRequestV2,
                              fbs::networking::socket::feed::CreatePostResponse> = true;
template <>
inline constexpr bool Answers<fbs::networking::socket::inbox::GetConversationsRequestV2,
                              fbs::networking::socket::inbox::GetConversationsResponse> = true;
template <>
inline constexpr bool Answers<fbs::networking::socket::inbox::GetGiftsRequestV2,
                              fbs::networking::socket::inbox::GetGiftsResponse> = true;
template <>
inline constexpr bool Answers<fbs::networking::socket::room::ConnectRoomRequest,
                              fbs::networking::socket::room::iso::ConnectRoomResponse> = true;

}  // namespace Vaziza
