/*
 * Shows how much the user has of some currencies, with an add button that stays the last child.
 * Amounts come from the inventory through CountOf, which also writes them to a table that all
 * wallets share. While somebody holds a connection from KeepSurprise, that table keeps amounts
 * from rising; when the last one closes, a signal makes the displayed wallets read them anew. A
 * wallet that gets too wide for its page takes on a class for long ones, which is taken off
 * whenever it has to be measured again.
 */
#include "ui/rewards/UIWallet.h"

#include "core/Async.h"
#include "engine/ui/StyleSheet.h"
#include "items/IInventoryManager.h"
#include "shop/ShopSignals.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"

namespace Vaziza::UI {

using CurrencyType = CurrencyCost::CurrencyType;

VIEW_CLASS(UIWallet, UIView, {"should-show-add", &UIWallet::SetShouldShowAdd}, {"custom", &UIWallet::SetCustom},
           {"show-unseen-indicator", &UIWallet::SetShowUnseenIndicator})

namespace {

struct SurpriseIsOver {};
// How many surprises are being kept at the moment: they may overlap, and amounts rise again only
// after the last.
int surprises = 0;
std::unordered_map<ItemKey, int32_t> told;  // what wallets have said; new ones say no more while there is a surprise

constexpr std::string_view SpacerUssClassName = "wallet-spacer", LongUssClassName = "wallet--long";

// During a surprise the lower of the last told and the real amount counts, and it is stored again.
// Told 100, then 50 are won: 150 is there, 100 is shown. If the amount falls to 80, 80 is shown,
// and stays so when it rises later. A currency that was never told before starts with its real
// amount.
int32_t CountOf(const ItemKey& currency) {
  auto* inventory = Module::TryGet<IInventoryManager>();
  const int32_t count = inventory ? inventory->GetItemCount(currency) : -1;  // not known
  auto& last = told.try_emplace(currency, count).first->second;
  return last = surprises > 0 ? std::min(last, count) : count;
}
int32_t CountOf(CurrencyType type, const std::string& customCurrencyId) {
  return CountOf(ItemKey::Make({type, 0, customCurrencyId}));
}

// Only ever adds the class. In a page 400 wide, a wallet wider than 270 gets it. Whoever wants a
// new decision has to remove the class first.
void Fit(UIWallet& wallet) {
  constexpr float buttons = 130;  // beside it
  const auto* page = wallet.GetFirstAncestor<UIView>();
  const float room = page ? page->Layout().width : 0;  // none: it isn't laid out yet
  if (room > 0 && wallet.Layout().width > room - buttons) wallet.AddToClassList(LongUssClassName);
}

}  // namespace

Ref<UIWallet> UIWallet::Instantiate(const WalletConfig& config) {
  auto wallet = Engine::Make<UIWallet>();
  // Has to be set before the hierarchy is bound, or Bind would add gold and bubbles to the
  // configured currencies.
  wallet->_custom = true;
  wallet->Configure(config);
  BindHierarchy(wallet.get());
  return wallet;
}

Connection UIWallet::KeepSurprise() {
  // Currencies that no wallet shows right now may have old amounts in the table, and those would
  // be held for the whole surprise. The keys exist already, so nothing is inserted during the
  // loop.
  for (auto& [currency, count] : told) CountOf(currency);  // as they are now
  ++surprises;
  return Connection([] {
    if (--surprises == 0) Signal::Announce(SurpriseIsOver{});
  });
}

void UIWallet::OnCreated() {
  UIView::OnCreated();
  AddToClassList("wallet");
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/rewards/UIWallet.css"));
  _add = Engine::Make<UIImage>();
  _add->AddToClassList("wallet__add");
  auto disc = Engine::Make<VisualElement>();
  disc->AddToClassList("wallet__disc");
  disc->SetPicking(Engine::PickingMode::Ignore);
  _add->Add(std::move(disc));
  // Currencies are inserted before this last child, and clearing stops when it alone is left.
  Add(_add);
  BindPress(*_add, [this] {
    // A wallet without currencies asks for gold.
    const auto first = FirstCurrency();
    Signal::Dispatch(WalletTap{first ? first->CurrencyType() : CurrencyType::Gold});
  });
}

void UIWallet::Bind() {
  // A layout that the class itself has changed can't take the class off again here, so the wallet
  // doesn't flip between two widths.
  RegisterCallback<Engine::GeometryChangedEvent>([this](auto&) { Fit(*this); }).Keep();
  if (!_custom) AddDefaultCurrencies();
  if (_showUnseenIndicator) SetUpUnseenIndicator();
}

void UIWallet::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The signals below are heard only while the wallet is displayed, so it catches up here on what
  // changed before.
  UpdateAmounts();
  const auto fitAnew = [this] {
    RemoveFromClassList(LongUssClassName);
    Fit(*this);
  };
  fitAnew();
  if (auto* page = GetFirstAncestor<UIView>()) {
    // With another page width the wallet may fit again, so the class goes before it is measured.
    WhileDisplayed(page->RegisterCallback<Engine::GeometryChangedEvent>(fitAnew));
  }
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { UpdateAmounts(); });
  ListenWhileDisplayed<Signals::EventWalletUpdated>([this](auto&) { UpdateAmounts(); });
  ListenWhileDisplayed<SurpriseIsOver>([this](auto&) { UpdateAmounts(); });
}

