#pragma once

namespace Vaziza {

namespace Engine {
class VisualElement;
}
namespace Shop {
struct ShopPageLink;
}

namespace UI {

class UICurrency;
class UIImage;
class UILabel;

// What drops of all sizes say in the same way.
namespace ShopCellRenderer {

// In a currency of the game, or else in words. Before it starts nobody can buy.
void SetupPrice(const Shop::ShopPageLink& link, UICurrency& price, UILabel& altPrice);
// How long until it begins or ends, or how many are left.
void SetupScarcityBadge(const Shop::ShopPageLink& link, UIImage& icon, UILabel& label, Engine::VisualElement& badge);

}  // namespace ShopCellRenderer

}  // namespace UI

}  // namespace Vaziza
