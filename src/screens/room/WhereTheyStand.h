#pragma once
#include "base/Connection.h"
#include "engine/ui/VisualElement.h"

namespace Vaziza {
class User;
}

// What lies over a part of the room, and concerns somebody in it.
namespace Vaziza::UI {

struct RoomCovered {  // or not any more
  bool IsCovered;
};

struct WordsMoved {};  // something else has to stay free of them

struct WordsHidden {  // or not any more: they would lie over those whom one looks at
  bool AreHidden;
};

// As long as it is open, the room moves, so that what was in its middle is seen above the sheet, or, lying, beside it.
// There is one sheet at a time: those below it have the class "sheet-behind".
[[nodiscard]] Connection MakeRoomFor(Engine::VisualElement& sheet);
// In wide windows, at the end of the line.
std::vector<Weak<Engine::VisualElement>> SheetsBesideRoom();
// What people say goes round it as long as the connection is open.
[[nodiscard]] Connection KeepWordsOff(Engine::VisualElement& element);
std::vector<Weak<Engine::VisualElement>> PlacesWithoutWords();
// If they are in the room. Meanwhile it moves so that they are in sight.
[[nodiscard]] Connection LightTileOf(const User& user);

}  // namespace Vaziza::UI