// --- Currencies

void UIWallet::Configure(const WalletConfig& config) {
  SetCurrencies(config.Currencies);
  SetShouldShowAdd(config.ShowAdd);
}

void UIWallet::SetCurrencies(std::span<const CurrencyCost> currencies) {
  ClearAllCurrencies();
  for (auto& currency : currencies) {
    AddCurrency(currency.Type, currency.CustomCurrencyId.value_or(""));
    if (currency.Type == CurrencyType::CustomCurrency) SetShouldShowAdd(false);
  }
}

void UIWallet::AddDefaultCurrencies() {
  AddCurrency(CurrencyType::Gold);
  AddCurrency(CurrencyType::Bubbles);
}

void UIWallet::AddCurrency(CurrencyType type, const std::string& customCurrencyId) {
  // More than the add button means that a currency is there already. Gold and bubbles give: gold,
  // spacer, bubbles, add button.
  if (ChildCount() > 1) {
    auto spacer = Engine::Make<VisualElement>();
    spacer->AddToClassList(SpacerUssClassName);
    Insert(ChildCount() - 1, std::move(spacer));
  }
  auto currency = Engine::Make<UICurrency>();
  currency->SetCurrency(type, customCurrencyId, CountOf(type, customCurrencyId));
  BindPress(*currency, [this, type, customCurrencyId] { OnCurrencyTap(type, customCurrencyId); });
  Insert(ChildCount() - 1, std::move(currency));
}

void UIWallet::ClearAllCurrencies() {
  while (ChildCount() > 1) RemoveAt(0);
  // The next currencies may be narrower, so they don't inherit the class.
  RemoveFromClassList(LongUssClassName);
}

Ref<UICurrency> UIWallet::FirstCurrency() const { return Q<UICurrency>(); }

void UIWallet::OnCurrencyTap(CurrencyType type, const std::string& customCurrencyId) {
  // Custom currencies can be tapped even when the add button is hidden, the others only while it
  // shows.
  if (type == CurrencyType::CustomCurrency || ShouldShowAdd()) Signal::Dispatch(WalletTap{type, customCurrencyId});
}

void UIWallet::UpdateAmounts() {
  for (auto& child : Children()) {
    const auto currency = std::dynamic_pointer_cast<UICurrency>(child);
    const int32_t count = currency ? CountOf(currency->CurrencyType(), currency->CustomCurrencyId()) : 0;
    // Spacers and the add button are no currencies. An unchanged amount keeps the class, as the
    // width doesn't change either.
    if (!currency || count == currency->Amount()) continue;
    currency->SetAmount(count);
    RemoveFromClassList(LongUssClassName);  // it is measured anew
  }
}

// --- The dot on the add button

void UIWallet::SetUpUnseenIndicator() {
  _unseenIndicator = Engine::Make<VisualElement>();
  _unseenIndicator->AddToClassList("unread-indicator-bordered");
  _unseenIndicator->SetDisplay(false);
  _add->Add(_unseenIndicator);
  // The connection is a member because the callback uses this wallet.
  _indicators = Indicators::Follow([this](auto& unseen) {
    _unseenIndicator->SetDisplay(unseen.NewLuckyWheel || unseen.NewDailyGifts || unseen.HasPaymentCardActivity());
  });
}

}  // namespace Vaziza::UI
