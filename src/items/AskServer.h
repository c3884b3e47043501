#pragma once
#include "items/IDescriptors.h"
#include "net/ISession.h"

namespace Vaziza {

// Sends a request of the session. What comes along about items is known before anybody reads the rest of the answer.
template <class Response, class Request>
Task<Received<Response>> AskServer(WireBuilder builder, flatbuffers::Offset<Request> request) {
  auto answer = co_await Module::Get<ISession>().Send<Response>(std::move(builder), request);
  if constexpr (requires { answer->descriptors(); }) RememberDescriptors(answer->descriptors());
  co_return answer;
}

}  // namespace Vaziza
