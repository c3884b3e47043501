/*
 * Fills the price and the scarcity badge of a shop link into widgets that the caller passes in.
 * Nothing is kept between calls, and visibility is set on each call, so a widget can be filled
 * again for another link. A link that has not started gets no price, and its label counts down to
 * the start.
 */
#include "screens/shop/ShopCellRenderer.h"

#include "core/Dates.h"
#include "l10n/strings/screens/shop.h"
#include "shop/IIapManager.h"
#include "shop/ShopPageLink.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI::ShopCellRenderer {

using Category = fbs::shop::ShopPageLinkCategory;
using fbs::shop::LimitedSaleType;

namespace {

struct Price {
  std::optional<CurrencyCost> Cost{};
  std::string Text{};
};

// At most one of the two fields is filled; both stay empty when there is nothing to show. Outside
// IAPSale a cost of 0 becomes the word for free, 50 stays a cost, and a missing or negative one
// gives no price.
Price PriceOf(const Shop::ShopPageLink& link) {
  if (!link.HasStarted()) return {};
  if (link.Category != Category::IAPSale) {
    if (!link.Cost || link.Cost->Amount < 0) return {};
    return link.Cost->Amount == 0 ? Price{.Text = Strings::free} : Price{.Cost = link.Cost};
  }
  if (!link.Sale || link.Sale->PaymentMethods.empty()) return {};
  // Only the first payment method counts. The product's price text wins over the free wording, and
  // that over the method's cost.
  const auto& method = *link.Sale->PaymentMethods.front();
  const auto product = method.ProductId ? Module::Get<IIapManager>().GetProduct(*method.ProductId) : std::nullopt;
  if (product) return {.Text = product->PriceText};
  if (method.IsFree()) return {.Text = Strings::free};
  return {.Cost = method.Cost};
}

std::string TimeUntil(Clock::Utc time) {
  return LocalizedValue::TimeLeft(SecondsUntil(time)).Value;
}

}  // namespace

void SetupPrice(const Shop::ShopPageLink& link, UICurrency& price, UILabel& altPrice) {
  const auto shown = PriceOf(link);
  price.SetDisplay(shown.Cost.has_value());
  if (shown.Cost) price.SetCurrency(*shown.Cost);
  altPrice.SetDisplay(!shown.Text.empty());
  altPrice.SetPrelocalizedText(shown.Text);
}

void SetupScarcityBadge(const Shop::ShopPageLink& link, UIImage& icon, UILabel& label, Engine::VisualElement& badge) {
  badge.EnableInClassList("urgent", link.TimerEmphasis);
  const bool isLimited =
      link.Category == Category::ItemCollection && link.SaleType == LimitedSaleType::LimitedStockItem;
  const bool hasExpiration = link.ExpiresAt.has_value();
  bool isShown = hasExpiration, hasClock = false, isUrging = false;
  if (!link.HasStarted()) {
    isShown = hasExpiration && link.Style != fbs::shop::ShopPageLinkStyle::Big;  // those have a clock of their own
    label.SetText(Strings::releases_in, TimeUntil(link.StartsAt));
  } else if (link.HasEnded()) {
    label.SetText(Strings::retired);
  } else if (isLimited) {
    // Tested before the expiry, so a limited item that also expires tells its stock, not its time.
    // With 3 left it gets the exclamation icon instead of the clock.
    isShown = hasClock = true;
    isUrging = link.Stock > 0;
    if (isUrging) label.SetPluralText(Strings::num_items_left, link.Stock);
    else label.SetText(Strings::retired);
  } else if (hasExpiration) {
    hasClock = true;
    label.SetText(Strings::amount_of_time_remaining, TimeUntil(*link.ExpiresAt));
  }
  icon.EnableInClassList("icon-clock", hasClock && !isUrging);
  icon.EnableInClassList("icon-exclamation", isUrging);
  icon.SetDisplay(hasClock);
  badge.SetDisplay(isShown);
}

}  // namespace Vaziza::UI::ShopCellRenderer
