#pragma once

namespace Vaziza {

namespace Engine {
class Panel;
class VisualElement;
}

namespace UI {

// Touches give the keyboard's focus to text fields alone. A touch on anything else that could have it takes it away, so
// that the keyboard on the screen goes; one on the ground between leaves it.
// The Tab key goes through all that can be pressed, shows where it is, and Return presses it.
// What has opened over that may take the keyboard; once it is gone the focus is where it was.
void InstallKeyboardFocus(Engine::Panel& panel);

// A property of pages that slide away: the Tab key leaves them out.
constexpr std::string_view LeavingKey = "leaving";

// A property of cells: the keys were on something there, and come back to it.
constexpr std::string_view KeysReturnKey = "keys-return";

// What has just opened beside other things: the Tab key goes on there, and begins there as long as it is seen.
void LeadKeysInto(Engine::VisualElement& opened);

bool AreKeysUsed(const Engine::Panel& panel);  // rather than a finger or a mouse

}  // namespace UI

}  // namespace Vaziza
