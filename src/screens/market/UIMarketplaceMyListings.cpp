/*
 * Shows the user's own market listings by filter and search, and lets the user claim gold, take
 * items back or relist them. Filter, search field and signals lead to a refresh of the Provider,
 * whose FetchPageAsync asks MarketplaceManager with the current _filter and _query and hands the
 * reply to OnPage. Actions on a single listing go through Begin, which keeps its id in _underWay
 * so that the cell disables its buttons until the action ends. _claims counts the claims that have
 * ended, so that a page requested earlier can't bring back an older sum.
 */
#include "screens/market/UIMarketplaceMyListings.h"

#include "commands/Items.h"
#include "core/Async.h"
#include "core/ObjectId.h"
#include "items/InventorySignals.h"
#include "items/ShopAttributes.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/market.h"
#include "net/Envelope.h"
#include "net/InBackground.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/market/UIMarketplaceItem.h"
#include "screens/market/UIMarketplaceListItemPrice.h"
#include "shop/CatalogueSignals.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISearchControl.h"
#include "ui/fields/UITextField.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/TextDirection.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceMyListings, UIView)
VIEW_CLASS(UIMarketplaceMyListingCell, UIView)

using Shop::MyListingStatus;

template <class... A>
static Ref<UILabel> MakeText(const A&... text) {
  auto label = Engine::Make<UILabel>();
  label->SetText(text...);
  return label;
}

// Reads the filter and the query from the page at each fetch, so both have to be set before a
// refresh is started.
class UIMarketplaceMyListings::Provider final : public UICollectionSkeletonAsyncProvider<Listing> {
 public:
  explicit Provider(UIMarketplaceMyListings& page) : _page(page) {}

 private:
  Task<Result> FetchPageAsync(PageRequest request) override {
    _page._debouncer.IsCallInProgress = true;
    // Closes when the coroutine ends, by return or by exception, so the debouncer isn't left with
    // a call that seems to go on.
    const Connection end(WhileThere(_page, [this] { _page._debouncer.IsCallInProgress = false; }));
    const int claims = _page._claims;
    auto page = co_await Module::Get<MarketplaceManager>().GetMyListingsAsync(_page._filter, _page._query,
                                                                            static_cast<uint8_t>(request.Index));
    // A claim has ended while this request was under way, so the reply may still count gold that
    // was taken. The sum the page has by now is kept; the rows of the reply are used all the same.
    if (claims != _page._claims) page.ClaimingInfo = _page._claimingInfo;
    _page.OnPage(page);
    // The index is sent as one byte. After page 255 would come 256, which the cast turns into 0,
    // and the first page would be appended again; so the list ends there.
    co_return PrefetchResult(std::move(page.Listings), page.HasMore && request.Index < 255);
  }
  std::string IdOf(const Listing& listing) const override { return listing->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIMarketplaceMyListingCell>(); }
  void Bind(UIView& cell, int index) override {
    static_cast<UIMarketplaceMyListingCell&>(cell).BindListing(Items().at(static_cast<size_t>(index)), _page);
  }
  Ref<UIView> SkeletonCell() override {
    auto cell = Engine::Make<UIView>();
    cell->AddToClassList("marketplace-my-listing-skeleton");
    cell->AddToClassList("skeleton-animatable");
    return cell;
  }
  int NumberOfSkeletonCells() override { return 10; }
  Ref<UIView> EmptyCell() override {
    // A query goes before the filter: a search under Sold that finds nothing says no_results, and
    // the same filter without a query says nothing_here_yet.
    return UIEmptyState::Instantiate(!_page._query.empty()          ? Strings::no_results
                                     : _page._filter != Filter::All ? Strings::nothing_here_yet
                                                                    : Strings::you_have_not_created_listings);
  }

  UIMarketplaceMyListings& _page;
};

