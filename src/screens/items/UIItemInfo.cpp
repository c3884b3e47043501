/*
 * Runs the page about one item: it shows at once what the configuration tells, fetches the
 * details, and shows everything again with them. Show draws from _configuration, _details and
 * _traitDescriptors; signals change these and call it, or a smaller part such as ShowMarket or
 * ShowCountdown. Listeners made in Bind last until the page is disposed of, those made in
 * OnDisplayBegin while it is displayed. In a bottom sheet the top bar and the buttons float
 * outside the page, so they are taken out and disposed of separately.
 */
#include "screens/items/UIItemInfo.h"

#include "avatar/CharacterDescriptor.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "core/signals/NotificationSignals.h"
#include "device/Palettes.h"
#include "device/Screen.h"
#include "events/EventInfo.h"
#include "items/GameItemExtensions.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/NFTItem.h"
#include "items/RarityColors.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/items.h"
#include "net/IABTestingManager.h"
#include "net/InBackground.h"
#include "screens/feed/looks/UISimilarLooks.h"
#include "screens/items/ItemInfoTexts.h"
#include "screens/items/UIItemInfoExpandedTopBar.h"
#include "screens/items/UIItemInfoFloatingButtons.h"
#include "screens/items/UIItemInfoHashtag.h"
#include "screens/items/UIItemInfoPurchaseButton.h"
#include "screens/items/UIItemContainerInfo.h"
#include "screens/items/UIItemInfoSetContents.h"
#include "screens/items/UIItemInfoStyleSelector.h"
#include "screens/items/UIItemInfoTextLabels.h"
#include "screens/market/UIMarketplaceItem.h"
#include "screens/market/UIMarketplaceItemStats.h"
#include "screens/pets/UIPetInventoryItems.h"
#include "shop/CatalogueSignals.h"
#include "shop/IAPSaleV2.h"
#include "shop/IShopCatalogue.h"
#include "shop/IShopManager.h"
#include "shop/ItemCollection.h"
#include "shop/ShopSignals.h"
#include "shop/Wishlist.h"
#include "shop/market/MarketplaceManager.h"
#include "social/StringExtensions.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/items/UIItemRarityStars.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIPopover.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UISkeletonLabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfo, UINavigationView)

using Won = ItemInfoConfiguration::GachaItemInfo;
using Offered = ItemInfoConfiguration::CollectionItemInfo;

// The first Show needs no details, so the page has content while LoadDetails waits. The buttons
// are set up before it, as Show hands them the egg. Their callbacks hold a plain pointer: a Ref
// would let the sheet's own buttons keep it alive.
Ref<UIItemInfo> UIItemInfo::Instantiate(ItemInfoConfiguration configuration) {
  auto sheet = UIView::Instantiate<UIItemInfo>();
  // The Id is read here because the next line moves the configuration away.
  LogInstantiation(*sheet, {configuration.Item->Id});
  sheet->_configuration = std::move(configuration);
  sheet->_floatingButtons->SetUp(sheet->_configuration,
                                 {.OnClose = WhileThere(*sheet, [self = sheet.get()] { self->Close(); }),
                                  .OnPreview = [self = sheet.get()] { self->OpenPreview(); },
                                  .OnAddToCollection = [self = sheet.get()] { self->AddToCollection(); }});
  sheet->Show();
  sheet->LoadDetails();
  return sheet;
}

