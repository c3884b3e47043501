/*
 * Answers requests about what people wear, the looks they keep, their pets and the outfit of the
 * day, through handlers the constructor registers on the server. Kept looks live in _looks, filled
 * for an account from the parsed closet.json at first use. A pet is the pet_info JSON inside goods
 * the account owns, found by stack id and edited in place. Changed clothes, on the user or on the
 * pet they have with them, end in OnDressed, which has to be set before such a request comes, as
 * calling an empty std::function throws.
 */
#include "loopback/town/Closet.h"

#include "core/ObjectId.h"

namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
namespace ootd = fbs::networking::socket::events::ootd;
using flatbuffers::GetString;

Closet::Closet(Server& server, const Rooms& rooms, Belongings& belongings) : _server(server), _belongings(belongings) {
  _closet = Json::parse(rooms.Read("town", "closet.json"));
  CompleteAddresses(_closet, server);
  // The handlers capture this, so the Closet has to stay at its address for as long as the server
  // can call them.
  AnswerLooks();
  AnswerPets();
  AnswerOutfitOfTheDay();
}

// --- Looks

static flatbuffers::Offset<user::SetUserOutfitResponse> PutOn(Call& call, const user::SetUserOutfitRequest& request) {
  // The exchange empties the outfit for the new pieces, while the old ones stay known in hasWorn
  // under their item id.
  for (auto& piece : std::exchange(call.account->outfit, {})) call.account->hasWorn[piece.item] = piece;
  for (auto* piece : *request.outfit()->entities()) {
    const auto* set = piece->metadata() ? piece->metadata()->set_metadata() : nullptr;
    call.account->outfit.push_back({GetString(piece->descriptor_id()), piece->active_palette(), piece->selected_style(),
                                    set ? GetString(set->set_id()) : "", piece->account_bound()});
  }
  // An outfit sent without a pet clears the account's pet, so leaving it out puts the pet away.
  const auto* pet = request.pet() ? request.pet()->character_info() : nullptr;
  call.account->pet = pet ? GetString(pet->stack_id()) : "";
  return user::CreateSetUserOutfitResponse(call.out, call.Outfit(call.account->outfit));
}

// Copies the account's looks out of closet.json once. An empty list counts as filled too, so a
// look that was removed doesn't come back with the next call.
std::vector<nlohmann::json>& Closet::LooksOf(const Account& account) {
  const auto [looks, isNew] = _looks.try_emplace(account.id);
  if (isNew) {
    for (auto& entry : _closet["looks"]) {
      if (entry["account"] == account.username) looks->second.push_back(entry["fbs.user.SavedOutfit"]);
    }
  }
  return looks->second;
}

