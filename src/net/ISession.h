#pragma once
#include "net/Envelope.h"

namespace Vaziza {

// The connection to the servers.
class ISession {
 public:
  virtual ~ISession() = default;
  // Hands a message that has no answer to the socket, once there is a connection.
  virtual Task<> SendAsync(ClientRequest request) = 0;
};

}  // namespace Vaziza
