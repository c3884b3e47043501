#pragma once
#include "loopback/Server.h"

// The product's web site, as far as this town has one: what the client opens in the browser.
namespace Vaziza::Loopback {

// Brings whoever has it to a page, signed in.
std::string WebToken(const Account& visitor, std::string_view page);
// The address is without its scheme: "www.vaziza.example/support"
std::string WriteWebPage(Server& server, std::string_view address, std::map<std::string, std::string> query);

}  // namespace Vaziza::Loopback
