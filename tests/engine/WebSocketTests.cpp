/*
 * Connects WebSocketStream clients to two kinds of peer and checks what each attempt ends in. A
 * Server runs coroutine handlers that own the accepted stream, while a RawPeer sends prepared
 * bytes and then closes or stays. Tests drive a client task by awaiting it on the shared frames,
 * and ErrorOf turns a thrown WebSocketFailure into a code that can be compared. Close only starts
 * the farewell, so the tests go on to receive, drop the stream or run frames to see how it ends.
 */
#include <openssl/evp.h>
#include <openssl/sha.h>

#include "engine/RawPeer.h"
#include "engine/net/Server.h"

namespace Vaziza::Engine {

namespace {

using State = WebSocketStream::State;
using Type = WebSocketMessage::Type;
using Then = RawPeer::Then;

struct WebSocketTest : testing::Test {
  // Members are destroyed from the last to the first, so the socket goes before the server, and
  // the frames go last.
  Frames frames;
  Server server;
  WebSocketStream socket{{.largestMessage = 100000, .closeTimeout = 0.05, .authorities = {}}};

  // Catches WebSocketFailure alone; another exception passes through and fails the test.
  WebSocketError ErrorOf(Task<> task, double secondsEach = 0) {
    try {
      Await(frames, std::move(task), secondsEach);
    } catch (const WebSocketFailure& failure) {
      return failure.code;
    }
    return WebSocketError::Success;
  }
  Task<> ReceiveOne() { co_await socket.Receive(); }
};

// What a right server answers, for peers that go wrong afterwards.
std::string Welcome(const std::string& request) {
  auto begin = request.find("Sec-WebSocket-Key: ") + 19;
  auto key = request.substr(begin, request.find("\r\n", begin) - begin) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  // A SHA-1 digest of 20 bytes becomes 28 Base64 characters, and EVP_EncodeBlock adds a zero byte,
  // so 29 of the 32 are used. The string built from accept below relies on that zero.
  unsigned char digest[SHA_DIGEST_LENGTH], accept[32];
  SHA1(reinterpret_cast<const unsigned char*>(key.data()), key.size(), digest);
  EVP_EncodeBlock(accept, digest, sizeof(digest));
  return "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
         std::string(reinterpret_cast<char*>(accept)) + "\r\n\r\n";
}

}  // namespace

TEST_F(WebSocketTest, ExchangesWholeMessagesInOrderAndCloses) {
  server.RouteSocket("/echo", [](WebSocketStream peer, ServerRequest request) -> Task<> {
    // Sending back the query and a header shows that both came through the handshake.
    co_await peer.Send(request.query + " " + std::string(FindHeader(request.headers, "accept-encoding")));
    while (true) {
      auto message = co_await peer.Receive();
      if (message.type == Type::Close) co_return;
      co_await peer.Send(std::move(message.bytes));
    }
  });
  Await(frames, socket.Connect(server.Address("/echo?token=1", "ws"), {{"Accept-Encoding", "gzip"}}));
  EXPECT_EQ(socket.GetState(), State::Open);
  EXPECT_EQ(Await(frames, socket.Receive()).bytes, "token=1 gzip");
  // None of these sends is awaited and each task is dropped at once, yet all must arrive whole and
  // in order. Sizes go from an empty message to 19000 bytes, below the largestMessage of 100000.
  for (int i = 0; i < 20; ++i) auto sending = socket.Send(std::string(i * 1000, static_cast<char>('a' + i)));
  for (int i = 0; i < 20; ++i) {
    auto message = Await(frames, socket.Receive());
    EXPECT_EQ(message.type, Type::Binary);
    EXPECT_TRUE(message.bytes == std::string(i * 1000, static_cast<char>('a' + i))) << i;
  }
  socket.Close();
  EXPECT_EQ(Await(frames, socket.Receive()).type, Type::Close);
  EXPECT_EQ(socket.GetState(), State::Closed);
  EXPECT_EQ(ErrorOf(socket.Send("late")), WebSocketError::InvalidState);
}

TEST_F(WebSocketTest, TellsWhyThePeerClosed) {
  server.RouteSocket("/", [](WebSocketStream peer, ServerRequest) -> Task<> {
    peer.Close(4000, "no room");
    // Keeps the coroutine, and with it the stream it owns, until the client has reacted to the
    // farewell.
    co_await peer.Receive();
  });
  Await(frames, socket.Connect(server.Address("/", "ws")));
  auto message = Await(frames, socket.Receive());
  EXPECT_EQ(message.closeStatus, 4000);
  EXPECT_EQ(message.bytes, "no room");
}

TEST_F(WebSocketTest, SaysGoodbyeEvenIfItIsDroppedAtOnce) {
  std::atomic<int> status = 0;
  server.RouteSocket("/", [&](WebSocketStream peer, ServerRequest) -> Task<> {
    status = (co_await peer.Receive()).closeStatus;
  });
  {
    WebSocketStream brief;
    Await(frames, brief.Connect(server.Address("/", "ws")));
    // The block ends right here, so the stream is destroyed without having received the peer's
    // answer. The farewell must get out all the same, with 1000, the status for a normal end.
    brief.Close();
  }
  EXPECT_TRUE(frames.RunUntil([&] { return status == 1000; }));
}

TEST_F(WebSocketTest, BadPeersEndInATypedError) {
  // "welcome" is replaced by a valid handshake, and what follows are raw frames. \x82\x05
  // announces five binary bytes but two come, \x83 has a reserved opcode, and \x82\x7f is followed
  // by an eight-byte length of 2^40. That last one holds zero bytes, so its string needs the
  // explicit size: 7 + 2 + 8 = 17.
  struct {
    const char* what;
    std::string answer;
    Then then;
    // What Connect must end in, and then the first Receive, which is tried only if connecting
    // succeeds.
    WebSocketError connecting, receiving = WebSocketError::Success;
  } cases[] = {
      {"refuses", "HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n", Then::Closes, WebSocketError::NotAWebSocket},
      {"is something else", "220 mail.example.com ESMTP\r\n\r\n", Then::Closes, WebSocketError::NotAWebSocket},
      {"accepts another key",
       "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
       "Sec-WebSocket-Accept: AAAAAAAAAAAAAAAAAAAAAAAAAAA=\r\n\r\n",
       Then::Stays, WebSocketError::HeaderError},
      {"vanishes at once", "", Then::Closes, WebSocketError::ConnectionClosedPrematurely},
      {"says nothing", "", Then::Stays, WebSocketError::NativeError},
      {"vanishes", "welcome", Then::Closes, WebSocketError::Success, WebSocketError::ConnectionClosedPrematurely},
      {"vanishes in a message", "welcome\x82\x05he", Then::Closes, WebSocketError::Success,
       WebSocketError::ConnectionClosedPrematurely},
      {"breaks the protocol", "welcome\x83\x01x", Then::Stays, WebSocketError::Success, WebSocketError::Faulted},
      {"announces too much", std::string("welcome\x82\x7f\0\0\1\0\0\0\0\0", 17), Then::Stays, WebSocketError::Success,
       WebSocketError::Faulted},
  };
  for (auto& each : cases) {
    SCOPED_TRACE(each.what);
    RawPeer peer(
        [&](auto& request) {
          return each.answer.starts_with("welcome") ? Welcome(request) + each.answer.substr(7) : each.answer;
        },
        each.then);
    // The case before left the socket Aborted, so each one starts with a new stream.
    socket = WebSocketStream({.largestMessage = 100000, .closeTimeout = 0.05, .authorities = {}});

    // Where nothing is ever answered only passing time can end the attempt, so this case hands 1
    // to Await instead of 0.
    bool stalls = each.connecting == WebSocketError::NativeError;
    EXPECT_EQ(ErrorOf(socket.Connect(peer.Address("ws")), stalls ? 1 : 0), each.connecting);
    if (each.connecting == WebSocketError::Success) EXPECT_EQ(ErrorOf(ReceiveOne()), each.receiving);
    EXPECT_EQ(socket.GetState(), State::Aborted);
  }
  // The scheme alone rules this out, so nobody has to listen at that address.
  EXPECT_EQ(ErrorOf(WebSocketStream().Connect("http://localhost/")), WebSocketError::UnsupportedProtocol);
}

TEST_F(WebSocketTest, APeerThatNeverClosesIsLeft) {
  RawPeer silent(Welcome, Then::Stays);
  Await(frames, socket.Connect(silent.Address("ws")));
  socket.Close();
  EXPECT_NE(ErrorOf(ReceiveOne()), WebSocketError::Success);
  // A close frame with two bytes of payload, 0x03e8 = 1000. This peer says goodbye properly but
  // then keeps the connection open.
  RawPeer lingering([](auto& request) { return Welcome(request) + std::string("\x88\x02\x03\xe8", 4); }, Then::Stays);
  WebSocketStream other({.closeTimeout = 0.05, .authorities = {}});
  Await(frames, other.Connect(lingering.Address("ws")));
  EXPECT_EQ(Await(frames, other.Receive()).closeStatus, 1000);

  // One that reads nothing: the farewell waits behind a message that never gets through.
  WebSocketStream stuck({.closeTimeout = 0.05, .authorities = {}});
  Await(frames, stuck.Connect(silent.Address("ws")));
  // 32 MiB is meant to be more than the connection takes in while nobody reads.
  auto sending = stuck.Send(std::string(32 << 20, 'x'));
  frames.Run();
  stuck.Close();
  EXPECT_TRUE(frames.RunUntil([&] {
    // The clock is moved by hand, 0.01 at a time, so the closeTimeout of 0.05 is over after about
    // five rounds.
    frames.clock.Advance(0.01);
    return sending.IsDone();
  }));
  EXPECT_NE(ErrorOf(std::move(sending)), WebSocketError::Success);
}

TEST_F(WebSocketTest, AFarewellMayBeAnsweredAtTheLastMoment) {
  server.RouteSocket("/", [](WebSocketStream peer, ServerRequest) -> Task<> { co_await peer.Receive(); });
  for (int i = 0; i < 200; ++i) {
    // The timeouts grow from 0 to just under a millisecond in steps of 5 microseconds, so that the
    // answer and the timeout meet in varying order. Either may win, but the socket must not be
    // left in CloseSent.
    socket = WebSocketStream({.closeTimeout = i * 5e-6, .authorities = {}});
    Await(frames, socket.Connect(server.Address("/", "ws")));
    socket.Close();
    ErrorOf(ReceiveOne());  // or none: it ends with the farewell
    EXPECT_NE(socket.GetState(), State::CloseSent);
  }
}

TEST_F(WebSocketTest, ConnectingCanBeStopped) {
  RawPeer silent([](auto&) { return ""; }, Then::Stays);
  std::stop_source stop;
  auto connecting = socket.Connect(silent.Address("ws"), {}, stop.get_token());
  // Gets the attempt under way, so that the stop meets a handshake still waiting for its answer.
  frames.Run();
  stop.request_stop();
  EXPECT_THROW(Await(frames, std::move(connecting)), OperationCancelled);
}

TEST_F(WebSocketTest, ChecksCertificates) {
  TestCertificate certificate;
  // The message "ok" directly follows the handshake, so it may arrive before anyone receives.
  RawPeer peer([](auto& request) { return Welcome(request) + "\x82\x02ok"; }, Then::Stays, &certificate);
  EXPECT_EQ(ErrorOf(socket.Connect(peer.Address("wss"))), WebSocketError::NativeError);
  // The same peer is accepted once its certificate is among the authorities.
  WebSocketStream trusting({.closeTimeout = 0.05, .authorities = certificate.file});
  Await(frames, trusting.Connect(peer.Address("wss")));
  EXPECT_EQ(Await(frames, trusting.Receive()).bytes, "ok");
}

}  // namespace Vaziza::Engine
