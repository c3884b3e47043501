#pragma once

// What the server calls things, in the languages of the client.
namespace Vaziza::Loopback {

struct Account;

std::string InLanguageOf(const Account& account, std::string_view english);  // as it is, if nobody has translated it

}  // namespace Vaziza::Loopback
