#pragma once
#include "commands/Shop.h"

namespace Vaziza {

namespace Shop {
struct ShopPageLink;
}

// Where the links of the shop lead. What is bought there is put down to the drop that led to it.
namespace ShopLinkNavigator {

void OpenLink(const Shop::ShopPageLink& link, NavigationWindowType window);  // nothing once it has ended
// What the drop's own address names; false if that is nothing of the shop.
bool OpenDeepLink(const std::string& url, const std::string& dropId, const std::string& dropTitle,
                  NavigationWindowType window);
void FallbackNavigate(const Shop::ShopPageLink& link);  // to what its category says

}  // namespace ShopLinkNavigator

}  // namespace Vaziza
