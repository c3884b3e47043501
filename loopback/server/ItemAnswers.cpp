#include <fstream>

#include "loopback/server/Server.h"

// What the user service tells of items and outfits.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
namespace collections = user::inventoryCollections;
using flatbuffers::GetString;

namespace {

flatbuffers::Offset<fbs::clothing::ClothingEntityList> Write(Call& call,
                                                              const fbs::clothing::ClothingEntityList& list) {
  std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> pieces;
  for (auto* piece : *list.entities()) {
    const auto id = call.Text(GetString(piece->descriptor_id()));
    pieces.push_back(fbs::clothing::CreateClothingEntity(call.out, id, 0, piece->active_palette(),
                                                         piece->account_bound(), 0, piece->selected_style()));
  }
  return fbs::clothing::CreateClothingEntityList(call.out, call.out.CreateVector(pieces));
}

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

flatbuffers::Offset<user::SetUserOutfitResponse> PutOn(Call& call, const user::SetUserOutfitRequest& request) {
  for (auto& piece : std::exchange(call.account->outfit, {})) call.account->hasWorn[piece.item] = piece;
  for (auto* piece : *request.outfit()->entities()) {
    call.account->outfit.push_back({GetString(piece->descriptor_id()), piece->active_palette(), piece->selected_style()});
  }
  const auto* pet = request.pet() ? request.pet()->character_info() : nullptr;
  call.account->pet = pet ? GetString(pet->stack_id()) : "";
  return user::CreateSetUserOutfitResponse(call.out, Write(call, *request.outfit()));
}

void AddItemAnswers(Server& server) {
  server.Answer([](Call& call, const user::SetUserOutfitRequest& request) { return PutOn(call, request); });
  AddPinned(server);
  server.Answer([](Call& call, const user::GetDescriptorsRequest&) {
    return user::CreateGetDescriptorsResponse(call.out);
  });
  server.Answer([](Call& call, const user::GetInventoryRequest&) {
    return user::CreateGetInventoryResponse(call.out);
  });
  server.Answer([](Call& call, const collections::FavoriteItemsRequest&) {
    return collections::CreateFavoriteItemsResponse(call.out);
  });
  server.Answer([](Call& call, const collections::HideInventoryItemRequest&) {
    return collections::CreateHideInventoryItemResponse(call.out);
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
