#include "screens/gacha/UIGachaButtons.h"

#include "core/Dates.h"
#include "items/RarityColors.h"
#include "l10n/Strings.h"
#include "shop/Gacha.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaButton, UIView)
VIEW_CLASS(UIGachaButtons, UIView)

using Shop::GachaButton;

// --- One way to spin

Ref<UIGachaButton> UIGachaButton::Instantiate(const GachaButton& button, bool isMain, std::function<void()> onPress) {
  auto view = UIView::Instantiate<UIGachaButton>();
  view->SetUp(button);
  view->_button->EnableInClassList("button-primary", isMain);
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
  if (isGuaranteed) _subtitle->SetText(Strings::guaranteed_rarity, ToLocalizedString(button.GuaranteedRarity));
  SetRarityClass(*this, button.GuaranteedRarity);
  Update();
}

void UIGachaButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Update();
  if (_gachaButton.AdSpin) WhileDisplayed(Schedule([this] { Update(); }, {.every = 0.5}));
}

// Films pay for some spins, and after a while for as many again.
void UIGachaButton::Update() {
  const auto& films = _gachaButton.AdSpin;
  const int wait = films && films->UsedSpinsInPeriod >= films->MaxSpinsInPeriod ? SecondsUntil(films->RenewsAt) : 0;
  _button->SetEnabled(wait == 0);
  if (wait == 0) _title->SetText(Strings::draw_amount, _gachaButton.Spins);
  else _title->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(wait));
}

// --- All of them

void UIGachaButtons::Update(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  Rebuild();
}

void UIGachaButtons::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] {
    if (_gacha && _gacha->HasStarted() != _hasStarted) Rebuild();
  }, {.every = 0.5}));
}

void UIGachaButtons::Rebuild() {
  ClearAndDisposeChildren(*this);
  _hasStarted = _gacha->HasStarted();
  if (!_hasStarted) {
    auto button = Engine::Make<UIButton>(Strings::coming_soon);
    button->AddToClassList("coming-soon");
    button->SetEnabled(false);
    return Add(button);
  }
  const auto buttons = GachaButton::ButtonsFor(*_gacha);
  const auto smallest = std::ranges::find_if(buttons, [](auto& one) { return one.Cost && one.Spins == 1; });
  const auto main = smallest == buttons.end() ? buttons.begin() : smallest;
  for (auto& button : buttons) {
    Add(UIGachaButton::Instantiate(button, &button == &*main, [this, button] {
      if (OnButtonClicked) OnButtonClicked(button);
    }));
  }
}

}  // namespace Vaziza::UI
