#include "screens/shop/UIShopFreeOffer.h"

#include "commands/Shop.h"
#include "core/Dates.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/main/CommandTable.h"
#include "shop/Gacha.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopFreeOfferCell, UIView)
VIEW_CLASS(UIShopFreeOffer, UINavigationView)

// --- A box

Ref<UIShopFreeOfferCell> UIShopFreeOfferCell::Instantiate(Ref<const Shop::Gacha> gacha, Clock::Utc availableAt,
                                                          OnOpen onOpen) {
  auto cell = UIView::Instantiate<UIShopFreeOfferCell>();
  const auto& banner = gacha->BigBannerImageUrl.empty() ? gacha->BannerImageUrl : gacha->BigBannerImageUrl;
  if (!banner.empty()) cell->_bannerImage->Load(banner, {.resizeMode = ImageResizeMode::ScaleToFill});
  else cell->_bannerImage->Load(gacha->PrimaryImageUrl);
  cell->_nameLabel->SetEmojiPrelocalizedText(gacha->Title);
  for (auto& reward : gacha->Rewards) {
    auto card = UIItemCard::Instantiate(reward.Item, UIItemCardOptions::Name | UIItemCardOptions::NoBadges);
    BindPress(*card, [item = reward.Item] {
      ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = item, .Details = ItemInfoConfiguration::GachaItemInfo()});
    });
    cell->_rewardCells->Add(card);
  }
  BindPress(*cell->_openBlindboxButton, [gacha, onOpen = std::move(onOpen)] { onOpen(gacha); });
  cell->_gacha = std::move(gacha);
  cell->_availableAt = availableAt;
  cell->Tick();
  return cell;
}

void UIShopFreeOfferCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
}

void UIShopFreeOfferCell::Tick() {
  if (!_gacha) return;
  const int wait = SecondsUntil(_availableAt);
  _openBlindboxButton->SetEnabled(wait == 0);
  if (wait == 0) _openBlindboxLabel->SetText(Strings::open_blind_box);
  else _openBlindboxLabel->SetText(Strings::available_in, LocalizedValue::TimeLeft(wait));
  const auto end = _gacha->ExpirationTime;
  _timeLeftContainer->SetDisplay(end.has_value());
  if (end) _timeLeftLabel->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(SecondsUntil(*end)));
}

// --- All of them

constexpr double TimeOfPage = 6;  // seconds, until the next one comes by itself

Ref<UIShopFreeOffer> UIShopFreeOffer::Instantiate(Ref<const Shop::ShopPageOffer> offer,
                                                  const Ref<const Shop::ShopPageOfferEntry>& entry) {
  auto view = UIView::Instantiate<UIShopFreeOffer>();
  view->_offer = std::move(offer);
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
    _nextTurn = Clock::Current().Seconds() + TimeOfPage;
  }).Keep();
}

void UIShopFreeOffer::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_gachas.empty() && _offer) Load();
  WhileDisplayed(Schedule([this] {
    if (_gachas.size() < 2 || _isOpening || Clock::Current().Seconds() < _nextTurn) return;
    _pages->SetPage((_pages->PageIndex() + 1) % int(_gachas.size()));
  }, {.every = 0.5}));
}

void UIShopFreeOffer::Load() {
  _failed->SetDisplay(false);
  _skeletons->SetDisplay(true);
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto details = co_await Module::Get<IShopCatalogue>().FetchShopOfferDetails(_offer->ShopPage, _offer->Id);
    if (IsDisposed() || details.Gachas.empty()) co_return;
    _gachas = std::move(details.Gachas);
    const auto first = std::ranges::find(_gachas, _firstGachaId, [](auto& gacha) { return gacha->Id; });
    SetUp(first == _gachas.end() ? 0 : int(first - _gachas.begin()));
  }, {.modal = false, .disable = false, .callback = [this] {
    _skeletons->SetDisplay(false);
    _failed->SetDisplay(_gachas.empty());
  }});
}

void UIShopFreeOffer::SetUp(int firstPage) {
  const int count = int(_gachas.size());
  _pages->PerformUpdates([&] { _pages->AddPages(count); });
  _indicator->SetUp(count);
  _indicator->SetDisplay(count > 1);
  _pages->SetPage(firstPage, false);
}

Ref<UIView> UIShopFreeOffer::ViewForPage(int index) {
  return UIShopFreeOfferCell::Instantiate(_gachas.at(size_t(index)), _offer->AvailableInUtc,
                                          [this](auto& gacha) { Open(gacha); });
}

// The page stays if the box doesn't open.
void UIShopFreeOffer::Open(const Ref<const Shop::Gacha>& gacha) {
  if (_isOpening) return;
  OpenFreeBlindBox command{.Gacha = gacha};
  _isOpening = CanCarryOut(command);
  command.OnEnd = [weak = Weak<VisualElement>(Share())](bool hasOpened) {
    const auto self = std::static_pointer_cast<UIShopFreeOffer>(weak.lock());
    if (!self || self->IsDisposed()) return;
    self->_isOpening = false;
    if (hasOpened) ClosePopupOrNavigateBack(*self);
  };
  ScheduleCommand(std::move(command));
}

}  // namespace Vaziza::UI
