#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// The icons under which the system can show the program. Subscribers choose.
enum class AppIcon : int32_t {
  Default, MaterialGold, MaterialSilver, MaterialRosegold, MaterialBlacklight, Stylized7, Stylized6, Stylized5,
  Stylized4, Stylized3, Stylized2, Stylized1, InvertedDragonfruit, Dragonfruit, InvertedBanana, Banana, InvertedMint,
  Mint, InvertedUbe, Ube, InvertedStrawberry, Strawberry, InvertedTangerine, Tangerine, Old,
};
ENUM_NAMES(AppIcon, Default, MaterialGold, MaterialSilver, MaterialRosegold, MaterialBlacklight, Stylized7, Stylized6,
           Stylized5, Stylized4, Stylized3, Stylized2, Stylized1, InvertedDragonfruit, Dragonfruit, InvertedBanana,
           Banana, InvertedMint, Mint, InvertedUbe, Ube, InvertedStrawberry, Strawberry, InvertedTangerine, Tangerine,
           Old)

struct AppIconExtensions {
  static std::string ToIconAssetName(AppIcon icon);  // of its built-in picture: "app_icon_stylized_07"
  static std::string_view AnalyticsName(AppIcon icon) { return NameOf(icon); }
};

class IAppIconProvider {
 public:
  virtual ~IAppIconProvider() = default;
  virtual AppIcon GetCurrentAppIcon() = 0;
  virtual void SetAppIcon(AppIcon appIcon) = 0;
};

struct AppIconProvider {
  static std::unique_ptr<IAppIconProvider> Provide();  // the system's
  static void Restore();  // a new window has none
};

}  // namespace Vaziza