void Closet::AnswerLooks() {
  _server.Answer([this](Call& call, const user::SetUserOutfitRequest& request) {
    // All pieces are checked before PutOn changes anything, so a refusal leaves the old outfit
    // whole. What is worn already passes even if it is no longer owned, and a stack with amount 0
    // doesn't count as owned.
    for (auto* piece : *request.outfit()->entities()) {
      const auto id = GetString(piece->descriptor_id());
      const auto isIt = [&](auto& entry) { return entry.second.goods.id == id && entry.second.goods.amount > 0; };
      const bool isWorn = std::ranges::count(call.account->outfit, id, &Worn::item) > 0;
      if (!_belongings.IsForEverybody(id) && !isWorn && std::ranges::none_of(call.account->owns, isIt)) throw Refusal{"You don't own that"};
    }
    const auto answer = PutOn(call, request);
    OnDressed(call);
    return answer;
  });
  _server.Answer([this](Call& call, const user::GetSavedOutfitsRequest&) {
    return call.Embed<user::GetSavedOutfitsResponse>(_tables.Write(
        "fbs.networking.socket.user.GetSavedOutfitsResponse", {{"saved_outfits", LooksOf(*call.account)}}));
  });
  _server.Answer([this](Call& call, const user::AddSavedOutfitRequest& request) {
    auto& looks = LooksOf(*call.account);
    // With 35 looks one more fits, with 36 it is refused.
    if (looks.size() >= MostLooks) throw Refusal{"There is no room for another outfit"};
    auto look = _tables.Read(&request, "fbs.networking.socket.user.AddSavedOutfitRequest");
    // Replaces whatever id the request carried, since the handlers below find a look by its id.
    look["id"] = ObjectId::GenerateNewId().ToString();
    looks.push_back(std::move(look));
    return user::CreateAddSavedOutfitResponse(call.out);
  });
  // The iterator points into the vector LooksOf returns and holds until that vector changes. The
  // handlers copy this lambda, as the local is gone once AnswerLooks returns.
  auto find = [this](const Account& account, const flatbuffers::String* id) {
    auto& looks = LooksOf(account);
    const auto found = std::ranges::find_if(looks, [&](auto& look) { return look["id"] == GetString(id); });
    if (found == looks.end()) throw Refusal{"There is no such outfit"};
    return found;
  };
  _server.Answer([=, this](Call& call, const user::RemoveSavedOutfitRequest& request) {
    LooksOf(*call.account).erase(find(*call.account, request.saved_outfit_id()));
    return user::CreateRemoveSavedOutfitResponse(call.out);
  });
  _server.Answer([=, this](Call& call, const user::UpdateSavedOutfitRequest& request) {
    auto& look = *find(*call.account, request.outfit()->id());
    // The look is replaced as a whole, under the same id it was found by.
    look = _tables.Read(request.outfit(), "fbs.user.SavedOutfit");
    return user::CreateUpdateSavedOutfitResponse(
        call.out, call.Embed<fbs::user::SavedOutfit>(_tables.Write("fbs.user.SavedOutfit", look)));
  });
}

// --- Pets

Goods Closet::Born(Goods pet, const Belongings& belongings) {
  auto& info = pet.about["pet_info"];
  info["stack_id"] = ObjectId::GenerateNewId().ToString();
  // Name and traits are filled in just where the goods don't bring their own. For a pet with the
  // id "cat" the trait is "cat-nametag-plain"; the extra braces make entities an array with one
  // object in it.
  if (!info.contains("name")) info["name"] = belongings.ItemOf(pet.id)["text"];
  if (!info.contains("traits")) info["traits"] = {{"entities", {{{"descriptor_id", pet.id + "-nametag-plain"}}}}};
  // Allows one renaming without a nametag; RenameCharacterRequest takes it back.
  info["can_rename"] = true;
  Belongings::DressPet(info);
  return pet;
}

// Gives two views of one stack: goods is the whole, the result its pet_info. Both point into
// account.owns and are good only while that stack is there.
nlohmann::json& Closet::PetOf(Account& account, const std::string& stackId, Goods*& goods) {
  for (auto& [key, stack] : account.owns) {
    if (stack.goods.about.value(Json::json_pointer("/pet_info/stack_id"), "") != stackId) continue;
    goods = &stack.goods;
    return stack.goods.about["pet_info"];
  }
  throw Refusal{"You don't have that pet"};
}

