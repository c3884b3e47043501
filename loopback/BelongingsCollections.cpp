/*
 * Keeps what each account has favourited, hidden or gathered in named collections, and answers the
 * requests that read and change these. The state lives in _marked, _hidden and _collections, all
 * keyed by account id, so a request reaches only the caller's own things. AnswerCollections hands
 * the server its handlers, which share local helpers that edit a set of things, look up a
 * collection, and turn either into an embedded buffer by way of JSON and _tables.
 */
#include "core/ObjectId.h"
#include "loopback/Belongings.h"

namespace Vaziza::Loopback {

namespace collections = fbs::networking::socket::user::inventoryCollections;
using flatbuffers::GetString;
using nlohmann::json;

// What somebody has put together, hidden or marked, as the lists that inventories consist of.
json Belongings::ViewOf(const Things& things) {
  const std::map<std::string, const char*> lists{
      {"Clothing", "clothing"}, {"Furniture", "furniture"}, {"Emote", "emotes"}, {"Pet", "pets"}};
  // Starts as an object rather than null, so that having no things still gives an empty object.
  json view = json::object();
  for (auto& [id, type] : things) {
    const auto list = lists.find(type);
    // Types outside the four lists are skipped. A list comes into being with its first item, so
    // two pets and nothing else give just "pets" with two entries.
    if (list != lists.end()) view[list->second].push_back({{"descriptor_id", id}, {"owned_amount", 1}});
  }
  return view;
}

json Belongings::Collection::Record() const {
  return {{"id", id}, {"name", name}, {"icon_url", icon}, {"num_of_items", things.size()}};
}

void Belongings::AnswerCollections() {
  using Items = flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>;
  // Things are keyed by id: adding an item twice keeps one entry with the later type, and removing
  // one that isn't there does nothing. Without a list nothing changes.
  auto change = [](Things& things, const Items* items, bool isThere) {
    for (unsigned i = 0; items && i < items->size(); ++i) {
      const auto* item = items->Get(i);
      if (isThere) things[GetString(item->id())] = EnumNameGameItemType(item->type());
      else things.erase(GetString(item->id()));
    }
  };
  // The reference points into the account's vector, so it holds only until a collection is added
  // or erased there.
  auto find = [this](const Account& account, const flatbuffers::String* id) -> Collection& {
    auto& own = _collections[account.id];
    const auto found = std::ranges::find(own, GetString(id), &Collection::id);
    if (found == own.end()) throw Refusal{"There is no such collection"};
    return *found;
  };
  auto view = [this](Call& call, const Things& things) {
    return call.Embed<fbs::user::InventoryView>(_tables.Write("fbs.user.InventoryView", ViewOf(things)));
  };
  auto record = [this](Call& call, const Collection& collection) {
    return call.Embed<fbs::user::InventoryCollection>(
        _tables.Write("fbs.user.InventoryCollection", collection.Record()));
  };
  _server.Answer([=, this](Call& call, const collections::FavoriteItemsRequest& request) {
    change(_marked[call.account->id], request.items(), request.favorite());
    return collections::CreateFavoriteItemsResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const collections::HideInventoryItemRequest& request) {
    change(_hidden[call.account->id], request.items_to_hide(), request.hidden());
    return collections::CreateHideInventoryItemResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const collections::GetInventoryCollectionRequest& request) {
    using enum fbs::user::InventoryCollectionType;
    const auto type = request.inventory_collection_type();
    // The collection id matters only for the remaining types, so hidden and favourite things are
    // never refused for lack of one.
    const auto& things = type == Hidden       ? _hidden[call.account->id]
                         : type == Favourites ? _marked[call.account->id]
                                              : find(*call.account, request.collection_id()).things;
    return collections::CreateGetInventoryCollectionResponse(call.out, view(call, things));
  });
  _server.Answer([=, this](Call& call, const collections::CreateInventoryCollectionRequest& request) {
    auto& made = _collections[call.account->id].emplace_back(
        Collection{ObjectId::GenerateNewId().ToString(), GetString(request.name()), GetString(request.icon_url())});
    change(made.things, request.items_to_add(), true);
    const auto written = record(call, made);
    return collections::CreateCreateInventoryCollectionResponse(call.out, written, view(call, made.things));
  });
  _server.Answer([=](Call& call, const collections::UpdateInventoryCollectionRequest& request) {
    auto& changed = find(*call.account, request.id());
    // A field left out of the request keeps its old value.
    if (request.name()) changed.name = request.name()->str();
    if (request.icon_url()) changed.icon = request.icon_url()->str();
    // Added before removed: an item named in both lists ends up outside the collection.
    change(changed.things, request.items_to_add(), true);
    change(changed.things, request.items_to_remove(), false);
    const auto written = record(call, changed);
    return collections::CreateUpdateInventoryCollectionResponse(call.out, written, view(call, changed.things));
  });
  _server.Answer([=, this](Call& call, const collections::DeleteInventoryCollectionRequest& request) {
    // The id is copied, because erasing moves later collections forward and a reference into the
    // vector would change during the comparison.
    const auto id = find(*call.account, request.id()).id;
    std::erase_if(_collections[call.account->id], [&](auto& each) { return each.id == id; });
    return collections::CreateDeleteInventoryCollectionResponse(call.out);
  });
  _server.Answer([this](Call& call, const collections::GetInventoryCollectionIconsRequest&) {
    std::vector<std::string> icons;
    for (auto name : {"lemon-garden", "opening-night", "tiger-library", "vinyl-evening"}) {
      icons.push_back(_server.Address(fmt::format("/content/rooms/{}-small.webp", name)));
    }
    return collections::CreateGetInventoryCollectionIconsResponse(call.out, call.out.CreateVectorOfStrings(icons));
  });
}

}  // namespace Vaziza::Loopback
