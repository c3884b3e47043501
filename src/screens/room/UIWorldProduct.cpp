#include "screens/room/UIWorldProduct.h"

#include "app/StringExtensions.h"
#include "core/RichText.h"
#include "items/IInventoryManager.h"
#include "items/ItemKey.h"
#include "l10n/Strings.h"
#include "shop/WorldProductManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/commands/Commands.h"
#include "ui/commands/PopupCommands.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"
#include "ui/tween/TweenStyle.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldProduct, UIView)

void UIWorldProduct::Open(PurchasingWorldProduct product, std::function<void(bool)> onDone) {
  const bool isOpen = HasInstance();
  const auto sheet = Instance();
  sheet->_onDone = std::move(onDone);
  sheet->Load(std::move(product));
  if (isOpen) return;
  ScheduleCommand(OpenPopup{.View = sheet, .ShouldBeQueued = true, .Config = PopupConfig::ActionSheet()});
}

void UIWorldProduct::Close() {
  if (HasInstance()) ClosePopupOrNavigateBack(*Instance());
}

void UIWorldProduct::Bind() {
  BindPress(*_worldItemDescription, [this] {
    if (_product) ScheduleCommand(RouteToWorldProfile{.WorldId = _product->WorldId});
  });
  BindPress(*_buyProduct, [this] { Buy(); });
  _buyProduct->SetEnabled(false);
}

void UIWorldProduct::OnDispose() {
  Tween::Stop(StyleOf(*_buyProductProgress), 0, false);
  UISingletonView::OnDispose();
  if (const auto done = std::exchange(_onDone, nullptr)) done(_wasBought);
}

void UIWorldProduct::Load(PurchasingWorldProduct product) {
  _purchasing = std::move(product);
  _product.reset();
  _buyProduct->SetEnabled(false);
  RunAsync([this, product = _purchasing](Ref<AsyncContext>) -> Task<> {
    auto found = co_await Module::Get<IWorldProductManager>().GetWorldProductAsync(product.WorldId, product.ProductId);
    if (found) Show(std::move(*found));
    else Close();
  }, {.modal = false, .disable = false});
}

void UIWorldProduct::Show(WorldProduct product) {
  _product = std::move(product);
  if (!_product->ImageUrl.empty()) _productImage->Load(_product->ImageUrl);
  _productName->SetEmojiPrelocalizedText(_product->Name);
  _worldItemDescription->SetEmojiPrelocalizedText(Strings::world_item_with_description.Format(
      Boldened(RichTextUtils::RemoveAllTags(_product->WorldName)), _product->Description));
  const auto cost = _product->CurrencyCost();
  _price->SetCurrency(cost);
  const int32_t left = std::max(Module::Get<IInventoryManager>().GetItemCount(ItemKey::Make(cost)) - cost.Amount, 0);
  _remainingBalance->SetEmojiPrelocalizedText(Strings::your_balance_after_this_transaction_will_be.Format(
      "<sprite=\"GoldThumb\" name=\"badge\"> " + LocalizedValue(left).Value));
  auto width = [](float part) { return Engine::Length::Percent(part); };
  TweenStyle<Engine::StyleProperty::Width>(*_buyProductProgress, width(0), width(100))
      .Duration(3)
      .OnStop([this] { _buyProduct->SetEnabled(true); })
      .Play();
}

void UIWorldProduct::Buy() {
  if (!_product) return;
  RunAsync([this, product = _purchasing, cost = _product->CurrencyCost()](Ref<AsyncContext>) -> Task<> {
    _wasBought = co_await Module::Get<IWorldProductManager>().BuyWorldProductAsync(product, cost);
    if (_wasBought) Close();
  });
}

}  // namespace Vaziza::UI
