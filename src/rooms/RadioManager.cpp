/*
 * Searches a directory of radio stations over HTTP and turns its XML answer into a list. Each
 * search first settles on a server: the one remembered from the pool, else a random one looked up
 * on a worker thread, else the configured one or that of the environment. A connection failure
 * forgets the remembered server, so the next search picks again. Connection errors, HTTP errors
 * and unreadable answers are logged and give an empty list.
 */
#include "rooms/RadioManager.h"

#include <netdb.h>

#include <pugixml.hpp>

#include "core/Async.h"
#include "core/Log.h"
#include "engine/Random.h"
#include "net/HttpManager.h"
#include "net/NetworkExceptions.h"
#include "net/RemoteEnvironment.h"
#include "net/Url.h"

namespace Vaziza {

MODULE_CLASS(RadioManager)

namespace {

// Any server of the pool, by its name if it has one.
std::string PickServer(const std::string& pool) {
  addrinfo* found = nullptr;
  addrinfo wanted{};
  // Without a socket type, getaddrinfo may list an address once for each type.
  wanted.ai_socktype = SOCK_STREAM;
  if (const int error = getaddrinfo(pool.c_str(), nullptr, &wanted, &found)) throw Error(gai_strerror(error));
  // The servers below point into this list, so it has to live until the name has been read.
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owned(found, freeaddrinfo);
  std::vector<const addrinfo*> servers;
  for (auto* server = found; server; server = server->ai_next) servers.push_back(server);
  const auto* server = servers[size_t(Engine::RandomIndex(servers.size()))];
  std::array<char, NI_MAXHOST> name{};
  // An empty name makes FindServer fall back to the usual server. A server without a name gives
  // its numeric address instead.
  if (getnameinfo(server->ai_addr, server->ai_addrlen, name.data(), name.size(), nullptr, 0, 0)) return {};
  // Only a numeric IPv6 address contains colons. It needs brackets in a URL, or its last part
  // would be read as a port.
  const bool isAddress = server->ai_family == AF_INET6 && std::string_view(name.data()).contains(':');
  return isAddress ? fmt::format("[{}]", name.data()) : name.data();
}

Task<std::string> PickServerAsync(std::string pool) {
  co_await Async::SwitchToWorkerThread();  // names take their time
  co_return PickServer(pool);
}

std::string EnvironmentServer() {
  const std::string address = RemoteEnvironment::Current ? RemoteEnvironment::Current->HttpUrl() : "";
  const size_t begin = address.find("//");
  return begin == address.npos ? "" : address.substr(begin + 2, address.find('/', begin + 2) - begin - 2);
}

}  // namespace

Task<std::string> RadioManager::FindServer() {
  if (!_server.empty()) co_return _server;
  const std::string usual = _defaultServer.empty() ? EnvironmentServer() : _defaultServer;
  if (_serverPool.empty()) co_return usual;
  try {
    _server = co_await PickServerAsync(_serverPool);
  } catch (const Error& error) {
    Log::Error("RadioManager: no server of the directory was found: {}", error.what());
  }
  // The usual server is not stored in _server, so the next search tries the pool again.
  co_return _server.empty() ? usual : _server;
}

Task<std::vector<RadioStation>> RadioManager::SearchStationsByNameAsync(std::string text, int offset) {
  const std::string server = co_await FindServer();
  Engine::HttpRequest request;
  request.address = fmt::format(
      "http://{}/xml/stations/byname/{}?order=votes&reverse=true&hidebroken=true&offset={}&limit={}", server,
      EscapeUrl(text), offset, _pageSize);
  try {
    co_return ReadRadioStations((co_await HttpManager::SendWebRequestAsync(std::move(request))).Payload);
  } catch (const ConnectionException&) {
    _server.clear();  // another one may be there
    Log::Error("Connection error while searching for radio stations");
  } catch (const HttpException& error) {
    Log::Error("Error while searching for radio stations, response code: {}", error.ResponseCode);
  }
  co_return std::vector<RadioStation>();
}

std::vector<RadioStation> ReadRadioStations(const std::string& xml) {
  pugi::xml_document document;
  const auto read = document.load_buffer(xml.data(), xml.size());
  const auto result = document.child("result");
  std::vector<RadioStation> stations;
  for (auto& station : result.children("station")) {
    stations.push_back({station.attribute("name").value(), station.attribute("url").value()});
  }
  // A missing attribute reads as empty text, so this catches it too. A result without stations is
  // valid and gives an empty list with no warning.
  const bool isWhole = std::ranges::none_of(stations, [](auto& each) { return each.Name.empty() || each.Url.empty(); });
  if (read && result && isWhole) return stations;
  Log::Warning("Error parsing Radio Stations from XML");
  return {};
}

}  // namespace Vaziza
