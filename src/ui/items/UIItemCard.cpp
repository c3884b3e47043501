/*
 * Draws one item as a card, whether it is owned, a plain game item or a shop offer. The Bind
 * functions turn their source into a Content, and Show writes the card from it, resetting what
 * later calls may have changed. So options come first, then a Bind, then adjustments such as
 * RefreshCost or UpdateIsWished. Show also keeps the item in _item and _owned, which the glow and
 * the quantity picker read later.
 */
#include "ui/items/UIItemCard.h"

#include "avatar/ClothingDescriptor.h"
#include "core/Log.h"
#include "device/AppearanceManager.h"
#include "items/ClothingItem.h"
#include "items/GameItemExtensions.h"
#include "l10n/strings/ui/items.h"
#include "net/NetworkExceptions.h"
#include "shop/ItemCollectionSection.h"
#include "shop/ShopPage.h"
#include "social/StringExtensions.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UIItemBadges.h"
#include "ui/items/UIItemCardQuantityPicker.h"
#include "ui/items/UIItemRarityStars.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCard, UIView)

using Option = UIItemCardOptions;

// What is left out is not shown.
struct UIItemCard::Content {
  Ref<const GameItem> Item{};
  Ref<const Vaziza::Item> Owned{};
  std::string Name{};
  std::optional<CurrencyCost> Cost{};
  std::string ImageUrl{};  // in place of the item's own picture
  Ref<const ClothingPaletteMap> Colors{};
  int32_t Quantity = 1;
  bool ForceQuantity = false;
  uint32_t PercentOff = 0, StockLeft = 0;
  bool HideImage = false, IsNew = false, IsPinned = false, IsSoldOut = false;
};

namespace {

std::optional<CurrencyCost> CostOf(const GameItem& item) {
  const auto attributes = GetShopAttributes(item);
  return attributes ? attributes->Cost : std::nullopt;
}

// A missing descriptor costs the card only what needs an owned item, such as the expiry and the
// quantity picker; the rest is still shown. Other exceptions pass through.
Ref<const Item> AsOwned(const GameItem& item) {
  try {
    return item.ToItem();
  } catch (const MissingDescriptorException&) {
    return nullptr;
  }
}

}  // namespace

Ref<UIItemCard> UIItemCard::Instantiate(UIItemCardOptions options) {
  auto card = UIView::Instantiate<UIItemCard>();
  card->SetOptions(options);
  return card;
}

Ref<UIItemCard> UIItemCard::Instantiate(const Ref<const GameItem>& item, UIItemCardOptions options,
                                        bool hideItemImage) {
  auto card = Instantiate(options);
  card->BindItem(item, hideItemImage);
  return card;
}

static bool IsInGrid(UIItemCardOptions options) {
  return !Has(options, Option::AutosizeName) && !Has(options, Option::Medium) && !Has(options, Option::Large) &&
         !Has(options, Option::Scale3X);
}

// What is too long for one line in small letters gets a second one, and the card stays as high as it is.
static void FitInGrid(UIItemCard& card, UILabel& name) {
  constexpr float Largest = 12, Smallest = 11, SmallestForLongWords = 9;
  // The measured width is scaled from the current font size to 11. A name 120 wide at size 12
  // would be 110 at size 11: in a label 100 wide that is long, so it gets 11 down to 9; in one 115
  // wide it gets 12 down to 11. Before layout the width is 0 and the name counts as short.
  const float size = name.ResolvedStyle().Text().fontSize.Value(), width = name.Layout().width;
  const bool isLong = width > 0 && name.MeasureText(name.Text()).x * Smallest / size > width;
  name.SetAutoSizingFontSize(isLong ? Smallest : Largest);
  name.SetMinFontSize(isLong ? SmallestForLongWords : Smallest);
  card.EnableInClassList("item-card--long-name", isLong);
}

void UIItemCard::Bind() {
  // A name set before layout has no width to be measured against, so it is fitted again once the
  // label gets its size.
  _nameLabel->RegisterCallback<Engine::GeometryChangedEvent>([this] {
    if (IsInGrid(_options)) FitInGrid(*this, *_nameLabel);
  }).Keep();
  _quantityPicker->OnQuantityChanged = [this](const Ref<const GameItem>& item, int32_t quantity) {
    if (OnQuantityPickerChange) OnQuantityPickerChange(item, quantity);
  };
  Show({});
}

