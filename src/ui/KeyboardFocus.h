#pragma once
#include "base/Connection.h"

namespace Vaziza {

namespace Engine {
class Panel;
class VisualElement;
}

namespace UI {

class UITextField;
class UITextFieldBase;

// Touches give the keyboard's focus to text fields alone. A touch on anything else that could have it takes it away, so
// that the keyboard on the screen goes; one on the ground between leaves it.
// The Tab key goes through all that can be pressed, shows where it is, and Return presses it.
// What has opened over that may take the keyboard; once it is gone the focus is where it was, and whoever was writing
// when a question came goes on. KeysMemory knows where that is.
void InstallKeyboardFocus(Engine::Panel& panel);

// A property of pages that slide away: the Tab key leaves them out.
constexpr std::string_view LeavingKey = "leaving";

// A property of cells: the keys were on something there, and come back to it.
constexpr std::string_view KeysReturnKey = "keys-return";

// What has just opened beside other things: the Tab key goes on there, and begins there as long as it is seen.
void LeadKeysInto(Engine::VisualElement& opened);

// The keyboard goes there as soon as no popup lies over it, unless one writes elsewhere by then.
void WriteIn(UITextFieldBase& field);

// For pages on which one mostly writes, while they are displayed: the field that is found has the keyboard at first, and
// again once what has come over it or instead of it has gone. After popups that were opened by keys these go back to
// where they were. No keyboard comes onto the screen for it.
Connection KeepWritingIn(Engine::VisualElement& page, std::function<UITextField*()> find);

bool AreKeysUsed(const Engine::Panel& panel);  // rather than a finger or a mouse

}  // namespace UI

}  // namespace Vaziza
