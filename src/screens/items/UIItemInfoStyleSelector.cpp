/*
 * Shows an item's styles as pages of large pictures and, in the closet, saves the style of the
 * page in sight. SetUp counts the styles, rebuilds the pages if the item has changed and moves to
 * the first style to show. The page view then asks ViewForPage for a UIItemInfoImage per style,
 * which loads its picture when display begins and unloads it when display ends. Page changes go
 * through OnPageChange to the indicator and the inventory.
 */
#include "screens/items/UIItemInfoStyleSelector.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "items/InventoryManager.h"
#include "items/NFTItem.h"
#include "shop/ItemCollectionSection.h"
#include "ui/images/ItemImages.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoImage, UIView)
VIEW_CLASS(UIItemInfoStyleSelector, UIView)

// --- One style

Ref<UIItemInfoImage> UIItemInfoImage::Instantiate(ItemInfoConfiguration about) {
  auto image = UIView::Instantiate<UIItemInfoImage>();
  image->_configuration = std::move(about);
  return image;
}

std::string UIItemInfoImage::PictureOfItsOwn() const {
  if (auto* offered = _configuration.Get<ItemInfoConfiguration::CollectionItemInfo>()) {
    const auto& offer = *offered->Item->Offer;
    // An offer without a large picture falls back to its regular one.
    return offer.LargeImageUrl.empty() ? offer.ImageUrl : offer.LargeImageUrl;
  }
  return _configuration.LCCItem ? _configuration.LCCItem->Descriptor()->PreviewUrl : "";
}

// Pictures of this size are in memory only while somebody looks at them.
void UIItemInfoImage::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_configuration.Item) return;
  const auto& item = *_configuration.Item;
  const auto* won = _configuration.Get<ItemInfoConfiguration::GachaItemInfo>();
  // Only a secret that is still active is masked. The same mask goes to both loads below, so
  // neither picture shows it uncovered.
  const auto mask = won && won->IsActiveSecret() ? std::optional(ImageMask::RegularSecretItem()) : std::nullopt;
  LoadItemImage(*_image, item,
                {.quality = ImageQuality::Ultra,
                 .useLargeImageIfAvailable = true,
                 .mask = mask,
                 .styleIndex = static_cast<uint32_t>(std::max(_configuration.StyleIndex, 0))});
  // This comes after the item's image and loads into the same view, so a picture of an offer or
  // avatar takes its place.
  if (const auto own = PictureOfItsOwn(); !own.empty()) _image->Load(own, {.mask = mask});
  _image->SetScaling(Engine::ScaleMode::ScaleToFit);
}

void UIItemInfoImage::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _image->Unload();
}

// --- All of them

void UIItemInfoStyleSelector::Bind() {
  _pageView->RegisterCallback<PageChanged>([this] { OnPageChange(); }).Keep();
}

static int StyleCount(const GameItem& item) {
  const auto clothing = std::dynamic_pointer_cast<const ClothingDescriptor>(item.Descriptor());
  // The count is at least 1, also for what is not clothing. FirstStyle relies on that, as clamping
  // to 0 and count - 1 needs a count above zero.
  return clothing ? std::max<int>(static_cast<int>(clothing->StyleCount), 1) : 1;
}

int UIItemInfoStyleSelector::FirstStyle(int count) const {
  int32_t style = _configuration.StyleIndex;
  if (_configuration.Mode == ItemInfoMode::Closet) {
    const auto* inventory = Module::TryGet<IInventoryManager>();
    // In the closet the style saved with the owned item overrides the one in the configuration.
    const auto owned = inventory ? inventory->Find<ClothingItem>(_configuration.Item->Key()) : nullptr;
    if (owned) style = static_cast<int32_t>(owned->StyleIndex);
  }
  // An index out of range moves to the nearest style: 7 of 3 styles becomes 2, and -1 becomes 0.
  return std::clamp(style, 0, count - 1);
}

static bool LooksLike(const GameItem& item, const GameItem& other) {  // a pet may have put on something else
  // What is not a pet counts as wearing an empty outfit, so for such items the key alone decides.
  const auto wears = [](auto& pet) { return pet.PetInfo ? pet.PetInfo->Outfit() : Outfit(); };
  return item.Key() == other.Key() && wears(item) == wears(other);
}

void UIItemInfoStyleSelector::SetUp(const ItemInfoConfiguration& about, UIPageIndicator* indicator) {
  const int count = StyleCount(*about.Item);
  // This has to be compared before the new configuration replaces the old one.
  const bool isSame = _configuration.Item && LooksLike(*_configuration.Item, *about.Item) &&
                      _pageView->PageCount() == count;
  // The configuration and the indicator are replaced even if the pages stay, since OnPageChange
  // reads both. The indicator is not owned, so it must stay alive until another SetUp replaces it.
  _configuration = about;
  _styleIndicator = indicator;
  if (isSame) return;
  if (indicator) {
    indicator->SetDisplay(count > 1);
    indicator->SetUp(count);
    // Ten styles keep the regular indicator; eleven get the small one.
    indicator->EnableInClassList("item-info__small-indicator", count > 10);
  }
  _pageView->SetProvider(this);
  _pageView->IsSettingPageDeferred = true;
  _pageView->PerformUpdates([&] {
    _pageView->RemoveAllPages();
    _pageView->AddPages(count);
  });
  const int first = FirstStyle(count);
  _pageView->SetPage(first, false);
  if (indicator) indicator->UpdateIndicators(first);
}

Ref<UIView> UIItemInfoStyleSelector::ViewForPage(int index) {
  // Each page gets its own copy of the configuration, which differs only in the style.
  auto about = _configuration;
  about.StyleIndex = index;
  return UIItemInfoImage::Instantiate(std::move(about));
}

void UIItemInfoStyleSelector::OnPageChange() {
  const int page = _pageView->PageIndex();
  if (page < 0) return;
  if (_styleIndicator) _styleIndicator->UpdateIndicators(page);
  auto* inventory = InventoryManager::Instance();
  // Outside the closet, turning pages is mere browsing and saves nothing.
  if (_configuration.Mode != ItemInfoMode::Closet || !inventory) return;
  inventory->UpdateItemStyle(*_configuration.Item, static_cast<uint32_t>(page));
}

}  // namespace Vaziza::UI
