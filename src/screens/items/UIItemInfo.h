/*
 * Declares the page for a single item, built around an ItemInfoConfiguration that holds the item
 * and the setting in which it is shown. What the page learns later sits beside it in optional
 * members, so that not yet known stays distinct from a known answer. Methods that draw, load and
 * act are kept in separate groups and share these members. The menu actions are built from the
 * same state when the menu is opened, and hiding, removing or recycling the item ends by closing
 * the page.
 */
#pragma once
#include "core/Newest.h"
#include "items/ItemDetails.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/items/GetFromOtherPlaceConfig.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

// An incomplete type is enough here although TakeAway takes one by value: only code that defines
// or calls that method needs the full definition.
struct AskWhether;
struct ClothingDescriptor;
namespace Shop {
struct ItemCollectionStockUpdate;
struct MarketplaceItem;
}

namespace UI {

class UIItemInfoExpandedTopBar;
class UIItemInfoFloatingButtons;
class UIItemInfoHashtag;
class UIItemInfoPurchaseLimit;
class UIItemContainerInfo;
class UIItemInfoSetContents;
class UIPetInventoryItems;
class UIItemInfoStyleSelector;
class UIItemInfoTextLabels;
class UIItemRarityStars;
class UILabel;
class UIMarketplaceItemStats;
class UIPageIndicator;
class UIScrollView;
class UISimilarLooks;
class UISkeletonLabel;
class UIWallet;

// The page about an item, wherever the client shows one: what it is, what it costs, what can be done with it. Screens
// open it with ShowItemInfo.
class UIItemInfo : public UINavigationView {
  VIEW(UIItemInfo)

 public:
  static Ref<UIItemInfo> Instantiate(ItemInfoConfiguration configuration);

  // Both questions are static and look only at a configuration, so they can be answered without a
  // page.
  static bool CanShowMoreButton(const ItemInfoConfiguration& about);
  static std::vector<CurrencyCost> WalletOf(const ItemInfoConfiguration& about);  // empty: it costs nothing

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  // --- What is shown follows from what is known: nothing of this loads.
  void Show();
  void ShowName();
  void ShowPetItems();
  void ShowOwnedAmount();
  void ShowBonusReward();
  void ShowProgress();
  void ShowDetails();
  void ShowMarket();
  void ShowCountdown();
  void ShowTopBar();

  void LoadDetails();
  void LoadWish();
  void OnLoaded();
  std::optional<GetFromOtherPlaceConfig> FindOtherPlace() const;
  Shop::MarketplaceItem MarketItem() const;
  void Replace(Ref<const GameItem> item);  // the same, as it is now
  void ReplacePet(Ref<const PetInfo> info);
  void OnPetRenamed(const GameItem& pet);
  void OnStockChange(const Shop::ItemCollectionStockUpdate& change);

  void UseSheet();  // its drawer, and the layers around that
  void LeaveSheet();
  void OnDrawerMoved(float translation);
  void KeepThingInSight(bool isBesideWords);

  void Close();
  void OpenMenu(const Ref<Engine::VisualElement>& origin);
  void ToggleWishlist();
  void OpenPreview();
  void Recycle();
  void Share();
  void OfferInMarketplace();
  void AddToCollection();
  void TakeAway(AskWhether question, std::function<Task<>()> take);  // if the user agrees; then this closes
  // An empty function stands for an action that cannot be offered. Test the result before calling
  // it, since calling an empty std::function throws.
  std::function<void()> HideAction();                                // these three may be none
  std::function<void()> AddToCollectionAction();
  std::function<void()> RemoveFromCollectionAction();

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _topArea);
  BIND(VisualElement, _mainContainer);
  BIND(VisualElement, _rarityBackground);
  BIND(UIItemInfoStyleSelector, _styleSelector);
  BIND(UIPageIndicator, _styleIndicator);
  BIND(VisualElement, _effectsIcon);
  BIND(UILabel, _name);
  BIND(UILabel, _subName);
  BIND(UILabel, _nftInfo);
  BIND(UIItemRarityStars, _starsContainer);
  BIND(UILabel, _rarityLabel);
  BIND(UILabel, _ownedAmount);
  BIND(UILabel, _countdown);
  BIND(UIItemInfoTextLabels, _textLabelsContainer);
  BIND(VisualElement, _bonusReward);
  BIND(UILabel, _bonusRewardTypeLabel);
  BIND(UILabel, _bonusRewardProgressLabel);
  BIND(UILabel, _bonusRewardDescriptionLabel);
  BIND(UILabel, _secretBonusRewardLabel);
  BIND(VisualElement, _eventProgressInfo);
  BIND(VisualElement, _eventProgressInfoIcon);
  BIND(UILabel, _eventProgressInfoLabel);
  BIND(UIItemInfoPurchaseLimit, _purchaseLimit);
  BIND(UILabel, _traits);
  BIND(UISkeletonLabel, _caption);
  BIND(UILabel, _inspiredByLabel);
  BIND(UILabel, _belongsToLabel);
  BIND(UILabel, _giftedLabel);
  BIND(UIItemInfoHashtag, _hashtag);
  BIND(UIItemInfoSetContents, _setContents);
  BIND(UIItemContainerInfo, _containerInfo);
  BIND(UIPetInventoryItems, _petInventory);
  BIND(UIMarketplaceItemStats, _marketplaceStats);
  BIND(UISimilarLooks, _similarLooks);
  BIND(VisualElement, _scrollPaddingBottom);
  BIND(VisualElement, _corner);
  BIND(VisualElement, _closeButton);
  // TakeAway shows its waiting sign on this button while the servers are asked.
  BIND(VisualElement, _moreButton);
  BIND(UIWallet, _infoWallet);
  // Its showcase button serves the menu too: OpenMenu sends messaging, adding and removing there,
  // so these have one implementation.
  BIND(UIItemInfoFloatingButtons, _floatingButtons);
  // Unlike the views above it is not named through BIND. It starts out null, so it has to be
  // checked or filled before use.
  Ref<UIItemInfoExpandedTopBar> _topBar;

  // Menu actions such as Recycle and Share read Item when they run, and so work on the item as it
  // is then. Renaming a pet is different: it keeps the item from the moment the menu was opened.
  ItemInfoConfiguration _configuration;
  std::optional<ItemDetails> _details;
  std::vector<Ref<const ClothingDescriptor>> _traitDescriptors;
  // ToggleWishlist treats none as not wished, so a press before the answer has come adds the item.
  // The menu is given the optional itself and can tell the two apart.
  std::optional<bool> _isOnWishlist;  // none: nobody knows yet
  std::optional<GetFromOtherPlaceConfig> _fromOtherPlaceConfig;
  Newest _loading;
  Connection _counting, _hatched, _petRenamed, _pricesLearned;
};

}  // namespace UI

}  // namespace Vaziza
