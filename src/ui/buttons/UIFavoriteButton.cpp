/*
 * Dresses a plain element as a button through its style classes and puts a single image in it.
 */
#include "ui/buttons/UIFavoriteButton.h"

#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIFavoriteButton, Engine::VisualElement)

UIFavoriteButton::UIFavoriteButton() {
  for (auto name : {UssFavoriteButton, UIButton::UssButton, std::string_view("button-primary-25")})
    AddToClassList(name);
  AddPhysical(Engine::Make<UIImage>());
}

}  // namespace Vaziza::UI
