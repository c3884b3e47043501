/*
 * Answers what clients ask about their favourites, hidden things and collections, all kept in
 * memory by account id. AnswerCollections reads the closet first, since CollectionsOf later fills
 * ada's collections from it, and then registers one handler per request. The handlers share a few
 * small lambdas: one changes a set of things, one finds a collection or refuses, and two write
 * JSON from ViewOf and Record as tables into the answer. Things are held by Goods::Key, so each is
 * in a set at most once.
 */
#include "base/Json.h"
#include "core/ObjectId.h"
#include "loopback/town/Belongings.h"

namespace Vaziza::Loopback {

namespace collections = fbs::networking::socket::user::inventoryCollections;
using flatbuffers::GetString;
using nlohmann::json;

// What somebody has put together, hidden or marked, as the lists that inventories consist of.
json Belongings::ViewOf(const Call& call, const Things& things) {
  using enum Goods::Type;
  const std::map<Goods::Type, const char*> lists{
      {Clothing, "clothing"}, {Furniture, "furniture"}, {Emote, "emotes"}, {Pet, "pets"}};
  // An object from the start, so that an empty set gives {} and not null.
  json view = json::object();
  for (auto& [key, thing] : things) {
    const auto list = lists.find(thing.type);
    if (list == lists.end()) continue;
    // What the account owns goes before the stored copy, which serves only if the key isn't among
    // its things.
    const auto own = call.account->owns.find(key);  // knows all that tells one from others of its kind
    const auto& goods = own == call.account->owns.end() ? thing : own->second.goods;
    // The amount is 1 for each key, whatever number is owned; only the field's name depends on
    // whether the thing is bound.
    json entry{{"descriptor_id", goods.id}, {goods.isBound ? "account_bound_amount" : "owned_amount", 1}};
    if (goods.about.contains("metadata")) entry["metadata"] = goods.about["metadata"];
    if (goods.type == Pet) entry["character_info"] = call.ToldOfPet(goods);
    view[list->second].push_back(std::move(entry));
  }
  return view;
}

json Belongings::Collection::Record() const {
  // Counts all keys, also things of types that ViewOf leaves out.
  return {{"id", id}, {"name", name}, {"icon_url", icon}, {"num_of_items", things.size()}};
}

std::vector<Belongings::Collection>& Belongings::CollectionsOf(const Account& account) {
  // Only the first call for an account finds isNew true, so ada's collections are filled in once
  // and don't return after she deletes them.
  const auto [own, isNew] = _collections.try_emplace(account.id);
  if (!isNew || account.username != "ada") return own->second;
  for (auto& entry : _firstCollections) {
    const auto& table = entry["fbs.user.InventoryCollection"];
    auto& made = own->second.emplace_back(Collection{table["id"], table["name"], table["icon_url"]});
    for (const std::string id : entry["holds"]) {
      const Goods goods(ItemOf(id));
      made.things.emplace(goods.Key(), goods);
    }
  }
  return own->second;
}

void Belongings::AnswerCollections() {
  auto closet = ParseJson(_rooms.Read("town", "closet.json"));
  CompleteAddresses(closet, _server);
  _firstCollections = closet["collections"];
  // The name of the first icon entry's only needed member doesn't matter here; its value is taken
  // by position.
  _collectionIcons = closet["icons"][0].begin().value()["icon_urls"];
  for (size_t i = 0; i < 2; ++i) {  // two sets, with what is in them
    const auto& set = closet["sets"][i]["fbs.item.GameItem"];
    const json about{{"metadata", {{"set_metadata", {{"set_id", set["id"]}}}}}};
    // The set and its pieces carry the same set_id, which ties them together.
    _odd.emplace_back(set).about = about;
    for (auto& piece : set["descriptor"]["clothing"]) {
      _odd.emplace_back(Goods::Type::Clothing, 1, piece["descriptor_id"]).about = about;
    }
  }
  using Items = flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>;
  // A missing list changes nothing, adding what is there already keeps the old entry, and removing
  // what isn't there does nothing.
  auto change = [](Things& things, const Items* items, bool isThere) {
    for (unsigned i = 0; items && i < items->size(); ++i) {
      const Goods goods(*items->Get(i));
      if (isThere) things.emplace(goods.Key(), goods);
      else things.erase(goods.Key());
    }
  };
  // Looks only among the account's own collections. The reference holds until that vector grows or
  // shrinks.
  auto find = [this](const Account& account, const flatbuffers::String* id) -> Collection& {
    auto& own = CollectionsOf(account);
    const auto found = std::ranges::find(own, GetString(id), &Collection::id);
    if (found == own.end()) throw Refusal{"There is no such collection"};
    return *found;
  };
  auto view = [this](Call& call, const Things& things) {
    return call.Embed<fbs::user::InventoryView>(_tables.Write("fbs.user.InventoryView", ViewOf(call, things)));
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
    // All three branches are lvalues of the same type, so nothing is copied. Only the last can
    // refuse.
    const auto& things = type == Hidden       ? _hidden[call.account->id]
                         : type == Favourites ? _marked[call.account->id]
                                              : find(*call.account, request.collection_id()).things;
    return collections::CreateGetInventoryCollectionResponse(call.out, view(call, things));
  });
  _server.Answer([=, this](Call& call, const collections::CreateInventoryCollectionRequest& request) {
    auto& made = CollectionsOf(*call.account).emplace_back(
        Collection{ObjectId::GenerateNewId().ToString(), GetString(request.name()), GetString(request.icon_url())});
    change(made.things, request.items_to_add(), true);
    // Written after the change, so that num_of_items counts what was just added.
    const auto written = record(call, made);
    return collections::CreateCreateInventoryCollectionResponse(call.out, written, view(call, made.things));
  });
  _server.Answer([=](Call& call, const collections::UpdateInventoryCollectionRequest& request) {
    auto& changed = find(*call.account, request.id());
    // A field left out keeps its old value, while an empty string replaces it.
    if (request.name()) changed.name = request.name()->str();
    if (request.icon_url()) changed.icon = request.icon_url()->str();
    change(changed.things, request.items_to_add(), true);
    // Removal comes second: an item in both lists ends up outside.
    change(changed.things, request.items_to_remove(), false);
    const auto written = record(call, changed);
    return collections::CreateUpdateInventoryCollectionResponse(call.out, written, view(call, changed.things));
  });
  _server.Answer([=, this](Call& call, const collections::DeleteInventoryCollectionRequest& request) {
    // A copy, because erase_if moves elements while it still compares with this id. Unknown ids
    // are refused here.
    const auto id = find(*call.account, request.id()).id;
    std::erase_if(CollectionsOf(*call.account), [&](auto& each) { return each.id == id; });
    return collections::CreateDeleteInventoryCollectionResponse(call.out);
  });
  _server.Answer([this](Call& call, const collections::GetInventoryCollectionIconsRequest&) {
    const std::vector<std::string> icons = _collectionIcons;
    return collections::CreateGetInventoryCollectionIconsResponse(call.out, call.out.CreateVectorOfStrings(icons));
  });
}

}  // namespace Vaziza::Loopback
