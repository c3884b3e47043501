#pragma once
#include "engine/ui/VisualElement.h"

// A room goes live: more people find it, and who is in it hears whoever may speak. The server says for how long.
namespace Vaziza::UI {

Task<> AskToGoLive();
void ShowLiveActions(const Ref<Engine::VisualElement>& origin);  // while it is live

}  // namespace Vaziza::UI
