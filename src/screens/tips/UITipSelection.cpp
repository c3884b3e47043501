/*
 * Lets the user pick a tip with a slider, write a message with it and send it to a person or into
 * a jar. The slider's value is an index into _options, and SetUpTipOptions() derives the rest of
 * the sheet from it, again after each move, inventory change, and start or end of sending.
 * UITipMessage edits the text in a popup: saving hands it back through a callback, while the
 * shared draft outlives the popup. Sending gives the item itself if the user owns enough of it,
 * and otherwise pays its price.
 */
#include "screens/tips/UITipSelection.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "engine/text/TextBreaks.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/GameItemExtensions.h"
#include "items/IInventoryManager.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/tips.h"
#include "rooms/RoomInfo.h"
#include "shop/TipSelectionMode.h"
#include "shop/Tips.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISlider.h"
#include "ui/fields/UITextField.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UITipSelection, UIView)
VIEW_CLASS(UITipMessage, UIView)

namespace {

constexpr int UsualTip = 100, LeastWithMessage = 100;  // gold

// What the tipper pays if they don't own the item. Gold costs its own amount, so 500 gold costs
// 500; other items cost their shop price, or one gold if the shop names none.
CurrencyCost TipCost(const GameItem& option) {
  if (option.Type == GameItemType::Gold) return {CurrencyCost::CurrencyType::Gold, option.Amount};
  const auto attributes = GetShopAttributes(option);
  return attributes && attributes->Cost ? *attributes->Cost : CurrencyCost::OneGold;
}
// What the tip is worth to the one who gets it: the sell price, which may differ from TipCost().
// The limits for messages and for the expensive look go by this.
CurrencyCost TipValue(const GameItem& option) {
  if (option.Type == GameItemType::Gold) return TipCost(option);
  const auto attributes = GetShopAttributes(option);
  return attributes && attributes->SellPrice ? *attributes->SellPrice : CurrencyCost::OneGold;
}

int OwnedOf(const GameItem& option) { return Module::Get<IInventoryManager>().GetAvailableItemCount(option.Key()); }

Task<> OfferMoreGold(CurrencyCost cost) {
  const auto currency = co_await LoadCurrency(cost);
  const bool wantsMore = co_await UIGenericMenu::Confirm(
      {.Title = currency.NotEnoughString(),
       .Icon = UIGenericMenu::IconType::Alert,
       .Content = UILabel::PreLocalized(currency.DoYouWantToBuyMoreString()),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::go_to_store},
                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::close}}});
  if (wantsMore) ScheduleCommand(RouteToCurrencyShop{CurrencyCost::CurrencyType::Gold});
}

}  // namespace

Ref<UITipSelection> UITipSelection::Instantiate(Options options, const RouteToTipSelection& command) {
  auto view = UIView::Instantiate<UITipSelection>();
  view->_options = std::move(options);
  view->_mode = command.Mode;
  // Only the jar mode keeps a jar, and _tipJar decides from here on whether a jar or a person is
  // tipped. A jar's receiver is its room's owner, whatever the command says.
  view->_tipJar = command.Mode == TipSelectionMode::TipJar ? command.TipJar : nullptr;
  view->_receiver = view->_tipJar ? view->_tipJar->RoomOwner : command.Receiver;
  view->_onTipSent = command.OnTipSent;
  if (view->_receiver) {
    view->_userThumbnail->Load(view->_receiver);
    view->_usernameLabel->SetEmojiPrelocalizedText(view->_receiver->ShownName());
  }
  // Starts at the first option worth exactly 100, or at the first of all if there is none. With
  // values 10, 50, 100 and 500 the slider runs from 0 to 3 and starts at 2. It is set without
  // notifying, so no sound plays and SetUpTipOptions() has to be called by hand.
  const auto usual = std::ranges::find(view->_options, UsualTip, [](auto& option) { return TipValue(*option).Amount; });
  view->_tipSlider->SetLowValue(0);
  view->_tipSlider->SetHighValue(std::max(int(view->_options.size()) - 1, 0));
  view->_tipSlider->SetValueWithoutNotify(usual == view->_options.end() ? 0 : int(usual - view->_options.begin()));
  view->SetUpTipOptions();
  view->PresentMessage();
  return view;
}

void UITipSelection::Bind() {
  _tipSlider->RegisterCallback<Engine::IntChangeEvent>([this](auto&) {
    PlaySound(Sounds::HapticsSlider());
    SetUpTipOptions();
  }).Keep();
  BindPress(*_sendButton, [this] { SendTip(); });
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_messageContainer, [this] { EditMessage(); }, {.effect = PressEffect::NONE});
}

void UITipSelection::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::InventoryUpdated>([this](auto&) { SetUpTipOptions(); });
}

const GameItem* UITipSelection::Selected() const {
  const int index = _tipSlider->Value();
  return index >= 0 && index < int(_options.size()) ? _options[index].get() : nullptr;
}

void UITipSelection::SetUpTipOptions() {
  const auto* option = Selected();
  _sendButton->SetEnabled(option && !_isSending);
  if (!option) return;
  const int owned = OwnedOf(*option), value = TipValue(*option).Amount;
  _ownedLabel->Style().SetOpacity(owned > 0 ? 1 : 0);  // the slider stays below the finger
  _ownedLabel->SetText(Strings::owned_amount, owned);
  LoadItemImage(*_itemImage, *option);
  _tipLabel->SetPrelocalizedText(option->Text.empty() ? option->DisplayName() : option->Text);
  _tipCost->SetDisplay(owned < option->Amount);
  _tipCost->SetCurrency(TipCost(*option));
  // A person can be written to with a tip of any value, a jar only from 100 on: at 99 the hint
  // takes the place of the message, and EditMessage() does nothing.
  _isMessagingEnabled = !_tipJar || value >= LeastWithMessage;
  _sendAMessageHint->SetDisplay(!_isMessagingEnabled);
  _messageLabel->SetDisplay(_isMessagingEnabled);
  EnableInClassList("tip-selection__expensive", _tipJar && value >= ExpensiveTip);
}

