/*
 * Gives one box to another user: the page shows the box and its receiver, asks for confirmation,
 * has the container used for that user and closes. A press on the button leads to AskWhether and a
 * yes to Send, which turns to HasLeft only when no answer came. HasLeft compares the inventory
 * with the amount noted when the page was made.
 */
#include "screens/gifts/UISendGift.h"

#include "commands/Toasts.h"
#include "core/Async.h"
#include "items/Container.h"
#include "items/GameItem.h"
#include "items/IContainers.h"
#include "items/InventoryManager.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gifts.h"
#include "net/NetworkExceptions.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/items/UIItemCard.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISendGift, UINavigationView)

Ref<UISendGift> UISendGift::Instantiate(std::string userId, Ref<const GameItem> box, std::function<void()> onSent) {
  auto page = UIView::Instantiate<UISendGift>();
  page->_userId = std::move(userId);
  // Just one box is given, however many there are: of a stack of 3, _box gets the amount 1 while
  // _owned stays 3.
  page->_box = box->WithAmount(1);
  page->_owned = box->Amount;
  page->_onSent = std::move(onSent);
  SetRarityClass(*page, box->Rarity);
  LoadItemImage(*page->_boxImage, *box, {.useLargeImageIfAvailable = true});
  page->_itemCard->Add(UIItemCard::Instantiate(page->_box, UIItemCardOptions::GiftWrapper));
  page->_boxName->SetEmojiPrelocalizedText(box->DisplayName());
  page->_receiverThumbnail->Load(page->_userId);
  const auto receiver = User::Find(page->_userId);
  page->_receiverUsername->SetPrelocalizedText(receiver ? receiver->Handle() : "");
  return page;
}

void UISendGift::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

void UISendGift::Bind() {
  _giftSentLabel->SetDisplay(false);
  BindPress(*_giftContainer, [this] {  // the card lies before the parcel
    // This is the state after the press: a hidden card is shown together with the tap label, and
    // the next press hides both.
    const bool isWrapped = !_itemCard->IsVisible();
    _itemCard->SetVisible(isWrapped);
    _tapLabel->SetVisible(isWrapped);
  });
  BindPress(*_sendButton, [this] { AskWhether(); });
}

void UISendGift::AskWhether() {
  UIGenericMenu::Open({.Title = Strings::send_gift_question_mark,
                       .Icon = UIGenericMenu::IconType::Gift,
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::send_gift,
                                    .Callback = WhileThere(*this, [this] { Send(); })},
                                   UIGenericMenu::Button::Cancel()}});
}

// Whoever has fewer of these boxes than before has given one, whether the servers said so or not.
Task<bool> UISendGift::HasLeft() {
  // Stacks with the same key are added up. With 3 owned before, a sum of 2 means that the box has
  // left, and 3 that it has not.
  int32_t owned = 0;
  for (auto& box : co_await Module::Get<InventoryManager>().FetchContainerItemsAsync()) {
    if (box->Key() == _box->Key()) owned += box->Count();
  }
  co_return owned < _owned;
}

void UISendGift::Send() {
  // Without this, a second confirmation during a running one would ask for another box to be
  // given.
  if (IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    _sendAGiftTo->SetText(Strings::sending_a_gift_to);
    // Puts the label back when the coroutine ends, be it by success, an early return or an
    // exception.
    const Connection end([this] {
      if (!IsDisposed()) _sendAGiftTo->SetText(Strings::send_a_gift_to);
    });
    // Kept for later because C++ allows no co_await inside a catch block, and HasLeft has to be
    // awaited.
    std::exception_ptr unanswered;
    try {
      co_await Module::Get<IContainers>().UseContainerAsync(_box, _userId);
    } catch (const NoAnswerException&) {
      unanswered = std::current_exception();
    }
    if (unanswered && !co_await HasLeft()) std::rethrow_exception(unanswered);
    ScheduleCommand(ShowConfirmationToast{Strings::gift_sent});
    // Toast and signal come before the check for disposal, as the gift is given even if the page
    // has gone. The signal is left to pages without a callback.
    if (!_onSent) Signal::Dispatch(Signals::GiftSent{_userId});
    if (IsDisposed()) co_return;
    _sendButton->SetDisplay(false);
    _giftSentLabel->SetDisplay(true);
    co_await Async::Delay(800);
    if (IsDisposed()) co_return;
    // Copied before closing, so that the call doesn't depend on a member of the closed page.
    const auto onSent = _onSent;
    ClosePopupOrNavigateBack(*this, !onSent);
    if (onSent) onSent();
  });
}

}  // namespace Vaziza::UI
