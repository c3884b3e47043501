#pragma once
#include "loopback/server/Nonsense.h"
#include "loopback/server/Relay.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

// What the server does when it is told so, a line each: orders.Obey("notice vaziza://post?id=...").
class Orders {
 public:
  Orders(Server& server, Relay& relay, Town* town) : _server(server), _relay(relay), _town(town) {}

  void Obey(const std::string& line);  // throws for what nobody knows, or what needs a town
  static std::string Help();  // a line each

 private:
  using Json = nlohmann::json;
  struct Order {
    std::string_view name, argument, what;
    void (*obey)(Orders& self, const std::string& argument);
  };
  static std::span<const Order> All();

  Town& NeededTown();
  const Account& Other(const Account& than);  // somebody who does things to them
  void Talk(int Nonsense::*how, const std::string& number);
  void Notice(Json notice);
  // To everybody who is signed in.
  template <class Event>
  void Push(const char* table, const std::function<Json(const Account& to)>& write);
  template <class Event>
  void Push(const char* table, const Json& content = Json::object()) {
    Push<Event>(table, [&](auto&) { return content; });
  }

  Server& _server;
  Relay& _relay;
  Town* const _town;
  Nonsense _nonsense;
  JsonTables _tables;
};

}  // namespace Vaziza::Loopback