void UIItemInfo::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UIItemInfo::Bind() {
  SetReportToAnalytics(true);
  _scrollView->OverrideIsClamped = true;
  BindPress(*_topArea, [this] { Close(); }, {.effect = PressEffect::NONE});
  BindPress(*_closeButton, [this] { Close(); });
  BindPress(*_moreButton, [this] { OpenMenu(_moreButton.Get()); });
  // The market item is made at the time of the press, so it follows a change of
  // _configuration.Item.
  BindPress(*_marketplaceStats, [this] {
    UIMarketplaceItem::Open(MarketItem());
  });
  // These three listen even while another page covers this one, and are closed in OnDispose. They
  // can be called before Instantiate has set the configuration, hence the checks for an item.
  _hatched = Signal::AddListener<Signals::ContainerHatched>([this](auto& signal) {  // which happens on a page above it
    if (_configuration.Item && signal.Container->Key() == _configuration.Item->Key()) Close();
  });
  _petRenamed = Signal::AddListener<Signals::PetRenamed>([this](auto& signal) {  // likewise
    if (_configuration.Item) OnPetRenamed(*signal.RenamedItem);
  });
  _pricesLearned = Signal::AddListener<Shop::MarketplacePricesLearned>([this](auto& learned) {  // it was listed, say
    // _details has to be tested first: it is set only once there is an item, and MarketItem needs
    // one.
    if (!_details || !(learned.Item == MarketItem())) return;
    _details->ListingMetadata = learned.Prices;
    ShowMarket();
  });
  // The buttons lie over the end of the scrolled content, so the padding follows their height: 120
  // high gives 136, and the last words can still be scrolled clear of them.
  _floatingButtons->RegisterCallback<Engine::GeometryChangedEvent>([this] {
    _scrollPaddingBottom->Style().SetHeight(_floatingButtons->Layout().height + 16);
  }).Keep();
}

void UIItemInfo::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!_configuration.Item) return;  // nobody has said yet what it is about
  if (const auto* inventory = Module::TryGet<IInventoryManager>()) {  // a pet may have been dressed on a page above it
    const auto pet = inventory->Find<PetItem>(_configuration.Item->Key());
    // What happened while the page was covered reached none of the listeners below, so the
    // inventory is asked once before they start.
    if (pet && pet->Info != _configuration.Item->PetInfo) ReplacePet(pet->Info);
  }
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { ShowOwnedAmount(); });
  ListenWhileDisplayed<Signals::PetSaveLook>([this](auto& signal) {
    if (signal.Pet && signal.Pet->Key() == _configuration.Item->Key()) ReplacePet(signal.Pet->Info);
  });
  ListenWhileDisplayed<Shop::WishlistUpdate>([this](auto& signal) {
    // Compared by Id, where the others compare Keys: a Key also tells account-bound items from
    // unbound ones, which makes no difference to a wish.
    if (signal.Item->Id == _configuration.Item->Id) _isOnWishlist = signal.IsAdded();
  });
  ListenWhileDisplayed<Signals::ShowcaseItemPinnedStatusChange>([this](auto& signal) {
    if (signal.Item->Key() == _configuration.Item->Key()) Replace(signal.Item);
  });
  ListenWhileDisplayed<Shop::ItemCollectionStockUpdate>([this](auto& signal) { OnStockChange(signal); });
  // Needed at each display, because OnDisplayEnd takes the floating views out of the sheet and
  // stops the countdown.
  UseSheet();
  ShowCountdown();
  ShowOwnedAmount();
  if (!_isOnWishlist) LoadWish();
}

void UIItemInfo::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  _counting.Close();
  LeaveSheet();
}

// What floats over the sheet isn't in it: one that goes without this page, as when the window turns, would end it.
void UIItemInfo::LeaveSheet() {
  if (_topBar) _topBar->RemoveFromHierarchy();
  // The buttons are taken out only when they float in the sheet. Where there is none they are
  // still a part of this page and stay in it.
  if (!Contains(_floatingButtons.Get().get())) _floatingButtons->RemoveFromHierarchy();
}

void UIItemInfo::OnDispose() {
  UINavigationView::OnDispose();
  _loading.Cancel();
  _hatched.Close();
  _petRenamed.Close();
  _pricesLearned.Close();
  LeaveSheet();
  // After LeaveSheet the buttons may belong to no parent, so nothing but this call would dispose
  // of them. The same goes for the top bar, which is cleared so that later calls pass it by.
  _floatingButtons->Dispose();
  if (_topBar) _topBar->Dispose();
  _topBar = nullptr;
}

// --- What is known

