#pragma once

namespace Vaziza::UI {

class UINavigationController;
class UINavigationView;

// Back to the first page, one by one, as Escape does. False if one of them stays: it asks the user before it goes.
bool GoToFirstPage(UINavigationController& pages);

// For pages with something to fill in, at each change: as long as there is something to lose, whoever goes back or
// elsewhere is asked first. They can also save it then, if the page has a button for nothing else.
void AskAboutChanges(UINavigationView& page, bool areThere, Ref<Engine::VisualElement> save = nullptr);
void CloseWithoutAsking(UINavigationView& page);  // all is saved, or given up on purpose

}  // namespace Vaziza::UI