void UIItemCard::OnDispose() { PrepareForReuse(); }

// Touches only classes, name and stars. Secret, FadedStyle and the image quality are read by Show,
// so a card that is already bound keeps its old look in these until it is bound again.
void UIItemCard::SetOptions(UIItemCardOptions options) {
  _options = options;
  EnableInClassList("item-card-medium", Has(options, Option::Medium));
  EnableInClassList("item-card-large", Has(options, Option::Large));
  EnableInClassList("scale3x", Has(options, Option::Scale3X));
  EnableInClassList("rarity-scrim", Has(options, Option::BottomRarityScrim));
  EnableInClassList("no-lightmode", Has(options, Option::NoLightMode));
  _nameLabel->SetDisplay(Has(options, Option::Name) && !Has(options, Option::HideNameAndStars));
  _nameLabel->SetAutoSizingFontSize(Has(options, Option::AutosizeName) ? 33 : 0);
  _nameLabel->SetMinFontSize(1);
  if (IsInGrid(options)) FitInGrid(*this, *_nameLabel);
  _starsContainer->SetDisplay(Has(options, Option::Rarity) && !Has(options, Option::HideNameAndStars));
}

// --- What it shows

void UIItemCard::BindItem(const Ref<const Item>& item, Ref<const ClothingPaletteMap> colors) {
  const auto shown = item->ToGameItem();
  Show({.Item = shown,
        .Owned = item,
        .Name = shown->DisplayName(),
        .Cost = CostOf(*shown),
        .Colors = std::move(colors),
        .Quantity = shown->Amount,
        .IsNew = item->IsNew});
}

void UIItemCard::BindItem(const Ref<const GameItem>& item, bool hideItemImage) {
  // Types whose quantity is significant show it even when it is 1, except the blind box spin
  // currency.
  Show({.Item = item,
        .Owned = AsOwned(*item),
        .Name = item->DisplayName(),
        .Cost = CostOf(*item),
        .Quantity = item->Amount,
        .ForceQuantity = HasSignificantQuantity(item->Type) && !item->IsBlindBoxSpinCurrency(),
        .HideImage = hideItemImage,
        .IsNew = IsNewlyAcquired(*item),
        .IsPinned = item->IsPinned});
}

void UIItemCard::BindEntry(const Shop::ShopItemEntry& entry) {
  BindItem(entry.Item);
  // Has to follow BindItem, which sets this badge from the item itself. IsUnseen decides alone
  // here, even without the New option.
  _newBadge->SetDisplay(entry.IsUnseen);
}

void UIItemCard::BindOffer(const Shop::CollectionOfferItem& item) {
  const auto& offer = *item.Offer;
  // Only the first reward is shown. An offer without rewards gets no name and, as ShowPicture
  // needs an item, no picture even if it has an ImageUrl.
  const auto reward = offer.Rewards.empty() ? nullptr : offer.Rewards.front();
  Content content{.Item = reward,
                  .Cost = offer.Price(),
                  .ImageUrl = offer.ImageUrl,
                  .PercentOff = offer.PctOff,
                  .IsSoldOut = item.IsSoldOut()};
  if (reward) {
    content.Owned = AsOwned(*reward);
    content.Name = offer.DisplayName();
  }
  // Unlimited stock leaves this at 0, which hides the label, as does a limited stock with nothing
  // left.
  if (item.HasLimitedStock) content.StockLeft = offer.LimitedStockRemaining;
  // With several rewards the quantity stays 1, unforced, so no number appears. A lone reward of 5
  // shows its 5, and a lone currency shows its amount even at 1.
  if (offer.Rewards.size() == 1) {
    content.Quantity = reward->Amount;
    content.ForceQuantity = reward->IsCurrency();
  }
  Show(std::move(content));
}

