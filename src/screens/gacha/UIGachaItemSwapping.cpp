/*
 * Lets one exchange owned rewards of a gacha on one page. The items come from the rewards handed
 * in or from a load, and BindContent turns them into the list that cells draw by index. The state
 * of the swap button decides what a tap means: choosing before the hold, nothing during the spin,
 * turning over or showing details after it. Swap marks the chosen items as Spinning and sends
 * them, OnSwapped puts the answers in their places, and Reveal or OpenAll turns them over until
 * Finish ends the exchange.
 */
#include "screens/gacha/UIGachaItemSwapping.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/Palettes.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "items/GameItemExtensions.h"
#include "items/ItemInfoConfiguration.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SwappableRewards.h"
#include "screens/gacha/UIGachaInfo.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGachaItemSwappingCell, UIRecyclableCell)
VIEW_CLASS(UIGachaItemSwapping, UINavigationView)

// --- One of them

void UIGachaItemSwappingCell::Show(const UIGachaSwapDisplayItem& item) {
  EnableInClassList("non-swappable", !item.IsSwappable);
  SetEnumClass(*this, "SwapState", item.State);
  SetCheckedPseudoState(item.IsSelected);
  const bool spins = item.State == SwapState::Spinning;
  _cardContainer->SetDisplay(!spins);
  _swapAnimation->SetDisplay(spins);
  // The flip loops until stopped, so it has to end once a card is shown. Show runs again on each
  // update, and the IsValid check keeps it from starting a second loop over the first.
  if (!spins) _swapTween.Stop(false);
  else if (!_swapTween.IsValid()) {
    _swapTween = UIAnimation::Interactive(TweenScale(*_swapAnimation, Engine::Scale(Vector2{1, 1}), Engine::Scale(Vector2{0.1f, 1})))
                     .Duration(0.3f)
                     .PingPong()
                     .Loop()
                     .Play();
  }
  // While it spins, _item still holds the old thing, so the call after the reveal sees a different
  // one and builds the new card. If the item is the same, the card is left as it is.
  if (spins || _item == item.Item) return;  // what comes isn't told before it is turned over
  _item = item.Item;
  ClearAndDisposeChildren(*_cardContainer);
  _cardContainer->Add(UIRewardsSummaryCell::Instantiate(_item, false));
}

// Stops the loop but keeps _item and its card, so the next Show builds a card only for another
// item.
void UIGachaItemSwappingCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _swapTween.Stop(false);
}

// --- The page

Ref<UIGachaItemSwapping> UIGachaItemSwapping::Instantiate(OpenItemSwapping what) {
  auto page = UIView::Instantiate<UIGachaItemSwapping>();
  page->_what = std::move(what);
  // Remembered because it matters twice: here for where the items come from, and in OpenAll for
  // whether the cards are turned over on this page at all.
  page->_fromRewardsSummary = !page->_what.Rewards.empty();
  if (page->_fromRewardsSummary) page->BindContent(page->_what.Rewards, page->_what.SwappableRarities);
  else page->Load();
  return page;
}

Color UIGachaItemSwapping::BackgroundColor(bool isLight) {
  return isLight ? Tertiary::Blueberry25() : Color{0.09f, 0.169f, 0.278f};
}

void UIGachaItemSwapping::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _cells->SetCellLayout(UIItemGrid::MakeLayout());
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  // The elements have different types, and a braced list in a loop needs a single one, hence the
  // casts.
  for (auto* hidden : {_failed.Get().get(), static_cast<VisualElement*>(_selectAll.Get().get()),
                       static_cast<VisualElement*>(_openAll.Get().get()), static_cast<VisualElement*>(_done.Get().get())}) {
    hidden->SetDisplay(false);
  }
  // A tap beside the cards turns over the next one. RevealNext ignores it until the button has
  // spun, so this can be bound from the start.
  BindPress(*this, [this] { RevealNext(); }, {.effect = PressEffect::NONE, .sound = false});
  GoOnWithReturn(*this, [this] { RevealNext(); });
  BindPress(*_close, [this] { Close(); });
  BindPress(*_done, [this] { Close(); });
  BindPress(*_selectAll, [this] { SelectAll(); });
  BindPress(*_openAll, [this] { OpenAll(); });
  BindPress(*_whatCanIGet, [this] {
    ScheduleCommand(OpenModal{.View = UIGachaSwapRates::MakePage(_what.SwapRewardsId, _what.Gacha), .CreateNavController = true});
  });
  _swapButton->OnSwap.Add([this] { Swap(); }).Keep();
  _swapButton->Update(false);
}

void UIGachaItemSwapping::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  Style().SetBackgroundColor(BackgroundColor(AppearanceManager::IsLightModeEnabled()));
  // The callback returns true in both cases, so a back press during an exchange does nothing
  // instead of leaving the page.
  RegisterBackCallback([this] {
    if (!_isSwappingInProgress) Close();
    return true;
  });
  // Moving the sheet drops a hold that has begun, so a drag doesn't end in a swap.
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _cells->Collection()->ScrollView(),
                                   .OnMoved = [this](float) { _swapButton->ResetProgress(); }}));
  SetDraggable(!_isSwappingInProgress);  // the window may have turned, and brought another sheet
}

