#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {
class Panel;
}

namespace Vaziza::UI {

class UICollectionCells;
class UIScrollView;

// What the Tab key finds, and what lies over it.

using Elements = std::vector<Ref<Engine::VisualElement>>;  // lists that scroll may give some of them up

bool IsField(const Engine::VisualElement& element);
bool IsLeaving(const Engine::VisualElement& element);  // with its page or popup
bool IsSeen(const Engine::Panel& panel, const Engine::VisualElement& element);
bool IsCovered(const Engine::Panel& panel, const Engine::VisualElement& element);

UIScrollView* ListAround(const Engine::VisualElement& element);
const Engine::VisualElement& InSight(const Engine::VisualElement& element);  // or the outermost list in which it isn't

// The cells of a list stand for those that don't exist yet, before and after the others. What the keys have left has its
// place even if it is hidden or off now: a button that clears filters goes with them.
void FindReachable(Engine::VisualElement& element, Elements& found, const Elements& left = {});
// The next of them, to which their list scrolls. Lists in which the keys aren't stay as they are.
Engine::VisualElement* Bring(UICollectionCells& cells, const Engine::VisualElement& current, int step);

}  // namespace Vaziza::UI