void UIItemCard::Show(Content content) {
  // Items are the same if their keys match. Then the picture is not unloaded before it is loaded
  // again, and a running glow goes on. A null on either side counts as different.
  const bool isSame = _item && content.Item && _item->Key() == content.Item->Key();
  if (!isSame) PrepareForReuse();
  // Assigned only after PrepareForReuse, which clears both members.
  const auto& item = _item = content.Item;
  const auto& owned = _owned = content.Owned;
  const auto descriptor = owned ? owned->Descriptor() : item ? item->Descriptor() : nullptr;
  const auto rarity = item ? item->Rarity : ItemRarity::None;
  const bool isAlt = item && UseAltAppearance(*item), isSecret = Has(_options, Option::Secret);

  EnableInClassList("faded", Has(_options, Option::FadedStyle));
  EnableInClassList("alt", isAlt);
  EnableInClassList("item-card--sold-out", content.IsSoldOut);
  // SetCardWhite(false) leaves white-out-end behind, so both of its classes are removed.
  for (auto state : {"item-card--premium-gold", "white-out", "white-out-end"}) RemoveFromClassList(state);
  SetRarityClass(*this, rarity);
  SetCheckedPseudoState(false);
  // What callers told about the previous binding goes back to neutral: won for the one style, not
  // won for the legacy one, since these are the states without a class.
  UpdateItemWon(true);
  UpdateLegacyItemCardWon(false);
  UpdateIsWished(false);
  _directOnlyBadge->SetDisplay(false);

  // Not even a secret hides what is rarest.
  if (isAlt && rarity == ItemRarity::Mythical) {
    const bool isLight = LightMode::IsEnabled() && !Has(_options, Option::NoLightMode);
    SetName(WithGradient(content.Name,
                         isLight ? TextGradient::MythicalGradientLightMode : TextGradient::MythicalGradient));
  } else {
    SetName(isSecret && item ? Strings::secret_item_name.Format() : content.Name);
  }
  ShowPicture(content, isAlt);
  RefreshCost(content.Cost);
  // Comes after RefreshCost, because it takes over the label that says free. A later RefreshCost
  // brings the price back.
  if (content.IsSoldOut) ShowSoldOut();
  _discount->SetDisplay(content.PercentOff > 0);
  _discountText->SetText(Strings::percent_off, content.PercentOff);
  _stock->SetDisplay(content.StockLeft > 0);
  _stockLabel->SetPluralText(Strings::num_items_left, content.StockLeft);
  UpdateQuantity(content.Quantity, content.ForceQuantity);
  UpdateQuantityPicker(0);
  ShowExpiry(owned ? owned->ExpiresAt() : std::nullopt);
  _starsContainer->SetUp(descriptor.get(), isSecret, !Has(_options, Option::Large | Option::UltraImageQuality));
  _newBadge->SetDisplay(content.IsNew && Has(_options, Option::New));
  _pinnedIcon->SetDisplay(content.IsPinned);
  _effectsIcon->SetDisplay(descriptor && descriptor->HasEffects());
  // GiftWrapper is compared as a whole: BoxCard3D contains all its flags, so testing for the flags
  // would take the badges from those cards too.
  _itemBadges->SetUp(Has(_options, Option::NoBadges) || _options == Option::GiftWrapper ? nullptr : owned);
}

void UIItemCard::ShowPicture(const Content& content, bool isAlt) {
  if (!content.Item || content.HideImage) {
    _image->Style().SetBackgroundColor(Engine::StyleKeyword::Null);  // that of a background was one
    return _image->Unload();
  }
  const auto quality = Has(_options, Option::UltraImageQuality)  ? ImageQuality::Ultra
                       : Has(_options, Option::HighImageQuality) ? ImageQuality::High
                                                                 : ImageQuality::Standard;
  ItemImageOptions options{.quality = quality, .colors = content.Colors};
  if (Has(_options, Option::Secret)) {
    options.mask = isAlt ? ImageMask::ContainerSecretItem() : ImageMask::RegularSecretItem();
  }
  if (const auto* clothing = dynamic_cast<const ClothingItem*>(content.Owned.get())) {
    options.styleIndex = clothing->StyleIndex;
  }
  LoadItemImage(*_image, *content.Item, options);
  if (!content.ImageUrl.empty()) _image->Load(content.ImageUrl, {.mask = options.mask});
}

void UIItemCard::ShowExpiry(std::optional<Clock::Utc> expiresAt) {
  _expiryContainer->SetDisplay(expiresAt.has_value());
  RemoveFromClassList("item-card--expired");
  if (!expiresAt) return _expiry.Stop();
  _expiry.Start(*_expiryLabel, {.End = expiresAt, .OnEnd = [this] {
                                  _expiryLabel->SetText(Strings::expired);
                                  AddToClassList("item-card--expired");
                                }});
}

