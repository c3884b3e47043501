/*
 * Lets the user set a gold price for an item and puts it on the marketplace, either for the first
 * time or again after a listing expired. Instantiate starts two independent loads, one for market
 * prices and one for the limits, and both propose a price until the user types. Every price passes
 * through SetPrice, and ShowPrice derives the hint, the button and the amount after tax from it.
 * The button or the return key leads to AskWhether, and a confirmation to Offer.
 */
#include "screens/market/UIMarketplaceListItemPrice.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "l10n/strings/screens/market.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "screens/market/UIMarketplaceItemStats.h"
#include "shop/CatalogueSignals.h"
#include "shop/MarketplaceConfiguration.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/ItemImages.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplaceListItemPrice, UIView)

static CurrencyCost Gold(int32_t amount) { return {CurrencyCost::CurrencyType::Gold, amount}; }

void UIMarketplaceListItemPrice::Open(Ref<const GameItem> item, const Ref<const Shop::MyListing>& expired) {
  ScheduleCommand(OpenPopup{.View = Instantiate(std::move(item), expired), .Config = PopupConfig::ActionSheet()});
}

Ref<UIMarketplaceListItemPrice> UIMarketplaceListItemPrice::Instantiate(Ref<const GameItem> item,
                                                                        const Ref<const Shop::MyListing>& expired) {
  auto sheet = UIView::Instantiate<UIMarketplaceListItemPrice>();
  auto& self = *sheet;
  self._item = std::move(item);
  self._expired = expired;
  SetRarityClass(self, self._item->Rarity);
  LoadItemImage(*self._image, *self._item);
  // Something must stand there before the loads end: the former price when listing again, or else
  // 1.
  self.SetPrice(expired ? expired->Price.Amount : 1);
  self._stats->BindItem(Shop::MarketplaceItem::Of(self._item, self._item->IsNFI()),
                        WhileThere(self, [&self] { self.OnStatsLoaded(); }));
  LoadWhileThere(self, "UIMarketplaceListItemPrice.Load", [&self]() -> Task<> {
    auto configuration = co_await Module::Get<MarketplaceManager>().GetConfigurationAsync();
    if (!self.IsDisposed()) self.OnConfigurationLoaded(std::move(configuration));
  });
  return sheet;
}

void UIMarketplaceListItemPrice::Bind() {
  _textField->TouchKeyboardType = NativeKeyboardType::Number;
  // Marks that the user has typed, after which Propose leaves the price alone.
  _textField->RegisterCallback<Engine::InputEvent>([this] { _isTyped = true; }).Keep();
  _textField->RegisterCallback<Engine::StringChangeEvent>([this] {
    // Text that is no number counts as 0, which disables the button as long as the lowest price is
    // 1 or more. Too high a number is cut: with a highest price of 5000, typing 9000 puts 5000
    // into the field.
    SetPrice(std::min(Parse<int32_t>(_textField->Value()).value_or(0), HighestPrice()));
  }).Keep();
  BindPress(*_field, [this] { _textField->Focus(); }, {.effect = PressEffect::NONE, .sound = false});
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_listButton, [this] { AskWhether(); });
  _textField->RegisterCallback<ReturnEvent>([this] {
    // The return key doesn't go through the button, so a price that isn't allowed has to be
    // stopped here as well.
    if (!_listButton->EnabledInHierarchy()) return;
    _textField->Blur();  // the next one answers the question
    AskWhether();
  }).Keep();
}

void UIMarketplaceListItemPrice::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] {
    _textField->Focus();
    if (_isTyped) _textField->SelectTextEnd();  // the window was turned: one goes on typing
  }));
}

// Others show what it is worth: that is where a price begins.
void UIMarketplaceListItemPrice::OnStatsLoaded() {
  // The request also ends without prices when it fails, and then the present proposal stays.
  if (IsDisposed() || !_stats->Metadata()) return;
  if (const auto& floor = _stats->Metadata()->FloorPrice) Propose(floor->Amount);
}

void UIMarketplaceListItemPrice::OnConfigurationLoaded(Ref<const Shop::MarketplaceConfiguration> configuration) {
  _configuration = std::move(configuration);
  // Lifts a proposal to the minimum: with a price of 50 and a lowest price of 80 it becomes 80.
  Propose(std::max(_price, LowestPrice()));
  // Propose does nothing for a typed price or an expired listing, but the new limits and the tax
  // must show for those, too.
  ShowPrice();
}

