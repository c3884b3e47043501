/*
 * Decides what an item's page shows in each mode, which labels the item gets, and how labels,
 * rarities and bonus rewards read. The pet descriptor has to be loaded first with
 * GetPetDescriptor, because EnumerateItemLabels can't wait and takes the result as an argument.
 * Each label then yields its icon, title and description through TextsOf, which holds the fixed
 * texts. What varies, such as a number or the end of a lock, travels in the label itself and is
 * put into words by TitleString.
 */
#include "screens/items/ItemInfoTexts.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/ClothingDescriptor.h"
#include "commands/DeepLinkBuilder.h"
#include "device/AppearanceManager.h"
#include "device/Palettes.h"
#include "items/GameItemExtensions.h"
#include "items/IDescriptors.h"
#include "items/RarityColors.h"
#include "items/SetDescriptor.h"
#include "l10n/Culture.h"
#include "l10n/Duration.h"
#include "l10n/strings/screens/items.h"
#include "social/StringExtensions.h"

namespace Vaziza {

using Label = ItemInfoTextLabel;
using Kind = Label::Kind;

bool ShouldShowGetFromOtherPlaceButton(ItemInfoMode mode) {
  using enum ItemInfoMode;
  return mode == Showcase || mode == Browse || mode == Default || mode == Closet;
}

bool ShouldShowFavoriteButton(ItemInfoMode mode) {
  using enum ItemInfoMode;
  // The modes with the button are listed, so a new mode goes without it until it is added here.
  switch (mode) {
    case Shop: case Browse: case MarketplaceItemDetails: case Default: case Missions: case Closet:
    case InventoryCollection: return true;
    default: return false;
  }
}

bool ShouldShowInspiredBy(ItemInfoMode mode) { return mode != ItemInfoMode::Missions; }
bool ShouldShowHashtags(ItemInfoMode mode) { return mode != ItemInfoMode::Missions; }

// --- Labels

Task<Ref<const CharacterDescriptor>> GetPetDescriptor(Ref<const GameItem> item) {
  // An item that is itself a pet gives its own descriptor without loading. Clothing that stands
  // for a pet only knows the character's id, so that one is loaded; anything else gives null.
  const auto descriptor = item->Descriptor();
  if (auto pet = std::dynamic_pointer_cast<const CharacterDescriptor>(descriptor)) co_return pet;
  if (!descriptor || !IsPetClothing(*descriptor)) co_return nullptr;
  co_return co_await LoadDescriptor<CharacterDescriptor>(
      static_cast<const ClothingDescriptor&>(*descriptor).CharacterId);
}

static std::optional<Clock::Utc> LockedUntil(const GameItem& item, const ItemDescriptor* descriptor) {
  // An account-bound item has no countdown, which leaves EnumerateItemLabels free to give it the
  // account-bound label instead.
  if (!descriptor || !descriptor->ShopAttributes || item.IsAccountBound) return std::nullopt;
  const auto until = descriptor->ShopAttributes->BecomesTradableAt;
  // A time that has passed counts as no lock, so the label is gone the next time the labels are
  // made.
  return until > Clock::Current().UtcNow() ? std::optional(until) : std::nullopt;
}

std::vector<Label> EnumerateItemLabels(const ItemInfoConfiguration& about, const CharacterDescriptor* pet) {
  const auto* won = about.Get<ItemInfoConfiguration::GachaItemInfo>();
  // A secret prize gets this label alone. Going on would give it away through its set, pet or
  // effects.
  if (won && won->IsSecret()) return {{Kind::SecretItem}};

  const auto& item = *about.Item;
  const auto descriptor = item.Descriptor();
  std::vector<Label> labels;
  const auto* listing = about.Get<ItemInfoConfiguration::MarketplaceListingInfo>();
  if (item.IsNFI() || item.IsNFITemplate()) {
    const auto* copy = item.Metadata && item.Metadata->NFIItemData ? &*item.Metadata->NFIItemData : nullptr;
    labels.push_back({.Type = Kind::Nfi, .Number = copy ? std::optional(copy->Number) : std::nullopt});
  } else if (listing && listing->IsNFI) {
    labels.push_back({Kind::Nfi});
  }

  // The set is named only if its descriptor can be found; otherwise a part of it simply has no
  // such label. An item that is a set itself is never also labelled as part of one.
  const auto set = item.Metadata ? FindDescriptor<SetDescriptor>(item.Metadata->SetId()) : nullptr;
  if (item.IsNFT() || dynamic_cast<const SetDescriptor*>(descriptor.get())) labels.push_back({Kind::Set});
  else if (set) labels.push_back({.Type = Kind::PartOfSet, .Id = set->Id, .Name = set->Name});

  const bool isSigned = descriptor && !descriptor->SignatureImageUrl().empty();
  const auto lockedUntil = LockedUntil(item, descriptor.get());
  if (isSigned) labels.push_back({Kind::SignatureItem});
  // A running lock takes the place of the account-bound label, and so does a signature. A signed
  // item that is locked gets both SignatureItem and LockedItem; one that is signed and
  // account-bound gets only SignatureItem of these.
  if (lockedUntil) labels.push_back({.Type = Kind::LockedItem, .BecomesTradableAt = *lockedUntil});
  else if (item.HasAccountBoundIndicator() && !isSigned) labels.push_back({Kind::AccountBoundItem});
  if (item.IsNFT()) labels.push_back({Kind::Nft});
  // An item that is a gift and also opens like a lootbox is labelled only as a gift.
  if (IsGift(item)) labels.push_back({Kind::Gift});
  else if (IsLootboxOrHatchable(item)) labels.push_back({Kind::Lootbox});
  if (item.HasEffects()) labels.push_back({Kind::Effects});
  // The same pointer means that the item is the pet itself. The label is for clothing that brings
  // a pet along.
  if (pet && pet != descriptor.get()) labels.push_back({.Type = Kind::Pet, .Name = pet->Name, .IconUrl = pet->IconOverrideURL});
  if (!GetAnimationOverrides(item).empty()) labels.push_back({Kind::AnimationOverrides});
  const auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor.get());
  if (clothing && clothing->IsMultiStyle()) labels.push_back({Kind::MultiStyleItem});
  return labels;
}