void UITipSelection::PresentMessage() {
  _messageLabel->EnableInClassList("tip-selection__message--entered", !_message.empty());
  if (_message.empty()) _messageLabel->SetText(Strings::write_a_message_placeholder);
  else _messageLabel->SetEmojiPrelocalizedText(_message);
}

void UITipSelection::EditMessage() {
  if (!_isMessagingEnabled) return;
  const auto save = WhileThere(*this, [this](const std::string& message) {
    _message = message;
    PresentMessage();
  });
  ScheduleCommand(OpenPopup{.View = UITipMessage::Instantiate(_mode, _message, _draft, save),
                            .Config = PopupConfig::ActionSheet()});
}

// One at a time. It is on its way whether the sheet stays or not.
void UITipSelection::SendTip() {
  const int index = _tipSlider->Value();
  if (_isSending || !Selected()) return;
  _isSending = true;
  SetUpTipOptions();
  // The task holds a reference to the view and to the chosen option, so neither a closed sheet nor
  // a moved slider disturbs it. The Connection clears _isSending when the task ends, also if
  // sending throws; otherwise the button would stay off.
  Async::Run([this, self = Share(), option = _options[index]]() -> Task<> {
    const Connection end([this, self] {
      _isSending = false;
      if (!IsDisposed()) SetUpTipOptions();
    });
    co_await SendAsync(option);
  });
}

Task<> UITipSelection::SendAsync(Ref<const GameItem> option) {
  const auto cost = TipCost(*option);
  // Whoever owns the full amount gives the item itself, and their gold is not checked. Anybody
  // else must be able to pay TipCost(), or they are offered more gold and nothing is sent.
  const bool ownsBar = OwnedOf(*option) >= option->Amount;
  if (!ownsBar && !Module::Get<IInventoryManager>().CanPay(cost)) co_return co_await OfferMoreGold(cost);
  const Connection waiting = ShowLoadingSoon(*_sendButton);
  const auto given = ownsBar ? option : GameItem::Of(co_await LoadCurrency(cost));  // or else its price in gold
  ITipManager::Tip tip{.Receiver = _receiver, .Message = _message, .Item = given, .ReceivedValue = option};
  if (_tipJar) tip.TipJarId = _tipJar->Id;
  const auto* room = _mode == TipSelectionMode::Inbox ? nullptr : VirtualWorld::Room::Current();
  if (room) {
    tip.RoomId = room->Id();
    tip.InstanceId = room->InstanceId();
    if (const auto info = room->Info()) {
      tip.RoomName = info->Name;
      tip.RoomUserCount = info->ActiveUsersCount;
    }
  }
  // No wait lies between filling in the tip and this copy, so the callback gets the very message
  // that was sent, even if _message is edited on the way.
  const auto onTipSent = _onTipSent;
  const auto message = _message;
  co_await Module::Get<ITipManager>().SendTipAsync(std::move(tip));
  if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  ScheduleCommand(ShowConfirmationToast{Strings::tip_sent});
  if (onTipSent) onTipSent(co_await LoadCurrency(TipValue(*option)), message);
}

// --- What one writes

Ref<UITipMessage> UITipMessage::Instantiate(TipSelectionMode mode, std::string message, Ref<std::string> draft,
                                            std::function<void(const std::string&)> onSaved) {
  auto view = UIView::Instantiate<UITipMessage>();
  view->_hint->SetText(mode == TipSelectionMode::TipJar ? Strings::tips_larger_than_5k_will_show
                                                        : Strings::you_can_send_a_custom_message_with_your_tip);
  // An unsaved draft goes before the message saved last. The text is set without notifying, so
  // OnMessageChanged() is called below, once _originalMessage and _draft, which it uses, are in
  // place.
  view->_textField->SetValueWithoutNotify(draft->empty() ? message : *draft);
  view->_originalMessage = std::move(message);
  view->_draft = std::move(draft);
  view->_onSaved = std::move(onSaved);
  view->OnMessageChanged();
  return view;
}

void UITipMessage::Bind() {
  _textField->InputLengthLimit = 140;
  _textField->TouchKeyboardReturnType = NativeKeyboardReturnType::Send;
  _textField->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) { OnMessageChanged(); }).Keep();
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_saveButton, [this] {
    if (_onSaved) _onSaved(_textField->Value());
    ClosePopupOrNavigateBack(*this);
  });
}

void UITipMessage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { _textField->Focus(); }, {.delay = 0.3}));
}

void UITipMessage::OnMessageChanged() {
  const auto text = _textField->Value();
  // Setting the cleaned text raises a change event, which leads back here without line breaks.
  // That second round does the rest, so the draft never holds a break.
  if (ContainsLineBreak(text)) return _textField->SetValue(RemoveLineBreaks(text));
  // Counts characters, not bytes: 140 can be saved, 141 cannot. The draft keeps the text either
  // way.
  const bool isTooLong = int(Engine::CountCharacters(text)) > _textField->InputLengthLimit;
  _saveButton->SetEnabled(text != _originalMessage && !isTooLong);
  *_draft = text;
}

void UITipMessage::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  _onSaved = nullptr;
}

}  // namespace Vaziza::UI