void Closet::AnswerPets() {
  using Pieces = flatbuffers::Vector<flatbuffers::Offset<fbs::character::CharacterInventoryItem>>;
  auto each = [this](const Pieces* pieces, auto action) {
    // A vector left out of the request is null and counts as empty.
    for (unsigned i = 0; pieces && i < pieces->size(); ++i) {
      action(_tables.Read(pieces->Get(i), "fbs.character.CharacterInventoryItem"));
    }
  };
  // Descriptor, name and account_bound together tell pieces apart, so two nametags of one kind
  // with different names aren't mixed up. A missing field equals its default: no account_bound
  // matches false.
  auto find = [](Json& info, const Json& piece) -> Json& {  // among those that belong to the pet
    const Json::json_pointer name("/metadata/pet_metadata/name");
    for (auto& own : info["inventory"]) {
      if (own["descriptor_id"] == piece["descriptor_id"] && own.value(name, "") == piece.value(name, "") &&
          own.value("account_bound", false) == piece.value("account_bound", false)) {
        return own;
      }
    }
    throw Refusal{"The pet doesn't have that"};
  };
  _server.Answer([=, this](Call& call, const user::UpdateCharacterInventoryRequest& request) {
    Goods* pet = nullptr;
    auto& info = PetOf(*call.account, GetString(request.character_id()), pet);
    Deal bound;
    each(request.to_bind(), [&](const Json& piece) {
      Goods goods(Goods::Type::Clothing, 1, piece["descriptor_id"]);
      goods.isBound = piece.value("account_bound", false);
      bound.pays.push_back(std::move(goods));
    });
    // All pieces are paid in one deal before the pet gets them; if Exchange throws, the pet is
    // unchanged.
    Exchange(*call.account, "gave it to a pet", bound);
    each(request.to_bind(), [&](Json piece) {
      piece["character_bound"] = true;
      info["inventory"].push_back(std::move(piece));
    });
    // Runs after the binding, so a piece can be given and put on in one request. A piece named in
    // both lists ends up equipped, as equipping comes second.
    each(request.to_unequip(), [&](const Json& piece) { find(info, piece)["equipped"] = false; });
    each(request.to_equip(), [&](const Json& piece) { find(info, piece)["equipped"] = true; });
    Belongings::DressPet(info);
    if (call.account->pet == GetString(request.character_id())) OnDressed(call);
    return user::CreateUpdateCharacterInventoryResponse(call.out, call.Pet(*pet));
  });
  _server.Answer([=, this](Call& call, const user::RenameCharacterRequest& request) {
    Goods* pet = nullptr;
    auto& info = PetOf(*call.account, GetString(request.character_id()), pet);
    const auto name = GetString(request.new_name());
    call.ObeyWord(name);
    if (!request.nametag() && !info.value("can_rename", false)) throw Refusal{"This pet has its name"};
    // The nametag is paid for, gets the name written on it and stays with the pet. can_rename is
    // left alone here, so a free renaming not yet used remains.
    if (request.nametag()) {
      auto tag = _tables.Read(request.nametag(), "fbs.character.CharacterInventoryItem");
      Exchange(*call.account, "named a pet", {.pays = {Goods(Goods::Type::Clothing, 1, tag["descriptor_id"])}});
      tag["metadata"]["pet_metadata"]["name"] = name;
      tag["equipped"] = tag["character_bound"] = true;
      info["inventory"].push_back(std::move(tag));
    } else {
      info["can_rename"] = false;
      info["default_name"] = name;
      Exchange(*call.account, "named a pet", {});  // it is told elsewhere what the user has now
    }
    info["name"] = name;
    Belongings::DressPet(info);
    return user::CreateRenameCharacterResponse(call.out, _belongings.Write(call, pet->Times(1)));
  });
}

// --- What one dresses for

void Closet::AnswerOutfitOfTheDay() {
  _server.Answer([this](Call& call, const ootd::GetOOTDInfoRequest&) {
    const auto today = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now());
    // ISO counts Monday as 1 and Sunday as 7, so Thursday gives 4 - 1 = 3 and "days" has to start
    // with Monday. The clock is in UTC, and so is the change of day.
    const auto day = std::chrono::weekday(today).iso_encoding() - 1;
    // A copy, so the edits below don't reach _closet.
    auto info = _closet["days"][day]["fbs.networking.socket.events.ootd.GetOOTDInfoResponse"];
    std::string hashtag = info["hashtag"];
    // "#blue" becomes "blue"; one leading sign is dropped, no more.
    if (hashtag.starts_with('#')) hashtag.erase(0, 1);
    info["hashtag"] = hashtag;
    // Everybody stays who they are, and nobody stands there undressed.
    info["inherited_types"] = {"Blush",    "Body",  "Eye",     "Eyebrow", "FaceHair", "Freckle", "HairBack", "HairFront",
                               "Lash",     "Mole",  "Mouth",   "Nose",    "Effect",   "Glasses", "Tattoo",   "Dress",
                               "FullSuit", "Shirt", "Jacket",  "Pants",   "Shorts",   "Skirt",   "Sock",     "Shoes"};
    return call.Embed<ootd::GetOOTDInfoResponse>(
        _tables.Write("fbs.networking.socket.events.ootd.GetOOTDInfoResponse", info));
  });
}

}  // namespace Vaziza::Loopback
