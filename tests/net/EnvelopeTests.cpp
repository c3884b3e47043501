/*
 * Builds messages as client and server would and reads them back through the envelope code. A
 * frame is a buffer within a buffer: the outer one names service and id, and its payload holds the
 * content with a tag and a table. Send checks the way out and Receive the way in, down to the
 * signal that Dispatch raises. The remaining tests cover unknown, damaged and incomplete messages,
 * which have to end in a WireError or be passed over.
 */
#include "net/Envelope.h"

namespace Vaziza {

namespace socket = fbs::networking::socket;
using flatbuffers::Offset;

namespace {

// Writes a table with no field set. Tables with required fields cannot be made this way and need a
// write function of their own.
template <class T>
Offset<T> Empty(WireBuilder& builder) {
  return typename T::Builder(builder).Finish();
}

// Sends a request and reads it as a server would.
template <class T, class Service = ServiceOf<T>>
Received<T> Send(int type, int tag, Offset<T> (*write)(WireBuilder& builder) = Empty<T>) {
  WireBuilder builder;
  auto table = write(builder);
  // The builder is given up here, so table must not be used afterwards.
  auto request = WriteRequest<T, Service>(std::move(builder), table, "id");
  auto message = ReadBuffer<socket::ClientMessage>(request.Payload);
  EXPECT_EQ(message->id()->str(), "id");
  EXPECT_EQ(int(message->type()), type) << T::GetFullyQualifiedName();
  auto content = ReadBuffer<typename Service::Content>(message->payload());
  EXPECT_EQ(int(content->content_type()), tag) << T::GetFullyQualifiedName();
  // Passes the content along with the pointer into it, so callers can read the table after the
  // local message has gone.
  return Received<T>(content, content->template content_as<T>());
}

// The content is finished first and then copied as plain bytes into a second builder. The id
// "request" and the sequence 7 are fixed, and Receive looks for them.
template <class Root>
std::string ServerFrame(socket::ServerServiceType type, WireBuilder content, Offset<Root> root) {
  auto bytes = std::move(content).Finish(root);
  WireBuilder builder;
  auto payload = builder.Bytes(bytes);
  auto message = socket::CreateServerMessage(builder, builder.Text("request"), type, payload, 7);
  return std::move(builder).Finish(message);
}

// What a server would send.
template <class T>
std::string ServerFrame(Offset<T> (*write)(WireBuilder& builder) = Empty<T>) {
  using Service = SourceOf<T>;
  WireBuilder builder;
  auto table = write(builder);
  typename Service::Content::Builder content(builder);
  // A union takes two fields, the table and the tag that tells its type; a reader needs both.
  content.add_content(table.Union());
  content.add_content_type(Service::template tag<T>);
  auto root = content.Finish();
  return ServerFrame(Service::type, std::move(builder), root);
}

// Checks the numbers in the envelope first, then that Dispatch brings the content to a listener
// for exactly this type.
template <class T>
Received<T> Receive(int type, int tag, Offset<T> (*write)(WireBuilder& builder) = Empty<T>) {
  auto message = ReadMessage(ServerFrame<T>(write));
  EXPECT_EQ(int(message.Type), type) << T::GetFullyQualifiedName();
  EXPECT_EQ(int(message.Tag), tag) << T::GetFullyQualifiedName();
  EXPECT_EQ(message.Sequence, 7u);
  Received<T> content;
  // Writes into locals, which works because Dispatch calls its listeners before it returns;
  // content is checked right after.
  auto listening = Signal::AddListener<ServerMessage<T>>([&](const ServerMessage<T>& signal) {
    EXPECT_EQ(signal.Id, "request");
    content = signal.Content;
  });
  Dispatch(message);
  EXPECT_TRUE(content) << T::GetFullyQualifiedName();
  return content;
}

// Gives the message of a WireError, or an empty text if the frame was read and dispatched without
// one. Other exceptions pass through and fail the test.
std::string ErrorOf(const std::string& frame) {
  try {
    Dispatch(ReadMessage(frame));
    return "";
  } catch (const WireError& error) {
    return error.Message();
  }
}

// True if a client service can be found from the message type alone. Where it is false, the
// service has to be named by the caller.
template <class T>
concept HasService = requires { typename ServiceOf<T>; };

static_assert(!HasService<socket::room::LeaveCurrentRoomEvent>);  // two services carry it
static_assert(!HasService<socket::feed::GetTimelineResponse>);    // the server's
static_assert(Answers<socket::feed::RespondToFollowRequestRequest, socket::feed::RespondToFollowRequestResponse>);
static_assert(Answers<socket::room::iso::SearchRoomsRequestV3, socket::room::iso::SearchRoomsResponseV3>);
// Versions need not be equal: here a V2 request goes with a response that has no version, while
// the V3 search below does not go with the V2 response.
static_assert(Answers<socket::feed::CreatePostRequestV2, socket::feed::CreatePostResponse>);
static_assert(!Answers<socket::room::iso::SearchRoomsRequestV3, socket::room::iso::SearchRoomsResponseV2>);
// Equal names in different namespaces do not make a pair.
static_assert(!Answers<socket::room::GetBannedUsersRequest, socket::world::GetBannedUsersResponse>);

}  // namespace

// The first number is the service and the second the tag, as they stand on the wire. They are
// written out, so a schema that renumbers one fails here.
TEST(Envelope, EveryServiceTakesItsRequests) {
  auto user = Send<socket::user::GetUserProfileRequest>(2, 1, [](WireBuilder& builder) {
    return socket::user::CreateGetUserProfileRequest(builder, builder.Text(std::nullopt), builder.Text(""));
  });
  // A text of nullopt leaves its field out, which the reader sees as null and can tell from a text
  // that was set.
  EXPECT_FALSE(user->user_id());
  EXPECT_EQ(user->username()->str(), "");
  Send<socket::system::SetSessionInfoEvent>(3, 1);
  Send<socket::feed::NotInterestedInPostRequest>(4, 43, [](WireBuilder& builder) {
    return socket::feed::CreateNotInterestedInPostRequest(builder, builder.Text("post"));
  });
  Send<socket::inbox::GetGiftsRequestV2>(5, 20);
  Send<socket::KeepAliveEvent>(7, 3);
  Send<socket::world::LeaveRoomRequest>(7, 30);
  Send<socket::room::iso::GetRoomListRequest>(8, 11);
  Send<socket::shop::GetGiftPageRequest>(12, 81);
  Send<socket::crew::QuitCrewRequest>(13, 8);
  Send<socket::events::ootd::CheckOOTDRequest>(14, 107);
  Send<socket::world::GetWorldsRequest>(15, 21);

  // Captures nothing, as it has to convert to the plain function pointer that Send takes.
  auto leave = [](WireBuilder& builder) {
    return socket::room::CreateLeaveCurrentRoomEvent(builder, builder.Text("room"));
  };
  // This event belongs to two services, so each call names its own, and the same table gets tag 2
  // in one and 5 in the other.
  Send<socket::room::LeaveCurrentRoomEvent, Services::ToRoom>(7, 2, leave);
  Send<socket::room::LeaveCurrentRoomEvent, Services::ToIsoRoom>(8, 5, leave);
}

// Servers number their services apart from clients: feed goes out as 4 and comes in as 5, the
// world's LeaveRoom goes out as 7 and is answered as 10.
TEST(Envelope, EveryServiceBringsItsMessages) {
  WireBuilder builder;
  // An error has no content with a tag around it; its table is itself the root of the payload.
  auto table = fbs::networking::CreateErrorResponse(builder, builder.Text("No"), true);
  auto message = ReadMessage(ServerFrame(socket::ServerServiceType::Error, std::move(builder), table));
  EXPECT_TRUE(message.As<fbs::networking::ErrorResponse>()->logout());

  auto token = Receive<socket::user::CreateWebLoginTokenResponse>(3, 57, [](WireBuilder& builder) {
    return socket::user::CreateCreateWebLoginTokenResponse(builder, builder.Text("secret"));
  });
  EXPECT_EQ(token->token()->str(), "secret");
  Receive<socket::system::ConnectionInfoEvent>(4, 4);
  Receive<socket::feed::GetPostsWithItemResponse>(5, 44);
  Receive<socket::inbox::ProcessQueuedRewardsResponse>(6, 50);
  Receive<socket::notification::SpamDetectedEventV2>(7, 9);
  Receive<socket::room::VWChatEvent>(8, 5, [](WireBuilder& builder) {
    return socket::room::CreateVWChatEvent(builder, builder.Text("Hi"), builder.Text("room"), builder.Text("ben"));
  });
  Receive<socket::world::LeaveRoomResponse>(10, 38);
  Receive<socket::shop::GetShopOfferDetailsResponse>(13, 95);
  Receive<socket::crew::CrewUpdatedEvent>(14, 15);
  Receive<socket::events::style::GetContestantsResponse>(15, 11);
  Receive<socket::world::GetWorldsResponse>(16, 31);
}

TEST(Envelope, UnknownMessagesAreNamed) {
  // Sets a tag but no table. Tag 0 is therefore named NONE, 200 has no name and shows its number,
  // and 1 is known but reported as empty.
  auto frame = [](int type, int tag) {
    WireBuilder builder;
    auto root = CreateServerContent(builder, socket::notification::AnyServerContent(tag));
    return ServerFrame(socket::ServerServiceType(type), std::move(builder), root);
  };
  EXPECT_EQ(ErrorOf(frame(7, 0)), "Server message 'Notification.NONE` not handled");
  EXPECT_EQ(ErrorOf(frame(7, 200)), "Server message 'Notification.200` not handled");
  EXPECT_EQ(ErrorOf(frame(7, 1)), "LocationChangeEvent is empty");
  // Messages of these services are passed over without an error, even for numbers beyond the last
  // known service.
  for (int unread : {1, 9, 11, 12, 17, 255}) EXPECT_EQ(ErrorOf(frame(unread, 1)), "");
}

TEST(Envelope, DamagedMessagesAreRefused) {
  auto frame = ServerFrame<socket::feed::TranslateContentResponse>([](WireBuilder& builder) {
    return socket::feed::CreateTranslateContentResponse(builder, builder.Text("text"));
  });
  EXPECT_EQ(ErrorOf(frame), "");
  // A frame cut at whatever length must raise an error, from no bytes at all to one byte short.
  for (size_t size = 0; size < frame.size(); ++size) {
    EXPECT_NE(ErrorOf({frame.begin(), frame.begin() + size}), "") << size;
  }
  // Whatever a wrong byte does to an offset, nothing outside of the message is read.
  for (size_t at = 0; at < frame.size(); ++at) {
    // Flips bit 0, bit 2, the top bit or all bits of one byte, so offsets and lengths move by
    // small and large steps in both directions.
    for (int change : {1, 4, 0x80, 0xff}) {
      auto damaged = frame;
      damaged[at] ^= change;
      try {
        // Either outcome is fine, a WireError or a readable message, since a changed byte may lie
        // in the text itself. A text as long as the frame would mean that a damaged length was
        // believed.
        auto content = ReadMessage(damaged).As<socket::feed::TranslateContentResponse>();
        if (content && content->content()) EXPECT_LT(content->content()->str().size(), frame.size());
      } catch (const WireError&) {
      }
    }
  }
}

TEST(Envelope, BuffersInsideOthersAreChecked) {
  auto session = [](size_t cut) {
    WireBuilder inner;
    auto metadata = fbs::user::CreateUserSessionMetadata(inner);
    auto bytes = std::move(inner).Finish(metadata);
    // Cuts the inner buffer before it is wrapped. The outer message stays well formed, so the
    // damage shows only if the inner bytes are checked as a buffer too.
    bytes.resize(bytes.size() - cut);
    WireBuilder builder;
    auto user = builder.Bytes(bytes);
    socket::system::SessionMetadataEventBuilder event(builder);
    event.add_user_session_metadata(user);
    auto table = event.Finish();
    auto root = CreateServerContent(builder, socket::system::AnyServerContent::SessionMetadataEvent, table.Union());
    return ServerFrame(socket::ServerServiceType::System, std::move(builder), root);
  };
  EXPECT_EQ(ErrorOf(session(0)), "");
  // Four bytes off the end are enough for the whole message to be refused.
  EXPECT_NE(ErrorOf(session(4)), "");
}

TEST(WireBuilder, MissingRequiredFieldIsAnError) {
  // Keeps the address alone, to compare it once the WireBuilder that gave it has gone.
  flatbuffers::FlatBufferBuilder* first;
  {
    WireBuilder builder;
    first = builder.operator->();
    try {
      // The required id is left out, which has to end in an error that names the table, not in a
      // half-written message.
      socket::feed::CreateGetPostRequest(builder, builder.Text(std::nullopt));
      ADD_FAILURE() << "no error";
    } catch (const WireError& error) {
      EXPECT_NE(error.Message().find("GetPostRequest"), error.Message().npos) << error.Message();
    }
  }
  {
    WireBuilder builder;  // servers may leave its id out, the client may not
    EXPECT_THROW(fbs::furniture::CreateFurnitureEntity(builder), WireError);
  }
  // The next one gets the same builder, and nothing is left of the first message.
  EXPECT_EQ(WireBuilder().operator->(), first);
  // A whole request written and read back after two that failed midway shows that the shared
  // builder was reset.
  Send<socket::inbox::GetGiftsRequestV2>(5, 20);
}

}  // namespace Vaziza
