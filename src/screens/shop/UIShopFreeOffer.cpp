/*
 * Shows the boxes of a free shop offer as pages that turn by themselves until the user touches
 * them, and opens the one that is pressed. Load fetches the boxes into _gachas, SetUp makes a page
 * for each, and ViewForPage builds its view. _isUnseen blocks presses just after a turn, and
 * _isOpening holds off presses, timed turns and updates until OnEnd reports back.
 */
#include "screens/shop/UIShopFreeOffer.h"

#include "commands/Shop.h"
#include "screens/gacha/box/UIBlindboxSpinItem.h"
#include "screens/main/CommandTable.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/lists/UIFailedCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopFreeOffer, UINavigationView)

// Seconds: until the next one comes by itself, and until a finger means that one, and not the one before.
constexpr double TimeOfPage = 6, TimeToSee = 0.8;

Ref<UIShopFreeOffer> UIShopFreeOffer::Instantiate(Ref<const Shop::ShopPageOffer> offer,
                                                  const Ref<const Shop::ShopPageOfferEntry>& entry) {
  auto view = UIView::Instantiate<UIShopFreeOffer>();
  view->_offer = std::move(offer);
  // If Load finds no box with this id, it begins at page 0.
  view->_firstGachaId = entry ? entry->GachaId : "";
  return view;
}

void UIShopFreeOffer::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
  _indicator->SetDisplay(false);
  _pages->IsSettingPageDeferred = true;
  _pages->SetProvider(this);
  _pages->RegisterCallback<PageChanged>([this](PageChanged& event) {
    _indicator->UpdateIndicators(event.NewPage);
    // Restarts the time for swipes as well as timed turns: a change at second 100 allows the next
    // timed turn from 106, at the first half-second check after that.
    _nextTurn = Clock::Current().Seconds() + TimeOfPage;
  }).Keep();
  // Caught on the way down, so a touch that lands on a box counts too.
  _pages->RegisterCallback<Engine::PointerDownEvent>([this] { _isInHand = true; }, Engine::TrickleDown::TrickleDown).Keep();
}

void UIShopFreeOffer::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_gachas.empty() && _offer) Load();
  ListenWhileDisplayed<Shop::ShopPageUpdated>([this](auto& update) {
    // Pages mustn't be rebuilt while one of their boxes is being opened.
    if (!_offer || _isOpening) return;
    const auto& offers = update.ShopPage->Offers;
    const auto newer = std::ranges::find(offers, _offer->Id, [](auto& offer) { return offer->Id; });
    if (newer == offers.end()) return;
    _offer = *newer;
    _firstGachaId.clear();
    Load();
  });
  WhileDisplayed(Schedule([this] {
    if (_gachas.size() < 2 || _isInHand || _isOpening || Clock::Current().Seconds() < _nextTurn) return;
    // After the last page comes the first: with 3 boxes, page 2 leads to 0.
    Turn((_pages->PageIndex() + 1) % int(_gachas.size()), true);
  }, {.every = 0.5}));
}

void UIShopFreeOffer::Load() {
  _failed->SetDisplay(false);
  _skeletons->SetDisplay(_gachas.empty());
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    auto details = co_await Module::Get<IShopCatalogue>().FetchShopOfferDetails(_offer->ShopPage, _offer->Id);
    // An empty answer keeps the boxes already there; the callback below shows the failure only if
    // there are none.
    if (IsDisposed() || details.Gachas.empty()) co_return;
    _gachas = std::move(details.Gachas);
    const auto first = std::ranges::find(_gachas, _firstGachaId, [](auto& gacha) { return gacha->Id; });
    SetUp(first == _gachas.end() ? 0 : int(first - _gachas.begin()));
  }), {.modal = false, .disable = false, .callback = [this] {
    _skeletons->SetDisplay(false);
    _failed->SetDisplay(_gachas.empty());
  }});
}

void UIShopFreeOffer::SetUp(int firstPage) {
  const int count = int(_gachas.size());
  // Has to be read before the pages are replaced.
  const bool isFirst = _pages->PageCount() == 0;
  _pages->PerformUpdates([&] {
    _pages->RemoveAllPages();
    _pages->AddPages(count);
  });
  _indicator->SetUp(count);
  _indicator->SetDisplay(count > 1);
  // The first pages replace nothing and can be pressed at once. Later ones take the place of what
  // a finger may be aiming at, so they go through Turn and its short lock.
  if (isFirst) _pages->SetPage(firstPage, false);
  else Turn(firstPage, false);
}

void UIShopFreeOffer::Turn(int page, bool animated) {
  const auto markUnseen = [this](bool isUnseen) {
    _isUnseen = isUnseen;
    _pages->SetInteractable(!isUnseen);
  };
  markUnseen(true);
  _pages->SetPage(page, animated);
  // Ends well before the next timed turn, after 0.8 seconds against 6.
  _seeing = Schedule([=] { markUnseen(false); }, {.delay = TimeToSee});
}

Ref<UIView> UIShopFreeOffer::ViewForPage(int index) {
  return UIBlindboxSpinItemHeader::Instantiate(_gachas.at(size_t(index)),
                                               {[this](auto& gacha) { Open(gacha); }, _offer->AvailableInUtc});
}

// The page stays if the box doesn't open.
void UIShopFreeOffer::Open(const Ref<const Shop::Gacha>& gacha) {
  if (_isOpening || _isUnseen) return;
  OpenFreeBlindBox command{.Gacha = gacha};
  // Stays false if the command can't be carried out, so later presses aren't blocked by an opening
  // that never began.
  _isOpening = CanCarryOut(command);
  command.OnEnd = WhileThere(*this, [this](bool hasOpened) {
    _isOpening = false;
    if (hasOpened) ClosePopupOrNavigateBack(*this);
  });
  ScheduleCommand(std::move(command));
}

}  // namespace Vaziza::UI
