/*
 * Shows what the local user and a partner offer each other and sends the local user's steps on to
 * ITrades. Load only asks for the trade; what is drawn arrives as TradeChanged signals for the
 * partner, which lead to Show. Show derives _step from the states of both sides, and _step decides
 * what the action button says and does. The buttons work through Run, which admits one task at a
 * time, and then announce the step with Tell. Items come and go through signals that carry the
 * token of this conversation and end in Change.
 */
#include "screens/inbox/trade/UITrade.h"

#include "commands/Items.h"
#include "core/Async.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/inbox/trade.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "social/inbox/TradeTracker.h"
#include "social/inbox/Trades.h"
#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UITrade, UIView)
VIEW_CLASS(UITradeItemCell, UIView)

using Inbox::TradeMessage;
using State = Trade::TraderState;

void UITrade::Bind() {
  _noTradeView->SetDisplay(false);  // nobody knows yet
  _activeTradeView->SetDisplay(false);
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  // The local user is trader two and the partner is trader one, here and in all that follows.
  for (auto& [row, items, isMine] : {std::tuple(&_mine, &*_traderTwoItems, true), std::tuple(&_theirs, &*_traderOneItems, false)}) {
    constexpr size_t places = 9;
    for (size_t i = 0; i < places; ++i) {
      auto cell = row->Cells.emplace_back(UIView::Instantiate<UITradeItemCell>());
      BindPress(*cell, [this, isMine, i] { OnCellPress(isMine, i); });
      items->Add(cell);
    }
  }
  BindPress(*_startATradeButton, [this] { Start(); });
  BindPress(*_cancelTradeButton, [this] { Cancel(); });
  BindPress(*_actionButton, [this] { Act(); });
  // These connections last until OnDispose, not just while the view is displayed, so a hidden
  // panel keeps up with the trade. They hold a bare this and have to be dropped there.
  _listening.push_back(Signal::AddListener<TradeChanged>([this](auto& change) {
    if (_partner && change.PartnerId == _partner->Id) Show(change.Trade);
  }));
  _listening.push_back(Signal::AddListener<Signals::ItemAddedToTrade>([this](auto& added) {
    // The token keeps out items meant for another conversation. Change wants a difference: going
    // from 2 to 5 passes 3.
    if (added.TradeToken == _token) Change(added.Item, added.NewAmount - added.OriginalAmount);
  }));
  _listening.push_back(Signal::AddListener<Signals::ItemRemovedFromTrade>([this](auto& removed) {
    if (removed.TradeToken == _token) Change(removed.Item, -removed.Amount);
  }));
}

void UITrade::Bind(Ref<User> partner, Ref<Inbox::Conversation> conversation, std::string conversationToken) {
  // The exchange returns the former partner. Binding the same one again replaces only the
  // conversation and the token, without a reload.
  const bool isNew = std::exchange(_partner, partner) != partner;
  _conversation = std::move(conversation);
  _token = std::move(conversationToken);
  if (!isNew || !partner) return;
  for (auto* figure : {&*_traderOneFigure, &*_partnerAlone}) figure->Load(partner, fbs::geometry::IsoDirection::FrontLeft);
  for (auto* figure : {&*_traderTwoFigure, &*_meAlone}) figure->Load(User::Local());
  _traderOneName->SetPrelocalizedText(partner->ShownName());
  // While hidden, nothing is loaded here, since OnDisplayBegin does it later.
  if (IsDisplayed()) Load();
}

void UITrade::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_partner) Load();
}

// Whatever has been missed
void UITrade::Load() {
  _failed->SetDisplay(false);
  // The id is copied because _partner may be bound anew while the request is waiting.
  _loading.Run(UIFailedCell::Explaining(*_failed, [this, id = _partner->Id](Newest::Turn turn) -> Task<> {
    const auto end = turn.AtEnd([this] { _failed->SetDisplay(!IsKnown()); });
    // Once there is something to see, a reload runs quietly behind it; the loading view and the
    // failed cell are for when nothing is known.
    const Connection waiting = IsKnown() ? Connection() : ShowLoading(*this);
    co_await Module::Get<ITrades>().Load(id);
  }));
}

void UITrade::OnDispose() {
  _listening.clear();
  if (auto* tracker = TradeTracker::Instance()) tracker->StopTradeTracking();
}

// --- What lies there

