/*
 * Makes an element that looks like a button through three style classes and holds one image, which
 * gets no picture here.
 */
#include "ui/UIFavoriteButton.h"

#include "ui/UIButton.h"
#include "ui/UIImage.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIFavoriteButton, Engine::VisualElement)

UIFavoriteButton::UIFavoriteButton() {
  for (auto name : {UssFavoriteButton, UIButton::UssButton, std::string_view("button-primary-25")})
    AddToClassList(name);
  AddPhysical(Engine::Make<UIImage>());
}

}  // namespace Vaziza::UI
