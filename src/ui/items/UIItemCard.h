#pragma once
#include "base/Flags.h"
#include "core/tween/Tween.h"
#include "items/CurrencyCost.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza {

class ClothingPaletteMap;
class GameItem;
class Item;
namespace Shop {
struct CollectionOfferItem;
struct ShopItemEntry;
}  // namespace Shop

namespace UI {

class UICurrency;
class UIImage;
class UIItemBadges;
class UIItemCardQuantityPicker;
class UIItemRarityStars;

enum class UIItemCardOptions : uint32_t {
  None = 0,
  Name = 1,
  Rarity = 2,  // its stars
  Cost = 4,
  Large = 8,
  New = 16,  // marks what is new
  Medium = 32,
  Scale3X = 64,
  HighImageQuality = 128,
  UltraImageQuality = 256,
  FadedStyle = 1024,
  NoLightMode = 2048,  // looks as in the dark
  NoBadges = 4096,
  AutosizeName = 8192,
  BottomRarityScrim = 32768,  // the colour of the rarity rises from below
  HideNameAndStars = 65536,   // they stand elsewhere
  Secret = 131072,            // nobody can tell what it is

  Shop = Rarity | Cost,
  Marketplace = Rarity | Cost | HideNameAndStars,
  CompactBlindboxBonusReward = Medium | NoBadges | BottomRarityScrim,
  BlindboxBonusReward = Medium | NoBadges,
  BoxCard3D = Name | Rarity | Large | UltraImageQuality | AutosizeName,
  RewardDialog = BoxCard3D | Scale3X,
  GiftWrapper = Name | Rarity | Large | UltraImageQuality,
  Default = Name | Rarity | New,
  RewardSummary = Name | Rarity,
  EventProgressRewards = Name | Rarity | Medium,
  Wishlist = Marketplace | HighImageQuality,
  SaleReward = Name | Rarity,
};
FLAGS(UIItemCardOptions)

// One item on its plinth, wherever the client shows one. It is as wide as it is told to be.
//
//   auto card = UIItemCard::Instantiate(UIItemCardOptions::Default);
//   card->BindItem(item);
//   card->UpdateIsWished(true);
//
// Each of the Bind functions sets all that the card shows. What is told afterwards holds until the next.
class UIItemCard : public UIView {
  VIEW(UIItemCard)

 public:
  static Ref<UIItemCard> Instantiate(UIItemCardOptions options);
  static Ref<UIItemCard> Instantiate(const Ref<const GameItem>& item, UIItemCardOptions options,
                                     bool hideItemImage = false);

  UIItemCardOptions Options() const { return _options; }
  void SetOptions(UIItemCardOptions options);  // for the next item
  void BindItem(const Ref<const Item>& item, Ref<const ClothingPaletteMap> colors = nullptr);  // of the user
  void BindItem(const Ref<const GameItem>& item, bool hideItemImage = false);
  void BindOffer(const Shop::CollectionOfferItem& offer);
  void BindEntry(const Shop::ShopItemEntry& entry);
  void PrepareForReuse();

  const std::string& ItemName() const { return _name; }  // as a label shows it
  void DisplayAsPremiumGoldReward();
  void DisplayAsWebPaymentBonusReward();
  void UpdateQuantity(int32_t quantity, bool force = false);  // one alone needs no number
  void RefreshCost(const std::optional<CurrencyCost>& cost);
  void UpdateNFITemplateBadge(bool isTemplate);
  void UpdateItemWon(bool won);
  void UpdateLegacyItemCardWon(bool won);
  void UpdateIsWished(bool isWished);
  static constexpr float SecretWhiteTweenDuration = 1.5f, SecretWhiteToRevealTweenDuration = 0.25f;  // seconds
  void SetCardWhite(bool white);  // slowly, and back; the style sheet has the same durations
  void PlayGlowAnimation(float seconds);

  std::function<void(const Ref<const GameItem>& item, int32_t quantity)> OnQuantityPickerChange;
  void UpdateQuantityPicker(int32_t quantity);  // how many are chosen; none: nothing to choose from

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  struct Content;
  void Show(Content content);
  void ShowPicture(const Content& content, bool isAlt);
  void ShowSoldOut();
  void ShowExpiry(std::optional<Clock::Utc> expiresAt);
  void SetName(std::string name);

  BIND(VisualElement, _border);
  BIND(VisualElement, _rainbowImage);
  BIND(VisualElement, _glowEffectImage);
  BIND(UIImage, _image);
  BIND(VisualElement, _newBadge);
  BIND(VisualElement, _pinnedIcon);
  BIND(VisualElement, _wishContainer);
  BIND(VisualElement, _directOnlyBadge);
  BIND(VisualElement, _discount);
  BIND(UILabel, _discountText);
  BIND(VisualElement, _stock);
  BIND(UILabel, _stockLabel);
  BIND(VisualElement, _expiryContainer);
  BIND(UILabel, _expiryLabel);
  BIND(UIItemBadges, _itemBadges);
  BIND(VisualElement, _effectsIcon);
  BIND(UILabel, _quantity);
  BIND(UIItemCardQuantityPicker, _quantityPicker);
  BIND(UILabel, _nameLabel);
  BIND(UIItemRarityStars, _starsContainer);
  BIND(UICurrency, _cost);
  BIND(UILabel, _costFree);

  UIItemCardOptions _options{};
  Ref<const GameItem> _item;
  Ref<const Item> _owned;  // the same as somebody has it; none: nobody does
  std::string _name;
  Countdown _expiry;
  Tween _glow;
};

}  // namespace UI

}  // namespace Vaziza
