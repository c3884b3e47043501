/*
 * Keeps what accounts own, and changes it through deals that happen as a whole or not at all. JSON
 * tables, items and prices from requests all become Goods, and Goods::Key says which stack in
 * account.owns they belong to. Exchange sums both sides of a deal by key, checks everything that
 * is to be paid, and only then moves it and adds an entry to the account's books. What is in use
 * still lies on its stack, but CountFree leaves it out, so it can't be paid.
 */
#include "loopback/server/Books.h"

#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

using fbs::item::CurrencyType;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

constexpr size_t MostEntries = 200;

// A currency and its item have the same name.
template <class Name>
Goods::Type TypeOf(const Name& name) {
  // The names are indexed by the value itself, which holds as long as the enum begins at 0.
  const auto& names = fbs::item::EnumNamesGameItemType();
  for (auto type : fbs::item::EnumValuesGameItemType()) {
    if (std::string_view(names[size_t(type)]) == name) return type;
  }
  throw Refusal{"There is no such thing"};
}

Goods::Type TypeOf(const json& table) {
  const auto type = table.find("type");
  if (type == table.end()) return Goods::Type::Bubbles;  // the first currency, which tables leave out
  // Tables may give the type by name or by number. An unknown name is refused, a number is taken
  // as it is.
  return type->is_string() ? TypeOf(type->get_ref<const std::string&>()) : Goods::Type(type->get<int>());
}

std::string Part(const json& about, const char* pointer) {
  return about.empty() ? "" : about.value(json::json_pointer(pointer), "");
}

// Null if there is no such stack. The pointer goes stale when Exchange erases the stack.
Stack* Find(Account& account, const Goods& goods) {
  const auto found = account.owns.find(goods.Key());
  return found == account.owns.end() ? nullptr : &found->second;
}

// What is asked for more than once counts together.
std::map<std::string, Goods> Sum(const std::vector<Goods>& all) {
  // Without adding up, two demands for 6 would each pass against a stack of 10; together they are
  // 12 and fail. Of equal goods the first one's details are kept.
  std::map<std::string, Goods> sums;
  for (auto& goods : all) {
    // Paying a negative amount would add to the stack instead of taking from it.
    if (goods.amount < 0) throw Refusal{"There is no less than nothing"};
    const auto [entry, isNew] = sums.try_emplace(goods.Key(), goods);
    if (!isNew) entry->second.amount += goods.amount;
  }
  return sums;
}

}  // namespace

std::string RarityNameOf(const json& item) {
  return item.value(json::json_pointer("/descriptor_metadata/shop_attributes/rarity"), "None");
}

fbs::item::ItemRarity RarityByName(std::string_view name) {
  const auto& all = fbs::item::EnumValuesItemRarity();
  const auto found = std::ranges::find(all, name, fbs::item::EnumNameItemRarity);
  return found == std::end(all) ? fbs::item::ItemRarity::None : *found;
}

Goods::Goods(const json& table)
    : type(TypeOf(table)), id(table.value("id", table.value("custom_currency_id", ""))),
      isBound(table.value("account_bound", false)) {
  // Without an amount, a thing counts as one of it, but money as 0.
  amount = table.value("amount", int64_t(IsMoney() ? 0 : 1));
  for (auto name : {"metadata", "pet_info"}) {
    // Empty parts are left out, because Key writes goods with anything in "about" differently from
    // goods with nothing.
    if (const auto found = table.find(name); found != table.end() && !found->empty()) about[name] = *found;
  }
}

Goods::Goods(const fbs::item::GameItem& table)
    : type(table.type()), id(GetString(table.id())), amount(table.amount()), isBound(table.account_bound()) {
  // As much as it takes to find it. The books know the rest.
  const auto* metadata = table.metadata();
  // These are the ids that Key reads. Exchange finds the stack by them and gives back the stack's
  // own, complete goods.
  if (metadata && metadata->nfi_metadata()) {
    about["metadata"]["nfi_metadata"]["stack_id"] = GetString(metadata->nfi_metadata()->stack_id());
  }
  if (metadata && metadata->nft_metadata()) {
    about["metadata"]["nft_metadata"]["token_id"] = GetString(metadata->nft_metadata()->token_id());
  }
  if (metadata && metadata->set_metadata()) {
    about["metadata"]["set_metadata"]["set_id"] = GetString(metadata->set_metadata()->set_id());
  }
  if (table.pet_info()) about["pet_info"]["stack_id"] = GetString(table.pet_info()->stack_id());
}

