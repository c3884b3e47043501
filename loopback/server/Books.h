#pragma once
#include <nlohmann/json.hpp>

namespace Vaziza::Loopback {

struct Account;

// So much of something that can be owned, money included. The town's files and requests have it as a thing
// (fbs.item.GameItem) or as a price (fbs.item.CurrencyCost): Goods are made of either.
struct Goods {
  using Type = fbs::item::GameItemType;

  Goods(Type type, int64_t amount, std::string id = {}) : type(type), id(std::move(id)), amount(amount) {}
  Goods(const nlohmann::json& table);
  Goods(const fbs::item::GameItem& table);
  Goods(const fbs::item::CurrencyCost& table);

  Type type{};
  std::string id{};  // of its descriptor; the program's own currencies have none
  int64_t amount = 0;
  bool isBound = false;    // nobody else may ever have it
  nlohmann::json about = nlohmann::json::object();  // "metadata", "pet_info": what tells one from others of its kind

  bool IsMoney() const;
  std::string Key() const;  // equal for those that lie on one stack
  Goods Times(int64_t count) const;
};

// How rare something is, as the town's files have it: "None", unless they say so.
std::string RarityNameOf(const nlohmann::json& item);
fbs::item::ItemRarity RarityByName(std::string_view name);

struct Stack {
  Goods goods;
  int64_t inUse = 0;  // so many of them stand in rooms, are worn or walk along, and can't be given away
  int64_t since = 0;  // when the first of them came, in seconds since 1970
};

struct Deal {
  std::vector<Goods> pays{}, gets{};
};
struct BookEntry {
  int64_t at = 0;
  std::string reason{};
  Deal deal{};
};

// Whoever buys, wins, trades, gives away, recycles or hatches something does it here, and nobody's money and things
// change in any other way:
//
//   Exchange(*call.account, "bought a lamp", {.pays = {offer["cost"]}, .gets = {offer["item"]}});
//
// All of it happens, or nothing: what isn't there, or is in use, is refused. Gives what was paid with all that is known
// of it, so that somebody else can get the very same.
std::vector<Goods> Exchange(Account& account, std::string_view reason, const Deal& deal);
bool Has(const Account& account, const std::vector<Goods>& goods);  // all of it, and free to be given away
int64_t CountFree(const Account& account, const Goods& goods);      // whatever its own amount
void SetInUse(Account& account, const Goods& goods, int64_t count);  // refuses more than there are

}  // namespace Vaziza::Loopback
