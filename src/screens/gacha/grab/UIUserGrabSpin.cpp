/*
 * Shows a machine to someone who may spin it, or to its owner, who can switch it off and read its
 * history. Whenever the base page takes a machine it calls Show, which rebuilds prizes, odds, cost
 * and spin button from that snapshot. Spin is static and reaches the page only through a function
 * that may return null, so a paid spin runs to its end even when the page has closed. Wins of
 * others arrive as UserGrabUpdated signals, while one's own is added by Spin after the reveal.
 */
#include "screens/gacha/grab/UIUserGrabSpin.h"

#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RarityColors.h"
#include "l10n/strings/screens/gacha/grab.h"
#include "screens/gacha/SpinFlow.h"
#include "screens/gacha/UIGachaButtons.h"
#include "shop/CanPay.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserGrabUpdateRow, UIView)
VIEW_CLASS(UIUserGrabUpdates, UIView)
VIEW_CLASS(UIUserGrabSpin, UserGrabPage)

constexpr int Expensive = 10'000;  // gold: asks first
constexpr int MaxUpdates = 3;
constexpr double UpdateDuration = 3;  // seconds

// --- Who got what

Ref<UIUserGrabUpdateRow> UIUserGrabUpdateRow::Instantiate(const Ref<User>& user, const GameItem& item) {
  auto row = UIView::Instantiate<UIUserGrabUpdateRow>();
  row->_since = Clock::Current().Seconds();
  if (user) row->_thumbnail->Load(user);
  // Epic and everything above it in the enum's order gets the party sign.
  const std::string_view party = item.Rarity >= ItemRarity::Epic ? " 🎉" : "";
  row->_textLabel->SetEmojiPrelocalizedText(
      Strings::user_won_item.Format(user ? user->ShownName() : "", fmt::format("{}{}", item.RichTextDisplayName(), party)),
      {.isTrusted = true});
  return row;
}

void UIUserGrabUpdates::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<UserGrabUpdated>([this](auto& update) {
    const auto& record = update.SpinRecord;
    // Updates without a spin, such as an edit of the machine, have nothing to tell, and front()
    // below needs at least one item.
    if (!record || record->ItemsWon.empty() || update.UserGrab->Id != _grabId) return;
    if (record->User && record->User->IsLocal()) return;  // the page tells it once it has been shown
    AddItem(record->User, *record->ItemsWon.front());
  });
  // Rows are checked twice a second, so one that is due at 3 seconds may stay for up to about 3.5.
  WhileDisplayed(Schedule([this] {
    const double now = Clock::Current().Seconds();
    // Rows are appended, so the first child is the oldest. The loop can stop at the first one that
    // is still fresh, and it clears several at once if they are due together.
    while (ChildCount() > 0 && now - static_cast<UIUserGrabUpdateRow&>(*Children().front()).Since() > UpdateDuration) {
      RemoveOldest();
    }
  }, {.every = 0.5}));
}

void UIUserGrabUpdates::AddItem(const Ref<User>& user, const GameItem& item) {
  // Makes room before adding: with three rows shown, the fourth pushes out the first, however
  // short a time that was there.
  if (ChildCount() >= MaxUpdates) RemoveOldest();
  Add(UIUserGrabUpdateRow::Instantiate(user, item));
}

void UIUserGrabUpdates::RemoveOldest() {
  // Held in a variable because after the removal front() would be another row, or there would be
  // none.
  const auto oldest = Children().front();
  oldest->RemoveFromHierarchy();
  DisposeElement(*oldest);
}

// --- The machine

Ref<UIUserGrabSpin> UIUserGrabSpin::Instantiate(const std::string& grabId, const std::string& entityId, bool canClaim,
                                                bool canEdit) {
  auto page = UIView::Instantiate<UIUserGrabSpin>();
  page->SetUp(grabId, entityId, canClaim);
  page->_canEdit = canEdit;
  page->_spinHistoryButton->SetDisplay(canEdit);
  page->_ugcWallet->SetDisplay(!canEdit);
  return page;
}

