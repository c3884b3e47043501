#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// The product's web site, as far as this town has one: what the client opens in the browser.
class WebPages {
 public:
  explicit WebPages(Server& server);

  std::string Admit(const Account& visitor, std::string page);  // a token that brings them there, signed in, for a while
  // The address is without its scheme: "www.vaziza.example/support"
  std::string Write(std::string_view address, std::map<std::string, std::string> query);

 private:
  struct Visit {
    std::string userId, page;
    Clock::Utc end;
    bool hasPaid = false;
  };
  void Pay(Visit& visit);
  Server& _server;
  std::map<std::string, Visit> _visits;  // by token
};

}  // namespace Vaziza::Loopback
