#pragma once

namespace Vaziza {

enum class Appearance;

namespace Engine {
class VisualElement;
}

namespace UI {

// The dark or the light look: as the user has chosen, or as the system has it. Style sheets see it as a class of the
// application's root element, code takes colours from the palettes. Who keeps colours listens to AppearanceChanged.
class AppearanceManager {
 public:
  static constexpr std::string_view UssDarkMode = "darkmode", UssLightMode = "lightmode";

  static void Load(const Ref<Engine::VisualElement>& root);  // when the interface starts
  static void SetAppearance(Appearance appearance);           // the user's choice, to be remembered
  static void Update();                                       // after a change of the system's

  static bool IsDark(Appearance appearance);
  static bool IsLightModeEnabled() { return !s_isDark; }
  static std::string_view RootUssClass() { return s_isDark ? UssDarkMode : UssLightMode; }  // for documents elsewhere
  static void SetVisualTreeAppearance(Engine::VisualElement& tree, bool isDark);

 private:
  inline static Weak<Engine::VisualElement> s_root;
  inline static Appearance s_appearance{};
  inline static bool s_isDark = false;
  inline static Connection s_focus;
};

// Texts that were written for the dark look have colours that nobody can read on a light ground.
class LightMode {
 public:
  static bool IsEnabled() { return AppearanceManager::IsLightModeEnabled(); }
  static std::string FixColorTags(std::string text);  // unchanged in the dark look
  static const std::map<std::string, std::string>& ColorSwaps();  // "EFEDFF" to "060607"
};

}  // namespace UI

}  // namespace Vaziza
