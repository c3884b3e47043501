/*
 * Remembers which icon was chosen and gives its picture to the window. SetAppIcon stores the
 * choice, finds the built-in picture by its name, decodes it and passes the pixels to the icon
 * plugin. Restore does the same again with the stored choice, for a window that has no icon yet.
 */
#include "device/AppIcon.h"

#include "base/Resources.h"
#include "content/NativeImage.h"
#include "device/SettingsStore.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/Picture.h"

namespace Vaziza {

namespace {

// Indexed by the value of AppIcon, so both lists must keep the same order: Stylized7 is 5 and
// finds "stylized_07".
constexpr std::string_view Suffixes[] = {
    "default", "material_gold", "material_silver", "material_rosegold", "material_blacklight", "stylized_07",
    "stylized_06", "stylized_05", "stylized_04", "stylized_03", "stylized_02", "stylized_01", "inverted_dragonfruit",
    "dragonfruit", "inverted_banana", "banana", "inverted_mint", "mint", "inverted_ube", "ube", "inverted_strawberry",
    "strawberry", "inverted_tangerine", "tangerine", "old"};

// Holds the number of the enumerator. Reordering AppIcon would change what stored choices mean.
constexpr Setting<int32_t> Chosen{"Vaziza.AppIcon"};

// The window has it, for as long as it is open.
class WindowIcons final : public IAppIconProvider {
 public:
  AppIcon GetCurrentAppIcon() override { return AppIcon(Chosen.Get()); }
  void SetAppIcon(AppIcon icon) override {
    // Stored first, so the choice is kept even if there is no picture and the function returns
    // early.
    Chosen.Set(static_cast<int>(icon));
    const auto path = fmt::format("assets/pictures/{}.png", AppIconExtensions::ToIconAssetName(icon));
    if (!HasResource(path)) return;
    const auto file = ReadResource(path);
    const auto image = NativeImage::Load({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    Engine::Picture picture{image.Width(), image.Height(), {}};
    const auto rows = image.Frame(0);
    // For 64 by 64 pixels, 16384 bytes make four for each and 12288 make three. This relies on
    // rows without padding.
    const size_t bytes = rows.size() / (size_t(picture.width) * picture.height);  // opaque ones have three for each
    for (size_t i = 0; i < rows.size(); i += bytes) {
      picture.pixels.push_back({rows[i], rows[i + 1], rows[i + 2], bytes == 4 ? rows[i + 3] : uint8_t(255)});
    }
    Engine::Plugins::Current().appIcon->SetAppIcon(picture);
  }
};

}  // namespace

std::string AppIconExtensions::ToIconAssetName(AppIcon icon) {
  // A negative number becomes a huge index here, so the one comparison catches it as well as
  // numbers past the end.
  auto index = static_cast<size_t>(icon);
  return fmt::format("app_icon_{}", index < std::size(Suffixes) ? Suffixes[index] : "");
}

std::unique_ptr<IAppIconProvider> AppIconProvider::Provide() { return std::make_unique<WindowIcons>(); }

void AppIconProvider::Restore() {
  const auto icons = Provide();
  icons->SetAppIcon(icons->GetCurrentAppIcon());
}

}  // namespace Vaziza
