#include "device/AppIcon.h"

#include "engine/device/Plugins.h"

namespace Vaziza {

namespace {

constexpr std::string_view Suffixes[] = {
    "default", "material_gold", "material_silver", "material_rosegold", "material_blacklight", "stylized_07",
    "stylized_06", "stylized_05", "stylized_04", "stylized_03", "stylized_02", "stylized_01", "inverted_dragonfruit",
    "dragonfruit", "inverted_banana", "banana", "inverted_mint", "mint", "inverted_ube", "ube", "inverted_strawberry",
    "strawberry", "inverted_tangerine", "tangerine", "old"};

class SystemAppIcons final : public IAppIconProvider {
 public:
  AppIcon GetCurrentAppIcon() override { return AppIcon(Engine::Plugins::Current().appIcon->GetCurrentAppIcon()); }
  void SetAppIcon(AppIcon icon) override {
    Engine::Plugins::Current().appIcon->SetAppIcon(static_cast<int>(icon));
  }
};

}  // namespace

std::string AppIconExtensions::ToIconAssetName(AppIcon icon) {
  auto index = static_cast<size_t>(icon);
  return fmt::format("app_icon_{}", index < std::size(Suffixes) ? Suffixes[index] : "");
}

std::unique_ptr<IAppIconProvider> AppIconProvider::Provide() { return std::make_unique<SystemAppIcons>(); }

}  // namespace Vaziza
