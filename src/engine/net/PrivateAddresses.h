#pragma once
#include <string_view>

struct sockaddr;

// Users choose the addresses of pictures, films and stations that others load. These must not lead into the network of
// whoever looks at them: to their router, or to what runs on their own computer.
namespace Vaziza::Engine::PrivateAddresses {

void Refuse(bool refuse);  // not at first: who runs a server at home can use it
bool AreRefused();

bool Contain(const sockaddr& address);
// Whether a host's name alone says that it is near: "localhost", "192.168.0.7", "devbox".
bool ContainHost(std::string_view host);

}  // namespace Vaziza::Engine::PrivateAddresses