void UITrade::Show(Ref<const Trade> trade) {
  // The former trade is kept for comparison. If it is null, the trade has just appeared, and no
  // sounds are played for it.
  const auto before = std::exchange(_trade, std::move(trade));
  _failed->SetDisplay(false);
  _noTradeView->SetDisplay(!_trade);
  _activeTradeView->SetDisplay(_trade != nullptr);
  if (_trade) _starting.Close();  // perhaps the other one was faster
  if (_trade && !before && IsDisplayed()) LeadKeysInto(*this);  // the button that began it has gone
  if (!_trade) {
    _ticking.Close();
    // _step still belongs to the trade that has gone, as it is only updated further down. A trade
    // that vanishes while collecting was completed, so the panel hides; one that vanishes earlier
    // leaves the view without a trade.
    const bool isCollected = _step == TradeStep::Collect || _step == TradeStep::WaitingToCollect;
    if (before && isCollected) SetDisplay(false);  // both have what they wanted
    return;
  }
  const auto &mine = _trade->LocalSide(_partner->Id), &theirs = _trade->SideOf(_partner->Id);
  const auto step = StepOf(mine.State, theirs.State);
  // Only the partner's goods count here, since a change in one's own is no surprise to the local
  // user.
  const bool isOther = !before || !AreSameGoods(before->SideOf(_partner->Id).Offers, theirs.Offers);
  const bool isNewStep = std::exchange(_step, step) != step;
  if (before && IsDisplayed()) PlayChange(*before);
  // The countdown starts on reaching Confirm and starts over whenever the partner's goods change
  // during it. Any other new step ends it, and an update within the same step leaves it running.
  if (step == TradeStep::Confirm && (isNewStep || isOther)) GiveTimeToLook();
  else if (isNewStep) _readyAt = 0;
  ShowSide(_mine, mine, true);
  ShowSide(_theirs, theirs, false);
  const auto mark = [](VisualElement& who, VisualElement& icon, State state) {
    who.EnableInClassList("stand--lit", state != State::NONE);
    icon.EnableInClassList("icon", state != State::NONE);
    icon.EnableInClassList("icon-trade-locked", state == State::Locked);
    // Relies on the order of the enum: Accepted and whatever follows it get the checkmark.
    icon.EnableInClassList("icon-checkmark", state >= State::Accepted);
  };
  mark(*_traderTwo, *_traderTwoIcon, mine.State);
  mark(*_traderOne, *_traderOneIcon, theirs.State);
  ShowStep();
}

void UITrade::PlayChange(const Trade& before) const {
  // Adds up the amounts over all items, so 3 of one and 2 of another make 5. The sum has 64 bits,
  // as several large amounts could overflow 32.
  const auto count = [](const Trade::Side& side) {
    int64_t all = 0;
    for (auto& item : side.Offers) all += item->Amount;
    return all;
  };
  const auto &mineBefore = before.LocalSide(_partner->Id), &mine = _trade->LocalSide(_partner->Id);
  const auto &theirsBefore = before.SideOf(_partner->Id), &theirs = _trade->SideOf(_partner->Id);
  // More goods on either side take precedence over the sound for unlocking, which is heard only
  // when one's own lock is lost. An exchange that keeps the total is not heard as an offer.
  if (count(mine) > count(mineBefore) || count(theirs) > count(theirsBefore)) PlaySound("trade/Offer");
  else if (mineBefore.State == State::Locked && mine.State == State::NONE) PlaySound("trade/Unlocked");
}

void UITrade::ShowSide(Row& row, const Trade::Side& side, bool isMine) {
  const bool isLocked = side.State != State::NONE;
  // Rows that look the same are not drawn again. WasLocked without a value equals neither true nor
  // false, so the first call draws even an empty offer.
  if (row.WasLocked == isLocked && AreSameGoods(row.Shown, side.Offers)) return;
  row.WasLocked = isLocked;
  row.Shown = side.Offers;
  for (size_t i = 0; i < row.Cells.size(); ++i) {
    row.Cells[i]->Show(i < side.Offers.size() ? side.Offers[i].get() : nullptr, isMine, isLocked);
  }
}

