#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

// Keeps texts readable over any picture.
class UIBlur : public Engine::VisualElement {
  ELEMENT(UIBlur)

 public:
  UIBlur() {
    AddToClassList("blur");
    AddToClassList("blur-disabled");  // for sheets of devices that can do better
  }
};

}  // namespace Vaziza::UI
