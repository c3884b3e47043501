/*
 * Declares a button whose favorited state is nothing but a style class, so the style sheets decide
 * how it looks.
 */
#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

class UIFavoriteButton : public Engine::VisualElement {
  ELEMENT(UIFavoriteButton)

 public:
  static constexpr std::string_view UssFavoriteButton = "favorite-button", UssFavorited = "favorited";

  UIFavoriteButton();
  void SetFavorited(bool favorited) { EnableInClassList(UssFavorited, favorited); }
};

}  // namespace Vaziza::UI