void UIMarketplaceMyListings::Bind() {
  const std::pair<VisualElement*, Filter> filters[] = {{_allButton.Get().get(), Filter::All},
                                                       {_activeButton.Get().get(), Filter::Active},
                                                       {_soldButton.Get().get(), Filter::Sold},
                                                       {_expiredButton.Get().get(), Filter::Expired}};
  for (auto& [button, filter] : filters) BindPress(*button, [this, filter] { Select(filter); });
  _searchTextField->BlurOnReturn();
  _searchTextField->RegisterCallback<Engine::StringChangeEvent>([this] {
    // Text that can't be searched for counts as an empty query. Going from one such text to
    // another leaves _query at "" and starts nothing, while going from a searchable text to such a
    // one brings back the unsearched list.
    std::string counted = IsSearchable(_searchTextField->Value()) ? _searchTextField->Value() : "";
    if (std::exchange(_query, counted) != counted) _debouncer.Start();
  }).Keep();
  _debouncer.OnReady = [this] { Load(); };
  BindPress(*_claimButton, [this] { AskToClaimAll(); });
  BindPress(*_relistAllButton, [this] { AskToRelistAll(); });
  // The signal for a picked item reaches every listener, so the token tells this page's picker
  // from one opened elsewhere. It is made once and serves each press of the button.
  const auto token = ObjectId::GenerateNewId().ToString();
  BindPress(*_addButton, [token] { ScheduleCommand(OpenItemPicker{MyItemsMode::MarketplacePicker, token}); });
  _listening.push_back(Signal::AddListener<Signals::MarketplaceItemPicked>([token](auto& picked) {
    if (picked.Token == token) UIMarketplaceListItemPrice::Open(picked.Item);
  }));
  _listening.push_back(Signal::AddListener<Shop::MarketplaceListingCreated>([this](auto&) { _provider->Refresh(); }));
  _listening.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::notification::MarketplaceItemSoldEvent>>(
      [this](auto&) { _provider->Refresh(); }));
  _listening.push_back(WhenInventoryIsLoaded([this] { _provider->Refresh(); }));
  _provider = std::make_shared<Provider>(*this);
  _relistAllButton->SetDisplay(false);
  ShowClaim();
  // _filter is All already, so this requests nothing; it only marks the right button and shows the
  // one for adding.
  Select(Filter::All);
  _cells->SetProvider(_provider);
  _pullToRefresh->RefreshWith(_provider);
}

void UIMarketplaceMyListings::Reset() {
  ScrollToBeginning(*this);
  Load();
}

void UIMarketplaceMyListings::Select(Filter filter) {
  // Pressing the filter that is already chosen doesn't load again. The new value is stored before
  // Load, because the fetch reads it from the page.
  const bool isNew = std::exchange(_filter, filter) != filter;
  _allButton->SetCheckedPseudoState(filter == Filter::All);
  _activeButton->SetCheckedPseudoState(filter == Filter::Active);
  _soldButton->SetCheckedPseudoState(filter == Filter::Sold);
  _expiredButton->SetCheckedPseudoState(filter == Filter::Expired);
  _addButton->SetDisplay(filter == Filter::All);
  if (isNew) Load();
}

void UIMarketplaceMyListings::Load() { _provider->RefreshNow(); }

void UIMarketplaceMyListings::OnPage(const Shop::MyListingsData& page) {
  if (IsDisposed()) return;
  // Has to be stored before ShowClaim, which takes the sum and the count from it.
  _claimingInfo = page.ClaimingInfo;
  ShowClaim();
  // Relisting is offered under the Expired filter only, and only if this page of the reply has an
  // expired listing.
  const bool hasExpired = std::ranges::any_of(page.Listings, [](auto& each) { return each->Status == MyListingStatus::Expired; });
  _relistAllButton->SetDisplay(_filter == Filter::Expired && hasExpired);
}

void UIMarketplaceMyListings::ShowClaim() {
  // wasThere has to be read before SetDisplay changes it. Under Expired the claim stays hidden
  // even if gold waits.
  const bool waits = _claimingInfo.UncollectedSum.Amount > 0 && _filter != Filter::Expired, wasThere = _claim->IsDisplayed();
  _claim->SetDisplay(waits);
  _claimButtonCost->SetCurrency(_claimingInfo.UncollectedSum);
  _claimCount->SetPrelocalizedText(Strings::sold.Format() + ": " + fmt::to_string(_claimingInfo.UncollectedListingsCount));
  const auto* list = _cells->Collection();
  // The offset is corrected only if the claim has just appeared or gone and the list is scrolled
  // down. At the very top the claim may simply push the rows.
  if (waits == wasThere || !list || list->ScrollView()->Value() <= 0) return;
  list->ScrollView()->AdjustScrollOffsetForNewContent();  // the rows stay below the mouse
}

// --- Gold that waits

static void TellOfGold(const CurrencyCost& earned) {
  // The toast shows an item, so the currency is dressed up as one that exists for this message
  // only.
  auto gold = std::make_shared<GameItem>();
  gold->Id = earned.CurrencyId();
  gold->Type = ToGameItemType(earned.Type);
  gold->Amount = earned.Amount;
  Notify(Toast::OfItem(Strings::gold_claimed.Format(earned.Amount), gold));
}

