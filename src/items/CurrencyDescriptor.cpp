/*
 * Describes currencies and puts prices into words. The program's own currencies are built from
 * their type alone, custom ones are read from the wire, and both go by the id that
 * CurrencyCost::CurrencyId yields. FindCurrency takes a descriptor that is at hand, while
 * LoadCurrencies and LoadCurrency wait for descriptors to load; all of them pair a cost with its
 * descriptor. The messages about buying more then build on DisplayName.
 */
#include "items/CurrencyDescriptor.h"

#include "commands/Shop.h"
#include "core/Dates.h"
#include "core/Log.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "l10n/strings/items.h"

namespace Vaziza {

CurrencyDescriptor::CurrencyDescriptor(CurrencyType type) : GameItemType(ToGameItemType(type)) {
  // A custom currency has an id and a name of its own, which the type cannot supply; Read takes
  // them from the wire.
  if (type == CurrencyType::CustomCurrency) throw Error("currencyType must not be CustomCurrency");
  Id = Name = fbs::item::EnumNameCurrencyType(type);
  IsTradable = true;  // its items never are
}

Ref<const CurrencyDescriptor> CurrencyDescriptor::Read(const fbs::item::CustomCurrencyDescriptor& table) {
  using flatbuffers::GetString;
  auto currency = std::make_shared<CurrencyDescriptor>();
  currency->Id = GetString(table.id());
  currency->Name = GetString(table.name());
  currency->Description = GetString(table.description());
  currency->IsTradable = table.tradable();
  currency->PackUrl = GetString(table.pack_url());
  currency->ImageUrl = GetString(table.regular_url());
  currency->ThumbnailUrl = GetString(table.thumbnail_url());
  currency->BlindBoxId = GetString(table.gacha_id());
  // Without a positive time ExpiresAt stays empty, instead of becoming a date in 1970.
  if (table.expires_at() > 0) currency->ExpiresAt = FromUnixSeconds(table.expires_at());
  const auto rarityName = GetString(table.rarity());
  // Names are compared without regard to case; one that matches no rarity leaves the descriptor's
  // default in place.
  for (auto rarity : fbs::item::EnumValuesItemRarity()) {
    if (EqualsIgnoreCaseAscii(fbs::item::EnumNameItemRarity(rarity), rarityName)) currency->Rarity = rarity;
  }
  return currency;
}

CurrencyCostDescriptor CurrencyCostDescriptor::Of(const GameItem& item) {
  const auto type = ToCurrencyType(item.Type);
  if (!type) throw Error(fmt::format("GameItemType {} is not a currency", fbs::item::EnumNameGameItemType(item.Type)));
  // The cast gives null both for an item without a descriptor and for one whose descriptor is of
  // another kind, so the check below catches both.
  auto descriptor = std::dynamic_pointer_cast<const CurrencyDescriptor>(item.Descriptor());
  if (!descriptor) throw Error("GameItem is missing currency descriptor");
  std::optional<std::string> customId;
  // Other types leave the id empty, because costs are compared field by field: 5 gold with an id
  // would not equal 5 gold without one.
  if (*type == CurrencyType::CustomCurrency) customId = item.Id;
  return {{*type, item.Amount, std::move(customId)}, std::move(descriptor)};
}

std::string CurrencyCostDescriptor::DisplayName(bool showAmount) const {
  struct Names {
    LocalizedString Plural, Name;
  };
  // The position of a row must equal the value of its type. The empty row holds a place so that
  // later rows keep theirs, and its type gets an empty text.
  static constexpr Names names[] = {  // by CurrencyType
      {Strings::num_bubbles, Strings::bubbles},
      {Strings::num_gold, Strings::gold},
      {Strings::num_spin_tokens, Strings::spin_tokens},
      {Strings::num_lucky_tokens, Strings::lucky_tokens},
      {},
      {Strings::num_promo_tokens, Strings::promo_tokens},
      {Strings::num_room_boost_tokens, Strings::room_boost_tokens},
      {Strings::num_voice_tokens, Strings::voice_tokens},
      {Strings::num_quill_coins, Strings::quill_coins},
      {Strings::cash_amount, Strings::cash}};
  if (Cost.Type == CurrencyType::CustomCurrency) {
    const auto name = Descriptor ? Descriptor->Name : "";
    return showAmount ? Strings::amount_name.Format(Cost.Amount, name) : name;
  }
  // Guards the table against types added after its last row.
  if (static_cast<size_t>(Cost.Type) >= std::size(names)) return "";
  const auto& [plural, name] = names[static_cast<size_t>(Cost.Type)];
  if (name == LocalizedString::None) return "";
  return showAmount ? plural.FormatPlural(Cost.Amount) : name;
}

std::string CurrencyCostDescriptor::NotEnoughString() const {
  if (Cost.Type == CurrencyType::Gold) return Strings::not_enough_gold;
  return Strings::not_enough_currency.Format(DisplayName(false));
}

std::string CurrencyCostDescriptor::DoYouWantToBuyMoreString() const {
  if (Cost.Type == CurrencyType::Gold) return Strings::do_you_want_to_buy_more;
  return Strings::do_you_want_to_buy_more_currency.Format(DisplayName(false));
}

std::optional<CurrencyCostDescriptor> FindCurrency(const CurrencyCost& cost) {
  auto descriptor = FindDescriptor<CurrencyDescriptor>(cost.CurrencyId());
  if (!descriptor) return std::nullopt;
  return CurrencyCostDescriptor{cost, std::move(descriptor)};
}

Task<std::vector<CurrencyCostDescriptor>> LoadCurrencies(std::vector<CurrencyCost> costs) {
  std::vector<std::string> ids;
  for (auto& cost : costs) ids.push_back(cost.CurrencyId());
  const auto descriptors = co_await LoadDescriptors<CurrencyDescriptor>(std::move(ids));
  std::vector<CurrencyCostDescriptor> currencies;
  for (auto& cost : costs) {
    // Matched by id and not by position, as the loaded list may lack some ids and hold a repeated
    // one just once: two gold prices and an unknown one give two entries, both with the gold
    // descriptor.
    const auto found = std::ranges::find(descriptors, cost.CurrencyId(), &CurrencyDescriptor::Id);
    if (found != descriptors.end()) currencies.push_back({cost, *found});
    else Log::Info("Missing custom currency descriptor for {}", cost.CurrencyId());
  }
  co_return currencies;
}

Task<CurrencyCostDescriptor> LoadCurrency(CurrencyCost cost) {
  auto currencies = co_await LoadCurrencies({cost});
  if (currencies.empty()) ThrowMissingDescriptor(cost.CurrencyId());
  co_return std::move(currencies.front());
}

}  // namespace Vaziza
