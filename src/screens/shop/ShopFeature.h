#pragma once

namespace Vaziza {

// What stands on the shop's shelf
enum class ShopFeature { Sales, Marketplace, Collections, Grabs, Concepts, Saved, Ideas, Furniture };

}  // namespace Vaziza