void UIItemInfo::LoadDetails() {
  // Nothing is stored until both answers are there, so the page never shows the details of one
  // load with the traits of another. The turn is checked after each wait, since a newer load may
  // have begun meanwhile; the older one then ends without touching the page.
  _loading.Run([this](Newest::Turn turn) {
    return KeepAsking("UIItemInfo.LoadDetails", [this, turn]() -> Task<> {
      // Held by its own Ref, because Replace can put another item into _configuration during the
      // waits.
      const auto item = _configuration.Item;
      const auto end = turn.AtEnd([this] { OnLoaded(); });  // without an answer, too: the thing itself is there
      auto details = co_await Module::Get<IShopCatalogue>().GetItemDetailsAsync(item);
      if (!turn.IsNewest()) co_return;
      auto traits = co_await LoadTraits(item->PetInfo);
      if (!turn.IsNewest()) co_return;
      // The item and the container are taken from the details before these are moved into
      // _details. A container that isn't owned clears _configuration.Container, so no egg is
      // offered for it.
      _configuration.Item = details.Item;
      if (const auto& container = details.ContainerDetails) {
        _configuration.Container = container->Owned ? container->Owned->ToGameItem() : nullptr;
      }
      _details = std::move(details);
      _traitDescriptors = std::move(traits);
      Show();
    });
  });
}

void UIItemInfo::LoadWish() {
  LoadWhileThere(*this, "UIItemInfo.LoadWish", [this]() -> Task<> {
    auto* wishes = Module::TryGet<IWishlist>();
    if (wishes) _isOnWishlist = co_await wishes->CheckIfItemIsOnWishlist(_configuration.Item);
  });
}

// This also runs when no details came, so FindOtherPlace has to manage without them, and the
// caption must stop looking as if it were loading.
void UIItemInfo::OnLoaded() {
  _fromOtherPlaceConfig = FindOtherPlace();
  _caption->StopLoading();
  if (_configuration.OnFullyLoaded) _configuration.OnFullyLoaded();
}

// Where else it can be had, if this is a place to say so.
std::optional<GetFromOtherPlaceConfig> UIItemInfo::FindOtherPlace() const {
  const auto& item = *_configuration.Item;
  if (!ShouldShowGetFromOtherPlaceButton(_configuration.Mode) || !ShowGetFromOtherPlaceButton(item)) return std::nullopt;
  // A grab goes before a sale, and a sale before the marketplace, which is also the answer while
  // there are no details. An item that is in a grab and on sale leads to the first grab.
  if (_details && !_details->AvailableInGrabs.empty()) {
    return GetFromOtherPlaceConfig::Grab(_details->AvailableInGrabs.front());
  }
  const auto* shop = Module::TryGet<IShopManager>();
  if (_details && shop && item.Type == GameItemType::Set) {
    for (auto& id : _details->AvailableInSales) {
      // The details may name sales that the shop doesn't have at the moment. If they name A and B
      // and the shop has only B, the answer is B.
      if (std::ranges::count(shop->Sales(), id, &Shop::IAPSaleV2::SaleId) > 0) return GetFromOtherPlaceConfig::SetSale(id);
    }
  }
  return GetFromOtherPlaceConfig::Marketplace(item);
}

void UIItemInfo::Replace(Ref<const GameItem> item) {
  _configuration.Item = std::move(item);
  Show();
}

void UIItemInfo::ReplacePet(Ref<const PetInfo> info) {  // all else that is known of it stays
  // The item is shared and const, so a copy gets the new pet info. Others who hold the old item
  // see no change.
  auto item = std::make_shared<GameItem>(*_configuration.Item);
  item->PetInfo = std::move(info);
  Replace(std::move(item));
}

void UIItemInfo::OnPetRenamed(const GameItem& pet) {
  // The page may be about the pet itself or about a nametag. For a nametag the renaming of any pet
  // closes it, whichever pet that was.
  if (pet.Key() == _configuration.Item->Key()) {
    ReplacePet(pet.PetInfo);
  } else if (IsPetNametag(*_configuration.Item)) {
    Close();  // it has been used
  }
}

void UIItemInfo::OnStockChange(const Shop::ItemCollectionStockUpdate& change) {
  const auto* offered = _configuration.Get<Offered>();
  // An offer is told by its collection, section and place together, as the same indices occur in
  // other collections too.
  if (!offered || offered->ItemCollection->Id != change.CollectionId ||
      offered->Item->SectionIndex != static_cast<int64_t>(change.SectionIndex) ||
      offered->Item->OfferIndex != static_cast<int64_t>(change.OfferIndex)) {
    return;
  }
  // The offer is reached through a pointer, so whoever else holds it sees the new stock as well.
  // ShowCountdown then tells it at once, without waiting for the next tick.
  offered->Item->Offer->LimitedStockRemaining = change.Stock;
  ShowCountdown();
}

// --- What is shown