namespace {

struct LabelTexts {
  // Views string literals, which is why IconClass can return it after the LabelTexts it came from
  // is gone.
  std::string_view Icon{};
  LocalizedString Title{}, Description{};
};

// There is no default, so a compiler that warns of unhandled enum values points here when a kind
// is added. An empty title belongs to the kinds whose title TitleString makes from the label's own
// data.
LabelTexts TextsOf(Kind kind) {
  switch (kind) {
    case Kind::Nfi: return {"", {}, Strings::item_is_nfi};
    case Kind::LockedItem: return {"icon-trade-locked", Strings::locked, Strings::item_temporarily_locked};
    case Kind::AccountBoundItem:
      return {"icon-non-tradable", Strings::account_bound, Strings::item_cannot_be_traded};
    case Kind::Nft: return {"icon-non-tradable", Strings::nft_account_bound, Strings::item_cannot_be_traded};
    case Kind::Gift: return {"icon-gift", Strings::gift_only, Strings::item_can_only_be_gifted};
    case Kind::Lootbox: return {"icon-blind-box", Strings::chest, Strings::rewards_random_item_opened};
    case Kind::Effects: return {"icon-outfit-auras", Strings::effects, Strings::item_includes_visual_effects};
    case Kind::Set: return {"icon-outfit-sets", Strings::set, Strings::items_in_set_can_only_be_sold_together};
    case Kind::PartOfSet: return {"icon-outfit-sets"};
    case Kind::SecretItem:
      return {"icon-blind-box", Strings::secret, Strings::secret_items_will_reveal_when_acquired};
    case Kind::AnimationOverrides:
      return {"icon-motion", Strings::movement_style, Strings::item_contains_movements_styles};
    case Kind::MultiStyleItem: return {"icon-multistyle", Strings::multi_style, Strings::item_has_multiple_appearances};
    case Kind::SignatureItem:
      return {"icon-signature", Strings::signature_item, Strings::signature_items_are_exclusive};
    case Kind::Pet: return {};
  }
  return {};
}

}  // namespace

