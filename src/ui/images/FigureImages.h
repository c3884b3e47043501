#pragma once
#include "avatar/IsoDirections.h"
#include "avatar/Outfit.h"

namespace Vaziza {

namespace UI {
class UIImage;
}
class User;
struct CharacterBackground;

namespace VirtualWorld {

// How somebody is to be seen in one of the scenes for figures (assets/scenes/).
struct FigureView {
  std::string Scene{};
  IsoDirection Direction = IsoDirection::FrontRight;
  std::string Animation = "idle";  // or an emote
  std::optional<float> Time{};     // that moment of it, in seconds; none: it goes on as long as somebody sees it
  Ref<const CharacterBackground> Background{};
  std::optional<Vector2> CameraOffset{};  // other than that of the scene
};

// With the pet of the outfit. That of a user changes with them, and they stand before the background of their profile.
void LoadFigureScene(UI::UIImage& image, Outfit outfit, FigureView view);
void LoadFigureScene(UI::UIImage& image, Ref<User> user, FigureView view);

}  // namespace VirtualWorld

}  // namespace Vaziza
