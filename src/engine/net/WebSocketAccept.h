#pragma once
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>

#include "engine/net/IoThread.h"

namespace Vaziza::Engine {

class WebSocketLink;

// The server's end: answers the request that asks for a web socket. The socket belongs to that thread.
Task<Ref<WebSocketLink>> AcceptWebSocket(IoThread& thread, boost::asio::ip::tcp::socket socket,
                                         boost::beast::http::request<boost::beast::http::string_body> request);

}  // namespace Vaziza::Engine
