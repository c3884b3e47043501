#include <fstream>

#include "loopback/server/Server.h"

// What the user service tells of items.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;

namespace {

void AddPinned(Server& server) {
  server.Answer([](Call& call, const user::SetObjectPinRequest& request) {
    auto& ids = call.account->pins[request.object_type()];
    const auto id = GetString(request.object_id());
    std::erase(ids, id);
    if (!request.unpin()) ids.push_back(id);
    return user::CreateSetObjectPinResponse(call.out);
  });
  server.Answer([](Call& call, const user::GetPinnedObjectsRequest& request) {
    auto& ids = call.account->pins[request.pin_type()];
    return user::CreateGetPinnedObjectsResponse(call.out, call.out.CreateVectorOfStrings(ids));
  });
}

}  // namespace

void AddItemAnswers(Server& server) {
  AddPinned(server);
  server.Answer([](Call& call, const user::GetDescriptorsRequest&) {
    return user::CreateGetDescriptorsResponse(call.out);
  });
}

void Server::KnowItems(const std::filesystem::path& folder) {
  Answer([folder](Call& call, const user::GetDescriptorsRequest& request) {
    std::vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>> found;
    for (unsigned i = 0; request.descriptor_ids() && i < request.descriptor_ids()->size(); ++i) {
      const auto file = folder / std::filesystem::path(request.descriptor_ids()->Get(i)->str()).filename();
      const auto descriptor = std::filesystem::is_regular_file(file) ? ReadFile(file) : "";
      if (!descriptor.empty()) found.push_back(call.Embed<fbs::item::GameItemDescriptor>(descriptor));
    }
    return user::CreateGetDescriptorsResponse(call.out, call.out.CreateVector(found));
  });
}

}  // namespace Vaziza::Loopback