void UIUserGrabSpin::Bind() {
  UserGrabPage::Bind();
  // Both stay hidden until a machine has come, since only Show can tell which of them this person
  // gets.
  _disableButtonContainer->SetDisplay(false);
  _spinButtonContainer->SetDisplay(false);
  _ugcWallet->AddCurrency(CurrencyCost::CurrencyType::Gold);
  BindPress(*_disableButton, [this] { Disable(); });
  BindPress(*_spinHistoryButton, [this] {
    // ShowHistory reads the id from _grab, which is null until the first load is done.
    if (_grab) ShowHistory();
  });
}

namespace {

// Keeps its own reference to the snapshot, so the number of cells and the indexes go on matching
// the same Items after the page has taken a newer machine.
class PrizesProvider final : public UICollectionProvider {
 public:
  explicit PrizesProvider(Ref<const UserGrab> grab) : _grab(std::move(grab)) {}
  void Bind() override { AddCells(int(_grab->Items.size())); }
  Ref<UIView> CellForIndex(int) override { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& item = _grab->Items[size_t(index)];
    card.BindItem(item);
    // Cells are reused for other indexes, so the handler is replaced on each bind and holds its
    // own copy of the item.
    card.OnPress = [item] { ShowItemInfo({.Item = item}); };
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_items_found); }

 private:
  const Ref<const UserGrab> _grab;
};

}  // namespace

void UIUserGrabSpin::Show() {
  _itemsSection->SetProvider(std::make_shared<PrizesProvider>(_grab));
  _owner->SetEmojiPrelocalizedText(_grab->User ? Strings::by_user.Format(_grab->User->ShownName()) : "");
  _spinCost->SetCurrency(_grab->Cost);
  _ugcWallet->SetCurrencies({&_grab->Cost, 1});  // some take lemons
  _disableButtonContainer->SetDisplay(_canEdit);
  ShowProbabilities();
  ShowSpinButton();
  _updates->BindGrab(_grab->Id);
  TellIfEmpty();
}

void UIUserGrabSpin::ShowProbabilities() {
  // Show runs again for each machine taken, so without this the tiles would pile up.
  ClearAndDisposeChildren(*_banner);
  for (auto& pair : _grab->Probabilities) {
    auto tile = Engine::Make<VisualElement>();
    tile->AddToClassList("rarity-odd");
    SetRarityClass(*tile, pair.Rarity);
    auto chance = Engine::Make<UILabel>(), name = Engine::Make<UILabel>();
    chance->SetText(Strings::percentage, fmt::to_string(pair.Probability));
    name->SetText(ToLocalizedString(pair.Rarity));
    name->AddToClassList("rarity-odd__name");
    name->SetAutoSizingFontSize(12);
    name->SetMinFontSize(9);
    tile->Add(chance);
    tile->Add(name);
    _banner->Add(tile);
  }
}

// Being the user who filled the machine is enough. Such a person gets no spin button even when the
// page was opened without canEdit, and then no disable button either.
bool UIUserGrabSpin::IsOwner() const { return _canEdit || (_grab->User && _grab->User->IsLocal()); }

void UIUserGrabSpin::ShowSpinButton() {
  const bool isOwner = IsOwner();
  _spinButtonContainer->SetDisplay(!isOwner);
  if (isOwner) return;
  ClearAndDisposeChildren(*_spinButtonContainer);
  const Shop::GachaButton button{.Spins = 1, .Cost = FindCurrency(_grab->Cost)};
  _spinButtonContainer->Add(UIGachaButton::Instantiate(button, {.IsMain = true}, [this] {
    // Runs apart from the page: the task holds the machine itself and only a watch on the page, so
    // nothing in it may use this.
    Async::Run([grab = _grab, page = Watch(*this)] {
      return Spin(grab, [page] { return std::static_pointer_cast<UIUserGrabSpin>(page()); });
    });
  }));
}

