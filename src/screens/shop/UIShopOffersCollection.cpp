/*
 * Lays out a collection as one list: a header with picture, badges and what is left, then a
 * section of cards for each part. Instantiate builds the whole tree and keeps one provider per
 * section, in the order of the collection, so that the section index of a stock update finds its
 * provider. Such an update changes the total in the header and the card of the offer concerned.
 * The header also ticks each second while displayed, to keep its countdown right.
 */
#include "screens/shop/UIShopOffersCollection.h"

#include "core/Dates.h"
#include "device/Palettes.h"
#include "device/Screen.h"
#include "l10n/strings/screens/shop.h"
#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/ItemCollection.h"
#include "ui/UISeparator.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using fbs::shop::LimitedSaleType;

VIEW_CLASS(UIShopOffersHeader, UIView)
VIEW_CLASS(UIShopSectionHeader, UIView)
VIEW_CLASS(UIShopOffersCollection, UIView)

// --- What stands above

static void ShowHint(Engine::VisualElement& place, const std::optional<Shop::Hint>& hint) {
  // Meant to be called once for a place: it adds the hint without clearing what is there. With no
  // hint the place is hidden.
  place.SetDisplay(hint.has_value());
  if (hint) place.Add(UIHint::Instantiate(&*hint));
}

// Upright there is no room for all of a banner. Whoever stands in the picture is seen from the head down.
static void ShowCollectionPicture(UIImage& image, const Shop::ItemCollection& collection) {
  // An upright screen still gets the banner when the collection has no primary picture.
  const bool isHigh = !Screen::IsLandscape() && !collection.PrimaryImageUrl.empty();
  image.Load(isHigh ? collection.PrimaryImageUrl : collection.BannerImageUrl,
             {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Top});
}

void UIShopOffersHeader::Show(Ref<const Shop::ItemCollection> collection, uint32_t stock) {
  _itemCollection = std::move(collection);
  ShowCollectionPicture(*_banner, *_itemCollection);
  if (_itemCollection->BannerImageUrl.empty() && _itemCollection->BackgroundColor) {
    _banner->Style().SetBackgroundColor(*_itemCollection->BackgroundColor);
  }
  _title->SetEmojiPrelocalizedText(_itemCollection->Title);
  ShowHint(*_hint, _itemCollection->Hint());
  ShowBadges();
  // Last, because it ends in Tick, which needs _itemCollection. The label is thus right at once,
  // not a second later.
  UpdateStock(stock);
}

void UIShopOffersHeader::UpdateStock(uint32_t stock) {
  _stock = stock;
  Tick();
}

void UIShopOffersHeader::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_itemCollection) ShowCollectionPicture(*_banner, *_itemCollection);  // the window may lie by now
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 1}));
}

void UIShopOffersHeader::ShowBadges() {
  const auto add = [this](LocalizedString text, Color color) {
    auto badge = Engine::Make<UILabel>(text);
    badge->AddToClassList("shop-offers__badge");
    badge->Style().SetBackgroundColor(color);
    _badges->Add(badge);
  };
  // The badge for the kind of sale comes before those the collection brings itself. With neither,
  // the row is hidden.
  const auto saleType = _itemCollection->SaleType;
  if (saleType == LimitedSaleType::LimitedTimeItem) add(Strings::limited_time, Tertiary::Dragonfruit);
  if (saleType == LimitedSaleType::LimitedStockItem) add(Strings::limited_amount, Tertiary::Dragonfruit);
  for (auto badge : _itemCollection->Badges) {
    if (badge != Shop::ShopBadge::NONE) add(Shop::ToLocalizedString(badge), Shop::ToBackgroundColor(badge));
  }
  _badges->SetDisplay(_badges->ChildCount() > 0);
}

// How many there are matters until the last day; then it is how long.
void UIShopOffersHeader::Tick() {
  if (!_itemCollection) return;
  const auto& end = _itemCollection->ExpirationTime;
  // A sale counts as over when SecondsUntil gives exactly 0, so this relies on it not going below
  // that for a time gone by. Without an end, untilEnd is 0 too, which is why both flags also ask
  // for end.
  const int untilStart = SecondsUntil(_itemCollection->StartTime), untilEnd = end ? SecondsUntil(*end) : 0;
  // With 3600 seconds to go it is the last day; with exactly 86400 it is not yet.
  const bool isOver = end && untilEnd == 0, isLastDay = end && !isOver && untilEnd < 86400;
  const auto show = [&](std::string text, bool isTime, bool isUrgent) {
    _left->SetDisplay(true);
    _left->EnableInClassList("urgent", isUrgent);
    _leftIcon->SetDisplay(isTime);
    _leftLabel->SetPrelocalizedText(text);
  };
  // Before the start nothing else matters, not even a stock of 0.
  if (untilStart > 0) return show(Strings::starts_in.Format(LocalizedValue::TimeLeft(untilStart)), true, false);
  // With 12 left and two days to go this shows the 12; with 12 left and an hour to go, the hour. A
  // stock of 0 shows as sold out however much time remains, and so does a sale that is over.
  if (_itemCollection->SaleType == LimitedSaleType::LimitedStockItem) {
    if (_stock == 0 || isOver) return show(Strings::limited_sold_out, false, false);
    if (isLastDay) return show(Strings::ends_in.Format(LocalizedValue::TimeLeft(untilEnd)), true, true);
    return show(Strings::limited_items_left.Format(_stock), false, true);
  }
  const bool isLimited = _itemCollection->SaleType != LimitedSaleType::None;
  // Without an end there is nothing to count down to. A collection that has the LimitedTime badge
  // but no limited sale shows no time either, even once it has expired.
  if (!end || (!isLimited && _itemCollection->HasBadge(Shop::ShopBadge::LimitedTime))) return _left->SetDisplay(false);
  if (isOver) return show(isLimited ? Strings::ended : Strings::expired, true, true);
  show(Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(untilEnd)), true, isLastDay);
}

