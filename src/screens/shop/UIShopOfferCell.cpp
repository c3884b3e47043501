/*
 * Shows a free offer as up to three boxes, under a title that counts down until one may be opened.
 * Bind takes the offer and fills the boxes; while the cell is displayed, a timer calls Tick, which
 * works out the time left afresh and sets title and boxes to match. A press hands the offer and
 * the entry of that box to the callback from Instantiate.
 */
#include "screens/shop/UIShopOfferCell.h"

#include "l10n/strings/screens/shop.h"
#include "shop/ShopPage.h"
#include "social/StringExtensions.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopOfferCellBox, UIView)
VIEW_CLASS(UIShopOfferCell, UIRecyclableCell)

void UIShopOfferCellBox::SetUp(const Shop::ShopPageOfferEntry* entry) {
  SetDisplay(entry);
  if (entry) _boxImage->Load(entry->ThumbnailUrl);
}
void UIShopOfferCellBox::SetDisabled(bool isDisabled) {
  EnableInClassList("shop-offer-cell-box__disabled", isDisabled);
}
void UIShopOfferCellBox::Unload() { _boxImage->Unload(); }

Ref<UIShopOfferCell> UIShopOfferCell::Instantiate(OnClick onClick) {
  auto cell = UIView::Instantiate<UIShopOfferCell>();
  cell->_onClick = std::move(onClick);
  return cell;
}

void UIShopOfferCell::Bind() {
  for (size_t i = 0; i < Boxes().size(); ++i) {
    BindPress(*Boxes()[i], [this, i] {  // also before it may be opened: the page says when that will be
      if (_onClick && _offer && i < _offer->Entries.size()) _onClick(_offer, _offer->Entries[i]);
    });
  }
}

void UIShopOfferCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
  MarkSeen();
}

// The offer must not be null, as its entries are read at once. With two entries, the third box is
// hidden.
void UIShopOfferCell::Bind(Ref<Shop::ShopPageOffer> offer) {
  _offer = std::move(offer);
  for (size_t i = 0; i < Boxes().size(); ++i) {
    Boxes()[i]->SetUp(i < _offer->Entries.size() ? _offer->Entries[i].get() : nullptr);
  }
  Tick();
  if (IsDisplayed()) MarkSeen();
}

void UIShopOfferCell::MarkSeen() {
  // Both OnDisplayBegin and Bind come here. Clearing the mark makes the second call return early,
  // so an offer is taken off the count once.
  if (!_offer || !_offer->IsUnseen) return;
  _offer->IsUnseen = false;
  Indicators::Update([](auto& unseen) { unseen.UnseenShopOffers = std::max(unseen.UnseenShopOffers - 1, 0); });
}

int UIShopOfferCell::SecondsLeft() const {
  const std::chrono::duration<double> left = _offer->AvailableInUtc - Clock::Current().UtcNow();
  // With 0.2 seconds left this gives 1, so Tick keeps the boxes disabled until the time has really
  // come.
  return Saturate<int32_t>(std::ceil(left.count()));
}

void UIShopOfferCell::Tick() {
  if (!_offer) return;
  const int left = SecondsLeft();
  const bool isDisabled = left > 0;
  EnableInClassList("shop-offer-cell__disabled", isDisabled);
  for (auto* box : Boxes()) box->SetDisabled(isDisabled);
  if (!isDisabled) return _titleLabel->SetText(Strings::open_blind_box_upper);
  _titleLabel->SetText(Strings::available_in_upper, Boldened(LocalizedValue::TimeLeft(left).Value));
}

void UIShopOfferCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  for (auto* box : Boxes()) box->Unload();
  _offer = nullptr;
}

void UIShopOfferCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  _onClick = nullptr;
}

}  // namespace Vaziza::UI
