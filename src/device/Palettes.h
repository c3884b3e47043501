/*
 * Answers for colours, some fixed at compile time and some chosen at each call by
 * LightMode::IsEnabled(). DarkGranite and LightGranite give the same names different values, so
 * one macro can derive the same shades for both, and Granite picks between the two. Accents,
 * Rarities and Tertiary mix constants with such switching functions. The helper macros are
 * undefined again at the end and don't reach the files that include this one.
 */
#pragma once
#include "device/AppearanceManager.h"

// The colours that code uses. Style sheets have theirs in Root.css. Granite is the main palette: from what is written,
// Whitefish, down to the ground behind everything, Blackfish.
namespace Vaziza::UI {

// Expanded inside each palette after its ten base colours, since the shades are computed from the
// names of the struct around them. Whitefish25 is therefore a nearly white tint in DarkGranite and
// a nearly black one in LightGranite.
#define GRANITE_SHADES                                                                                              \
  static constexpr Color Whitefish15 = Whitefish.WithAlpha(0.15f), Whitefish25 = Whitefish.WithAlpha(0.25f),        \
                         Whitefish35 = Whitefish.WithAlpha(0.35f), Whitefish40 = Whitefish.WithAlpha(0.4f),         \
                         Whitefish50 = Whitefish.WithAlpha(0.5f), Bonito10 = Bonito.WithAlpha(0.1f),                \
                         Bonito15 = Bonito.WithAlpha(0.15f), Bonito25 = Bonito.WithAlpha(0.25f),                    \
                         Bonito50 = Bonito.WithAlpha(0.5f), Mackerel20 = Mackerel.WithAlpha(0.2f),                  \
                         Mackerel40 = Mackerel.WithAlpha(0.4f), Eelfish40 = Eelfish.WithAlpha(0.4f),                \
                         Eel25 = Eel.WithAlpha(0.25f), Eel30 = Eel.WithAlpha(0.3f), Eel55 = Eel.WithAlpha(0.55f),   \
                         Eel80 = Eel.WithAlpha(0.8f), Blackfish80 = Blackfish.WithAlpha(0.8f),                      \
                         Blackfish70 = Blackfish.WithAlpha(0.68f), Blackfish60 = Blackfish.WithAlpha(0.6f),         \
                         Blackfish40 = Blackfish.WithAlpha(0.4f), Blackfish20 = Blackfish.WithAlpha(0.2f),          \
                         Blackfish15 = Blackfish.WithAlpha(0.2f);

struct DarkGranite {
  static constexpr Color Whitefish{0.937f, 0.929f, 1}, Bonito{0.8f, 0.792f, 0.855f}, Mackerel{0.659f, 0.655f, 0.71f},
      Anchovy{0.49f, 0.486f, 0.533f}, Salmon{0.341f, 0.337f, 0.376f}, Tuna{0.247f, 0.243f, 0.275f},
      Catfish{0.157f, 0.153f, 0.176f}, Eelfish{0.106f, 0.098f, 0.122f}, Eel{0.0784f, 0.0745f, 0.0902f},
      Blackfish{0.00392f, 0.00392f, 0.0157f};
  GRANITE_SHADES
};

// The roles stay while the brightness turns round: Whitefish, for what is written, is nearly black
// here. The order isn't strict at the light end, as Eel is pure white and Blackfish behind it
// slightly grey at 0.973.
struct LightGranite {
  static constexpr Color Whitefish{0.0235f, 0.0235f, 0.0275f}, Bonito{0.192f, 0.2f, 0.22f},
      Mackerel{0.306f, 0.314f, 0.345f}, Anchovy{0.361f, 0.369f, 0.4f}, Salmon{0.624f, 0.631f, 0.651f},
      Tuna{0.875f, 0.875f, 0.89f}, Catfish{0.953f, 0.953f, 0.961f}, Eelfish{0.957f, 0.961f, 0.969f}, Eel{1, 1, 1},
      Blackfish{0.973f, 0.973f, 0.973f};
  GRANITE_SHADES
};
#undef GRANITE_SHADES

// Functions answer for the look of this moment, constants are the same in both.
inline Color ForAppearance(const Color& light, const Color& dark) { return LightMode::IsEnabled() ? light : dark; }
// Takes the light colour first, then the dark one. The arguments are variadic because the
// preprocessor splits Color{0.855f, 0.855f, 0.855f} at its commas; __VA_ARGS__ puts the pieces
// together again.
#define SWITCHING(Name, ...) \
  static Color Name() { return ForAppearance(__VA_ARGS__); }
#define SWITCHING_GRANITE(Name) SWITCHING(Name, LightGranite::Name, DarkGranite::Name)

// A colour taken from here is a plain value: whoever keeps it has to ask again after the look
// changes. Eelfish and the shades with an alpha have no function here, only constants in the two
// palettes.
struct Granite {
  SWITCHING_GRANITE(Whitefish)
  SWITCHING_GRANITE(Bonito)
  SWITCHING_GRANITE(Mackerel)
  SWITCHING_GRANITE(Anchovy)
  SWITCHING_GRANITE(Salmon)
  SWITCHING_GRANITE(Tuna)
  SWITCHING_GRANITE(Catfish)
  SWITCHING_GRANITE(Eel)
  SWITCHING_GRANITE(Blackfish)
};

struct Accents {
  static constexpr Color Secondary{0.522f, 0.38f, 1}, OnDark{0.318f, 1, 0.647f};
  // Light mode answers with Secondary itself, so the two accents differ only in dark mode, where
  // this is the green of OnDark.
  SWITCHING(Primary, Secondary, OnDark)
  static Color Primary15() { return Primary().WithAlpha(0.15f); }
};

struct Basic {
  static constexpr Color Destructive{0.925f, 0.2f, 0.149f}, Red{0.745f, 0.157f, 0.153f}, Orange{0.914f, 0.663f, 0.267f},
      Yellow{0.961f, 0.906f, 0.322f}, Green{0.573f, 0.816f, 0.282f}, Blue{0.357f, 0.557f, 0.859f},
      Purple{0.553f, 0.31f, 0.824f}, Pink{0.929f, 0.459f, 0.667f}, Brown{0.514f, 0.349f, 0.196f}, Black{0, 0, 0},
      Grey{0.835f, 0.835f, 0.835f}, Premium{0.867f, 0.678f, 0.365f}, Live{0.898f, 0.153f, 0.439f};
};

struct DarkBasic {
  static constexpr Color White{1, 1, 1}, White10{1, 1, 1, 0.1f}, White25{1, 1, 1, 0.25f};
};

// The dark halves of the functions in Rarities. They need a struct of their own, since a class
// can't have a constant and a function of the same name.
struct DarkRarities {
  static constexpr Color CommonDark{0.227f, 0.22f, 0.271f}, UncommonDark{0.0549f, 0.392f, 0.306f},
      Rare{0, 0.545f, 0.91f}, RareDark{0.0549f, 0.318f, 0.537f}, LightText{0.8f, 0.792f, 0.863f},
      Mythical{0.91f, 0.753f, 1};
};

struct Rarities {
  static constexpr Color Common{0.38f, 0.373f, 0.443f}, Uncommon{0, 0.69f, 0.447f}, Epic{0.576f, 0.455f, 0.992f},
      Legendary{0.988f, 0.745f, 0.137f}, MythicalText{0.329f, 0.286f, 0.498f}, MythicalProgress{0, 0.839f, 0.894f};
  SWITCHING(CommonDark, Color{0.855f, 0.855f, 0.855f}, DarkRarities::CommonDark)
  SWITCHING(UncommonDark, Color{0.863f, 0.957f, 0.855f}, DarkRarities::UncommonDark)
  SWITCHING(Rare, Color{0.318f, 0.608f, 0.847f}, DarkRarities::Rare)
  SWITCHING(RareDark, Color{0.804f, 0.902f, 1}, DarkRarities::RareDark)
  SWITCHING(Mythical, Color{0.694f, 0.882f, 1}, DarkRarities::Mythical)
};

struct Tertiary {
  // Banana25 is written out with its own red, green and blue, unlike its neighbours, so a change
  // to Banana doesn't reach it.
  static constexpr Color Dragonfruit{1, 0.357f, 0.584f}, Dragonfruit25 = Dragonfruit.WithAlpha(0.25f),
                         Blueberry{0.0392f, 0.604f, 0.922f}, Banana{1, 0.976f, 0.373f},
                         Banana25{0.949f, 0.918f, 0.0941f, 0.25f}, Tangerine{1, 0.6f, 0},
                         Tangerine25 = Tangerine.WithAlpha(0.25f), Strawberry{0.949f, 0.416f, 0.404f},
                         Strawberry15 = Strawberry.WithAlpha(0.15f);
  // The light variant is a pale blue given without an alpha, the dark one is Blueberry at a
  // quarter of its strength, which lets the ground shine through.
  SWITCHING(Blueberry25, Color{0.761f, 0.914f, 0.996f}, Blueberry.WithAlpha(0.25f))
};

#undef SWITCHING_GRANITE
#undef SWITCHING

}  // namespace Vaziza::UI
