/*
 * Draws a small shop banner for a ShopPageLink, an ItemCollection or a plain picture with a title.
 * The three ways to fill it meet in BindBanner, which resets the cell to a picture, a title and a
 * press action; the two richer ones then switch on what their source adds, so they must call it
 * first. For links, a half-second timer keeps the scarcity badge current while the cell is
 * displayed.
 */
#include "screens/shop/UIShopBannerCell.h"

#include "commands/Shop.h"
#include "screens/shop/ShopCellRenderer.h"
#include "screens/shop/ShopLinkNavigator.h"
#include "shop/ItemCollection.h"
#include "shop/ShopPageLink.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopBannerCell, UIRecyclableCell)

using fbs::shop::ShopBadge;

Ref<UIShopBannerCell> UIShopBannerCell::Instantiate(OnClick onClick) {
  auto cell = UIView::Instantiate<UIShopBannerCell>();
  cell->_onClick = std::move(onClick);
  return cell;
}

void UIShopBannerCell::Bind() {
  BindPress(*this, [this] {
    if (_onPress) _onPress();
  });
}

void UIShopBannerCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
}

void UIShopBannerCell::Tick() {
  if (_link) ShopCellRenderer::SetupScarcityBadge(*_link, *_scarcityIcon, *_scarcityLabel, *_scarcityBadge);
}

void UIShopBannerCell::BindBanner(const std::string& imageUrl, std::optional<Color> backgroundColor, std::string title,
                                  std::function<void()> onPress) {
  // Without a link Tick does nothing, so the badge of a former link can't come back over the next
  // banner.
  _link = nullptr;
  _onPress = std::move(onPress);
  // The title is tested here because the next line moves it away.
  EnableInClassList("drop--untitled", title.empty());
  _title->SetEmojiPrelocalizedText(std::move(title));
  for (VisualElement* hidden : {&*_machine, &*_scarcityBadge, &*_newBadge, &*_eventBadge, static_cast<VisualElement*>(&*_price),
                                static_cast<VisualElement*>(&*_altPrice)}) {
    hidden->SetDisplay(false);
  }
  _banner->Load(imageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::TopRight});
  // The colour stands in only for a picture without a URL. Otherwise the reset removes what an
  // earlier bind may have left on this recycled cell.
  if (imageUrl.empty() && backgroundColor) _banner->Style().SetBackgroundColor(*backgroundColor);
  else _banner->Style().SetBackgroundColor(Engine::StyleKeyword::Null);
}

void UIShopBannerCell::BindShopPageLink(Ref<Shop::ShopPageLink> link) {
  const auto& url = !link->SmallBannerUrl.empty() ? link->SmallBannerUrl : link->BannerUrl;
  BindBanner(url, link->BackgroundColor, link->Title, [this, link] {
    if (_onClick) _onClick(link);
    else ShopLinkNavigator::OpenLink(*link, NavigationWindowType::Fullscreen);
  });
  _machine->SetDisplay(url.empty() && link->Category == fbs::shop::ShopPageLinkCategory::Gacha);
  _newBadge->SetDisplay(link->HasBadge(ShopBadge::New));
  _eventBadge->SetDisplay(link->HasBadge(ShopBadge::Event));
  ShopCellRenderer::SetupPrice(*link, *_price, *_altPrice);
  // Stored only now, since BindBanner clears it; Tick then fills the badge at once instead of up
  // to half a second later.
  _link = std::move(link);
  Tick();
}

void UIShopBannerCell::BindItemCollection(const Shop::ItemCollection& collection) {
  BindBanner(collection.BannerImageUrl, collection.BackgroundColor, collection.Title,
             [id = collection.Id] { ScheduleCommand(RouteToItemCollection{id}); });
  _newBadge->SetDisplay(collection.HasBadge(ShopBadge::New));
  _eventBadge->SetDisplay(collection.HasBadge(ShopBadge::Event));
}

void UIShopBannerCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _banner->Unload();
}

void UIShopBannerCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  // Both go: with _onClick alone cleared, _onPress would still open the link through
  // ShopLinkNavigator.
  _onClick = nullptr;
  _onPress = nullptr;
}

}  // namespace Vaziza::UI
