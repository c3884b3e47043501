/*
 * Shows one marketplace item with its prices, its wish state and a paged list of sellers, and
 * carries out a purchase. Instantiate makes the page and SetUp then gives it the item, the
 * provider and the signal connections. A press on a listing goes from the cell through the
 * provider to OfferToBuy, which checks the balance and asks for confirmation, and then to Buy. Buy
 * keeps the page object alive until the end, since the page may be left before the answer comes.
 */
#include "screens/market/UIMarketplaceItem.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/ItemInfoConfiguration.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/market.h"
#include "net/InBackground.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/items/UIItemPreview.h"
#include "screens/market/UIMarketplaceItemStats.h"
#include "screens/market/UIMarketplacePagedItem.h"
#include "shop/CatalogueSignals.h"
#include "shop/Wishlist.h"
#include "shop/market/MarketplaceManager.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/UnderWay.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/items/UIItemRarityStars.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceItem, UINavigationView)
VIEW_CLASS(UIMarketplaceListingCell, UIView)

using Listing = Ref<const Shop::MarketplaceListing>;

// In the order in which the servers send them: the cheapest first.
class UIMarketplaceItem::ListingsProvider final : public UICollectionAsyncProvider<Listing> {
 public:
  // The page passes a callback that captures itself, so the provider never needs to know what a
  // purchase involves.
  ListingsProvider(Shop::MarketplaceItem item, std::function<void(const Listing&)> onBuy)
      : _item(std::move(item)), _onBuy(std::move(onBuy)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto answer = co_await Module::Get<MarketplaceManager>().GetListingsAsync(_item, static_cast<uint8_t>(page.Index));
    // The index is sent as one byte. Page 255 is therefore the last: 256 would turn into 0 and
    // bring the first page again.
    co_return PrefetchResult(std::move(answer.Listings), answer.HasMore && page.Index < 255);
  }
  std::string IdOf(const Listing& listing) const override { return listing->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIMarketplaceListingCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const auto listing = Items().at(static_cast<size_t>(index));
    // The press holds the listing itself and not its index, so it means the one shown even if a
    // refresh has moved the rows.
    static_cast<UIMarketplaceListingCell&>(cell).BindListing(listing, [this, listing] { _onBuy(listing); });
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_listings_found); }

  const Shop::MarketplaceItem _item;
  const std::function<void(const Listing&)> _onBuy;
};

Ref<UIMarketplaceItem> UIMarketplaceItem::Instantiate(Shop::MarketplaceItem item) {
  auto page = UIView::Instantiate<UIMarketplaceItem>();
  page->SetUp(std::move(item));
  return page;
}

void UIMarketplaceItem::Open(const Shop::MarketplaceItem& item, bool modal) {
  if (modal) ScheduleCommand(OpenFullscreen{.View = Instantiate(item), .Config = PopupConfig::FullscreenStack()});
  else ScheduleCommand(PushToCurrentNavigationStack{Instantiate(item)});
}

void UIMarketplaceItem::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

// Pages that have no item yet don't count as the same, and another kind of page fails the cast.
bool UIMarketplaceItem::DuplicatesView(const UINavigationView& other) const {
  const auto* page = dynamic_cast<const UIMarketplaceItem*>(&other);
  return page && page->_item.Item && _item.Item && page->_item == _item;
}

// SetUp fills in the item only after the page is instantiated, so these handlers read it when
// pressed and not when bound.
void UIMarketplaceItem::Bind() {
  BindPress(*_seeMoreIcon, [this] { ShowItemInfo({.Mode = ItemInfoMode::MarketplaceItemDetails, .Item = _item.Item}); });
  BindPress(*_tryItOnSmallButton, [this] { OpenItemPreview(_item.Item); });
  BindPress(*_wishlistButtonSmall, [this] { ToggleWish(); });
}

// One of its listings at a time
static std::string KeyOfPurchase(const Shop::MarketplaceItem& item) { return "buy listed " + item.Item->Key().ToString(); }