void UIItemInfo::Show() {
  // Runs again after each change of the item or its details, so what is switched on here must be
  // switched off by the same call when it no longer applies. That is why the classes and displays
  // get a condition and aren't just added.
  const auto& item = *_configuration.Item;
  const auto descriptor = item.Descriptor();
  const auto* won = _configuration.Get<Won>();
  const bool isSecret = won && won->IsActiveSecret();
  SetRarityClass(*this, item.Rarity);
  EnableInClassList("vibrant", _configuration.IsVibrant);
  EnableInClassList("faded", !_configuration.IsVibrant);
  EnableInClassList("no-lightmode", _configuration.NoLightMode);
  EnableInClassList("signed", descriptor && !descriptor->SignatureImageUrl().empty());
  _styleSelector->SetUp(_configuration, _styleIndicator.Get().get());
  _starsContainer->SetUp(descriptor.get(), isSecret);
  _rarityLabel->SetDisplay(item.Rarity != ItemRarity::None);
  _rarityLabel->SetText(ToLocalizedString(item.Rarity));
  _effectsIcon->SetDisplay(item.HasEffects());
  _textLabelsContainer->SetUp(_configuration);
  _hashtag->SetUp(_configuration);
  _setContents->SetUp(_configuration);
  _containerInfo->SetUp(_configuration, _details);
  // _configuration.Container is what LoadDetails found to be owned, so the egg button may appear
  // only with the second Show. From a stack of 5 the buttons get a single egg.
  const auto egg = _configuration.Mode == ItemInfoMode::Browse && IsHatchable(item) ? _configuration.Container : nullptr;
  _floatingButtons->SetEgg(egg ? egg->WithAmount(1) : nullptr, [this] { Close(); });
  // Has to come before ShowOwnedAmount, which asks _petInventory whether it has a pet.
  ShowPetItems();
  _purchaseLimit->SetUp(_configuration);
  _moreButton->SetDisplay(CanShowMoreButton(_configuration));
  ShowName();
  ShowOwnedAmount();
  ShowBonusReward();
  ShowProgress();
  ShowDetails();
  ShowTopBar();
}

void UIItemInfo::ShowPetItems() {
  const auto* won = _configuration.Get<Won>();
  const bool isSecret = won && won->IsActiveSecret();  // they would tell what it is
  const bool isSummary = _configuration.Mode == ItemInfoMode::RewardsSummary && Screen::IsLandscape();
  // An empty GameItem stands for no pet, so the items of an earlier one don't stay in sight.
  _petInventory->SetUp(isSecret || isSummary ? GameItem() : *_configuration.Item);
}

void UIItemInfo::ShowName() {
  const auto& item = *_configuration.Item;
  const auto* won = _configuration.Get<Won>();
  const auto* offered = _configuration.Get<Offered>();
  // The amount belongs to the name only for things without rarity: 500 of such a thing are named
  // with their number, 3 of a rare one without.
  const bool showsAmount = item.Amount > 1 && item.Rarity == ItemRarity::None;
  _name->SetEmojiPrelocalizedText(offered                        ? offered->Item->Offer->DisplayName()
                                  : won && won->IsActiveSecret() ? Strings::secret_item_name.Format()
                                                                 : item.DisplayName(showsAmount));
  const auto species = std::dynamic_pointer_cast<const CharacterDescriptor>(item.Descriptor());
  const bool isSecret = won && won->IsActiveSecret();
  // A pet called Rex of the species Fox gets Fox below its name; one without a name of its own is
  // already called Fox, so the second line is left out.
  _subName->SetDisplay(species && item.PetInfo && !isSecret && species->Name != item.DisplayName());  // some have no other name
  if (species) _subName->SetPrelocalizedText(species->Name);
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // The outfit's name comes from the user's own inventory, so the line is missing for an NFT that
  // isn't found there.
  const auto avatar = item.IsNFT() && inventory ? inventory->Find<NFTItem>(item.Key()) : nullptr;
  _nftInfo->SetDisplay(avatar != nullptr);
  if (avatar) _nftInfo->SetText(Strings::from_nft_outfit, avatar->Name());
}

