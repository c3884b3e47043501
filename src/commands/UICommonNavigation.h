#pragma once

namespace Vaziza::UI {

class UIView;

// What somebody who opens a page or a popup wants to hear of it.
struct UICommonNavigation {
  std::function<void(UIView&)> OnOpened{};  // it is fully shown; gets the page, or what holds the content of a popup
};

}  // namespace Vaziza::UI