std::string_view IconClass(const Label& label) { return TextsOf(label.Type).Icon; }
std::string DescriptionString(const Label& label) { return TextsOf(label.Type).Description; }

std::string TitleString(const Label& label, bool verbose) {
  switch (label.Type) {
    case Kind::Nfi: return Boldened("#" + (label.Number ? fmt::to_string(*label.Number) : "???"));
    case Kind::Pet: return label.Name;
    case Kind::PartOfSet:
      // The title is a sentence with a link to the page of the set, so it needs the label's Id and
      // not its Name.
      return Strings::this_item_is_part_of_set.Format(
          DeepLinkBuilder::BuildItemDetailsLink(label.Id, GameItemType::Set));
    case Kind::LockedItem:
      // The short form leaves the switch and takes the fixed title at the end, without the time.
      if (!verbose) break;
      return Strings::locked_with_description.Format(
          Strings::tradable_in.Format(FormatTradable(label.BecomesTradableAt)));
    default: break;
  }
  return TextsOf(label.Type).Title;
}

// --- Others

std::string WithRarityColor(std::string_view text, ItemRarity rarity) {
  // Every rarity but mythical has one plain colour. The gradient is picked for the light or dark
  // mode at the time of the call, so a text made earlier doesn't follow a later switch.
  if (rarity != ItemRarity::Mythical) return Colored(text, ToTextColor(rarity));
  return WithGradient(text, UI::LightMode::IsEnabled() ? TextGradient::MythicalGradientLightMode
                                                       : TextGradient::MythicalGradient);
}

std::string FormatTradable(Clock::Utc becomesTradableAt) {
  const auto span = std::chrono::duration_cast<std::chrono::seconds>(becomesTradableAt - Clock::Current().UtcNow());
  // The item may become tradable between the making of the label and this call, so a negative span
  // is raised to 0. The flag turns true only above seven days: eight days pass true, exactly seven
  // pass false.
  return DurationText(std::max(span, std::chrono::seconds(0)), span > std::chrono::days(7));
}

std::string BonusRewardName(GachaBonusRewardType type) {
  switch (type) {
    case GachaBonusRewardType::Progress: return Strings::progress_reward;
    case GachaBonusRewardType::Kompu: return Strings::completion_reward;
    case GachaBonusRewardType::LimitedTimeKompu: return Strings::limited_time_bonus_reward;
    case GachaBonusRewardType::SpinProgress: return Strings::spin_reward;
    case GachaBonusRewardType::SecretReward: return Strings::secret_upper;
  }
  return {};  // of newer servers
}

std::string BonusRewardDescription(GachaBonusRewardType type, const GameItem& item) {
  // A lambda, so that the name is prepared only for the two rewards that mention it. It is put in
  // upper case while still plain, before the colour and the bold are added, as these would be
  // changed along with it.
  const auto rarity = [&] {
    const auto name = Localization::Culture::Current().ToUpper(std::string(ToLocalizedString(item.Rarity)));
    return Boldened(WithRarityColor(name, item.Rarity));
  };
  switch (type) {
    case GachaBonusRewardType::Progress: return Strings::progress_reward_description;
    case GachaBonusRewardType::Kompu: return Strings::kompu_description.Format(rarity());
    case GachaBonusRewardType::LimitedTimeKompu: return Strings::limited_time_kompu_description.Format(rarity());
    case GachaBonusRewardType::SpinProgress: return Strings::spin_reward_description;
    case GachaBonusRewardType::SecretReward: return Strings::secret_upper;
  }
  return {};
}

}  // namespace Vaziza