void UIItemInfo::ShowOwnedAmount() {
  const auto& item = *_configuration.Item;
  const auto mode = _configuration.Mode;
  const auto* won = _configuration.Get<Won>();
  const auto* offered = _configuration.Get<Offered>();
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const bool isCurrency = item.Type == GameItemType::Gold || item.Type == GameItemType::Bubbles;
  const bool isHidden = (won && won->BonusRewardType) || (offered && (offered->Item->Offer->HasMultipleRewards() || isCurrency)) ||
                        _configuration.Get<ItemInfoConfiguration::EventCrewChestCycleTierInfo>();
  // A pet's page shows no amount, which relies on ShowPetItems having run for the same item.
  _ownedAmount->SetDisplay(inventory && !isHidden && !_petInventory->HasPet());
  if (!inventory || isHidden) return;

  auto key = item.Key();
  // The count comes from LCCItem if there is one, else from the inventory; an owned container's
  // amount then replaces either.
  int64_t count = _configuration.LCCItem ? _configuration.LCCItem->Count() : inventory->GetItemCount(key);
  if (_configuration.Container) count = _configuration.Container->Amount;  // the inventory doesn't keep them
  const bool countsBoth = mode == ItemInfoMode::Gacha || mode == ItemInfoMode::RewardsSummary;
  if (countsBoth && !_configuration.LCCItem && item.Type != GameItemType::Collectible && !item.IsCurrency()) {
    // Bound and unbound items are kept under separate keys. After the first count the flag is
    // flipped to add the other kind, so 2 bound and 3 unbound make 5.
    key.IsAccountBound = !key.IsAccountBound;
    count += inventory->GetItemCount(key);
  }
  // Containers of which there are none show no amount, while other items do show 0.
  if (count == 0 && item.Type == GameItemType::Container) return _ownedAmount->SetDisplay(false);
  const bool isPicker = mode == ItemInfoMode::TradePicker || mode == ItemInfoMode::UserGrabItemEdit;
  _ownedAmount->SetText(isPicker ? Strings::x_amount_left_in_your_inventory : Strings::amount_owned, count);
}

void UIItemInfo::ShowBonusReward() {
  const auto* won = _configuration.Get<Won>();
  const bool isBonus = won && won->BonusRewardType;
  _bonusReward->SetDisplay(isBonus);
  if (!isBonus) return;
  // IsSecret and IsActiveSecret are asked separately: a bonus that is secret but no longer an
  // active one shows neither its description nor the label for secrets.
  const bool isTold = !won->IsSecret();
  for (auto* label : {&*_bonusRewardTypeLabel, &*_bonusRewardProgressLabel, &*_bonusRewardDescriptionLabel}) {
    label->SetDisplay(isTold);
  }
  _secretBonusRewardLabel->SetDisplay(won->IsActiveSecret());
  _bonusRewardTypeLabel->SetPrelocalizedText(BonusRewardName(*won->BonusRewardType));
  _bonusRewardDescriptionLabel->SetPrelocalizedText(
      BonusRewardDescription(*won->BonusRewardType, *_configuration.Item), true);
  // With 3 of 10 the 3 is coloured; at 10 of 10 or more the text for a claimed reward takes the
  // number plain.
  const bool isClaimed = won->BonusRewardProgress >= won->BonusRewardRequired;
  // A page without light mode takes the fixed dark palette, as the other colour is asked for anew
  // and may follow the mode of the device.
  const auto ink = _configuration.NoLightMode ? DarkGranite::Whitefish : Granite::Whitefish();
  const auto progress = fmt::to_string(won->BonusRewardProgress);
  _bonusRewardProgressLabel->SetText(isClaimed ? Strings::gacha_progress_claimed : Strings::num_out_of,
                                     isClaimed ? progress : Colored(progress, ink), won->BonusRewardRequired);
}

// Towards a reward that many win together
void UIItemInfo::ShowProgress() {
  const auto* tickets = _configuration.Get<ItemInfoConfiguration::EventProgressRewardItemInfo>();
  const auto* tier = _configuration.Get<ItemInfoConfiguration::EventCrewChestCycleTierInfo>();
  _eventProgressInfo->SetDisplay(tickets || tier);
  // The icon goes with tickets alone; the tier of a crew chest uses the same label without it.
  _eventProgressInfoIcon->SetDisplay(tickets != nullptr);
  if (tickets) {
    _eventProgressInfoLabel->SetText(Strings::progress_reward_ticket_count,
                                     Boldened(Events::FormatTickets(tickets->CurrentTicketCount)),
                                     Events::FormatTickets(tickets->RewardMin));
  }
  if (tier) {
    _eventProgressInfoLabel->SetText(Strings::tickets_amount_combo_streak, tier->CurrentProgress,
                                     tier->RequiredProgress);
  }
}