void UITradeItemCell::Show(const GameItem* item, bool isMine, bool isLocked) {
  const bool canBeFilled = !item && isMine && !isLocked;
  EnableInClassList("filled", item != nullptr);
  // An empty place takes presses only if the local user can put something there; the other empty
  // ones let them through.
  SetPicking(item || canBeFilled ? Engine::PickingMode::Position : Engine::PickingMode::Ignore);
  // Cells are used again for other items, so the former rarity has to go before the early return
  // for an empty place.
  RemoveRarityClasses(*this);
  _itemImage->SetDisplay(item != nullptr);
  _plusIcon->SetDisplay(canBeFilled);
  _itemAmount->SetDisplay(item && item->Amount > 1);
  if (!item) return;
  SetRarityClass(*this, item->Rarity);
  LoadItemImage(*_itemImage, *item);
  _itemAmount->SetPrelocalizedText(fmt::format("x{}", item->Amount));
}

// Indexes past the offers are empty places, and those open the item picker only on one's own
// unlocked side. A filled place there opens with TradeInfo, whose token is the one that the
// listeners in Bind compare; elsewhere the item is merely shown.
void UITrade::OnCellPress(bool isMine, size_t index) {
  if (!_trade) return;
  const auto& side = isMine ? _trade->LocalSide(_partner->Id) : _trade->SideOf(_partner->Id);
  const bool isFree = isMine && side.State == State::NONE;
  if (index >= side.Offers.size()) {
    if (isFree) ScheduleCommand(OpenItemPicker{MyItemsMode::TradePicker, _token});
    return;
  }
  const Ref<const GameItem> item = side.Offers[index];
  if (!isFree) return ShowItemInfo({.Item = item});
  ShowItemInfo({.Mode = ItemInfoMode::TradePicker,
                .Item = item,
                .Details = ItemInfoConfiguration::TradeInfo{_token, item->Amount}});
}

// --- What can be done

void UITrade::GiveTimeToLook() {
  constexpr double seconds = 5;
  _readyAt = Clock::Current().Seconds() + seconds;
}

int UITrade::SecondsLeft() const {
  // Rounded up, so 4.2 seconds show as 5, and 0 appears only when the time is really over. A
  // moment in the past gives 0 instead of a negative number.
  return static_cast<int>(std::ceil(std::max(_readyAt - Clock::Current().Seconds(), 0.0)));
}

void UITrade::ShowStep() {
  const auto text = [&]() -> std::string {
    switch (_step) {
      case TradeStep::Lock: return Strings::lock;
      case TradeStep::Unlock: return Strings::unlock;
      case TradeStep::Confirm: return Strings::accept;
      case TradeStep::Collect: return Strings::collect_items;
      default: return Strings::waiting;
    }
  };
  const int left = SecondsLeft();
  // During the countdown the number stands in place of the text, and the icon makes room for it.
  const bool hasIcon = left == 0 && (_step == TradeStep::Lock || _step == TradeStep::Unlock);
  const bool waitsToCollect = _step == TradeStep::WaitingToCollect;
  _actionButtonLabel->SetPrelocalizedText(left > 0 ? fmt::to_string(left) : text());
  _actionButtonIcon->SetDisplay(hasIcon);
  _actionButtonIcon->EnableInClassList("icon-lock", _step == TradeStep::Lock);
  _actionButtonIcon->EnableInClassList("icon-unlock", _step == TradeStep::Unlock);
  _actionButton->EnableInClassList("button-primary", _step != TradeStep::Unlock);
  _actionButton->EnableInClassList("button-primary-25", _step == TradeStep::Unlock);
  _actionButton->SetEnabled(left == 0 && !_isBusy && _step != TradeStep::WaitingToConfirm);
  _actionButton->SetDisplay(!waitsToCollect);
  _cancelTradeButton->SetEnabled(!_isBusy);
  _cancelTradeButton->SetDisplay(!waitsToCollect && _step != TradeStep::Collect);
  _waitingToCollectLabel->SetDisplay(waitsToCollect);
  _warningLabel->SetDisplay(_step == TradeStep::Confirm);
  // Each call plans the next one a quarter of a second later, so the number is never long out of
  // date. At 0 an empty connection ends the chain.
  _ticking = left > 0 ? Schedule([this] { ShowStep(); }, {.delay = 0.25}) : Connection();
}

