#include "loopback/server/Faults.h"

#include "net/Gzip.h"

namespace Vaziza::Loopback {

namespace socket = fbs::networking::socket;
using fbs::networking::ErrorResponseBuilder;

namespace {

using Frames = std::vector<std::string>;

// Does that to the next frame, and leaves the later ones alone.
void ChangeNext(Server& server, std::function<Frames(std::string)> change) {
  server.SetFilter([change = std::move(change), isDone = false](std::string frame) mutable {
    return std::exchange(isDone, true) ? Frames{std::move(frame)} : change(std::move(frame));
  });
}

void Swap(Server& server) {
  server.SetFilter([first = std::string(), count = 0](std::string frame) mutable -> Frames {
    if (++count > 2) return {std::move(frame)};
    if (count == 2) return {std::move(frame), std::move(first)};
    first = std::move(frame);
    return {};
  });
}

void PushError(Server& server, void (*fill)(ErrorResponseBuilder& error)) {
  server.Push([&](Call& call) {
    auto message = call.Text("The loopback server says so");
    ErrorResponseBuilder error(call.out);
    error.add_message(message);
    fill(error);
    return error.Finish();
  });
}

void Suspend(Server& server) {
  const auto end = Clock::Current().UtcNow() + std::chrono::hours(1);
  server.Push([&](Call& call) { return call.Write(Suspension{.reason = "Too loud", .until = end}); });
}

void PushUnknownMember(Server& server) {
  flatbuffers::FlatBufferBuilder out;
  out.Finish(CreateServerContent(out, fbs::networking::socket::user::AnyServerContent(250)));
  server.PushPayload(int(fbs::networking::socket::ServerServiceType::User), BytesOf(out));
}

const std::map<std::string_view, void (*)(Server&)> Faults = {
    {"lose", [](Server& server) { ChangeNext(server, [](std::string) { return Frames(); }); }},
    {"duplicate", [](Server& server) { ChangeNext(server, [](std::string frame) { return Frames{frame, frame}; }); }},
    {"swap", Swap},
    {"truncate",
     [](Server& server) {
       ChangeNext(server, [](std::string frame) { return Frames{frame.substr(0, frame.size() / 2)}; });
     }},
    {"garbage", [](Server& server) { ChangeNext(server, [](std::string) { return Frames{Gzip("This is none")}; }); }},
    {"oversize",
     [](Server& server) { ChangeNext(server, [](std::string) { return Frames{Gzip(std::string(100 << 20, ' '))}; }); }},
    {"unknown-service", [](Server& server) { server.PushPayload(77, "whatever"); }},
    {"unknown-member", PushUnknownMember},
    {"forget", [](Server& server) { server.ForgetSessions(); }},
    {"logout", [](Server& server) { PushError(server, [](auto& error) { error.add_logout(true); }); }},
    {"suspend", Suspend},
    {"update", [](Server& server) { PushError(server, [](auto& error) { error.add_forced_update(true); }); }},
    {"maintenance", [](Server& server) { PushError(server, [](auto& error) { error.add_maintenance(true); }); }},
};

}  // namespace

void Inject(Server& server, std::string_view fault) {
  auto found = Faults.find(fault);
  if (found == Faults.end()) throw Error(fmt::format("there is no fault '{}'", fault));
  found->second(server);
}

std::vector<std::string_view> FaultNames() {
  std::vector<std::string_view> names;
  for (auto& [name, inject] : Faults) names.push_back(name);
  return names;
}

}  // namespace Vaziza::Loopback