// The comma goes before each text once something is there, so two names give "a, b" and no names
// give an empty string. Callers rely on the empty one to hide the whole label.
template <class T>
static std::string Joined(const std::vector<T>& things, auto text) {
  std::string joined;
  for (auto& thing : things) joined += (joined.empty() ? "" : ", ") + text(thing);
  return joined;
}

void UIItemInfo::ShowDetails() {
  const auto& item = *_configuration.Item;
  const auto* won = _configuration.Get<Won>();
  const auto* offered = _configuration.Get<Offered>();
  const auto show = [](UILabel& label, const std::string& text) {
    label.SetDisplay(!text.empty());
    label.SetSocialText(text, {.isTrusted = true});
  };
  // An offer's own description goes before the item's, whose key is known only from the details.
  const auto description = offered && !offered->Item->Offer->Description.empty() ? offered->Item->Offer->Description
                           : _details ? item.GetDescription(_details->ItemDescriptionKey)
                                      : std::string();
  // Without details the caption stays in sight as a placeholder, and its text is left alone. Once
  // they are there, an empty description hides it.
  _caption->SetDisplay(!_details || !description.empty());
  if (_details) _caption->SetSocialEmojiText(description);
  const bool isSecret = won && won->IsActiveSecret();  // looks would show it, too
  const auto traits = isSecret ? "" : Joined(_traitDescriptors, [](auto& trait) {
    const bool isCommon = trait->Rarity <= ItemRarity::Common;  // whose colour can't be read on a dark page
    return Boldened(isCommon ? trait->Name : Colored(trait->Name, ToTextColor(trait->Rarity)));
  });
  show(*_traits, traits.empty() ? "" : Strings::traits.Format(traits));
  const auto designers = _details && ShouldShowInspiredBy(_configuration.Mode)
                             ? Joined(_details->InspiredBy, [](auto& name) { return "@" + name; })
                             : "";
  show(*_inspiredByLabel, designers.empty() ? "" : Strings::designed_by.Format(designers));
  const bool hasOwner = _details && item.Type == GameItemType::Pet && !_details->OwnerName.empty();
  show(*_belongsToLabel, hasOwner ? Strings::belongs_to_user.Format(_details->OwnerName) : "");
  // Both the id and the name of the giver are needed; with just one of them the line is left out.
  const bool isGift = _details && !_details->GiftedByUserId.empty() && !_details->GiftedByUserName.empty();
  show(*_giftedLabel, isGift ? Strings::gifted_by.Format("@" + _details->GiftedByUserName) : "");
  ShowMarket();
  auto* flags = Module::TryGet<IABTestingManager>();
  if (_details && !isSecret && flags && flags->IsFeatureFlagActive(FeatureFlagType::Looks)) {
    _similarLooks->Show(_configuration.Item);
  }
}

Shop::MarketplaceItem UIItemInfo::MarketItem() const {
  return Shop::MarketplaceItem::Of(_configuration.Item, _configuration.Item->IsNFI());
}

void UIItemInfo::ShowMarket() {
  const auto* market = _details && _details->ListingMetadata ? &*_details->ListingMetadata : nullptr;
  // A market without listings has nothing to show, so 0 hides the numbers even when prices are
  // known. The listener in Bind comes here directly, so this must work without the rest of
  // ShowDetails.
  const bool isSold = market && market->ListingsCount > 0 && _configuration.Mode != ItemInfoMode::MarketplaceItemDetails;
  _marketplaceStats->SetDisplay(isSold);
  if (isSold) _marketplaceStats->BindMetadata(*market);
}

// --- Time that runs out

static std::string TimeUntil(Clock::Utc then) {
  // The cast drops parts of a second, so 90.7 seconds are told as 90. A time that has passed gives
  // a negative number, which is raised to 0.
  const auto left = std::chrono::duration_cast<std::chrono::seconds>(then - Clock::Current().UtcNow());
  return Boldened(LocalizedValue::HoursMinutesSeconds(Saturate<int32_t>(std::max<int64_t>(left.count(), 0))).Value);
}