void UITrade::Run(std::function<Task<>()> work) {
  // The partner is checked first, so that a call without one does not set the flag and block all
  // later work.
  if (!_partner || std::exchange(_isBusy, true)) return;
  if (_trade) ShowStep();
  // Holding self keeps the view alive until the work is done, which is why the tasks passed in can
  // use a bare this.
  Async::Run([self = std::static_pointer_cast<UITrade>(Share()), work = std::move(work)]() -> Task<> {
    // Runs when the coroutine ends, also by an exception, so a failed request does not leave the
    // buttons disabled.
    const Connection end([&] {
      self->_isBusy = false;
      if (self->_trade && !self->IsDisposed()) self->ShowStep();
    });
    co_await work();
  });
}

// The servers tell the other one. One's own screen notes it by itself.
void UITrade::Tell(const TradeMessage& step, const Inbox::TradeChange* change) {
  Signal::Dispatch(Signals::LocalTradeUpdated{step, change, _token, _conversation ? _conversation->Id : ""});
}

void UITrade::Start() {
  if (_trade) return;  // a second click on a button that is on its way out
  Run([this]() -> Task<> {
    // Kept in a member so that Show can close it as soon as a trade appears, even before the
    // request returns.
    _starting = ShowLoading(*this);
    const Connection end([this] { _starting.Close(); });
    if (!_conversation) {
      auto begun = co_await Module::Get<Inbox::IInboxManager>().BeginConversationAsync({_partner->Id},
                                                                                      Inbox::MessageType::Trade);
      // Bind may have supplied a conversation during the wait, and that one is kept.
      if (!_conversation) _conversation = std::move(begun);
    }
    co_await Module::Get<ITrades>().Start(_partner->Id);
    Tell(TradeMessage::Created);
  });
}

void UITrade::Act() {
  // Show can move _step on while the request is waiting. The copy keeps the sound and the message
  // tied to what was pressed.
  const auto step = _step;
  if (step == TradeStep::Lock) PlaySound(Sounds::TradeLocked());
  Run([this, step]() -> Task<> {
    const auto waiting = ShowLoadingSoon(*_actionButton);
    co_await Module::Get<ITrades>().SetState(_partner->Id, StateAfter(step));
    if (step == TradeStep::Collect) PlaySound("trade/Swap");
    // Here the current step counts, not the one pressed. It comes after the wait because Show sets
    // _readyAt to 0 on a new step; the ending of Run then draws the countdown.
    if (_trade && (_step == TradeStep::Lock || _step == TradeStep::Unlock)) GiveTimeToLook();
    Tell(step == TradeStep::Lock      ? TradeMessage::Locked
         : step == TradeStep::Confirm ? TradeMessage::Accepted
         : step == TradeStep::Collect ? TradeMessage::Collected
                                      : TradeMessage::Unlocked);
  });
}

void UITrade::Cancel() {
  Run([this]() -> Task<> {
    const auto waiting = ShowLoadingSoon(*_cancelTradeButton);
    co_await Module::Get<ITrades>().Cancel(_partner->Id);
    Tell(TradeMessage::Cancelled);
    // Show hides the panel only after collecting, so a cancelled trade has to be hidden here.
    SetDisplay(false);
  });
}

void UITrade::Change(const Ref<const GameItem>& item, int32_t change) {
  if (!_partner || !_trade) return;
  // SetOffered gets the new total, not the difference: with 3 on the table, a change of 2 sends 5
  // and a change of -3 sends 0.
  int32_t offered = change;  // besides those that lie there already
  for (auto& each : _trade->LocalSide(_partner->Id).Offers) {
    if (each->Key() == item->Key()) offered += each->Amount;
  }
  // This does not go through Run, so a change is not dropped while a button's work is under way.
  Async::Run([self = std::static_pointer_cast<UITrade>(Share()), item, change, offered]() -> Task<> {
    {
      const Connection waiting = ShowLoading(*self->_traderTwoItems);
      co_await Module::Get<ITrades>().SetOffered(self->_partner->Id, item, offered);
    }
    // The signal carries a bare pointer to this local, so it is valid only until the coroutine
    // ends. Taking away 2 gives an item with an amount of 2 and a ChangeAmount of -2.
    const Inbox::TradeChange note{.Type = change > 0 ? fbs::inbox::TradeChangeType::Add : fbs::inbox::TradeChangeType::Remove,
                                  .Item = item->WithAmount(std::abs(change)),
                                  .ChangeAmount = change};
    if (!self->IsDisposed()) self->Tell(TradeMessage::Updated, &note);
  });
}

}  // namespace Vaziza::UI
