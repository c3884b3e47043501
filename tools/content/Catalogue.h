/*
 * Reads the items of the town, their prices and what is given back for them into two maps, once,
 * when it is built. Afterwards it answers by id: whether an item is known, what it is called, and
 * its shop attributes as a FlatBuffers table in the caller's buffer. Nothing changes the maps
 * after the constructor.
 */
#pragma once
#include "content/Content.h"
#include "net/WireBuilder.h"

namespace Vaziza::Content {

// What there is to say of an item, besides how it is drawn: art/town/items.json, the gold bars of art/town/cash.json, and
// what the shop gives back for it.
class Catalogue {
 public:
  static std::vector<Path> Sources(const Path& art) {
    return {art / "town/items.json", art / "town/closet.json", art / "town/cash.json"};
  }

  explicit Catalogue(const Path& art) {
    for (auto& item : ReadJson(art / "town/items.json")) {
      const auto& record = item.at("fbs.item.GameItem");
      _items.emplace(record.at("id"), record.at("descriptor_metadata"));
    }
    // A bar is entered like any other item, so Sells() and NameOf() know it too. Its price goes in
    // before the recycling rows are read, and emplace keeps the first entry, so a later row with
    // the same id changes nothing.
    for (auto& bar : ReadJson(art / "town/cash.json").at("gold_bars")) {  // worth what stands on them
      const auto& record = bar.at("fbs.shop.CashShopItem").at("item");
      const auto& about = _items.emplace(record.at("id"), record.at("descriptor_metadata")).first->second;
      _sellPrices.emplace(record.at("id"), about.at("shop_attributes").at("sell_price"));
    }
    // A row without a cost is stored as null, which differs from having no row: it says that
    // nothing is given back, even if the rarity has a price.
    for (auto& row : ReadJson(art / "town/closet.json").at("recycling")) {  // of an item, or of all as rare
      _sellPrices.emplace(row.at(row.contains("id") ? "id" : "rarity"), row.value("fbs.item.CurrencyCost", OrderedJson()));
    }
  }
  bool Sells(const std::string& id) const { return _items.contains(id); }
  std::string NameOf(const std::string& id, const std::string& otherwise) const {
    return Sells(id) ? _items.at(id).at("name").get<std::string>() : otherwise;
  }
  flatbuffers::Offset<fbs::item::ShopAttributes> WriteShopAttributes(
      const std::string& id, WireBuilder& out, const std::vector<fbs::item::ColorTag>& colors = {}) const {
    // A null offset tells the caller to leave the field out.
    if (!Sells(id)) return 0;
    const auto& shop = _items.at(id).at("shop_attributes");
    const auto rarity = Find(fbs::item::EnumValuesItemRarity(), fbs::item::EnumNameItemRarity, shop.at("rarity"));
    const auto cost = WriteCost(shop.at("cost"), out);
    // Ids and names of rarities share one map, so two lookups are needed; the item's own entry
    // goes before that of its rarity.
    const auto own = _sellPrices.find(id), usual = _sellPrices.find(shop.at("rarity").get<std::string>());
    const auto& back = own != _sellPrices.end() ? own : usual;
    const auto sellPrice = back == _sellPrices.end() || back->second.is_null() ? 0 : WriteCost(back->second, out);
    const auto tags = colors.empty() ? 0 : out->CreateVector(colors);
    // Costs and tags had to be written before this: FlatBuffers can't begin another table or
    // vector while one is open.
    fbs::item::ShopAttributesBuilder attributes(out);
    attributes.add_cost(cost);
    attributes.add_sell_price(sellPrice);
    attributes.add_rarity(rarity);
    attributes.add_tradable(shop.value("tradable", false));
    attributes.add_color_tags(tags);
    return attributes.Finish();
  }

 private:
  static flatbuffers::Offset<fbs::item::CurrencyCost> WriteCost(const OrderedJson& price, WireBuilder& out) {
    const auto currency = Find(fbs::item::EnumValuesCurrencyType(), fbs::item::EnumNameCurrencyType, price.at("type"));
    const auto custom = price.value("custom_currency_id", std::string());
    return fbs::item::CreateCurrencyCost(out, price.at("amount"), currency, custom.empty() ? 0 : out.Text(custom));
  }
  template <class E, size_t count>
  static E Find(const E (&values)[count], const char* (*nameOf)(E), const std::string& name) {
    const auto found = std::ranges::find(values, name, nameOf);
    if (found == std::end(values)) throw Error(fmt::format("there is no value '{}'", name));
    return *found;
  }
  std::map<std::string, OrderedJson> _items, _sellPrices;
};

}  // namespace Vaziza::Content