// Texts and badges stay as they are until the next Show, which then treats its item as a new one
// because _item is empty. Disposal comes here too, since the countdown and the glow call back into
// this card.
void UIItemCard::PrepareForReuse() {
  _item = nullptr;
  _owned = nullptr;
  _image->Unload();
  _expiry.Stop();
  _glow.Stop();
}

// --- What is told afterwards

void UIItemCard::SetName(std::string name) {
  _name = std::move(name);
  _nameLabel->SetPrelocalizedText(_name);
  // A new text can leave the label's size as it was, and then no geometry event would refit it.
  if (IsInGrid(_options)) FitInGrid(*this, *_nameLabel);
}

void UIItemCard::DisplayAsPremiumGoldReward() {
  AddToClassList("item-card--premium-gold");
  SetName(Strings::lm_plus_bonus_gold.Format());
}

void UIItemCard::DisplayAsWebPaymentBonusReward() {
  _directOnlyBadge->SetDisplay(true);
  SetName(Strings::web_bonus_gold.Format());
}

void UIItemCard::UpdateQuantity(int32_t quantity, bool force) {
  _quantity->SetDisplay(quantity > 1 || force);
  _quantity->SetText(Strings::x_amount, quantity);
}

void UIItemCard::RefreshCost(const std::optional<CurrencyCost>& cost) {
  const bool hasCost = cost && Has(_options, Option::Cost);
  // An amount of 0 swaps the price for the free label; no cost, or no Cost option, hides both.
  _cost->SetDisplay(hasCost && cost->Amount != 0);
  _costFree->SetDisplay(hasCost && cost->Amount == 0);
  // ShowSoldOut writes to the same label, so its text is set back each time.
  _costFree->SetText(Strings::free);
  if (hasCost) _cost->SetCurrency(*cost);
}

void UIItemCard::ShowSoldOut() {
  _cost->SetDisplay(false);
  _costFree->SetDisplay(Has(_options, Option::Cost));
  _costFree->SetText(Strings::sold_out);
}

void UIItemCard::UpdateNFITemplateBadge(bool isTemplate) { _itemBadges->UpdateNFITemplateBadge(isTemplate); }
void UIItemCard::UpdateItemWon(bool won) { EnableInClassList("item-card--not-won-yet", !won); }
void UIItemCard::UpdateLegacyItemCardWon(bool won) { EnableInClassList("item-card--won", won); }
void UIItemCard::UpdateIsWished(bool isWished) { _wishContainer->SetDisplay(isWished); }

void UIItemCard::SetCardWhite(bool white) {
  EnableInClassList("white-out", white);
  EnableInClassList("white-out-end", !white);
}

void UIItemCard::PlayGlowAnimation(float seconds) {
  // One glow at a time: a call while _glow is valid is ignored, along with its duration.
  if (_glow.IsValid()) return;
  // The rainbow's tweens belong to the group for lower rarities too, but its image is hidden then.
  const bool hasRainbow = _item && _item->Rarity > ItemRarity::Epic;
  _glowEffectImage->SetDisplay(true);
  _rainbowImage->SetDisplay(hasRainbow);
  _glow = Tween::Group(StyleOf(*this))
              .Element(TweenOpacity(*_glowEffectImage, 0.1f, 1).Duration(seconds).PingPong().EaseInOutSine())
              .Element(TweenOpacity(*_rainbowImage, 0, 0.5f).Duration(seconds).PingPong())
              .Element(TweenScale(*_rainbowImage, 0.25f, 2).Duration(seconds).EaseOutCubic())
              .OnStop([this] {
                _glowEffectImage->SetDisplay(false);
                _rainbowImage->SetDisplay(false);
              });
  UIAnimation::Interactive(_glow).Play();
}

void UIItemCard::UpdateQuantityPicker(int32_t quantity) {
  // With 5 owned and 2 chosen, the picker shows 2. With 0 chosen, a single one or no owned item,
  // it gives way to the number.
  const bool hasChoice = quantity > 0 && _owned && _owned->Count() > 1;
  _quantityPicker->SetDisplay(hasChoice);
  _quantity->SetVisible(!hasChoice);  // the picker says it, in the same corner
  if (hasChoice) _quantityPicker->SetUp(_owned->ToGameItem(), quantity);
}

}  // namespace Vaziza::UI
