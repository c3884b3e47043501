/*
 * Runs the app's HTTP and WebSocket clients against a server living in the test. The fixture
 * supplies frames, server and client, and Await runs the frames until a task ends, handing back
 * its result or throwing its error. The tests then check how each kind of ending is told to the
 * caller.
 */
#include "engine/RawPeer.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "support/AsyncFrames.h"

#include "engine/net/Server.h"

namespace Vaziza {

namespace {

struct ConnectionTest : testing::Test {
  AsyncFrames frames;
  Engine::Server server;
  Engine::HttpClient http;

  // Turns an outcome into text to compare: empty for success, the status for an HttpException, and
  // the name for other errors.
  template <class T>
  std::string ErrorOf(Task<T> task) {
    try {
      Engine::Await(frames, std::move(task));
      return "";
    } catch (const HttpException& error) {
      return fmt::format("HTTP {}", error.ResponseCode);
    } catch (const Error& error) {
      return std::string(error.Name());
    }
  }
};

}  // namespace

TEST_F(ConnectionTest, HttpFailsByCause) {
  // A 204 counts as success when fetched, but has no body, so unpacking it as a buffer throws.
  server.Route("/empty", [](auto&) { return Engine::MakeAnswer(204); });
  server.Route("/broken", [](auto&) { return Engine::MakeAnswer(500); });
  auto get = [&](std::string address) {
    Engine::HttpRequest request;
    request.address = std::move(address);
    return HttpManager::SendWebRequestAsync(std::move(request));
  };
  EXPECT_EQ(ErrorOf(get(server.Address("/none"))), "HTTP 404");
  EXPECT_EQ(ErrorOf(get(server.Address("/broken"))), "HTTP 500");
  // No connection means no status either, so this is a different error from the HTTP ones.
  EXPECT_EQ(ErrorOf(get("http://127.0.0.1:1/")), "ConnectionErrorException");
  auto empty = Engine::Await(frames, get(server.Address("/empty")));
  EXPECT_EQ(empty.ResponseCode, 204);
  EXPECT_THROW(empty.UnpackFlatBuffer(), HttpException);
}

TEST_F(ConnectionTest, TheWebSocketSaysWhyItEnded) {
  // The scheme is checked on creation, before anything connects.
  EXPECT_THROW(WebSocket::Create("http://localhost", {}), Error);
  // A status without a code of its own, such as 4000, is reported as Undefined.
  for (auto [status, code] : {std::pair{1000, WebSocketCloseCode::Normal},
                              {1008, WebSocketCloseCode::PolicyViolation},
                              {4000, WebSocketCloseCode::Undefined}}) {
    server.RouteSocket("/", [status](Engine::WebSocketStream peer, Engine::ServerRequest) -> Task<> {
      peer.Close(status);
      // Receiving once more keeps the peer alive after its Close; returning at once would drop it.
      co_await peer.Receive();
    });
    auto socket = WebSocket::Create(server.Address("/", "ws"), {.type = WebSocketType::World});
    Engine::Await(frames, socket->ConnectAsync());
    // The end of the connection reads as no message, not as an error.
    EXPECT_FALSE(Engine::Await(frames, socket->Read()));
    socket->Close();  // too late to be the reason
    EXPECT_EQ(socket->Diagnostics().CloseCode, code);
    EXPECT_TRUE(socket->Diagnostics().DisconnectedAt);
    EXPECT_FALSE(socket->Write("late"));
  }
}

TEST_F(ConnectionTest, WhatWasWrittenBeforeTheEndArrives) {
  std::vector<std::string> received;
  TaskSource<> ended;
  server.RouteSocket("/", [&](Engine::WebSocketStream peer, Engine::ServerRequest) -> Task<> {
    // Ends on the client's close message, so ended is finished after everything that arrived
    // before it has been stored.
    while (true) {
      auto message = co_await peer.Receive();
      if (message.type == Engine::WebSocketMessage::Type::Close) break;
      received.push_back(std::move(message.bytes));
    }
    ended.Finish();
  });
  // The texts are written and the socket closed without a frame in between, so Close has to send
  // what still waits for the write interval.
  auto socket = WebSocket::Create(server.Address("/", "ws"), {.writeInterval = 100});
  Engine::Await(frames, socket->ConnectAsync());
  for (auto* text : {"I", "leave", "now"}) EXPECT_TRUE(socket->Write(text));
  socket->Close();
  // The server fills received, so its end must be awaited before comparing.
  Engine::Await(frames, ended.GetTask());
  EXPECT_EQ(received, (std::vector<std::string>{"I", "leave", "now"}));
}

}  // namespace Vaziza