// Marks a listing as busy for as long as the returned connection is open. Callers must keep it in
// a local until their work is done, and stop if it is empty.
Connection UIMarketplaceMyListings::Begin(const Listing& listing) {
  if (!_underWay.insert(listing->Id).second) return {};
  // Puts the same listing in its place again, which changes no data but has the cell bound anew,
  // so that it asks IsUnderWay again. The place is looked up each time, since rows may have moved
  // or gone.
  const auto showAnew = [this, id = listing->Id] {
    const int place = _provider->IndexOf(id);
    if (place >= 0) _provider->UpdateItem(place, [](Listing each) { return each; });
  };
  showAnew();
  // Holds the page itself, so _underWay is still there when a slow reply comes after the screen
  // was closed. The id is erased first; otherwise the cell would be drawn with its buttons still
  // disabled.
  return Connection([self = Share(), this, showAnew, id = listing->Id] {
    _underWay.erase(id);
    if (!IsDisposed()) showAnew();
  });
}

void UIMarketplaceMyListings::Claim(const Listing& listing) {
  Async::Run([self = std::static_pointer_cast<UIMarketplaceMyListings>(Share()), listing]() -> Task<> {
    const Connection end = self->Begin(listing);
    if (!end) co_return;  // the second of two clicks
    const auto earned = co_await Module::Get<MarketplaceManager>().CollectGoldFromListingAsync(listing->Id);
    // The gold has arrived whether or not the page is still open, so the toast comes before the
    // check for disposal.
    if (earned) TellOfGold(*earned);
    if (self->IsDisposed()) co_return;
    // From here on, a page requested before this claim no longer overwrites the sum that is
    // corrected below.
    ++self->_claims;
    if (earned) self->_claimingInfo.Collected(*earned);
    self->ShowClaim();
    // Looked up only after the wait, because a refresh or another filter may have changed the rows
    // in the meantime.
    const int place = self->_provider->IndexOf(listing->Id);
    if (place >= 0) {
      self->_provider->UpdateItem(place, [](Listing each) { return each->WithStatus(MyListingStatus::Collected); });
    }
  });
}

void UIMarketplaceMyListings::AskToClaimAll() {
  // Bound by position: the count has to be the first field of the claiming info and the sum the
  // second.
  const auto& [count, sum] = _claimingInfo;
  UIGenericMenu::Open(
      {.Title = Strings::claim_gold_from_listings,
       .Icon = UIGenericMenu::IconType::UserGrabClaim,
       .Sign = "icon-money-bag",
       .Content = MakeText(Strings::listings_have_been_sold, count, sum.Amount),
       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::claim, sum,
                                               WhileThere(*this, [this] { ClaimAll(); })),
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::close}}});
}

void UIMarketplaceMyListings::ClaimAll() {
  _claimButton->SetEnabled(false);
  Async::Run([self = std::static_pointer_cast<UIMarketplaceMyListings>(Share())]() -> Task<> {
    // Of the two, end closes first, being declared last. It runs after an exception too, so the
    // button can be pressed again. _claims goes up before Refresh, so that the new request's sum
    // is accepted and that of an older one is not.
    const Connection waiting = ShowLoadingSoon(*self->_claim), end([&] {
      if (self->IsDisposed()) return;
      ++self->_claims;
      self->_claimButton->SetEnabled(true);
      self->ShowClaim();
      self->_provider->Refresh();
    });
    if (const auto earned = co_await Module::Get<MarketplaceManager>().CollectAllGoldAsync()) TellOfGold(*earned);
    // Comes before end closes, so ShowClaim finds a sum of 0 and hides the claim at once. An
    // exception skips this line, and the old sum stays until the refresh answers.
    self->_claimingInfo = {};
  });
}

// --- What comes back, or goes on

void UIMarketplaceMyListings::AskToRemove(const Listing& listing) {
  UIGenericMenu::Open(
      {.Title = Strings::return_this_item,
       .Item = listing->Item,
       .Content = MakeText(Strings::item_will_be_sent_back, listing->Item ? listing->Item->DisplayName() : ""),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive,
                    .Text = Strings::unlist_item,
                    .Callback = WhileThere(*this, [this, listing] { Remove(listing); })},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::close}}});
}

void UIMarketplaceMyListings::Remove(const Listing& listing) {
  Async::Run([self = std::static_pointer_cast<UIMarketplaceMyListings>(Share()), listing]() -> Task<> {
    const Connection end = self->Begin(listing);
    if (!end) co_return;
    const auto item = co_await Module::Get<MarketplaceManager>().RemoveListingAsync(listing->Id);
    // Told even if the page has been closed meanwhile, as the item is back in either case.
    if (item) Notify(Toast::OfItem(Strings::item_added_to_your_inventory.Format(item->DisplayName(), item->Amount), item));
    if (self->IsDisposed()) co_return;
    if (!item) co_return self->_provider->Refresh();  // it has been sold meanwhile
    // With the row gone, the closing of end finds no place for this id and draws nothing; it only
    // takes the id out of _underWay.
    self->_provider->RemoveItem(listing->Id);
    co_await InBackground("UIMarketplaceMyListings.Remove", Module::Get<MarketplaceManager>().GetListingMetadataAsync(
                                                                Shop::MarketplaceItem::Of(item, item->IsNFI())));
  });
}

