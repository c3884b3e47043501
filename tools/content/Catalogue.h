#pragma once
#include "content/Content.h"
#include "net/WireBuilder.h"

namespace Vaziza::Content {

// What there is to say of an item, besides how it is drawn: art/town/items.json.
class Catalogue {
 public:
  explicit Catalogue(const Path& file) {
    for (auto& item : ReadJson(file)) {
      const auto& record = item.at("fbs.item.GameItem");
      _items.emplace(record.at("id"), record.at("descriptor_metadata"));
    }
  }
  bool Sells(const std::string& id) const { return _items.contains(id); }
  std::string NameOf(const std::string& id, const std::string& otherwise) const {
    return Sells(id) ? _items.at(id).at("name").get<std::string>() : otherwise;
  }
  flatbuffers::Offset<fbs::item::ShopAttributes> WriteShopAttributes(const std::string& id, WireBuilder& out) const {
    if (!Sells(id)) return 0;
    const auto& shop = _items.at(id).at("shop_attributes");
    const auto& price = shop.at("cost");
    const auto currency = Find(fbs::item::EnumValuesCurrencyType(), fbs::item::EnumNameCurrencyType, price.at("type"));
    const auto rarity = Find(fbs::item::EnumValuesItemRarity(), fbs::item::EnumNameItemRarity, shop.at("rarity"));
    const auto cost = fbs::item::CreateCurrencyCost(out, price.at("amount"), currency);
    fbs::item::ShopAttributesBuilder attributes(out);
    attributes.add_cost(cost);
    attributes.add_rarity(rarity);
    attributes.add_tradable(shop.value("tradable", false));
    return attributes.Finish();
  }

 private:
  template <class E, size_t count>
  static E Find(const E (&values)[count], const char* (*nameOf)(E), const std::string& name) {
    const auto found = std::ranges::find(values, name, nameOf);
    if (found == std::end(values)) throw Error(fmt::format("there is no value '{}'", name));
    return *found;
  }
  std::map<std::string, OrderedJson> _items;
};

}  // namespace Vaziza::Content
