/*
 * Builds the information page of a blind box from its hint, the section for duplicates and the
 * spin rates. The section counts duplicates anew when it is set up, displayed, told of an
 * inventory change or given the rarities.
 */
#include "screens/gacha/UIBlindboxGachaInfo.h"

#include "items/InventorySignals.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SwappableRewards.h"
#include "screens/gacha/UIGachaInfo.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "ui/LoadWhileThere.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxGachaSwapInfo, UIView)
VIEW_CLASS(UIBlindboxGachaInfo, UINavigationView)

// --- Duplicates

void UIBlindboxGachaSwapInfo::Bind() {
  SetDisplay(false);
  BindPress(*_swapButton, [this] { OpenSwapping(_gacha); });
}

void UIBlindboxGachaSwapInfo::Setup(Ref<const Shop::Gacha> gacha) {
  _gacha = std::move(gacha);
  SetDisplay(_gacha->IsSwappable());
  // Runs before the rarities are fetched, so the count may be 0 at first; the update after the
  // wait corrects it.
  Update();
  if (!_gacha->IsSwappable()) return;
  LoadWhileThere(*this, "UIBlindboxGachaSwapInfo.LoadSwappable", [this]() -> Task<> {
    co_await Module::Get<IGachaManager>().GetSwappableRarities(_gacha->SwapRewardsId);
    // The section may have been disposed during the wait.
    if (!IsDisposed()) Update();
  });
}

void UIBlindboxGachaSwapInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { Update(); });
  Update();
}

void UIBlindboxGachaSwapInfo::Update() {
  // The section can be displayed before Setup has given it a machine.
  const int count = _gacha ? GetDuplicatesCount(*_gacha) : 0;
  if (count < 1) _swapTitle->SetText(Strings::swap_items);
  else _swapTitle->SetText(Strings::you_have_n_duplicates, count);
  // Zero is reported as well, so a listener can take back an earlier count.
  if (OnCount) OnCount(count);
}

// --- The page

Ref<UIBlindboxGachaInfo> UIBlindboxGachaInfo::Instantiate(const Ref<const Shop::Gacha>& gacha) {
  auto page = UIView::Instantiate<UIBlindboxGachaInfo>();
  // Kept in a local because the hint view is given a pointer to its value.
  const auto hint = gacha->Hint();
  page->_hintSection->SetDisplay(hint.has_value());
  if (hint) page->_hintSection->Add(UIHint::Instantiate(&*hint));
  page->_swapInfo->Setup(gacha);
  page->_spinRates->Add(UIGachaProbabilities::Instantiate(gacha));
  return page;
}

void UIBlindboxGachaInfo::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::info);
}

}  // namespace Vaziza::UI
