/*
 * Shows a quantity field with one or two buttons and acts on the chosen amount: edits an item in a
 * grab machine or a trade, or opens containers or blind boxes. SetUp stores the configuration and
 * picks at most one of these flows, which hands its button texts and handlers to Offer. On a press
 * the handler reads the field, limited by MaxAllowedAmount, then dispatches a signal or schedules
 * a command and calls _onClose. That wrapper raises _isClosing, which the handlers made by Offer
 * check first. The handlers read _configuration when pressed, so SetUp has to come before them.
 */
#include "screens/items/UIItemInfoQuantity.h"

#include "commands/PopupCommands.h"
#include "items/GameItemExtensions.h"
#include "items/IContainers.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/items.h"
#include "social/inbox/InboxSignals.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/ReadQuantity.h"
#include "ui/fields/UITextField.h"
#include "ui/rewards/UIBlindboxSpinRewardButtons.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoQuantity, UIView)

using Trade = ItemInfoConfiguration::TradeInfo;

void UIItemInfoQuantity::Bind() {
  SetDisplay(false);
  _quantityInput->TouchKeyboardType = NativeKeyboardType::Number;
  // The limit is worked out anew on each change, because SetUp can replace the configuration and
  // the inventory can change while the field is open.
  _quantityInput->RegisterCallback<Engine::StringChangeEvent>([this] {
    ReadQuantity(*_quantityInput, MaxAllowedAmount());
  }).Keep();
}

bool UIItemInfoQuantity::CanOpenContainer(const ItemInfoConfiguration& about) {
  return about.Mode == ItemInfoMode::Browse && about.Item->Type == GameItemType::Container && !IsGift(*about.Item) &&
         !IsHatchable(*about.Item);
}

void UIItemInfoQuantity::SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose) {
  _configuration = about;
  _isClosing = false;
  // The flag goes up before the sheet is told to close, so a press that arrives while it goes away
  // does nothing. SetUp lowers it again, which lets the same view serve another item.
  _onClose = [this, close = std::move(onClose)] {
    _isClosing = true;
    close();
  };
  // The first match wins, so the order matters: a container in Browse that also has a blind box
  // configuration is opened as a container. With no match the view hides, even if an earlier SetUp
  // had shown it.
  if (about.Get<ItemInfoConfiguration::UserGrabItemEditInfo>()) return EditGrab();
  if (auto* trade = about.Get<Trade>()) return EditTrade(*trade);
  if (CanOpenContainer(about)) return OpenContainers();
  if (about.BlindBoxSpinConfiguration && about.Mode == ItemInfoMode::Browse) return OpenBlindBoxes();
  SetDisplay(false);
}

void UIItemInfoQuantity::Offer(Action main, std::optional<Action> removing, int32_t amount) {
  // The flag is read at the press, not when the button is bound. A press that ends without
  // closing, for example for lack of a readable amount, can therefore be repeated.
  const auto once = [this](std::function<void()> act) {
    return [this, act = std::move(act)] {
      if (!_isClosing) act();
    };
  };
  SetDisplay(true);
  _quantityPositiveButtonLabel->SetText(main.Text);
  BindPress(*_quantityPositiveButton, once(std::move(main.Do)));
  _quantityNegativeButton->SetDisplay(removing.has_value());
  if (removing) {
    _quantityNegativeButtonLabel->SetText(removing->Text);
    BindPress(*_quantityNegativeButton, once(std::move(removing->Do)));
  }
  // The starting amount is set without a change event, so the callback registered in Bind does not
  // run for it.
  _quantityInput->SetValueWithoutNotify(fmt::to_string(amount));
}

// --- How many

int32_t UIItemInfoQuantity::AvailableItemCount() const {
  // A specific container brings its own count, and the inventory is not asked then. Without an
  // inventory nothing counts as available.
  if (_configuration.Container) return _configuration.Container->Amount;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  return inventory ? inventory->GetAvailableItemCount(_configuration.Item->Key()) : 0;
}

// What is committed already counts as there.
int32_t UIItemInfoQuantity::MaxAllowedAmount() const {
  // With 3 already in the grab machine or trade and 5 more available, up to 8 may be chosen. The
  // sum is made in 64 bits, so two large counts cannot overflow before it is narrowed.
  int64_t committed = 0;
  if (_configuration.Mode == ItemInfoMode::UserGrabItemEdit) committed = _configuration.Item->Amount;
  else if (auto* trade = _configuration.Get<Trade>()) committed = trade->SelectedItemQuantity;
  return Saturate<int32_t>(committed + AvailableItemCount());
}

