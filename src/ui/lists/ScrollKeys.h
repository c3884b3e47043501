#pragma once

namespace Vaziza {

namespace Engine {
class Panel;
}

namespace UI {

class UIScrollView;

// Arrows, Home, End and the page keys scroll what the user looks at, unless a text field or a room has use for them. The
// wheel scrolls the list of a page beside which it is turned.
void InstallScrollKeys(Engine::Panel& panel);

// What they scroll now: the list that has the focus or lies under the mouse, otherwise the largest in sight, or in the
// topmost dialog. None where a room has the keys.
Ref<UIScrollView> ListForKeys(Engine::Panel& panel);

}  // namespace UI

}  // namespace Vaziza
