/*
 * Decides between the dark and the light look and tells everything that depends on it. Load has to
 * come first: it sets the root, the stored choice and the look. After that, a new choice or a
 * change of focus leads to Update, which acts only if the look really differs. LightMode uses the
 * same state to replace colours in marked-up texts.
 */
#include "device/AppearanceManager.h"

#include "base/ColorExtensions.h"
#include "base/Pattern.h"
#include "content/IAssetManager.h"
#include "core/signals/AppSignals.h"
#include "device/DeviceUtility.h"
#include "device/Palettes.h"
#include "device/Settings.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

bool AppearanceManager::IsDark(Appearance appearance) {
  // Whatever is neither Dark nor Light follows the system.
  if (appearance == Appearance::Dark) return true;
  return appearance != Appearance::Light && NativeSystemAppearance::IsDark();
}

void AppearanceManager::SetVisualTreeAppearance(Engine::VisualElement& tree, bool isDark) {
  tree.EnableInClassList(UssDarkMode, isDark);
  tree.EnableInClassList(UssLightMode, !isDark);
}

void AppearanceManager::Load(const Ref<Engine::VisualElement>& root) {
  s_root = root;
  s_appearance = Settings::Appearance.Get();
  s_isDark = IsDark(s_appearance);
  // Set directly and not through Update, which would return early for a light look, as s_isDark
  // starts as false, and leave the root without a class.
  SetVisualTreeAppearance(*root, s_isDark);
  NativeSystemAppearance::ChangeStatusBarStyle(s_isDark);
  s_focus = Signal::AddListener<Signals::AppFocusChanged>([](auto&) { Update(); });  // the system's may have changed
}

void AppearanceManager::SetAppearance(Appearance appearance) {
  // Compares the choice, not the look. Going from the system's dark look to Dark is stored, but
  // Update then finds nothing to change.
  if (appearance == s_appearance) return;
  s_appearance = appearance;
  Settings::Appearance.Set(appearance);
  Update();
}

void AppearanceManager::Update() {
  const bool isDark = IsDark(s_appearance);
  // The new look is in place before anyone is told, so listeners that ask for it get the new
  // answer.
  if (std::exchange(s_isDark, isDark) == isDark) return;
  if (auto root = s_root.lock()) SetVisualTreeAppearance(*root, isDark);
  NativeSystemAppearance::ChangeStatusBarStyle(isDark);
  // Before the signal, so that listeners who load pictures again do not get those of the old look
  // from the cache.
  if (auto* assets = Module::TryGet<IAssetManager>()) assets->DisposeCache();  // some pictures differ
  Signal::Dispatch(Signals::AppearanceChanged{.IsDark = isDark});
}

const std::map<std::string, std::string>& LightMode::ColorSwaps() {
  static const auto swaps = [] {
    std::map<std::string, std::string> swaps;
    // Keys and values are upper-case digits without the leading "#".
    auto hex = [](const Color& color) { return ToUpperAscii(ToHex(color).substr(1)); };
#define SWAP(Name) swaps[hex(DarkGranite::Name)] = hex(LightGranite::Name);
    SWAP(Whitefish) SWAP(Bonito) SWAP(Mackerel) SWAP(Anchovy) SWAP(Salmon)
    SWAP(Tuna) SWAP(Catfish) SWAP(Eelfish) SWAP(Eel) SWAP(Blackfish)
#undef SWAP
    return swaps;
  }();
  return swaps;
}

std::string LightMode::FixColorTags(std::string text) {
  // In the dark look, or without any tag, the search is spared.
  if (!IsEnabled() || !text.contains('<')) return text;
  static const Pattern tag("<(?:color=)?#([0-9a-fA-F]{6})(?:FF)?>");
  return tag.Replace(text, [](const Pattern::Match& match) {
    const std::string digits(match[1]);
    auto swap = ColorSwaps().find(digits);
    // A colour without a swap keeps its digits, but its tag is still rewritten: "<#123456FF>"
    // becomes "<color=#123456>".
    return fmt::format("<color=#{}>", swap == ColorSwaps().end() ? digits : swap->second);
  });
}

}  // namespace Vaziza::UI