std::optional<int32_t> UIItemInfoQuantity::ReadAmount() {
  return ReadQuantity(*_quantityInput, MaxAllowedAmount());
}

// --- What for

void UIItemInfoQuantity::EditGrab() {
  // Both buttons end here, with 0 standing for removal. An unchanged amount sends no signal but
  // still closes the sheet.
  const auto update = [this](int32_t amount) {
    const auto& item = _configuration.Item;
    if (amount != item->Amount) Signal::Dispatch(Signals::UserGrabItemQuantityUpdate{item, amount});
    _onClose();
  };
  // The handlers hold a copy of update, since they run long after EditGrab has returned.
  Offer({Strings::save_changes,
         [=, this] {
           if (const auto amount = ReadAmount()) update(*amount);
         }},
        Action{Strings::remove_from_grab, [=] { update(0); }}, _configuration.Item->Amount);
}

void UIItemInfoQuantity::EditTrade(const Trade& trade) {
  const bool isOffered = trade.SelectedItemQuantity > 0;
  // The trade is captured by value: the reference points into the caller's configuration, which
  // need not live until the press.
  const auto add = [this, trade] {
    const auto amount = ReadAmount();
    if (!amount) return;
    // The signal carries the old and the new amount. Raising an offer from 2 to 5 sends the item
    // with amount 5, then 2 and 5.
    Signal::Dispatch(Signals::ItemAddedToTrade{trade.TradeToken, _configuration.Item->WithAmount(*amount),
                                               trade.SelectedItemQuantity, *amount});
    _onClose();
  };
  const auto remove = [this, trade] {
    Signal::Dispatch(Signals::ItemRemovedFromTrade{
        trade.TradeToken, _configuration.Item->WithAmount(trade.SelectedItemQuantity), trade.SelectedItemQuantity});
    _onClose();
  };
  // A new offer starts at 1 and an existing one at its present amount, but neither above the
  // limit. With nothing offered and nothing available the field starts at 0.
  Offer({isOffered ? Strings::save_changes : Strings::add_to_trade, add},
        isOffered ? std::optional(Action{Strings::remove_from_trade, remove}) : std::nullopt,
        std::min(std::max(trade.SelectedItemQuantity, 1), MaxAllowedAmount()));
}

void UIItemInfoQuantity::OpenContainers() {
  const auto open = [this] {
    const auto amount = ReadAmount();
    // _isClosing goes up only once the container has been used, so this check is what stops a
    // second press during the wait.
    if (!amount || IsRunningAsync()) return;
    const auto container = _configuration.Container ? _configuration.Container : _configuration.Item;
    RunAsync([this, opened = container->WithAmount(*amount)](Ref<AsyncContext>) -> Task<> {
      const auto found = co_await Module::Get<IContainers>().UseContainerAsync(opened);
      // The view may be gone after the wait, so only closing depends on it. The rewards popup is
      // scheduled either way, as it needs nothing but the result.
      if (!IsDisposed()) _onClose();
      ScheduleCommand(
          OpenRewardPopup{.Rewards = found.Rewards, .AllowOpenAll = true, .PromptSellItemIds = found.PromptSellItemIds});
    });
  };
  Offer({Strings::open, open}, std::nullopt, 1);
}

void UIItemInfoQuantity::OpenBlindBoxes() {
  const auto open = [this] {
    const auto amount = ReadAmount();
    // The callback is copied out, so the command can call it after this view and its configuration
    // are gone.
    const auto onClosed = _configuration.BlindBoxSpinConfiguration->OnClose;
    if (amount) {
      ScheduleCommand(OpenBlindBoxSpin{.Item = _configuration.Item, .Amount = *amount, .OnClosed = [onClosed] {
                                         if (onClosed) onClosed();
                                       }});
    }
    _onClose();
  };
  // The field starts at the whole stack, unlike that for containers, which starts at 1.
  Offer({Strings::open_blind_box, open}, std::nullopt, _configuration.Item->Amount);
}

}  // namespace Vaziza::UI