// The first that applies is told: the end of a won item, then the start of a sale, then its stock,
// then its end. A sale of 100 with an end thus tells its start before it begins and the remaining
// stock afterwards, but not its end. An empty text means that there is nothing to tell.
static std::string CountdownText(const ItemInfoConfiguration& about) {
  const auto* won = about.Get<Won>();
  if (won && won->ExpirationTime) return Strings::ends_in.Format(TimeUntil(*won->ExpirationTime));
  const auto* offered = about.Get<Offered>();
  if (!offered || offered->ItemCollection->SaleType == fbs::shop::LimitedSaleType::None) return "";
  const auto& collection = *offered->ItemCollection;
  const auto& offer = *offered->Item->Offer;
  if (collection.StartTime > Clock::Current().UtcNow()) return Strings::starts_in.Format(TimeUntil(collection.StartTime));
  if (offered->Item->HasLimitedStock) {
    return Strings::remaining_left.Format(Boldened(LocalizedValue(offer.LimitedStockRemaining).Value),
                                          offer.LimitedStockTotal);
  }
  return collection.ExpirationTime ? Strings::ends_in.Format(TimeUntil(*collection.ExpirationTime)) : "";
}

void UIItemInfo::ShowCountdown() {
  const auto text = CountdownText(_configuration);
  const auto* offered = _configuration.Get<Offered>();
  const auto* sale = offered ? offered->ItemCollection.get() : nullptr;
  _countdown->SetDisplay(!text.empty());
  _countdown->SetPrelocalizedText(text);
  // The buttons tell time of their own, so they are called at each tick, even when the text here
  // is empty.
  _floatingButtons->OnCountdownTick();
  // The button of limited sales counts, too, with or without an end, and that of any other closes with it.
  const bool counts = !text.empty() || (sale && (sale->SaleType != fbs::shop::LimitedSaleType::None || sale->ExpirationTime));
  // Each run plans the next one, so the chain ends as soon as nothing counts any more.
  // OnDisplayEnd closes the planned one, and OnDisplayBegin starts anew.
  _counting = counts ? Schedule([this] { ShowCountdown(); }, {.delay = 1}) : Connection();
}

// --- The sheet around it

bool UIItemInfo::CanShowMoreButton(const ItemInfoConfiguration& about) {
  const auto& item = *about.Item;
  const auto* won = about.Get<Won>();
  const bool isPart = about.Get<ItemInfoConfiguration::MarketplaceListingInfo>() ||
                      about.Get<ItemInfoConfiguration::UserGrabItemEditInfo>() ||
                      about.Get<ItemInfoConfiguration::MarketplaceSelectionInfo>();
  if (isPart || (won && won->IsActiveSecret())) return false;
  // One of the two is enough: a thing that can be wished for but not discarded still passes.
  if (!IsDiscardable(item.Type) && !CanBeAddedToWishlist(item.Type)) return false;
  const bool isBalance = about.Mode == ItemInfoMode::EventProgressReward || about.Mode == ItemInfoMode::Wallet;
  if (item.Type == GameItemType::CustomCurrency && isBalance) return false;
  if (Screen::IsLandscape() && about.Mode == ItemInfoMode::Missions) return false;
  return !item.IsNFT();
}

std::vector<CurrencyCost> UIItemInfo::WalletOf(const ItemInfoConfiguration& about) {
  // An empty list means no wallet, both on the page and in the top bar. It is left out in
  // landscape and for what has no price; otherwise the currencies of the collection replace the
  // default ones.
  if (Screen::IsLandscape() || !about.GetItemCost()) return {};
  const auto* offered = about.Get<Offered>();
  const bool hasOwn = offered && !offered->ItemCollection->WalletCurrencies.empty();
  return hasOwn ? offered->ItemCollection->WalletCurrencies : WalletConfig::Default().Currencies;
}

