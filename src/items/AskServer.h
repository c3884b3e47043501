#pragma once
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "net/ISession.h"

namespace Vaziza {

// Sends a request of the session. What comes along about items is known before anybody reads the rest of the answer, and
// the user's wallet is as it says. Goods are the caller's to book, before anything else is awaited:
//
//   WireBuilder builder;
//   const auto request = shop::CreateBuySaleRequest(builder, builder.Text(saleId), payment);
//   const auto answer = co_await AskServer<shop::BuySaleResponse>(std::move(builder), request);
//   TakeIn(Shop::ReadRewards(answer->purchased_items()), {}, answer->wallet());
template <class Response, class Request>
Task<Received<Response>> AskServer(WireBuilder builder, flatbuffers::Offset<Request> request) {
  auto answer = co_await Module::Get<ISession>().Send<Response>(std::move(builder), request);
  if constexpr (requires { answer->descriptors(); }) RememberDescriptors(answer->descriptors());
  if constexpr (requires { answer->wallet()->gold(); }) {
    if (auto* inventory = Module::TryGet<IInventoryManager>()) Guarded([&] { inventory->UpdateWallet(answer->wallet()); });
  }
  co_return answer;
}

}  // namespace Vaziza