// What is typed first replaces a proposal, also one that comes while the field has the focus.
void UIMarketplaceListItemPrice::Propose(int32_t price) {
  if (_expired || _isTyped) return;
  SetPrice(price);
  // A caret means that the field has the focus. Selecting the text lets the next key replace it
  // instead of adding digits to it.
  if (_textField->CaretPosition()) _textField->SelectAll();
}

void UIMarketplaceListItemPrice::SetPrice(int32_t price) {
  _price = price;
  // With a notification, the change handler would call this method again.
  _textField->SetValueWithoutNotify(fmt::to_string(price));
  ShowPrice();
}

// Must run after any change of the price or the configuration, as everything shown here depends on
// both. With limits of 80 and 5000, a price of 79 marks the field as wrong and disables the
// button, while 80 is accepted.
void UIMarketplaceListItemPrice::ShowPrice() {
  const bool isAllowed = _price >= LowestPrice() && _price <= HighestPrice();
  EnableInClassList("marketplace-list-item-price-wrong-input", !isAllowed);
  _listButton->SetEnabled(isAllowed);
  _hintLabel->SetText(Strings::minimum_price_for_this_item, LowestPrice());
  _afterTaxLabel->SetCurrency(Gold(AfterTax()));
}

// Without a configuration or a gold minimum the lowest price is 1, so 0 isn't accepted then.
int32_t UIMarketplaceListItemPrice::LowestPrice() const {
  const auto lowest =
      _configuration ? Shop::FirstGoldPrice(_configuration->ConstraintsFor(_item->Rarity).MinPrices) : std::nullopt;
  return lowest ? lowest->Amount : 1;
}
// Without a known maximum this is the largest number the type holds, so the cut in the change
// handler alters nothing.
int32_t UIMarketplaceListItemPrice::HighestPrice() const {
  const auto highest =
      _configuration ? Shop::FirstGoldPrice(_configuration->ConstraintsFor(_item->Rarity).MaxPrices) : std::nullopt;
  return highest ? highest->Amount : std::numeric_limits<int32_t>::max();
}
// Before the configuration comes the tax is unknown, and the full price is shown.
int32_t UIMarketplaceListItemPrice::AfterTax() const { return _configuration ? _configuration->AfterTax(_price) : _price; }

void UIMarketplaceListItemPrice::AskWhether() {
  auto prices = Engine::Make<Engine::VisualElement>();
  // The menu opens outside this view, so the lines need its style sheets handed to them to look
  // right there.
  InheritStyleSheets(*prices, *this);
  for (auto& [name, amount] : {std::pair(Strings::asking_price, _price), std::pair(Strings::you_receive, AfterTax())}) {
    auto line = Engine::Make<Engine::VisualElement>();
    line->AddToClassList("list-price__keeps");
    line->Add(Engine::Make<UILabel>(name));
    auto cost = Engine::Make<UICurrency>();
    cost->SetCurrency(Gold(amount));
    line->Add(cost);
    prices->Add(line);
  }
  // An item whose listing has expired isn't taken from the inventory by this step, so the note is
  // only for a first listing.
  if (!_expired) {
    auto note = Engine::Make<UILabel>(Strings::item_will_be_removed);
    note->AddToClassList("list-price__note");
    prices->Add(note);
  }
  UIGenericMenu::Open({.Title = Strings::list_item,
                       .Item = _item,
                       .Content = prices,
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::confirm,
                                    .Callback = WhileThere(*this, [this] { Offer(); })},
                                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
}

void UIMarketplaceListItemPrice::Offer() {
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        try {
          // Listing again passes the Id of the expired listing along with the new price.
          const auto listing = co_await Module::Get<MarketplaceManager>().CreateListingAsync(
              _item, Gold(_price), _expired ? _expired->Id : "");
          ScheduleCommand(ShowConfirmationToast{Strings::item_listed});
          // Item pages that are open refresh their listings on this signal, so it is sent only
          // once the listing exists.
          Signal::Dispatch(Shop::MarketplaceListingCreated{listing});
          // The item is copied into the work because the sheet closes without waiting for the
          // prices.
          Async::Run([item = Shop::MarketplaceItem::Of(_item, _item->IsNFI())] {  // which pages below this show
            return InBackground("UIMarketplaceListItemPrice.Offer",
                                Module::Get<MarketplaceManager>().GetListingMetadataAsync(item));
          });
        } catch (const NoAnswerException&) {  // the list shows whether it worked, and nobody offers two by mistake
          ReportError(std::current_exception());
        }
        // Reached after success and after a missing answer. Any other exception leaves before
        // this, so the sheet stays open with the price still in it.
        if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
      },
      {.modal = false});
}

}  // namespace Vaziza::UI