Goods::Goods(const fbs::item::CurrencyCost& table)
    : type(TypeOf(std::string_view(EnumNameCurrencyType(table.type())))), id(GetString(table.custom_currency_id())),
      amount(table.amount()) {}

bool Goods::IsMoney() const {
  // Built once, at the first call. Currencies are matched to items by name, as the numbers of the
  // two enums needn't agree.
  static const auto currencies = [] {
    std::set<Type> types;
    for (auto currency : fbs::item::EnumValuesCurrencyType()) {
      types.insert(TypeOf(std::string_view(EnumNameCurrencyType(currency))));
    }
    return types;
  }();
  return currencies.contains(type);
}

std::string Goods::Key() const {
  const std::string name = EnumNameGameItemType(type);
  // For money only the type counts, and for custom currencies the id too: gold is just "Gold",
  // bound or not. Things that are bound never share a stack with those that aren't.
  if (IsMoney()) return type == Type::CustomCurrency ? name + " " + id : name;
  if (about.empty()) return fmt::format("{} {}{}", name, id, isBound ? " bound" : "");
  return fmt::format("{} {}{} {}{} {} {}", name, id, isBound ? " bound" : "", Part(about, "/pet_info/stack_id"),
                     Part(about, "/metadata/nfi_metadata/stack_id"), Part(about, "/metadata/nft_metadata/token_id"),
                     Part(about, "/metadata/set_metadata/set_id"));
}

Goods Goods::Times(int64_t count) const {
  Goods goods(*this);
  goods.amount *= count;
  return goods;
}

std::vector<Goods> Exchange(Account& account, std::string_view reason, const Deal& deal) {
  const auto pays = Sum(deal.pays), gets = Sum(deal.gets);
  // Every payment is checked before the first change, so a refusal leaves the account untouched.
  for (auto& goods : pays | std::views::values) {
    if (CountFree(account, goods) >= goods.amount) continue;
    const auto* stack = Find(account, goods);
    // Of 5 with 3 in use, 2 are free: asking for 4 says that it's in use, asking for 6 that there
    // aren't enough.
    if (stack && stack->goods.amount >= goods.amount) throw Refusal{"It's in use: take it back first"};
    throw Refusal{goods.type == Goods::Type::Gold ? "You don't have enough gold" : "You don't have that"};
  }
  std::vector<Goods> paid;
  for (auto& [key, goods] : pays) {
    // An amount of 0 passes the check even without a stack, and at() would throw for it.
    if (goods.amount == 0) continue;
    auto& stack = account.owns.at(key);
    stack.goods.amount -= goods.amount;
    // Copied from the stack, which knows more than the demand did, and before the stack may be
    // erased. Used-up things lose their stack, money keeps an empty one.
    paid.push_back(stack.goods);
    paid.back().amount = goods.amount;
    if (stack.goods.amount == 0 && !goods.IsMoney()) account.owns.erase(key);
  }
  const int64_t now = SecondsNow();
  for (auto& [key, goods] : gets) {
    if (goods.amount == 0) continue;
    // More of the same joins the stack, which keeps its own details and the time when its first
    // came.
    const auto [entry, isNew] = account.owns.try_emplace(key, Stack{.goods = goods, .since = now});
    if (!isNew) entry->second.goods.amount += goods.amount;
  }
  account.entries.push_back({.at = now, .reason = std::string(reason), .deal = deal});
  // The oldest entry goes, so the books never hold more than MostEntries.
  if (account.entries.size() > MostEntries) account.entries.pop_front();
  return paid;
}

bool Has(const Account& account, const std::vector<Goods>& goods) {
  return std::ranges::all_of(Sum(goods) | std::views::values,
                             [&](auto& each) { return CountFree(account, each) >= each.amount; });
}

int64_t CountFree(const Account& account, const Goods& goods) {
  const auto found = account.owns.find(goods.Key());
  return found == account.owns.end() ? 0 : found->second.goods.amount - found->second.inUse;
}

void SetInUse(Account& account, const Goods& goods, int64_t count) {
  auto* stack = Find(account, goods);
  // The count replaces the old one and isn't added to it. With 3 owned, 4 is refused and -1
  // becomes 0; without a stack, 0 is fine and does nothing.
  if (count > (stack ? stack->goods.amount : 0)) throw Refusal{"You don't have that"};
  if (stack) stack->inUse = std::max<int64_t>(count, 0);
}

}  // namespace Vaziza::Loopback