void UIGachaItemSwapping::OnDispose() {
  UINavigationView::OnDispose();
  SetSwappingInProgress(false);
  // The page may go without Close, for instance with its parent. The flag makes sure that the
  // dismissal is announced once, by whichever comes first.
  if (!std::exchange(_isClosed, true)) Signal::Announce(Signals::ItemSwapDismissed{});
}

void UIGachaItemSwapping::Load() {
  _failed->SetDisplay(false);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    // Runs when the coroutine ends before Keep, such as when the load throws, and then shows the
    // cell that offers another try.
    Connection failed([this] { _failed->SetDisplay(true); });
    const auto rewards = co_await LoadOwnedSwappableRewards(_what.Gacha);
    failed.Keep();
    if (!IsDisposed()) BindContent(rewards, Module::Get<IGachaManager>().KnownSwappableRarities(_what.SwapRewardsId));
  }), {.modal = false, .disable = false});
}

void UIGachaItemSwapping::BindContent(const Rewards& rewards, std::span<const ItemRarity> rarities) {
  _items.clear();
  for (auto& reward : rewards) {
    // Things that can't be swapped stay in the list and are shown, but OnItemPressed and SelectAll
    // pass over them.
    const bool isSwappable = reward.IncludeInSwapping && IsSwappableInGacha(*reward.Item, rarities);
    _items.push_back({.Item = reward.Item, .IsSwappable = isSwappable});
  }
  _cells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIGachaItemSwappingCell>(); },
      [this](UIView& view, int index) {
        // Reads _items at the time of binding, so a cell that scrolls into view later shows the
        // current state.
        static_cast<UIGachaItemSwappingCell&>(view).Show(_items[size_t(index)]);
        BindPress(view, [this, index] { OnItemPressed(index); });
      }));
  if (!_items.empty()) _cells->Provider()->PerformUpdates([this] { _cells->Provider()->AddCells(int(_items.size())); });
  _selectAll->SetDisplay(std::ranges::any_of(_items, &UIGachaSwapDisplayItem::IsSwappable));
}

void UIGachaItemSwapping::Update(int index) {
  // Cells out of view need nothing, as they are filled from _items when they appear.
  if (const auto cell = _cells->GetVisibleCell(index)) {
    static_cast<UIGachaItemSwappingCell&>(*cell).Show(_items[size_t(index)]);
  }
}

// --- What is to go

void UIGachaItemSwapping::OnItemPressed(int index) {
  auto& item = _items[size_t(index)];
  switch (_swapButton->State()) {
    case SwapState::Initial:
      if (!item.IsSwappable) return;
      item.IsSelected = !item.IsSelected;
      Update(index);
      return UpdateSelection();
    case SwapState::Spinning: return;
    default: break;
  }
  // Only cards still face down are turned over. Those already turned, and those that were never
  // chosen, show their details.
  if (item.State == SwapState::Spinning) Reveal(index);
  else ShowItemInfo({.Mode = ItemInfoMode::Browse, .Item = item.Item});
}

void UIGachaItemSwapping::SelectAll() {
  // With three swappable items and one of them chosen, the first press chooses all three. The next
  // finds none left to choose, so selects is false and all are cleared.
  const bool selects = std::ranges::any_of(_items, [](auto& item) { return item.IsSwappable && !item.IsSelected; });
  for (int i = 0; i < std::ssize(_items); ++i) {
    _items[size_t(i)].IsSelected = selects && _items[size_t(i)].IsSwappable;
    Update(i);
  }
  UpdateSelection();
}

void UIGachaItemSwapping::UpdateSelection() {
  // Items that can't be swapped count as chosen here, or the label would never offer to unselect
  // when there is one among them.
  const bool isAll = std::ranges::all_of(_items, [](auto& item) { return item.IsSelected || !item.IsSwappable; });
  _selectAllLabel->SetText(isAll ? Strings::unselect_all : Strings::select_all);
  _swapButton->Update(std::ranges::any_of(_items, &UIGachaSwapDisplayItem::IsSelected));
}

// --- The exchange