void UIMarketplaceItem::SetUp(Shop::MarketplaceItem item) {
  _item = std::move(item);
  const auto& shown = *_item.Item;
  const auto descriptor = shown.Descriptor();
  SetRarityClass(*this, shown.Rarity);
  LoadItemImage(*_image, shown, {.quality = ImageQuality::Ultra, .useLargeImageIfAvailable = true});
  _name->SetEmojiPrelocalizedText(shown.DisplayName());
  _starsContainer->SetUp(descriptor.get());
  // Empty for an item that can't be tried on; the button then goes and no icon class is added.
  const auto tryOn = GetTryOnButton(shown.Type, descriptor.get());
  _tryItOnSmallButton->SetDisplay(tryOn.has_value());
  if (tryOn) _tryItOnSmallIcon->AddToClassList(tryOn->IconClass);
  _wishlistButtonSmall->SetDisplay(CanBeAddedToWishlist(shown.Type));
  _stats->BindItem(_item);
  _provider = std::make_shared<ListingsProvider>(_item, [this](auto& listing) { OfferToBuy(listing); });
  _listings->SetProvider(_provider);
  // Uses the same key as Buy, so a page opened while this item is being bought can show that, too.
  ShowUnderWay(*_listings, KeyOfPurchase(_item), *this);
  _listening = WhenInventoryIsLoaded([this] { Refresh(); });
  _listed = Signal::AddListener<Shop::MarketplaceListingCreated>([this](auto& signal) {
    // A listing may come without an item and is then passed over. The ids are compared, so a new
    // listing of another copy refreshes this list as well.
    if (signal.Listing->Item && signal.Listing->Item->Id == _item.Item->Id) _provider->Refresh();
  });
}

void UIMarketplaceItem::OnDispose() {
  UINavigationView::OnDispose();
  // Both callbacks capture the page, so neither may be called once it is disposed.
  _listening.Close();
  _listed.Close();
}

// Prices and listings are asked for together, so that the count and the floor price fit the rows
// below them.
void UIMarketplaceItem::Refresh() {
  _stats->BindItem(_item);
  _provider->Refresh();
}

// --- Wishes

void UIMarketplaceItem::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::WishlistUpdate>([this](auto& update) {
    if (update.Item->Id == _item.Item->Id) ShowWish(update.IsAdded());
  });
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _listings->Collection()->ScrollView()}));
  // Without an item or a wishlist there is nothing to ask, and the icon stays as it is.
  if (!_item.Item || !Module::TryGet<IWishlist>()) return;
  // Updates are heard only while the page is displayed, so each display asks anew for what may
  // have changed in between.
  LoadWhileThere(*this, "UIMarketplaceItem.LoadWish", [this]() -> Task<> {
    const bool isWished = co_await Module::Get<IWishlist>().CheckIfItemIsOnWishlist(_item.Item);
    if (!IsDisposed()) ShowWish(isWished);
  });
}

// Both classes are set from the same value, so exactly one of the two icons is on after each call.
void UIMarketplaceItem::ShowWish(bool isWished) {
  _wishlistButtonSmallIcon->EnableInClassList("icon-bookmark", isWished);
  _wishlistButtonSmallIcon->EnableInClassList("icon-bookmark-unfilled", !isWished);
}

// Asks the wishlist for the present state and doesn't go by the icon. The icon isn't touched here
// but follows the update signal that OnDisplayBegin listens for. Only the item is captured, so the
// change goes through even if the page is closed.
void UIMarketplaceItem::ToggleWish() {
  Async::Run([item = _item.Item]() -> Task<> {
    auto& wishes = Module::Get<IWishlist>();
    if (co_await wishes.CheckIfItemIsOnWishlist(item)) co_await wishes.RemoveFromWishlist(item);
    else co_await wishes.AddToWishlist(item);
  });
}

// --- Buying

