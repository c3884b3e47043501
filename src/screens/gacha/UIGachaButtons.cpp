/*
 * Shows the ways to spin a machine and works out which currencies its wallet should list.
 * UIGachaButtons rebuilds its children from the machine's state: one UIGachaButton for each way
 * while it runs, or a single disabled button before its start and after its end. Presses leave
 * through OnButtonClicked. While displayed, the list polls for the start and the end, and a button
 * paid by films polls for its renewal.
 */
#include "screens/gacha/UIGachaButtons.h"

#include "core/Dates.h"
#include "items/RarityColors.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SpinFlow.h"
#include "shop/Gacha.h"
#include "social/StringExtensions.h"
#include "ui/KeyboardFocus.h"
#include "ui/UnderWay.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaButton, UIView)
VIEW_CLASS(UIGachaButtons, UIView)

using Shop::GachaButton;

// --- One way to spin

// Three stars in front of what is as rare as these.
static std::string GuaranteeText(fbs::item::ItemRarity rarity, bool isBlindbox) {
  std::string name = ToLocalizedString(rarity);
  if (!isBlindbox) return name;
  std::string stars;
  // The rarity test does not change during the loop, so the result is either three stars, from
  // Epic upwards, or none.
  for (int i = 0; rarity >= fbs::item::ItemRarity::Epic && i < 3; ++i) stars += R"(<sprite="RarityStar" name="badge" tint=1>)";
  return Colored(stars + "<i>" + name + "!</i>", ToColor(rarity));
}

Ref<UIGachaButton> UIGachaButton::Instantiate(const GachaButton& button, Options options, std::function<void()> onPress) {
  auto view = UIView::Instantiate<UIGachaButton>();
  // Has to be set before SetUp, which reads it for the wording of both the guarantee and the
  // title.
  view->_isBlindbox = options.IsBlindbox;
  view->SetUp(button);
  view->_button->EnableInClassList("button-primary", options.IsMain);
  BindPress(*view->_button, std::move(onPress));
  return view;
}

void UIGachaButton::SetUp(const GachaButton& button) {
  _gachaButton = button;
  const bool isAd = button.Type == GachaButton::ButtonType::Ad;
  _currency->SetDisplay(button.Cost.has_value());
  if (button.Cost) _currency->SetCurrency(button.Cost->Cost);
  _freeSpin->SetDisplay(!button.Cost);
  _freeSpin->SetText(isAd ? Strings::watch_video : Strings::free);
  const bool isGuaranteed = button.GuaranteedRarity != fbs::item::ItemRarity::None;
  _subtitle->SetDisplay(isGuaranteed);
  if (isGuaranteed) _subtitle->SetText(Strings::guaranteed_rarity, GuaranteeText(button.GuaranteedRarity, _isBlindbox));
  SetRarityClass(*this, button.GuaranteedRarity);
  Update();
}

void UIGachaButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Update();
  // Other buttons have nothing that changes with time, so they need no timer.
  if (_gachaButton.AdSpin) WhileDisplayed(Schedule([this] { Update(); }, {.every = 0.5}));
}

// Films pay for some spins, and after a while for as many again.
void UIGachaButton::Update() {
  const auto& films = _gachaButton.AdSpin;
  // With 5 of 5 films used and 90 seconds to the renewal, wait is 90: the button is disabled and
  // its title shows the time left. With 4 of 5 used, wait is 0 whatever the renewal time says.
  const int wait = films && films->UsedSpinsInPeriod >= films->MaxSpinsInPeriod ? SecondsUntil(films->RenewsAt) : 0;
  _button->SetEnabled(wait == 0);
  if (wait == 0) _title->SetText(_isBlindbox ? Strings::get_x_amount : Strings::draw_amount, _gachaButton.Spins);
  else _title->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(wait));
}

// --- All of them

void UIGachaButtons::Update(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  Rebuild();
}

void UIGachaButtons::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_gacha) ShowUnderWay(*this, KeyOfSpin(*_gacha));
  WhileDisplayed(Schedule([this] {
    // Compares with the state the buttons were built for, so they are replaced when the machine
    // starts or ends and not at each tick, which would discard them every half second.
    if (_gacha && (_gacha->HasStarted() != _hasStarted || _gacha->HasEnded() != _hasEnded)) Rebuild();
  }, {.every = 0.5}));
}

void UIGachaButtons::ComeBack(bool hasRevealed) {
  if (hasRevealed) LeadKeysInto(*this);  // the button that was pressed has gone
  SetEnabled(true);
}

void UIGachaButtons::Rebuild() {
  ClearAndDisposeChildren(*this);
  // Both are recorded before the early returns; otherwise the timer would keep seeing a difference
  // and rebuild a closed machine again and again.
  _hasStarted = _gacha->HasStarted();
  _hasEnded = _gacha->HasEnded();
  if (!_hasStarted) return ShowClosed(Strings::coming_soon);
  if (_hasEnded) return ShowClosed(Strings::expired);
  const auto buttons = GachaButton::ButtonsFor(*_gacha);
  // The main button is the first paid one for a single spin, or simply the first if there is none.
  // Given a free spin, a paid single and a paid ten, the paid single is chosen. An empty list is
  // fine, since the loop that dereferences main does not run then.
  const auto smallest = std::ranges::find_if(buttons, [](auto& one) { return one.Cost && one.Spins == 1; });
  const auto main = smallest == buttons.end() ? buttons.begin() : smallest;
  for (auto& button : buttons) {
    const UIGachaButton::Options options{.IsMain = &button == &*main, .IsBlindbox = _gacha->IsBlindbox()};
    // The button is captured by copy, because the list it comes from ends with this method while
    // the handler lives on.
    Add(UIGachaButton::Instantiate(button, options, [this, button] {
      if (OnButtonClicked) OnButtonClicked(button);
    }));
  }
}

void UIGachaButtons::ShowClosed(LocalizedString why) {
  auto button = Engine::Make<UIButton>();
  auto label = Engine::Make<UILabel>(why);
  button->Add(label);
  button->SetEnabled(false);
  Add(button);
  // A countdown replaces the text just for a blind box that has not started; in the other cases
  // the given reason stays.
  if (_hasStarted || !_gacha->IsBlindbox()) return;
  _untilStart.Start(*label, {.End = _gacha->StartsAt, .Text = [](int seconds) {
    return Strings::available_in.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

// --- What the user has for them

WalletConfig WalletFor(const Shop::Gacha& gacha) {
  std::vector<CurrencyCost> currencies;
  for (auto& button : GachaButton::ButtonsFor(gacha)) {
    if (!button.Cost) continue;
    const auto key = ItemKey::Make(button.Cost->Cost);
    // Costs with the same key are listed once, and the first one met is kept.
    if (std::ranges::none_of(currencies, [&](auto& known) { return ItemKey::Make(known) == key; })) currencies.push_back(button.Cost->Cost);
  }
  if (currencies.empty()) return WalletConfig::Default();
  const auto isForSale = [](const CurrencyCost& currency) { return CanShowAdd(currency.Type); };
  // Sorting by true before false moves what can be bought to the front, and stability keeps the
  // order otherwise: of A, B and C with B and C for sale it makes B, C, A. The front one therefore
  // tells whether there is something for sale.
  std::ranges::stable_sort(currencies, std::greater(), isForSale);  // the button for more brings the first one
  // Read before the list is moved into the result.
  const bool hasMore = isForSale(currencies.front());
  return {std::move(currencies), hasMore};
}

}  // namespace Vaziza::UI