// It happens whether this page stays or not, and whoever shows the given ones hears what they have become.
void UIGachaItemSwapping::Swap() {
  for (auto* element : {_title.Get().get(), _whatCanIGet.Get().get(), _close.Get().get()}) {
    element->SetEnabled(false);
    UIAnimation::FadeOut(*element, 0.3f).Play();
  }
  _selectAll->SetDisplay(false);
  _openAll->SetDisplay(true);
  _openAll->SetEnabled(false);
  GameItems all, given;
  // Maps each answer back to its card. If B and D of A, B, C, D are chosen, places is 1 and 3, and
  // the answers X and Y make the list A, X, C, Y.
  std::vector<size_t> places;  // of the given ones
  for (int i = 0; i < std::ssize(_items); ++i) {
    auto& item = _items[size_t(i)];
    all.push_back(item.Item);
    if (!item.IsSelected) continue;
    places.push_back(size_t(i));
    // Each entry stands for one copy, whatever amount the item carries.
    given.push_back(item.Item->WithAmount(1));
    item.State = SwapState::Spinning;
    item.IsSelected = false;
    Update(i);
  }
  SetSwappingInProgress(true);
  // Another finger may hold the page half-way down, and moves it no more.
  auto* drawer = UIBottomSheet::TryGetDrawer(*this);
  if (drawer && !IsStationary(drawer->State())) drawer->Expand(true);
  // The coroutine holds copies and a watch instead of the page itself, and asks for the page anew
  // after the wait, since it may be gone by then.
  Async::Run([there = Watch(*this), all, given, places, id = _what.SwapRewardsId,
              gachaId = _what.Gacha ? _what.Gacha->Id : std::string()]() mutable -> Task<> {
    const auto page = [&] { return std::static_pointer_cast<UIGachaItemSwapping>(there()); };
    Connection failed([&] {
      Signal::Announce(Signals::ItemSwapFailed{});
      if (const auto self = page()) self->Close();
    });
    const auto received = co_await Module::Get<IGachaManager>().SwapGachaRewardsAsync(id, gachaId, given);
    // Fewer answers than given things count as a failure: leaving before Keep announces it and
    // closes the page. It also keeps the loop below within received.
    if (received.size() < given.size()) co_return;
    failed.Keep();
    for (size_t i = 0; i < places.size(); ++i) all[places[i]] = received[i];
    if (const auto self = page()) self->OnSwapped(all);
    Signal::Announce(Signals::ItemsSwapped{all});
  });
}

// Cells aren't updated here, so the new things stay hidden: their state is still Spinning until
// each is revealed.
void UIGachaItemSwapping::OnSwapped(const GameItems& all) {
  for (size_t i = 0; i < _items.size(); ++i) _items[i].Item = all[i];
  _swapButton->SetAnswered();
  _openAll->SetEnabled(true);
}

void UIGachaItemSwapping::RevealNext() {
  // Relies on the order of the enum: Spun and Swapped pass, Initial and Spinning don't.
  if (_swapButton->State() < SwapState::Spun) return;
  const auto next = std::ranges::find(_items, SwapState::Spinning, &UIGachaSwapDisplayItem::State);
  if (next != _items.end()) Reveal(int(next - _items.begin()));
}

void UIGachaItemSwapping::Reveal(int index) {
  // Moves the button on to Swapped, which still lets RevealNext through for the remaining cards.
  _swapButton->BeginReveal();
  _items[size_t(index)].State = SwapState::Swapped;
  PlaySound(Sounds::CardFlip());
  Update(index);
  if (std::ranges::find(_items, SwapState::Spinning, &UIGachaSwapDisplayItem::State) == _items.end()) Finish();
}

void UIGachaItemSwapping::OpenAll() {
  if (_fromRewardsSummary) return Close();  // it shows them
  // One sound for all the cards, where calling Reveal for each would play it many times.
  PlaySound(Sounds::CardFlip());
  for (int i = 0; i < std::ssize(_items); ++i) {
    if (_items[size_t(i)].State != SwapState::Spinning) continue;
    _items[size_t(i)].State = SwapState::Swapped;
    Update(i);
  }
  Finish();
}

void UIGachaItemSwapping::Finish() {
  _swapButton->SetDisplay(false);
  _openAll->SetDisplay(false);
  _done->SetDisplay(true);
  // Dragging and going back work again from here on.
  SetSwappingInProgress(false);
}

void UIGachaItemSwapping::SetSwappingInProgress(bool isInProgress) {
  // Finish, Close and OnDispose may all end the same exchange. Only a real change passes, so each
  // start is announced with one finish.
  if (std::exchange(_isSwappingInProgress, isInProgress) == isInProgress) return;
  SetDraggable(!isInProgress);
  if (isInProgress) Signal::Announce(Signals::ItemSwappingStarted{});
  else Signal::Announce(Signals::ItemSwappingFinished{});
}

void UIGachaItemSwapping::SetDraggable(bool isDraggable) {
  if (auto* drawer = UIBottomSheet::TryGetDrawer(*this)) drawer->IsDraggable = isDraggable;
}

void UIGachaItemSwapping::Close() {
  // With the flag set first, a second press does nothing, and OnDispose doesn't announce the
  // dismissal again.
  if (std::exchange(_isClosed, true)) return;
  const auto self = Share();  // closing may let go of it
  SetSwappingInProgress(false);
  ClosePopupOrNavigateBack(*this);
  Signal::Announce(Signals::ItemSwapDismissed{});
}

}  // namespace Vaziza::UI