static void OfferGold() {
  UIGenericMenu::Open(
      {.Title = Strings::not_enough_gold,
       .Icon = UIGenericMenu::IconType::UserGrabClaim,
       .Sign = "icon-money-bag",
       .Content = Engine::Make<UILabel>(Strings::do_you_want_to_buy_more),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                    .Text = Strings::go_to_store,
                    .Callback = [] { ScheduleCommand(RouteToCurrencyShop{CurrencyCost::CurrencyType::Gold}); }},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
}

void UIMarketplaceItem::OfferToBuy(const Listing& listing) {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  // A missing inventory counts as being unable to pay. This check comes before the question, so
  // nobody confirms a price they can't meet.
  if (!inventory || !inventory->CanPay(listing->Price)) return OfferGold();
  // The listing's own item is shown if it has one, since it may be a particular copy; otherwise
  // the page's item stands in.
  UIGenericMenu::Open(
      {.Title = Strings::confirm_purchase,
       .Item = listing->Item ? listing->Item : _item.Item,
       .Content = Engine::Make<UILabel>(Strings::are_you_sure_you_want_to_buy_this_item),
       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::buy_for, listing->Price,
                                               WhileThere(*this, [this, listing] { Buy(listing); })),
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
}

// What came of it is told even if the page has been left.
void UIMarketplaceItem::Buy(const Listing& listing) {
  // Holding the page keeps its members valid after each wait. It can still be disposed meanwhile,
  // which is why that is checked further down.
  Async::Run([self = std::static_pointer_cast<UIMarketplaceItem>(Share()), listing]() -> Task<> {
    Connection end = BeginOnce(KeyOfPurchase(self->_item));
    // A purchase under this key is already running, so a second confirmation ends here and nothing
    // is bought twice.
    if (!end) co_return;
    ShowUnderWay(*self->_listings, KeyOfPurchase(self->_item), *self);
    const auto bought = co_await Module::Get<MarketplaceManager>().BuyListingAsync(listing);
    // There are three outcomes: with an item the reward is shown, without an answer the failure is
    // told, and an answer that lacks an item opens neither.
    if (bought && bought->Item) {
      ScheduleCommand(OpenRewardPopup{.Rewards = {bought->Item}});
      Notify(Toast::Received(bought->Item));
    } else if (!bought) {
      UIGenericMenu::Open({.Title = Strings::purchase_failed,
                           .Icon = UIGenericMenu::IconType::Destructive,
                           .Content = Engine::Make<UILabel>(Strings::item_no_longer_available_to_buy),
                           .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
    }
    // A page inside a pager must not close, as that would take the other items with it; a page of
    // its own has done its work and goes.
    const bool isAmongOthers = !self->IsDisposed() && self->GetFirstAncestor<UIMarketplacePagedItem>();
    if (isAmongOthers) self->_provider->Refresh();  // it stays, with what is left
    else if (!self->IsDisposed()) ClosePopupOrNavigateBack(*self);
    // Closed before the prices are asked for, so the purchase doesn't seem to go on while they
    // load.
    end.Close();
    // Lists show the prices, too, also if this page is left before they come.
    auto prices = Module::Get<MarketplaceManager>().GetListingMetadataAsync(self->_item);
    co_await InBackground("UIMarketplaceItem.Buy", std::move(prices));
  });
}

// A cell can be bound again, so each part is set for both cases and keeps nothing of the listing
// before.
void UIMarketplaceListingCell::BindListing(const Listing& listing, std::function<void()> onBuy) {
  const auto& seller = listing->Seller;
  const auto openProfile = [seller] {
    if (seller) ScheduleCommand(PushUserProfileToCurrentNavigationStack{.User = seller});
  };
  _thumbnail->SetVisible(seller != nullptr);
  if (seller) _thumbnail->Load(seller);
  _thumbnail->SetUserClickListener([openProfile](auto&) { openProfile(); });
  _usernameLabel->SetPrelocalizedText(seller ? seller->ShownName() : "");
  BindPress(*_usernameLabel, openProfile);
  _expirationLabel->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeIn(listing->ExpiresAt, true));
  // Points into the listing and is used only within this call. It relies on IsNFI being true only
  // where the metadata and its NFI data exist. A copy with number 7 reads "#7".
  const auto* copy = listing->Item && listing->Item->IsNFI() ? &*listing->Item->Metadata->NFIItemData : nullptr;
  _nfiLabel->SetDisplay(copy != nullptr);
  if (copy) _nfiLabel->SetPrelocalizedText(fmt::format("#{}", copy->Number));
  _price->SetCurrency(listing->Price);
  const bool isOwn = seller && seller->IsLocal();
  _buyButton->EnableInClassList("listing__own-price", isOwn);
  // An own listing gets an empty handler, which leaves its button as a mere price tag: one can't
  // buy from oneself.
  BindPress(*_buyButton, isOwn ? nullptr : std::move(onBuy));
}

}  // namespace Vaziza::UI
