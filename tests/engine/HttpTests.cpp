/*
 * Runs the HTTP client against a local server and against raw peers that answer with fixed bytes,
 * some of them broken. Requests are tasks: Await runs the frames until one has its answer or
 * throws. Any complete answer is a result whatever its status, while failures of the connection,
 * time or content arrive as HttpError with a cause, and stopping arrives as OperationCancelled.
 * Tests of files and streams also check what remains after a failure.
 */
#include "engine/RawPeer.h"
#include "engine/net/PrivateAddresses.h"
#include "engine/net/Server.h"
#include "support/TemporaryFolder.h"

namespace Vaziza::Engine {

namespace {

using Cause = HttpError::Cause;
using Then = RawPeer::Then;

HttpRequest Get(std::string address) {
  HttpRequest request;
  request.address = std::move(address);
  return request;
}

struct HttpTest : testing::Test {
  Frames frames;
  Server server;
  HttpClient client;
};

}  // namespace

TEST_F(HttpTest, SendsARequestAndTakesEveryStatusAsAnAnswer) {
  server.Route("/echo", [](const ServerRequest& request) {
    return MakeAnswer(201, request.method + " " + request.query + " " + request.body,
                      {{"X-Type", std::string(FindHeader(request.headers, "content-type"))},
                       {"X-Injected", std::string(FindHeader(request.headers, "evil"))}});
  });
  auto request = Get(server.Address("/echo?a=%20b"));
  request.method = "POST";
  // The line break must not start a header of its own: it is dropped, and the rest stays part of
  // the value.
  request.headers = {{"Content-Type", "application/flatbuffers\r\nEvil: yes"}};
  request.body = std::string("\0body", 5);
  auto answer = Await(frames, client.Send(request));
  EXPECT_EQ(answer.status, 201);
  // The length is given because the body starts with a zero byte: 4 + 1 + 6 + 1 + 5 = 17. The
  // query arrives as it was written, still encoded.
  EXPECT_EQ(answer.body, std::string("POST a=%20b \0body", 17));
  EXPECT_EQ(FindHeader(answer.headers, "x-type"), "application/flatbuffersEvil: yes");
  EXPECT_EQ(FindHeader(answer.headers, "x-injected"), "");
  EXPECT_EQ(Await(frames, client.Send(Get(server.Address("/nowhere")))).status, 404);
}

TEST_F(HttpTest, SendsNothingTwiceIfAConnectionEndsWithoutAnAnswer) {
  std::atomic<int> received = 0;
  server.Route("/greeting", [](auto&) { return MakeAnswer(200); });
  server.Route("/order", [&](auto&) {
    ++received;
    return MakeAnswer(0);  // none
  });
  // Leaves a connection open for reuse. A client that takes the end of a reused connection as a
  // reason to send again would deliver the order twice.
  Await(frames, client.Send(Get(server.Address("/greeting"))));  // there is a connection now
  auto request = Get(server.Address("/order"));
  request.method = "POST";
  EXPECT_THROW(Await(frames, client.Send(request)), HttpError);
  EXPECT_EQ(received, 1);
}

TEST_F(HttpTest, TakesAlongWhatItSendsWhereverItIsSent) {
  server.Route("/new", [](const ServerRequest& request) { return MakeAnswer(200, request.method + " " + request.body); });
  for (int status : {301, 302, 307, 308}) {
    // Replaces the route of the pass before; status is captured by reference, which holds because
    // the answer is awaited within the pass.
    server.Route("/old", [&](const ServerRequest&) { return MakeAnswer(status, "", {{"Location", "/new"}}); });
    auto request = Get(server.Address("/old"));
    request.method = "POST";
    request.body = "letter";
    // Many clients turn a POST into a GET after 301 or 302; here method and body stay for all
    // four.
    EXPECT_EQ(Await(frames, client.Send(request)).body, "POST letter") << status;
  }
}

TEST(PrivateAddresses, AreKnown) {
  for (auto* host : {"127.0.0.1", "localhost", "10.1.2.3", "172.31.0.1", "192.168.0.7", "169.254.169.254", "0.0.0.0",
                     "[::1]", "::", "fe80::1", "fd00::1", "::ffff:10.0.0.1", "64:ff9b::a00:1", "devbox"}) {
    EXPECT_TRUE(PrivateAddresses::ContainHost(host)) << host;
  }
  for (auto* host : {"vaziza.example", "8.8.8.8", "172.32.0.1", "192.169.0.1", "2001:4860::1", "::ffff:8.8.8.8"}) {
    EXPECT_FALSE(PrivateAddresses::ContainHost(host)) << host;
  }
}

TEST_F(HttpTest, StaysOutOfTheUsersOwnNetwork) {
  int asked = 0;
  server.Route("/", [&](auto&) { return ++asked, MakeAnswer(200); });
  PrivateAddresses::Refuse(true);
  // The switch holds for the whole program, so it must be turned back even when the test is
  // skipped.
  const Connection end([] { PrivateAddresses::Refuse(false); });
  if (!PrivateAddresses::AreRefused()) GTEST_SKIP() << "a proxy looks for addresses here";
  EXPECT_THROW(Await(frames, client.Send(Get(server.Address("/")))), HttpError);
  // Refusing must come before anything is sent, not after the answer.
  EXPECT_EQ(asked, 0);
}

TEST_F(HttpTest, GoesOnWhereItWasAwaited) {
  server.Route("/", [](auto&) { return MakeAnswer(200); });
  // The address is taken by value so that it lives in the coroutine; the client is only referred
  // to and must outlive the task.
  auto work = [](HttpClient& client, std::string address) -> Task<bool> {
    auto* place = Scheduler::Current();
    co_await client.Send(Get(address));
    co_return place == Scheduler::Current();
  };
  EXPECT_TRUE(Await(frames, work(client, server.Address("/"))));
}

TEST_F(HttpTest, StreamsWhatIsLongerThanItsBuffers) {
  std::string content;
  // 200,000 different numbers of six digits make 1,200,000 bytes, in which a lost or swapped piece
  // shows.
  for (int i = 0; i < 200000; ++i) content += fmt::format("{:06}", i);
  server.Route("/long", [&](auto&) { return MakeAnswer(200, content); });
  auto stream = Await(frames, client.Open(Get(server.Address("/long"))));
  EXPECT_EQ(stream.Head().contentLength, content.size());
  std::string received;
  while (true) {
    auto piece = Await(frames, stream.Read());
    // An empty piece marks the end of the body.
    if (piece.empty()) break;
    EXPECT_LE(piece.size(), HttpStream::PieceSize);
    received += piece;
  }
  // Compared inside EXPECT_TRUE so that a failure does not print both long texts.
  EXPECT_TRUE(received == content);
}

TEST_F(HttpTest, UnpacksWhatNobodyAskedToPack) {
  constexpr std::string_view packed(  // "hello", as gzip has it
      "\x1F\x8B\x08\0\0\0\0\0\x02\x03\xCB\x48\xCD\xC9\xC9\x07\0\x86\xA6\x10\x36\x05\0\0\0", 25);
  server.Route("/", [&](auto&) { return MakeAnswer(200, std::string(packed), {{"Content-Encoding", "gzip"}}); });
  EXPECT_EQ(Await(frames, client.Send(Get(server.Address("/")))).body, "hello");
}

TEST_F(HttpTest, OnlyAWholeAnswerReplacesAFile) {
  TemporaryFolder folder;
  auto file = folder.path / "below/file";
  server.Route("/file", [](const ServerRequest& request) {
    // Answers 304 without a body if the request names the version it already has.
    return FindHeader(request.headers, "if-none-match") == "\"1\"" ? MakeAnswer(304) : MakeAnswer(200, "first");
  });
  auto request = Get(server.Address("/file"));
  EXPECT_EQ(Await(frames, client.Download(request, file)).status, 200);
  EXPECT_EQ(ReadFile(file), "first");

  request.headers = {{"if-none-match", "\"1\""}};
  EXPECT_EQ(Await(frames, client.Download(request, file)).status, 304);
  EXPECT_EQ(Await(frames, client.Download(Get(server.Address("/nowhere")), file)).status, 404);
  // Promises 100 bytes and sends 10, so the download fails after its body has begun.
  RawPeer broken([](auto&) { return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf of it"; });
  EXPECT_THROW(Await(frames, client.Download(Get(broken.Address("http")), file)), HttpError);
  EXPECT_EQ(ReadFile(file), "first");
  // Counts the entries of the folder: a failed download must leave no partial file beside the old
  // one.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1);
}

TEST_F(HttpTest, BadPeersEndInATypedError) {
  struct {
    const char* what;
    std::string answer;
    Then then;
    Cause cause;
    // The status that had arrived before the failure, 0 if there was none; it is compared except
    // for timeouts.
    int status;
  } cases[] = {
      {"vanishes", "", Then::Closes, Cause::Connection, 0},
      {"sends garbage", "\x01\x02\x03 not HTTP at all\r\n\r\n", Then::Closes, Cause::Connection, 0},
      {"promises more than it sends", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nshort", Then::Closes,
       Cause::Connection, 200},
      {"sends a broken chunk", "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\nzz\r\n", Then::Stays,
       Cause::Connection, 200},
      {"says nothing", "", Then::Stays, Cause::Timeout, 0},
      {"stalls in the head", "HTTP/1.1 200 OK\r\nContent-", Then::Stays, Cause::Timeout, 0},
      {"stalls in the body", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nshort", Then::Stays, Cause::Timeout, 200},
      {"announces too much", "HTTP/1.1 200 OK\r\nContent-Length: 99999999999\r\n\r\n", Then::Stays, Cause::Content,
       200},
      {"sends too much", "HTTP/1.1 200 OK\r\n\r\n" + std::string(3000, 'x'), Then::Stays, Cause::Content, 200},
      {"has an endless head", "HTTP/1.1 200 OK\r\n" + [] {
         // 4,000 lines of 100 bytes make a head of 400,000 bytes.
         std::string lines;
         for (int i = 0; i < 4000; ++i) lines += "X-Line: " + std::string(90, 'x') + "\r\n";
         return lines;
       }(), Then::Stays, Cause::Content, 200},
      {"redirects to a file", "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n",
       Then::Closes, Cause::Content, 302},
      {"redirects for ever", "HTTP/1.1 302 Found\r\nLocation: /\r\nConnection: close\r\n\r\n", Then::Closes,
       Cause::Content, 302},
  };
  for (auto& each : cases) {
    SCOPED_TRACE(each.what);
    RawPeer peer([&](auto&) { return each.answer; }, each.then);
    auto request = Get(peer.Address("http"));
    // Makes both large bodies fail: one by its announced length alone, the other, which has no
    // length, once more than 2,000 of its 3,000 bytes have come.
    request.largestBody = 2000;
    try {
      Await(frames, client.Send(request), each.cause == Cause::Timeout ? 1 : 0);
      ADD_FAILURE() << "no error";
    } catch (const HttpError& error) {
      EXPECT_EQ(error.cause, each.cause) << error.Message();
      if (each.cause != Cause::Timeout) EXPECT_EQ(error.status, each.status);
    }
  }
}

TEST_F(HttpTest, EndsWhenItIsStoppedOrTheClientGoes) {
  RawPeer silent([](auto&) { return ""; }, Then::Stays);
  std::stop_source stop;
  auto request = client.Send(Get(silent.Address("http")), stop.get_token());
  // Lets the request get under way, so that the stop meets it while it waits.
  frames.Run();
  stop.request_stop();
  EXPECT_THROW(Await(frames, std::move(request)), OperationCancelled);

  RawPeer half([](auto&) { return "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n"; }, Then::Stays);
  auto other = std::make_unique<HttpClient>();
  auto stream = Await(frames, other->Open(Get(half.Address("http"))));
  auto read = stream.Read();
  auto waiting = other->Send(Get(silent.Address("http")));
  // A read and a request are pending here, and the stream outlives its client. Both tasks must
  // end, and so must a read begun afterwards.
  other.reset();
  EXPECT_THROW(Await(frames, std::move(read)), OperationCancelled);
  EXPECT_THROW(Await(frames, std::move(waiting)), OperationCancelled);
  EXPECT_THROW(Await(frames, stream.Read()), OperationCancelled);
}

TEST_F(HttpTest, ChecksCertificatesAndNeverLeavesTls) {
  TestCertificate certificate;
  RawPeer peer(
      [&](const std::string& request) {
        // Sends the client from TLS to the address of the ordinary server, which it must refuse to
        // follow.
        if (request.starts_with("GET /out")) {
          return "HTTP/1.1 302 Found\r\nLocation: " + server.Address("/") + "\r\nContent-Length: 0\r\n\r\n";
        }
        return std::string("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
      },
      Then::Closes, &certificate);
  auto request = Get(peer.Address("https"));
  EXPECT_THROW(Await(frames, client.Send(request)), HttpError);
  // Trusts the certificate of the peer, so the failures that follow have other reasons.
  HttpClient trusting(certificate.file);
  EXPECT_EQ(Await(frames, trusting.Send(request)).body, "ok");
  EXPECT_THROW(Await(frames, trusting.Send(Get(peer.Address("https", "/out")))), HttpError);
  request.address.replace(request.address.find("localhost"), 9, "127.0.0.1");  // not the name it was made for
  EXPECT_THROW(Await(frames, trusting.Send(request)), HttpError);
}

}  // namespace Vaziza::Engine