Ref<UIShopSectionHeader> UIShopSectionHeader::Instantiate(const Shop::ItemCollectionSection& section, bool isFirst) {
  auto header = UIView::Instantiate<UIShopSectionHeader>();
  const auto hint = section.Hint();
  const auto show = [&](UILabel& label, const std::string& text) {
    // A hint takes the place of both title and description, so these show only where there is
    // none.
    label.SetDisplay(!hint && !text.empty());
    label.SetEmojiPrelocalizedText(text);
  };
  // The first section follows the header of the collection and needs no line above it.
  header->_separator->SetDisplay(!isFirst);
  show(*header->_titleLabel, section.Title);
  show(*header->_descriptionLabel, section.Description);
  ShowHint(*header->_hint, hint);
  return header;
}

// --- The offers

class ShopSectionOfferProvider final : public UICollectionProvider {
 public:
  ShopSectionOfferProvider(const Shop::ItemCollectionSection& section, int index, LimitedSaleType saleType,
                           UIShopOffersCollection::OnTap onTap)
      : _onTap(std::move(onTap)) {
    for (auto& offer : Shop::CollectionOfferItem::Of(section, index, saleType)) {
      // Offers without rewards get no card, so a position in _offers can differ from OfferIndex:
      // if the second of three is left out, the third stands at position 1.
      if (!offer.Offer->Rewards.empty()) _offers.push_back(std::make_shared<const Shop::CollectionOfferItem>(offer));
    }
  }

  void Bind() override {
    if (!_offers.empty()) AddCells(int(_offers.size()));
  }
  Ref<UIView> CellForIndex(int) override {
    return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Name | UIItemCardOptions::Cost);
  }
  void BindCell(UIView& cell, int index) override {
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const auto& offer = _offers[index];
    card.Card().BindOffer(*offer);
    // The callback holds its own reference to the offer, so it does not depend on the place in
    // _offers.
    card.OnPress = [this, offer] { _onTap(offer); };
  }

  void UpdateOfferStock(int offerIndex, uint32_t stock) {
    // Found by OfferIndex, as positions may have shifted in the constructor. An update for an
    // offer that was left out there is ignored; RebuildCell is given the position.
    const auto found = std::ranges::find(_offers, offerIndex, [](auto& offer) { return offer->OfferIndex; });
    if (found == _offers.end()) return;
    (*found)->Offer->LimitedStockRemaining = stock;
    RebuildCell(int(found - _offers.begin()));
  }

 private:
  std::vector<Ref<const Shop::CollectionOfferItem>> _offers;
  const UIShopOffersCollection::OnTap _onTap;
};

Ref<UIShopOffersCollection> UIShopOffersCollection::Instantiate(Ref<const Shop::ItemCollection> collection,
                                                                uint32_t stock, OnTap onTap) {
  auto view = Engine::Make<UIShopOffersCollection>();
  view->_itemCollection = collection;
  view->_header = UIView::Instantiate<UIShopOffersHeader>();
  view->_header->Show(collection, stock);

  const auto list = Engine::Make<UICollection>();
  list->AddToClassList("grow");
  const auto addSection = [&](const Ref<VisualElement>& header) {
    auto section = Engine::Make<UICollectionSection>();
    section->Add(header);
    list->Add(section);
    return section;
  };
  addSection(view->_header);
  std::vector<Ref<UICollectionCells>> cells;
  for (int i = 0; i < int(collection->Sections.size()); ++i) {
    const auto& section = collection->Sections[i];
    cells.push_back(Engine::Make<UICollectionCells>(UIItemGrid::MakeLayout()));
    const auto part = addSection(UIShopSectionHeader::Instantiate(section, i == 0));
    part->AddToClassList("shop-offers__section");
    part->Add(cells.back());
    view->_sections.push_back(std::make_shared<ShopSectionOfferProvider>(section, i, collection->SaleType, onTap));
  }
  view->AddToClassList("grow");
  view->Add(list);
  // The tree is put together by hand here, so it is bound once its parts are in place, and the
  // providers are attached after that. Both cells and _sections were filled in the loop above, so
  // the same index belongs to the same section.
  BindHierarchy(view.get());
  for (size_t i = 0; i < cells.size(); ++i) cells[i]->SetProvider(view->_sections[i]);
  return view;
}

void UIShopOffersCollection::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::ItemCollectionStockUpdate>([this](auto& update) { UpdateStock(update); });
  if (const auto list = Q<UICollection>()) WhileDisplayed(UseDrawer(*this, {.ScrollView = list->ScrollView()}));
}

void UIShopOffersCollection::UpdateStock(const Shop::ItemCollectionStockUpdate& update) {
  // The signal may be about another collection. For this one the total is updated even if the
  // section index is out of range.
  if (update.CollectionId != _itemCollection->Id) return;
  _header->UpdateStock(update.TotalCollectionStock);
  if (update.SectionIndex < _sections.size()) {
    _sections[update.SectionIndex]->UpdateOfferStock(int(update.OfferIndex), update.Stock);
  }
}

}  // namespace Vaziza::UI