// Only those who came to spin have to know; the owner may want to fill it again.
void UIUserGrabSpin::TellIfEmpty() {
  // Stays silent during a reveal, because the update that empties the machine may come before the
  // last prize has been seen. Spin calls this again afterwards.
  if (_grab->Items.empty() && !_isShowingRewards && !IsOwner()) Refuse(Strings::grab_is_now_empty, false);
}

void UIUserGrabSpin::Refuse(LocalizedString why, bool canBeClosed) {
  // One refusal at a time: another cause is dropped while the popup is open, and OnClosed allows
  // the next.
  if (std::exchange(_isRefused, true)) return;
  UIGenericMenu::Open({.Title = Strings::you_can_not_draw,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = UILabel::PreLocalized(why),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::got_it,
                                    .Callback = WhileThere(*this, [this] { ClosePopupOrNavigateBack(*this); })}}},
                      {.CloseOnBackgroundClick = canBeClosed, .OnClosed = WhileThere(*this, [this] { _isRefused = false; })});
}

// --- A spin

Task<> UIUserGrabSpin::Spin(Ref<const UserGrab> grab, std::function<Ref<UIUserGrabSpin>()> page) {
  if (!CanPayOrOffer(grab->Cost)) co_return;
  // A cost of 9,999 is spent without a question, 10,000 is not. Whoever cannot pay has been turned
  // away before this and is never asked.
  if (grab->Cost.Amount >= Expensive) {
    using Button = UIGenericMenu::Button;
    const auto cost = FindCurrency(grab->Cost);
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = Strings::ready_to_draw,
         .Icon = UIGenericMenu::IconType::Alert,
         .Content = UILabel::PreLocalized(Strings::are_you_sure_to_draw_user_grab),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                      .Text = Strings::draw_for_amount.Format(cost ? cost->DisplayName(true) : fmt::to_string(grab->Cost.Amount))},
                     Button::Cancel()}});
    if (!isSure) co_return;
  }
  // Input is freed as soon as the server has answered, but the surprise is kept until the reveal
  // is over.
  Connection waiting = UIView::BlockInput(true, page()), surprise = UIWallet::KeepSurprise();
  const auto result = co_await Module::Get<IUserGrabManager>().SpinUserGrabAsync(grab->Id);
  waiting.Close();
  if (result.Error) {
    // The page is fetched anew after every wait, since it may have closed meanwhile; an earlier
    // pointer must not be kept across one.
    if (const auto there = page()) there->Refuse(Strings::grab_has_been_disabled_or_removed, true);
    co_return;
  }
  const auto setShowing = [&](bool isShowing) {
    if (const auto there = page()) there->_isShowingRewards = isShowing;
  };
  // Has to come before Take, which leads through Show to TellIfEmpty and would otherwise announce
  // an empty machine ahead of the prize.
  setShowing(!result.Rewards.empty());
  if (const auto there = page(); there && result.UserGrab) there->Take(result.UserGrab);
  if (!result.Rewards.empty()) co_await Reveal(result.Rewards);
  surprise.Close();
  setShowing(false);
  if (const auto there = page()) {
    // The signal listener skips the local user, so this is the one place where one's own win
    // becomes a row. It shows the first reward only.
    if (!result.Rewards.empty()) there->_updates->AddItem(User::Local(), *result.Rewards.front());
    there->TellIfEmpty();
  }
}

// --- What its owner does

void UIUserGrabSpin::Disable() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // The setup page is for a machine that is off, so it is opened after this has succeeded. If
    // the call throws, neither the route nor the closing happens.
    co_await Module::Get<IUserGrabManager>().EnableUserGrabAsync(false, _grabId);
    ScheduleCommand(RouteToUserGrabSetup{_grabId, _entityId, false});
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
