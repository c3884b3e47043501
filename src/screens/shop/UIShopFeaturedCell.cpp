/*
 * Fills a large shop cell from a ShopPageLink and keeps it current with a half-second Tick while
 * displayed. Before the link starts, Tick can show a countdown and offers one of two controls for
 * the drop notification; afterwards these go and the caption changes. Both controls lead to
 * SetNotification, which checks for permission if needed and passes the wish to the catalogue.
 */
#include "screens/shop/UIShopFeaturedCell.h"

#include "analytics/AnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/Dates.h"
#include "l10n/strings/screens/shop.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/settings/Notifications.h"
#include "screens/shop/ShopCellRenderer.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPageLink.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopFeaturedCell, UIRecyclableCell)

using fbs::shop::ShopBadge, fbs::shop::ShopPageLinkStyle;

Ref<UIShopFeaturedCell> UIShopFeaturedCell::Instantiate(OnClick onClick) {
  auto cell = UIView::Instantiate<UIShopFeaturedCell>();
  cell->_onClick = std::move(onClick);
  return cell;
}

void UIShopFeaturedCell::Bind() {
  BindPress(*this, [this] {
    if (_onClick && _link) _onClick(_link);
  });
  BindPress(*_notifyButton, [this] { SetNotification(true); });
  BindPress(*_subscribedIcon, [this] { SetNotification(false); });
}

void UIShopFeaturedCell::OnDisplayBegin() {
  UIRecyclableCell::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
}

void UIShopFeaturedCell::BindShopPageLink(Ref<Shop::ShopPageLink> link) {
  _link = std::move(link);
  _banner->Load(_link->BigBannerUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::Top});
  _newBadge->SetDisplay(_link->HasBadge(ShopBadge::New));
  _eventBadge->SetDisplay(_link->HasBadge(ShopBadge::Event));
  _title->SetEmojiPrelocalizedText(_link->Title);
  ShopCellRenderer::SetupPrice(*_link, *_price, *_altPrice);
  Tick();
}

void UIShopFeaturedCell::Tick() {
  if (!_link) return;
  const bool isToCome = !_link->HasStarted();
  // Only a big link that has an expiry and hasn't reached its end carries a caption, whichever of
  // the two texts applies.
  _caption->SetDisplay(_link->Style == ShopPageLinkStyle::Big && _link->ExpiresAt && !_link->HasEnded());
  _caption->SetText(isToCome ? Strings::coming_soon_regular : Strings::out_now);
  ShopCellRenderer::SetupScarcityBadge(*_link, *_scarcityIcon, *_scarcityLabel, *_scarcityBadge);
  // At most one of the two shows, and none after the start. A changed IsNotificationSet is picked
  // up by the next Tick, so SetNotification doesn't touch them.
  _notifyButton->SetDisplay(isToCome && !_link->IsNotificationSet);
  _subscribedIcon->SetDisplay(isToCome && _link->IsNotificationSet);
  _timerContainer->SetDisplay(isToCome && _link->Style == ShopPageLinkStyle::Big);
  if (!isToCome) return;
  // Hours aren't cut at a day: 90061 seconds read 25, 01 and 01.
  const int seconds = SecondsUntil(_link->StartsAt);
  _hoursValue->SetPrelocalizedText(fmt::format("{:02}", seconds / 3600));
  _minutesValue->SetPrelocalizedText(fmt::format("{:02}", seconds / 60 % 60));
  _secondsValue->SetPrelocalizedText(fmt::format("{:02}", seconds % 60));
}

void UIShopFeaturedCell::SetNotification(bool isWanted) {
  // The link is copied, since this cell may be bound to another one while the permission or the
  // request is pending.
  const auto set = [link = _link, isWanted] {
    Async::Run([link, isWanted]() -> Task<> {
      co_await Module::Get<IShopCatalogue>().SetDropNotificationAsync(link, isWanted);
      // Reached only if the catalogue call didn't throw.
      if (isWanted) ScheduleCommand(ShowConfirmationToast{Strings::drop_notification_confirmation});
      else Notify(Toast::Error(Strings::drop_notification_removed_confirmation));
    });
  };
  // Giving a notification up needs no permission.
  if (!isWanted) return set();
  CheckPermissionAndExecute([set, link = _link](bool mayNotify) {
    if (mayNotify) return set();
    // A refusal doesn't reach the catalogue; it is only logged as a failed attempt to enable.
    Analytics::Log(Analytics::ChangedDropNotificationSettings{.content_type = std::string(link->AnalyticsContentType()),
                                                              .drop_id = link->LinkId,
                                                              .drop_content_id = link->AnalyticsContentId(),
                                                              .status = "enabled",
                                                              .success = false});
  });
}

void UIShopFeaturedCell::PrepareForReuse() {
  UIRecyclableCell::PrepareForReuse();
  _banner->Unload();
  // Tick and the cell's own press skip their work until the next bind.
  _link = nullptr;
}

void UIShopFeaturedCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  _onClick = nullptr;
}

}  // namespace Vaziza::UI
