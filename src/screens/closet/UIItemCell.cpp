/*
 * Shows one piece of clothing, either as a single image or as pages with one image for each style.
 * BindClothing chooses between the two and fills the cell, the page view asks ViewForPage for its
 * pages, and a swipe comes back through the PageChanged handler to OnStyle. The item's StyleIndex
 * tells a swipe from a page that was set by code.
 */
#include "screens/closet/UIItemCell.h"

#include "device/Screen.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "screens/closet/UIFadedPageIndicator.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/items/UIItemBadges.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemCell, UIRecyclableCell)

void UIItemCell::Bind() {
  // The callbacks are looked up when the press comes, so they may be set or dropped after Bind.
  const auto call = [this](const auto& action) {
    if (action && _item) action(_item);
  };
  BindPress(*this, [=, this] { call(OnPress); }, {.onLongPress = [=, this] { call(OnLongPress); }});
  _pageView->RegisterCallback<PageChanged>([this](auto& change) {
    const auto style = uint32_t(std::max(change.NewPage, 0));
    change.StopPropagation();  // pages around it would take it for their own
    // The handler doesn't write StyleIndex itself: that is left to whoever listens to OnStyle.
    if (change.Target() != _pageView.Get() || !_item || _item->StyleIndex == style) return;
    ShowStyle(style);
    if (OnStyle) OnStyle(_item, style);
  }).Keep();
}

void UIItemCell::BindClothing(const Ref<ClothingItem>& item, Ref<const ClothingPaletteMap> colors) {
  _item = item;
  _colors = std::move(colors);
  const auto descriptor = item->Descriptor();
  EnableInClassList("item-cell-on-head-item", IsOnHeadItem(descriptor->ClothingType));
  SetRarityClass(*this, item->Rarity());
  _itemBadges->SetUp(item, UIItemBadgeOptions::Closet);
  _newBadge->SetDisplay(item->IsNew);

  // A descriptor with a style count of 0 is treated as having one style.
  const int count = int(std::max(descriptor->StyleCount, 1u));
  const bool hasStyles = count > 1;
  _image->SetDisplay(!hasStyles);
  _pageView->SetDisplay(hasStyles);
  _multiStyleLabel->SetDisplay(hasStyles);
  _styleIndicator->SetUp(count);
  if (!hasStyles) return LoadStyle(*_image, 0);
  // The cell may have shown a piece with one style before.
  _image->Unload();
  _pageView->SetProvider(this);
  _pageView->IsSettingPageDeferred = true;
  _pageView->PerformUpdates([&] {
    _pageView->RemoveAllPages();
    _pageView->AddPages(count);
  });
  // An index beyond the last style is brought back: 5 of 3 styles shows page 2.
  const auto style = std::min(item->StyleIndex, uint32_t(count - 1));
  _pageView->SetPage(int(style), false);
  ShowStyle(style);
}

Ref<UIView> UIItemCell::ViewForPage(int pageIndex) {
  auto page = Engine::Make<UIView>();
  auto image = Engine::Make<UIImage>();
  image->AddToClassList("overlay");
  if (_item) LoadStyle(*image, uint32_t(pageIndex));
  page->Add(std::move(image));
  return page;
}

void UIItemCell::LoadStyle(UIImage& image, uint32_t style) const {
  LoadItemImage(image, *_item->ToGameItem(1),
                {.quality = Screen::IsLandscape() ? ImageQuality::High : ImageQuality::SmallUI,
                 .colors = _colors, .color = _item->ActivePalette, .styleIndex = style});
}

void UIItemCell::ShowStyle(uint32_t style) {
  _styleIndicator->UpdateSelectedIndex(int(style));
  // Styles count from 0 but are shown from 1, so style 1 of 3 reads "2 / 3".
  _multiStyleLabel->SetPrelocalizedText(fmt::format("{} / {}", style + 1, _item->Descriptor()->StyleCount));
}

void UIItemCell::SetStyle(uint32_t style) {
  // The index is set before the page, so that the PageChanged handler finds them equal and doesn't
  // report a swipe.
  _item->StyleIndex = style;
  if (_pageView->PageIndex() == int(style)) return;
  _pageView->SetPage(int(style), false);
  ShowStyle(style);
}

void UIItemCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _image->Unload();
  // The pages go while the item is still there, since they were made from it.
  _pageView->PerformUpdates([this] { _pageView->RemoveAllPages(); });
  _item = nullptr;
  _colors = nullptr;
}

void UIItemCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnPress = OnLongPress = nullptr;
  OnStyle = nullptr;
}

}  // namespace Vaziza::UI