void UIMarketplaceMyListings::AskToRelistAll() {
  UIGenericMenu::Open({.Title = Strings::relist_all_expired_listings,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = MakeText(Strings::all_items_from_expired_listings),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::relist_all_items,
                                    .Callback = WhileThere(*this, [this] { RelistAll(); })},
                                   UIGenericMenu::Button::Cancel()}});
}

void UIMarketplaceMyListings::RelistAll() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The two counts can differ: with 5 requested and 3 relisted, the toast tells of 3 and the
    // menu below of the 2 that failed.
    const auto [requested, relisted] = co_await Module::Get<MarketplaceManager>().RelistAllItems();
    Notify(Toast::Confirmation(Strings::relisted_num_items.Format(relisted)));
    if (relisted != requested) {
      UIGenericMenu::Open(
          {.Title = Strings::error_relisting,
           .Icon = UIGenericMenu::IconType::Alert,
           .Content = MakeText(Strings::num_items_could_not_be_listed, requested - relisted),
           .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
    }
    if (IsDisposed()) co_return;
    // If all went well, no expired ones of this request are left to look at, so the page turns to
    // All. Otherwise the filter stays and the refreshed list shows what remains.
    if (relisted == requested) Select(Filter::All);
    else _provider->Refresh();
  });
}

// --- One of them

static std::string StatusOf(const Shop::MyListing& listing) {
  // Without a time only the status itself is told, as for a sold listing that has no SoldAt.
  const auto tell = [](const auto& status, const std::string& when) {
    return when.empty() ? status.Format() : Strings::my_listing_status.Format(status.Format(), when);
  };
  const auto ago = [](Clock::Utc time) { return LocalizedValue::TimeAgo(time, true).Value; };
  const auto sold = listing.SoldAt ? ago(*listing.SoldAt) : "";
  switch (listing.Status) {
    case MyListingStatus::Active:
      return tell(Strings::active, Strings::expires_in.Format(LocalizedValue::TimeIn(listing.ExpiresAt, true)));
    case MyListingStatus::Uncollected: return tell(Strings::sold, sold);
    case MyListingStatus::Collected: return tell(Strings::claimed, sold);
    case MyListingStatus::Expired: return tell(Strings::expired, ago(listing.ExpiresAt));
    default: return "";
  }
}

// Runs again for the same cell whenever its listing is updated, so each state is set both ways, on
// and off, and nothing of the former one remains.
void UIMarketplaceMyListingCell::BindListing(const Ref<const Shop::MyListing>& listing, UIMarketplaceMyListings& page) {
  const auto status = listing->Status;
  const auto& item = listing->Item;
  const bool isCollected = status == MyListingStatus::Collected, isExpired = status == MyListingStatus::Expired;
  EnableInClassList("listing--collected", isCollected);
  _itemCard->SetVisible(item != nullptr);
  if (item) _itemCard->BindItem(*item, UITinyItemCardOptions::NoRarityStars);
  _itemNameLabel->SetEmojiPrelocalizedText(item ? item->DisplayName() : "");
  _price->SetCurrency(listing->Price);
  _statusLabel->SetPrelocalizedText(StatusOf(*listing));
  _claimedLabel->SetDisplay(isCollected);
  _claimButton->SetDisplay(status == MyListingStatus::Uncollected);
  // Covers all three buttons, since one action under way rules out the others for this listing,
  // not only its own repetition.
  for (VisualElement* button : std::initializer_list<VisualElement*>{&*_claimButton, &*_relistButton, &*_removeButton}) {
    button->SetEnabled(!page.IsUnderWay(listing));
  }
  // The price screen needs an item to sell, so an expired listing without one can only be removed.
  _relistButton->SetDisplay(isExpired && item);
  // A sold listing, claimed or not, has nothing to give back. One of unknown status can still be
  // removed.
  _removeButton->SetDisplay(isExpired || status == MyListingStatus::Active || status == MyListingStatus::Unknown);
  BindPress(*_claimButton, [&page, listing] { page.Claim(listing); });
  // Passing the listing along makes its old price the one to begin with.
  BindPress(*_relistButton, [listing] { UIMarketplaceListItemPrice::Open(listing->Item, listing); });
  _removeButton->SetTooltip(FixDirection(Strings::unlist_item, nullptr));
  BindPress(*_removeButton, [&page, listing] { page.AskToRemove(listing); });
  // The press is bound even if there is no item, when the card is merely invisible; hence the
  // check inside.
  BindPress(*_itemCard, [item] {
    if (item) UIMarketplaceItem::Open(Shop::MarketplaceItem::Of(item, item->IsNFI()), false);
  });
}

}  // namespace Vaziza::UI
