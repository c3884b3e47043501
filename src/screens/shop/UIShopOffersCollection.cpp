#include "screens/shop/UIShopOffersCollection.h"

#include "screens/profile/UIItemGrid.h"
#include "shop/CatalogueSignals.h"
#include "shop/ItemCollection.h"
#include "ui/UISeparator.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIHint.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopOffersHeader, UIView)
VIEW_CLASS(UIShopSectionHeader, UIView)
VIEW_CLASS(UIShopOffersCollection, UIView)

// --- What stands above

static void ShowHint(Engine::VisualElement& place, const std::optional<Shop::Hint>& hint) {
  place.SetDisplay(hint.has_value());
  if (hint) place.Add(UIHint::Instantiate(&*hint));
}

void UIShopOffersHeader::Show(const Shop::ItemCollection& collection) {
  _banner->Load(collection.BannerImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  if (collection.BannerImageUrl.empty() && collection.BackgroundColor) {
    _banner->Style().SetBackgroundColor(*collection.BackgroundColor);
  }
  _title->SetEmojiPrelocalizedText(collection.Title);
  ShowHint(*_hint, collection.Hint());
  _left->SetDisplay(collection.ExpirationTime.has_value());
  _leftIcon->AddToClassList("icon-clock");
  if (!collection.ExpirationTime) return;
  _countdown.Start(*_leftLabel, {.End = collection.ExpirationTime,
                                 .Text = [this](int seconds) -> std::string {
                                   _left->EnableInClassList("urgent", seconds < 86400);
                                   if (seconds == 0) return Strings::retired;
                                   return Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
                                 }});
}

void UIShopOffersHeader::ShowStock(uint32_t stock) {
  _countdown.Stop();
  _left->SetDisplay(true);
  _left->EnableInClassList("urgent", stock > 0);
  _leftIcon->SetDisplay(false);
  if (stock > 0) _leftLabel->SetPluralText(Strings::num_items_left, stock);
  else _leftLabel->SetText(Strings::sold_out);
}

Ref<UIShopSectionHeader> UIShopSectionHeader::Instantiate(const Shop::ItemCollectionSection& section, bool isFirst) {
  auto header = UIView::Instantiate<UIShopSectionHeader>();
  const auto hint = section.Hint();
  const auto show = [&](UILabel& label, const std::string& text) {
    label.SetDisplay(!hint && !text.empty());
    label.SetEmojiPrelocalizedText(text);
  };
  header->_separator->SetDisplay(!isFirst);
  show(*header->_titleLabel, section.Title);
  show(*header->_descriptionLabel, section.Description);
  ShowHint(*header->_hint, hint);
  return header;
}

// --- The offers

class ShopSectionOfferProvider final : public UICollectionProvider {
 public:
  ShopSectionOfferProvider(const Shop::ItemCollectionSection& section, int index, fbs::shop::LimitedSaleType saleType,
                           UIShopOffersCollection::OnTap onTap)
      : _onTap(std::move(onTap)) {
    for (auto& offer : Shop::CollectionOfferItem::Of(section, index, saleType)) {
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
    card.OnPress = [this, offer] { _onTap(offer); };
  }

  void UpdateOfferStock(int offerIndex, uint32_t stock) {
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
  view->_header->Show(*collection);
  if (collection->SaleType == fbs::shop::LimitedSaleType::LimitedStockItem) view->_header->ShowStock(stock);

  const auto list = Engine::Make<UICollection>();
  list->AddToClassList("grow");
  const auto addSection = [&](const Ref<VisualElement>& header) {
    auto section = Engine::Make<UICollectionSection>();
    section->HideWhenEmpty = false;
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
  BindHierarchy(view.get());
  for (size_t i = 0; i < cells.size(); ++i) cells[i]->SetProvider(view->_sections[i]);
  return view;
}

void UIShopOffersCollection::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::ItemCollectionStockUpdate>([this](auto& update) { UpdateStock(update); });
}

void UIShopOffersCollection::UpdateStock(const Shop::ItemCollectionStockUpdate& update) {
  if (update.CollectionId != _itemCollection->Id) return;
  _header->ShowStock(update.TotalCollectionStock);
  if (update.SectionIndex < _sections.size()) {
    _sections[update.SectionIndex]->UpdateOfferStock(int(update.OfferIndex), update.Stock);
  }
}

}  // namespace Vaziza::UI