void UIItemInfo::UseSheet() {
  const bool isInPopover = UIPopover::IsInPopover(*this);
  // The popover is asked about first, so that a page inside one never counts as being in a sheet.
  const bool isInSheet = !isInPopover && UIBottomSheet::TryGetDrawer(*this);
  _inspiredByLabel->SetEnabled(!isInPopover);
  _hashtag->SetEnabled(!isInPopover);
  // Set before the return below, so that a page shown again outside a sheet loses both classes.
  EnableInClassList("item-info--sheet", isInSheet);
  EnableInClassList("item-info--wide", isInSheet && Screen::IsLandscape());
  KeepThingInSight(isInSheet && Screen::IsLandscape());
  if (!isInSheet) return;
  // Made once and kept, since the page can go out of sight and come back; OnDisplayEnd only takes
  // it out of the sheet.
  if (!_topBar) _topBar = UIView::Instantiate<UIItemInfoExpandedTopBar>();
  UIBottomSheet::TryAddFloatingTopView(*this, _topBar);
  UIBottomSheet::TryAddFloatingView(*this, _floatingButtons.Get());
  // The floating views aren't inside this page, so styles that depend on its classes don't reach
  // them. They get the rarity and the wide class themselves.
  SetRarityClass(*_floatingButtons, _configuration.Item->Rarity);
  _floatingButtons->EnableInClassList("item-info--wide", Screen::IsLandscape());
  _topBar->EnableInClassList("item-info--wide", Screen::IsLandscape());
  // Show ran before there was a top bar and returned early in ShowTopBar, so the new bar still has
  // to be filled.
  ShowTopBar();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get(), .OnMoved = [this](float way) { OnDrawerMoved(way); }}));
}

// Beside words that are higher than the window it is as high as that, and stays when they move.
void UIItemInfo::KeepThingInSight(bool isBesideWords) {
  // Clears what an earlier wide display has set, so that after a turn to portrait the style sheet
  // decides again.
  _rarityBackground->Style().SetHeight(Engine::StyleKeyword::Null);
  _rarityBackground->Style().SetTranslate(Engine::StyleKeyword::Null);
  if (!isBesideWords) return;
  const auto update = [this] {
    _rarityBackground->Style().SetHeight(_scrollView->ViewportSize());
    // Scrolled by 200, the background moves down by 200 and so seems to stand still. A list pulled
    // beyond its start has a negative value, which counts as 0.
    _rarityBackground->Style().SetTranslate(Engine::Translate{0, std::max(0.0f, _scrollView->Value())});
  };
  // The callbacks below wait for a change, so the first placing is done here.
  update();
  WhileDisplayed(_scrollView->RegisterValueChangedCallback([update](auto&) { update(); }));
  WhileDisplayed(_scrollView->RegisterCallback<Engine::GeometryChangedEvent>(update));
}

void UIItemInfo::ShowTopBar() {
  const auto wallet = WalletOf(_configuration);
  _infoWallet->SetCurrencies(wallet);
  _infoWallet->SetDisplay(!wallet.empty());
  // The page's own wallet is filled in any case; the bar exists only once the page has been in a
  // sheet.
  if (!_topBar) return;
  _topBar->SetUp({.OnClose = [this] { Close(); },
                  .OnMore = [this](auto& origin) { OpenMenu(origin); },
                  .HasMoreButton = CanShowMoreButton(_configuration),
                  .Wallet = wallet,
                  .Rarity = _configuration.Item->Rarity});
}

// The last part of the way up, the bar takes over from the sheet's own buttons.
void UIItemInfo::OnDrawerMoved(float translation) {
  // The change takes place over the last stretch below the top. With a safe area of 56 that is
  // 100: at 50 left, rest is 0.5, the bar is half in sight and the radius is 14; at 0 the bar is
  // full and the corners are square. From 100 on, the clamp keeps rest at 1.
  const float way = Screen::SafeArea().Top + 44;
  const float rest = std::clamp(translation / way, 0.0f, 1.0f);
  // Not checked for null, as UseSheet makes the bar before it hands this method to the drawer.
  _topBar->SetProgress(1 - rest);
  _corner->Style().SetOpacity(rest);
  // The corner can be used only while more than half of it is visible, so one that has nearly
  // faded takes no presses.
  _corner->SetEnabled(rest > 0.5f);
  const float radius = 28 * rest;
  _mainContainer->Style().SetBorderTopLeftRadius(radius);
  _mainContainer->Style().SetBorderTopRightRadius(radius);
}

void UIItemInfo::Close() {
  // Sent before the page goes, as the next call may take it out of its popup or its navigation.
  Signal::Dispatch(Signals::DisplayedUIPopupClosed());
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
