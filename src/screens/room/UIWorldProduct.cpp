/*
 * Loads one product of a world, shows it with its price and the balance that would remain, and
 * reports to the offerer whether it was bought. Open() hands the callback and the product to the
 * one sheet; Load() fetches, Show() fills the labels and starts the timed button, Buy() pays. The
 * answer goes out through Tell(), from OnDispose() or, if the sheet went during a purchase, when
 * that purchase ends. _isBuying decides which of the two it is.
 */
#include "screens/room/UIWorldProduct.h"

#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/RichText.h"
#include "core/tween/TweenStyle.h"
#include "device/audio/PlaySound.h"
#include "items/CurrencyDescriptor.h"
#include "items/IInventoryManager.h"
#include "items/InventorySignals.h"
#include "items/ItemKey.h"
#include "l10n/strings/screens/room.h"
#include "shop/WorldProductManager.h"
#include "social/StringExtensions.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldProduct, UIView)

void UIWorldProduct::Open(PurchasingWorldProduct product, std::function<void(bool)> onDone) {
  // Asked before Instance(), to know whether a sheet was there before this call; one that was gets
  // new contents and no second popup.
  const bool isOpen = HasInstance();
  const auto sheet = Instance();
  if (sheet->_isBuying) return onDone(false);
  sheet->_onDone = std::move(onDone);
  sheet->Load(std::move(product));
  if (isOpen) return;
  ScheduleCommand(OpenPopup{.View = sheet, .ShouldBeQueued = true, .Config = PopupConfig::ActionSheet()});
}

// One that still waits for its turn never opens.
void UIWorldProduct::Close() {
  if (!HasInstance()) return;
  const auto sheet = Instance();
  if (!ClosePopupOrNavigateBack(*sheet)) sheet->Dispose();
}

void UIWorldProduct::Bind() {
  BindPress(*_worldItemDescription, [this] {
    if (_product) ScheduleCommand(RouteToWorldProfile{.WorldId = _product->WorldId});
  });
  BindPress(*_buyProduct, [this] { Buy(); });
  _buyProduct->SetEnabled(false);
}

void UIWorldProduct::OnDisplayBegin() {
  UISingletonView::OnDisplayBegin();
  // The balance stands still during a purchase: with 500 owned and a price of 300 it says 200, and
  // an update after the payment would take off 300 again and find too little.
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) {
    if (!_isBuying) ShowBalance();
  });
  ShowBalance();
}

void UIWorldProduct::OnDispose() {
  Tween::Stop(StyleOf(*_buyProductProgress), 0, false);
  _loading.Cancel();
  UISingletonView::OnDispose();
  if (!_isBuying) Tell();
}

// Takes the callback out before calling it, so a second call finds nothing and the offerer hears
// once.
void UIWorldProduct::Tell() {
  if (const auto done = std::exchange(_onDone, nullptr)) done(_wasBought);
}

void UIWorldProduct::Load(PurchasingWorldProduct product) {
  _purchasing = std::move(product);
  _product.reset();
  Tween::Stop(StyleOf(*_buyProductProgress), 0, false);
  _buyProduct->SetEnabled(false);
  _loading.Run([this, product = _purchasing](Newest::Turn turn) -> Task<> {
    const auto end = turn.AtEnd([this] {
      if (!_product) Close();
    });
    auto found = co_await Module::Get<IWorldProductManager>().GetWorldProductAsync(product.WorldId, product.ProductId);
    // Another offer may have begun loading during the wait; its product must not be overwritten by
    // this older answer.
    if (turn.IsNewest() && found) Show(std::move(*found));
  });
}

void UIWorldProduct::Show(WorldProduct product) {
  _product = std::move(product);
  if (!_product->ImageUrl.empty()) _productImage->Load(_product->ImageUrl);
  _productName->SetEmojiPrelocalizedText(_product->Name);
  _worldItemDescription->SetEmojiPrelocalizedText(Strings::world_item_with_description.Format(
      Boldened(RichTextUtils::RemoveAllTags(_product->WorldName)), _product->Description));
  _price->SetCurrency(_product->CurrencyCost());
  ShowBalance();
  auto width = [](float part) { return Engine::Length::Percent(part); };
  TweenStyle<Engine::StyleProperty::Width>(*_buyProductProgress, width(0), width(100))
      .Duration(3)
      .OnStop([this] { _buyProduct->SetEnabled(true); })
      .Play();
}

void UIWorldProduct::ShowBalance() {
  if (!_product) return;
  const auto cost = _product->CurrencyCost();
  const int32_t left = Module::Get<IInventoryManager>().GetItemCount(ItemKey::Make(cost)) - cost.Amount;
  if (left < 0) return _remainingBalance->SetPrelocalizedText(CurrencyCostDescriptor{cost, nullptr}.NotEnoughString());
  _remainingBalance->SetEmojiPrelocalizedText(Strings::your_balance_after_this_transaction_will_be.Format(
      "<sprite=\"GoldThumb\" name=\"badge\"> " + LocalizedValue(left).Value));
}

// The purchase goes on without the sheet, and whoever offered the product learns how it ended.
void UIWorldProduct::Buy() {
  // The product is tested first, so that a press without one doesn't set _isBuying; a second press
  // finds it set and returns.
  if (!_product || std::exchange(_isBuying, true)) return;
  const auto buying = Async::Run(
      [this, self = Share(), product = _purchasing, cost = _product->CurrencyCost()]() -> Task<> {
        // Runs however the coroutine ends. _isBuying is cleared first, because Close() leads to
        // OnDispose(), which calls Tell() only when no purchase is running. After a failure the
        // sheet stays open for another try.
        const Connection end([this] {
          _isBuying = false;
          if (IsDisposed()) Tell();
          else if (_wasBought) Close();
        });
        _wasBought = co_await Module::Get<IWorldProductManager>().BuyWorldProductAsync(product, cost);
        if (_wasBought) PlaySound("shop/Bought");
      });
  RunAsync([buying](Ref<AsyncContext>) { return AsyncContext::Wait(buying); });
}

}  // namespace Vaziza::UI
