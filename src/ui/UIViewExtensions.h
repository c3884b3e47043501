#pragma once

namespace Vaziza::UI {

class UIView;

// Closes whatever a view lies in: back to the page before, or else its popup, sheet, pane or dialog. False if there is
// nothing to close.
bool ClosePopupOrNavigateBack(UIView& view, bool animated = true);
bool NavigateBack(UIView& view, bool animated = true);  // from a page, and closes nothing else

// Calls back once: when the view is disposed, or when nobody holds it any more.
void WhenGone(UIView& view, std::function<void()> action);

std::function<Ref<UIView>()> Watch(UIView& view);  // which gives none once it has gone

// For menus and popups that may outlive the view beneath: does nothing once it has gone.
template <class F>
auto WhileThere(UIView& view, F action) {
  return [there = Watch(view), action = std::move(action)](auto&&... arguments) {
    if (const auto held = there()) action(std::forward<decltype(arguments)>(arguments)...);
  };
}

// Among the children of the screen's root, above those whose sort order is not greater.
void AddToScreen(const Ref<UIView>& view);

// "UIProfile.Instantiate: ann, 2"
void LogInstantiation(const UIView& view, std::initializer_list<std::string_view> arguments);

}  // namespace Vaziza::UI
